import type { GameAudio } from "./audio";
import { audibleGraph } from "./buses";
import type { SoundGraph } from "./mixer";
import { playRecipe, recipes } from "./recipes";
import { bufferInto, fadeOut, faint, filterInto, gainInto, oscillatorInto, sweep } from "./synth";

/** The saber's hum, and the hiss of the air around it. */
export interface BladeHum {
  oscillators: OscillatorNode[];
  humFilter: BiquadFilterNode;
  hum: GainNode;
  noise: AudioBufferSourceNode;
  airFilter: BiquadFilterNode;
  air: GainNode;
  level: GainNode; // of both
}

const bladeConfig = {
  partials: [
    { wave: "sawtooth", hertz: 110 },
    { wave: "sawtooth", hertz: 111.8 },
    { wave: "triangle", hertz: 55 },
  ],
  hum: 0.055,
  humFilter: { frequency: 380, Q: 0.65 },
  air: 0.004,
  airFilter: { type: "bandpass", frequency: 1700, Q: 0.8 },
  rise: { hum: 0.07, cutoff: 0.12, pitch: 0.1, air: 0.08 }, // s to each peak
} as const;

/** Where a flourish starts and peaks before it settles back; the pitch is a factor. */
const flourishes = {
  ignition: {
    seconds: 0.48,
    hum: { from: faint, peak: 0.17 },
    cutoff: { from: 180, peak: 2400 },
    pitch: { from: 0.5, peak: 2.1 },
    air: { peak: 0.12, seconds: 0.42 },
  },
  swing: {
    seconds: 0.32,
    hum: { from: bladeConfig.hum, peak: 0.13 },
    cutoff: { from: bladeConfig.humFilter.frequency, peak: 1600 },
    pitch: { from: 1, peak: 1.7 },
    air: { peak: 0.07, seconds: 0.3 },
  },
} as const;

/** Keeps the hum going while the saber is drawn, and ignites it once for each time; false puts it away. */
export function updateBlade(this: GameAudio, active: boolean, ignite = true): void {
  if (!active) this.bladeLit = false;
  const graph = active ? audibleGraph(this, "effects") : undefined;
  if (!graph) {
    this.stopBlade();
    return;
  }
  this.blade ??= startHum(graph);
  if (ignite && !this.bladeLit) this.energyBlade(true);
}

/** A swing, or the ignition. A blow that comes before the frame in which the saber would ignite does it itself. */
export function energyBlade(this: GameAudio, ignite = false): void {
  this.updateBlade(true, false);
  if (!this.blade) return;
  const ignites = ignite || !this.bladeLit;
  this.bladeLit = true;
  flourish(this.blade, ignites ? "ignition" : "swing");
  if (ignites) playRecipe(this, recipes.bladeIgnition);
}

/** Ends the hum alone: a saber that is drawn stays so. */
export function stopBlade(this: GameAudio): void {
  if (!this.blade) return;
  const { oscillators, humFilter, hum, noise, airFilter, air, level } = this.blade;
  this.blade = undefined;
  fadeOut(level, ...oscillators, humFilter, hum, noise, airFilter, air);
}

function startHum(graph: SoundGraph): BladeHum {
  const level = gainInto(graph.effects, 1);
  const hum = gainInto(level, bladeConfig.hum);
  const humFilter = filterInto(hum, bladeConfig.humFilter);
  const oscillators = bladeConfig.partials.map(({ wave, hertz }) => oscillatorInto(humFilter, wave, hertz));
  const air = gainInto(level, bladeConfig.air);
  const airFilter = filterInto(air, bladeConfig.airFilter);
  const noise = bufferInto(airFilter, { buffer: graph.noise, loop: true });
  for (const source of [...oscillators, noise]) source.start();
  return { oscillators, humFilter, hum, noise, airFilter, air, level };
}

function flourish(blade: BladeHum, kind: keyof typeof flourishes): void {
  const { seconds, hum, cutoff, pitch, air } = flourishes[kind];
  const { rise } = bladeConfig;
  const now = blade.hum.context.currentTime;
  const swell = (gain: AudioParam, from: number, peak: number, after: number) =>
    gain
      .cancelScheduledValues(now)
      .setValueAtTime(from, now)
      .linearRampToValueAtTime(peak, now + after);
  const bend = (frequency: AudioParam, from: number, peak: number, after: number, rest: number) => {
    sweep(frequency.cancelScheduledValues(now), from, peak, now, after);
    frequency.exponentialRampToValueAtTime(rest, now + seconds);
  };

  swell(blade.hum.gain, hum.from, hum.peak, rise.hum).exponentialRampToValueAtTime(bladeConfig.hum, now + seconds);
  swell(blade.air.gain, bladeConfig.air, air.peak, rise.air).exponentialRampToValueAtTime(
    bladeConfig.air,
    now + air.seconds,
  );
  bend(blade.humFilter.frequency, cutoff.from, cutoff.peak, rise.cutoff, bladeConfig.humFilter.frequency);
  bladeConfig.partials.forEach(({ hertz }, index) => {
    bend(blade.oscillators[index].frequency, hertz * pitch.from, hertz * pitch.peak, rise.pitch, hertz);
  });
}
