import "./player.css";
import type { GameSettings } from "../core/saves/settings";
import { focusInPlace, trapFocus } from "../interface/focus";
import { iconMarkup } from "../interface/icons";
import { html } from "../interface/markup";
import {
  findIn,
  setAttributeIfChanged,
  setHiddenIfChanged,
  setLabelIfChanged,
  setMarkup,
  setTextIfChanged,
} from "../interface/writers";
import { isMotionReduced } from "../platform/window";
import type { GameAudio } from "../sound/audio";
import { type FilmTracks, type OpeningSoundtrack, prefetchTracks } from "../sound/opening-soundtrack";
import { captionAt, type FilmShot, shotMedia } from "./film";
import { GarageHaunting } from "./haunting";

/** A shot that is drawn live, on the game's own canvas beneath the film. */
export interface FilmScene {
  ready(): boolean;
  render(seconds: number): void;
  finish(): void;
}

export interface FilmOptions {
  /** "studio-intro" for the film at start-up, "rovan-intro" for all others. */
  id: "studio-intro" | "rovan-intro";
  title: string;
  shots: readonly FilmShot[];
  settings: GameSettings;
  muted?: boolean;
  isPhoneApp: boolean;
  resetInput(): void;
  soundtrack: { audio: GameAudio; tracks: FilmTracks };
  scene?: FilmScene;
  onFinish(completed: boolean, muted: boolean): void;
}

const filmConfig = { posterPatience: 2000, grace: 8 } as const; // ms; s beyond a shot's length
const fallbackPoster = "./portraits/rovan-emberwake.png";
const hauntedShots = ["call", "story-garage"];
const garageStills = /rovan-workshop-map|garage-film/;

const labels = {
  "studio-intro": {
    sound: "intro",
    skip: "intro",
    enable: "Enable intro sound",
    mute: "Mute intro",
    away: "Skip intro",
  },
  "rovan-intro": {
    sound: "briefing",
    skip: "briefing",
    enable: "Enable scene sound",
    mute: "Mute scene",
    away: "Skip Rovan intro",
  },
} as const;

function playerElement({ id, title }: FilmOptions): HTMLElement {
  const { sound, skip, away } = labels[id];
  const player = document.createElement("section");
  player.id = id;
  player.className = "opening-player";
  player.setAttribute("role", "dialog");
  player.setAttribute("aria-modal", "true");
  player.setAttribute("aria-label", title);
  player.tabIndex = -1;
  setMarkup(
    player,
    html`
      <div class="opening-stage"><img class="opening-poster" alt="" draggable="false"></div>
      <div class="opening-actions">
        <button type="button" id="${sound}-sound" data-opening="sound"></button>
        <button type="button" id="${skip}-skip" data-opening="skip" aria-label="${away}" title="Skip intro">${iconMarkup("SkipForward")}</button>
      </div>
      <div class="opening-caption" aria-live="polite" hidden><span></span><p></p></div>
      <div class="opening-progress" aria-hidden="true"></div>`,
  );
  return player;
}

/** What the film covers, and how it was before. */
function coverPage(): () => void {
  const { body } = document;
  const covered = [...document.querySelectorAll<HTMLElement>("#ui, #game")].map(
    (element) => [element, element.inert] as const,
  );
  const { intro } = body.dataset;
  const focused = document.activeElement;
  body.dataset.intro = "true";
  for (const [element] of covered) element.inert = true;
  return () => {
    for (const [element, inert] of covered) element.inert = inert;
    if (intro === undefined) delete body.dataset.intro;
    else body.dataset.intro = intro;
    const kept = focused instanceof HTMLElement && focused !== body && focused.isConnected;
    focusInPlace(
      kept
        ? focused
        : document.querySelector<HTMLElement>('#ui :is([data-action="close-panel"], .deployment .primary-button)'),
    );
  };
}

