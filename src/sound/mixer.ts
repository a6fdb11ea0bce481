import type { GameSettings } from "../core/saves/settings";
import type { CaptionHandler } from "../core/services/audio";
import { isAppleBrowser } from "../platform/devices";
import type { GameAudio } from "./audio";
import { type Bus, isAudible } from "./buses";
import { RadioQueue } from "./radio-queue";
import { gainInto, glide } from "./synth";

/** Three buses into a compressor into the master; built once for the page. */
export interface SoundGraph extends Readonly<Record<Bus | "master", GainNode>> {
  readonly context: AudioContext;
  readonly noise: AudioBuffer; // one second, shared by every noise sound
}

const mixerConfig = {
  compressor: { threshold: -6, knee: 12, ratio: 8, attack: 0.003, release: 0.18 },
  volumeLag: 0.03, // s
  duckLag: 0.08, // s
  slowestStart: 3000, // ms; wireless headphones take their time
} as const;

/** The share of their settings that effects and music keep under a voice. */
const ducking = {
  divine: { effects: 0.38, music: 0.2 },
  speech: { effects: 0.68, music: 0.5 },
  none: { effects: 1, music: 1 },
} as const;

/** The graph stands before this first yields. Rejects where the platform has no audio. */
export async function unlock(this: GameAudio): Promise<void> {
  const { context } = this.graph ?? powerUp(this);
  this.update();
  // Not only "suspended": after a call, some phones report "interrupted".
  if (context.state !== "running" && context.state !== "closed") await context.resume();
}

/**
 * For every press. After a call, a locked screen or a closed lid an iPhone or Mac may say that sound runs while its clock stands
 * still, and only stopping it first starts it anew.
 */
export async function wake(this: GameAudio): Promise<void> {
  const { context, clock } = this;
  if (context?.state !== "running") return this.unlock();
  if (!isAppleBrowser()) return;
  const now = performance.now();
  const hasMoved = context.currentTime !== clock.time;
  if (!hasMoved && now - clock.since < mixerConfig.slowestStart) return;
  this.clock = { time: context.currentTime, since: now };
  if (hasMoved) return;
  await context.suspend();
  await context.resume();
}

export function rest(this: GameAudio): void {
  if (this.context?.state === "running") void this.context.suspend();
}

/** Applies changed settings. */
export function update(this: GameAudio): void {
  if (!isAudible(this.settings, "effects")) this.stopDivineThunder();
  if (!isAudible(this.settings, "voice")) this.stopRadio();
  this.applyMix();
}

/** Steers the buses to their levels; effects and music set out `delay` seconds from now. */
export function applyMix(this: GameAudio, delay = 0): void {
  const { graph, settings } = this;
  if (!graph) return;
  const now = graph.context.currentTime;
  const duck = this.divineMix ? ducking.divine : this.speechMix ? ducking.speech : ducking.none;
  graph.master.gain.setTargetAtTime(masterLevel(settings), now, mixerConfig.volumeLag);
  graph.voice.gain.setTargetAtTime(settings.voiceVolume, now, mixerConfig.volumeLag);
  glide(graph.effects.gain, settings.effectsVolume * duck.effects, mixerConfig.duckLag, now, delay);
  glide(graph.music.gain, settings.musicVolume * duck.music, mixerConfig.duckLag, now, delay);
}

function masterLevel(settings: GameSettings): number {
  return settings.sound ? settings.volume : 0;
}

function powerUp(audio: GameAudio): SoundGraph {
  const graph = buildGraph(audio.settings);
  audio.graph = graph;
  audio.radio = new RadioQueue(graph.context, graph.voice, duckingRelay(audio));
  void Promise.allSettled([audio.radio.preloadDivine(), audio.radio.preloadKick()]); // tried again when called for
  return graph;
}

function buildGraph(settings: GameSettings): SoundGraph {
  const context = new AudioContext();
  const master = gainInto(context.destination, masterLevel(settings));
  const compressor = new DynamicsCompressorNode(context, mixerConfig.compressor);
  compressor.connect(master);
  return {
    context,
    master,
    effects: gainInto(compressor, settings.effectsVolume),
    music: gainInto(compressor, settings.musicVolume),
    voice: gainInto(compressor, settings.voiceVolume),
    noise: whiteNoise(context),
  };
}

function whiteNoise(context: AudioContext): AudioBuffer {
  const noise = context.createBuffer(1, context.sampleRate, context.sampleRate);
  const samples = noise.getChannelData(0);
  for (let index = 0; index < samples.length; index++) samples[index] = Math.random() * 2 - 1;
  return noise;
}

/** Ducking follows the captions, which last exactly as long as a line is heard. */
function duckingRelay(audio: GameAudio): CaptionHandler {
  return (id, part, text) => {
    const divine = id === "divine-rescue";
    const speech = id !== null;
    if (divine !== audio.divineMix || speech !== audio.speechMix) {
      audio.divineMix = divine;
      audio.speechMix = speech;
      audio.applyMix();
    }
    audio.caption(id, part, text);
  };
}
