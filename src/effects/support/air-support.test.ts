import { readFile } from "node:fs/promises";
import { Box3, type Object3D, Vector3 } from "three";
import { MeshoptDecoder } from "three/addons/libs/meshopt_decoder.module.js";
import { type GLTF, GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { afterEach, expect, test, vi } from "vitest";
import type { Blast } from "../../core/run-state";
import { assetQueue } from "../../drawing/loading/asset-queue";
import { upTo } from "../../drawing/measures";
import { disposePartTree } from "../../drawing/shapes/parts";
import { loadSupportAircraft } from "../../models/aircraft/aircraft";
import { aircraftRotorParts, spinAircraftRotors } from "../../models/aircraft/aircraft-rotors";
import { buildPlaceholderAircraft } from "../../models/aircraft/placeholder-aircraft";
import { loadDeliveredModel } from "../../models/delivery";
import { supplyCrateModel } from "../../models/props/supply-crates";
import { AirstrikeMarkers } from "./airstrike-markers";

vi.mock("../../models/delivery");

async function published(path: string): Promise<GLTF> {
  const bytes = new Uint8Array(await readFile(`public/${path}`));
  return new GLTFLoader().setMeshoptDecoder(MeshoptDecoder).parseAsync(bytes.buffer, "");
}

function load(isPlane: boolean, deliver: (path: string) => Promise<GLTF>) {
  vi.mocked(loadDeliveredModel).mockImplementation((_, path) => deliver(path));
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const aircraft = buildPlaceholderAircraft(isPlane);
  spinAircraftRotors(aircraft, 0, isPlane);
  return { aircraft, warn, done: loadSupportAircraft(aircraft, isPlane) };
}

const centreOf = (part: Object3D) => new Box3().setFromObject(part).getCenter(new Vector3());

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test.each([
  [false, "support-gunship-v3"],
  [true, "support-striker-v3"],
])("the published aircraft's rotors turn on the spot, under their discs (plane: %s)", async (isPlane, model) => {
  const { aircraft, warn, done } = load(isPlane, (path) => published(path.replace(".glb", "-meshopt.glb")));
  await done;
  expect(warn).not.toHaveBeenCalled();
  expect(aircraft.userData).toMatchObject({ model, aircraftGraphicsVersion: 3 });
  const { parts, discs } = aircraftRotorParts(aircraft, isPlane);
  expect([parts.length, discs.length]).toEqual([2, 2]);
  const centres = parts.map(({ part }) => centreOf(part));
  spinAircraftRotors(aircraft, 0.02, isPlane);
  parts.forEach(({ part, rest, speed }, index) => {
    expect(part.quaternion.angleTo(rest)).toBeCloseTo(0.02 * speed);
    expect(centreOf(part).distanceTo(centres[index])).toBeLessThan(0.02);
  });
  spinAircraftRotors(aircraft, 0.02, isPlane, true);
  expect(parts.every(({ part, rest }) => part.quaternion.equals(rest))).toBe(true);
  expect(discs.some(({ visible }) => visible)).toBe(false);
});

test("a detailed file without its mark gives way to the plain one, with hardware", async () => {
  const { aircraft, warn, done } = load(false, (path) => published(path.replace("v3", "v2")));
  await done;
  expect(warn.mock.calls).toEqual([
    ["Support aircraft support-gunship-v3 unavailable", new Error("Aircraft detail version missing")],
  ]);
  expect(aircraft.userData).toMatchObject({ model: "support-gunship-v2", aircraftGraphicsVersion: 2 });
  expect(aircraft.getObjectByName("aircraft-service-hardware")?.userData.hardwareVersion).toBe(1);
});

test("without files the placeholder stays, and its rotor turns", async () => {
  const { aircraft, warn, done } = load(false, () => Promise.reject(new Error("offline")));
  await done;
  expect(warn).toHaveBeenCalledTimes(2);
  expect(aircraft.userData).toMatchObject({ model: "fallback", aircraftGraphicsVersion: 0 });
  spinAircraftRotors(aircraft, 0.01, false);
  expect(aircraft.getObjectByName("rotor")?.rotation.y).toBeCloseTo(0.45);
});

test("both tries share 30 s, and a model that comes later is dropped", async () => {
  const late = await published("models/support-gunship-v2.glb");
  vi.useFakeTimers();
  const { aircraft, done } = load(false, async (path) => {
    await new Promise((resolve) => setTimeout(resolve, 20_000));
    if (path.includes("v3")) throw new Error("stalled");
    return late;
  });
  await vi.advanceTimersByTimeAsync(30_000);
  await done;
  await vi.advanceTimersByTimeAsync(30_000);
  expect(aircraft.userData.model).toBe("fallback");
  expect(late.scene.parent).toBeNull();
});

test("stalled downloads leave the queue when they are given up", async () => {
  vi.useFakeTimers();
  for (const isPlane of [false, true, false]) load(isPlane, () => new Promise(() => {}));
  const next = vi.fn();
  void assetQueue.run(next);
  await vi.advanceTimersByTimeAsync(29_000);
  expect(next).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1_000);
  expect(next).toHaveBeenCalled();
});

test("the first five air blasts are marked, and a bomb falls in the last moments", () => {
  const blast = (kind: Blast["kind"], x: number, time: number): Blast => ({
    kind,
    x,
    z: 0,
    time,
    radius: 5,
    damage: 1,
  });
  const blasts = [blast("bomb", -1, 1), blast("air", -2, 0), ...upTo(6).map((x) => blast("air", x, 0.55 + x))];
  const markers = new AirstrikeMarkers();
  const shown = () => markers.slots.filter(({ group }) => group.visible).map(({ group }) => group.position.x);
  const falling = () => markers.slots.filter(({ bomb }) => bomb.visible).map(({ bomb }) => bomb.position.y);
  markers.update(blasts, false);
  expect([shown(), falling()]).toEqual([upTo(5), [expect.closeTo(7.8)]]);
  markers.update(blasts.slice(0, 3), true);
  expect([shown(), falling(), markers.slots[0].material.opacity]).toEqual([[0], [], 0.65]);
});

test("crates of a kind share a shape, which outlives a pickup", () => {
  const [first, second] = upTo(2).map(() => supplyCrateModel("health", "#f57676"));
  const dispose = vi.spyOn(first.geometry, "dispose");
  disposePartTree(first);
  expect(dispose).not.toHaveBeenCalled();
  expect(second.geometry).toBe(first.geometry);
  expect(supplyCrateModel("shield", "#72d9ee").geometry).not.toBe(first.geometry);
});
