import { expect, test, vi } from "vitest";
import type { MissionRecap } from "../core/progress/recap";
import { communityPageUrl, parseCommunityHash } from "./page-address";
import { checkNickname, eligibleResult, isBoardResponse } from "./result";

const recap: MissionRecap = {
  district: 0,
  won: false,
  wave: 4,
  kills: 90,
  score: 1200,
  seconds: 30,
  rescued: [],
  memories: [],
  cure: 0,
  highlight: "held",
};

test("a finished mission is offered only when the server would take it", () => {
  expect(eligibleResult(recap)).toMatchObject({ difficulty: "survival", rescued: 0, wave: 4 });
  const family = { ...recap, rescued: ["mechanic", "family"] };
  expect(eligibleResult(family)?.rescued).toBe(3);
  const refused = [
    { ...recap, seconds: 29 },
    { ...recap, score: 0 },
    { ...recap, kills: 3001 },
    { ...recap, won: true },
    { ...family, district: 2 },
    { ...recap, highlight: "invented" },
    undefined,
  ];
  expect(refused.map(eligibleResult)).toEqual(refused.map(() => null));
});

test("the page's address carries the view, the way back and the mission, and nothing unsound comes out of it", () => {
  vi.stubEnv("VITE_SITE_ORIGIN", "https://game.example");
  const address = communityPageUrl("score", recap, true);
  expect(address).toMatch(/^https:\/\/game\.example\/community\/#/);
  expect(parseCommunityHash(new URL(address).hash)).toEqual({ view: "score", returnToApp: true, record: recap });
  expect(communityPageUrl("board", recap)).not.toContain("result");
  expect(parseCommunityHash("#view=score&result={")).toEqual({ view: "score" });
  expect(parseCommunityHash(`#view=score&result=${JSON.stringify({ ...recap, seconds: 2 })}`)).toEqual({
    view: "score",
  });
  expect(parseCommunityHash(`#view=ticket&x=${"x".repeat(5000)}`)).toEqual({ view: "board" });
  expect(parseCommunityHash("#view=admin")).toEqual({ view: "board" });
});

test("a board and a nickname are taken only in their form", () => {
  const row = { nickname: "Ada", district: 4, score: 5, kills: 1, rescued: 0, seconds: 40, wave: 2, won: 1 };
  const board = (...rows: unknown[]) => ({ updated: "2026-01-05T10:00:00Z", rows });
  expect(isBoardResponse(board(row, row))).toBe(true);
  const wrong = [
    board(...Array(51).fill(row)),
    board({ ...row, won: true }),
    board({ ...row, score: -1 }),
    board({ ...row, district: 5 }),
    { ...board(), updated: "soon" },
    null,
  ];
  expect(wrong.filter(isBoardResponse)).toEqual([]);
  expect([" ab ", "Zoë 9", "O'Neil"].map(checkNickname)).toEqual(["", "", ""]);
  expect(["a", "-ab", "x".repeat(25), "a\u00a0<b>"].filter((name) => !checkNickname(name))).toEqual([]);
});