/** Plays one film over the whole page, from its construction to its end. */
export class OpeningPlayer {
  private readonly element: HTMLElement;
  private readonly stage: HTMLElement;
  private readonly poster: HTMLImageElement;
  /** Each shot's, held so that it is there at once: a film must not turn black between two shots. */
  private readonly posters: readonly HTMLImageElement[];
  private readonly soundButton: HTMLElement;
  private readonly caption: HTMLElement;
  private readonly uncoverPage: () => void;
  private readonly listening = new AbortController();
  /** Nobody touches the screen meanwhile. Neither a live scene nor a still keeps it on, nor, on an iPhone, a silent video. */
  private readonly wakeLock = navigator.wakeLock?.request("screen").catch(() => undefined);
  private readonly reduced: boolean;
  readonly portraitLayout: boolean;

  private shot = 0;
  /** What was started under an older serial has nothing to say any more. */
  private serial = 0;
  private done = false;
  private loading = true;
  private elapsed = 0; // s into the shot
  private offset = 0; // s, at `started`
  private started = 0; // ms
  private muted: boolean;
  private audioBlocked = false;
  private unblocks = false; // what the sound button offered when its press began
  private video: HTMLVideoElement | undefined;
  private garage: GarageHaunting | undefined;
  private score: OpeningSoundtrack | undefined;
  private watchdog = 0;
  private loadingTimer = 0;
  private frameId = 0;

  constructor(private readonly options: FilmOptions) {
    const { settings, soundtrack, shots, isPhoneApp } = options;
    this.muted = !settings.sound || Boolean(options.muted);
    if (!this.muted) prefetchTracks(soundtrack.tracks);
    this.reduced = isMotionReduced(settings);
    this.portraitLayout = !isPhoneApp && innerHeight > innerWidth;

    this.element = playerElement(options);
    this.stage = findIn(this.element, ".opening-stage");
    this.soundButton = findIn(this.element, '[data-opening="sound"]');
    this.caption = findIn(this.element, ".opening-caption");
    this.poster = new Image();
    this.poster.className = "opening-poster";
    this.poster.draggable = false;
    this.poster.decoding = "sync";
    findIn(this.stage, ".opening-poster").replaceWith(this.poster);
    Object.assign(this.element.dataset, {
      layout: this.portraitLayout ? "portrait" : "landscape",
      reduced: String(this.reduced),
    });
    this.listen();
    this.uncoverPage = coverPage();
    options.resetInput();
    document.body.append(this.element);
    this.updateButtons();
    this.posters = shots.map((shot) =>
      Object.assign(new Image(), { fetchPriority: "high", src: shotMedia(shot, this.portraitLayout).poster }),
    );
    focusInPlace(this.element);
    this.showShot();
  }

  private get current(): FilmShot {
    return this.options.shots[this.shot];
  }

  private get scene(): FilmScene | undefined {
    return this.reduced ? undefined : this.options.scene;
  }

  finish(completed = true): void {
    if (this.done) return;
    const { options } = this;
    this.done = true;
    this.serial++;
    cancelAnimationFrame(this.frameId);
    this.releaseMedia();
    options.scene?.finish();
    this.score?.dispose();
    this.poster.onload = this.poster.onerror = null;
    this.listening.abort();
    void this.wakeLock?.then((lock) => lock?.release());
    this.element.remove();
    options.resetInput();
    this.uncoverPage();
    options.onFinish(completed && !document.hidden, this.muted);
  }

  private listen(): void {
    const { signal } = this.listening;
    const leave = () => this.finish(false);
    const rememberOffer = () => {
      this.unblocks = this.audioBlocked && !this.muted;
    };
    // The page itself lets sound play at any press, so that by the click nothing may be blocked any more.
    for (const press of ["pointerdown", "keydown"]) this.soundButton.addEventListener(press, rememberOffer, { signal });
    this.soundButton.addEventListener("click", () => this.toggleSound(), { signal });
    findIn(this.element, '[data-opening="skip"]').addEventListener("click", () => this.finish(), { signal });
    this.element.addEventListener("keydown", (event) => this.handleKey(event), { signal });
    document.addEventListener("visibilitychange", () => document.hidden && leave(), { signal });
    addEventListener("pagehide", leave, { signal });
    document.querySelector("#game canvas")?.addEventListener("webglcontextlost", leave, { signal });
  }

