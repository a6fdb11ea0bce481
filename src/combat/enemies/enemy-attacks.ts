/*
 * Runs the telegraphed attacks of enemies, plus the shock that can follow a slam.
 * stepSpecialAttack may start an intent, advances it and hands a landed one to its own function,
 * while a charge is stepped all along. landKick and landOnAim judge whether the hero is hit, write
 * that into the intent, hurt him and show the blow. stepAftershock is stepped separately and works
 * on what landOnAim started. A kick also warns of the rack and breaks it, and the rack's state
 * lives in the game object.
 */
import type { WrackfenGame } from "../../core/game";
import { bearingTo, type Point, planarDistance, pointAlong } from "../../core/geometry";
import { dailyRandom } from "../../core/progress/daily";
import type { Obstacle } from "../../core/street/district-layout";
import { enemyKindTable } from "../../core/tables";
import { spawnPlan } from "../../core/waves/spawn-plan";
import { breakKickRack, castKickRack } from "../hazards/kick-rack";
import { advanceAftershock, bossArrivalConfig, startAftershock } from "./boss";
import { stepCharge } from "./charge";
import type { Enemy } from "./enemy";
import { orderFlanks, wardenEscortKind } from "./entourage";
import {
  advanceIntent,
  type EnemyIntent,
  kickHits,
  kickStartRange,
  shelfKickConfig,
  startIntent,
  telegraphRadius,
} from "./intents";

const summonConfig = { warden: 8, howler: 6, nearest: 22, spread: 5 } as const; // followers; m from the hero
const wardenRing = { radius: 5, color: 0x99ddff, life: 0.7 } as const;
const strikeRadii = { summon: 3, kick: 1.3, rack: 1.8 } as const; // m
const kickStrikeReach = 2.8; // m
const nearMiss = 3; // m outside a slam
const blowSlack = 0.1; // m: a blow needs a cleaner line than a look does

/** No wall stands between a blow and the hero. */
function reachesHero(game: WrackfenGame, from: Point, ignored?: Obstacle): boolean {
  const hero = game.state.player;
  const open = game.wallDistance(from.x, from.z, hero.x, hero.z, undefined, ignored);
  // A hero 3 m off is reached if the way is open for at least 2.9 m.
  return open >= planarDistance(from, hero) - blowSlack;
}

/**
 * The layout alone doesn't tell whether the rack still stands; the body does. Without a body there
 * is nothing to strike.
 */
function rackAlong(game: WrackfenGame, from: Point, heading: number, range: number): Point | undefined {
  const rack = game.kickRackLayout;
  return rack && game.kickRackBody ? castKickRack(rack, from, heading, range) : undefined;
}

/** Nothing but the standing rack is between the Oskid and a hero in reach of his kick. */
export function seesAcrossRack(game: WrackfenGame, oskid: Enemy): boolean {
  const hero = game.state.player;
  const distance = planarDistance(oskid, hero);
  if (distance > kickStartRange) return false;
  // The cast ends at the hero, so that a rack behind him doesn't count as one between.
  const struck = rackAlong(game, oskid, bearingTo(oskid, hero), Math.min(distance, shelfKickConfig.range));
  return struck !== undefined && reachesHero(game, oskid, game.kickRackLayout);
}

function warnOfRack(game: WrackfenGame, oskid: Enemy, kick: EnemyIntent): void {
  const struck = rackAlong(game, oskid, kick.heading, shelfKickConfig.range);
  if (!struck || !game.fuelSight(oskid, struck)) return;
  // The wind-up calls this step after step: the warning is simply set again, but kickRackExplained
  // lets the toast through once.
  game.kickRackWarned = true;
  if (game.kickRackExplained) return;
  game.kickRackExplained = true;
  game.ui.toast("SHELF KICK / SIDESTEP. HE CAN BREAK THE RACK.", 1, "warning");
}

function kickDownRack(game: WrackfenGame, oskid: Enemy): void {
  const struck = breakKickRack(game.state, game.kickRackLayout, oskid, (from, to) => game.fuelSight(from, to));
  if (!struck) return;
  if (game.kickRackBody) game.physics.destroyBody(game.kickRackBody);
  game.kickRackBody = undefined;
  game.kickRackWarned = false;
  // The body goes first, then access is refreshed, and the checkpoint comes last, so that it is
  // taken with the passage open.
  game.refreshStreetAccess();
  game.graphics.enemyStrike("charge", struck.x, struck.z, strikeRadii.rack);
  game.audio.enemyCrash();
  game.ui.toast("SHELF KICK / PASSAGE OPEN", 1);
  game.saveCheckpoint();
}

function showKick(game: WrackfenGame, oskid: Enemy, heading: number): void {
  const stretch = pointAlong(oskid, heading, kickStrikeReach);
  const foot = pointAlong(oskid, heading, game.wallDistance(oskid.x, oskid.z, stretch.x, stretch.z));
  game.graphics.enemyStrike("charge", foot.x, foot.z, strikeRadii.kick);
  game.audio.noiseBurst(0.16, 0.24, 680);
  game.audio.tone(110, 0.18, 0.2, "triangle", 35);
}

