import { Box3, Group, InstancedMesh, Matrix4, type Object3D, Raycaster, Vector3 } from "three";
import { beforeAll, describe, expect, test, vi } from "vitest";
import { stubCanvas } from "../../../tests/blank-canvas";
import { type VehicleKind, vehicleKinds, vehicleTable } from "../../core/tables";
import { sides, upTo } from "../../drawing/measures";
import { materialsOf, meshesOf } from "../../drawing/shapes/meshes";
import { buildPlaceholderAircraft } from "../aircraft/placeholder-aircraft";
import { animateClassicVehicle, animateRoadCar } from "./animation";
import * as streetCar from "./cars/street-car";
import { animateHeavyVehicle, turnHull } from "./heavy/heavy-animation";
import { beltLength, buildTrackBelt, layTrackBelt } from "./heavy/track-belt";
import { buildVehicleModel } from "./vehicle-model";
import { VehicleWear, wearStage } from "./wear";

const dt = 1 / 60;
const bothSides = (...names: string[]): string[] => names.flatMap((name) => sides.map((side) => `${name}${side}`));
const carNodes = [
  "sprung-body",
  "vehicle-turret",
  ...bothSides("steering--1-", "steering-1-").map((corner) => `${corner}/wheel`),
];
// biome-ignore format: a slash reads "holds"
const ownNodes: Partial<Record<VehicleKind, string[]>> = {
  car: [],
  tank: ["heavy-turret/heavy-barrel", ...bothSides("track-belt")],
  mech: ["heavy-turret/heavy-barrel", ...sides.map((side) => `heavy-leg${side}/heavy-knee${side}/heavy-foot${side}`)],
  motorcycle: [
    "motorcycle-steering/motorcycle-fork", "motorcycle-steering/bike-axle-1/wheel", "bike-axle--1/wheel", "vehicle-turret", "vehicle-damage",
    "Rovan-motorcycle-rider/rider-grip-chain-0", "Rovan-motorcycle-rider/rider-grip-chain-1",
    "blessed-bike-aura/blessed-halo", "blessed-bike-aura/blessed-ground-ring", ...bothSides("blessed-bike-aura/blessed-wing-"),
  ],
};

function node(model: Object3D, path: string): Object3D {
  return path.split("/").reduce((parent, name) => {
    const found = parent.getObjectByName(name);
    if (!found) throw new Error(`${model.name} has no ${path}`);
    return found;
  }, model);
}

function forASecond(frame: () => void): void {
  upTo(60).forEach(frame);
}

function linkPlace(belt: Object3D, link: number): Vector3 {
  const matrix = new Matrix4();
  if (belt instanceof InstancedMesh) belt.getMatrixAt(link, matrix);
  return new Vector3().setFromMatrixPosition(matrix);
}

beforeAll(stubCanvas);

test.each(vehicleKinds)("%s has its moving parts, stands on the road and shares all but its nodes", (kind) => {
  const model = buildVehicleModel(kind);
  expect([model.name, model.userData.vehicleKind]).toEqual([vehicleTable[kind].name, kind]);
  for (const path of ownNodes[kind] ?? carNodes) node(model, path);
  expect(Math.abs(new Box3().setFromObject(model).min.y)).toBeLessThan(0.05);
  const twins = meshesOf(buildVehicleModel(kind));
  meshesOf(model).forEach((mesh, index) => {
    const twin = twins[index];
    expect(mesh !== twin && mesh.geometry === twin.geometry && mesh.material === twin.material).toBe(true);
    expect(mesh.userData.sharedAsset).toBe(true);
  });
});

test("the loaded car takes the utility car's place", () => {
  buildVehicleModel("car");
  const loaded = new Group();
  loaded.name = "from its file";
  vi.spyOn(streetCar, "streetCarModel").mockReturnValueOnce(loaded);
  expect(buildVehicleModel("car").name).toBe(loaded.name);
});

test("only the helicopter has a rotor", () => {
  expect(node(buildPlaceholderAircraft(false), "rotor").children).toHaveLength(2);
  expect(buildPlaceholderAircraft(true).getObjectByName("rotor")).toBeUndefined();
});

