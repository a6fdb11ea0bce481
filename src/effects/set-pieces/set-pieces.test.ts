/*
 * Puts each set piece through one shared sequence of frames and compares its looks as strings. A
 * row of exhibits builds a piece with a sample record and wraps the piece's own update arguments
 * into one common call: record or none, frame time, reduced motion. lookOf then turns the visible
 * state into text, so two frames are equal when their texts are. The order of the frames matters,
 * since the later checks start from the clock and visibility that the earlier ones left behind.
 */
import { InstancedMesh, type Material, type Object3D, PerspectiveCamera } from "three";
import { expect, test } from "vitest";
import type { RecordSite } from "../../core/progress/street-records";
import { createRun } from "../../core/run-state";
import type { Roof } from "../../core/street/district-layout";
import { materialsOf, meshesOf } from "../../drawing/shapes/meshes";
import type { CoastalMission } from "../../missions/field/coastal";
import { createFollower, type EscortRecord } from "../../missions/kit/escort";
import { createBrotherhood } from "../../missions/rescues/brotherhood";
import type { ConvoyMission } from "../../missions/rescues/convoy-road";
import { createFamily } from "../../missions/rescues/family";
import { createShopRescue, type ShopRescueMission } from "../../missions/rescues/shop-rescue";
import { EvacuationConvoy } from "./rescues/evacuation-convoy";
import { FamilyRescueProps } from "./rescues/family-rescue";
import { LakeshoreRescueCraft } from "./rescues/rescue-craft";
import { StockroomRescueProps } from "./rescues/stockroom-rescue";
import { SurvivorRescueProps } from "./rescues/survivor-rescue";
import { CureRelayStation } from "./stations/cure-relay";
import { FieldOperationSite } from "./stations/field-operation";
import { FinalOperationSite } from "./stations/final-operation";
import { RecoveryEscortProps } from "./stations/recovery-escort";
import { RescueRelayDrone } from "./stations/relay-drone";
import { ResearchStation } from "./stations/research-station";
import { TreatmentLab } from "./stations/treatment-lab";
import { BrothersSupportProps } from "./street/brothers-support";
import { ArchiveRecordPanels } from "./street/record-panels";
import { RescueDriverProps } from "./street/rescue-driver";
import { RooftopLookout } from "./street/rooftop-lookout";
import { SalvageCrate } from "./street/salvage-crate";
import { StreetGrid } from "./street/street-grid";

/**
 * The rows are functions that return this, so a piece and its record are built when the test calls
 * them and no clock carries over from one row to the next.
 */
interface Exhibit {
  root: Object3D;
  /** Mirrors a record that stays as it is; without one, no record. */
  update: (isGiven: boolean, dt: number, reduced: boolean) => void;
  /** It has no clock of its own. */
  timeless?: true;
}

/**
 * Many records hold these two points by reference, so a piece that wrote to them would change the
 * input of later rows.
 */
const here = { x: 3, z: 4 };
const there = { x: -3, z: 9 };

const camera = new PerspectiveCamera(38, 2, 0.1, 180);
camera.position.set(14, 22, 26);
camera.lookAt(0, 0, 0);
// No renderer runs here to refresh the matrices, so the world matrix and its inverse must be
// brought up to date by hand after the camera is placed and turned.
camera.updateMatrixWorld();

