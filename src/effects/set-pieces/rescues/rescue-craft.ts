import { type Group, Mesh, SphereGeometry } from "three";
import { clampNumber } from "../../../core/geometry";
import { hasLake } from "../../../core/street/district-layout";
import type { Triple } from "../../../drawing/measures";
import { groundRing } from "../../../drawing/shapes/ground-shapes";
import { type CoastalMission, coastalConfig } from "../../../missions/field/coastal";
import type { CharacterRig } from "../../../models/people/character-rig";
import { poseCharacterRig } from "../../../models/people/walk-pose";
import { glowMaterial } from "../kit/links";
import { createCivilian } from "../kit/people";
import { SetPiece } from "../kit/set-piece";
import { layAt, stationRing } from "../kit/signals";
import { launchModel } from "./launch";

const berth = { y: 0.08, z: 46, away: 8, bob: 0.025, bobRate: 1.9 } as const; // m, rad/s
const roll = { x: 0.008, xRate: 1.5, z: 0.012, zRate: 1.3 } as const; // rad, rad/s
const departSeconds = 9;
const crewPlace = { at: [0, 1.08, 1.1], scale: 0.85 } as const; // m
const passengerPlaces: readonly Triple[] = [
  [-0.48, 1.06, 0.25],
  [0.48, 1.06, 0.25],
  [-0.48, 1.06, 1.05],
];
const passengerScale = 0.76;
const wave = { arm: -1.7, aside: 0.15, rate: 3.8 } as const; // rad, rad/s
const reach = { arm: -0.9, forearm: -0.5 } as const; // rad
const blink = { period: 0.9, lit: 0.65 } as const; // s
const wakeConfig = { y: 0.014, astern: 2.2, width: 1.6, length: 2.8 } as const; // m; under the planks, and drawn over the lake

function buildPerson(place: Triple, scale: number): CharacterRig {
  const rig = createCivilian("");
  rig.root.position.set(...place);
  rig.root.scale.setScalar(scale);
  return rig;
}

function passengersAboard({ phase, progress }: CoastalMission): number {
  const most = passengerPlaces.length;
  if (phase === "complete") return most;
  if (phase !== "evacuate") return 0;
  return Math.min(most, 1 + Math.floor((progress / coastalConfig.boardingSeconds) * most));
}

/** The boat that comes in from the lake. A cinematic one is a film's, with people aboard until its first update. */
export class LakeshoreRescueCraft extends SetPiece {
  readonly craft: Group;
  readonly crew = buildPerson(crewPlace.at, crewPlace.scale);
  readonly passengers = passengerPlaces.map((place) => buildPerson(place, passengerScale));
  private readonly people = [this.crew, ...this.passengers];
  readonly lamp = new Mesh(new SphereGeometry(0.12, 12, 8), glowMaterial(0x9affef));
  readonly boardingRing = stationRing(
    [coastalConfig.boardingRadius - 0.16, coastalConfig.boardingRadius],
    0x96ebd9,
    0.55,
    0.065,
  );
  readonly wake = groundRing(0.72, 1, 32, 0xc4ddd6, 0.28);
  private lastPhase: CoastalMission["phase"] | undefined;
  private depart = 0; // s left
  private district = -1;

  constructor(readonly cinematic = false) {
    super("lakeshore-rescue-craft");
    this.craft = launchModel(cinematic);
    this.craft.name = "rescue-launch";
    this.lamp.position.set(0, 2.2, -0.65);
    this.lamp.castShadow = true;
    this.wake.scale.set(wakeConfig.width, 1, wakeConfig.length);
    this.craft.add(this.lamp, ...this.people.map(({ root }) => root));
    this.posePeople(false, true);
    this.root.add(this.craft, this.boardingRing, this.wake);
  }

  update(district: number, coastal: CoastalMission | undefined, dt: number, reduced = false): void {
    if (district !== this.district) this.clear();
    this.district = district;
    if (!coastal || !hasLake(district)) {
      this.clear();
      return;
    }
    const { phase, shore } = coastal;
    const step = this.advance(dt);
    const isLeaving = phase === "complete";
    if (isLeaving && (this.lastPhase === "shore" || this.lastPhase === "evacuate")) this.depart = departSeconds;
    this.lastPhase = phase;
    this.depart = Math.max(0, this.depart - step);
    this.root.visible = phase === "shore" || phase === "evacuate" || this.depart > 0;
    if (!this.root.visible) return;
    this.sail(coastal, reduced);
    this.posePeople(isLeaving, reduced);
    const aboard = this.cinematic ? 0 : passengersAboard(coastal);
    this.crew.root.visible = !this.cinematic;
    this.passengers.forEach(({ root }, index) => {
      root.visible = index < aboard;
    });
    this.boardingRing.visible = phase === "evacuate" && !this.cinematic;
    layAt(this.boardingRing, shore);
    this.lamp.visible = reduced || this.time % blink.period < blink.lit;
  }

  override clear(): void {
    super.clear();
    this.time = this.depart = 0;
    this.lastPhase = undefined;
  }

  diagnostics() {
    return { visible: this.root.visible, depart: this.depart, position: this.craft.position };
  }

  /** Comes in bow first, turns about at once and leaves bow first. */
  private sail({ phase, progress, shore }: CoastalMission, reduced: boolean): void {
    const { position, rotation } = this.craft;
    const isLeaving = phase === "complete";
    const approach = phase === "shore" ? clampNumber(1 - progress / coastalConfig.shoreSeconds, 0, 1) : 0;
    const out = isLeaving ? 1 - this.depart / departSeconds : approach;
    const sway = reduced ? 0 : 1;
    const { y, z, away, bob, bobRate } = berth;
    position.set(shore.x, y + sway * bob * Math.sin(bobRate * this.time), z + away * out);
    const { x: pitch, xRate, z: tilt, zRate } = roll;
    rotation.set(
      sway * pitch * Math.sin(xRate * this.time),
      isLeaving ? Math.PI : 0,
      sway * tilt * Math.sin(zRate * this.time),
    );
    const astern = isLeaving ? -wakeConfig.astern : wakeConfig.astern;
    this.wake.position.set(shore.x, wakeConfig.y, position.z + astern);
  }

  /** The people aboard look at those who wait ashore, and back at them from a boat that has turned about. */
  private posePeople(isLeaving: boolean, reduced: boolean): void {
    const { crew, passengers, time } = this;
    poseCharacterRig(crew, reduced ? 0 : time, false);
    const { arm, aside, rate } = wave;
    crew.arms[1].rotation.set(arm, 0, aside + (reduced ? 0 : aside * Math.sin(rate * time)));
    passengers.forEach((passenger, index) => {
      poseCharacterRig(passenger, reduced ? 0 : time + index, false);
      passenger.arms[0].rotation.x = reach.arm;
      passenger.forearms[0].rotation.x = reach.forearm;
    });
    for (const { root } of this.people) root.rotation.y = isLeaving ? 0 : Math.PI;
  }
}