  private handleKey(event: KeyboardEvent): void {
    if (event.key === "Tab") trapFocus(this.element, event);
    if (event.key !== "Escape") return;
    event.preventDefault();
    event.stopPropagation();
    this.finish();
  }

  private showShot(): void {
    const { current, element, poster } = this;
    this.releaseMedia();
    const serial = ++this.serial;
    this.elapsed = this.offset = 0;
    this.loading = true;
    this.started = performance.now();
    Object.assign(element.dataset, { shot: current.id, media: "poster", elapsed: "0" });
    const media = shotMedia(current, this.portraitLayout);
    const video = this.reduced || this.scene ? undefined : media.video;
    const isStill = !video && !this.scene;

    poster.alt = current.title;
    poster.hidden = false;
    // Also once the film has failed: then the poster is all that shows.
    poster.onerror = () => {
      poster.onerror = null;
      poster.src = fallbackPoster;
      if (isStill) this.ready();
    };
    poster.onload = () => {
      if (serial === this.serial && isStill) this.ready();
    };
    poster.src = this.posters[this.shot].src;

    if (this.scene) {
      element.dataset.media = "loading-scene";
    } else if (video) {
      this.showVideo(video, serial);
    } else {
      if (poster.complete && poster.naturalWidth > 0) this.ready();
      this.loadingTimer = window.setTimeout(() => this.ready(), filmConfig.posterPatience);
    }
    this.armWatchdog();
    this.updateCaption();
    this.schedule();
  }

  private showVideo(source: string, serial: number): void {
    const video = document.createElement("video");
    const whileCurrent = (act: () => void) => () => {
      if (serial === this.serial) act();
    };
    this.video = video;
    video.id = this.options.id === "studio-intro" ? "studio-film" : "rovan-film";
    video.className = "opening-video";
    video.playsInline = true;
    video.preload = "auto";
    video.disablePictureInPicture = true;
    video.setAttribute("aria-hidden", "true");
    video.hidden = true;
    video.onplaying = whileCurrent(() => {
      video.hidden = false;
      this.poster.hidden = true;
      this.element.dataset.media = "video";
      this.ready();
    });
    video.onended = whileCurrent(() => this.next());
    video.onwaiting = whileCurrent(() => {
      this.elapsed = video.currentTime;
      this.loading = true;
      this.syncScore();
    });
    video.onerror = whileCurrent(() => this.fallback());
    video.src = source;
    this.stage.append(video);
    void this.playMedia(video, serial);
  }

  /** Time runs from here. */
  private ready(): void {
    if (this.done || !this.loading) return;
    this.loading = false;
    this.started = performance.now();
    clearTimeout(this.loadingTimer);
    if (this.scene) this.armWatchdog(); // its getting ready doesn't count
    this.syncScore();
  }

  /** The poster takes over where the shot's film stopped. */
  private fallback(): void {
    if (this.done) return;
    this.releaseMedia();
    this.serial++;
    this.loading = false;
    this.offset = this.elapsed;
    this.started = performance.now();
    this.poster.hidden = false;
    this.element.dataset.media = "fallback";
    this.armWatchdog();
  }

  private armWatchdog(): void {
    clearTimeout(this.watchdog);
    if (this.done) return;
    const left = Math.max(0, this.current.duration - this.elapsed) + filmConfig.grace;
    this.watchdog = window.setTimeout(() => (this.video ? this.fallback() : this.next()), left * 1000);
  }

  private async playMedia(media: HTMLVideoElement, serial: number): Promise<void> {
    for (let attempt = 0; attempt < 2; attempt++) {
      if (this.done || serial !== this.serial) return;
      this.applySound();
      this.updateButtons();
      try {
        await media.play();
        if (this.done || serial !== this.serial) media.pause();
        return;
      } catch {}
    }
    if (serial === this.serial) this.fallback();
  }

  /** All of a film's sound is in its stems. */
  private applySound(): void {
    if (this.video) this.video.muted = true;
    this.syncScore();
  }

