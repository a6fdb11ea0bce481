import { bearingTo, type Point, planarDistance, pointAlong } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import type { Sight } from "../../core/street/sight";
import { isCommonKind, isHostile } from "../../core/tables";
import { type EscortPoint, escortPoints, threatensEscort } from "../../missions/kit/escort";
import { type Enemy, isFlankKind } from "../enemies/enemy";
import { isLiveWarden } from "../enemies/entourage";
import { threatsWithin } from "../weapons/loadout";
import {
  type CompanionAction,
  type CompanionAttack,
  type CompanionEvent,
  type CompanionRecord,
  type CompanionStrike,
  type CompanionView,
  clearCompanionReaction,
  companionConfig,
  companionPick,
  companionRandom,
  companionRange,
  hasLinkedShot,
  isInPlainView,
  linkedShotConfig,
} from "./companion";
import { isHealthBelow, isOnWatch, protectedPerson, spendFavourShot } from "./companion-favours";

export const jamConfig = {
  decoded: 2, // signal stage needed
  range: 9, // m
  warden: 22, // m from the hero
  minTargets: 2,
  maxTargets: 3,
  windup: 0.6, // s
  attacks: 2,
  power: 2, // s of battery
} as const;

export const attackWindups: Readonly<Record<CompanionAttack, number>> = {
  laser: 0.28,
  shock: 0.45,
  ram: 0.6,
  jam: jamConfig.windup,
};

/** `reach` is in metres: for the shock from himself, for the others from the point he aimed at. */
const strikeTable: Readonly<Record<CompanionStrike, { damage: number; reach: number; hits: number }>> = {
  laser: { damage: 65, reach: 1.3, hits: 1 },
  shock: { damage: 45, reach: 4.8, hits: companionConfig.maxHits },
  ram: { damage: 100, reach: 1.6, hits: 1 },
};

export const attackConfig = {
  restMin: 1.2, // s between attacks
  restMax: 2.6,
  restAfterBlock: 1, // s
  perDistrict: 0.25, // share of damage
  ramRun: 5.5, // m at most
  ramClearance: 1.5, // m from the hero
  desperate: 0.4, // share of health at which shocks come more often
} as const;

/** How far from the hero he fights, in metres. */
const heroReach = { choose: 10, hit: 11, protecting: 14, escorts: 12 } as const;

/** What makes a target worth more; a point equals a metre nearer to the hero. */
const worth = {
  shortlist: 8,
  special: 3,
  whim: 5,
  escorting: { within: 2.5, bonus: 12 },
  threatToEscort: 10,
  cover: { within: 5, bonus: 8 },
  protected: { within: 4, bonus: 18 },
} as const;

function nearestFirst(hero: Point, enemies: Enemy[]): Enemy[] {
  return enemies.sort((a, b) => planarDistance(hero, a) - planarDistance(hero, b) || a.id - b.id);
}

/** The infected who follow the Warden's flanking orders within his reach, nearest to the hero first. */
function jamTargets(run: RunState, companion: CompanionRecord, view: CompanionView): Enemy[] {
  const warden = run.zombies.find((enemy) => isLiveWarden(enemy) && enemy.id !== run.wardenRecovery?.commander);
  if (!warden || planarDistance(run.player, warden) > jamConfig.warden) return [];
  const flankers = threatsWithin(run, run.zombies, heroReach.hit).filter(
    (enemy) =>
      isFlankKind(enemy) &&
      enemy.order?.commander === warden.id &&
      enemy.order.time > 0 &&
      planarDistance(companion, enemy) <= jamConfig.range &&
      isInPlainView(view, companion, enemy),
  );
  return nearestFirst(run.player, flankers).slice(0, jamConfig.maxTargets);
}

/** The flanker to aim a jam at, when he may jam and it would be worth it. */
export function jamOpening(run: RunState, companion: CompanionRecord, view: CompanionView): Enemy | undefined {
  const { decoded, jamUsed, attacks, remaining } = companion;
  if (isOnWatch(companion) || decoded < jamConfig.decoded || jamUsed) return;
  if (attacks < jamConfig.attacks || remaining <= jamConfig.power + jamConfig.windup) return;
  const flankers = jamTargets(run, companion, view);
  return flankers.length >= jamConfig.minTargets ? flankers[0] : undefined;
}

