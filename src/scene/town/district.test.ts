import { BoxGeometry, Group, Mesh, MeshStandardMaterial, type Object3D, Raycaster, Texture, Vector3 } from "three";
import { describe, expect, test, vi } from "vitest";
import { stubCanvas } from "../../../tests/blank-canvas";
import { createHeadlessGame } from "../../app/quiet/headless";
import { districtLayout, townEdge } from "../../core/street/district-layout";
import { sides } from "../../drawing/measures";
import { batchStatic } from "../../drawing/shapes/batching";
import { groundRing } from "../../drawing/shapes/ground-shapes";
import { meshesOf } from "../../drawing/shapes/meshes";
import { addBox } from "../../drawing/shapes/placing";
import { paintTexture } from "../../drawing/surfaces/canvas";
import { ruinedSurfaceMaterial } from "../../drawing/surfaces/surface-materials";
import { findBreachDoor } from "../../interior/entrance";
import { VisibilityLift } from "../camera/camera-lift";
import { stageDistrict } from "../stage";
import { frontageOf } from "./buildings/frontage";
import { impactSurfaceDepth, isWallOpen } from "./buildings/impact-surfaces";
import { planWindows } from "./buildings/windows";
import { disposeDistrict } from "./disposal";
import { buildDistrict } from "./district";
import { districtMaterials } from "./district-materials";
import { groundGenerator, paintGround } from "./ground/ground";

stubCanvas();

/** The height of whatever is drawn at a point, seen from above. */
function heightAt(root: Object3D, x: number, z: number): number | undefined {
  root.updateMatrixWorld(true);
  return new Raycaster(new Vector3(x, 50, z), new Vector3(0, -1, 0)).intersectObject(root).at(0)?.point.y;
}

describe.each([0, 1, 2, 3, 4])("district %i", (district) => {
  test("the ground's painting ends where the buildings' sizes begin", () => {
    const draw = groundGenerator(district);
    paintTexture(1, 1, (brush) => paintGround(brush, district, draw));
    expect(11 + 2 * draw()).toBe(districtLayout(district).buildings[0].w);
  });

  const { root, trees, shore } = buildDistrict(district);

  test("curbs and boardwalk lie under the marks on the ground, which reaches past the rim, under water at a shore", () => {
    const marks = groundRing(0, 1, 4, 0, 1).position.y;
    expect(heightAt(root, 33, 10.6)).toBeLessThan(marks);
    expect(heightAt(root, 1.1, 43.5)).toBeLessThan(marks);
    for (const x of [-48, 1.1, 48]) expect(heightAt(root, x, 48)).toBeCloseTo(shore ? 0.16 : 0, 3);
    for (const x of sides) {
      expect(heightAt(root, (townEdge + 6) * x, 0)).toBeCloseTo(-0.035, 3); // bare earth
      expect(heightAt(root, 100 * x, -52)).toBeCloseTo(-0.035, 3);
    }
    expect(heightAt(root, -100, 52)).toBeCloseTo(-0.035, 3); // beyond the lake, which ends at the distant blocks
    expect(heightAt(root, 100, 52)).toBeCloseTo(shore ? 0.16 : -0.035, 3);
  });

  test("is a few dozen meshes, with its trees and its lake", () => {
    expect(meshesOf(root).length).toBeLessThan(60);
    expect(trees?.parent === root).toBe(district === 0 || district === 4);
    expect(shore?.mesh.parent === root).toBe(district >= 3);
  });
});

test.each([1, 2, 3, 4])("in district %i the entrance that the rules mark stands before a door", (district) => {
  const { state, graphics, supplyAccess } = createHeadlessGame({ district });
  const entrance = findBreachDoor(state, graphics.obstacles, supplyAccess);
  if (!entrance) throw new Error("The district's building can't be entered");
  const sight = new Raycaster(new Vector3(entrance.x + 0.4, 1, entrance.z), new Vector3(0, 0, -1));
  const { root } = buildDistrict(district);
  expect(sight.intersectObject(root).at(0)?.distance).toBeCloseTo(0.745); // the leaf; a wall or a sill lies elsewhere
});

test("bullet marks sit on the outermost face, the same on every visit, and never in the open bay", () => {
  const { impactSurfaces, obstacles } = buildDistrict(0);
  expect(buildDistrict(0).impactSurfaces).toEqual(impactSurfaces);
  const { x, z, w, d } = obstacles[0];
  const behind = z - d / 2;
  expect(impactSurfaceDepth(impactSurfaces, x + 0.83, behind, 0, -1)).toBeCloseTo(0.18); // a window's jamb
  expect(impactSurfaceDepth(impactSurfaces, x + 1.5, behind, 0, -1)).toBeCloseTo(0);
  expect(impactSurfaceDepth(impactSurfaces, x + 0.83, behind, Math.SQRT1_2, -Math.SQRT1_2)).toBe(0);
  expect(isWallOpen(impactSurfaces, x + 1.5, behind, 0, -1)).toBe(false);
  expect(isWallOpen(impactSurfaces, x - 2.7, z + d / 2, 0, 1)).toBe(true);
  expect(isWallOpen(impactSurfaces, x - w / 2 + 0.1, z + d / 2, 0, 1)).toBe(false); // its pier
});

