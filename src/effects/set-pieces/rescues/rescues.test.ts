import { Box3, PerspectiveCamera, Vector3 } from "three";
import { expect, test } from "vitest";
import { createCompanion } from "../../../combat/companion/companion";
import type { Enemy } from "../../../combat/enemies/enemy";
import type { Point } from "../../../core/geometry";
import { createRun } from "../../../core/run-state";
import { meshesOf } from "../../../drawing/shapes/meshes";
import type { CoastalMission } from "../../../missions/field/coastal";
import { createFollower, type EscortRecord, rescueConfig } from "../../../missions/kit/escort";
import { createFamily } from "../../../missions/rescues/family";
import type { RescueTask } from "../../../missions/rescues/rescue-task";
import { createShopRescue } from "../../../missions/rescues/shop-rescue";
import type { CharacterRig } from "../../../models/people/character-rig";
import type { StatePlate } from "../kit/plates";
import { EvacuationStation } from "./evacuation-station";
import { FamilyRescueProps } from "./family-rescue";
import { LakeshoreRescueCraft } from "./rescue-craft";
import { RescueTaskEquipment } from "./rescue-equipment";
import { ReunionMoment } from "./reunion";
import { StockroomRescueProps } from "./stockroom-rescue";
import { SurvivorRescueProps } from "./survivor-rescue";

const lake = 0.01; // m
const boardwalk = { edge: 44.7, top: 0.018 } as const; // m

function coastalAt(phase: CoastalMission["phase"], progress: number): CoastalMission {
  return { phase, beacon: { x: 0, z: 20 }, shore: { x: 2, z: 38 }, progress, blocked: "" };
}

const aboard = ({ crew, passengers }: LakeshoreRescueCraft) =>
  [crew, ...passengers].filter(({ root }) => root.visible).length;

test("the boat comes in over the held shore, takes people aboard and sails for 9 s", () => {
  const launch = new LakeshoreRescueCraft();
  const { craft, wake, root } = launch;
  const mission = coastalAt("shore", 3.5);
  launch.update(3, mission, 0.1);
  expect(craft.position.z).toBe(50);
  expect(wake.position.z).toBeGreaterThan(50);
  expect(wake.position.y).toBeGreaterThan(lake);
  expect(wake.position.y).toBeLessThan(boardwalk.top);
  expect(new Box3().setFromObject(craft).min.y).toBeLessThan(lake - 0.1);

  Object.assign(mission, { phase: "evacuate", progress: 0 });
  for (const [progress, people] of [
    [0, 2],
    [5, 3],
    [14, 4],
  ]) {
    mission.progress = progress;
    launch.update(3, mission, 0.1);
    expect(aboard(launch)).toBe(people);
  }
  expect(craft.position.z).toBe(46);
  expect(launch.boardingRing.visible).toBe(true);

  mission.phase = "complete";
  for (let step = 0; step < 20; step++) launch.update(3, mission, 0);
  expect(craft.position.z).toBe(46);
  for (let step = 0; step < 89; step++) launch.update(3, mission, 0.1);
  expect(root.visible).toBe(true);
  expect(craft.position.z).toBeCloseTo(54, 0);
  expect(new Vector3(0, 0, -1).applyQuaternion(craft.quaternion).z).toBeCloseTo(1, 3);
  expect(wake.position.z).toBeLessThan(craft.position.z);
  for (let step = 0; step < 2; step++) launch.update(3, mission, 0.1);
  expect(root.visible).toBe(false);
});

test("where the boat reaches over the boardwalk, its hull clears the planks", () => {
  const { craft } = new LakeshoreRescueCraft();
  craft.position.set(0, 0.08, 46);
  craft.updateWorldMatrix(true, true);
  const corner = new Vector3();
  for (const { geometry, matrixWorld } of meshesOf(craft)) {
    const corners = geometry.getAttribute("position");
    for (let index = 0; index < corners.count; index++) {
      corner.fromBufferAttribute(corners, index).applyMatrix4(matrixWorld);
      if (corner.z < boardwalk.edge) expect(corner.y).toBeGreaterThan(boardwalk.top);
    }
  }
});

test("a film's boat has its people aboard until its first update", () => {
  const launch = new LakeshoreRescueCraft(true);
  expect(aboard(launch)).toBe(4);
  launch.update(3, coastalAt("evacuate", 14), 0.1);
  expect(aboard(launch)).toBe(0);
  expect(launch.boardingRing.visible).toBe(false);
});

