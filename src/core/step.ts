import { isWardenVisitOpen } from "../combat/enemies/entourage";
import { stepGroundFire } from "../combat/hazards/ground-fire";
import { moveHero, shoveHero, turnHero } from "../combat/hero/hero-movement";
import { stepAutoSupport } from "../combat/support/auto-support";
import { stepDecoy } from "../combat/support/decoy";
import { divineTimeline } from "../combat/vehicles/divine-rescue";
import { stepRide } from "../combat/vehicles/ride-step";
import { stepWeapons, wantsToFire } from "../combat/weapons/weapon-step";
import { isRecoveryOpen } from "../missions/warden/recovery";
import { stepChatter } from "../radio/chatter-step";
import type { WrackfenGame } from "./game";
import { stepPractice } from "./practice/practice-step";
import { advanceBodies } from "./street/physics";
import { checkWaveEnd } from "./waves/wave-end";

const stepConfig = { divineShelter: 2, wardenStay: 18, checkpointEvery: 8 } as const; // s

/** In this order: a mission sees what those before it did in the same step. */
const missionUpdaters = [
  "updateRelay",
  "updateSurvivor",
  "updateShopRescue",
  "updateBreach",
  "updateLookout",
  "updateFamily",
  "updateConvoy",
  "updateResearch",
  "updateTreatment",
  "updateWardenCampaign",
  "updateWardenRecovery",
  "updateCompanion",
  "updateDriver",
  "updateDefense",
  "updateSalvage",
  "updateCoastal",
  "updateOperation",
  "updateCure",
  "updateAfterlight",
  "updateMemories",
] as const;

/**
 * Advances the street once. The rules rely on the order: aim, fire, enemies, physics, pickups and blasts, missions,
 * defeat, checkpoint, the wave's end. `divineDt` is the real time that a divine rescue's timeline gets.
 */
export function step(this: WrackfenGame, stepDt: number, divineDt = stepDt): void {
  if (playInterlude(this, stepDt)) return;
  const dt = stepDt * advanceDivineClock(this, divineDt);
  if (dt <= 0) return;
  runClocks(this, dt);
  timeWardenVisit(this);

  moveHero(this, dt);
  this.restoreDepletedWeapon();
  this.findAim();
  const firing = wantsToFire(this);
  turnHero(this);
  if (!this.divineControlsLocked) stepWeapons(this, dt, firing);
  stepDecoy(this, dt);

  this.moveEnemies(dt);
  shoveHero(this, dt);
  advanceBodies(this, dt);

  if (!this.divineControlsLocked) this.collectPickups(dt);
  this.updateBlasts(dt);
  this.updateAir(dt);
  this.updateFuelDrums(dt);
  this.updateStreetHazards(dt);
  if (!this.practice && !this.divineControlsLocked) {
    stepGroundFire(this, dt);
    if (this.simple) stepAutoSupport(this, dt);
  }
  if (stepRide(this, dt) === "rescued") return;
  regenerate(this, dt);

  if (this.practice) stepPractice(this, this.practice, dt);
  else if (!this.divineControlsLocked) stepDistrict(this, dt);
}

/** True while a building, the reunion or a finisher has the stage. Plays the reunion on, and may stage an ambush. */
function playInterlude(game: WrackfenGame, dt: number): boolean {
  if (game.breachView || game.breachOpening) return true;
  if (game.advanceMakerReunion(dt)) return true;
  if (game.graphics.finisherProtection(game.state)?.freeze) return true;
  return !game.practice && !game.divineMoment && game.tryAlleyAmbush(dt);
}

/** Answers how fast the street's time runs: 1 unless a divine rescue slows or holds it. */
function advanceDivineClock(game: WrackfenGame, divineDt: number): number {
  if (game.divineMoment) game.advanceDivine(divineDt);
  if (game.divineControlsLocked) game.playerInvulnerable = Math.max(game.playerInvulnerable, stepConfig.divineShelter);
  return game.divineMoment ? divineTimeline(game.divineMoment.elapsed).scale : 1;
}

function runClocks(game: WrackfenGame, dt: number): void {
  const { player } = game.state;
  game.state.time += dt;
  game.dropTimer += dt;
  game.saveTimer += dt;
  game.shotTimer -= dt;
  game.wallHitCooldown = Math.max(0, game.wallHitCooldown - dt);
  game.playerInvulnerable = Math.max(0, game.playerInvulnerable - dt);
  player.dodge = Math.max(0, player.dodge - dt);
  player.transitionCooldown = Math.max(0, player.transitionCooldown - dt);
}

function timeWardenVisit(game: WrackfenGame): void {
  const run = game.state;
  if (game.practice || !run.zombies.some((enemy) => enemy.kind === "founder") || isRecoveryOpen(run.wardenRecovery))
    return;
  run.wardenLeaveAt ??= run.time + stepConfig.wardenStay;
  if (!isWardenVisitOpen(run) && run.time >= run.wardenLeaveAt) game.withdrawWarden();
}

function regenerate(game: WrackfenGame, dt: number): void {
  const { player, upgrades } = game.state;
  if (upgrades.regen > 0 && player.hp > 0) player.hp = Math.min(upgrades.maxHp, player.hp + upgrades.regen * dt);
}

/** All that makes the street a district to be won or lost; practice has none of it. */
function stepDistrict(game: WrackfenGame, dt: number): void {
  for (const updater of missionUpdaters) game[updater](dt);
  stepChatter(game, dt);
  game.updateReinforcements(dt);
  game.updateFinaleAid(dt);
  game.updateFieldSupplies(dt);
  if (game.state.player.hp <= 0) {
    game.end(false);
    return;
  }
  if (game.saveTimer > stepConfig.checkpointEvery) {
    game.saveTimer = 0;
    game.saveCheckpoint();
  }
  checkWaveEnd(game, dt);
}
