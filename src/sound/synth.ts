import type { Waveform } from "../core/services/audio";
import type { GameAudio } from "./audio";
import { runningGraph } from "./buses";

/** Where a decay ends: an exponential ramp can't reach 0. */
export const faint = 0.001;

const toneConfig = { lowest: 10, tail: 0.02 } as const; // Hz, s
const fadeConfig = { lag: 0.008, seconds: 0.05 } as const;

/** A tone that sweeps to `endHertz` while it dies away. */
export function tone(
  this: GameAudio,
  hertz: number,
  seconds: number,
  gain: number,
  wave: Waveform = "sine",
  endHertz = hertz,
): void {
  const graph = runningGraph(this);
  if (!graph) return;
  const now = graph.context.currentTime;
  const envelope = gainInto(graph.effects, gain);
  const oscillator = oscillatorInto(envelope, wave, hertz);
  sweep(oscillator.frequency, hertz, Math.max(toneConfig.lowest, endHertz), now, seconds);
  sweep(envelope.gain, gain, faint, now, seconds);
  oscillator.onended = () => disconnect(oscillator, envelope);
  oscillator.start(now);
  oscillator.stop(now + seconds + toneConfig.tail);
}

/** Muffled noise that dies away, each time from another place in it. It doesn't loop: no burst outlasts one second. */
export function noiseBurst(this: GameAudio, seconds: number, gain: number, lowpassHertz: number): void {
  const graph = runningGraph(this);
  if (!graph) return;
  const now = graph.context.currentTime;
  const envelope = gainInto(graph.effects, gain);
  const filter = filterInto(envelope, { frequency: lowpassHertz });
  const source = bufferInto(filter, { buffer: graph.noise });
  sweep(envelope.gain, gain, faint, now, seconds);
  source.onended = () => disconnect(source, filter, envelope);
  source.start(now, Math.random() * Math.max(0, graph.noise.duration - seconds));
  source.stop(now + seconds);
}

// A chain is built from its end: each of these makes a node and plugs it into the next.

export function gainInto(next: AudioNode, gain: number): GainNode {
  return plug(new GainNode(next.context, { gain }), next);
}

/** A low-pass, unless the options say otherwise. */
export function filterInto(next: AudioNode, options?: BiquadFilterOptions): BiquadFilterNode {
  return plug(new BiquadFilterNode(next.context, options), next);
}

export function oscillatorInto(next: AudioNode, type: Waveform, frequency: number): OscillatorNode {
  return plug(new OscillatorNode(next.context, { type, frequency }), next);
}

export function bufferInto(next: AudioNode, options: AudioBufferSourceOptions): AudioBufferSourceNode {
  return plug(new AudioBufferSourceNode(next.context, options), next);
}

function plug<Node extends AudioNode>(node: Node, next: AudioNode): Node {
  node.connect(next);
  return node;
}

/** Unplugs nodes, and stops the sources among them, which must have been started. */
export function disconnect(...nodes: AudioNode[]): void {
  for (const node of nodes) {
    if (node instanceof AudioScheduledSourceNode) {
      node.onended = null;
      node.stop();
    }
    node.disconnect();
  }
}

/** Lets a sound die away before its nodes are unplugged: one that is cut off clicks. */
export function fadeOut(level: GainNode, ...others: AudioNode[]): void {
  const { state, currentTime } = level.context;
  const unplug = () => disconnect(level, ...others);
  // A context that stands still would play the rest when it goes on.
  if (state !== "running") {
    unplug();
    return;
  }
  glide(level.gain, 0, fadeConfig.lag, currentTime);
  for (const node of others) {
    if (!(node instanceof AudioScheduledSourceNode)) continue;
    node.onended = unplug;
    node.stop(currentTime + fadeConfig.seconds);
  }
}

export function sweep(param: AudioParam, from: number, to: number, at: number, seconds: number): void {
  param.setValueAtTime(from, at).exponentialRampToValueAtTime(to, at + seconds);
}

/** Drops what was planned for a parameter and eases it to a value, with `lag` as the time constant. */
export function glide(param: AudioParam, to: number, lag: number, now: number, delay = 0): void {
  param.cancelScheduledValues(now).setTargetAtTime(to, now + delay, lag);
}
