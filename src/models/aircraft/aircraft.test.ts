import { readFile } from "node:fs/promises";
import { Box3, type Object3D, Vector3 } from "three";
import { MeshoptDecoder } from "three/addons/libs/meshopt_decoder.module.js";
import { type GLTF, GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { afterEach, expect, test, vi } from "vitest";
import { assetQueue } from "../../drawing/loading/asset-queue";
import { loadDeliveredModel } from "../delivery";
import { loadSupportAircraft } from "./aircraft";
import { aircraftRotorParts, spinAircraftRotors } from "./aircraft-rotors";
import { buildPlaceholderAircraft } from "./placeholder-aircraft";

vi.mock("../delivery");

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