/** A row is a piece at work. */
const exhibits: Readonly<Record<string, () => Exhibit>> = {
  research() {
    const piece = new ResearchStation();
    const research = { phase: "uplink", cache: here, terminal: there, progress: 2, blocked: "" } as const;
    return {
      root: piece.root,
      update: (given, dt, reduced) => piece.update(given ? research : undefined, dt, reduced),
    };
  },
  operation() {
    const piece = new FieldOperationSite();
    const run = createRun();
    // The site clears itself while the wave is below operationConfig.unlock, so a run without a
    // suitable wave would fail the visibility check.
    run.wave = 2;
    // A shelter in its work phase is the one case that also shows the house outline.
    run.operation = { kind: "shelter", phase: "work", supplies: here, site: there, progress: 3, blocked: "" };
    return { root: piece.root, update: (given, dt, reduced) => piece.update(given ? run : undefined, dt, reduced) };
  },
  treatment() {
    const piece = new TreatmentLab();
    const treatment = { phase: "active", ...here, stage: 1, progress: 2, blocked: "" } as const;
    return {
      root: piece.root,
      update: (given, dt, reduced) => piece.update(given ? treatment : undefined, dt, reduced),
    };
  },
  recovery() {
    const piece = new RecoveryEscortProps();
    // The escort phase is needed for the time check: it shows the cross that bobs with the clock,
    // which stays hidden in the contact phase.
    const recovery = { commander: 1, phase: "escort", contact: 2, patient: createFollower(3, 4, there) } as const;
    return {
      root: piece.root,
      // The first undefined is the companion; without one the vial and the beam stay off.
      update: (given, dt, reduced) => piece.update(given ? recovery : undefined, undefined, dt, reduced),
    };
  },
  cure() {
    const piece = new CureRelayStation();
    const cure = { phase: "power", power: here, terminal: there, progress: 2, blocked: "" } as const;
    return {
      root: piece.root,
      update: (given, dt, reduced) => piece.update(given ? cure : undefined, undefined, dt, reduced),
    };
  },
  finale() {
    const piece = new FinalOperationSite();
    const run = createRun();
    // Relay 0 reaches the cure station as its power phase, with the first point as the power unit
    // and the second as the terminal.
    run.wardenFinale = { phase: "relays", relays: [here, there], relay: 0, progress: 1, guards: [], blocked: "" };
    return { root: piece.root, update: (given, dt, reduced) => piece.update(given ? run : undefined, dt, reduced) };
  },
  relay() {
    const piece = new RescueRelayDrone();
    const relay = { phase: "linking", ...here, progress: 4, remaining: 20, jammed: false } as const;
    return {
      root: piece.root,
      update: (given, dt, reduced) => piece.update(given ? relay : undefined, dt, reduced, here),
    };
  },
  convoy() {
    const piece = new EvacuationConvoy();
    const gate = { progress: 2, open: false };
    const convoy = {
      phase: "escort",
      ...here,
      angle: 0,
      route: [here, there],
      next: 1,
      progress: 0,
      blocked: "",
      gate,
    };
    return {
      root: piece.root,
      // The cast is needed because the plain literal widens phase to string, which the mission
      // type does not accept.
      update: (given, dt, reduced) => piece.update(given ? (convoy as ConvoyMission) : undefined, dt, reduced),
    };
  },
  craft() {
    const piece = new LakeshoreRescueCraft();
    const coastal: CoastalMission = { phase: "evacuate", beacon: there, shore: here, progress: 5, blocked: "" };
    return {
      root: piece.root,
      update: (given, dt, reduced) => piece.update(3, given ? coastal : undefined, dt, reduced),
    };
  },
  specialist() {
    const piece = new SurvivorRescueProps();
    const run = createRun();
    const rescue: EscortRecord = {
      ...createFollower(3, 4, here),
      angle: Math.atan2(-1.3, -0.9), // towards his machine
      phase: "escort",
      progress: 2,
      task: { kind: "power" },
    };
    return {
      root: piece.root,
      update: (given, dt, reduced) => piece.update(given ? rescue : undefined, dt, reduced, here, undefined, run),
    };
  },
  family() {
    const piece = new FamilyRescueProps();
    const family = createFamily(here, there, here);
    return {
      root: piece.root,
      update: (given, dt, reduced) => piece.update(given ? family : undefined, dt, reduced, there),
    };
  },
  stockroom() {
    const piece = new StockroomRescueProps();
    const shop: ShopRescueMission = { ...createShopRescue(here, there), phase: "escort", choice: "force", alarm: 4 };
    return {
      root: piece.root,
      // A new run is made for each frame, so nothing can pass from one frame to the next through
      // it.
      update: (given, dt, reduced) => piece.update(given ? shop : undefined, dt, reduced, camera, there, createRun()),
    };
  },
  driver() {
    const piece = new RescueDriverProps();
    const run = createRun();
    const rest = { warning: 0, scan: 0, blocked: false, hitIds: [] };
    run.driver = {
      phase: "driving",
      route: [
        { x: 0, z: -20 },
        { x: 0, z: 20 },
      ],
      progress: 20,
      ...rest,
    };
    return {
      root: piece.root,
      update: (given, dt, reduced) => piece.update(given ? run : undefined, dt, reduced, camera),
    };
  },
  lookout() {
    const piece = new RooftopLookout();
    const run = createRun();
    run.lookout = { rounds: 7, roof: 0, target: null, aim: 0, cooldown: 0 };
    const roofs: Roof[] = [{ x: 9, y: 5, z: -9, w: 8, d: 8 }];
    return {
      root: piece.root,
      update: (given, dt, reduced) => piece.update(given ? run : undefined, roofs, dt, reduced, camera),
    };
  },
  grid() {
    const piece = new StreetGrid();
    const run = createRun();
    run.defense = { ...here, charges: 1, phase: "discharge", time: 0.5, scan: 0 };
    return {
      timeless: true,
      root: piece.root,
      // The frame time is dropped here because this piece's update takes none, which is why the
      // row is marked timeless.
      update: (given, _, reduced) => piece.update(given ? run : undefined, reduced),
    };
  },
  brothers() {
    const piece = new BrothersSupportProps();
    const run = createRun();
    run.brotherhood = { ...createBrotherhood(), station: here };
    return {
      timeless: true,
      root: piece.root,
      update: (given, _, reduced) => piece.update(given ? run : undefined, reduced),
    };
  },
  salvage() {
    const piece = new SalvageCrate();
    const run = createRun();
    run.detour = { ...here, phase: "available", tracked: false, progress: 0, alarm: 0, ids: [] };
    return { timeless: true, root: piece.root, update: (given) => piece.update(given ? run : undefined) };
  },
  records() {
    const piece = new ArchiveRecordPanels();
    const sites: RecordSite[] = [{ id: "quarro-bench", panel: here, stand: there }];
    // This piece takes a list, so having no record is an empty list rather than undefined.
    return { timeless: true, root: piece.root, update: (given) => piece.update(given ? sites : [], [], true) };
  },
};

