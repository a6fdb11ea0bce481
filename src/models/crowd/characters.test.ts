import { Color, InstancedMesh, Matrix4, MeshStandardMaterial, PerspectiveCamera, Quaternion, Vector3 } from "three";
import { beforeEach, expect, test, vi } from "vitest";
import { enemyAt } from "../../../tests/empty-street";
import { framedBox } from "../../../tests/framed-box";
import type { Enemy } from "../../combat/enemies/enemy";
import { isWithinAny } from "../../core/street/district-layout";
import { districts, type EnemyKind } from "../../core/tables";
import { stairHeight, storey, streetCargo, wallsAndFurniture } from "../../interior/plan";
import type { InteriorEnemy } from "../../interior/record";
import { standingBody } from "../finisher/body-split";
import { FieldCharacters } from "./characters";
import { type CrowdFamily, crowdFamilies } from "./families";
import { addFarTriangles } from "./far-triangles";
import { absoluteMorphs, addRecoilFrame, addStrikeFrame } from "./frames";

const hero = { x: 0, z: 0 };
const camera = new PerspectiveCamera(60, 1, 0.1, 300);
camera.position.set(0, 100, 0);
camera.lookAt(0, 0, 0);

function bodyOf(family: CrowdFamily) {
  const geometry = absoluteMorphs(framedBox(family === "oskid" ? 11 : 10));
  if (family !== "oskid") addStrikeFrame(geometry);
  if (family === "zombie") addRecoilFrame(geometry);
  return { geometry, material: new MeshStandardMaterial() };
}

let characters: FieldCharacters;

beforeEach(() => {
  characters = new FieldCharacters();
  for (const family of crowdFamilies) {
    const gear = family === "bulwark" || family === "cycler" ? bodyOf("brute") : undefined;
    characters.addCrowd(family, bodyOf(family), gear, family === "oskid" || family === "cycler" ? 25 : 374);
  }
  characters.ready = true;
});

function enemies(count: number, kind: EnemyKind = "walker", changes: Partial<Enemy> = {}): Enemy[] {
  return Array.from({ length: count }, (_, id) =>
    enemyAt(kind, (id % 20) - 10, Math.floor(id / 20) - 10, { id, seed: id * 1.37, ...changes }),
  );
}

function draw(crowd: readonly Enemy[], dt = 1 / 60): void {
  characters.animate(dt, false, false, undefined);
  characters.render(crowd, camera, undefined, hero);
}

/** What was written for an instance of a family. */
function drawn(family: CrowdFamily, index = 0) {
  const { mesh, pose } = characters.crowds.get(family) ?? {};
  if (!mesh?.morphTexture || !pose) throw new Error("Nothing is drawn");
  const matrix = new Matrix4();
  mesh.getMatrixAt(index, matrix);
  const [position, rotation, scale] = [new Vector3(), new Quaternion(), new Vector3()];
  matrix.decompose(position, rotation, scale);
  const frames = [...(mesh.morphTexture.image.data ?? [])].slice(4 * index, 4 * index + 4);
  const weights = [...pose].fill(0);
  for (const frame of frames) weights[Math.floor(frame / 2)] += frame % 2;
  const color = new Color();
  mesh.getColorAt(index, color);
  return {
    position,
    scale,
    up: new Vector3(0, 1, 0).applyQuaternion(rotation),
    color,
    weights,
    count: mesh.count,
  };
}

test("each family draws as many as it has room for, and nobody out of view", () => {
  draw([...enemies(375), ...enemies(26, "oskid")]);
  expect(characters.diagnostics()).toMatchObject({ batches: 9, visible: 374 + 25 });
  expect([drawn("zombie").count, drawn("oskid").count]).toEqual([374, 25]);
  draw(enemies(3, "brute", { x: 500 }));
  expect(characters.diagnostics().visible).toBe(0);
  expect(drawn("brute").count).toBe(0);
});

test("whoever is nearer to the camera is drawn first, and so hides others before they are painted", () => {
  const view = new PerspectiveCamera(60, 1, 0.1, 300);
  view.position.set(20, 20, 0);
  view.lookAt(0, 0, 0);
  characters.render(enemies(3), view, undefined, hero);
  expect([0, 1, 2].map((row) => drawn("zombie", row).position.x)).toEqual([-8, -9, -10]);
});

