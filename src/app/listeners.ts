import { makeWay } from "../core/commands/run";
import { rememberTurn } from "../core/commands/second-press";
import { restartFrameClock } from "../core/frame";
import type { WrackfenGame } from "../core/game";
import { pauseFirst } from "../core/lifecycle";
import { saveOnLeaving } from "../core/saves/checkpoints";
import { storageKeys } from "../core/saves/storage";
import { trapFocus } from "../interface/focus";
import { page } from "./page";

declare global {
  interface Window {
    /** Telegram's own browser on iPhones and iPads. */
    TelegramWebviewProxy?: { postEvent(name: "cancellingTouch", data: object): void };
  }
}

/** Keys that leave a page or only modify another; none of them asks for fullscreen. */
const passingKeys = ["Escape", "Tab", "Shift", "Control", "Alt", "Meta"];

const soundRestsAfter = 300_000; // ms; longer than a menu is read, since headphones that wake up swallow the first sounds

/** Installed once, for the life of the page. */
export function listenToPage(game: WrackfenGame): void {
  if (!page.isPhoneApp && !page.swipeEndsFullscreen) requestFullscreenOnFirstInput();
  listenToDrawingContext(game);
  listenToAttention(game);
  listenToZoom();
  keepTelegramOpen();
  listenToPresses(game);
  addEventListener("keydown", (event) => {
    // A film keeps the focus by itself; the menu beneath it is out of reach.
    const dialog = event.key === "Tab" && !page.filmShowing && document.querySelector("#modal-layer.visible");
    if (dialog) trapFocus(dialog, event);
  });
}

/** The canvas's events don't bubble, so its holder catches them on their way down. */
function listenToDrawingContext(game: WrackfenGame): void {
  const lost = (event: Event) => {
    event.preventDefault(); // or the context is never restored
    game.contextLost = true;
    game.pause();
    game.input.reset();
    game.ui.graphicsStatus(true);
  };
  const restored = () => {
    game.contextLost = false;
    restartFrameClock(game);
    game.graphics.restoreContext();
    pauseFirst(game); // a building's menu can be closed before there is a picture
    game.ui.graphicsStatus(false);
    game.ui.toast("GRAPHICS RESTORED / MISSION PAUSED");
  };
  const holder = document.getElementById("game");
  holder?.addEventListener("webglcontextlost", lost, true);
  // Handed on to the canvas: the renderer's own listener there must renew its state before anything is drawn.
  const restoring = ({ target, type }: Event) => target?.addEventListener(type, restored, { once: true });
  holder?.addEventListener("webglcontextrestored", restoring, true);
}

/** The game pauses when the player looks away, and only he resumes it. */
function listenToAttention(game: WrackfenGame): void {
  document.addEventListener("visibilitychange", () => {
    if (document.hidden) {
      game.pause();
      game.saves.settle(); // a phone may close a hidden page without a word
    }
    game.input.reset();
    restartFrameClock(game);
  });
  addEventListener("blur", () => pauseFirst(game));
  // In fullscreen the browser keeps Escape for itself, but not its second half.
  document.addEventListener("fullscreenchange", () => {
    if (page.isFullscreen) return;
    pauseFirst(game);
    rememberTurn(game, "pause");
  });
  addEventListener("pagehide", () => {
    game.haptics.stop();
    saveOnLeaving(game);
  });
  // Only another tab's writes come this way. Where it removes a run to begin anew, the new one is still to come.
  addEventListener("storage", ({ key, newValue }) => {
    if (key === storageKeys.run && newValue) makeWay(game);
  });
  // A page that was kept while the game went on in another, and that a swipe brings back, has heard of nothing.
  addEventListener("pageshow", ({ persisted }) => persisted && makeWay(game));
}

/** The style sheet opens a way out of a pinch that a menu allowed, and back down for a page that was pushed up. */
function listenToZoom(): void {
  const noticeable = 1.05;
  const view = visualViewport;
  const follow = () => {
    document.body.dataset.zoomed = String((view?.scale ?? 1) > noticeable);
    document.body.dataset.raised = String((view?.offsetTop ?? 0) > 0);
  };
  for (const type of ["resize", "scroll"]) view?.addEventListener(type, follow);
}

/**
 * On an iPhone, Telegram's own browser closes at a pull to the right or down, which is how thumbs steer, unless the
 * page claims the touch: best as it begins, since a fast pull closes even when it is called off. On Android the page's
 * head claims them all.
 */
function keepTelegramOpen(): void {
  const browser = window.TelegramWebviewProxy;
  if (!browser) return;
  for (const type of ["touchstart", "touchmove"]) {
    addEventListener(type, () => browser.postEvent("cancellingTouch", {}), { passive: true });
  }
}

/**
 * Sound that runs keeps many a computer from going to sleep, even in silence. So it rests in a menu that nobody touches and in a
 * tab that nobody sees, and each press wakes it.
 */
function listenToPresses(game: WrackfenGame): void {
  const { audio, settings } = game;
  let isInUse = false; // since the last look
  const wake = () => {
    isInUse = true;
    if (settings.sound) audio.wake().catch(() => {}); // the next press tries again
  };
  // A touch gives its permission only as it ends, and some tools only click. Asking for fullscreen uses a permission up, so
  // this comes first.
  for (const type of ["pointerdown", "pointerup", "keydown", "click"]) {
    addEventListener(type, wake, { capture: true, passive: true });
  }
  setInterval(() => {
    const isPlaying = page.filmShowing || game.state.phase === "playing";
    if (!isInUse && !isPlaying) audio.rest();
    isInUse = isPlaying; // what was said last may still sound
  }, soundRestsAfter);
}

function requestFullscreenOnFirstInput(): void {
  const done = new AbortController();
  const request = (event: Event) => {
    if (!event.isTrusted || (event instanceof KeyboardEvent && passingKeys.includes(event.key))) return;
    if (navigator.userActivation?.isActive === false) return; // the button has used the permission up
    done.abort();
    if (!page.isFullscreen && document.fullscreenEnabled) page.requestFullscreen().catch(() => {});
  };
  // Not as a press begins: the larger page would take the button away from under the mouse or finger, and there would be no click.
  // And after the button has acted: one that opens a new tab needs the permission itself.
  document.addEventListener("click", request, { signal: done.signal });
  document.addEventListener("keydown", request, { capture: true, signal: done.signal });
  // DEPLOY asks by itself, and whoever leaves fullscreen then isn't put back by his next tap.
  document.addEventListener("fullscreenchange", () => done.abort(), { signal: done.signal });
}
