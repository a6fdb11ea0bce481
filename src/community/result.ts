import { peopleRescued } from "../core/progress/home-contacts";
import { isValidRecap, type MissionRecap } from "../core/progress/recap";
import { isIntegerIn, isOneOf, isRecord } from "../core/saves/fields";
import { lastDistrict } from "../core/tables";
import {
  type CommunityBoard,
  type CommunityResult,
  communityLimits,
  isLengthIn,
  isNicknameForm,
  isPlausibleResult,
  trimmed,
} from "./protocol";

const longestNickname = 96; // as the page takes it; the server's limit is stricter

/** What may be published of a finished mission, or null when the server would refuse it. */
export function eligibleResult(recap: unknown): CommunityResult | null {
  if (!isValidRecap(recap)) return null;
  const { difficulty = "survival", district, score, kills, seconds, wave, won }: MissionRecap = recap;
  const rescued = peopleRescued(recap.rescued);
  const result: CommunityResult = { difficulty, district, score, kills, rescued, seconds, wave, won };
  return isPlausibleResult(result) ? result : null;
}

function isBoardRow(row: unknown): boolean {
  return (
    isRecord(row) &&
    typeof row.nickname === "string" &&
    row.nickname.length <= longestNickname &&
    isIntegerIn(row.district, 0, lastDistrict) &&
    [row.score, row.kills, row.rescued, row.seconds, row.wave].every((count) => isIntegerIn(count)) &&
    isOneOf(row.won, [0, 1])
  );
}

export function isBoardResponse(reply: unknown): reply is CommunityBoard {
  return (
    isRecord(reply) &&
    typeof reply.updated === "string" &&
    !Number.isNaN(Date.parse(reply.updated)) &&
    Array.isArray(reply.rows) &&
    reply.rows.length <= communityLimits.boardRows &&
    reply.rows.every(isBoardRow)
  );
}

/** Answers what is wrong with a nickname, or "". */
export function checkNickname(text: string): string {
  const nickname = trimmed(text);
  if (isLengthIn(nickname, communityLimits.nickname) && isNicknameForm(nickname)) return "";
  return "Use 2-24 letters, numbers, spaces or simple punctuation.";
}
