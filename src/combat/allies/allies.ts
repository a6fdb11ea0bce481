import type { HomeRole } from "../../core/progress/home-contacts";
import { isFighting, type RunState } from "../../core/run-state";
import { isKeyOf, isOneOf, isRecord } from "../../core/saves/fields";
import { districts } from "../../core/tables";
import { reinforcedWear } from "../vehicles/vehicle-wear";

type AllyRole = "mechanic" | "medic";

/** Each brother helps once a mission; one who isn't home yet is absent. */
export type Allies = Partial<Record<AllyRole, "ready" | "used">>;

/** An ally's line in the pause menu and the garage. */
export interface AllyCard {
  name: string;
  detail: string;
}

export const allyConfig = {
  wear: reinforcedWear,
  critical: 0.2, // share of health at which the dressing applies
  heal: 35,
  grace: 0.8, // s of invulnerability after it
} as const;

/** The percentage that a reinforced ride's armour is spared. */
export const wearSaved = Math.round(100 * (1 - allyConfig.wear));

const allyRoles: readonly AllyRole[] = ["mechanic", "medic"];

/** Where each brother is rescued, and his card's texts. */
const allyTable: Readonly<Record<AllyRole, { district: number; name: string; ready: string; used: string }>> = {
  mechanic: {
    district: districts.riverside,
    name: "Marrek / Mechanic",
    ready: `Next earned ride: ${wearSaved}% less armor wear.`,
    used: "Reinforcement fitted this mission.",
  },
  medic: {
    district: districts.blackwater,
    name: "Dakko / Medic",
    ready: `One ${allyConfig.heal} HP field dressing at ${100 * allyConfig.critical}% health or less.`,
    used: "Emergency field dressing used.",
  },
};

export function alliesFor(contacts: readonly HomeRole[] = []): Allies {
  const allies: Allies = {};
  for (const role of allyRoles) if (contacts.includes(role)) allies[role] = "ready";
  return allies;
}

/** The role that the specialist's rescue has just earned. */
export function readyAlly(run: RunState): AllyRole | undefined {
  const role = allyRoles.find((candidate) => allyTable[candidate].district === run.district);
  if (!role || !isFighting(run) || run.rescue?.phase !== "complete" || run.allies?.[role]) return;
  run.allies ??= {};
  run.allies[role] = "ready";
  return role;
}

/** Spends the mechanic on the ride that the hero has just earned. */
export function reinforceRide({ player, allies, phase }: RunState): boolean {
  const ride = player.vehicle;
  if (allies?.mechanic !== "ready" || (phase !== "playing" && phase !== "upgrade")) return false;
  if (!ride || ride.reinforced || ride.armor <= 0 || ride.time <= 0) return false;
  allies.mechanic = "used";
  ride.reinforced = true;
  return true;
}

/** Answers the health restored, if the hero has no more than that share of it. It never revives. */
export function useMedic(run: RunState, need: number = allyConfig.critical): number {
  const { player, upgrades, allies } = run;
  if (allies?.medic !== "ready" || !isFighting(run) || player.vehicle) return 0;
  if (player.hp > upgrades.maxHp * need) return 0;
  const restored = Math.min(allyConfig.heal, upgrades.maxHp - player.hp);
  allies.medic = "used";
  player.hp += restored;
  return restored;
}

export function isValidAllies(value: unknown): value is Allies {
  return (
    isRecord(value) &&
    Object.entries(value).every(([role, state]) => isKeyOf(role, allyTable) && isOneOf(state, ["ready", "used"]))
  );
}

export function allyCards(allies: Allies | undefined): AllyCard[] {
  return allyRoles.flatMap((role) => {
    const state = allies?.[role];
    return state ? [{ name: allyTable[role].name, detail: allyTable[role][state] }] : [];
  });
}
