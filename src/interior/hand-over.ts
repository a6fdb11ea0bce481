import { forgetDamageLog } from "../combat/hero/hurt";
import { applyKillMilestones } from "../combat/supplies/milestones";
import { settleReserve } from "../combat/weapons/reserve";
import { isHeroHeld } from "../core/commands/command";
import { saveAndReturn } from "../core/commands/run";
import { isSecondPress, rememberTurn } from "../core/commands/second-press";
import { restartFrameClock } from "../core/frame";
import type { WrackfenGame } from "../core/game";
import { hudAtOnce, showPhaseScreen } from "../core/lifecycle";
import type { RunState } from "../core/run-state";
import type { BreachHost } from "../core/services/breach-view";
import { districts } from "../core/tables";
import { decodeSignal, sayBeforeCure } from "../missions/warden/campaign";
import { buildingName } from "./entrance";
import { type BreachRecord, buildingTargets, enterBreach } from "./record";
import { applyBreachReward } from "./reward";

const streetShelter = 3; // s
const standstill = { x: 0, y: 0 };

function rewardToast({ district, wardenCampaign }: RunState): string {
  if (district === districts.riverside) return "EMRICK FOLLOWING / GREEN EVAC";
  const areGuardsDown = wardenCampaign?.cured || wardenCampaign?.operation?.guards; // since an earlier attempt
  return district === districts.turkeyPoint && !areGuardsDown
    ? "COMMAND NETWORK EXPOSED / HIS GUARDS ARE NEXT"
    : "BUILDING SECURED / CONTINUE THE DISTRICT RESCUE";
}

function saveSettings({ saves, settings, ui, haptics }: WrackfenGame): void {
  saves.saveSettings(settings);
  ui.controlLayout();
  ui.soundIcon();
  if (!settings.haptics) haptics.stop();
}

function hostFor(game: WrackfenGame, isInside: () => boolean): BreachHost {
  const { settings, audio, graphics, page, haptics } = game;
  return {
    run: () => game.state,
    settings,
    audio,
    graphics,
    page,
    save: () => game.saveCheckpoint(),
    get persistent() {
      return game.saves.persistent;
    },
    saveSettings: () => saveSettings(game),
    say: (line) => void audio.radioCall(line, 0, isInside),
    impact: () => void haptics.pulse("blast"),
    leave: (secured) => game.leaveBreach(secured),
    saveExit: () => saveAndReturn(game),
    isSecondPress: () => isSecondPress(game, "pause"),
    rememberPress: () => rememberTurn(game, "pause"),
  };
}

function holdStreet({ input, playerBody, audio, ui }: WrackfenGame, breach: BreachRecord): void {
  input.reset();
  playerBody.setLinearVelocity(standstill);
  audio.stopEngine();
  audio.stopBlade();
  ui.clearTransient(); // or a last blow at the door would redden the street when he comes back
  ui.fieldPreparation(true, "equipment", buildingName(breach));
}

/** Gives up in silence when another run has begun during a wait. */
async function showBuilding(game: WrackfenGame, run: RunState, resume: boolean): Promise<void> {
  const { page, graphics, audio } = game;
  await page.nextFrame();
  const makeView = await page.loadBreachView();
  await graphics.recallCharacters(); // no building opens without them
  await graphics.prepareBattlefield();
  if (game.state !== run) return;
  if (!makeView) throw new Error("No building can be shown here");

  const isInside = () => game.state === run && run.breach?.phase === "inside";
  const view = makeView(hostFor(game, isInside));
  game.breachView = view;
  await view.prepare();
  if (game.breachView !== view) return;
  if (resume) run.phase = "paused";
  view.show();
  game.saveCheckpoint();
  audio.radioCall("wobbin-chirp", 0, isInside);
}

/** Back at the door, with everything done inside still in the run. */
function reportFailure(game: WrackfenGame, run: RunState, error: unknown): void {
  game.breachError = error instanceof Error ? (error.stack ?? error.message) : String(error);
  console.error("Building preparation failed", error);
  if (game.state !== run || !run.breach) return;
  game.breachView?.dispose();
  game.breachView = undefined;
  run.breach.phase = "available";
  run.phase = "paused";
  settleReserve(game);
  showPhaseScreen(game);
  game.ui.toast("BUILDING NOT READY / PROGRESS RETAINED / TRY AGAIN");
}

/** Goes in by the marked door; with `resume`, reopens the building in which the run was saved. Never rejects. */
export async function openBreach(this: WrackfenGame, resume = false): Promise<void> {
  const run = this.state;
  const { breach } = run;
  if (this.breachOpening || this.breachView || this.practice || !breach) return;
  if (!resume && (isHeroHeld(this) || this.graphics.finisherProtection(run)?.freeze)) return;
  if (!resume) this.saveCheckpoint();
  if (resume ? breach.phase !== "inside" : !enterBreach(run)) return;
  this.breachOpening = true; // before the first wait, or the street plays on
  this.breachError = "";
  holdStreet(this, breach);
  try {
    await showBuilding(this, run, resume);
  } catch (error) {
    reportFailure(this, run, error);
  } finally {
    this.breachOpening = false;
    this.ui.fieldPreparation(false);
    restartFrameClock(this);
    this.input.reset();
  }
}

/** Writes into the profile what the building has told of the Warden. */
function rememberStory({ state: run, saves }: WrackfenGame): void {
  const remember = (stage: number) => {
    decodeSignal(run, stage);
    saves.rememberWobbin(stage);
  };
  if (run.district === districts.ironworks && run.research?.phase === "complete") {
    saves.rememberResearch("decoded");
    remember(2);
  }
  if (run.district === districts.blackwater && run.treatment?.phase === "complete") {
    saves.rememberTreatment("prepared");
    remember(3);
  }
  if (run.wardenCampaign) saves.rememberCampaign(run.wardenCampaign);
}

/** Puts the hero back into the street, at the door. */
export function leaveBreach(this: WrackfenGame, secured: boolean): void {
  const { state: run, ui, audio } = this;
  const { breach, district } = run;
  if (!breach) return;
  settleReserve(this);
  this.breachView?.dispose();
  this.breachView = undefined;
  run.phase = "playing";
  forgetDamageLog(run); // it goes by the building's clock, which the street's would reach only later
  this.input.reset();
  rememberTurn(this, "ride");
  restartFrameClock(this);
  this.playerInvulnerable = Math.max(this.playerInvulnerable, streetShelter);

  if (secured && applyBreachReward(run)) {
    rememberStory(this);
    this.missionFocus.clear(); // or the tracker would go on leading to what he was after before he went in
    const { reply } = buildingTargets[district];
    if (district === districts.riverside) this.speak(reply);
    else sayBeforeCure(this, reply);
    ui.toast(rewardToast(run), 1, "reward");
    audio.rescueSafe();
  }
  for (const count of applyKillMilestones(run)) {
    ui.banner(`${count.toLocaleString("en-US")} KILLS / POWER UP`);
    audio.notify();
  }
  this.breachDoor.update(breach, true, false, run.player);
  showPhaseScreen(this, false);
  this.hudTimer = hudAtOnce; // its cards still tell of the way in
  this.rescueNavigator.clear();
  this.saveCheckpoint();
}