test.each([
  ["inland", 2, "shore"],
  ["in a run restored after the evacuation", 3, "complete"],
  ["before the shore is held", 4, "decode"],
] as const)("no boat comes %s", (_, district, phase) => {
  const launch = new LakeshoreRescueCraft();
  launch.update(district, coastalAt(phase, 1), 0.1);
  expect(launch.root.visible).toBe(false);
});

const exit: Point = { x: 4, z: 2 };
const frame = 1 / 60;

function specialist(changes: Partial<EscortRecord> = {}): EscortRecord {
  return { ...createFollower(exit.x, exit.z + 1, exit), ...changes };
}

/** Frames of a street in which everybody but the hero stands still. */
function play(seconds: number, update: (dt: number) => void): void {
  for (let step = 0; step < Math.round(seconds / frame); step++) update(frame);
}

/** How high over the road somebody's lowest point is. */
const feetHeight = ({ root }: CharacterRig) => new Box3().setFromObject(root, true).min.y;

/** The row of its sheet that a plate shows, of so many. */
function rowShown({ mesh }: StatePlate, rows: number): number {
  return Math.round((1 - mesh.geometry.getAttribute("uv").getY(0)) * rows);
}

test("the specialist joins, is saved with a flare, walks to his machine and thanks", () => {
  const piece = new SurvivorRescueProps();
  const { contactRing, rig, station } = piece;
  const { flare, core } = piece.flare;
  const rescue = specialist({ task: { kind: "power" } });
  const hero = { x: exit.x, z: exit.z + 2 };
  const update = (dt: number) => piece.update(rescue, dt, false, hero, undefined, createRun());
  const ringEdge = () => contactRing.scale.x * contactRing.geometry.parameters.outerRadius;
  const raisedArm = () => rig.arms[1].rotation.z;

  update(frame);
  expect(ringEdge()).toBeCloseTo(2.6);
  expect(raisedArm()).toBeCloseTo(1.2);
  rescue.phase = "escort";
  play(0.3, update);
  expect(ringEdge()).toBeCloseTo((2.6 + 0.59) / 2);
  expect(raisedArm()).toBeLessThan(0.2);
  play(0.3, update);
  expect(ringEdge()).toBeCloseTo(0.59);

  Object.assign(rescue, { phase: "complete", progress: rescueConfig.seconds });
  update(0);
  expect(core.position.y).toBeCloseTo(0.5);
  expect(rowShown(station.sign, 5)).toBe(1);
  play(2.5, update);
  expect(raisedArm()).toBeGreaterThan(1);
  expect(rig.root.position.x).toBeCloseTo(exit.x - 0.65);
  play(0.85, update);
  expect(core.position.y).toBeCloseTo(5.5, 1);
  play(1, update);
  expect(flare.visible).toBe(false);
  expect(raisedArm()).toBeLessThan(0.2);

  const { x, z } = rig.root.position;
  const restored = new SurvivorRescueProps();
  restored.update({ ...rescue }, frame, false, hero, undefined, createRun());
  expect(restored.flare.flare.visible).toBe(false);
  expect(restored.rig.root.position).toMatchObject({ x, z });
  expect(restored.rig.root.rotation.y).toBeCloseTo(Math.atan2(-0.65, 1));
});

test.each<[task: RescueTask | undefined, phase: EscortRecord["phase"], row: number]>([
  [{ kind: "power" }, "escort", 0],
  [{ kind: "power" }, "complete", 1],
  [{ kind: "shutter" }, "complete", 2],
  [{ kind: "medical" }, "complete", 3],
  [undefined, "complete", 4],
])("for %j in %s the station shows row %i of its signs, and light when all is done", (task, phase, row) => {
  const station = new EvacuationStation();
  station.update(specialist({ task, phase }));
  expect(rowShown(station.sign, 5)).toBe(row);
  expect(station.spill.visible).toBe(phase === "complete");
});

test("the shutter rises with the work, the fan turns only during it, and the link is short", () => {
  const equipment = new RescueTaskEquipment();
  const { door, fan, link } = equipment;
  equipment.update(
    specialist({ phase: "escort", progress: rescueConfig.seconds / 2, task: { kind: "shutter" } }),
    frame,
  );
  expect(door.scale.y).toBeCloseTo(0.52);
  expect(door.position.y).toBeCloseTo(1.03 + 0.437);

  const rescue = specialist({ phase: "escort", task: { kind: "power" } });
  equipment.update(rescue, 0.1);
  expect(fan.rotation.z).toBe(0);
  rescue.progress = 1;
  equipment.update(rescue, 0.1);
  expect(fan.rotation.z).toBeCloseTo(1.2);
  for (const [away, isLinked] of [
    [2.5, false],
    [1.5, true],
  ] as const) {
    equipment.update(rescue, 0.1, false, { ...createCompanion(0, 1), x: exit.x - 1.3, z: exit.z - 0.48 + away });
    expect(link.visible).toBe(isLinked);
  }
});

