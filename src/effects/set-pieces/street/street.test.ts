import { Line3, type Mesh, Object3D, PerspectiveCamera, Sprite, Vector3 } from "three";
import { expect, test } from "vitest";
import type { RescueDriver } from "../../../combat/allies/driver";
import { createRun } from "../../../core/run-state";
import type { Roof } from "../../../core/street/district-layout";
import { materialsOf, meshesOf } from "../../../drawing/shapes/meshes";
import { type ConvoyMission, convoyConfig } from "../../../missions/rescues/convoy-road";
import { buildVehicleModel } from "../../../models/vehicles/vehicle-model";
import { EvacuationConvoy } from "../rescues/evacuation-convoy";
import { ArchiveRecordPanels } from "./record-panels";
import { RescueDriverProps } from "./rescue-driver";
import { RooftopLookout } from "./rooftop-lookout";
import { SalvageCrate } from "./salvage-crate";
import { StreetGrid } from "./street-grid";

const frame = 1 / 120;
const camera = new PerspectiveCamera(38, 2, 0.1, 180);
camera.position.set(14, 22, 26);
camera.lookAt(0, 0, 0);
camera.updateMatrixWorld();

function plannedConvoy(): ConvoyMission {
  const route: ConvoyMission["route"] = [
    { x: 0, z: 0 },
    { x: 0, z: -9 },
    { x: 0, z: -20 },
  ];
  const gate = { progress: 3, open: false };
  return { phase: "escort", x: 0, z: 0, angle: Math.PI, route, next: 1, progress: 0, blocked: "", gate };
}

test("the barrier's arm follows the work, and the exit's arc waits for the transport", () => {
  const piece = new EvacuationConvoy();
  const convoy = plannedConvoy();
  const look = () => {
    piece.update(convoy, frame);
    const raised = (piece.gate.barrier.rotation.z * 180) / Math.PI;
    return [Math.round(10 * raised) / 10, piece.gateProgress.visible, piece.progress.visible];
  };
  expect(look()).toEqual([34.2, true, false]);
  Object.assign(convoy, { gate: { progress: 6, open: true }, next: 3, progress: convoyConfig.seconds / 2 });
  expect(look()).toEqual([86.4, false, true]);
  expect(piece.progress.geometry.drawRange.count).toBe(6 * 24);
  expect(piece.relief.root.visible).toBe(false);
  convoy.phase = "complete";
  expect(look()).toEqual([86.4, false, false]);
  const facing = piece.relief.root.getWorldDirection(new Vector3());
  expect(facing.dot(camera.position)).toBeGreaterThan(0); // or its text would be mirrored
  expect(piece.relief.root.position.x).toBeCloseTo(2.3);
});

test("the transport's brakes stay off while the rules move it in every second frame", () => {
  const piece = new EvacuationConvoy();
  const convoy = plannedConvoy();
  const brakes = () => piece.transport.brakes.emissiveIntensity;
  piece.update(convoy, frame);
  expect(brakes()).toBe(1.25);
  for (let step = 0; step < 20; step++) {
    if (step % 2 === 0) convoy.z -= 0.046;
    piece.update(convoy, frame);
    expect(brakes()).toBe(0.1);
  }
  expect(piece.transport.wheels[0].rotation.x).toBeCloseTo(1);
  piece.update({ ...convoy, z: -15 }, frame);
  expect(piece.transport.wheels[0].rotation.x).toBeCloseTo(1);
});

function drivingRun() {
  const run = createRun();
  const driver: RescueDriver = {
    phase: "driving",
    route: [
      { x: 0, z: -20 },
      { x: 0, z: 20 },
    ],
    progress: 20,
    warning: 0,
    scan: 0,
    blocked: false,
    hitIds: [],
  };
  run.driver = driver;
  return { run, driver };
}

test("the driver's label steps aside for a warning, and is hidden when there is no room", () => {
  const { run } = drivingRun();
  const props = new RescueDriverProps();
  const screenAt = (labels: readonly Sprite[]) => {
    props.update(run, frame, false, camera, labels);
    const { x, y } = props.label.position.clone().project(camera);
    return props.label.visible && [Math.round(100 * x) / 100, Math.round(100 * y) / 100];
  };
  const free = screenAt([]);
  if (!free) throw new Error("The label has no room on an empty screen");
  const warning = new Sprite();
  warning.position.copy(props.label.position);
  warning.scale.set(0.5, 0.2, 1);
  expect(screenAt([warning])).toEqual([free[0], free[1] + 0.18]);
  warning.visible = false;
  expect(screenAt([warning])).toEqual(free);
  warning.visible = true;
  warning.scale.set(90, 90, 1);
  expect(screenAt([warning])).toBe(false);
});

test("the driver's car fades after its pass, without the parked cars of its kind", () => {
  const { run, driver } = drivingRun();
  const props = new RescueDriverProps();
  props.update(run, 0.1, false, camera);
  expect(props.materials[0].opacity).toBeCloseTo(1 / 3);
  Object.assign(driver, { phase: "spent", progress: 40 });
  for (let step = 0; step < 4; step++) props.update(run, 0.1, false, camera);
  expect(props.materials[0].opacity).toBeCloseTo(1 / 3);
  const parked = meshesOf(buildVehicleModel("chevelle")).flatMap(materialsOf);
  expect(parked.every(({ opacity }) => opacity === 1)).toBe(true);
  expect(props.materials.some((material) => parked.includes(material))).toBe(false);
  for (let step = 0; step < 3; step++) props.update(run, 0.1, false, camera);
  expect(props.root.visible).toBe(false);
  props.update({ ...run, driver: { ...driver } }, 0.1, false, camera); // restored after the pass
  expect(props.root.visible).toBe(false);
});

