import { Matrix4, PerspectiveCamera, Vector3 } from "three";
import { expect, test } from "vitest";
import { enemyAt } from "../../../tests/empty-street";
import type { Enemy } from "../../combat/enemies/enemy";
import { advanceIntent, disruptSummon, endCharge, startIntent } from "../../combat/enemies/intents";
import type { SafeAreaBox } from "../../core/services/graphics";
import type { EnemyKind } from "../../core/tables";
import type { InstancePool } from "../../drawing/pools/instance-pool";
import { createFollower } from "../../missions/kit/escort";
import type { WardenRecoveryMission } from "../../missions/warden/recovery";
import { SpecialEnemyWarnings } from "./enemy-warnings";
import { labelAnchor } from "./warning-anchor";

const hero = { x: 0, z: 0 };
const camera = new PerspectiveCamera(45, 16 / 9, 0.1, 200);
camera.position.set(0, 18, 18);
camera.lookAt(0, 0, 0);
camera.updateMatrixWorld();

/** So many seconds into an attack on the hero. */
function attacking(kind: EnemyKind, x: number, z: number, seconds = 0): Enemy {
  const enemy = enemyAt(kind, x, z);
  startIntent(enemy, hero, true);
  advanceIntent(enemy, seconds);
  return enemy;
}

function missed(kind: EnemyKind, x: number, z: number, seconds = 0): Enemy {
  const enemy = attacking(kind, x, z, 9);
  if (enemy.intent) enemy.intent.missed = true;
  advanceIntent(enemy, seconds);
  return enemy;
}

function crashed(x: number, z: number): Enemy {
  const enemy = attacking("charger", 5, 0, 9);
  endCharge(enemy, true);
  return Object.assign(enemy, { x, z });
}

function silenced(x: number, z: number): Enemy {
  const enemy = attacking("howler", x, z);
  disruptSummon(enemy, 500);
  return enemy;
}

interface View {
  compact?: boolean;
  recovery?: WardenRecoveryMission;
  hud?: SafeAreaBox[];
  height?: number; // px
}

function shown(enemies: Enemy[], { compact = false, recovery, hud, height = 1080 }: View = {}): SpecialEnemyWarnings {
  const warnings = new SpecialEnemyWarnings();
  warnings.resize(height);
  warnings.update(enemies, camera, hero, compact, recovery, 0, false, hud);
  return warnings;
}

function texts({ labelSprites }: SpecialEnemyWarnings): string[] {
  return labelSprites.filter(({ visible }) => visible).map(({ material }) => material.name);
}

/** Where a point of the pool's shape lies on the street. */
function onStreet({ mesh }: InstancePool, x: number, z: number): number[] {
  const placed = new Matrix4();
  mesh.getMatrixAt(0, placed);
  const point = new Vector3(x, 0, z).applyMatrix4(placed);
  return [point.x, point.z].map((metres) => Math.round(metres * 100) / 100 + 0);
}

test("each attack marks the ground that it will hit", () => {
  const charge = shown([attacking("charger", -6, 0)]);
  expect(onStreet(charge.marks.lanes, 0, -0.5)).toEqual([-6, 0]);
  expect(onStreet(charge.marks.lanes, 0, 0.5)).toEqual([3.36, 0]);
  expect(charge.diagnostics().arrows).toBe(4);
  expect(onStreet(shown([attacking("oskid", 3, 0)]).marks.kicks, 0, 1)).toEqual([-0.8, 0]);

  const slam = shown([attacking("boss", 0, -6, 1.25 / 4)]).marks;
  expect([onStreet(slam.rings, 1, 0), onStreet(slam.countdowns, 1, 0)]).toEqual([
    [5.5, 0],
    [2.75, 0],
  ]);
  expect(onStreet(shown([attacking("spitter", 9, 0)]).marks.rings, 1, 0)).toEqual([2.5, 0]);
  expect(onStreet(shown([attacking("howler", 9, 0)]).marks.rings, 1, 0)).toEqual([12, 0]);
  expect(shown([attacking("founder", 9, 0)]).marks.countdowns.count).toBe(0);
});

