import { isFilmShowing } from "../platform/window";
import type { RadioLineId } from "../radio/catalogue";
import type { GameAudio } from "./audio";
import { isAudible } from "./buses";

function isPageListening(): boolean {
  return !document.hidden && !isFilmShowing();
}

/** True when the queue took the line; `allowed` is asked again before the line sounds and before its captions. */
export function radioCall(this: GameAudio, id: RadioLineId, delay = 0, allowed = () => true): boolean {
  const fits = () => allowed() && isAudible(this.settings, "voice") && isPageListening();
  return this.radio?.play(id, fits, delay) ?? false;
}

export function stopRadio(this: GameAudio): void {
  this.radio?.stop();
}

export function pauseRadio(this: GameAudio): void {
  this.radio?.pause();
}

export function resumeRadio(this: GameAudio): void {
  this.radio?.resume();
}

export async function prepareDivine(this: GameAudio): Promise<void> {
  if (!this.settings.sound) return;
  try {
    await this.unlock();
    await this.radio?.preloadDivine();
  } catch {
    // The rescue goes on without its voice.
  }
}

/** Also releases the queue, which the rescue has held since it began. */
export function divineVoice(this: GameAudio, delay = 0): boolean {
  const accepted = this.radioCall("divine-rescue", delay);
  this.resumeRadio();
  if (accepted) {
    this.divineMix = true;
    this.applyMix(delay);
  }
  return accepted;
}
