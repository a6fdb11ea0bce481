import type { GameAudio } from "./audio";
import { audibleGraph } from "./buses";
import type { SoundGraph } from "./mixer";
import { fadeOut, filterInto, gainInto, oscillatorInto } from "./synth";

/** The drone of the vehicle that the hero rides. */
export interface MotorDrone {
  growl: OscillatorNode;
  whine: OscillatorNode; // an octave above
  filter: BiquadFilterNode;
  level: GainNode;
}

/** Each `rise` is what top speed adds; each `lag` a time constant in seconds. */
const motorConfig = {
  baseHertz: 38,
  overload: 1.35, // of top speed
  growl: { rise: 62, lag: 0.08 },
  whine: { rise: 125, lag: 0.08 },
  cutoff: { idle: 180, rise: 420, lag: 0.1 },
  level: { idle: 0.065, rise: 0.035, lag: 0.08 },
} as const;

export function engine(
  this: GameAudio,
  active: boolean,
  speed: number,
  topSpeed: number,
  baseHertz: number = motorConfig.baseHertz,
): void {
  const graph = active ? audibleGraph(this, "effects") : undefined;
  if (!graph) {
    this.stopEngine();
    return;
  }
  this.motor ??= startDrone(graph, baseHertz);
  const { growl, whine, cutoff, level, overload } = motorConfig;
  const load = Math.min(overload, speed / Math.max(1, topSpeed));
  const now = graph.context.currentTime;
  this.motor.growl.frequency.setTargetAtTime(baseHertz + growl.rise * load, now, growl.lag);
  this.motor.whine.frequency.setTargetAtTime(2 * baseHertz + whine.rise * load, now, whine.lag);
  this.motor.filter.frequency.setTargetAtTime(cutoff.idle + cutoff.rise * load, now, cutoff.lag);
  this.motor.level.gain.setTargetAtTime(level.idle + level.rise * load, now, level.lag);
}

export function stopEngine(this: GameAudio): void {
  if (!this.motor) return;
  const { level, filter, growl, whine } = this.motor;
  fadeOut(level, filter, growl, whine);
  this.motor = undefined;
}

function startDrone(graph: SoundGraph, baseHertz: number): MotorDrone {
  const level = gainInto(graph.effects, 0);
  const filter = filterInto(level);
  const growl = oscillatorInto(filter, "sawtooth", baseHertz);
  const whine = oscillatorInto(filter, "triangle", 2 * baseHertz);
  growl.start();
  whine.start();
  return { growl, whine, filter, level };
}