test("cones, arcs and arrows point along their heading", () => {
  const { kicks, guards, blindSides, arrows } = shown([]).marks;
  for (const { mesh } of [kicks, guards, blindSides, arrows]) {
    mesh.geometry.computeBoundingBox();
    const centre = mesh.geometry.boundingBox?.getCenter(new Vector3());
    expect(centre?.x).toBeCloseTo(0);
    expect(centre?.z).toBeGreaterThan(0);
  }
});

test.each<[string, Enemy, object]>([
  ["DORNO PRETZEL", enemyAt("brute", 4, 0), { rings: 0, healthBars: 1 }],
  ["SIMCOE GRUMBALO", enemyAt("armored", 4, 0), { guards: 1 }],
  ["SKARN: CHARGE / SIDESTEP", attacking("charger", 6, 0), { attackLabels: 1, lanes: 1 }],
  ["THE WARDEN / COMMANDER", attacking("founder", 6, 0), { rings: 2, healthBars: 0, entrances: 0 }],
  ["OSKID / SHELF KICK", missed("oskid", 3, 0, 0.2), { openings: 0, kicks: 0 }],
  ["EXPOSED", missed("oskid", 3, 0, 0.3), { openings: 1 }],
  ["STAGGERED", crashed(4, 0), { openings: 1, lanes: 0 }],
  ["SILENCED", silenced(4, 0), { silenced: 1, rings: 1 }],
])("the label reads %j", (text, enemy, counts) => {
  const warnings = shown([enemy, enemyAt("walker", -4, 0)]);
  expect(texts(warnings)).toEqual([text]);
  expect(warnings.diagnostics()).toMatchObject(counts);
});

test("every mini cycler names its blind side, and the nearest one shows it", () => {
  const pair = [attacking("cycler", 5, 0), attacking("cycler", -4, 0)];
  for (const { intent } of pair) if (intent) intent.heading += Math.PI;
  const warnings = shown(pair);
  expect(texts(warnings)).toEqual(["BLIND SIDE", "BLIND SIDE"]);
  expect(onStreet(warnings.marks.blindSides, 0, 1)).toEqual([-1.87, 0]);
});

test.each([
  ["contact", ["WARDEN / HOLD ON"]],
  ["escort", ["WARDEN / FOLLOWING"]],
  ["complete", []],
] as const)("the Warden in the %s phase of his recovery has no ring", (phase, labels) => {
  const warden = enemyAt("founder", 3, 0);
  const warnings = shown([warden], {
    recovery: { commander: warden.id, phase, contact: 0, patient: createFollower(3, 0, hero) },
  });
  expect([texts(warnings), warnings.diagnostics().rings]).toEqual([labels, 0]);
});

test("labels go to the Warden, wind-ups, openings and then the nearest, and never lie on each other", () => {
  const enemies = [
    enemyAt("armored", -9, 4),
    enemyAt("brute", 0, 3),
    enemyAt("charger", 0.2, 3),
    silenced(8, 5),
    attacking("spitter", 9, -5),
    enemyAt("founder", -9, -6),
    enemyAt("oskid", 90, 0),
  ];
  const urgent = ["THE WARDEN / COMMANDER", "PLAGUE CARRIER: ACID / KEEP MOVING", "SILENCED"];
  expect(texts(shown(enemies, { compact: true }))).toEqual(urgent);
  expect(texts(shown(enemies))).toEqual([...urgent, "DORNO PRETZEL", "SIMCOE GRUMBALO"]);
});