test("the smaller a body is in the picture, the fewer triangles it has; a building and a finisher keep them all", async () => {
  const body = bodyOf("zombie");
  const all = body.geometry.index?.count;
  await addFarTriangles(body.geometry, 2);
  characters.addCrowd("zombie", body, undefined, 374);
  const { drawRange } = body.geometry;
  const trianglesIn = (pictureHeight: number) => {
    characters.pictureHeight = pictureHeight;
    draw(enemies(1));
    return drawRange.count / 3;
  };
  draw(enemies(1)); // for a film, which tells no size
  expect(drawRange.count).toBe(all);
  const counts = [100_000, 10_000, 5000].map(trianglesIn);
  expect(counts).toEqual([...new Set(counts)].sort((a, b) => b - a));
  expect(counts[0]).toBe(Number(all) / 3);

  characters.createInteriorCast(0).update([], 0);
  expect(drawRange).toEqual({ start: 0, count: all });
  trianglesIn(5000);
  expect(standingBody(body.geometry).index?.count).toBe(all);
});

test("a walker's legs follow its way, also backwards, and stand still in a pause and after a jump", () => {
  const [walker] = enemies(1, "walker", { seed: 0 });
  draw([walker]);
  expect(drawn("zombie").weights[8]).toBe(1);
  for (let frame = 0; frame < 60; frame++) {
    walker.z += 2 / 60;
    draw([walker]);
  }
  const gait = characters.gait.get(walker.id);
  expect(gait?.phase).toBeCloseTo(2 / 1.4, 1);
  expect(drawn("zombie").weights[8]).toBeLessThan(0.01);
  const walking = drawn("zombie").weights;
  draw([walker], 0);
  expect(drawn("zombie").weights).toEqual(walking);

  for (let frame = 0; frame < 30; frame++) {
    walker.z -= 2 / 60;
    draw([walker]);
  }
  const phase = gait?.phase;
  expect(phase).toBeCloseTo(1 / 1.4, 1);
  Object.assign(walker, { x: 8, angle: 2 });
  draw([walker]);
  expect(gait).toMatchObject({ phase, heading: 2, x: 8 });
  draw([]);
  expect(characters.gait.size).toBe(0);
});

test("whoever has just come faces the hero, and turns little by little after that", () => {
  const [oskid] = enemies(1, "oskid", { x: 5, z: 0, angle: 0 });
  const heading = () => characters.gait.get(oskid.id)?.heading;
  draw([oskid]);
  expect(heading()).toBeCloseTo(-Math.PI / 2);
  oskid.angle = 1.5;
  draw([oskid]);
  expect(heading()).toBeLessThan(-1);
});

test("a hit pushes a body away, lightens it and throws its chest back; reduced motion only lightens it", () => {
  const [calm, hit] = enemies(2, "walker", { x: 5, z: 0, seed: 3 });
  characters.reactions.add(hit, hero, "heavy", false);
  hit.hit = 0.18;
  draw([calm, hit], 0.04);
  expect(drawn("zombie", 1).position.x).toBeGreaterThan(drawn("zombie", 0).position.x + 0.1);
  expect(drawn("zombie", 1).weights[11]).toBeGreaterThan(0.3);
  expect(drawn("zombie", 1).color.r / drawn("zombie", 0).color.r).toBeCloseTo(1.4);
  characters.reducedMotion = true;
  draw([calm, hit], 0);
  expect(drawn("zombie", 1).position).toEqual(drawn("zombie", 0).position);
  expect(drawn("zombie", 1).weights[11]).toBe(0);
  expect(drawn("zombie", 1).color.r / drawn("zombie", 0).color.r).toBeCloseTo(1.15);
});

