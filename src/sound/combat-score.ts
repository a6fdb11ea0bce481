import { clampNumber, planarDistance } from "../core/geometry";
import type { RunState } from "../core/run-state";
import { isHostile } from "../core/tables";
import { isLineFailure } from "../drawing/loading/outage";
import type { GameAudio } from "./audio";
import { audibleGraph } from "./buses";
import { bufferInto, fadeOut, gainInto, glide } from "./synth";

export const combatMoods = ["travel", "pressure", "cycler"] as const;
export type CombatMood = (typeof combatMoods)[number];

const scoreConfig = {
  bossReach: 30, // m
  crowdReach: 12, // m
  crowd: 9, // enemies
  // seconds
  chooseEvery: 0.4,
  hold: 1.8,
  longestFrame: 0.1,
  startLead: 0.02,
  fadeLag: 0.65,
  retryAfter: 20_000, // ms
} as const;

export function combatScoreFile(mood: CombatMood): string {
  return `audio/music/combat-${mood}-v1.wav`;
}

/** Three arrangements of the same bars, looping in step; a change of mood only moves their gains. */
export class CombatScore {
  layers: { source: AudioBufferSourceNode; level: GainNode }[] = [];
  mood: CombatMood = "travel";
  private held: CombatMood | undefined; // the mood last asked for
  private hold = 0; // s that it has been asked for
  private mixAt = -1; // the layer that the gains were last steered to

  constructor(
    private readonly context: BaseAudioContext,
    private readonly bus: AudioNode,
    private readonly buffers: readonly AudioBuffer[],
  ) {}

  /** Follows a mood once it has lasted; the Cycler's at once. */
  update(mood: CombatMood, dt: number, active: boolean): void {
    if (!active || this.context.state !== "running") {
      this.stop();
      return;
    }
    if (this.layers.length === 0) this.start();
    this.hold = mood === this.held ? this.hold + clampNumber(dt, 0, scoreConfig.longestFrame) : 0;
    this.held = mood;
    if (mood === "cycler" || this.hold >= scoreConfig.hold) this.mood = mood;
    this.fadeTo(combatMoods.indexOf(this.mood));
  }

  stop(): void {
    for (const { source, level } of this.layers) fadeOut(level, source);
    this.layers.length = 0;
    this.mood = "travel";
    this.held = undefined;
    this.hold = 0;
    this.mixAt = -1;
  }

  private start(): void {
    const at = this.context.currentTime + scoreConfig.startLead;
    this.layers = this.buffers.map((buffer) => {
      const level = gainInto(this.bus, 0);
      const source = bufferInto(level, { buffer, loop: true });
      source.start(at);
      return { source, level };
    });
  }

  private fadeTo(layer: number): void {
    if (layer === this.mixAt) return;
    this.mixAt = layer;
    this.layers.forEach(({ level }, index) => {
      glide(level.gain, index === layer ? 1 : 0, scoreConfig.fadeLag, this.context.currentTime);
    });
  }
}

/** Once there is sound. What a broken line keeps away is asked for again later; what the server refuses, never. */
export function loadMusic(this: GameAudio): void {
  const { graph } = this;
  if (!graph || performance.now() < this.musicFrom) return;
  this.musicFrom = Infinity;
  loadCombatScore(graph.context, graph.music).then(
    (score) => {
      this.combatScore = score;
    },
    (error) => {
      console.warn("Playing without music.", error);
      if (isLineFailure(error)) this.musicFrom = performance.now() + scoreConfig.retryAfter;
    },
  );
}

/** One file after the other, to leave the line free for what play needs. */
async function loadCombatScore(context: BaseAudioContext, bus: AudioNode): Promise<CombatScore> {
  const buffers: AudioBuffer[] = [];
  for (const mood of combatMoods) {
    const response = await fetch(combatScoreFile(mood));
    if (!response.ok) throw new Error("Combat score unavailable");
    buffers.push(await context.decodeAudioData(await response.arrayBuffer()));
  }
  return new CombatScore(context, bus, buffers);
}

export function pickCombatMood(run: RunState): CombatMood {
  let crowd = 0;
  for (const enemy of run.zombies) {
    if (!isHostile(enemy)) continue;
    const distance = planarDistance(enemy, run.player);
    if (enemy.kind === "boss" && distance < scoreConfig.bossReach) return "cycler";
    if (distance < scoreConfig.crowdReach) crowd++;
  }
  return crowd >= scoreConfig.crowd ? "pressure" : "travel";
}

export function updateCombat(this: GameAudio, run: RunState, dt: number, active: boolean): void {
  if (!active || !audibleGraph(this, "music")) {
    this.combatScore?.stop();
    this.moodIn = 0;
    return;
  }
  if (!this.combatScore) return;
  this.moodIn -= Math.max(0, dt);
  if (this.moodIn <= 0) {
    this.moodIn = scoreConfig.chooseEvery;
    this.combatMood = pickCombatMood(run);
  }
  this.combatScore.update(this.combatMood, dt, true);
}
