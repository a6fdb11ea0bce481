import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import type { HomeRole } from "../../core/progress/home-contacts";
import { isFighting, type RunState, timerRounding } from "../../core/run-state";
import { aboveZero, isId, isIntegerIn, isNumberIn, isRecord } from "../../core/saves/fields";
import type { GraphicsService, SpacePoint } from "../../core/services/graphics";
import type { Roof } from "../../core/street/district-layout";
import { isHeavy, isHostile } from "../../core/tables";
import type { Enemy } from "../enemies/enemy";
import type { AllyCard } from "./allies";
import { isSupportDue, type SupportEvent, strikeCrowd, supportDamage, supportStep, supportWave } from "./ally-support";

/** The stockroom's owner, who covers the hero from a roof. */
export interface Lookout {
  rounds: number;
  roof: number | null; // index in the district's roofs
  target: number | null; // enemy id
  aim: number; // seconds left
  cooldown: number; // seconds
}

type LookoutView = Pick<GraphicsService, "roofs" | "lookoutVisible" | "lookoutClear">;
type LookoutEvent = SupportEvent<"arrived" | "marked" | "shot">;

export const lookoutConfig = {
  rounds: 10,
  aim: 1.1, // s
  interval: 2.4, // s
  scan: 0.4, // s
  reach: 22, // m from the perch
  near: 16, // m from the hero
  damage: 260,
  perDistrict: 80,
  lastRoof: 11, // index
} as const;

/** In metres: where he kneels on a roof, and the heights that must be on screen. */
const perchConfig = { inset: 0.75, overPerch: 0.12, overRoof: 0.22, muzzle: 1.38, overMuzzle: 1, chest: 1 } as const;

/** A point equals a metre nearer to the hero. Only the best few are asked whether he can see them. */
const threatScore = { heavy: 100, windup: 30, shortlist: 6 } as const;

export function lookoutPerch({ x, y, z, w, d, perch }: Roof): SpacePoint {
  const { inset, overPerch, overRoof } = perchConfig;
  if (perch) return { x: perch.x, y: perch.y + overPerch, z: perch.z };
  return { x: x - Math.sign(x) * (w / 2 - inset), y: y + overRoof, z: z - Math.sign(z) * (d / 2 - inset) };
}

export function lookoutMuzzle(roof: Roof): SpacePoint {
  const perch = lookoutPerch(roof);
  return { ...perch, y: perch.y + perchConfig.muzzle };
}

export function createLookout(contacts: readonly HomeRole[] = []): Lookout | undefined {
  if (!contacts.includes("shopkeeper")) return;
  return { rounds: lookoutConfig.rounds, roof: null, target: null, aim: 0, cooldown: lookoutConfig.scan };
}

/** True when the stockroom rescue has just earned him. */
export function enableLookout(run: RunState): boolean {
  if (run.lookout || !isFighting(run) || run.shopRescue?.phase !== "complete") return false;
  run.lookout = createLookout(["shopkeeper"]);
  return true;
}

function lookoutScore(enemy: Enemy, hero: Point): number {
  const danger = isHeavy(enemy.kind) || enemy.kind === "howler" ? threatScore.heavy : 0;
  return danger + (enemy.intent?.phase === "windup" ? threatScore.windup : 0) - planarDistance(enemy, hero);
}

function lookoutInReach(enemy: Enemy, hero: Point, muzzle: Point): boolean {
  const { near, reach } = lookoutConfig;
  return isHostile(enemy) && planarDistance(enemy, hero) <= near && planarDistance(enemy, muzzle) <= reach;
}

function isEnemyShown({ x, z }: Enemy, view: LookoutView): boolean {
  return view.lookoutVisible({ x, y: perchConfig.chest, z });
}

function isPerchShown(roof: Roof, view: LookoutView): boolean {
  const { x, y, z } = lookoutMuzzle(roof);
  return view.lookoutVisible({ x, y: y + perchConfig.overMuzzle, z });
}

function coversHero(roof: Roof, hero: Point, view: LookoutView): boolean {
  return planarDistance(lookoutMuzzle(roof), hero) <= lookoutConfig.reach && isPerchShown(roof, view);
}

/** The most dangerous infected near the hero that he can hit from that roof. */
function lookoutTarget({ zombies, player }: RunState, roof: Roof, view: LookoutView): Enemy | undefined {
  const muzzle = lookoutMuzzle(roof);
  return zombies
    .filter((enemy) => lookoutInReach(enemy, player, muzzle))
    .sort((a, b) => lookoutScore(b, player) - lookoutScore(a, player))
    .slice(0, threatScore.shortlist)
    .find((enemy) => isEnemyShown(enemy, view) && view.lookoutClear(muzzle, enemy));
}

function lowerRifle(lookout: Lookout, cooldown: number): void {
  lookout.target = null;
  lookout.aim = 0;
  lookout.cooldown = cooldown;
}

/** The roof that he keeps. He leaves one only unseen, and far behind the hero. */
function heldRoof({ roof: index }: Lookout, hero: Point, view: LookoutView): Roof | undefined {
  const roof = index === null ? undefined : view.roofs.at(index);
  return roof && (planarDistance(roof, hero) <= lookoutConfig.reach || isPerchShown(roof, view)) ? roof : undefined;
}

