import { isIntegerIn, isOneOf, isRecord } from "../core/saves/fields";
import { type Difficulty, difficulties } from "../core/waves/difficulty";

/** What the page and the community server say to each other, as JSON. */
export interface CommunityResult {
  difficulty: Difficulty;
  district: number;
  score: number;
  kills: number;
  rescued: number;
  seconds: number;
  wave: number; // from 1
  won: boolean;
}

export interface CommunityMeta {
  csrf: string;
  siteKey: string;
}

export interface CommunityBoardRow extends Omit<CommunityResult, "difficulty" | "won"> {
  nickname: string;
  won: 0 | 1;
}

export const boardFilters = {
  difficulty: difficulties,
  period: ["week", "all"],
  metric: ["score", "rescued"],
} as const;
export type BoardFilter = { [Key in keyof typeof boardFilters]: (typeof boardFilters)[Key][number] };

export interface CommunityBoard extends BoardFilter {
  rows: CommunityBoardRow[];
  updated: string;
}

interface Submission {
  token: string;
  website: string; // a trap: people leave it empty
}

export interface ScoreSubmission extends Submission {
  nickname: string;
  result: CommunityResult;
}

export const ticketCategories = ["bug", "question", "idea"] as const;
export type TicketCategory = (typeof ticketCategories)[number];

export interface TicketSubmission extends Submission {
  category: TicketCategory;
  message: string;
  email: string;
  requestId: string;
}

export interface CommunityReceipt {
  receipt: string;
  status: "pending" | "approved" | "received";
}

/** Lengths are counted in characters of the trimmed text. */
export const communityLimits = {
  nickname: [2, 24],
  message: [10, 1800],
  email: [0, 254],
  token: 2048, // bytes
  boardRows: 50,
  rescued: [4, 7, 1, 1, 1], // by district
  killsPerSecond: 100,
} as const;

const nicknameForm = /^[\p{L}\p{N}][\p{L}\p{N} _.'-]*$/u;
const betweenSpace = /[^ \t\n\r](?:.*[^ \t\n\r])?/s;

/** Both sides trim these four characters only. Matching the spaces instead would take long over a wide gap. */
export function trimmed(text: string): string {
  return betweenSpace.exec(text)?.[0] ?? "";
}

export function isLengthIn(text: string, [min, max]: readonly [number, number]): boolean {
  return isIntegerIn([...text].length, min, max);
}

export function isNicknameForm(nickname: string): boolean {
  return nicknameForm.test(nickname);
}

/** A result that a mission can have; everything else about it is taken on trust. */
export function isPlausibleResult(value: unknown): value is CommunityResult {
  if (!isRecord(value)) return false;
  const { difficulty, district, score, kills, rescued, seconds, wave, won } = value;
  return (
    isOneOf(difficulty, difficulties) &&
    typeof won === "boolean" &&
    isIntegerIn(district, 0, communityLimits.rescued.length - 1) &&
    isIntegerIn(score, 1, 1e8) &&
    isIntegerIn(kills, 0, 1e6) &&
    isIntegerIn(rescued, 0, communityLimits.rescued[Number(district)]) &&
    isIntegerIn(seconds, 30, 86_400) &&
    isIntegerIn(wave, 1, 5) &&
    Number(kills) <= communityLimits.killsPerSecond * Number(seconds) &&
    (!won || wave === 5)
  );
}
