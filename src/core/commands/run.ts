import type { WrackfenGame } from "../game";
import { showPhaseScreen } from "../lifecycle";
import { isIntegerIn } from "../saves/fields";
import { lastDistrict } from "../tables";
import { isDifficulty } from "../waves/difficulty";
import type { DeployAction, PracticeAction, RunAction } from "./actions";
import { type Command, isBetweenRuns, isPaused, isPausedInEarnest, parseNumber, when } from "./command";
import { rememberTurn } from "./second-press";
import { chooseUpgrade } from "./upgrade";

function chooseDifficulty(game: WrackfenGame, difficulty?: string): void {
  if (game.state.phase !== "ready" || game.practice || !isDifficulty(difficulty)) return;
  game.settings.difficulty = difficulty;
  game.saves.saveSettings(game.settings);
  game.reset(game.state.district, false, difficulty);
}

function selectDistrict(game: WrackfenGame, value?: string): void {
  const district = parseNumber(value);
  if (isIntegerIn(district, 0, game.saves.profile().unlocked)) game.reset(district, false);
}

function deployTo(game: WrackfenGame, district: number): void {
  const difficulty = game.state.difficulty ?? "survival";
  void game.startDeployment(() => game.reset(district, true, difficulty), district);
}

/** Asks first where a saved run would be lost: whoever comes back may not remember that he has one. */
function askAndDeploy(game: WrackfenGame, order: DeployAction, district: number, answer?: string): void {
  game.checkpoint ??= game.saves.load(); // another tab may have stored it meanwhile
  if (game.checkpoint && answer !== "confirmed") game.ui.deployConfirm(order);
  else deployTo(game, district);
}

/** From the pause, RESTART has asked already. */
function restart(game: WrackfenGame, answer?: string): void {
  const { district } = game.state;
  if (isBetweenRuns(game)) askAndDeploy(game, "restart", district, answer);
  else deployTo(game, district);
}

function deployOnward(game: WrackfenGame, answer?: string): void {
  const { phase, district } = game.state;
  if (phase === "victory" && district < lastDistrict) askAndDeploy(game, "next-district", district + 1, answer);
}

function hasProgress({ saves }: WrackfenGame): boolean {
  if (!saves.settle()) return true; // a result still waits to be stored
  const { best, kills, unlocked } = saves.profile();
  return best > 0 || kills > 0 || unlocked > 0 || saves.load() !== null;
}

function newGame(game: WrackfenGame, answer?: string): void {
  if (game.practice || !isBetweenRuns(game)) return;
  if (answer !== "confirmed" && hasProgress(game)) game.ui.newGameConfirm();
  else void game.startDeployment(() => wipeAndStart(game), 0);
}

function wipeAndStart(game: WrackfenGame): void {
  if (game.saves.startFresh()) {
    game.checkpoint = null;
    if (game.reset(0, true)) game.ui.toast("NEW GAME", 0, "reward"); // or the wave's banner would take its line
    return;
  }
  showPhaseScreen(game);
  game.ui.toast("NEW GAME NOT STARTED / STORAGE UNAVAILABLE");
  game.ui.saveStatus(true);
}

function togglePause(game: WrackfenGame): void {
  if (game.ui.panelOpen()) game.action("close-panel");
  else if (game.state.phase === "playing") game.pause();
  else if (isPaused(game)) game.resume();
  rememberTurn(game, "pause");
}

function saveGame(game: WrackfenGame): void {
  const written = game.saveCheckpoint();
  if (written) game.checkpoint = game.saves.load();
  game.ui.saveNotice(written && game.saves.persistent);
}

/** Whether the run may be left: it is stored, or there is none under way. */
function saveBeforeLeaving(game: WrackfenGame): boolean {
  const safe = isBetweenRuns(game) || game.saveCheckpoint();
  if (!safe) game.ui.toast("NOT SAVED / PLEASE TRY AGAIN");
  return safe;
}

/** Opens the start screen at the saved run's district; the other one is for whoever has none. */
function showStart(game: WrackfenGame, district: number): void {
  game.checkpoint = game.saves.load();
  game.reset(game.checkpoint?.district ?? district, false);
}

/** The start screen offers the run that another tab has saved, or the older one that waits here would replace it. */
export function makeWay(game: WrackfenGame): void {
  const { phase } = game.practice?.returnRun ?? game.state;
  if ((phase !== "paused" && phase !== "upgrade") || !game.saves.isOvertaken) return;
  game.exitPractice();
  showStart(game, 0);
}

export function saveAndReturn(game: WrackfenGame): void {
  if (saveBeforeLeaving(game)) showStart(game, game.state.district);
}

function exitGame(game: WrackfenGame): void {
  const { page } = game;
  game.exitPractice();
  game.pause();
  if (!saveBeforeLeaving(game)) return;
  if (page.isPhoneApp) {
    page.exitApp().catch(() => game.ui.toast("EXIT UNAVAILABLE"));
    return;
  }
  showStart(game, game.state.district);
  if (page.isFullscreen) game.action("fullscreen");
}

export const runCommands: Record<RunAction, Command> = {
  difficulty: chooseDifficulty,
  "select-district": selectDistrict,
  "new-game": newGame,
  deploy: (game, answer) => askAndDeploy(game, "deploy", game.state.district, answer),
  restart,
  "restart-confirm": ({ ui }) => ui.restartConfirm(),
  "cancel-restart": (game) => showPhaseScreen(game),
  "next-district": deployOnward,
  continue: (game) => game.continueRun(),
  pause: togglePause,
  resume: when(isPaused, (game) => game.resume()),
  upgrade: chooseUpgrade,
  "save-game": when(isPausedInEarnest, saveGame),
  "save-exit": saveAndReturn,
  home: (game) => showStart(game, 0),
  "exit-game": exitGame,
};

function practise(game: WrackfenGame, counterplay: boolean): void {
  if (game.practice) game.resume();
  else game.startPractice(counterplay);
}

export const practiceCommands: Record<PracticeAction, Command> = {
  practice: (game) => practise(game, false),
  counterplay: (game) => practise(game, true),
  "practice-next": when(
    ({ practice, state }) => practice !== null && state.phase === "playing",
    (game) => game.nextLesson(),
  ),
  "practice-exit": (game) => game.exitPractice(),
};
