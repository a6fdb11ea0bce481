import type { GameAudio } from "./audio";
import { audibleGraph } from "./buses";
import type { SoundGraph } from "./mixer";
import { bufferInto, disconnect, faint, filterInto, gainInto, sweep } from "./synth";

const thunderLayers = [
  { after: 0, seconds: 0.16, cutoff: 5200, gain: 0.45 }, // the crack
  { after: 0.06, seconds: 1.6, cutoff: 620, gain: 0.65 }, // the roll
  { after: 0.15, seconds: 2, cutoff: 180, gain: 0.35 }, // the rumble
] as const;

const lastCutoff = 70; // Hz

/** Only one thunder sounds at a time. */
export function divineThunder(this: GameAudio): void {
  this.stopDivineThunder();
  const graph = audibleGraph(this, "effects");
  if (!graph) return;
  const stops = thunderLayers.map((layer) => startLayer(graph, layer));
  this.thunderStop = () => {
    for (const stop of stops) stop();
  };
}

export function stopDivineThunder(this: GameAudio): void {
  this.thunderStop?.();
  this.thunderStop = undefined;
}

/** Answers how to stop the layer early. */
function startLayer(graph: SoundGraph, { after, seconds, cutoff, gain }: (typeof thunderLayers)[number]): () => void {
  const start = graph.context.currentTime + after;
  const envelope = gainInto(graph.effects, 0);
  const filter = filterInto(envelope, { frequency: cutoff });
  const source = bufferInto(filter, { buffer: graph.noise, loop: true });
  sweep(filter.frequency, cutoff, lastCutoff, start, seconds);
  sweep(envelope.gain, gain, faint, start, seconds);
  const sounding = [source, filter, envelope];
  const stop = () => disconnect(...sounding.splice(0));
  source.onended = stop;
  source.start(start);
  source.stop(start + seconds);
  return stop;
}