/**
 * A material that lacks a field yields false in its place, so the result has three entries for any
 * material and the positions in the text stay comparable.
 */
function surface(material: Material): unknown[] {
  return [
    material.opacity,
    "color" in material && material.color,
    "emissiveIntensity" in material && material.emissiveIntensity,
  ];
}

/** All that a frame may change. */
function lookOf(root: Object3D): string {
  const looks: unknown[] = [];
  // Hidden objects are skipped together with their children, so a part may move while out of sight
  // without counting as a change.
  root.traverseVisible((object) => looks.push(object.position, object.quaternion.toArray(), object.scale));
  for (const mesh of meshesOf(root)) {
    // The draw range catches a shape of which more or less is drawn while its position stays the
    // same.
    looks.push(mesh.visible, mesh.geometry.drawRange, ...materialsOf(mesh).flatMap(surface));
    // The whole matrix array is taken, including slots beyond count, so writing to an unused slot
    // counts as a change too.
    if (mesh instanceof InstancedMesh) looks.push(mesh.count, ...mesh.instanceMatrix.array);
  }
  // The list holds live vectors that the next update overwrites, so turning it into text is what
  // freezes the frame. NaN is written as null, so a coordinate that turns into NaN differs from
  // its earlier number and is caught. An unlimited draw range, Infinity, also becomes null, but
  // equally in both texts.
  return JSON.stringify(looks);
}

test.each(Object.entries(exhibits))(
  "%s hides without a record, and moves only with time and leave to",
  (_, exhibit) => {
    const { root, update, timeless } = exhibit();
    // A new piece must start hidden, before its first update.
    expect(root.visible).toBe(false);
    update(true, 0.05, false);
    expect(root.visible).toBe(true);
    const look = lookOf(root);
    // None of these times may move anything. A NaN that got into a clock would stay there, since
    // adding to NaN gives NaN, and -1 would turn the clock back.
    for (const dt of [0, Number.NaN, -1]) {
      update(true, dt, false);
      expect(lookOf(root)).toBe(look);
    }
    update(true, 0.05, false);
    // Equality must match the flag: a timeless piece looks the same, any other must differ. For
    // the recovery cross, a clock going from 0.05 to 0.1 s lifts the bob from 0.08 * sin(0.1),
    // about 0.008 m, to 0.08 * sin(0.2), about 0.016 m.
    expect(lookOf(root) === look).toBe(timeless === true);
    // Four steps give 0.4 s with reduced motion before the still look is taken; taken sooner, it
    // could hold a change that is under way.
    for (let step = 0; step < 4; step++) update(true, 0.1, true); // a fade may end
    const still = lookOf(root);
    // Time passes as usual in this frame, so an equal look shows that reduced motion holds the
    // piece still, not a stopped clock.
    update(true, 0.05, true);
    expect(lookOf(root)).toBe(still);
    // This checks that a piece which has been shown hides again, which the check at the start
    // cannot tell.
    update(false, 0.05, false);
    expect(root.visible).toBe(false);
  },
);