/** Higher for an enemy who is nearer to the hero, or a danger to somebody in his care. */
function urgency(run: RunState, enemy: Enemy, escorts: readonly EscortPoint[], clear?: Sight): number {
  const distance = planarDistance(run.player, enemy);
  const person = protectedPerson(run);
  let bonus = 0;
  if (escorts.length > 0 && distance <= worth.escorting.within) bonus += worth.escorting.bonus;
  if (threatensEscort(enemy, escorts, clear)) bonus += worth.threatToEscort;
  if (run.companion?.favour?.kind === "cover" && distance <= worth.cover.within) bonus += worth.cover.bonus;
  if (person && planarDistance(person, enemy) <= worth.protected.within) bonus += worth.protected.bonus;
  return bonus - distance;
}

function candidatesFor(run: RunState, companion: Point, view: CompanionView, escorts: readonly EscortPoint[]): Enemy[] {
  return threatsWithin(run, run.zombies, protectedPerson(run) ? heroReach.protecting : heroReach.choose)
    .filter((enemy) => planarDistance(companion, enemy) <= companionConfig.range && view.visible(enemy))
    .sort((a, b) => urgency(run, b, escorts) - urgency(run, a, escorts))
    .slice(0, worth.shortlist)
    .filter((enemy) => view.clear(companion, enemy));
}

function attacksAgainst(run: RunState, companion: Point, target: Enemy, view: CompanionView): CompanionAttack[] {
  const distance = planarDistance(companion, target);
  const attacks: CompanionAttack[] = ["laser", "laser"];
  if (distance < strikeTable.shock.reach) {
    attacks.push("shock");
    if (isHealthBelow(run, attackConfig.desperate)) attacks.push("shock");
  }
  const clearOfHero = planarDistance(run.player, target) > attackConfig.ramClearance;
  if (distance < attackConfig.ramRun && clearOfHero && view.free(target)) attacks.push("ram");
  return attacks;
}

function windUp(companion: CompanionRecord, kind: CompanionAttack, target: Enemy, linked = false): void {
  const duration = linked ? linkedShotConfig.windup : attackWindups[kind];
  clearCompanionReaction(companion);
  companion.angle = bearingTo(companion, target);
  companion.action = {
    kind,
    time: duration,
    duration,
    target: target.id,
    x: target.x,
    z: target.z,
    fromX: companion.x,
    fromZ: companion.z,
    ...(linked && { linked }),
    ...(isOnWatch(companion) && { favourFree: true }),
  };
}

function linkedTarget(companion: CompanionRecord, candidates: readonly Enemy[]): Enemy | undefined {
  if (isOnWatch(companion) || !hasLinkedShot(companion) || companion.attacks < linkedShotConfig.cost) return;
  return candidates.find((enemy) => enemy.id === companion.focus?.target);
}

/** Picks a target and an attack, and begins the wind-up. `flanker` is the opening for a jam, if there is one. */
export function chooseAttack(
  run: RunState,
  companion: CompanionRecord,
  view: CompanionView,
  flanker: Enemy | undefined,
  events: CompanionEvent[],
): void {
  const escorts = escortPoints(run).filter(
    ({ point }) => planarDistance(run.player, point) <= heroReach.escorts && view.clear(run.player, point),
  );
  const candidates = candidatesFor(run, companion, view, escorts);
  if (candidates.length === 0) return;
  const scores = candidates.map((enemy) => {
    const special = isCommonKind(enemy.kind) ? 0 : worth.special;
    return urgency(run, enemy, escorts, view.clear) + special + worth.whim * companionRandom(companion);
  });

  const focus = linkedTarget(companion, candidates);
  if (focus) {
    windUp(companion, "laser", focus, true);
    companion.linkedUsed = true;
    companion.focus = undefined;
    events.push({ kind: "linked" });
    return;
  }
  const target = candidates[scores.indexOf(Math.max(...scores))];
  const attacks = attacksAgainst(run, companion, target, view);
  if (flanker) attacks.push("jam", "jam");
  const kind = companionPick(companion, attacks);
  if (kind === "jam") companion.jamUsed = true;
  windUp(companion, kind, kind === "jam" && flanker ? flanker : target);
}

