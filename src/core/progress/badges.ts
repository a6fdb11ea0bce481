import type { RunState } from "../run-state";
import { isOneOf, isSetOf } from "../saves/fields";
import { districts } from "../tables";
import { dailyGoalMet } from "./daily";
import { rescuedRoles } from "./home-contacts";

const badgeIds = [
  "firstRescue",
  "family",
  "shop",
  "convoy",
  "maker",
  "coast",
  "riverside",
  "blackwater",
  "daily",
] as const;
export type BadgeId = (typeof badgeIds)[number];

export const badgeTitles: Record<BadgeId, string> = {
  firstRescue: "A Seat Kept Warm",
  family: "No One Left Behind",
  shop: "Open Again",
  convoy: "Six Seats, Six Lives",
  maker: "Stack Hands",
  coast: "Shore Signal",
  riverside: "Riverside Reclaimed",
  blackwater: "Blackwater Reclaimed",
  daily: "Field Order Complete",
};

/** True once either story has cured the Warden in this run. */
export function isMakerCured(run: RunState): boolean {
  return run.wardenCure?.phase === "complete" || run.wardenCampaign?.cured === true;
}

export function earnedBadges(run: RunState, won: boolean): BadgeId[] {
  const roles = rescuedRoles(run);
  const earned: Record<BadgeId, boolean> = {
    firstRescue: roles.length > 0,
    family: roles.includes("family"),
    shop: roles.includes("shopkeeper"),
    convoy: roles.includes("convoy"),
    maker: isMakerCured(run),
    coast: run.coastal?.phase === "complete",
    riverside: won && run.district === districts.riverside,
    blackwater: won && run.district === districts.blackwater,
    daily: dailyGoalMet(run, won),
  };
  return badgeIds.filter((id) => earned[id]);
}

export function isValidBadges(value: unknown): value is BadgeId[] {
  return isSetOf(value, badgeIds.length, (id) => isOneOf(id, badgeIds));
}