test("a name stays until another enemy is much nearer, and advice until another attacker is nearer at all", () => {
  const named = [enemyAt("armored", -9, 4), enemyAt("spitter", 9, -5, { id: 2 }), enemyAt("howler", -9, -6, { id: 3 })];
  const warnings = shown(named, { compact: true });
  const nextTexts = (...enemies: Enemy[]) => {
    warnings.update(enemies, camera, hero, true, undefined);
    return texts(warnings);
  };
  expect(nextTexts(...named, enemyAt("charger", 0, 5, { id: 4 }))).toEqual([
    "SIMCOE GRUMBALO",
    "PLAGUE CARRIER",
    "ZUMBI",
  ]);
  expect(nextTexts(...named, enemyAt("charger", 0, 4, { id: 4 }))).toEqual([
    "SIMCOE GRUMBALO",
    "SKARN",
    "PLAGUE CARRIER",
  ]);
  const charger = { ...attacking("charger", 5, 0), id: 5 };
  expect(nextTexts(...named, charger)[0]).toBe("SKARN: CHARGE / SIDESTEP");
  expect(nextTexts(charger, attacking("oskid", 3, 0))).toEqual(["OSKID / SHELF KICK: KICK / SIDESTEP"]);
});

test("a label gives way to the HUD: beside the body, to the left, to the right, then not at all", () => {
  const brute = enemyAt("brute", 0, 0);
  const speck = ({ x, y, z }: Vector3, aside = 0): SafeAreaBox => {
    const seen = new Vector3(x + aside, y, z).project(camera);
    return { x: seen.x, y: seen.y, w: 0.001, h: 0.001 };
  };
  const head = speck(labelAnchor(brute, camera));
  const beside = labelAnchor(brute, camera, [head]).clone();
  expect(beside).toMatchObject({ x: 0, y: 0.7, z: expect.closeTo(2.148) });
  expect(labelAnchor(brute, camera, [head, speck(beside, 2)]).x).toBeLessThan(-1.9);
  expect(labelAnchor(brute, camera, [head, speck(beside, -2)]).x).toBeGreaterThan(1.9);
  expect(texts(shown([brute], { hud: [head, speck(beside, -2)] }))).toHaveLength(1);
  expect(texts(shown([brute], { hud: [head, speck(beside)] }))).toEqual([]);
});

test("on a small screen advice grows where it has the room, and a name doesn't", () => {
  const heights = (enemy: Enemy) => [1080, 390].map((height) => shown([enemy], { height }).labelSprites[0].scale.y);
  expect(heights(attacking("charger", 6, 0))).toEqual([0.7, expect.closeTo(1.26)]);
  expect(heights(enemyAt("charger", 6, 0))).toEqual([0.4, 0.4]);
  const atTheEdge = Object.assign(attacking("charger", 6, 0), { x: 14.4 });
  expect(texts(shown([atTheEdge], { height: 390 }))).toEqual(["SKARN: CHARGE / SIDESTEP"]);
  expect(heights(atTheEdge)).toEqual([0.7, 0.7]);
});

test("a staggered charger's label is held inside the picture", () => {
  expect(texts(shown([enemyAt("charger", 17.5, 0)]))).toEqual([]);
  expect(texts(shown([crashed(17.5, 0)]))).toEqual(["STAGGERED"]);
});

test("an enemy flashes once in its life, and again after a clear", () => {
  const brute = enemyAt("brute", 4, 0);
  const warnings = shown([brute]);
  const flashesAfter = (frames: number, enemies = [brute]) => {
    for (let frame = 0; frame < frames; frame++) warnings.update(enemies, camera, hero, false, undefined, 5);
    return warnings.diagnostics().entrances;
  };
  expect([flashesAfter(11), flashesAfter(2)]).toEqual([1, 0]);
  expect([flashesAfter(1, [{ ...brute, x: 90 }]), flashesAfter(1)]).toEqual([0, 0]);
  expect([flashesAfter(1, []), flashesAfter(1), flashesAfter(13)]).toEqual([0, 1, 0]);
  warnings.clear();
  expect(flashesAfter(1)).toBe(1);
});

test("the 33rd ring is left out, and nothing else", () => {
  const spitters = Array.from({ length: 33 }, () => attacking("spitter", 9, 0));
  expect(shown([...spitters, attacking("charger", -6, 0)]).diagnostics()).toMatchObject({ rings: 32, lanes: 1 });
});
