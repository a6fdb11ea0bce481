import type { EnemyKind } from "../core/tables";
import { type RadioLine, radioLines } from "./lines";

export { type RadioLine, type RadioSpeaker, radioLines } from "./lines";

export type RadioLineId = keyof typeof radioLines;

/** One of several recordings of a line, with its own caption. */
export interface RadioVariant {
  file: string;
  line: string;
}

/** The version in a recording's file name, where it is above 1. */
const clipVersions: Partial<Record<RadioLineId, number>> = {
  "grumbalo-quip": 11,
  caralho: 6,
  "skarn-quip": 4,
  "vobb-blade": 3,
  horde: 3,
  "five-speed": 3,
  "full-detransition": 3,
  "blessed-ride": 3,
  "boss-cycler": 3,
  support: 3,
  airstrike: 3,
  "car-entry": 3,
  "vette-entry": 3,
  "exo-entry": 3,
  simcoe: 3,
  "keep-fighting": 3,
  "caddy-entry": 3,
  "divine-rescue": 3,
  "dorno-quip": 3,
  "sniveler-quip": 3,
  "horde-company": 3,
  "survivor-cover": 3,
  "charge-warning": 3,
  "shelf-kick": 3,
  "doorway-quip": 2,
  "rescue-ready": 2,
  "low-health": 2,
  "boss-warning": 2,
  "warden-warning": 2,
  "armor-low": 2,
  "armored-warning": 2,
  "survivor-found": 2,
  "survivor-following": 2,
  "survivor-wait": 2,
  "survivor-safe": 2,
  "family-safe": 2,
};

const clipNames: Partial<Record<RadioLineId, string>> = { "sniveler-quip": "zumbi-quip", caralho: "caralho-plain" };

export const radioLineIds = Object.keys(radioLines).filter((id): id is RadioLineId => id in radioLines);

export const radioClips = tabulate(
  radioLineIds,
  (id) => `audio/radio/${clipNames[id] ?? id}-v${clipVersions[id] ?? 1}.mp3`,
);

export const radioVariants: Partial<Record<RadioLineId, readonly RadioVariant[]>> = {
  caralho: [
    { file: radioClips.caralho, line: radioLines.caralho.line },
    { file: "audio/radio/caralho-eh-v6.mp3", line: "Eh! Caralho!" },
  ],
};

/** The second of a recording at which Rovan's reply begins. */
export const radioClipSeconds: Partial<Record<RadioLineId, number>> = {
  support: 3.275,
  airstrike: 3.625,
  "wobbin-meeting": 4.625,
  "archive-found": 5.35,
  "archive-decoded": 6.525,
  "family-safe": 2.975,
  "convoy-safe": 3.7,
  "treatment-ready": 5.175,
  "warden-safe": 4.925,
  "cure-ready": 6.125,
  "cure-confirmed": 4.125,
  "coast-memory": 9,
  "coast-decoded": 9.625,
  "coast-delivered": 8.525,
  "coast-boarding": 8,
};

export const enemyQuips: Partial<Record<EnemyKind, RadioLineId>> = {
  armored: "grumbalo-quip",
  brute: "dorno-quip",
  howler: "sniveler-quip",
  charger: "skarn-quip",
};

/** First-sighting lines, the gravest first. */
export const enemyWarnings: readonly (readonly [EnemyKind, RadioLineId])[] = [
  ["boss", "boss-warning"],
  ["founder", "warden-warning"],
  ["oskid", "oskid-warning"],
  ["charger", "charge-warning"],
  ["armored", "armored-warning"],
];

/** Warnings that fit only while their enemy is about. */
export const warningEnemyKinds: Partial<Record<RadioLineId, EnemyKind>> = {
  "charge-warning": "charger",
  "armored-warning": "armored",
  "boss-warning": "boss",
  "warden-warning": "founder",
};

export const chatterLines: readonly RadioLineId[] = [
  "horde",
  "horde-company",
  "traffic-quip",
  "hobby-quip",
  "crowd-coffee",
  "crowd-appointment",
  "crowd-manners",
];

export const companionThanksLines: readonly RadioLineId[] = [
  "wobbin-rovan-thanks",
  "wobbin-rovan-spark",
  "wobbin-rovan-backup",
];

/** Who speaks, and the words: `part` and `take` are the caption handler's. */
export function radioCaption(id: RadioLineId, part = 0, take?: string): Pick<RadioLine, "speaker"> & { text: string } {
  const { speaker, line, reply }: RadioLine = radioLines[id];
  return part > 0 && reply ? { speaker: "ROVAN", text: reply } : { speaker, text: take ?? line };
}

/** Whether Rovan is heard in the line, alone or in reply. */
export function isRovanLine(id: RadioLineId): boolean {
  return radioLines[id].speaker === "ROVAN" || radioLines[id].reply !== undefined;
}

function tabulate<Key extends string, Value>(keys: readonly Key[], valueFor: (key: Key) => Value): Record<Key, Value> {
  const table: Record<string, Value> = {};
  for (const key of keys) table[key] = valueFor(key);
  return table;
}
