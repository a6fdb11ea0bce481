import { Box3, BoxGeometry, Group, Mesh, Raycaster, Sprite, Vector3 } from "three";
import { expect, test } from "vitest";
import { stubCanvas } from "../../../tests/blank-canvas";
import type { Point } from "../../core/geometry";
import { seededRandom } from "../../core/random";
import { AccessGrid } from "../../core/street/access-grid";
import { meshesOf } from "../../drawing/shapes/meshes";
import { soleHeight } from "../../models/people/walk-pose";
import { Stance, standingEye } from "../eye";
import { isOnStairs, storey, wallsForHero } from "../plan";
import { WallCaster } from "../rays";
import { createInterior } from "../record";
import { interiorSolids } from "../solids";
import { BrothersTeam } from "./brothers";
import { bakeInteriorLight, build, sign } from "./building";
import { addInteriorDetails } from "./dressing";

stubCanvas();

/** How near to the eyes the picture begins, in the corners of a wide one. */
const lensReach = 0.1; // m

function isWithinHouse({ x, z }: Point, north: number): boolean {
  return Math.abs(x) < 11 && z > north && z < 12;
}

function builtIn(district: number): { owned: Group; rooms: Mesh[]; items: Map<number, Group> } {
  const stage = { owned: new Group(), items: new Map<number, Group>() };
  build.call(stage, district, "Any house");
  const rooms = meshesOf(stage.owned).filter(({ name }) => name.startsWith("interior-static-"));
  return { ...stage, rooms };
}

test.each([0, 1, 2, 3, 4])("district %i is drawn in ten pieces, and no shot there stops in the air", (district) => {
  const { owned, rooms, items } = builtIn(district);
  expect(rooms.length).toBeLessThanOrEqual(10);
  expect(items.size).toBe(5);
  owned.updateMatrixWorld(true);
  const walls = new WallCaster(interiorSolids(district));
  const random = seededRandom(district + 1);
  const caster = new Raycaster();
  for (let shot = 0; shot < 60; shot++) {
    const upstairs = shot % 2;
    const from = new Vector3(-5 + 6 * random(), 1.62 + 4.2 * upstairs, 9 + 2 * random());
    const aim = new Vector3(2 * random() - 1, random() - 0.5, -random()).normalize();
    const stopped = walls.hit(from, aim, 60);
    caster.set(from, aim);
    const seen = caster.intersectObjects(rooms)[0]?.distance ?? 60;
    expect(seen).toBeLessThan(stopped + 0.15);
  }
});

test.each([
  { shot: "level from the roof", district: 0, from: [0, 5.82, -20.8], aim: [0, 0, -1], far: 18 },
  { shot: "crouched behind the parapet", district: 0, from: [0, 5.22, -20.8], aim: [0, 0, -1], far: 0.95 },
  { shot: "up the stairs", district: 0, from: [7.8, 0.5, 10], aim: [0, 0, -1], far: 3.32 },
  { shot: "between the walls beside the stairs", district: 0, from: [7.8, 4, 0], aim: [-1, 0, 0], far: 1.15 },
  { shot: "at the tool board", district: 0, from: [-5.2, 6.3, -8], aim: [0, 0, -1], far: 3.605 },
  { shot: "at the same wall elsewhere", district: 1, from: [-9.5, 6, -8], aim: [0, 0, -1], far: 3.8 },
  { shot: "through the life ring", district: 3, from: [-9.5, 6.53, -8], aim: [0, 0, -1], far: 3.8 },
])("a shot $shot ends after $far m", ({ district, from, aim, far }) => {
  const [x, y, z] = from;
  const walls = new WallCaster(interiorSolids(district));
  expect(walls.hit({ x, y, z }, { x: aim[0], y: aim[1], z: aim[2] }, 18)).toBeCloseTo(far, 2);
});

test.each([1, -1])("a sign's text begins at the left of whoever stands on side %i of it", (side) => {
  const caster = new Raycaster(new Vector3(-0.9 * side, 0, side), new Vector3(0, 0, -side));
  const [seen] = caster.intersectObject(sign("EXIT", 2, 0.5));
  expect(seen.uv?.x).toBeCloseTo(0.05);
});

function eyesOfCrouching(): number {
  const stance = new Stance();
  stance.toggle();
  return stance.update(1, true);
}

/** All that is drawn at the height of the hero's eyes. */
function piecesBeforeTheEyes(district: number, height: number): Box3[] {
  const pieces = interiorSolids(district).map(({ x, y, z, w, h, d }) =>
    new Box3().setFromCenterAndSize(new Vector3(x, y, z), new Vector3(w, h, d)),
  );
  addInteriorDetails(district, (_, geometry) => pieces.push(new Box3().setFromObject(new Mesh(geometry))));
  return pieces.filter(({ min, max }) => min.y < height + lensReach && max.y > height - lensReach);
}

test.each([0, 1, 2, 3, 4].flatMap((district) => [standingEye, eyesOfCrouching()].map((eyes) => [district, eyes])))(
  "wherever the hero of district %i leans, he looks into nothing with his eyes %f m above the floor",
  (district, eyes) => {
    for (const floor of [0, 1]) {
      const north = floor === 0 ? -12 : -22;
      const walls = new AccessGrid(wallsForHero(floor, district));
      const isOpen = (spot: Point) =>
        walls.clearRoute(spot, spot, 0.3) && !isOnStairs(spot) && isWithinHouse(spot, north);
      for (const { min, max } of piecesBeforeTheEyes(district, floor * storey + eyes)) {
        for (let x = min.x - lensReach; x <= max.x + lensReach; x += 0.05) {
          for (let z = min.z - lensReach; z <= max.z + lensReach; z += 0.05) {
            if (isOpen({ x, z })) throw new Error(`At ${x}, ${z} on floor ${floor}`);
          }
        }
      }
    }
  },
);

test("the same light lies on both floors", () => {
  const [ground, upper] = [-0.2, 4].map((y) => {
    const slab = bakeInteriorLight(new BoxGeometry(22, 0.4, 24, 22, 1, 24).translate(0, y, 0));
    const { color, normal } = slab.attributes;
    return Array.from({ length: color.count }, (_, vertex) => vertex)
      .filter((vertex) => normal.getY(vertex) > 0.5)
      .map((vertex) => color.getX(vertex).toFixed(3));
  });
  expect(upper).toEqual(ground);
});

test("the brothers stand at their posts in their lab only, and cross the street in a column", () => {
  const team = new BrothersTeam(2);
  team.update(createInterior(2, false), 1, false);
  expect(team.root.visible).toBe(false);
  const lab = createInterior(2, true);
  team.update(lab, 1, false);
  const [corrick, dakko] = team.people.map(({ rig }) => rig.root.position);
  expect(team.root.visible).toBe(true);
  expect(corrick.toArray()).toEqual([3, -soleHeight, 7]);
  expect(dakko.y).toBe(4.2 - soleHeight);
  const label = team.people[0].rig.root.children.find((part) => part instanceof Sprite);
  expect(label?.scale.x).toBe(1.5);
  team.update({ ...lab, x: 3, z: 8 }, 1, false);
  expect(label?.scale.x).toBeLessThan(0.5); // it doesn't hang before the eyes of whoever stands beside him
  Object.assign(lab, { objective: 3, crossing: 0.5 });
  team.update(lab, 1, true);
  expect([corrick.toArray(), dakko.toArray()]).toEqual([
    [0, -soleHeight, -34],
    [0, -soleHeight, -35.8],
  ]);
  expect(new BrothersTeam(0).people).toEqual([]);
});
