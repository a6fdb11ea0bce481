import {
  type BoardFilter,
  boardFilters,
  type CommunityBoard,
  type CommunityBoardRow,
  communityLimits,
} from "../community/protocol";
import { type Database, query } from "./database";
import { fail } from "./refusal";

const day = 86_400; // s
const firstMonday = 4 * day; // after the epoch, a Thursday

const ranking = {
  score: "score DESC, rescued DESC, seconds, created, id",
  rescued: "rescued DESC, score DESC, seconds, created, id",
} as const;

function chosen<Choice extends string>(value: unknown, choices: readonly Choice[], usual: Choice): Choice {
  if (value === undefined) return usual;
  return choices.find((choice) => choice === value) ?? fail(422, "Choose a valid leaderboard filter.");
}

/** Midnight of the week's Monday, in UTC. */
export function weekStart(now: number): number {
  return now - ((now - firstMonday) % (7 * day));
}

/** The best published score of each guest. */
export function leaderboard(database: Database, wish: Record<string, unknown>, now: number): CommunityBoard {
  const filter: BoardFilter = {
    difficulty: chosen(wish.difficulty, boardFilters.difficulty, "survival"),
    period: chosen(wish.period, boardFilters.period, "week"),
    metric: chosen(wish.metric, boardFilters.metric, "score"),
  };
  const order = ranking[filter.metric];
  const rows = query<CommunityBoardRow>(
    database,
    `SELECT nickname, district, score, kills, rescued, seconds, wave, won FROM (
      SELECT *, row_number() OVER (PARTITION BY guest ORDER BY ${order}) AS place FROM scores
      WHERE status = 'approved' AND difficulty = ? AND created >= ?
    ) WHERE place = 1 ORDER BY ${order} LIMIT ${communityLimits.boardRows}`,
    [filter.difficulty, filter.period === "week" ? weekStart(now) : 0],
  );
  const updated = `${new Date(now * 1000).toISOString().slice(0, 19)}+00:00`;
  return { rows, updated, ...filter };
}