describe("a car", () => {
  const yaws = (car: Object3D) =>
    bothSides("steering--1-", "steering-1-").map((name) => +node(car, name).rotation.y.toFixed(3));

  test("steers its front wheels only, spins all four, rolls and aims", () => {
    const car = buildVehicleModel("mustang");
    forASecond(() => animateRoadCar(car, dt, 9.3, 0.7, 2));
    expect(yaws(car)).toEqual([0, 0.18, 0, 0.18]);
    for (const wheel of car.getObjectsByProperty("name", "wheel")) expect(wheel.rotation.x).toBeCloseTo(20);
    expect(node(car, "sprung-body").rotation.z).toBeCloseTo(-0.0024 * 2 * 9.3 * 0.9, 3);
    expect(node(car, "vehicle-turret").rotation.y).toBe(0.7);
    expect(yaws(buildVehicleModel("mustang"))).toEqual([0, 0, 0, 0]);
  });

  test.each([
    { speed: 0.05, reduced: false },
    { speed: 9, reduced: true },
  ])("straightens up at %j", ({ speed, reduced }) => {
    const car = buildVehicleModel("caddy");
    forASecond(() => animateClassicVehicle(car, dt, 9, 0, true, 3));
    forASecond(() => animateClassicVehicle(car, dt, speed, 0, true, 3, 1, reduced));
    expect(yaws(car)).toEqual([0, 0, 0, 0]);
    expect(node(car, "sprung-body").rotation.z).toBeCloseTo(0);
  });
});

test.each(["mustang", "r8", "corvette", "caddy"] as const)("the %s's hood guns clear its cabin at any aim", (kind) => {
  const car = buildVehicleModel(kind);
  const turret = node(car, "vehicle-turret");
  for (const step of upTo(16)) {
    animateRoadCar(car, dt, 0, (step * Math.PI) / 8);
    car.updateMatrixWorld();
    for (const x of kind === "corvette" ? [0] : [-0.28, 0.28]) {
      const breech = turret.localToWorld(new Vector3(x, 0.1, 0));
      const barrel = new Raycaster(breech, turret.getWorldDirection(new Vector3()), 0, 1.05);
      expect(barrel.intersectObject(node(car, "sprung-body")).length, `aim ${step}`).toBe(0);
    }
  }
});

describe("the motorcycle", () => {
  test.each([-6, 0, 1.5, 6])("leans into a turn of %d rad/s, hands on the grips and ring on the road", (turnRate) => {
    const bike = buildVehicleModel("motorcycle");
    bike.rotation.y = 1;
    forASecond(() => animateClassicVehicle(bike, dt, 10, 0, true, turnRate));
    expect(bike.rotation.z).toBeCloseTo(-Math.sign(turnRate) * Math.min(0.3, 0.12 * Math.abs(turnRate)));
    sides.forEach((side, index) => {
      const hand = node(bike, `rider-grip-chain-${index}`).localToWorld(new Vector3(0, -0.34, 0));
      const grip = node(bike, "motorcycle-fork").localToWorld(new Vector3(0.38 * side, 1.38, 0.38));
      expect(hand.distanceTo(grip)).toBeLessThan(0.002);
    });
    bike.updateMatrixWorld();
    expect(new Box3().setFromObject(node(bike, "blessed-ground-ring"), true).min.y).toBeCloseTo(0.045);
  });

  test("shows rider and aura when ridden, and scratches below 60 % of its armour", () => {
    const bike = buildVehicleModel("motorcycle");
    const shown = () =>
      ["Rovan-motorcycle-rider", "blessed-bike-aura", "vehicle-damage"].map((name) => node(bike, name).visible);
    expect(shown()).toEqual([false, false, false]);
    animateClassicVehicle(bike, dt, 10, 0, true, 3, 0.6);
    expect(shown()).toEqual([true, true, false]);
    animateClassicVehicle(bike, dt, 10, 0, true, 3, 0.59, true);
    expect([...shown(), bike.rotation.z]).toEqual([true, true, true, 0]);
  });
});

