import { planarDistance } from "../../core/geometry";
import type { Pickup, RunState } from "../../core/run-state";
import { isFiniteAtMost } from "../../core/street/access-grid";
import { isWeaponKind, lastWave, weaponTable } from "../../core/tables";
import type { ObjectiveCard } from "../../missions/framework";
import {
  ammoWeapons,
  bossAmmoKinds,
  hasRoomFor,
  isKindAmong,
  isLowOnHealth,
  isOutOfAmmo,
  isShortOfHeavyAmmo,
  mgCrateConfig,
  neededHeavyKinds,
} from "./supply-needs";

type PickupTest = (pickup: Pickup) => boolean;
type RouteDistance = (pickup: Pickup) => number;

const hintConfig = { radius: 18, lastWaveRadius: 30, detourPerPriority: 20 } as const; // m

const anywhere: PickupTest = () => true;

function straightFromHero(run: RunState): RouteDistance {
  return (pickup) => planarDistance(run.player, pickup);
}

/** The nearest by the street; one of higher priority is worth a longer way. */
function bestSupply(
  run: RunState,
  wanted: PickupTest,
  routeDistance: RouteDistance,
  priority: (pickup: Pickup) => number = () => 0,
): Pickup | undefined {
  const radius = run.wave === lastWave ? hintConfig.lastWaveRadius : hintConfig.radius;
  let best: Pickup | undefined;
  let least = Infinity;
  for (const pickup of run.pickups) {
    if (!isFiniteAtMost(planarDistance(run.player, pickup), radius) || !wanted(pickup)) continue;
    const distance = routeDistance(pickup);
    const score = distance - hintConfig.detourPerPriority * priority(pickup);
    if (!isFiniteAtMost(distance, radius) || score >= least) continue;
    least = score;
    best = pickup;
  }
  return best;
}

function supplyCard(target: Pickup, distance: number, title: string, detail: string): ObjectiveCard {
  // A medkit too: the marker "kit" is a rescue's, and would be shown as required.
  return { marker: "ammo", step: "fetch", title, detail, target, distance: Math.round(distance), progress: null };
}

export function medicalObjective(
  run: RunState,
  reachable = anywhere,
  routeDistance = straightFromHero(run),
): ObjectiveCard | undefined {
  if (run.phase !== "playing" || run.player.hp <= 0 || !isLowOnHealth(run)) return;
  const medkit = bestSupply(run, (pickup) => pickup.kind === "health" && reachable(pickup), routeDistance);
  const detail = "Walk over the marked medical kit. Clear the route if infected are near.";
  return medkit && supplyCard(medkit, routeDistance(medkit), "Field dressing / supplies marked", detail);
}

export function ammoSupplyTarget(
  run: RunState,
  reachable = anywhere,
  routeDistance = straightFromHero(run),
): Pickup | undefined {
  const short = isShortOfHeavyAmmo(run);
  const kinds = short && !isOutOfAmmo(run) ? neededHeavyKinds(run) : ammoWeapons;
  const isOfUse = ({ kind }: Pickup) =>
    kind === "transitioner" ? run.player.cells === 0 : isKindAmong(kind, kinds) && hasRoomFor(run, kind);
  const priority = ({ kind }: Pickup) => {
    if (kind === "transitioner") return 2;
    return short && isKindAmong(kind, bossAmmoKinds) ? 1 : 0;
  };
  return bestSupply(run, (pickup) => isOfUse(pickup) && reachable(pickup), routeDistance, priority);
}

function ammoDetail({ kind, ammoSupply, supplyAmmo }: Pickup): string {
  const recover = (what: string) => `Recover ${what}. Walk over the marked supply.`;
  if (ammoSupply) return recover(`${mgCrateConfig.rounds} machine-gun rounds`);
  if (!supplyAmmo || !isWeaponKind(kind)) return "Walk over the marked weapon to refill or add it to your loadout.";
  if (kind === "transitioner") return recover(`${supplyAmmo} de-transitioner cell`);
  return recover(`${supplyAmmo} rounds of ${weaponTable[kind].name.toLowerCase()}`);
}

export function ammoObjective(
  run: RunState,
  reachable = anywhere,
  routeDistance = straightFromHero(run),
): ObjectiveCard | undefined {
  if (run.phase !== "playing" || run.player.hp <= 0) return;
  const cellWaits = run.player.cells === 0 && run.pickups.some((pickup) => pickup.kind === "transitioner");
  if (!cellWaits && !isOutOfAmmo(run) && !isShortOfHeavyAmmo(run)) return;
  const supply = ammoSupplyTarget(run, reachable, routeDistance);
  return supply && supplyCard(supply, routeDistance(supply), "Ammunition / supplies marked", ammoDetail(supply));
}
