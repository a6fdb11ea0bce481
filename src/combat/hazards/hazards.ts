import type { WrackfenGame } from "../../core/game";
import { distanceAhead, distanceAside, type Point, planarDistance } from "../../core/geometry";
import { isFighting, type RunState, ruleStep } from "../../core/run-state";
import { haveOwnIds, isId, isIntegerIn, isNumberIn, isRecord, isSetOf } from "../../core/saves/fields";
import type { Sight } from "../../core/street/sight";
import { hostilesNear, luredIds } from "../enemies/crowds";
import { type Enemy, isFlankKind, isLurable, staggerEnemy } from "../enemies/enemy";
import { spillFuel } from "./ground-fire";
import { type HazardKind, type HazardSite, hazardKindOf, hazardKindsById, hazardTable } from "./hazard-sites";

export interface SceneryProp {
  id: number; // its site's
  hp: number;
  fuse: number; // seconds
  spent: boolean;
}

/** What has happened to the hazards in this run. */
export interface Scenery {
  props: SceneryProp[];
  alarm?: { id: number; remaining: number; targets: number[] };
}

const fuseToasts: Record<HazardKind, string> = {
  wreck: "WRECK FUEL IGNITED / KEEP CLEAR",
  power: "ELECTRICAL CABINET / DISCHARGE IMMINENT",
  alarm: "SHOP ALARM / INFECTED DISTRACTED",
};

const detonationsPerStep = 2;
const wallDepth = 0.18; // m beyond a shot's end, so that the wall doesn't hide what hangs on it
const alarmConfig = { seconds: 6, range: 14, maxTargets: 6, ring: 3, ringLife: 0.7, color: 0xe6bc71 } as const;
const cabinetConfig = {
  stagger: 0.6,
  beams: 5,
  beamWidth: 0.07,
  beamLife: 0.25,
  ringLife: 0.45,
  color: 0x89ddff,
} as const;
const wreckConfig = { playerDamage: 12, chainDamage: 180, spillX: [-2.2, 0, 2.2], spillZ: -1.5 } as const;

/** Drums and hazards hit harder from the second district on, as the horde grows tougher. */
export function districtBlastScale(run: RunState): number {
  return 1 + 0.2 * Math.min(2, run.district);
}

function propOf(run: RunState, id: number): SceneryProp | undefined {
  return run.scenery?.props.find((prop) => prop.id === id);
}

export function isUnspent(run: RunState, { id }: HazardSite): boolean {
  return propOf(run, id)?.spent === false;
}

export function ensureScenery(run: RunState, sites: readonly HazardSite[]): Scenery {
  run.scenery ??= { props: sites.map(({ id, hp }) => ({ id, hp, fuse: 0, spent: false })) };
  return run.scenery;
}

/** True when the hazard's fuse starts. */
export function damageHazard(run: RunState, id: number, amount: number): boolean {
  if (run.phase !== "playing" || run.divinePending || !Number.isFinite(amount) || amount <= 0) return false;
  const prop = propOf(run, id);
  if (!prop || prop.hp <= 0) return false;
  prop.hp = Math.max(0, prop.hp - amount);
  if (prop.hp > 0) return false;
  prop.fuse = hazardTable[hazardKindOf(id)].fuse;
  return true;
}

/** Burns the fuses down and answers the sites that detonate; any beyond two wait for the next step. */
export function updateSceneryHazards(
  run: RunState,
  sites: readonly HazardSite[],
  dt: number,
  sight: Sight,
): HazardSite[] {
  const detonating: HazardSite[] = [];
  const { scenery } = run;
  const elapsed = ruleStep(dt);
  if (!scenery || !isFighting(run) || elapsed === 0) return detonating;
  if (scenery.alarm) {
    scenery.alarm.remaining -= elapsed;
    if (scenery.alarm.remaining <= 0) scenery.alarm = undefined;
  }
  for (const prop of scenery.props) {
    if (prop.spent || prop.hp > 0) continue;
    prop.fuse = Math.max(0, prop.fuse - elapsed);
    const site = sites.at(prop.id);
    if (!site || prop.fuse > 0 || detonating.length >= detonationsPerStep) continue;
    prop.spent = true;
    detonating.push(site);
    if (site.kind !== "alarm") continue;
    const targets = luredIds(site, run.zombies, run.player, alarmConfig, sight);
    scenery.alarm = { id: site.id, remaining: alarmConfig.seconds, targets };
  }
  return detonating;
}

/** The nearest unspent hazard on a shot line. */
export function hazardOnRay(
  run: RunState,
  sites: readonly HazardSite[],
  origin: Point,
  angle: number,
  length: number,
  width: number,
): { hazard: HazardSite; along: number } | undefined {
  let hazard: HazardSite | undefined;
  let nearest = length + wallDepth;
  for (const site of sites) {
    const along = distanceAhead(origin, angle, site);
    if (along < 0 || along > nearest) continue;
    if (distanceAside(origin, angle, site) > hazardTable[site.kind].hitRadius + width) continue;
    if (!isUnspent(run, site)) continue;
    hazard = site;
    nearest = along;
  }
  return hazard && { hazard, along: Math.min(nearest, length) };
}