function landKick(game: WrackfenGame, oskid: Enemy, kick: EnemyIntent): void {
  const run = game.state;
  if (!game.practice) game.dialogue.oskidKicked(run);
  const sheltered = game.playerInvulnerable > 0 || game.graphics.finisherProtection(run) !== undefined;
  // Judged while the rack still stands, so a hero behind it isn't hit by the kick that breaks it.
  // A kick at an invulnerable or protected hero counts as missed.
  kick.hit = !sheltered && kickHits(oskid, run.player, reachesHero(game, oskid));
  kick.missed = !kick.hit;
  if (kick.hit) {
    game.hurt(enemyKindTable.oskid.damage, "kick", oskid);
    game.kickPush = { time: shelfKickConfig.pushSeconds, heading: kick.heading };
    game.graphics.hitShake();
  }
  showKick(game, oskid, kick.heading);
  kickDownRack(game, oskid);
}

function landSummon(game: WrackfenGame, summoner: Enemy): void {
  const run = game.state;
  const { cap } = spawnPlan(run.district, run.wave, run.difficulty);
  const byWarden = summoner.kind === "founder";
  const followers = byWarden ? summonConfig.warden : summonConfig.howler;
  // The cap is checked before each follower, as every spawn fills a place: with two places left,
  // the Warden's eight become two.
  for (let index = 0; index < followers && run.zombies.length < cap; index++) {
    const distance = summonConfig.nearest + summonConfig.spread * dailyRandom(run);
    game.spawnEnemy(wardenEscortKind(summoner.kind, index), distance);
  }
  if (byWarden) {
    game.graphics.ring(summoner.x, summoner.z, wardenRing.radius, wardenRing.color, wardenRing.life);
    orderFlanks(game, summoner);
  } else {
    game.graphics.enemyStrike("summon", summoner.x, summoner.z, strikeRadii.summon);
  }
  game.audio.noiseBurst(0.45, 0.18, 260);
}

/** Acid and slam fall where the hero stood when the wind-up began. */
function landOnAim(game: WrackfenGame, enemy: Enemy, blow: EnemyIntent, kind: "acid" | "slam", sees: boolean): void {
  const radius = telegraphRadius(enemy);
  const offAim = planarDistance(blow, game.state.player);
  blow.hit = sees && offAim < radius;
  if (blow.hit) game.hurt(enemyKindTable[enemy.kind].damage, kind === "acid" ? kind : enemy.kind, enemy);
  game.graphics.enemyStrike(kind, blow.x, blow.z, radius);
  // Acid leaves here without missed being set, and without a blast or an aftershock.
  if (kind === "acid") return;
  blow.missed = !blow.hit;
  // With a radius of 4 m, a hero from 4 to just under 7 m off the aim, and in sight, has had a
  // near miss.
  if (blow.missed && sees && offAim < radius + nearMiss && !game.practice) game.dialogue.surprised(game.state);
  game.audio.explosion();
  startAftershock(enemy);
}

/** Starts, runs and lands an enemy's telegraphed attack. */
export function stepSpecialAttack(game: WrackfenGame, enemy: Enemy, sees: boolean, dt: number): void {
  const armed = !game.practice || game.practice.counterplay;
  // startIntent does the starting, not just the asking, so it sits behind armed: in practice
  // without counterplay no attack begins here. A divine moment silences the alert but doesn't stop
  // the attack.
  if (armed && startIntent(enemy, game.state.player, sees) && !game.divineMoment) game.audio.enemyAlert(enemy.kind);
  const landed = advanceIntent(enemy, dt);
  // Read after the advance, which may have ended the intent.
  const { intent } = enemy;
  if (!intent) return;
  if (intent.kind === "charge") stepCharge(game, enemy, intent, sees, dt);
  else if (intent.kind === "kick" && intent.phase === "windup") warnOfRack(game, enemy, intent);
  else if (landed === "kick") landKick(game, enemy, intent);
  else if (landed === "summon") landSummon(game, enemy);
  else if (landed === "acid" || landed === "slam") landOnAim(game, enemy, intent, landed, sees);
}

/**
 * Does nothing until advanceAftershock gives a place. Distance and walls are then measured from
 * that place, not from the enemy, who may have moved on.
 */
export function stepAftershock(game: WrackfenGame, enemy: Enemy, dt: number): void {
  const shock = advanceAftershock(enemy, dt);
  if (!shock) return;
  const { radius, damage } = bossArrivalConfig;
  const hits = planarDistance(shock, game.state.player) < radius && reachesHero(game, shock);
  if (hits) game.hurt(damage, "aftershock", enemy);
  game.graphics.enemyStrike("slam", shock.x, shock.z, radius);
  game.audio.explosion();
}
