import { wardenGestureTarget } from "../../combat/enemies/entourage";
import type { DivineTimeline } from "../../combat/vehicles/divine-rescue";
import { canEnterBuilding } from "../../interior/record";
import { coastalUnlockWave } from "../../missions/field/coastal";
import { awaitsBuilding } from "../../missions/kit/work";
import { isCompanionRepairing } from "../../missions/rescues/rescue-task";
import { nearbyVehicleLabel } from "../commands/context-action";
import { reserveOnCall } from "../commands/field";
import { isSecondPress } from "../commands/second-press";
import type { WrackfenGame } from "../game";
import { planarDistance } from "../geometry";
import type { RunState } from "../run-state";

const presentationConfig = {
  hudEvery: 0.08, // s
  movingInput: 0.1, // share of a full push
} as const;

const none: never[] = [];

/** Hands the renderer and the interface all that they mirror of the run, and draws. */
export function presentStreet(game: WrackfenGame, dt: number, timeline?: DivineTimeline): void {
  const { state: run, graphics, ui } = game;
  const playing = run.phase === "playing";
  const live = playing && (!timeline || timeline.scale > 0);
  const frozen = graphics.finisherProtection(run)?.freeze === true;
  const streetDt = timeline ? game.divineVisualElapsed : dt;
  const visualDt = live && !frozen ? streetDt : 0;
  const settleDt = settleVictory(game, dt);
  const victoryShows = run.phase === "victory" && !isVictorySettling(game);

  graphics.setAirSupport(game.heliTime, game.planeTime, run.player.x, run.player.z, game.airTarget, game.blasts);
  graphics.renderRockets(game.blasts);
  graphics.showThreats(!victoryShows); // they would stand between the lines of its screen
  if (live || !timeline || game.divineDirty) presentCast(game, visualDt, live, frozen, dt);
  refreshHud(game, dt);
  presentSetPieces(game, visualDt);

  const relay = game.practice ? undefined : run.relay;
  ui.updateSupport(run, game.heliTime, game.planeTime, relay && graphics.screenPoint(relay.x, relay.z));
  ui.divineCue(playing && timeline ? timeline.phase : null, timeline?.progress ?? 0);
  const stormDt = timeline ? game.divineRenderElapsed : dt;
  graphics.update(visualDt + settleDt, playing ? stormDt : 0);
}

/** Lets the last remains fall after a victory, and then shows its screen; answers the seconds spent on it. */
function settleVictory(game: WrackfenGame, dt: number): number {
  const settleDt = isVictorySettling(game) ? Math.min(dt, game.victorySettle) : 0;
  if (settleDt <= 0) return 0;
  game.victorySettle -= settleDt;
  game.graphics.settleAftermath(settleDt);
  // A panel that was opened meanwhile leads back to the screen by itself.
  if (!isVictorySettling(game) && !game.ui.panelOpen()) game.ui.showPhase(game.state, game.saves.profile(), false);
  return settleDt;
}

/** Until the victory's screen comes, nobody and nothing may vanish from the street. */
function isVictorySettling({ state, victorySettle }: WrackfenGame): boolean {
  return state.phase === "victory" && victorySettle > 0;
}

/** Hero, crowd and pickups. A finisher that freezes the street plays on in the frame's own time. */
function presentCast(game: WrackfenGame, visualDt: number, live: boolean, frozen: boolean, dt: number): void {
  const { state: run, graphics } = game;
  const push = game.input.direction;
  const moving = Math.hypot(push.x, push.z) > presentationConfig.movingInput || game.dodgeDuration > 0;
  graphics.threatSafeAreas = game.ui.threatSafeAreas.read(game.page.width, game.page.height);
  graphics.setRovanSpeaking(game.audio.rovanSpeaking);
  const beatDt = live && frozen ? dt : visualDt;
  graphics.renderPlayer(run.player, visualDt, live && !frozen && moving, live, run.zombies, beatDt);
  graphics.renderZombies(run.zombies, run.wardenRecovery, wardenGestureTarget(run), visualDt);
  graphics.syncPickups(run.pickups);
  game.divineDirty = false;
  const cuttingWeapon = graphics.finisherImpact();
  if (cuttingWeapon) game.audio.alleyFinish(cuttingWeapon, true);
}

