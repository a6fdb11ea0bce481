import { SpriteMaterial, type Texture } from "three";
import { type Enemy, enemyTitles } from "../../combat/enemies/enemy";
import { exposedFraction, inBlindSide } from "../../combat/enemies/exposure";
import { type IntentKind, isSummonInterrupted, isWallStunned } from "../../combat/enemies/intents";
import type { Point } from "../../core/geometry";
import { type EnemyKind, isEnemyKind } from "../../core/tables";
import { overPeople } from "../../drawing/shaders/over-people";
import { drawLabelLine, type LabelLine, labelTexture } from "../../drawing/surfaces/canvas";
import type { WardenRecoveryMission } from "../../missions/warden/recovery";
import { labelHeights, warningLabelSpan, warningLooks } from "./warning-looks";

const attackCueLabels: Readonly<Record<IntentKind, string>> = {
  charge: "CHARGE / SIDESTEP",
  slam: "SLAM / STEP OUT",
  acid: "ACID / KEEP MOVING",
  summon: "CALL / INTERRUPT",
  kick: "KICK / SIDESTEP",
};

// Pixels of the canvas.
const oneLine = { width: 384, height: 56, room: 366, size: 44 } as const;
const twoLines = { width: 512, height: 100, room: 490, size: 44, titleY: 25, cueY: 73 } as const;
const inks = { plain: "#faf8ee", open: "#8bf1df", silenced: "#f1a9d7", warden: "#a5e3ff", cue: "#ffcc88" } as const;
const wardenTitle = "THE WARDEN / COMMANDER";
const wardenAspect = warningLabelSpan({ kind: "founder" }) / labelHeights.title;

const stateLabels = {
  EXPOSED: inks.open,
  STAGGERED: inks.open,
  SILENCED: inks.silenced,
  "BLIND SIDE": inks.open,
  "WARDEN / HOLD ON": inks.plain,
  "WARDEN / FOLLOWING": inks.plain,
} as const;

type LabelCanvas = typeof oneLine | typeof twoLines;

/** How to answer the attack that the enemy is winding up. */
export function attackCue({ kind, hp, intent }: Enemy): string | undefined {
  if (hp > 0 && kind !== "founder" && intent?.phase === "windup" && intent.time > 0)
    return attackCueLabels[intent.kind];
}

/** What the label says instead of a name or advice. */
function stateLabel(enemy: Enemy, hero: Point, recovery?: WardenRecoveryMission): keyof typeof stateLabels | undefined {
  if (recovery?.commander === enemy.id) return recovery.phase === "contact" ? "WARDEN / HOLD ON" : "WARDEN / FOLLOWING";
  if (inBlindSide(enemy, hero)) return "BLIND SIDE";
  if (isSummonInterrupted(enemy)) return "SILENCED";
  if (isWallStunned(enemy)) return "STAGGERED";
  if (exposedFraction(enemy) > 0) return "EXPOSED";
}

/** A sprite of a wider `aspect` than the canvas stretches it, so the letters are painted narrower by as much. */
function paintLabel({ width, height, room }: LabelCanvas, lines: readonly LabelLine[], aspect = 0): Texture {
  const squeeze = Math.min(1, width / height / aspect);
  return labelTexture(width, height, (brush) => {
    brush.setTransform(squeeze, 0, 0, 1, (width * (1 - squeeze)) / 2, 0);
    for (const line of lines) drawLabelLine(brush, line, room / squeeze);
  });
}

function paintLine(text: string, color: string, aspect?: number): Texture {
  return paintLabel(oneLine, [{ text, color, size: oneLine.size, y: oneLine.height / 2 }], aspect);
}

function paintAdvice(title: string, cue: string, aspect: number): Texture {
  const { size, titleY, cueY } = twoLines;
  const lines = [
    { text: title, color: inks.plain, size, y: titleY },
    { text: cue, color: inks.cue, size, y: cueY },
  ];
  return paintLabel(twoLines, lines, aspect);
}

/** Every text that a label can show, painted once. A material's name is its text, on one line: it goes into the shader. */
export class WarningTexts {
  readonly textures: Texture[] = [];
  /** By a state's text, or by the kind whose title it is. */
  private readonly materials = new Map<string, SpriteMaterial>();
  private readonly advice = new Map<EnemyKind, SpriteMaterial>();

  constructor() {
    for (const [text, color] of Object.entries(stateLabels)) {
      const aspect = text.startsWith("WARDEN") ? wardenAspect : undefined;
      this.materials.set(text, this.material(text, paintLine(text, color, aspect)));
    }
    for (const [kind, name] of Object.entries(enemyTitles)) if (isEnemyKind(kind)) this.addKind(kind, name);
  }

  /** All share one program, so a sprite that is warmed up with this one can show any. */
  get sample(): SpriteMaterial | undefined {
    return this.materials.get("EXPOSED");
  }

  choose(enemy: Enemy, hero: Point, recovery?: WardenRecoveryMission): SpriteMaterial | undefined {
    const state = stateLabel(enemy, hero, recovery);
    if (state) return this.materials.get(state);
    return attackCue(enemy) ? this.advice.get(enemy.kind) : this.materials.get(enemy.kind);
  }

  private addKind(kind: EnemyKind, name: string): void {
    const title = kind === "founder" ? wardenTitle : name;
    const span = warningLabelSpan({ kind });
    const ink = kind === "founder" ? inks.warden : inks.plain;
    this.materials.set(kind, this.material(title, paintLine(title, ink, span / labelHeights.title)));
    const { cue } = warningLooks[kind];
    if (!cue) return;
    const advice = attackCueLabels[cue];
    this.advice.set(kind, this.material(`${title}: ${advice}`, paintAdvice(title, advice, span / labelHeights.cue)));
  }

  private material(name: string, map: Texture): SpriteMaterial {
    this.textures.push(map);
    return overPeople(new SpriteMaterial({ name, map, depthWrite: false, toneMapped: false, fog: false }));
  }
}
