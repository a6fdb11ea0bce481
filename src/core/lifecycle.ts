import { alliesFor } from "../combat/allies/allies";
import { createDefense } from "../combat/allies/defense";
import { createDriver } from "../combat/allies/driver";
import { createLookout } from "../combat/allies/lookout";
import { createCompanion } from "../combat/companion/companion";
import { createKickRack } from "../combat/hazards/kick-rack";
import { createShortcut } from "../combat/hazards/service-alley";
import { startingPickups } from "../combat/supplies/pickups";
import { mendCampaign } from "../missions/catch-up";
import { chapterFor } from "../missions/chapters";
import { planCoastal } from "../missions/field/coastal";
import { planOperation } from "../missions/field/operation";
import { planDetour } from "../missions/field/salvage";
import { createBrotherhood } from "../missions/rescues/brotherhood";
import { afterlightUnlocked, createAfterlight } from "../missions/warden/afterlight";
import { initialWardenCampaign, isWardenSought } from "../missions/warden/campaign";
import { awaitWarden } from "../missions/warden/recovery";
import { restartFrameClock } from "./frame";
import type { WrackfenGame } from "./game";
import { dailyRandom } from "./progress/daily";
import type { PlayerProfile } from "./progress/profile";
import { createRun, type RunState } from "./run-state";
import { districtTable, weaponTable } from "./tables";
import type { Difficulty } from "./waves/difficulty";
import { createPacing, pacingConfig } from "./waves/pacing";
import { openingHorde } from "./waves/spawn-plan";

const openingConfig = { shelter: 3, hordeNearest: 18, hordeDepth: 10 } as const; // s, m, m
const victorySettleSeconds = 0.7;

export const freshSupportClocks = { supportCooldown: 8, groundSupportCooldown: 2, supportScan: 0 } as const; // s

/** The HUD's clock when it must not wait: the next picture already shows the run as it is. */
export const hudAtOnce = 0.1; // s since its last refresh

/** The game's own clocks and flags at the start of a run. */
const freshFields = {
  completed: false,
  nextId: 1,
  accumulator: 0,
  hudTimer: hudAtOnce,
  saveTimer: 0,
  lastTurn: undefined,
  victorySettle: 0,

  shotTimer: 0,
  dodgeDuration: 0,
  wallHitCooldown: 0,
  lastStage: 0,
  rotationTime: 0,
  manualWeaponUntil: 0,
  flameIdle: 0,
  secondaryWeapon: "chainsaw",
  aimTarget: null,
  nearbyVehicle: null,
  divineMoment: null,
  divineFinishAt: 0,

  heliTime: 0,
  heliShot: 0,
  planeTime: 0,
  ...freshSupportClocks,

  spawnTimer: pacingConfig.grace,
  dropTimer: 0,
  killSupplyReadyAt: 8,
  supplyReviewIn: 0,
  supplyRelocationIn: 0,
  finaleAidReviewIn: 0,
  finaleSearchAt: 0,
  finaleWait: 0,
  finaleHold: 0,
  alleyTalkIn: 0,
  alleyCheckIn: 0,

  convoyRepairCue: 0,
  treatmentLead: false,
} satisfies Partial<WrackfenGame>;

/** Makes a new run of a district, playing or only shown; answers whether a started run's checkpoint was written. */
export function reset(
  this: WrackfenGame,
  district: number,
  start: boolean,
  difficulty: Difficulty = this.settings.difficulty,
): boolean {
  this.saves.settle();
  mendCampaign(this.saves);
  const profile = this.saves.profile();
  closeRun(this);
  const run = createRunFor(profile, district, difficulty);
  run.phase = start ? "playing" : "ready";
  this.state = run;
  resetFields(this, profile);
  this.playerInvulnerable = start ? openingConfig.shelter : 0;
  clearStreet(this);
  this.buildPhysics();
  planMissions(this, profile);
  populateStreet(this);
  this.graphics.stageDeployment(run.player, run.pickups, run.zombies);
  showPhaseScreen(this);
  this.ui.saveStatus(!this.saves.available || !this.saves.persistent);
  if (!start) return false;
  const saved = this.saveCheckpoint();
  if (!this.deploymentBusy) announceFirstWave(this);
  return saved;
}

export function closeRun(game: WrackfenGame): void {
  game.breachView?.dispose();
  game.breachView = undefined;
  game.wardenEntourage.clear();
  game.haptics.stop();
  game.audio.stopRadio();
  game.audio.stopDivineThunder();
  game.audio.updateBlade(false);
  game.dialogue.reset();
  game.graphics.resetCamera();
}

/** A run with the people, the dog and the story that the profile has brought home so far. */
function createRunFor(profile: PlayerProfile, district: number, difficulty: Difficulty): RunState {
  const run = createRun(district, difficulty);
  run.allies = alliesFor(profile.homeContacts);
  run.lookout = createLookout(profile.homeContacts);
  run.driver = createDriver(profile.homeContacts, true);
  run.wardenCampaign = initialWardenCampaign(profile);
  if (run.wardenCampaign) run.breachCampaign = true;
  run.brotherhood = createBrotherhood(profile.homeContacts);
  run.pacing = createPacing(run.wave);
  run.companion = createCompanion(0, undefined, profile.wobbinDecoded ?? 0);
  run.shortcut = createShortcut();
  run.kickRack = createKickRack();
  return run;
}

