import { Vector3 } from "three";
import { expect, test } from "vitest";
import { planarDistance } from "../src/core/geometry";
import { type EnemyKind, enemyKindTable, type WeaponKind } from "../src/core/tables";
import { crowdFamily } from "../src/models/crowd/families";
import { drawnPose } from "./drawn";
import { openDrawnStreet } from "./drawn-street";
import { enemyAt } from "./empty-street";

const { game, graphics } = await openDrawnStreet({}, { width: 1280, height: 720 });
const { characters, crowd, layers } = graphics;

/** The middle of the only body of its family, as it is drawn. */
function bodyMiddle(kind: EnemyKind): Vector3 {
  const family = crowdFamily(kind);
  const mesh = family === "founder" ? undefined : characters.crowds.get(family)?.mesh;
  if (!mesh) throw new Error(`Nobody draws ${kind}`);
  return new Vector3(0, 1, 0).applyMatrix4(drawnPose(mesh).matrix);
}

test.each<[EnemyKind, WeaponKind]>([
  ["runner", "rifle"],
  ["walker", "axe"],
  ["oskid", "flamethrower"],
  ["brute", "shotgun"],
  ["boss", "rocket"],
])("a dead %s, killed by %s, lies on a soft shadow and stains the ground there, not before", (kind, weapon) => {
  const { player } = game.state;
  graphics.clearEffects();
  player.weapon = weapon;
  const draw = () => {
    graphics.renderPlayer(player, 0.05, false, true, [], 0.05);
    graphics.renderZombies([], undefined, undefined, 0.05);
    layers.battleMarks.update(0.05);
  };
  draw();
  graphics.death(enemyAt(kind, player.x + 5, player.z + 3));
  const near = 0.3 * enemyKindTable[kind].size;
  for (let frame = 0; frame < 70; frame++) {
    draw();
    const middle = bodyMiddle(kind);
    expect(planarDistance(drawnPose(crowd.contactShadows, 1).position, middle)).toBeLessThan(near);
    if (frame === 2) expect(layers.battleMarks.count).toBe(0);
    if (frame === 20) expect(planarDistance(drawnPose(layers.battleMarks.mesh).position, middle)).toBeLessThan(near);
  }
  expect(layers.battleMarks.count).toBe(1);
});

test("in a finisher's close-up nobody at the hero's side has his hands before the hero's eyes", () => {
  const { x, z } = game.state.player;
  const drawn = () => {
    graphics.renderZombies([enemyAt("walker", x + 1, z), enemyAt("walker", x, z + 3)]);
    return characters.visibleCount;
  };
  expect(drawn()).toBe(2);
  graphics.firstPersonBeat.root.visible = true;
  expect(drawn()).toBe(1);
});

test("whoever died with a finisher's victim falls, though the street holds still", () => {
  const { player } = game.state;
  const { x, z, weapon } = player;
  graphics.clearEffects();
  graphics.death(enemyAt("walker", x + 1, z));
  const victim = { x: x + 2, z, size: 1, aimY: 1.3 };
  const beat = { remaining: 2.8, duration: 2.8, melee: true, freeze: true, weapon: "saber", equipped: weapon } as const;
  graphics.combatBeats.active = { ...victim, ...beat };
  for (let frame = 0; frame < 10; frame++) graphics.renderPlayer(player, 0, false, true, [], 0.05);
  graphics.renderZombies([]);
  expect(bodyMiddle("walker").y).toBeLessThan(0.5);
});
