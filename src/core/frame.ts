import { divineTimeline } from "../combat/vehicles/divine-rescue";
import { rescuedPeople } from "../missions/kit/escort";
import { aheadAfter, type Mover } from "./between-steps";
import { turnIsShown } from "./commands/second-press";
import type { WrackfenGame } from "./game";
import { presentStreet } from "./presentation/presentation";
import { gateRadio, playStreetSound } from "./presentation/street-sound";
import { fixedStep, type RunPhase } from "./run-state";
import { districtTable } from "./tables";

const frameConfig = {
  longest: 0.05, // what a slow frame takes beyond this is dropped, never caught up
  longestDivine: 0.25,
  idleDrawEvery: 1 / 15,
  heldDrawEvery: 1 / 30,
} as const; // s

/** Throttles drawing behind the menus. */
export class PresentationFrames {
  private remaining = 0;
  private phase?: RunPhase;

  /** Whether to draw this frame. */
  take(phase: RunPhase, dt: number): boolean {
    const everyFrame = phase === "playing" || phase === "victory";
    this.remaining -= Math.max(0, dt);
    if (!everyFrame && phase === this.phase && this.remaining > 0) return false;
    this.phase = phase;
    this.remaining = everyFrame ? 0 : frameConfig.idleDrawEvery;
    return true;
  }

  invalidate(): void {
    this.remaining = 0;
  }
}

/** The real time that one frame grants the divine timeline. */
export function clampFrameStep(dt: number): number {
  return Number.isFinite(dt) ? Math.min(frameConfig.longestDivine, Math.max(0, dt)) : 0;
}

/** Forgets the time that passed while the street stood still. */
export function restartFrameClock(game: WrackfenGame): void {
  game.accumulator = 0;
  game.previousFrame = game.page.now();
}

/** The animation-frame callback. Whatever a frame throws pauses the game; it never ends the loop. */
export function frame(this: WrackfenGame, timestamp: number): void {
  try {
    runFrame(this, timestamp);
  } catch (error) {
    const text = String(error).replaceAll(/\d+/g, "#"); // or a number that changes would make each frame's a new one
    if (!this.frameErrors.has(text)) console.error("Frame failed", error);
    this.frameErrors.set(text, error);
    this.pause();
  } finally {
    turnIsShown(this);
    this.page.requestFrame((now) => this.frame(now));
  }
}

function runFrame(game: WrackfenGame, timestamp: number): void {
  gateRadio(game);
  // The music is a fifth of the first download, and nobody hears it before the models are there.
  if (game.graphics.preparationStage !== "models") game.audio.loadMusic();
  const real = Math.max(0, (timestamp - (game.previousFrame || timestamp)) / 1000);
  const dt = Math.min(frameConfig.longest, real);
  game.previousFrame = timestamp;
  if (runInterior(game, dt)) {
    game.accumulator = 0;
    return;
  }
  if (showPreparation(game)) {
    game.accumulator = 0;
    playStreetSound(game, real, false); // or an engine that was heard for a frame would drone on
    return;
  }
  if (!game.contextLost && !game.page.filmShowing) game.updateBrotherhood(dt);
  if (game.graphics.isOutgrown) game.presentationFrames.invalidate();
  if (isWatched(game) && !game.ui.garageOpen && game.presentationFrames.take(game.state.phase, dt)) {
    simulate(game, dt, real);
    if (draw(game, dt, real) === "held") return;
  } else {
    game.accumulator = 0;
  }
  playStreetSound(game, real, isWatched(game));
}

export function isWatched({ page, contextLost }: WrackfenGame): boolean {
  return !page.hidden && !contextLost && !page.filmShowing;
}

/** Whether a building, open or loading, has taken the frame. */
function runInterior(game: WrackfenGame, dt: number): boolean {
  if (game.breachOpening) return true;
  if (!game.breachView) return false;
  if (game.page.hidden || game.contextLost) return true;
  game.graphics.fitWindow();
  game.breachView.tick(dt);
  game.updateBrotherhood(dt);
  game.audio.updateCombat(game.state, dt, game.state.phase === "playing");
  return true;
}

/** Whether the field is still being prepared; says so to a player who is waiting for it. */
function showPreparation(game: WrackfenGame): boolean {
  const { state, deploymentBusy, graphics, page, ui, contextLost } = game;
  const preparing = deploymentBusy || graphics.preparing;
  const seen = !page.hidden && !page.filmShowing && !contextLost; // the word of a lost picture would lie beneath it
  const awaited = (deploymentBusy || state.phase === "playing") && seen;
  // While the next street is built, the old one still stands.
  const step = graphics.preparing ? graphics.preparationStage : "streets";
  const { name } = districtTable[deploymentBusy ? game.deployingTo : state.district];
  ui.fieldPreparation(preparing && awaited, step, name);
  return preparing;
}

function simulate(game: WrackfenGame, dt: number, real: number): void {
  const playing = game.state.phase === "playing";
  const reunion = game.state.wardenFinale?.reunion;
  if (playing && !reunion && !game.divineMoment) {
    runFixedSteps(game, dt);
    return;
  }
  game.accumulator = 0;
  if (!playing) return;
  if (reunion) game.advanceMakerReunion(real);
  else game.step(dt, clampFrameStep(real));
  game.input.endClick();
}

function runFixedSteps(game: WrackfenGame, dt: number): void {
  const step = () => game.step(fixedStep);
  game.accumulator = aheadAfter(game.accumulator, dt);
  if (game.accumulator <= 0) return;
  while (game.accumulator > 0 && game.state.phase === "playing") {
    game.accumulator--;
    if (game.accumulator < 0) game.betweenSteps.follow(step, moversOf(game), game.state.zombies);
    else step();
    if (game.divineMoment) game.accumulator = 0;
  }
  game.input.endClick();
}

/** All that goes by steps beside the horde's places; what was missing here would tremble on a quick display. */
function moversOf(game: WrackfenGame): Mover[] {
  const { state: run, graphics, blasts } = game;
  const { player, companion } = run;
  const pieces = [run.convoy, run.driver, run.coastal, run.shortcut, run.distraction];
  const others = [companion, companion?.action, player.vehicle?.chain?.attack, ...pieces];
  const movers: Mover[] = [game, player, graphics.aimMark, ...blasts, ...rescuedPeople(run)];
  for (const mover of others) if (mover) movers.push(mover);
  for (const { intent } of run.zombies) if (intent) movers.push(intent);
  return movers;
}

/** Draws, but answers "held" for the frames that are left out while a divine rescue holds time still. */
function draw(game: WrackfenGame, dt: number, real: number): "held" | undefined {
  const timeline = game.divineMoment ? divineTimeline(game.divineMoment.elapsed) : undefined;
  game.graphics.setDivineFraming(timeline !== undefined);
  if (timeline) {
    game.divineRenderElapsed += clampFrameStep(real);
    game.divineVisualElapsed += dt * timeline.scale;
    const isHeld = timeline.scale === 0 && game.divineRenderElapsed < frameConfig.heldDrawEvery;
    if (isHeld && !game.graphics.isOutgrown) return "held";
  }
  game.graphics.fitWindow();
  game.betweenSteps.show(-game.accumulator, () => presentStreet(game, dt, timeline));
  game.divineRenderElapsed = 0;
  game.divineVisualElapsed = 0;
}
