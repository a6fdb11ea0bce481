import { settleWardenVisit } from "../../combat/enemies/entourage";
import { pruneSupplies } from "../../combat/supplies/pickups";
import { blastWarningColors } from "../../combat/support/blasts";
import { type DivinePending, divineTiming } from "../../combat/vehicles/divine-rescue";
import { normalizeVehicle } from "../../combat/vehicles/vehicles";
import { syncWeaponRack } from "../../combat/weapons/loadout";
import { syncReserveAmmo } from "../../combat/weapons/reserve";
import { retryBreach } from "../../interior/record";
import { catchUpStory, mendCampaign, syncWardenCampaign, trackOpenMissions } from "../../missions/catch-up";
import { ensureCoastal } from "../../missions/field/coastal";
import { relocateShopRescue } from "../../missions/rescues/shop-rescue";
import { restartFrameClock } from "../frame";
import type { WrackfenGame } from "../game";
import { clampNumber } from "../geometry";
import { clearStreet, closeRun, resetFields, showPhaseScreen } from "../lifecycle";
import { type RunRuntime, type RunState, transitionerStage } from "../run-state";
import { type WeaponKind, weaponTable } from "../tables";
import { pacingConfig, pacingFor } from "../waves/pacing";
import { savedPhases } from "./valid-run";
import { airTargetExtent } from "./valid-street";

const checkpointDue = 9; // s, longer than any two checkpoints lie apart
const heroExtent = 48.1; // m
const restoreConfig = { shelter: 2, gunshipShot: 0.15, shortestRing: 0.05 } as const; // s

/** A copy of the game's own fields that must travel with a run. */
export function runtimeOf(game: WrackfenGame): RunRuntime {
  const { secondaryWeapon, secondaryAmmo, heliTime, planeTime, airTarget, blasts } = game;
  return {
    secondaryWeapon,
    secondaryAmmo,
    heliTime,
    planeTime,
    airTarget: { ...airTarget },
    blasts: blasts.map((blast) => ({ ...blast })),
  };
}

/** Saves at the end of this step, as soon as the run may be saved. */
export function requestCheckpoint(this: WrackfenGame): void {
  this.saveTimer = checkpointDue;
}

/** True when the run, and any record that it has just found, are stored. */
export function saveCheckpoint(this: WrackfenGame): boolean {
  if (this.practice) return false;
  const run = this.state;
  if (run.breach?.phase === "inside") syncReserveAmmo(this);
  if (run.divinePending && this.divineMoment) {
    run.divinePending.elapsed = Math.min(this.divineMoment.elapsed, divineTiming.end);
  }
  run.runtime = runtimeOf(this);
  if (!savedPhases.includes(run.phase)) return false;
  pacingFor(run).spawnIn = clampNumber(this.spawnTimer, 0, pacingConfig.grace);

  const record = run.breach?.interior?.failed ? rolledBack(run) : run;
  // The hero fell in this very step: the defeat is about to be recorded, and the storage is not to blame.
  if (record.player.hp <= 0) return false;
  const written = this.saves.save(record);
  if (this.memorySavePending && this.saves.rememberMemories(run.memories ?? [])) this.memorySavePending = false;
  const saved = written && !this.memorySavePending;
  this.ui.saveStatus(!saved || !this.saves.persistent);
  return saved;
}

/** A run that is paused was saved when it stopped: a forgotten tab must not write it over a newer one. */
export function saveOnLeaving(game: WrackfenGame): void {
  game.saves.settle();
  if (game.state.phase === "playing" || !game.saves.runStored) game.saveCheckpoint();
}

/** A copy of the run as it was at the building's checkpoint. */
function rolledBack(run: RunState): RunState {
  const copy = structuredClone(run);
  retryBreach(copy);
  const { runtime, weaponRack } = copy;
  if (runtime) runtime.secondaryAmmo = weaponRack?.[runtime.secondaryWeapon] ?? runtime.secondaryAmmo;
  return copy;
}

export function continueRun(this: WrackfenGame): void {
  const run = this.saves.load();
  if (!run) {
    this.checkpoint = null;
    this.ui.toast("NO SAVED RUN AVAILABLE");
    return;
  }
  normalizeVehicle(run);
  this.restoreRun(run);
  this.saveCheckpoint(); // tells another tab, in which this run may wait, that it goes on here
}

/** Brings rounds and place into what can be stored again; the check on loading is wider. */
function fitHero({ player, runtime }: RunState): void {
  const rounds = (kind: WeaponKind, ammo: number) => {
    const { ammo: magazine } = weaponTable[kind];
    if (kind === "transitioner") return ammo;
    return magazine < 0 ? magazine : clampNumber(ammo, 0, magazine);
  };
  player.ammo = rounds(player.weapon, player.ammo);
  player.previousAmmo = rounds(player.previousWeapon, player.previousAmmo);
  if (runtime) runtime.secondaryAmmo = rounds(runtime.secondaryWeapon, runtime.secondaryAmmo);
  player.x = clampNumber(player.x, -heroExtent, heroExtent);
  player.z = clampNumber(player.z, -heroExtent, heroExtent);
}

