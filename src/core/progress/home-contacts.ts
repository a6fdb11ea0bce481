import type { RunState } from "../run-state";
import { isOneOf, isSetOf } from "../saves/fields";

export const homeRoles = [
  "mechanic",
  "engineer",
  "medic",
  "shopkeeper",
  "family",
  "convoy",
  "boat-crew",
  "ranger",
] as const;
export type HomeRole = (typeof homeRoles)[number];

export const homeRoleLabels: Record<HomeRole, string> = {
  mechanic: "Marrek / Riverside mechanic",
  engineer: "Corrick / Ironworks engineer",
  medic: "Dakko / Blackwater medic",
  shopkeeper: "Emrick / Stockroom owner",
  family: "Corrick and Dakko",
  convoy: "Six convoy passengers",
  "boat-crew": "Emrick / Port Dover boat crew",
  ranger: "Marrek / Turkey Point ranger",
};

const namedPeople: Record<HomeRole, readonly string[]> = {
  mechanic: ["Marrek"],
  engineer: ["Corrick"],
  medic: ["Dakko"],
  shopkeeper: ["Emrick"],
  family: ["Corrick", "Dakko"],
  convoy: [],
  "boat-crew": ["Emrick"],
  ranger: ["Marrek"],
};
const convoyPassengers = 6;
const specialistByDistrict: readonly HomeRole[] = ["mechanic", "engineer", "medic", "boat-crew", "ranger"];

export function rescuedRoles(run: RunState): HomeRole[] {
  const roles: HomeRole[] = [];
  if (run.rescue?.phase === "complete") roles.push(specialistByDistrict[run.district]);
  if (run.shopRescue?.phase === "complete") roles.push("shopkeeper");
  if (run.family?.phase === "complete") roles.push("family");
  if (run.convoy?.phase === "complete") roles.push("convoy");
  return roles;
}

export function mergeHomeContacts(a?: readonly HomeRole[], b?: readonly HomeRole[]): HomeRole[] {
  return homeRoles.filter((role) => a?.includes(role) || b?.includes(role));
}

/** Someone who came home in two roles counts once. */
export function peopleRescued(roles: readonly HomeRole[]): number {
  const named = new Set(roles.flatMap((role) => namedPeople[role]));
  return named.size + (roles.includes("convoy") ? convoyPassengers : 0);
}

export function isValidHomeContacts(value: unknown): value is HomeRole[] {
  return isSetOf(value, homeRoles.length, (role) => isOneOf(role, homeRoles));
}
