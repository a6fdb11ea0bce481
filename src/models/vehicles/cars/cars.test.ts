/*
 * Checks seven car models without drawing them, by looking at the object tree, the vertex counts
 * and the keys of the material programs. One block of tests runs for each kind and covers node
 * order, ground contact, length and what the finish adds. The tests after it take a single car, or
 * the profile sampler alone. Canvas stubbing has to come before any build, because road car
 * materials include a painted texture.
 */
import { Box3, type Group, Vector3 } from "three";
import { beforeAll, describe, expect, test } from "vitest";
import { stubCanvas } from "../../../../tests/blank-canvas";
import { vehicleFootprint, vehicleTable } from "../../../core/tables";
import { sampleProfile } from "../../../drawing/shapes/loft";
import { materialsOf, meshesOf } from "../../../drawing/shapes/meshes";
import { addBoxPart, addNamedGroup } from "../../../drawing/shapes/parts";
import { applyVehicleFinish } from "../finish";
import { classicVehicleModel } from "./classic-vehicle";
import { roadCarModel } from "./road-car";

/**
 * Each builder sits in a function, so no model is built while this table loads, which is before
 * beforeAll runs.
 */
const cars = [
  ...(["mustang", "darkhorse", "bullitt", "r8"] as const).map((kind) => ({ kind, build: () => roadCarModel(kind) })),
  ...(["chevelle", "corvette", "caddy"] as const).map((kind) => ({ kind, build: () => classicVehicleModel(kind) })),
];
const corners = ["steering--1--1", "steering--1-1", "steering-1--1", "steering-1-1"];

/**
 * Counts come in traversal order, which lets two builds of one kind be compared index by index.
 */
const cornerCounts = (model: Group) => meshesOf(model).map(({ geometry }) => geometry.attributes.position.count);
const programsOf = (model: Group) =>
  new Map(
    meshesOf(model)
      .flatMap(materialsOf)
      .map((material) => [material.name, material.customProgramCacheKey()]),
  );

beforeAll(stubCanvas);

describe.each(cars)("$kind", ({ kind, build }) => {
  test("has the nodes that the animators look for, and stands on its footprint", () => {
    const car = build();
    expect([car.name, car.userData.vehicleKind]).toEqual([vehicleTable[kind].name, kind]);
    // Order matters here as well as the names: slice(1, 5) below picks the four corners by
    // position.
    expect(car.children.map(({ name }) => name)).toEqual(["sprung-body", ...corners, "vehicle-turret"]);
    for (const { name, position, children } of car.children.slice(1, 5)) {
      expect(name).toBe(`steering-${Math.sign(position.x)}-${Math.sign(position.z)}`);
      expect(children.map((child) => child.name)).toEqual(["wheel", "brake-caliper"]);
    }
    const { min, max } = new Box3().setFromObject(car);
    // A wheel's centre stands as high as its radius, so the lowest point of the car should lie at
    // y = 0.
    expect(Math.abs(min.y)).toBeLessThan(0.01);
    expect(min.x).toBeCloseTo(-max.x);
    expect(Math.abs(max.z - vehicleFootprint(kind).halfLength)).toBeLessThan(0.4);
  });

  test("gets its lips and barrels once, for all clones", () => {
    const plain = cornerCounts(build());
    const car = applyVehicleFinish(build());
    const programs = programsOf(car);
    // Keeps the gain of each mesh that grew and drops the rest, so the length of the list is the
    // number of meshes with added geometry.
    const added = cornerCounts(car).flatMap((count, index) => (count > plain[index] ? [count - plain[index]] : []));
    expect(added).toHaveLength(5);
    expect(added[0]).toBeGreaterThanOrEqual(4 * 16 * 12); // four whole arches
    // Two passes on a second build must end with the same geometry objects as one pass on the
    // first.
    const again = meshesOf(applyVehicleFinish(applyVehicleFinish(build())));
    expect(
      meshesOf(car).every((mesh, index) => mesh.geometry === again[index].geometry && mesh.userData.sharedAsset),
    ).toBe(true);
    expect(programsOf(car)).toEqual(programs);
  });
});

test("the finish goes by the material, and spares lamps and the rider", () => {
  const car = roadCarModel("r8");
  const rider = addBoxPart(addNamedGroup(car, "Rovan-motorcycle-rider", 0, 0, 0), 0, 0, 0, 1, 1, 1, 0x123456);
  const programs = programsOf(applyVehicleFinish(car));
  expect(programs.get("pearl-white-paint")).toBe("field-finish-v4");
  expect(programs.get("smoked-glass")).toBe("road-glass-v3");
  expect(programs.get("tires-and-grilles / road tire")).toBe("road-tire-v4-field-finish-v4");
  expect(programs.get("headlights")).not.toMatch("finish");
  expect(rider.material.userData.fieldFinish).toBeUndefined();
});

test.each([-1.55, 1.55])("the mustang's side ends at 0.985 m over the axle at z %d", (axle) => {
  const { position } = meshesOf(roadCarModel("mustang"))[0].geometry.attributes;
  const points = Array.from({ length: position.count }, (_, index) =>
    new Vector3().fromBufferAttribute(position, index),
  );
  // Takes the +x flank at the station over the axle; x > 1.1 leaves out the floor points further
  // in.
  const side = points.filter(({ x, z }) => x > 1.1 && Math.abs(z - axle) < 1e-6);
  expect(Math.min(...side.map(({ y }) => y))).toBeCloseTo(0.985, 5);
});

test("a profile curves through its rows without overshooting, and ends flat", () => {
  // biome-ignore format: a plateau between two slopes
  const rows = [[0, 0, 0, 0, 0], [1, 1, 0, 0, 0], [2, 1, 0, 0, 0], [3, 3, 0, 0, 0]] as const;
  // Column 1 bends into the plateau, hence 0.625 and 1.75 where straight lines would give 0.5 and
  // 2; z = -1 and z = 9 hold the end rows.
  expect([-1, 0.5, 1, 1.5, 2.5, 9].map((z) => sampleProfile(rows, z)[1])).toEqual([0, 0.625, 1, 1, 1.75, 3]);
});
