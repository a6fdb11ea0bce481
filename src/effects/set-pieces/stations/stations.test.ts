import { Color } from "three";
import { expect, test } from "vitest";
import { enemyAt } from "../../../../tests/empty-street";
import type { CompanionRecord } from "../../../combat/companion/companion";
import { createRun, type RunState } from "../../../core/run-state";
import type { EnemyKind } from "../../../core/tables";
import { type RelayMission, relayConfig } from "../../../missions/field/relay";
import { createFollower } from "../../../missions/kit/escort";
import type { WardenCureMission } from "../../../missions/warden/cure";
import type { WardenFinaleMission } from "../../../missions/warden/finale";
import type { WardenRecoveryMission } from "../../../missions/warden/recovery";
import type { ResearchMission } from "../../../missions/warden/research";
import type { TreatmentMission } from "../../../missions/warden/treatment";
import type { Ring } from "../kit/signals";
import { CureRelayStation } from "./cure-relay";
import { FieldOperationSite } from "./field-operation";
import { FinalOperationSite } from "./final-operation";
import { RecoveryEscortProps } from "./recovery-escort";
import { RescueRelayDrone } from "./relay-drone";
import { ResearchStation } from "./research-station";
import { TreatmentLab } from "./treatment-lab";

const frame = 1 / 60;

const filled = ({ geometry }: Ring) => geometry.drawRange.count / 6;
const colorOf = ({ material }: Ring) => material.color.getHex();

function wobbin(x: number, changes: Partial<CompanionRecord> = {}): CompanionRecord {
  const still = { seed: 1, nextAt: 0, remaining: 9, phaseTime: 0, think: 0, cooldown: 0, chatter: 0, attacks: 0 };
  const place = { x, z: 0, angle: 0, orbit: 0, goal: { x, z: 0 } };
  return { phase: "active", ...still, ...place, visits: 1, decoded: 0, signal: 0, ...changes };
}

test("the research station shows the case, then the terminal, and hides when it is done", () => {
  const station = new ResearchStation(0x80e1d4);
  const view: ResearchMission = {
    phase: "cache",
    cache: { x: 3, z: 4 },
    terminal: { x: -5, z: 6 },
    progress: 9,
    blocked: "threat",
  };
  station.update(view, frame, false, 7);
  expect([station.case.visible, station.terminal.visible, filled(station.progress)]).toEqual([true, false, 48]);
  expect(station.ring.position).toMatchObject({ x: 3, z: 4 });
  station.ring.geometry.computeBoundingSphere();
  expect((station.ring.geometry.boundingSphere?.radius ?? 0) * station.ring.scale.x).toBeCloseTo(7, 2);
  expect([colorOf(station.ring), colorOf(station.progress)]).toEqual([0xffbf7c, 0x80e1d4]);
  Object.assign(view, { phase: "uplink", progress: 7, blocked: "distance" });
  station.update(view, frame);
  expect([station.terminal.visible, filled(station.progress), colorOf(station.ring)]).toEqual([true, 42, 0x80e1d4]);
  view.phase = "complete";
  station.update(view, frame);
  expect(station.root.visible).toBe(false);
});

test("a field operation waits for its wave, and outlines only a shelter under defence", () => {
  const run = createRun(0);
  const site = new FieldOperationSite();
  const point = { x: 1, z: 2 };
  run.operation = { kind: "shelter", phase: "work", supplies: point, site: point, progress: 0, blocked: "" };
  const shown = (changes: Partial<RunState["operation"]>, wave: number) => {
    Object.assign(run.operation ?? {}, changes);
    run.wave = wave;
    site.update(run, frame);
    return [site.root.visible, site.root.visible && site.shelter.visible];
  };
  expect(shown({}, 1)).toEqual([false, false]);
  expect(shown({}, 2)).toEqual([true, true]);
  expect(shown({ phase: "supplies" }, 2)).toEqual([true, false]);
  expect(shown({ phase: "work", kind: "blackout" }, 2)).toEqual([true, false]);
  expect(shown({ phase: "complete" }, 2)).toEqual([false, false]);
});

test("a treatment at half of its second stage has one full, one half and one empty vial", () => {
  const lab = new TreatmentLab();
  const treatment: TreatmentMission = { phase: "active", x: 1, z: 2, stage: 1, progress: 2, blocked: "" };
  lab.update(treatment, frame);
  const lamps = () => [0, 1, 2].map((lamp) => lab.lamps.colorOf(lamp));
  expect(lab.vials.map(({ scale }) => scale.y)).toEqual([1, 0.5, 0.015]);
  expect(filled(lab.progress)).toBe(24);
  expect(lamps()).toEqual([0x92f2e0, 0xf4d781, 0x364846]);
  expect(lab.vials[1].material.emissiveIntensity).toBeGreaterThan(0.4);
  treatment.blocked = "distance";
  lab.update(treatment, frame);
  expect([lamps()[1], colorOf(lab.ring), lab.vials[1].material.emissiveIntensity]).toEqual([0xff977c, 0x92f2e0, 0.35]);
  treatment.blocked = "threat";
  lab.update(treatment, frame);
  expect(colorOf(lab.ring)).toBe(0xffb680);
});

