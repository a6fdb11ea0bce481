import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import type { Blast, BlastKind } from "../../core/run-state";
import type { Sight } from "../../core/street/sight";
import { enemyKindTable } from "../../core/tables";
import type { Enemy } from "../enemies/enemy";
import { igniteDrumsInRadius } from "../hazards/fuel-drums";
import { focusedRocketTarget, kitConfig } from "../weapons/kits";
import { plasmaComboConfig, plasmaComboTargets } from "../weapons/plasma-combo";

/** The hero's own, as the manual describes them. The air strike's bombs fall one after another. */
export const explosives = {
  grenade: { fuse: 0.75, radius: 6, damage: 260, reach: 11 },
  bomb: { fuse: 2.2, radius: 9, damage: 600 },
  air: { radius: 5, damage: 430 },
} as const; // s, m, health, m

/** The longest flight or fuse that a run can be stored with: nothing is saved while a longer one burns. */
export const longestFuse = { rocket: 2, thrown: 3 } as const; // s

const blastConfig = { reachPerSize: 0.3, rocketWallSlack: 0.15 } as const; // m
const strikeRing = { acid: 0xb5cc4a, slam: 0xeb8a72, life: 0.35 } as const;
const arcBurst = { color: 0x6edafa, ringLife: 0.45, beamWidth: 0.09, beamLife: 0.25 } as const;

/** The colour of the ring that warns of a blast. */
export const blastWarningColors: Record<BlastKind, number> = {
  grenade: 0xe8d087,
  bomb: 0xe8d087,
  air: 0xe8d087,
  rocket: 0xe8d087,
  acid: 0xb6d05b,
  slam: 0xf77d71,
};

/** With a thrower the ordnance itself is drawn; without one a ring warns of it. */
export function queueBlast(
  this: WrackfenGame,
  x: number,
  z: number,
  fuse: number,
  radius: number,
  damage: number,
  kind: BlastKind,
  from?: Point,
): void {
  const flight = from && { fromX: from.x, fromZ: from.z, duration: fuse };
  this.blasts.push({ x, z, time: fuse, radius, damage, kind, ...flight });
  if (!from) this.graphics.ring(x, z, radius, blastWarningColors[kind], fuse);
}

function isCaught(blast: Blast, enemy: Enemy): boolean {
  return planarDistance(blast, enemy) < blast.radius + blastConfig.reachPerSize * enemyKindTable[enemy.kind].size;
}

/** A rocket on the enemy that plasma has marked arcs over to those beside it. */
function burstArc(game: WrackfenGame, blast: Blast): void {
  const run = game.state;
  const marked = run.zombies.find((enemy) => enemy.id === run.plasmaCombo?.target && enemy.hp > 0);
  if (!marked || !isCaught(blast, marked) || !game.fuelSight(blast, marked)) return;
  const targets = plasmaComboTargets(run, marked, (from, to) => game.fuelSight(from, to));
  if (targets.length === 0) return;
  game.graphics.ring(marked.x, marked.z, plasmaComboConfig.radius, arcBurst.color, arcBurst.ringLife);
  for (const enemy of targets) {
    game.graphics.beam(marked.x, marked.z, enemy.x, enemy.z, arcBurst.color, arcBurst.beamWidth, arcBurst.beamLife);
    game.damageEnemy(enemy, plasmaComboConfig.damage * run.upgrades.damage, { knockback: true });
  }
  game.audio.tone(240, 0.2, 0.12, "triangle", 720);
  game.ui.toast("PLASMA + ROCKET / ARC BURST");
}

/** Of all blasts, only a rocket's is stopped by walls. */
function burstRocket(game: WrackfenGame, blast: Blast): void {
  const run = game.state;
  const exposed: Sight = (from, to) =>
    game.wallDistance(from.x, from.z, to.x, to.z) >= planarDistance(from, to) - blastConfig.rocketWallSlack;
  const focus = blast.focused && focusedRocketTarget(blast, run.zombies, exposed);
  if (!game.practice) burstArc(game, blast);
  for (const enemy of run.zombies.filter((enemy) => isCaught(blast, enemy) && exposed(blast, enemy))) {
    const bonus = enemy === focus ? 1 + kitConfig.rocketBonus : 1;
    game.damageWithWeapon(enemy, blast.damage * run.upgrades.damage * bonus, { knockback: true, weapon: "rocket" });
  }
  game.graphics.rocketExplosion(blast.x, blast.z, blast.radius);
}

function burstCharge(game: WrackfenGame, blast: Blast): void {
  const run = game.state;
  for (const enemy of run.zombies.filter((enemy) => isCaught(blast, enemy))) {
    game.damageEnemy(enemy, blast.damage * run.upgrades.damage, { knockback: true });
  }
}

/** The hero's own explosives never hurt him. */
function detonate(game: WrackfenGame, blast: Blast): void {
  const run = game.state;
  if (blast.kind === "acid" || blast.kind === "slam") {
    if (planarDistance(blast, run.player) < blast.radius) game.hurt(blast.damage, blast.kind, blast);
    game.graphics.ring(blast.x, blast.z, blast.radius, strikeRing[blast.kind], strikeRing.life);
    return;
  }
  if (blast.kind === "rocket") burstRocket(game, blast);
  else burstCharge(game, blast);
  if (!game.practice) {
    igniteDrumsInRadius(run.fuelDrums ?? [], blast, blast.radius, (from, to) => game.fuelSight(from, to), run.zombies);
    game.blastStreetHazards(blast, blast.radius, blast.damage);
  }
  game.graphics.impact(blast.x, blast.z);
  game.audio.explosion();
  game.impactVibration("blast", blast, blast.radius);
}

export function updateBlasts(this: WrackfenGame, dt: number): void {
  for (let index = this.blasts.length - 1; index >= 0; index--) {
    const blast = this.blasts[index];
    blast.time -= dt;
    if (blast.time > 0) continue;
    // Out of the queue first: a kill may write a checkpoint, which must not hold a spent blast.
    this.blasts.splice(index, 1);
    detonate(this, blast);
  }
}