test("the medic's kit lies in the street until it is fetched, and ends on the station's crate", () => {
  const piece = new RescueTaskEquipment();
  const task: RescueTask = { kind: "medical", kit: { x: 9, z: 9 }, collected: false };
  const rescue = specialist({ phase: "escort", task });
  piece.update(rescue, frame);
  expect(piece.kit.getWorldPosition(new Vector3())).toMatchObject({ x: 9, z: 9 });
  task.collected = true;
  piece.update(rescue, frame);
  expect(piece.kit.visible).toBe(false);
  rescue.phase = "complete";
  piece.update(rescue, frame);
  expect(piece.kit.visible).toBe(true);
  expect(piece.kitRing.visible).toBe(false);
  expect(piece.kit.position.y).toBe(0.58);
});

test("he waves to a hero who comes back in a calm moment, once, and stops when it gets dangerous", () => {
  const moment = new ReunionMoment();
  const run = createRun();
  run.phase = "playing";
  run.zombies = [];
  const rescue = specialist({ phase: "complete" });
  let hero: Point = { x: exit.x + 5, z: exit.z };
  const wave = (seconds: number, reduced = false): number => {
    let weight = 0;
    play(seconds, (dt) => {
      weight = moment.update(rescue, true, dt, exit, hero, run, reduced);
    });
    return weight;
  };
  const leaveAndReturn = () => {
    hero = { x: exit.x + 11, z: exit.z };
    wave(0.1);
    hero = { x: exit.x + 5, z: exit.z };
  };

  expect(wave(1)).toBe(0); // he never left
  leaveAndReturn();
  expect(wave(1.1)).toBeGreaterThan(0.95);
  expect(moment.update(rescue, true, 0, exit, hero, run)).toBeGreaterThan(0.95); // paused
  expect(wave(1.3)).toBe(0);
  leaveAndReturn();
  expect(wave(1)).toBe(0); // too soon
  expect(wave(14)).toBe(0);
  expect(wave(1, true)).toBe(0.65);
  const enemy: Enemy = {
    id: 1,
    kind: "walker",
    x: exit.x - 7,
    z: exit.z,
    angle: 0,
    hp: 1,
    maxHp: 1,
    hit: 0,
    attack: 9,
    seed: 0,
  };
  run.zombies.push(enemy);
  expect(wave(0.3)).toBe(0);
});

test("the siblings wait in wide rings, take cover, work in turns and stand together in the end", () => {
  const piece = new FamilyRescueProps();
  const [first, second] = piece.siblings;
  const family = createFamily({ x: 0, z: 0 }, { x: 9, z: 0 }, exit);
  const update = () => piece.update(family, frame, false, exit);
  const edge = () => first.ring.scale.x * first.ring.geometry.parameters.outerRadius;
  const lean = () => piece.siblings.map(({ rig }) => rig.torso.rotation.x);
  update();
  expect(edge()).toBeCloseTo(2.6);
  expect(first.label.sprite.visible).toBe(true);

  family.phase = "escort";
  family.roles = true;
  for (const member of family.members) Object.assign(member, { phase: "escort" });
  family.members[0].blocked = "threat";
  update();
  expect(edge()).toBeCloseTo(0.63);
  expect(second.rig.root.position.y - first.rig.root.position.y).toBeCloseTo(0.12);
  for (const { rig } of piece.siblings) expect(feetHeight(rig)).toBeCloseTo(0, 1);
  expect([first, second].map(({ label }) => label.sprite.visible)).toEqual([true, false]);
  expect(piece.progress.visible).toBe(false);

  family.members[0].blocked = "";
  Object.assign(family.members[0], exit);
  family.progress = 1.9;
  update();
  expect(piece.progress.visible).toBe(true);
  expect(lean()).toEqual([0.16, 0.06]);
  family.progress = 2;
  update();
  expect(lean()).toEqual([0, 0.16]);

  family.phase = "complete";
  for (const member of family.members) member.phase = "complete";
  play(1.8, update);
  expect(second.rig.root.position.x - first.rig.root.position.x).toBeCloseTo(1.2);
  expect(piece.relief.root.position.z).toBeCloseTo(exit.z - 2.76);
  const marks = [first, second].flatMap(({ ring, marker, label }) => [ring, marker.mesh, label.sprite]);
  expect(marks.some(({ visible }) => visible)).toBe(false);
});