test("a face beyond reach gives way to the next one", () => {
  const surfaces = [1.3, 0.4].map((maxX) => ({ minX: -1, maxX, minZ: -1, maxZ: 1 }));
  expect(impactSurfaceDepth(surfaces, 0, 0, 1, 0)).toBe(0.4);
});

test.each([
  { district: 3, h: 4.5, windows: 11 }, // and the door
  { district: 3, h: 4.6, windows: 23 },
  { district: 1, h: 7, windows: 27 }, // none on a facility's front
  { district: 0, h: 5.5, windows: 18 }, // no room above the shop
  { district: 0, h: 5.7, windows: 21 },
])("a corner building of $h m in district $district has $windows windows", ({ district, h, windows }) => {
  const building = { ...districtLayout(district).buildings[0], h };
  expect(planWindows(district, building, frontageOf(district, building))).toHaveLength(windows);
});

test("surfaces that differ only in colour, scale and shine become one mesh that keeps these of each", () => {
  const [red, green, veil] = [0xff0000, 0x00ff00, 0x0000ff].map((color, index) =>
    ruinedSurfaceMaterial(color, "concrete", (index + 1) / 4),
  );
  green.setValues({ roughness: 0.5, metalness: 1 });
  veil.transparent = true;
  const pieces = new Group();
  for (const paint of [red, green, veil]) addBox(pieces, paint, [1, 1, 1], [0, 0, 0]);
  const root = new Group();
  batchStatic(pieces, root);
  const [baked, ...others] = meshesOf(root);
  const { color, bakedSurface } = baked.geometry.attributes;
  expect([...color.array.slice(0, 3), ...color.array.slice(-3)]).toEqual([1, 0, 0, 0, 1, 0]);
  expect(bakedSurface.array.slice(0, 3)).toEqual(new Float32Array([0.25, 0.94, 0.015]));
  expect(bakedSurface.array.slice(-3)).toEqual(new Float32Array([0.5, 0.5, 1]));
  expect(others.map((mesh) => mesh.material)).toEqual([veil]);
});

test("pieces that can't be merged throw instead of leaving a hole", () => {
  vi.spyOn(console, "error").mockImplementationOnce(() => {});
  const plain = new MeshStandardMaterial({ name: "plain", transparent: true });
  const pieces = new Group().add(
    new Mesh(new BoxGeometry(), plain),
    new Mesh(new BoxGeometry().deleteAttribute("uv"), plain),
  );
  expect(() => batchStatic(pieces, new Group())).toThrow("plain");
});

test("disposal frees a district's own resources once and spares the shared scans", () => {
  const wall = districtMaterials(0)(0x9c8e85);
  wall.aoMap = new Texture();
  const mesh = new Mesh(new BoxGeometry(), wall);
  mesh.customDepthMaterial = new MeshStandardMaterial();
  const own = [wall, wall.aoMap, mesh.geometry, mesh.customDepthMaterial].map((thing) => vi.spyOn(thing, "dispose"));
  const scanDisposed = vi.fn();
  wall.map?.addEventListener("dispose", scanDisposed);
  const root = new Group().add(mesh, mesh.clone());
  disposeDistrict(root);
  disposeDistrict(root);
  for (const dispose of own) expect(dispose).toHaveBeenCalledOnce();
  expect(wall.map).toBeInstanceOf(Texture);
  expect(scanDisposed).not.toHaveBeenCalled();
});

test.each([
  [1, "behind a tank", 31, -38, true],
  [1, "beside it", 31, -32, true],
  [1, "where a roof's tower would fill the picture", -30.5, -34.5, true],
  [1, "where only a post of the road's gantry is before him", 9, -44, false],
  [2, "behind a scaffold", -18.5, 11.5, true],
  [2, "behind a containment unit's lid", 10, -24, true],
  [1, "behind a board on posts, which opens", 13, -17, false],
  [0, "behind a tree, whose leaves open", 5, 36, false],
  [0, "beside a wreck, which is too low to hide him", -15, -5.6, false],
  [0, "where he is seen past the clock house's roof", -34, -40, false],
])(
  "in district %i the camera rises over what hides the hero, though it's no wall: %s",
  (district, _where, x, z, rises) => {
    const { cameraObstacles: obstacles, screens } = stageDistrict(district);
    const hero = new Vector3(x, 0.65, z);
    const sight = new VisibilityLift();
    const lines = { automatic: false, obstacles, screens };
    expect([sight.update(hero, hero, 25, 0, lines, true, false) > 0, sight.alley]).toEqual([rises, false]);
  },
);