function climb(run: RunState, lookout: Lookout, view: LookoutView): LookoutEvent | undefined {
  const away = (roof: Roof) => planarDistance(lookoutMuzzle(roof), run.player);
  const [nearest] = view.roofs.filter((roof) => coversHero(roof, run.player, view)).sort((a, b) => away(a) - away(b));
  lookout.roof = null;
  lowerRifle(lookout, lookoutConfig.scan);
  if (!nearest || !lookoutTarget(run, nearest, view)) return;
  lookout.roof = view.roofs.indexOf(nearest);
  return { kind: "arrived", targets: [] };
}

function mark(run: RunState, lookout: Lookout, roof: Roof, view: LookoutView): LookoutEvent | undefined {
  const enemy = coversHero(roof, run.player, view) ? lookoutTarget(run, roof, view) : undefined;
  if (!enemy) {
    lookout.cooldown = lookoutConfig.scan;
    return;
  }
  lookout.target = enemy.id;
  lookout.aim = lookoutConfig.aim;
  return { kind: "marked", targets: [enemy] };
}

/** A blocked shot costs its time but no round. */
function takeAim(
  run: RunState,
  lookout: Lookout,
  roof: Roof,
  elapsed: number,
  view: LookoutView,
): LookoutEvent | undefined {
  const muzzle = lookoutMuzzle(roof);
  const enemy = run.zombies.find(({ id }) => id === lookout.target);
  if (
    !enemy ||
    !coversHero(roof, run.player, view) ||
    !lookoutInReach(enemy, run.player, muzzle) ||
    !isEnemyShown(enemy, view)
  ) {
    lowerRifle(lookout, lookoutConfig.scan);
    return;
  }
  lookout.aim -= elapsed;
  if (lookout.aim > timerRounding) return;
  lowerRifle(lookout, lookoutConfig.interval);
  if (!view.lookoutClear(muzzle, enemy)) return;
  lookout.rounds--;
  return { kind: "shot", targets: [enemy] };
}

function advanceLookout(run: RunState, dt: number, view: LookoutView): LookoutEvent | undefined {
  const { lookout } = run;
  const elapsed = supportStep(run, dt);
  if (!lookout || lookout.rounds === 0 || elapsed === 0) return;
  if (!isSupportDue(run)) {
    lowerRifle(lookout, lookout.cooldown);
    return;
  }
  lookout.cooldown = Math.max(0, lookout.cooldown - elapsed);
  if (lookout.cooldown > 0) return;
  const roof = heldRoof(lookout, run.player, view);
  if (!roof) return climb(run, lookout, view);
  return lookout.target === null ? mark(run, lookout, roof, view) : takeAim(run, lookout, roof, elapsed, view);
}

export function isValidLookout(value: unknown): value is Lookout {
  if (!isRecord(value)) return false;
  const { rounds, roof, target, aim, cooldown } = value;
  if (!isIntegerIn(rounds, 0, lookoutConfig.rounds) || !isNumberIn(cooldown, 0, lookoutConfig.interval)) return false;
  if (roof === null) return target === null && aim === 0 && rounds !== 0;
  if (!isIntegerIn(roof, 0, lookoutConfig.lastRoof)) return false;
  if (target === null) return aim === 0;
  return isId(target) && rounds !== 0 && cooldown === 0 && isNumberIn(aim, aboveZero, lookoutConfig.aim);
}

function lookoutDetail({ rounds, roof }: Lookout): string {
  if (rounds === 0) return "Covering ammunition spent this mission.";
  const place =
    roof === null
      ? `Moving to a clear rooftop from wave ${supportWave}.`
      : "Holding the marked rooftop; can relocate off-screen, without refilling.";
  return `${rounds} / ${lookoutConfig.rounds} covering shots. ${place}`;
}

export function lookoutCards(lookout: Lookout | undefined): AllyCard[] {
  return lookout ? [{ name: "Rooftop lookout", detail: lookoutDetail(lookout) }] : [];
}

export function updateLookout(this: WrackfenGame, dt: number): void {
  const run = this.state;
  const { lookout } = run;
  if (!lookout || this.practice || this.divineMoment) return;
  const event = advanceLookout(run, dt, this.graphics);
  if (!event || event.kind === "marked" || lookout.roof === null) return;
  this.requestCheckpoint();
  if (event.kind === "arrived") {
    this.ui.toast(`RESCUE NETWORK / ROOFTOP COVER / ${lookoutConfig.rounds} SHOTS`, 1, "companion");
    this.audio.notify();
    return;
  }
  const [enemy] = event.targets;
  this.graphics.lookoutShot(run, enemy);
  this.audio.shot(true);
  strikeCrowd(
    this,
    event.targets,
    supportDamage(run, lookoutConfig),
    false,
    lookoutMuzzle(this.graphics.roofs[lookout.roof]),
  );
  if (lookout.rounds === 0) this.ui.toast("ROOFTOP COVER / AMMUNITION SPENT", 0, "companion");
}