test("Wobbin's beam reaches the Warden within 5 m and only while nothing blocks the treatment", () => {
  const props = new RecoveryEscortProps();
  const patient = createFollower(0, 0, { x: 9, z: 9 });
  const recovery: WardenRecoveryMission = { commander: 1, phase: "contact", contact: 1, patient };
  const isTreating = (companion?: CompanionRecord) => {
    props.update(recovery, companion, frame);
    return [props.beam.mesh.visible, props.vial.visible];
  };
  expect([isTreating(wobbin(5)), isTreating(wobbin(5.1)), isTreating()]).toEqual([
    [true, true],
    [false, true],
    [false, false],
  ]);
  expect([isTreating(wobbin(1, { phase: "leaving" })), isTreating(wobbin(1, { phase: "away" }))]).toEqual([
    [false, true],
    [false, false],
  ]);
  expect([filled(props.progress), props.exit.visible, colorOf(props.ring)]).toEqual([24, false, 0x9adaff]);
  patient.blocked = "vehicle";
  expect(isTreating(wobbin(1))).toEqual([false, true]);
  recovery.phase = "escort";
  isTreating();
  expect([filled(props.progress), props.exit.visible, colorOf(props.ring)]).toEqual([0, true, 0x92efc8]);
  recovery.phase = "complete";
  isTreating();
  expect(props.root.visible).toBe(false);
});

test("the cure's lamps follow its stages, and a lost signal only cuts the beam", () => {
  const station = new CureRelayStation();
  const cure: WardenCureMission = {
    phase: "uplink",
    power: { x: 0, z: 0 },
    terminal: { x: 4, z: 0 },
    progress: 4,
    blocked: "",
  };
  const companion = wobbin(5, { curing: true });
  const look = () => {
    station.update(cure, companion, frame);
    const lamps = [0, 1, 2].map((lamp) => station.lamps.colorOf(lamp));
    return { lamps, beam: station.beam.mesh.visible, ring: station.ring.visible && colorOf(station.ring) };
  };
  const [green, amber, off] = [0x92efc8, 0xf0ce6f, 0x455349];
  expect(look()).toEqual({ lamps: [green, amber, off], beam: true, ring: 0xf7f3dd });
  expect([station.ring.position.x, filled(station.progress)]).toEqual([4, 24]);
  cure.blocked = "signal";
  expect(look()).toEqual({ lamps: [green, amber, off], beam: false, ring: 0xf7f3dd });
  Object.assign(cure, { phase: "complete", blocked: "" });
  expect(look()).toEqual({ lamps: [green, green, green], beam: false, ring: false });
  expect(station.root.visible && station.power.visible && !station.beacon.mesh.visible).toBe(true);
});

test("the last rescue shows its relays, its guards and the link to the Warden in turn", () => {
  const site = new FinalOperationSite();
  const run = createRun(4);
  const enemy = (id: number, kind: EnemyKind, hp = 1) => enemyAt(kind, id, 0, { id, hp });
  run.zombies = [
    enemy(1, "founder"),
    enemy(2, "armored"),
    enemy(3, "walker"),
    enemy(4, "walker", 0),
    enemy(5, "brute"),
  ];
  const relays: WardenFinaleMission["relays"] = [
    { x: 7, z: 0 },
    { x: 0, z: 7 },
  ];
  const finale: WardenFinaleMission = {
    phase: "relays",
    relays,
    relay: 1,
    progress: 2,
    guards: [2, 3, 4],
    blocked: "signal",
    commander: 1,
  };
  run.wardenFinale = finale;
  const shown = () => {
    site.update(run, frame);
    return [site.relays.root.visible, site.guards.count, site.connection.root.visible];
  };
  expect(shown()).toEqual([true, 0, false]);
  expect([site.relays.ring.position.z, filled(site.relays.progress)]).toEqual([7, 24]);
  finale.phase = "breach";
  expect(shown()).toEqual([false, 2, false]);
  expect(site.guards.mesh.instanceMatrix.getX(0)).toBeCloseTo(1.35);
  Object.assign(finale, { phase: "connect", progress: 3 });
  expect(shown()).toEqual([false, 0, true]);
  expect([filled(site.connection.progress), colorOf(site.connection.ring)]).toEqual([24, 0x9adaff]);
  run.zombies[0].hp = 0;
  expect(shown()).toEqual([false, 0, false]);
});

test("the relay drone links, leaves when the link ends, and is not seen leaving after a restart", () => {
  const drone = new RescueRelayDrone();
  const relay: RelayMission = {
    x: 0,
    z: 0,
    phase: "linking",
    progress: relayConfig.seconds / 2,
    remaining: 30,
    jammed: false,
  };
  const row = (heroX: number) => {
    drone.update(relay, frame, false, { x: heroX, z: 0 });
    return Math.round(6 * (1 - (drone.label.material.map?.offset.y ?? 0))) - 1;
  };
  expect([row(3.8), row(4)]).toEqual([1, 3]);
  expect(drone.diagnostics()).toMatchObject({ visible: true, progressIndices: 6 * 32, beam: true });
  relay.jammed = true;
  expect([row(4), new Color(drone.ring.material.color).getHex()]).toEqual([2, 0xff926e]);

  Object.assign(relay, { phase: "complete", jammed: false });
  const wait = (seconds: number, reduced = false) => {
    for (let step = 0; step < 10 * seconds; step++) drone.update(relay, 0.1, reduced, relay);
    return drone.diagnostics();
  };
  expect(wait(2)).toMatchObject({ visible: true, beam: false });
  expect(drone.diagnostics().droneY).toBeGreaterThan(5.9);
  expect(wait(0.1, true).droneY).toBe(3);
  expect(wait(2).visible).toBe(false);

  drone.update({ ...relay }, frame, false, relay);
  expect(drone.root.visible).toBe(false);
});