test("reactions come one at a time for each enemy, and 64 at most", () => {
  const { reactions } = characters;
  const crowd = enemies(65);
  const push = { x: 0, z: 0, twist: 0, compression: 1 };
  reactions.add(crowd[0], { x: -99, z: crowd[0].z }, "round", false);
  reactions.update(0.05);
  reactions.add(crowd[0], { x: 99, z: crowd[0].z }, "heavy", false);
  expect(reactions.sample(0, push)?.x).toBeGreaterThan(0);
  for (const enemy of crowd) reactions.add(enemy, hero, "round", false);
  expect(reactions.count).toBe(64);
  expect(reactions.sample(0, push)).toBeUndefined();
  reactions.add(enemies(1, "founder")[0], hero, "round", false);
  reactions.update(1);
  expect(reactions.count).toBe(0);
});

test("the dead fall away from the shot, lie, and go; the 25th pushes out the first", () => {
  const [walker, purged] = enemies(2, "walker", { x: 5, z: 0 });
  draw([walker, purged]);
  characters.death(walker, false, hero, "round");
  characters.death(purged, true, hero, "energy");
  draw([], 0.5);
  expect(drawn("zombie").up.x).toBeCloseTo(1);
  expect(drawn("zombie").position.x).toBeCloseTo(5.42);
  expect(drawn("zombie").weights[8]).toBeCloseTo(1);
  draw([], 0.2);
  expect(drawn("zombie").count).toBe(1);
  draw([], 2.9);
  expect(drawn("zombie").scale.x).toBeLessThan(1);
  draw([], 0.5);
  expect(drawn("zombie").count).toBe(0);

  for (const enemy of enemies(25)) characters.death(enemy, false, hero, "round");
  characters.death(enemies(1, "founder")[0], false, hero, "round");
  expect(characters.remains.map(({ zombie }) => zombie.id)).toEqual(Array.from({ length: 24 }, (_, at) => at + 1));
  characters.clearRemains();
  expect(characters.diagnostics().remains).toBe(0);
});

test("a finisher takes only a body that still lies there whole", () => {
  const [axed, purged] = enemies(2);
  characters.death(axed, false);
  characters.death(purged, true);
  const begin = vi.spyOn(characters.finishers, "begin").mockReturnValue(true);
  expect(characters.finishAlleyKill(purged, "axe")).toBe(false);
  expect(characters.finishAlleyKill(axed, "axe")).toBe(true);
  expect(characters.finishAlleyKill(axed, "axe")).toBe(false);
  expect(begin).toHaveBeenCalledTimes(1);
  expect(characters.remains.map(({ zombie }) => zombie.id)).toEqual([purged.id]);
});

test("a crowd that stands still uploads no weights", () => {
  const crowd = enemies(5);
  draw(crowd);
  const rows = characters.crowds.get("zombie")?.mesh.morphTexture;
  const version = rows?.version;
  draw(crowd);
  expect(rows?.version).toBe(version);
  crowd[3].x += 0.1;
  draw(crowd);
  expect(rows?.version).toBeGreaterThan(version ?? Infinity);
});

test("a building's cast draws 32 of a family, in their own clothes, and its dead for 2 s", () => {
  const cast = characters.createInteriorCast(0);
  const people: InteriorEnemy[] = enemies(33).map((enemy) => ({ ...enemy, height: 3, awake: true, fall: 0 }));
  const counts = () => cast.root.children.map((mesh) => "count" in mesh && mesh.count);
  const armored: InteriorEnemy = { ...people[0], id: 99, kind: "armored" };
  cast.update([...people, armored], 1 / 60);
  expect(counts()).toEqual([32, 1, 1, 0, 0, 0]);
  const variants = characters.crowds.get("zombie")?.variants;
  expect(variants?.getX(4)).toBeCloseTo(people[4].seed % 1);

  Object.assign(people[0], { hp: 0, fall: 1.9 });
  cast.update(people.slice(0, 5), 1 / 60);
  expect(counts()[0]).toBe(5);
  people[0].fall = 2.1;
  cast.update(people.slice(0, 5), 1 / 60);
  expect(counts()[0]).toBe(4);
  expect(variants?.getX(3)).toBeCloseTo(people[4].seed % 1);
  cast.dispose();
  expect(cast.root.children).toEqual([]);
});