test("who is saved walks to his place; who was seen safe, or with reduced motion, stands there at once", () => {
  const family = createFamily({ x: 0, z: 0 }, { x: 2, z: 0 }, exit);
  const shop = createShopRescue({ x: 0, z: 0 }, exit);
  Object.assign(shop.patient, { x: exit.x - 2, z: exit.z });
  const show = (phase: "escort" | "complete") => {
    family.phase = shop.phase = phase;
    for (const member of [...family.members, shop.patient]) member.phase = phase;
  };
  const open = () => {
    const [siblings, stockroom] = [new FamilyRescueProps(), new StockroomRescueProps()];
    const people = [...siblings.siblings, stockroom].map(({ rig }) => rig.root.position);
    return (dt: number, reduced = false) => {
      siblings.update(family, dt, reduced, exit);
      stockroom.update(shop, dt, reduced, new PerspectiveCamera(), exit, createRun());
      return people.map(({ x, z }) => new Vector3(x, 0, z));
    };
  };
  show("escort");
  const [update, updateReduced] = [open(), open()];
  let before = update(frame);
  updateReduced(frame, true);
  show("complete");
  const places = open()(frame);
  expect(updateReduced(frame, true)).toEqual(places);
  play(1.75, (dt) => {
    const now = update(dt);
    for (const [index, at] of now.entries()) expect(at.distanceTo(before[index])).toBeLessThan(0.06);
    before = now;
  });
  expect(before).toEqual(places);
});

test("a follower who moves in every second frame of a fast screen never stands", () => {
  const piece = new FamilyRescueProps();
  const family = createFamily({ x: 0, z: 0 }, { x: 9, z: 0 }, exit);
  family.phase = family.members[0].phase = "escort";
  const { legs } = piece.siblings[0].rig;
  for (let step = 0; step < 40; step++) {
    if (step % 2 === 0) family.members[0].x += 0.07;
    piece.update(family, 1 / 120, false, exit);
    if (step > 1) expect(Math.abs(legs[0].rotation.x)).toBeGreaterThan(0);
  }
});

test.each([false, true])("who is led back turns round, and doesn't flip (reduced motion: %s)", (reduced) => {
  const [siblings, stockroom] = [new FamilyRescueProps(), new StockroomRescueProps()];
  const family = createFamily({ x: 0, z: 0 }, { x: 9, z: 0 }, exit);
  const shop = createShopRescue({ x: 0, z: 0 }, exit);
  const people = [...family.members, shop.patient];
  family.phase = shop.phase = "escort";
  for (const person of people) Object.assign(person, { phase: "escort", angle: 3 });
  const update = (dt: number) => {
    siblings.update(family, dt, reduced, exit);
    stockroom.update(shop, dt, reduced, new PerspectiveCamera(), exit, createRun());
    return [...siblings.siblings, stockroom].map(({ rig }) => rig.root.rotation.y);
  };
  for (const heading of update(frame)) expect(heading).toBeCloseTo(3); // nobody saw him turn there
  for (const person of people) person.angle = 0;
  for (const heading of update(frame)) expect(heading).toBeGreaterThan(2.5);
  play(1, update);
  for (const heading of update(frame)) expect(heading).toBeCloseTo(0, 1);
});

test("the sealed stockroom offers two ways in, and after the forced one the alarm sounds", () => {
  const piece = new StockroomRescueProps();
  const run = createRun();
  const shop = createShopRescue({ x: 0, z: 0 }, exit);
  const update = (hero: Point, reduced = false) =>
    piece.update(shop, frame, reduced, new PerspectiveCamera(), hero, run);
  const labels = () => piece.labels.map(({ visible }) => visible);
  update({ x: -1.9, z: 14 });
  expect(labels()).toEqual([true, true, false, false]);
  expect(piece.rig.root.visible).toBe(false);

  shop.choice = "force";
  shop.progress = 2;
  update({ x: 1.9, z: 3 });
  expect(piece.progress.position).toMatchObject({ x: 1.9, z: 2.6 });
  expect(piece.progress.geometry.drawRange.count).toBe(6 * 48);

  Object.assign(shop, { phase: "escort", alarm: 8 });
  Object.assign(shop.patient, { phase: "escort" });
  update(exit);
  expect(labels()).toEqual([false, false, false, true]);
  expect(piece.shutter.scale.y).toBe(0.16);
  expect(piece.alarm.scale.x).toBeGreaterThan(1);
  update(exit, true);
  expect(piece.alarm.scale.x).toBe(1);

  run.breachCampaign = true;
  update(exit);
  expect(piece.root.visible).toBe(true);
  shop.phase = "sealed";
  update(exit);
  expect(piece.root.visible).toBe(false);
});