/** The sounding alarm that this enemy walks to. */
export function alarmTarget(run: RunState, enemy: Enemy, sites: readonly HazardSite[]): HazardSite | undefined {
  const alarm = run.scenery?.alarm;
  return alarm?.targets.includes(enemy.id) && isLurable(enemy, run.player) ? sites.at(alarm.id) : undefined;
}

function isValidProp(value: unknown): value is SceneryProp {
  if (!isRecord(value) || !isIntegerIn(value.id, 0, hazardKindsById.length - 1)) return false;
  const { hp, fuse } = hazardTable[hazardKindOf(Number(value.id))];
  return (
    typeof value.spent === "boolean" &&
    isNumberIn(value.hp, 0, value.spent ? 0 : hp) &&
    isNumberIn(value.fuse, 0, value.spent || value.hp !== 0 ? 0 : fuse)
  );
}

function isValidAlarm(value: unknown, props: readonly SceneryProp[]): boolean {
  return (
    isRecord(value) &&
    props.some((prop) => prop.id === value.id && prop.spent && hazardKindOf(prop.id) === "alarm") &&
    isNumberIn(value.remaining, 0, alarmConfig.seconds) &&
    isSetOf(value.targets, alarmConfig.maxTargets, isId)
  );
}

export function isValidScenery(value: unknown): value is Scenery {
  if (!isRecord(value) || !Array.isArray(value.props) || !value.props.every(isValidProp)) return false;
  const { props, alarm } = value;
  return haveOwnIds(props) && (alarm === undefined || isValidAlarm(alarm, props));
}

export function damageStreetHazard(this: WrackfenGame, site: HazardSite, damage: number): void {
  if (!damageHazard(this.state, site.id, damage)) return;
  this.ui.toast(fuseToasts[site.kind]);
  this.audio.notify();
  this.requestCheckpoint();
}

export function blastStreetHazards(this: WrackfenGame, at: Point, radius: number, damage: number): void {
  if (this.practice) return;
  for (const site of this.hazardSites) {
    const inReach = planarDistance(at, site) < radius;
    if (inReach && this.fuelSight(at, site)) this.damageStreetHazard(site, damage);
  }
}

/** Damages every hostile that the site reaches, and answers them. */
function strikeAround(game: WrackfenGame, site: HazardSite, sight: Sight): Enemy[] {
  const run = game.state;
  const damage = hazardTable[site.kind].damage * districtBlastScale(run);
  const victims = hostilesNear(site, run.zombies, site.radius, sight);
  for (const enemy of victims) game.damageEnemy(enemy, damage, { knockback: true, silent: true, from: site });
  return victims;
}

function explodeWreck(game: WrackfenGame, site: HazardSite, sight: Sight): void {
  const run = game.state;
  strikeAround(game, site, sight);
  const spill = wreckConfig.spillX.map((offset) => ({ x: site.x + offset, z: site.z + wreckConfig.spillZ }));
  game.graphics.fuelExplosion(site.x, site.z, spillFuel(run, site, spill, sight));
  game.audio.fuelExplosion();
  game.impactVibration("blast", site, site.radius);
  if (planarDistance(site, run.player) < site.radius && sight(site, run.player)) {
    game.hurt(wreckConfig.playerDamage, "wreck", site);
  }
  game.blastStreetHazards(site, site.radius, wreckConfig.chainDamage);
}

function dischargeCabinet(game: WrackfenGame, site: HazardSite, sight: Sight): void {
  const { stagger, beams, beamWidth, beamLife, ringLife, color } = cabinetConfig;
  strikeAround(game, site, sight).forEach((enemy, place) => {
    if (enemy.hp > 0 && isFlankKind(enemy)) staggerEnemy(enemy, stagger);
    if (place < beams) game.graphics.beam(site.x, site.z, enemy.x, enemy.z, color, beamWidth, beamLife);
  });
  game.graphics.ring(site.x, site.z, site.radius, color, ringLife);
  game.audio.tone(110, 0.3, 0.12, "sawtooth");
}

function soundAlarm(game: WrackfenGame, site: HazardSite): void {
  game.audio.stockroomAlarm();
  game.graphics.ring(site.x, site.z, alarmConfig.ring, alarmConfig.color, alarmConfig.ringLife);
}

const detonations: Record<HazardKind, (game: WrackfenGame, site: HazardSite, sight: Sight) => void> = {
  wreck: explodeWreck,
  power: dischargeCabinet,
  alarm: soundAlarm,
};

export function updateStreetHazards(this: WrackfenGame, dt: number): void {
  if (this.practice || this.divineControlsLocked) return;
  const sight: Sight = (from, to) => this.fuelSight(from, to);
  for (const site of updateSceneryHazards(this.state, this.hazardSites, dt, sight)) {
    detonations[site.kind](this, site, sight);
    this.requestCheckpoint();
  }
}