  private syncScore(): void {
    if (this.done) return;
    const { options, muted } = this;
    const { audio, tracks } = options.soundtrack;
    const audible = !muted && options.settings.sound;
    if (!this.score && audible) {
      this.score = audio.openingSoundtrack(tracks);
      audio.context?.addEventListener("statechange", () => this.syncScore(), { signal: this.listening.signal });
    }
    const blocked = !muted && audio.context?.state === "suspended";
    if (blocked !== this.audioBlocked) {
      this.audioBlocked = blocked;
      this.updateButtons();
    }
    const before = options.shots.slice(0, this.shot).reduce((sum, { duration }) => sum + duration, 0);
    this.score?.sync(before + this.elapsed, !this.loading && audible);
  }

  private schedule(): void {
    cancelAnimationFrame(this.frameId);
    if (!this.done) this.frameId = requestAnimationFrame(() => this.tick());
  }

  private tick(): void {
    const now = performance.now(); // after a stall the frame's own time is old, and the sound would be set back to it
    const { scene, element, current, video } = this;
    if (scene && this.loading && scene.ready()) {
      this.poster.hidden = true;
      element.dataset.media = "scene";
      this.ready();
    }
    if (!this.loading) this.elapsed = video ? video.currentTime : this.offset + Math.max(0, now - this.started) / 1000;
    this.syncScore(); // before the drawing, which may take as long as a stall
    if (!this.loading) scene?.render(this.elapsed);
    element.dataset.elapsed = this.elapsed.toFixed(3);
    this.haunt();
    element.style.setProperty("--opening-progress", String(Math.min(1, this.elapsed / current.duration)));
    this.updateCaption();
    if (this.elapsed >= current.duration) this.next();
    else this.schedule();
  }

  private haunt(): void {
    const { video, poster, current, portraitLayout } = this;
    if (!hauntedShots.includes(current.id) || !(video || garageStills.test(poster.src))) return;
    const shown = video && !video.hidden ? video : poster;
    const film = portraitLayout ? "portrait-film" : "landscape-film";
    const still = portraitLayout ? "portrait-poster" : "still";
    if (this.garage?.media !== shown) {
      this.garage?.dispose();
      this.garage = new GarageHaunting(shown, this.reduced);
    }
    this.garage.update(this.elapsed, current.duration, shown === video ? film : still);
  }

  private next(): void {
    if (this.done) return;
    if (this.shot + 1 === this.options.shots.length) {
      this.finish();
      return;
    }
    this.shot++;
    this.showShot();
  }

  private updateCaption(): void {
    const caption = captionAt(this.current, this.elapsed);
    setHiddenIfChanged(this.caption, !caption);
    if (!caption) return;
    setTextIfChanged(findIn(this.caption, "span"), caption.speaker);
    setTextIfChanged(findIn(this.caption, "p"), caption.line);
  }

  private updateButtons(): void {
    const { enable, mute } = labels[this.options.id];
    const silent = this.muted || this.audioBlocked;
    setHiddenIfChanged(this.soundButton, !this.options.settings.sound);
    setLabelIfChanged(this.soundButton, silent ? enable : mute);
    setAttributeIfChanged(this.element, "data-muted", String(this.muted));
    setMarkup(this.soundButton, iconMarkup(silent ? "VolumeX" : "Volume2"));
  }

  private toggleSound(): void {
    const unblocks = this.unblocks || (this.audioBlocked && !this.muted);
    this.unblocks = false;
    if (unblocks) {
      const { audio } = this.options.soundtrack;
      audio.unlock().then(
        () => this.syncScore(),
        () => {}, // the button still offers it
      );
      return;
    }
    this.muted = !this.muted;
    this.applySound();
    this.updateButtons();
    if (!this.muted && this.video) void this.playMedia(this.video, this.serial);
  }

  private releaseMedia(): void {
    const { video } = this;
    this.garage?.dispose();
    this.garage = undefined;
    clearTimeout(this.watchdog);
    clearTimeout(this.loadingTimer);
    if (!video) return;
    this.video = undefined;
    video.onplaying = video.onended = video.onwaiting = video.onerror = null;
    video.pause();
    video.removeAttribute("src");
    video.load(); // frees the download
    video.remove();
  }
}
