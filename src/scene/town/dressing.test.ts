import { Box3, type BufferGeometry, Group, MeshStandardMaterial, type Object3D, Vector3 } from "three";
import { expect, test } from "vitest";
import { stubCanvas } from "../../../tests/blank-canvas";
import { districtLayout } from "../../core/street/district-layout";
import { stepsBelow } from "../../drawing/measures";
import { meshesOf } from "../../drawing/shapes/meshes";
import { revealFrame } from "../../drawing/shapes/placing";
import { buildFacilityFrontage } from "./buildings/facility-fronts";
import { facilitySlot } from "./buildings/facility-signs";
import { buildLandmark, landmarkNames } from "./buildings/landmarks";
import { createShopFacade } from "./buildings/shop-fronts";
import { districtMaterials } from "./district-materials";
import { buildAftermath } from "./props/aftermath";
import { StreetTrees } from "./props/trees";
import { buildStreetWreck, wreckBodyGeometry } from "./props/wrecks";

stubCanvas();

const material = districtMaterials(0);
const signs = new MeshStandardMaterial();

/** The rows of an atlas, counted from the top, that the group's planes show. */
function rowsShown(root: Object3D, rows: number): number[] {
  const planes = meshesOf(root).filter((mesh) => mesh.material === signs);
  return planes.map(({ geometry }) => Math.floor((1 - geometry.attributes.uv.getY(0)) * rows));
}

/** Negative when the faces look inward. */
function volumeOf({ attributes: { position } }: BufferGeometry): number {
  const corner = (index: number) => new Vector3().fromBufferAttribute(position, index);
  const cones = stepsBelow(0, position.count, 3).map((at) => corner(at).dot(corner(at + 1).cross(corner(at + 2))));
  return cones.reduce((sum, cone) => sum + cone) / 6;
}

test.each([
  [0, "riverside-velloran-auto"],
  [6, "riverside-rack-&-cue"],
  [8, "riverside-vobb's-hardware"],
])("shop %i shows its own sign on a front of limited width", (index, name) => {
  const shop = createShopFacade(index, 13, 7, material, signs);
  expect(shop.name).toBe(name);
  expect(rowsShown(shop, 9)).toEqual([index]);
  expect(new Box3().setFromObject(shop).getSize(new Vector3()).x).toBeCloseTo(10.7 + 0.36);
  expect(shop.getObjectByName("garage-worklight") !== undefined).toBe(index === 0);
});

test.each([
  [1, "clerestory-reveal", 6],
  [2, "upper-observation-reveal", 2],
])("a facility of district %i shows its name, and upper windows only when tall", (district, reveal, count) => {
  const [low, tall] = [5.8, 5.9].map((height) => buildFacilityFrontage(district, 3, 12, height, material, signs));
  expect(rowsShown(low, 8)[0]).toBe(3);
  expect([low, tall].map((front) => front.getObjectsByProperty("name", reveal).length)).toEqual([0, count]);
});

test("only the corner facilities have names of their own", () => {
  const slots = districtLayout(1).buildings.map(({ sx, sz, slot }) => facilitySlot(sx, sz, slot));
  expect(slots).toEqual([0, 4, 5, 2, 4, 5, 1, 4, 5, 3, 4, 5]);
});

test.each([...landmarkNames.entries()])("landmark %i carries the title band", (district, name) => {
  const landmark = buildLandmark(district, material, signs);
  expect([landmark.name, rowsShown(landmark, 4)]).toEqual([name, [0]]);
});

test("frames and car bodies are closed and face outward", () => {
  expect(volumeOf(revealFrame(2, 2, 1, 1, 1, 2, 0))).toBeCloseTo(3);
  const hull = wreckBodyGeometry(
    [1, 3].map((z) => [z, 1, 1]),
    0,
  );
  expect(volumeOf(hull)).toBeCloseTo(2 * (1.92 * 0.58 + 1.86 * 0.42));
});

test("the sedan's bonnet stands open and the coupe has no middle pillars", () => {
  const materials = { paint: signs, metal: signs, dark: signs, rubber: signs, glass: signs, corrosion: signs };
  const having = (part: string) => [0, 1, 2, 3].filter((car) => buildStreetWreck(car, materials).getObjectByName(part));
  expect(having("open-bonnet")).toEqual([0, 3]);
  expect(having("middle-pillar")).toEqual([0, 1, 3]);
});

test("the two hazard wrecks stay apart, each around its own origin", () => {
  const aftermath = buildAftermath(
    { district: 2, thinMaterial: material, statics: new Group() },
    districtLayout(2).obstacles,
  );
  const wrecks = [0, 1].flatMap((index) => aftermath.getObjectByName(`hazard-wreck-${index}`) ?? []);
  expect(wrecks.flatMap(({ position }) => position.toArray())).toEqual([-15, 0, -3, 16, 0, 4]);
  for (const wreck of wrecks) {
    const { x, z } = new Box3().setFromObject(wreck).getCenter(new Vector3()).sub(wreck.position);
    expect(Math.hypot(x, z)).toBeLessThan(0.1);
  }
});

test("six trees are two meshes whose wind stands still with reduced motion", () => {
  const trees = new StreetTrees();
  const [, leaves, ...more] = meshesOf(trees);
  expect([leaves.geometry.attributes.position.count / 4, more]).toEqual([2940, []]);
  expect(leaves.customDepthMaterial?.customProgramCacheKey()).toBe("street-leaves-wind-v1");
  trees.update(7, false);
  expect(trees.time.value).toBe(7);
  trees.update(8, true);
  expect(trees.time.value).toBe(0);
});