/** Makes a run the current one. A stored one may need mending; any other keeps its rack and pickups as they are. */
export function restoreRun(this: WrackfenGame, run: RunState, isStored = true): void {
  // A run that a lesson hands back has told the profile everything, and another tab may have wiped that since.
  if (isStored && run.wardenCampaign) mendCampaign(this.saves, run.wardenCampaign);
  const profile = this.saves.profile();
  closeRun(this);
  if (isStored) fitHero(run);
  syncWardenCampaign(run, profile);
  settleWardenVisit(run);
  if (run.phase !== "ready" && run.phase !== "upgrade") run.phase = "playing";
  this.state = run;
  resetFields(this, profile);
  catchUpStory(this, profile);
  restoreFields(this);
  if (isStored) syncWeaponRack(run)[this.secondaryWeapon] ??= this.secondaryAmmo;

  rebuildStreet(this);
  trackOpenMissions(this);
  if (isStored) settlePickups(this);
  showPhaseScreen(this, false);
  this.ui.toast(this.saves.recovered ? "BACKUP CHECKPOINT RESTORED" : "SIGNAL RESTORED");
  if (run.divinePending) resumeDivineRescue(this, run.divinePending);
  this.graphics.stageDeployment(run.player, run.pickups, run.zombies);
  if (run.breach?.phase === "inside") void this.openBreach(true);
}

/** Every id that the run names; the dead are among them, and a newcomer must not inherit their marks. */
function namedIds(run: RunState): number[] {
  const { companion, divinePending, wardenFinale } = run;
  return [
    run.zombies.map(({ id }) => id),
    run.pickups.map(({ id }) => id),
    run.shopRescue?.alertIds,
    run.driver?.hitIds,
    run.detour?.ids,
    run.distraction?.ids,
    run.scenery?.alarm?.targets,
    run.plasmaCombo?.target,
    run.lookout?.target,
    run.player.vehicle?.chain?.attack?.target,
    wardenFinale?.guards,
    wardenFinale?.commander,
    divinePending?.targetIds,
    divinePending?.angelIds?.flat(),
    companion?.focus?.target,
    companion?.action?.target,
    companion?.favour?.pickup,
    companion?.personality?.reaction?.target,
  ].flatMap((ids) => ids ?? []);
}

/** What differs from the game's fields at the start of a run. */
function restoreFields(game: WrackfenGame): void {
  const run = game.state;
  const { runtime, player } = run;
  const inReach = (coordinate: number) => clampNumber(coordinate, -airTargetExtent, airTargetExtent);
  Object.assign(game.airTarget, { x: inReach(player.x), z: inReach(player.z) }, runtime?.airTarget);
  if (runtime) {
    game.secondaryWeapon = runtime.secondaryWeapon;
    game.secondaryAmmo = runtime.secondaryAmmo;
    game.heliTime = runtime.heliTime;
    game.planeTime = runtime.planeTime;
    game.blasts = structuredClone(runtime.blasts);
  }
  game.nextId = Math.max(0, ...namedIds(run)) + 1;
  game.playerInvulnerable = restoreConfig.shelter;
  game.heliShot = restoreConfig.gunshipShot;
  game.spawnTimer = run.pacing?.spawnIn ?? pacingConfig.grace;
  game.lastStage = transitionerStage(player.transition);
  game.killSupplyReadyAt += run.time;
  game.divineDirty = true;
  game.divineRenderElapsed = game.divineVisualElapsed = 0;
  restartFrameClock(game);
}

function rebuildStreet(game: WrackfenGame): void {
  clearStreet(game);
  game.buildPhysics();
  game.updatePlayerFixture();
  relocateShopRescue(game.state, game.graphics.obstacles, game.supplyAccess);
  ensureCoastal(game.state, game.supplyAccess);
  for (const { x, z, radius, kind, time } of game.blasts) {
    game.graphics.ring(x, z, radius, blastWarningColors[kind], Math.max(restoreConfig.shortestRing, time));
  }
}

function settlePickups({ state: run, supplyAccess }: WrackfenGame): void {
  const reachable = run.pickups.flatMap((pickup) => {
    const spot = supplyAccess.place(pickup.x, pickup.z);
    return spot ? { ...pickup, x: spot.x, z: spot.z } : [];
  });
  run.pickups = pruneSupplies(reachable, run.player);
}

function resumeDivineRescue(game: WrackfenGame, { x, z, radius, stage = 0, elapsed = 0 }: DivinePending): void {
  const struck = stage > 0;
  game.divineMoment = { elapsed, struck };
  void game.audio.prepareDivine();
  if (struck) game.graphics.restoreDivineFlyover(x, z, radius, elapsed - divineTiming.strike);
  else game.graphics.divineArrival(x, z);
}
