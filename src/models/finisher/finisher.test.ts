/*
 * Checks the cutting at two levels: splitPiece on plain cylinders, then AlleyFinishers with the
 * published bodies and with a box in place of one. Closed pieces are proven by openEdges, which
 * adds up the edges that no second face answers. The later tests drive a finisher by hand through
 * register, begin and repeated updates, and look at its slots between the steps.
 */
import { readFile } from "node:fs/promises";
import {
  BoxGeometry,
  type BufferGeometry,
  CylinderGeometry,
  MeshStandardMaterial,
  Plane,
  Raycaster,
  type TypedArray,
  Vector3,
} from "three";
import { MeshoptDecoder } from "three/addons/libs/meshopt_decoder.module.js";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { expect, test, vi } from "vitest";
import { finisherCutTime } from "../../combat/hero/finishers";
import type { EnemyKind } from "../../core/tables";
import { unindexedCopy } from "../../drawing/shapes/merging";
import { loadCrowdSet } from "../crowd/assets";
import { crowdFamilies } from "../crowd/families";
import { crowdMorphTargetCount } from "../crowd/pose";
import { AlleyFinishers } from "./alley-finishers";
import { emptyWound, hasVertices, splitPiece } from "./slicer";

// Vitest lifts this call above the imports, so the crowd's loader already gets the replacement,
// which reads from the disk.
vi.mock("../delivery", () => ({
  loadDeliveredModel: async (_: unknown, path: string) => {
    // "./a.glb" becomes "public/a-meshopt.glb".
    const bytes = await readFile(path.replace("./", "public/").replace(".glb", "-meshopt.glb"));
    // A Node buffer may be a view into a larger one; the copy has a buffer of exactly the file's
    // length.
    return new GLTFLoader().setMeshoptDecoder(MeshoptDecoder).parseAsync(new Uint8Array(bytes).buffer, "");
  },
}));

/**
 * Red alone tells bone from flesh, whose red stays below 0.31. The margin allows for 32-bit
 * rounding.
 */
const isBone = (colors: TypedArray | undefined, corner: number) =>
  colors !== undefined && Math.abs(colors[3 * corner] - 0.58) < 1e-4;

/** How many metres of edge have a face on one side only. The bones lie on their caps and have a rim of their own. */
function openEdges(skin: BufferGeometry, wound: BufferGeometry): number {
  const faces = new Map<string, { sum: number; length: number }>();
  for (const source of [skin, wound]) {
    const { position, color } = unindexedCopy(source).attributes;
    const points = Array.from({ length: position.count }, (_, at) => new Vector3().fromBufferAttribute(position, at));
    // Corners are matched by place on a grid of 0.05 mm, since skin and wound share no vertices.
    const keys = points.map((point) =>
      point
        .toArray()
        .map((value) => Math.round(value * 2e4))
        .join(),
    );
    for (let corner = 0; corner < points.length; corner++) {
      if (source === wound && isBone(color?.array, corner)) continue;
      // Follows the triangle round: corner 5 leads back to 3.
      const next = corner % 3 === 2 ? corner - 2 : corner + 1;
      const onward = keys[corner] < keys[next];
      const key = onward ? `${keys[corner]}|${keys[next]}` : `${keys[next]}|${keys[corner]}`;
      const edge = faces.get(key) ?? { sum: 0, length: points[corner].distanceTo(points[next]) };
      // Two faces that meet properly run along their edge in opposite directions, so +1 and -1
      // cancel. An edge whose ends share one key has no direction and counts for nothing.
      if (keys[corner] !== keys[next]) edge.sum += onward ? 1 : -1;
      faces.set(key, edge);
    }
  }
  return [...faces.values()].reduce((open, { sum, length }) => open + (sum === 0 ? 0 : length), 0);
}

