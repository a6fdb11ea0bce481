import { type CompanionRecord, type CompanionView, createCompanion } from "../../combat/companion/companion";
import { updateCompanionPersonality } from "../../combat/companion/companion-reactions";
import { advanceCompanion } from "../../combat/companion/companion-visit";
import { repairShortcut, serviceAlleyWalls, shortcutPanel } from "../../combat/hazards/service-alley";
import type { WrackfenGame } from "../../core/game";
import { planarDistance } from "../../core/geometry";
import { isFighting, type RunState } from "../../core/run-state";
import { moveCompanionToBarrier } from "../rescues/convoy";
import { isCompanionRepairing, moveCompanionToRescuePanel } from "../rescues/rescue-task";
import { moveCompanionToShopCircuit } from "../rescues/shop-rescue";
import { moveCompanionToCure } from "../warden/cure";
import { moveCompanionToMaker } from "../warden/finale";
import { moveCompanionToWarden } from "../warden/recovery";
import { companionView } from "./companion-call";
import { presentCompanionEvent, presentReaction } from "./companion-events";

const margins = { street: 0.35, warden: 0.6 } as const; // m from obstacles
const repairCueGap = 20; // s, across all repairs
const alleyNotice = 8; // m

/** A mission's repair that may borrow him. */
interface RepairJob {
  holds: (run: RunState, dt: number, view: CompanionView) => boolean;
  toast: (run: RunState) => string;
  /** Whether the chirp still fits when the radio gets to it. */
  goesOn?: (run: RunState) => boolean;
}

/** The first that holds him has him for the step. */
const repairJobs: readonly RepairJob[] = [
  { holds: moveCompanionToBarrier, toast: () => "WOBBIN / BRIDGING THE CIRCUIT" },
  {
    holds: moveCompanionToRescuePanel,
    toast: ({ rescue }) =>
      rescue?.task?.kind === "power" ? "WOBBIN / BOOSTING THE GENERATOR" : "WOBBIN / FREEING THE SHUTTER",
    goesOn: isCompanionRepairing,
  },
  {
    holds: (run, dt, view) => !run.breachCampaign && moveCompanionToShopCircuit(run, dt, view),
    toast: () => "WOBBIN / BYPASSING THE STOCKROOM ALARM",
    goesOn: ({ shopRescue, companion }) =>
      shopRescue?.phase === "sealed" && shopRescue.choice === "quiet" && companion?.repairing === true,
  },
];

function discoverAlley(game: WrackfenGame, view: CompanionView): void {
  const { shortcutLayout: layout, state: run } = game;
  const { shortcut, player } = run;
  if (!layout || !shortcut || shortcut.discovered || !isFighting(run)) return;
  if (planarDistance(player, layout) > alleyNotice || !view.visible(layout)) return;
  if (!view.clear(player, shortcutPanel(layout, player).stand)) return;
  shortcut.discovered = true;
  game.ui.toast("SERVICE ALLEY / WOBBIN CAN OPEN A SHORTCUT");
  game.saveCheckpoint();
}

function cueRepair(game: WrackfenGame, toast: string, goesOn?: RepairJob["goesOn"]): void {
  const run = game.state;
  if (!run.companion?.repairing || run.time < game.convoyRepairCue) return;
  game.convoyRepairCue = run.time + repairCueGap;
  game.speak("wobbin-chirp", goesOn && (() => goesOn(run)));
  game.ui.toast(toast);
}

function helpsWarden(run: RunState, dt: number, view: CompanionView): boolean {
  return (
    moveCompanionToMaker(run, dt, view) || moveCompanionToWarden(run, dt, view) || moveCompanionToCure(run, dt, view)
  );
}

function helpsRepair(game: WrackfenGame, dt: number, view: CompanionView): boolean {
  const job = repairJobs.find(({ holds }) => holds(game.state, dt, view));
  if (job) cueRepair(game, job.toast(game.state), job.goesOn);
  return job !== undefined;
}

function worksOnAlley(game: WrackfenGame, dt: number, view: CompanionView): boolean {
  const layout = game.shortcutLayout;
  const result = repairShortcut(game.state, layout, dt, view);
  game.shortcutWorking = result === "working";
  if (result === "working") cueRepair(game, "COVER WOBBIN / OPENING THE SERVICE ALLEY");
  if (result === "opened" && layout) {
    if (game.shortcutBody) game.physics.destroyBody(game.shortcutBody);
    game.shortcutBody = undefined;
    game.shortcutWalls = serviceAlleyWalls(layout, true);
    game.refreshStreetAccess();
    game.ui.toast("WOBBIN / ALLEY OPEN / STACK HANDS");
    game.audio.notify();
    game.speak("wobbin-stack");
    game.speak("wobbin-rovan-thanks");
    game.saveCheckpoint();
  }
  return result !== undefined;
}

function visit(game: WrackfenGame, companion: CompanionRecord, dt: number, view: CompanionView): void {
  const events = advanceCompanion(game.state, dt, view);
  const asked = events.some(({ kind }) => kind === "favour");
  const decoded = events.some(({ kind }) => kind === "decode");
  const reaction = asked || decoded ? undefined : updateCompanionPersonality(game.state, dt, view, game.wardenCured);
  const hushed = asked || companion.personality?.reaction !== undefined;
  for (const event of events) {
    if (event.kind !== "chat" || !hushed) presentCompanionEvent(game, companion, event);
  }
  if (reaction) presentReaction(game, companion, reaction);
}

/** The missions may borrow Wobbin; only when none of them does is the step his own. */
export function updateCompanion(this: WrackfenGame, dt: number): void {
  const run = this.state;
  if (this.practice || (run.wardenFinale?.reunion ?? 0) > 0) return;
  const view = companionView(this, margins.street);
  this.shortcutWorking = false;
  if (dt > 0) discoverAlley(this, view);
  if (run.companion) run.companion.repairing = undefined; // whoever has him at work sets it again
  if (helpsWarden(run, dt, companionView(this, margins.warden))) return;
  if (helpsRepair(this, dt, view) || worksOnAlley(this, dt, view)) return;
  run.companion ??= createCompanion(run.time, undefined, this.saves.profile().wobbinDecoded);
  visit(this, run.companion, dt, view);
}
