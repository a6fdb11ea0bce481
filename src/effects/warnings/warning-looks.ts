import type { Enemy } from "../../combat/enemies/enemy";
import type { IntentKind } from "../../combat/enemies/intents";
import type { EnemyKind } from "../../core/tables";

interface WarningLook {
  color: number;
  labelWidth: number; // m
  /** The attack whose counter-advice the label gives. */
  cue?: IntentKind;
}

export const labelHeights = { open: 0.65, cue: 0.7, title: 0.4 } as const; // m
const spanPerWidth = 1.3;

const danger = 0xef7761;
const plainLook: WarningLook = { color: danger, labelWidth: 2.25 };

export const warningLooks: Readonly<Record<EnemyKind, WarningLook>> = {
  walker: plainLook,
  runner: plainLook,
  armored: { color: danger, labelWidth: 3.3 },
  brute: { color: danger, labelWidth: 3.5, cue: "slam" },
  spitter: { color: 0xc4dd66, labelWidth: 2.25, cue: "acid" },
  charger: { color: 0xffb85c, labelWidth: 2.25, cue: "charge" },
  howler: { color: 0xe89ccd, labelWidth: 2.25, cue: "summon" },
  founder: { color: 0x99ddff, labelWidth: 4.4 },
  boss: { color: danger, labelWidth: 3.5, cue: "slam" },
  oskid: { color: danger, labelWidth: 4, cue: "kick" },
  cycler: { color: danger, labelWidth: 2.25, cue: "slam" },
};

export function warningColour({ kind }: Enemy): number {
  return warningLooks[kind].color;
}

/** The width of the health bar. */
export function warningLabelWidth({ kind }: Pick<Enemy, "kind">): number {
  return warningLooks[kind].labelWidth;
}

/** The width of the text above the bar. */
export function warningLabelSpan(enemy: Pick<Enemy, "kind">): number {
  return spanPerWidth * warningLabelWidth(enemy);
}
