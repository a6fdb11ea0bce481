import type { Enemy } from "../combat/enemies/enemy";
import { planarDistance } from "../core/geometry";
import type { RunState } from "../core/run-state";
import { districts, type EnemyKind, isPonyCar, type VehicleKind, type WeaponKind } from "../core/tables";
import { clearedThreats, coveredThreats, haveBrothersSetOut } from "../interior/crossing";
import type { InteriorState } from "../interior/record";
import { escortPoints, isAtExit, rescuedPeople } from "../missions/kit/escort";
import { type RadioLineId, warningEnemyKinds } from "./catalogue";

const relevanceConfig = {
  warningReach: 28, // m
  hurt: 0.5, // share of full health
} as const;

/** Nobody jokes while Wobbin has his maker back, and these last words outlast the run. */
const epilogueLines: readonly RadioLineId[] = ["cure-confirmed", "warden-safe", "wobbin-stack", "wobbin-rovan-thanks"];

/** The only lines heard inside a building, and never heard outside. */
const labTests: Partial<Record<RadioLineId, (lab: InteriorState) => boolean>> = {
  "brother-lab-enter": (lab) => !lab.secured,
  "brother-lab-power": (lab) => lab.powered === true,
  "brother-lab-roof": (lab) => haveBrothersSetOut(lab) && !lab.secured,
  "brother-lab-clear": (lab) => haveBrothersSetOut(lab) && clearedThreats(lab) >= coveredThreats,
};

const riding = (kind: VehicleKind) => (run: RunState) => run.player.vehicle?.kind === kind;
const holding = (weapon: WeaponKind) => (run: RunState) => run.player.weapon === weapon;
const alive = (wanted: EnemyKind) => (run: RunState) => run.zombies.some(({ kind, hp }) => kind === wanted && hp > 0);

const streetTests: Partial<Record<RadioLineId, (run: RunState) => boolean>> = {
  "brother-marrek-found": (run) => run.district === districts.riverside && run.rescue?.phase !== "complete",
  "brother-marrek-workshop": (run) => run.district === districts.riverside && run.rescue?.phase === "escort",
  "brother-marrek-engine": riding("motorcycle"),
  "brother-marrek-return": ({ driver }) => driver?.phase === "driving",
  "brother-family-wait": (run) => run.family?.members.some((member) => member.phase === "waiting") ?? false,
  "brother-family-work": (run) => run.family?.phase === "escort",
  "blessed-ride": riding("motorcycle"),
  "exo-entry": riding("mech"),
  "caddy-entry": riding("caddy"),
  "r8-entry": riding("r8"),
  "vette-entry": riding("corvette"),
  "car-entry": riding("car"),
  "mustang-entry": (run) => isPonyCar(run.player.vehicle?.kind),
  "five-speed": holding("transitioner"),
  "vobb-blade": holding("saber"),
  "boss-cycler": alive("boss"),
  "oskid-warning": alive("oskid"),
  "shelf-kick": alive("oskid"),
  "wobbin-cover": isCompanionHere,
  "wobbin-rovan-ask-cover": isCompanionHere,
  "wobbin-rovan-ask-marrek": (run) => isCompanionHere(run) && run.rescue?.phase === "escort",
  "wobbin-rovan-ask-supplies": isCompanionHere,
  "wobbin-rovan-backup": isCompanionHere,
  "low-health": (run) => run.player.hp < relevanceConfig.hurt * run.upgrades.maxHp,
  "armor-low": (run) => run.player.vehicle !== null,
  "survivor-found": (run) => run.rescue?.phase === "waiting",
  "survivor-following": (run) => rescuedPeople(run).some((one) => one.phase === "escort" && !isAtExit(one, one)),
  "survivor-wait": isEscorting,
  "survivor-cover": isEscorting,
  "family-together": ({ family }) => family?.phase === "escort",
  "relay-available": (run) => run.relay?.phase === "available",
  "relay-started": (run) => run.relay?.phase === "linking",
  "relay-complete": (run) => run.relay?.phase === "complete",
};

export function isCompanionHere({ companion }: RunState): boolean {
  return companion !== undefined && companion.phase !== "away";
}

function isEscorting(run: RunState): boolean {
  return escortPoints(run).length > 0;
}

/** Alive, and near enough to be spoken of. */
export function isWithinWarningReach(enemy: Enemy, run: RunState): boolean {
  return enemy.hp > 0 && planarDistance(enemy, run.player) <= relevanceConfig.warningReach;
}

/** Whether a line still fits the situation; asked again before it sounds, and before Rovan's reply in it. */
export function voiceLineRelevant(id: RadioLineId, run: RunState, hasBegun = false): boolean {
  if (run.player.hp <= 0) return false;
  const { phase, wardenFinale: finale } = run;
  const isReunion = Boolean(finale?.reunion) && !hasBegun;
  const isEpilogue = finale?.phase === "complete" && (phase === "victory" || isReunion);
  if (isEpilogue ? !epilogueLines.includes(id) : phase !== "playing") return false;

  const labTest = labTests[id];
  if (run.breach?.phase === "inside") {
    const lab = run.breach.interior;
    return lab?.personal === true && !lab.failed && (labTest?.(lab) ?? false);
  }
  if (labTest) return false;

  if (id === "boss-warning" && !run.bossSpawned) return true; // offered with his mark, which may move or go meanwhile
  const warnedOf = warningEnemyKinds[id];
  if (warnedOf) return run.zombies.some((enemy) => enemy.kind === warnedOf && isWithinWarningReach(enemy, run));
  return streetTests[id]?.(run) ?? true;
}