describe("a heavy vehicle", () => {
  test("turns its turret the short way, recoils and runs its own belts", () => {
    const tank = buildVehicleModel("tank");
    node(tank, "heavy-turret").rotation.y = 3;
    forASecond(() => animateHeavyVehicle(tank, dt, 2, 2, 0, -3, 1, false));
    animateHeavyVehicle(tank, Number.NaN, 2, 2, 0, 0, 0, false);
    expect(node(tank, "heavy-turret").rotation.y).toBeCloseTo(2 * Math.PI - 3);
    expect(node(tank, "heavy-barrel").position.z).toBe(-0.24);
    animateHeavyVehicle(tank, dt, 2, 2, 0, 0, 1, true);
    expect(node(tank, "heavy-barrel").position.z).toBe(0);
    expect(linkPlace(node(tank, "track-belt1"), 0).z).toBeCloseTo(0.32);
    expect(linkPlace(node(buildVehicleModel("tank"), "track-belt1"), 0).z).toBeCloseTo(-1.68);
  });

  test("brings its hull round the short way, under guns that keep their direction", () => {
    const tank = buildVehicleModel("tank");
    const turret = node(tank, "heavy-turret");
    tank.rotation.y = 3;
    turnHull(tank, -3, dt);
    expect(tank.rotation.y).toBeCloseTo(3.05);
    forASecond(() => turnHull(tank, -3, dt));
    expect(tank.rotation.y).toBeCloseTo(2 * Math.PI - 3);
    expect(tank.rotation.y + turret.rotation.y).toBeCloseTo(3);
  });

  // biome-ignore format: travel, y, z
  test.each([[0, 0.44, -1.68], [3.36 + 0.22 * Math.PI, 0, 2.12], [beltLength / 2 + 1, -0.44, 0.68], [-0.22 * Math.PI, 0, -2.12]])(
    "has its first link on the loop after %d m", (travel, y, z) => {
    const belt = buildTrackBelt(1);
    layTrackBelt(belt, travel);
    expect(linkPlace(belt, 0).distanceTo(new Vector3(0, y, z))).toBeLessThan(1e-5);
  });

  test.each([5, -5])("walks at %d m/s with its legs opposed and its soles level", (forward) => {
    const suit = buildVehicleModel("mech");
    for (const _ of upTo(10)) animateHeavyVehicle(suit, dt, 5, forward, 0, 0, 0, false);
    const pitch = (name: string): number => node(suit, name).rotation.x;
    expect(pitch("heavy-leg-1") * Math.sign(forward)).toBeGreaterThan(0.2);
    expect(pitch("heavy-leg1")).toBeCloseTo(-pitch("heavy-leg-1"));
    expect(pitch("heavy-leg1") + pitch("heavy-knee1") + pitch("heavy-foot1")).toBeCloseTo(0);
  });

  test.each([5, -5])("lifts the foot that swings the way it walks, at %d m/s", (forward) => {
    const suit = buildVehicleModel("mech");
    const hip = node(suit, "heavy-leg1");
    let liftedSwing = 0;
    forASecond(() => {
      const before = hip.rotation.x;
      animateHeavyVehicle(suit, dt, 5, forward, 0, 0, 0, false);
      if (hip.position.y > 1.5) liftedSwing += before - hip.rotation.x;
    });
    expect(liftedSwing * Math.sign(forward)).toBeGreaterThan(0.3);
  });

  test("runs its outer belt faster in a turn", () => {
    const tank = buildVehicleModel("tank");
    forASecond(() => animateHeavyVehicle(tank, dt, 2, 2, 1, 0, 0, false));
    const travel = sides.map((side) => linkPlace(node(tank, `track-belt${side}`), 0).z + 1.68);
    expect(travel).toEqual([expect.closeTo(2.8), expect.closeTo(1.2)]);
  });
});

describe("wear", () => {
  test.each([
    [Number.NaN, "fresh", 0],
    [0.7, "scuffed", 0],
    [0.35, "damaged", 0],
    [0.34, "damaged", 0.03],
    [0.15, "critical", 0.57],
    [-1, "critical", 1],
  ])("at %d of the armour is %s", (armor, stage, smoke) => {
    expect(wearStage(armor)).toMatchObject({ stage, smoke: expect.closeTo(smoke) });
  });

  test("lies on copies of the bodywork's materials, on top of the finish, until it is released", () => {
    const bike = buildVehicleModel("motorcycle");
    const materials = () => meshesOf(bike).flatMap(materialsOf);
    const own = materials();
    const wear = new VehicleWear();
    wear.attach(bike);
    wear.update(0.25);
    const copies = new Set(materials().filter((material) => !own.includes(material)));
    expect([...copies].map((copy) => [copy.name, copy.customProgramCacheKey()])).toEqual([
      ["classic-polished-chrome / active armor wear", "field-finish-v4-armor-wear-v1"],
    ]);
    expect(wear.diagnostics()).toEqual({ materials: 1, wear: 0.75, stage: "damaged" });
    wear.release();
    expect(materials().every((material, index) => material === own[index])).toBe(true);
    expect(wear.diagnostics()).toEqual({ materials: 0, wear: 0, stage: "fresh" });
  });
});