test("a cut closes each leg with flesh, and a second cut keeps what it meets of the first", () => {
  const legs = [-0.2, 0.2].map((x) => new CylinderGeometry(0.1, 0.1, 1, 24).translate(x, 0, 0));
  const [top, bottom] = splitPiece(
    { surface: mergeGeometries(legs), wound: emptyWound() },
    new Plane(new Vector3(0, 1, 0), 0),
  );
  for (const { surface, wound } of [top, bottom]) {
    const { array, count } = wound.getAttribute("color");
    const bones = Array.from({ length: count }, (_, corner) => isBone(array, corner)).filter(Boolean);
    // Two legs, each with twelve bone triangles of three corners: 72.
    expect(bones).toHaveLength(2 * 12 * 3);
    expect(openEdges(surface, wound)).toBe(0);
  }
  // The top lies on the positive side, so its flesh looks straight down. A set holds -0 and 0 as
  // one value.
  expect(new Set(top.wound.getAttribute("normal").array)).toEqual(new Set([-0, 0, -1]));

  // This plane runs down the axis of the left leg and through the flesh of the first cut. The new
  // outline closes only if the line across that old flesh is used too.
  const [right, left] = splitPiece(top, new Plane(new Vector3(1, 0, 0), -0.2));
  expect(openEdges(right.surface, right.wound)).toBeCloseTo(0);
  expect(hasVertices(right.wound)).toBe(true);
  // The plane lies at z = 5, beyond the legs: one side must come out empty and the other still
  // closed.
  const [missed, whole] = splitPiece(left, new Plane(new Vector3(0, 0, 1), -5));
  expect([hasVertices(missed.surface), hasVertices(missed.wound)]).toEqual([false, false]);
  expect(openEdges(whole.surface, whole.wound)).toBeCloseTo(0);
});

test("each published body comes apart in closed pieces for every style of weapon", { timeout: 60_000 }, async () => {
  const finishers = new AlleyFinishers();
  const crowd = await loadCrowdSet();
  const families = crowdFamilies.filter((family) => family !== "colossus");
  for (const family of families) {
    const body = crowd.get(family);
    if (body) await finishers.register(family, body.geometry, body.material);
  }
  // A family without a body is passed over silently above; this count would show it. 24 is eight
  // families at three styles each.
  expect(finishers.diagnostics()).toMatchObject({ templates: 24 });
  for (const [name, { parts }] of finishers.templates) {
    const roles = parts.map(({ role }) => role).join(" ");
    // The order is the one in which each style returns its pieces. Empty pieces are dropped by
    // splitBody, so a cut that misses shows up here as a missing role.
    const styles = { sword: "body head arm", mace: "body head head head head", chainsaw: "upper lower arm head" };
    expect([name, roles]).toEqual([name, Object.entries(styles).find(([style]) => name.endsWith(style))?.[1]]);
    for (const { surface, wound } of parts) {
      expect([name, hasVertices(wound), openEdges(surface, wound)]).toEqual([name, true, 0]);
    }
  }

  const up = new Raycaster(new Vector3(), new Vector3(0, 1, 0));
  for (const family of families) {
    finishers.begin(family, victim, "sword");
    // Four seconds in steps of 0.1, as a longer step would be shortened.
    for (let frame = 0; frame < 40; frame++) finishers.update(0.1);
    // The first slot and the first part both belong to the trunk, because the sword's list begins
    // with "body".
    const [{ body }] = finishers.slots;
    const [{ center }] = finishers.templates.get(`${family}:sword`)?.parts ?? [];
    // Nothing is rendered here, so the matrices have to be brought up to date before localToWorld
    // and the raycast use them.
    body.updateWorldMatrix(true, false);
    // Takes the point 1.2 m up the standing body's middle line, moves it into the piece's own
    // space by taking off the centre, and follows it to where the fallen trunk has it. From 1 m
    // below the ground the ray then meets the underside first.
    body.localToWorld(up.ray.origin.set(0, 1.2, 0).sub(center)).setY(-1);
    const [belly] = up.intersectObject(body);
    expect(Math.abs(belly.point.y), `${family} lies on its belly`).toBeLessThan(0.12);
    finishers.clear();
  }
});