test.each([
  ["on the stairs", 7.8, 1, 0],
  ["at their foot", 7.8, 8.5, 0],
  ["at their head", 7.8, -7.4, storey],
  ["before a wall", -3, 0.6, 0],
  ["behind it, upstairs", -6, 1.2, storey],
  ["before a cabinet", -7, -6, 0],
  ["before the crate in the street", -4, -37.6, 0],
])("whoever dies in a building %s lies on the floor, and in no wall or furniture", (_, x, z, floor) => {
  const cast = characters.createInteriorCast(districts.turkeyPoint);
  const people = [0, 1.5, 3, 4.5].map((angle, index) => {
    const [dead] = enemies(1, "walker", { id: index + 1, x, z, hp: 0, angle, seed: 0.26 });
    const body: InteriorEnemy = { ...dead, height: stairHeight(x, z, floor), awake: true, fall: 1.4 };
    if (z < -22) body.sector = true;
    return body;
  });
  cast.update(people, 1 / 60);
  const [bodies] = cast.root.children;
  if (!(bodies instanceof InstancedMesh)) throw new Error("Nobody is drawn");
  const matrix = new Matrix4();
  const furnished = [...wallsAndFurniture(floor === 0 ? 0 : 1, districts.turkeyPoint), ...streetCargo];
  people.forEach((_, index) => {
    bodies.getMatrixAt(index, matrix);
    for (const part of [0, 0.9, 1.7]) {
      const spot = new Vector3(0, part, 0).applyMatrix4(matrix);
      const above = spot.y - stairHeight(spot.x, spot.z, floor);
      expect(above).toBeGreaterThan(0.1);
      expect(above).toBeLessThan(0.5);
      expect(isWithinAny(furnished, spot.x, spot.z)).toBe(false);
    }
  });
  cast.dispose();
});

test("a giant who dies upstairs behind the stair well lies flat, and doesn't sink to the stairs' foot", () => {
  const cast = characters.createInteriorCast(0);
  const [dead] = enemies(1, "armored", { x: 7.8, z: 10, hp: 0 });
  cast.update([{ ...dead, height: storey, awake: true, fall: 1.4 }], 1 / 60);
  const body = cast.root.children.find((mesh) => mesh instanceof InstancedMesh && mesh.count === 1);
  if (!(body instanceof InstancedMesh)) throw new Error("Nobody is drawn");
  const matrix = new Matrix4();
  body.getMatrixAt(0, matrix);
  expect(Math.abs(new Vector3(0, 1.7, 0).applyMatrix4(matrix).y - storey)).toBeLessThan(0.5);
  cast.dispose();
});

test("a lent finisher stays on its victim's floor while a second kill is refused, and comes back to the street's", async () => {
  await characters.prepareFinisherGeometry();
  const { root } = characters.finishers;
  const borrowed = characters.borrowInteriorFinisher();
  const [enemy] = enemies(1, "walker", { hp: 0 });
  const kill = (height: number) => borrowed.begin({ ...enemy, height, awake: true, fall: 0 }, "chainsaw");
  expect([kill(3), kill(0)]).toEqual([true, false]);
  expect(root.position.y).toBe(3);
  for (let tenths = 0; tenths < 5; tenths++) borrowed.update(0.1, false);
  expect(characters.finishers.active?.cut).toBe(true); // the dead don't go on standing in the hero's way
  root.removeFromParent();
  borrowed.release();
  expect(root.position.y).toBe(0);
  expect(root.parent).toBe(characters.root);
});

test("who is cut down on the stairs comes to rest on them", async () => {
  await characters.prepareFinisherGeometry();
  const borrowed = characters.borrowInteriorFinisher();
  const [dead] = enemies(1, "walker", { x: 7.8, z: 2, hp: 0, angle: 0 });
  borrowed.begin({ ...dead, height: stairHeight(dead.x, dead.z, 0), awake: true, fall: 0 }, "chainsaw");
  for (let tenths = 0; tenths < 30; tenths++) borrowed.update(0.1, false);
  const pieces = characters.finishers.slots.filter(({ root }) => root.visible);
  expect(pieces.length).toBeGreaterThan(2);
  for (const { root } of pieces) {
    const { x, y, z } = root.getWorldPosition(new Vector3());
    const above = y - stairHeight(x, z, 0);
    expect(above).toBeGreaterThan(0.2);
    expect(above).toBeLessThan(0.6);
  }
  borrowed.release();
});