function followTarget(run: RunState, companion: CompanionRecord, action: CompanionAction, view: CompanionView): void {
  const target = run.zombies.find((enemy) => enemy.id === action.target && isHostile(enemy));
  if (!target || planarDistance(companion, target) > companionConfig.range) return;
  if (!isInPlainView(view, companion, target)) return;
  action.x = target.x;
  action.z = target.z;
  companion.angle = bearingTo(companion, target);
}

/** False when something is in the ram's way. */
function dash(companion: CompanionRecord, action: CompanionAction, view: CompanionView): boolean {
  const start = { x: action.fromX, z: action.fromZ };
  const covered = planarDistance(start, action) * (1 - action.time / action.duration);
  const next = pointAlong(start, bearingTo(start, action), covered);
  if (!view.free(next) || !isInPlainView(view, companion, next)) return false;
  companion.x = next.x;
  companion.z = next.z;
  return true;
}

function landJam(run: RunState, companion: CompanionRecord, view: CompanionView, events: CompanionEvent[]): void {
  const flankers = jamTargets(run, companion, view);
  for (const enemy of flankers) enemy.order = undefined;
  if (flankers.length > 0)
    events.push({ kind: "jam", from: { x: companion.x, z: companion.z }, targets: flankers.map(({ id }) => id) });
  companion.attacks = Math.max(0, companion.attacks - jamConfig.attacks);
  companion.remaining = Math.max(0, companion.remaining - jamConfig.power);
}

function landStrike(
  run: RunState,
  companion: CompanionRecord,
  action: CompanionAction,
  attack: CompanionStrike,
  view: CompanionView,
  events: CompanionEvent[],
): void {
  const { damage, reach, hits } = strikeTable[attack];
  const from = attack === "ram" ? { x: action.fromX, z: action.fromZ } : { x: companion.x, z: companion.z };
  const to = { x: action.x, z: action.z };
  const isReached = (enemy: Enemy) =>
    attack === "shock"
      ? planarDistance(companion, enemy) <= reach
      : enemy.id === action.target && planarDistance(to, enemy) <= reach;
  if (view.clear(from, to)) {
    const struck = threatsWithin(run, run.zombies, protectedPerson(run) ? heroReach.protecting : heroReach.hit).filter(
      (enemy) => isReached(enemy) && isInPlainView(view, companion, enemy),
    );
    const targets = nearestFirst(run.player, struck)
      .slice(0, hits)
      .map(({ id }) => id);
    const scale = (1 + attackConfig.perDistrict * run.district) * (action.linked ? linkedShotConfig.bonus : 1);
    events.push({ kind: "hit", attack, from, to, targets, damage: damage * scale });
  }
  if (action.favourFree) spendFavourShot(companion);
  else companion.attacks = Math.max(0, companion.attacks - (action.linked ? linkedShotConfig.cost : 1));
}

/** Carries the wind-up on, and lands the attack at its end. A blocked ram is called off and costs nothing. */
export function advanceAttack(
  run: RunState,
  companion: CompanionRecord,
  action: CompanionAction,
  dt: number,
  view: CompanionView,
  events: CompanionEvent[],
): void {
  action.time = Math.max(0, action.time - dt);
  if (action.linked) followTarget(run, companion, action, view);
  if (action.kind === "ram" && !dash(companion, action, view)) {
    companion.action = undefined;
    companion.cooldown = attackConfig.restAfterBlock;
    return;
  }
  if (action.time > 0) return;
  if (action.kind === "jam") landJam(run, companion, view, events);
  else landStrike(run, companion, action, action.kind, view, events);
  companion.action = undefined;
  companion.cooldown = companionRange(companion, attackConfig.restMin, attackConfig.restMax);
}