/** A stand-in for a body, as tall and wide as one. */
async function registered(): Promise<AlleyFinishers> {
  const finishers = new AlleyFinishers();
  // The box stands on y = 0 and reaches 0.45 to +x, so the saw takes the arm off at 0.57 * 0.45,
  // about 0.26.
  const body = new BoxGeometry(0.9, 2, 0.4, 6, 12, 4).translate(0, 1, 0);
  // All frames are the same, so it doesn't matter which one is taken as the standing pose.
  const frames = Array.from({ length: crowdMorphTargetCount }, () => body.getAttribute("position").clone());
  body.morphAttributes = { position: frames, normal: frames.map(() => body.getAttribute("normal").clone()) };
  await finishers.register("zombie", body, new MeshStandardMaterial());
  // The same family again: the tests that follow also hold after a repeated registration.
  await finishers.register("zombie", body, new MeshStandardMaterial());
  return finishers;
}

/**
 * The test above may use this although it stands higher up, since its callback runs after the
 * module has been evaluated.
 */
const victim = { id: 7, kind: "walker" as EnemyKind, x: 3, z: 4, hp: 0, seed: 5.25, angle: 0 };

test("the saw parts a dead walker once, in time, and the pieces come to lie on the ground", async () => {
  const finishers = await registered();
  const cutAt = finisherCutTime("chainsaw");
  const shown = () => finishers.slots.filter(({ root }) => root.visible);
  expect(finishers.readyForCounter("zombie")).toBe(true);
  expect(finishers.begin("zombie", victim, "chainsaw")).toBe(true);
  // Refused while the first victim's pieces are still in use.
  expect(finishers.begin("zombie", { ...victim, id: 8 }, "chainsaw")).toBe(false);
  expect([shown().length, shown().some(({ wound }) => wound.visible)]).toEqual([4, false]);
  const { array } = shown()[0].body.geometry.getAttribute("crowdVariant");
  // Equal to the fraction of the victim's seed, 5.25; the templates themselves are filled with
  // 0.5.
  expect(new Set(array)).toEqual(new Set([0.25]));

  finishers.update(0.3); // counts as 0.1
  // Stops within one step of the cut, so that the next update is the one that crosses it.
  for (let time = 0.1; time < cutAt - 0.05; time += 0.05) finishers.update(0.05);
  finishers.update(0.05);
  expect(finishers.takeImpact()).toEqual({ weapon: "chainsaw", x: 3, z: 4, size: 1 });
  // Taking the impact uses it up, so one cut is reported once.
  expect(finishers.takeImpact()).toBeUndefined();
  expect([shown().every(({ wound }) => wound.visible), finishers.contact.root.visible]).toEqual([true, true]);

  for (let frame = 0; frame < 30; frame++) finishers.update(0.1);
  const { parts } = finishers.templates.get("zombie:chainsaw") ?? { parts: [] };
  // Compared exactly, not roughly: at rest each piece sits at the floor height of its own template
  // part.
  expect(shown().map(({ root }) => root.position.y)).toEqual(parts.map(({ floor }) => floor));
  for (let frame = 0; frame < 5; frame++) finishers.update(0.1);
  expect([shown().length, finishers.readyForCounter("zombie")]).toEqual([0, true]);
});

test("only a blade takes a body, and reduced motion shows nothing", async () => {
  const finishers = await registered();
  // In turn: a weapon without a blade, a victim still alive, two kinds that are refused, and a
  // family that was not registered.
  const refused = [
    finishers.begin("zombie", victim, "rifle"),
    finishers.begin("zombie", { ...victim, hp: 1 }, "saber"),
    finishers.begin("zombie", { ...victim, kind: "boss" }, "saber"),
    finishers.begin("founder", { ...victim, kind: "founder" }, "saber"),
    finishers.begin("brute", victim, "saber"),
  ];
  expect(refused).toEqual([false, false, false, false, false]);
  // Succeeds on the same family, so the refusals above have not used anything up.
  expect(finishers.begin("zombie", victim, "axe")).toBe(true);
  finishers.update(0.1, true);
  expect(finishers.slots.some(({ root }) => root.visible)).toBe(false);
});