function refreshHud(game: WrackfenGame, dt: number): void {
  game.hudTimer += dt;
  if (game.hudTimer <= presentationConfig.hudEvery) return;
  const { state: run, graphics, ui } = game;
  game.updateRescueGuidance();
  ui.update(run, nearbyVehicleLabel(game), game.hudTimer, isSecondPress(game, "context"));
  ui.showReserve(reserveOnCall(game));
  game.hudTimer = 0;

  const warden = run.zombies.find((enemy) => enemy.kind === "founder");
  if (warden) ui.wardenContact(graphics.screenPoint(warden.x, warden.z), planarDistance(warden, run.player), run.phase);
  else ui.wardenContact(null, 0, run.phase);
  const boss = run.bossArrival ?? run.zombies.find((enemy) => enemy.kind === "boss");
  ui.bossBearing(boss ? graphics.screenPoint(boss.x, boss.z) : null, graphics.screenPoint(run.player.x, run.player.z));
}

/** The renderer hides every layer whose slice of the run is absent. */
function presentSetPieces(game: WrackfenGame, dt: number): void {
  const { state: run, graphics } = game;
  const fighting = run.phase === "playing" || run.phase === "paused";
  const outsidePractice = game.practice ? undefined : run;
  const active = fighting || run.phase === "upgrade" || isVictorySettling(game) ? outsidePractice : undefined;

  graphics.renderRelay(outsidePractice?.relay, dt);
  graphics.renderSurvivor(outsidePractice?.rescue, dt, isCompanionRepairing(run) ? run.companion : undefined, run);
  graphics.renderFuelDrums(
    outsidePractice?.fuelDrums ?? none,
    game.divineMoment ? undefined : game.fuelThreats,
    outsidePractice?.groundFire?.patches ?? none,
  );
  graphics.renderHazards(run, !outsidePractice);
  graphics.renderHolyChain(run.player);
  graphics.renderDecoy(active?.distraction);
  graphics.renderFinale(fighting ? run.bossArrival : undefined, fighting ? run.zombies : none);
  graphics.renderCompanion(active?.companion, dt);
  graphics.renderTown(run, dt, active !== undefined);
  presentMissions(game, active, dt);
}

function presentMissions(game: WrackfenGame, active: RunState | undefined, dt: number): void {
  const { state: run, graphics } = game;
  const coastal = run.wave >= coastalUnlockWave ? active?.coastal : undefined;
  const story = awaitsBuilding(run) ? undefined : active; // until then only the building's door calls the hero
  graphics.renderResearch(story?.research, dt, active?.afterlight, coastal);
  graphics.renderOperation(active, dt);
  graphics.renderTreatment(story?.treatment, dt);
  graphics.renderRecovery(active?.wardenRecovery, run.companion, dt);
  graphics.renderCure(active?.wardenCure, run.companion, dt);
  graphics.renderWardenCampaign(story, dt);
  graphics.renderFamily(active?.family, dt);
  graphics.renderShop(active?.shopRescue, dt, run);
  const isDoorShown = run.phase === "playing" && !run.divinePending;
  game.breachDoor.update(run.breach, isDoorShown, canEnterBuilding(run), run.player);
  graphics.renderLookout(active, dt);
  graphics.renderDriver(active, run.divinePending ? 0 : dt);
  graphics.renderDefense(active);
  graphics.renderSalvage(active);
  graphics.renderConvoy(active?.convoy, dt);
  graphics.renderShortcut(active?.shortcut, game.shortcutLayout, run.companion, game.shortcutWorking);
  graphics.renderKickRack(active?.kickRack, game.kickRackLayout, game.kickRackWarned, dt);
  graphics.renderMemories(game.memoryLocations, run.memories ?? none, active !== undefined);
}
