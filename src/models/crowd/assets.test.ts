import { Float32BufferAttribute, Group, Mesh, MeshStandardMaterial, Vector3 } from "three";
import { beforeEach, expect, test, vi } from "vitest";
import { framedBox } from "../../../tests/framed-box";
import { loadCrowdSet, loadEquipmentSet } from "./assets";
import { type CrowdFamily, crowdFamilies } from "./families";
import { reshapeVertex } from "./reshape";

/** By the file's name without its ending: what is changed in it, or that it can't be had. */
let faults: Record<string, object | "missing">;
let warnings: string[];

function modelFile(path: string) {
  const name = path.replace(/^.*\/|\.glb$/g, "");
  const fault = faults[name];
  if (fault === "missing") throw new Error(`No ${name}`);
  const plan = {
    frames: name.startsWith("oskid") || name === "authored-oskid" ? 11 : 10,
    mask: true,
    version: 5,
    ...fault,
  };
  const geometry = framedBox(plan.frames, (frame) => [0, 0, frame / 10]);
  const { count } = geometry.attributes.position;
  const ones = new Float32Array(3 * count).fill(1);
  geometry.setAttribute("color", new Float32BufferAttribute(ones, 3));
  if (plan.mask) geometry.setAttribute("_sculptmask", new Float32BufferAttribute(ones.slice(0, count), 1));
  const mesh = new Mesh(geometry, new MeshStandardMaterial());
  mesh.userData = {
    regularCrowdVersion: 1,
    fieldSpecialVersion: plan.version,
    fieldDetailVersion: 5,
    fieldGearVersion: 3,
  };
  mesh.name = name;
  return { scene: new Group().add(mesh) };
}

vi.mock("../delivery", () => {
  const load = async (_: unknown, path: string) => modelFile(path);
  return { loadDeliveredModel: load, loadPlainModel: load };
});

beforeEach(() => {
  faults = {};
  warnings = [];
  vi.spyOn(console, "warn").mockImplementation((text: string) => warnings.push(text));
});

async function loadedCrowd() {
  const crowd = await loadCrowdSet();
  const data = (family: CrowdFamily) => crowd.get(family)?.geometry.userData ?? {};
  const frames = (family: CrowdFamily) => crowd.get(family)?.geometry.morphAttributes.position?.length;
  return { crowd, data, frames };
}

test("nine families come from their own files, with the frames that the game adds", async () => {
  const { crowd, data, frames } = await loadedCrowd();
  expect(warnings).toEqual([]);
  expect(crowd.size).toBe(9);
  expect(crowdFamilies.map(frames)).toEqual([12, 11, 11, 11, 11, 11, 11, 11, 11]);
  expect(data("zombie").regularCrowdVersion).toBe(1);
  expect(data("brute")).toMatchObject({ anatomicalVersion: 3, fieldDetailVersion: 5, strikeFrame: 10 });
  expect((await loadEquipmentSet()).size).toBe(5);
});

test.each([
  [{ "howler-field-v5": "missing" }, "Using previous howler sculpt", 3],
  [{ "howler-field-v5": "missing", "howler-field-v3": "missing" }, "Using legacy howler model", undefined],
  [{ "howler-field-v5": { version: 6 } }, "Using legacy howler model", undefined],
  [{ "howler-field-v5": { frames: 11 } }, "Using legacy howler model", undefined],
  [{ "howler-field-v5": { mask: false } }, "Using legacy howler model", undefined],
] as const)("a howler with %j still comes", async (fault, warning, version) => {
  faults = fault;
  const { crowd, data } = await loadedCrowd();
  expect(warnings.at(-1)).toContain(warning);
  expect(data("howler").anatomicalVersion).toBe(version);
  expect(crowd.size).toBe(9);
});

test("three bodies stand in for all that fails, and the cycler's built eye rides with its head", async () => {
  const missing = ["regular-crowd-v1"];
  for (const family of ["bulwark", "brute", "charger", "howler", "oskid", "cycler"]) {
    missing.push(`${family}-field-v5`, `${family}-field-v3`);
  }
  faults = Object.fromEntries(missing.map((name) => [name, "missing"]));
  const { crowd, data, frames } = await loadedCrowd();
  expect(crowd.size).toBe(9);
  expect(crowdFamilies.map(frames)).toEqual([12, 11, 11, 11, 11, 11, 11, 11, 11]);
  const cycler = crowd.get("cycler")?.geometry;
  const { bodyVertices, anchors } = data("cycler").cyclerEye;
  const [start, stand] = [0, 8].map((frame) => cycler?.morphAttributes.position?.[frame]);
  const forward = (vertex: number) => (stand?.getZ(vertex) ?? 0) - (start?.getZ(vertex) ?? 0);
  expect(forward(bodyVertices)).toBeCloseTo(forward(anchors[0].index));
  expect(forward(bodyVertices)).toBeGreaterThan(0.7);
  expect(crowd.get("colossus")?.material.color.getHex()).toBe(0xb1b9ac);

  faults["authored-mutant"] = { frames: 9 };
  await expect(loadCrowdSet()).rejects.toThrow("Invalid authored mutant animation");
});

test("the older gear stands in for the newer, and no gear fails the set", async () => {
  faults = { "charger-equipment-v3": "missing", "charger-equipment-v1": "missing" };
  expect((await loadEquipmentSet()).size).toBe(5);
  faults["charger-equipment-v2"] = "missing";
  await expect(loadEquipmentSet()).rejects.toThrow("No charger-equipment-v2");
  faults = { "brute-equipment-v3": { frames: 11 } };
  await expect(loadEquipmentSet()).rejects.toThrow("Invalid brute equipment poses");
});

test("a family's shape comes from the mutant's", () => {
  const chest = (family: CrowdFamily, x = 0.4) => reshapeVertex(new Vector3(x, 1.5, 0.2), family);
  expect(chest("brute").x).toBeCloseTo(0.4 * 1.66);
  expect(chest("charger").x).toBeGreaterThan(-chest("charger", -0.4).x);
  expect(chest("ribcage").toArray()).toEqual([expect.closeTo(0.36), expect.closeTo(1.59), 0.2]);
  expect(chest("zombie").toArray()).toEqual([0.4, 1.5, 0.2]);
});