export function resetFields(game: WrackfenGame, profile: PlayerProfile): void {
  Object.assign(game, freshFields);
  game.wardenEvacuated = profile.wardenRecovery === "evacuated";
  game.wardenCured = profile.wardenCure === "cured";
  game.secondaryAmmo = weaponTable[freshFields.secondaryWeapon].ammo;
  game.retainedPickups.clear();
  game.blasts = [];
  game.scans = {};
  game.tracked = {};
  game.aimPoint = { x: 0, z: -10 };
  game.airTarget = { x: 0, z: 0, angle: Math.PI / 2 };
}

export function clearStreet({ state, graphics, ui, input }: WrackfenGame): void {
  graphics.recallMissing();
  graphics.setDistrict(state.district);
  graphics.clearPickups();
  graphics.clearEffects();
  ui.clearTransient();
  input.reset();
}

/** The missions whose places are chosen on the walkable grid before play begins. */
function planMissions({ state: run, supplyAccess: grid }: WrackfenGame, profile: PlayerProfile): void {
  run.defense = createDefense(profile.homeContacts, grid);
  run.detour = planDetour(run.district, grid);
  run.coastal = planCoastal(run.district, grid, true, true) ?? undefined;
  run.operation = planOperation(run.district, grid, run.coastal ? [run.coastal.beacon, run.coastal.shore] : []);
  if (afterlightUnlocked(profile)) run.afterlight = createAfterlight();
  awaitWarden(run, profile);
}

function populateStreet(game: WrackfenGame): void {
  const run = game.state;
  for (const { kind, x, z } of startingPickups) game.addPickup(kind, x, z);
  for (const kind of openingHorde(run.district, run.difficulty)) {
    game.spawnEnemy(kind, openingConfig.hordeNearest + openingConfig.hordeDepth * dailyRandom(run));
  }
}

function announceFirstWave({ state, ui, audio }: WrackfenGame): void {
  ui.banner(`WAVE 01 / ${chapterFor(state.district, isWardenSought(state)).objective}`);
  audio.notify();
}

/** Runs `work`, which resets the run, behind the preparation screen. Never rejects; ignored while one is under way. */
export async function startDeployment(this: WrackfenGame, work: () => void, district: number): Promise<void> {
  if (this.deploymentBusy) return;
  this.deploymentBusy = true;
  this.deployingTo = district;
  this.input.reset();
  this.ui.fieldPreparation(true, "streets", districtTable[district].name);
  try {
    await this.page.nextFrame();
    work();
    await this.graphics.prepareBattlefield();
  } catch (error) {
    console.error("Deployment failed", error);
    this.pause();
    this.ui.toast("COULD NOT PREPARE THE FIELD / TRY DEPLOY AGAIN");
  } finally {
    this.deploymentBusy = false;
    restartFrameClock(this);
    this.ui.fieldPreparation(false);
    this.input.reset();
  }
  // Only now: on a cold start the banner would run out behind the preparation screen.
  if (this.state.phase === "playing") announceFirstWave(this);
}

/** Puts up the screen of the run's phase afresh; while playing that is the HUD alone. */
export function showPhaseScreen(game: WrackfenGame, offerContinue = game.checkpoint !== null): void {
  game.ui.showPhase(game.state, game.saves.profile(), offerContinue, true);
}

/** Pauses a run that is playing; unlike `pause`, it leaves every other phase and its sound alone. */
export function pauseFirst(game: WrackfenGame): void {
  if (game.state.phase === "playing") game.pause();
}

/** Silences the street in any phase, and pauses and saves a run that is playing. */
export function pause(this: WrackfenGame): void {
  // At once: a hidden page gets no frame that would end it.
  this.audio.updateCombat(this.state, 0, false);
  if (this.breachView) {
    this.breachView.pause();
    return;
  }
  this.haptics.stop();
  this.dialogue.cancelRide();
  this.dialogue.cancelChatter();
  this.audio.pauseRadio();
  this.audio.stopEngine();
  this.audio.stopBlade();
  this.audio.stopDivineThunder();
  if (this.state.phase !== "playing") return;
  this.state.phase = "paused";
  this.input.reset();
  this.saveCheckpoint();
  showPhaseScreen(this);
}

export function resume(this: WrackfenGame): void {
  this.graphics.recallMissing();
  this.state.phase = "playing";
  this.lastTurn = undefined; // whoever resumes by a button may pause again, or leave his ride, at once
  this.input.reset();
  restartFrameClock(this);
  showPhaseScreen(this, false);
  if (this.practice) this.ui.showLesson(this.practice.index, this.practice.counterplay);
  else if (this.state.time === 0) announceFirstWave(this); // he looked away while the field was prepared
}

/** Closes the run, once, and folds it into the profile. Its screen waits `settle` seconds, in which the Cycler falls. */
export function end(this: WrackfenGame, won: boolean, settle = won ? victorySettleSeconds : 0): void {
  if (this.practice || this.completed) return;
  this.completed = true;
  this.victorySettle = settle;
  this.state.phase = won ? "victory" : "dead";
  this.input.reset();
  const stored = this.saves.finish(this.state, won);
  this.checkpoint = null;
  if (settle === 0) showPhaseScreen(this, false);
  this.ui.saveStatus(!stored || !this.saves.persistent);
  this.audio.notify();
}