test("a label that is held on screen doesn't grow when what it names comes right beside the camera", () => {
  const heightOf = (label: Mesh, height: number) => {
    label.updateWorldMatrix(true, false);
    const edge = (side: number) => label.localToWorld(new Vector3(0, (side * height) / 2, 0)).project(camera).y;
    return edge(1) - edge(-1); // of the picture's 2
  };
  const { run, driver } = drivingRun();
  run.lookout = { rounds: 0, roof: 0, target: null, aim: 0, cooldown: 0 };
  const { x, y, z } = camera.localToWorld(new Vector3(10, 0, -0.5));
  const lookout = new RooftopLookout();
  lookout.update(run, [{ x, y: y - 2.77, z, w: 1.5, d: 1.5 }], 0, false, camera);
  expect(heightOf(lookout.label, 0.6)).toBeLessThan(0.2);

  const below = camera.localToWorld(new Vector3(0, -1, -3));
  driver.route = [
    { x: below.x, z: below.z - 20 },
    { x: below.x, z: below.z + 20 },
  ];
  const props = new RescueDriverProps();
  props.update(run, frame, false, camera);
  expect(props.label.visible).toBe(true);
  expect(heightOf(props.label, 0.72)).toBeLessThan(0.2);
});

test("the lookout shows his shots, and fires from the rifle's muzzle", () => {
  const lookout = new RooftopLookout();
  const run = createRun();
  const roofs: Roof[] = [{ x: -9, y: 5, z: -9, w: 8, d: 8 }];
  run.lookout = { rounds: 7, roof: 0, target: 1, aim: 1.1, cooldown: 0 };
  run.zombies = [{ id: 1, kind: "walker", x: 2, z: 1, angle: 0, hp: 1, maxHp: 1, hit: 0, attack: 0, seed: 0 }];
  lookout.update(run, roofs, 0, false, camera);
  const uv = lookout.label.geometry.getAttribute("uv");
  expect([uv.getY(0), uv.getY(2)].map((v) => Math.round(11 * (1 - v)))).toEqual([7, 8]);
  expect([lookout.mark.visible, lookout.mark.scale.x, lookout.trail.visible]).toEqual([true, 1.35, false]);

  const target = { x: 2, y: 1, z: 1 };
  lookout.shot(target, false);
  const { trail } = lookout;
  trail.updateWorldMatrix(true, false);
  const line = new Line3(new Vector3(0, -0.5, 0), new Vector3(0, 0.5, 0)).applyMatrix4(trail.matrixWorld);
  const muzzle = lookout.weapon.localToWorld(new Vector3(0, 0.04, 1.36));
  expect(line.start.distanceTo(muzzle)).toBeCloseTo(0);
  expect(line.end.distanceTo(new Vector3(2, 1, 1))).toBeCloseTo(0);
  expect([trail.visible, lookout.muzzle.visible]).toEqual([true, true]);
  run.lookout.target = null; // the rules end his aim with the shot
  run.player.x = -30;
  lookout.update(run, roofs, 0.1, false, camera);
  expect(lookout.weapon.localToWorld(new Vector3(0, 0.04, 1.36)).distanceTo(muzzle)).toBeLessThan(0.05);
  for (let step = 0; step < 3; step++) lookout.update(run, roofs, 0.1, false, camera);
  expect([trail.visible, lookout.muzzle.visible]).toEqual([false, false]);

  const freed: string[] = [];
  for (const { name, geometry } of [...meshesOf(lookout.rig.torso), trail]) {
    geometry.addEventListener("dispose", () => freed.push(name));
  }
  lookout.dispose();
  expect(freed).toEqual([trail.name]); // his kit is the hero's too
});

test("grid, salvage and records show what is left", () => {
  const run = createRun();
  const grid = new StreetGrid();
  const lampsAt = (charges: number) => {
    run.defense = { x: 0, z: 0, charges, phase: "ready", time: 0, scan: 0 };
    grid.update(run, false);
    return grid.lamps.count;
  };
  expect([2, 1, 0].map(lampsAt)).toEqual([4, 3, 2]);

  const crate = new SalvageCrate();
  const signal = (phase: "available" | "complete", alarm = 0) => {
    run.detour = { x: 0, z: 0, phase, tracked: false, progress: 0, alarm, ids: [] };
    crate.update(run);
    return [crate.signal.material.color.getHex(), crate.lid.rotation.x < 0, crate.ring.visible];
  };
  expect(signal("available", 3)).toEqual([0xff6f52, false, true]);
  expect(signal("complete", 3)).toEqual([0x95d7af, true, false]);

  const panels = new ArchiveRecordPanels();
  const at = { panel: new Object3D().position, stand: { x: 0, z: 0 } };
  const ids = ["quarro-bench", "velloran-log"] as const;
  panels.update(
    ids.map((id) => ({ id, ...at })),
    ["velloran-log"],
    true,
  );
  expect(panels.slots.map(({ light }) => light.material.color.getHex())).toEqual([0x8ff3d3, 0x506761]);
  // The fourth of six records lies on the right of the middle row.
  const uv = panels.slots[0].page.geometry.getAttribute("uv");
  expect([uv.getX(0), uv.getX(1), uv.getY(0), uv.getY(2)]).toEqual(
    [0.5, 1, 2 / 3, 1 / 3].map((v) => expect.closeTo(v)),
  );
});
