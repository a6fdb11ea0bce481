import { enableLookout } from "../../combat/allies/lookout";
import type { CompanionView } from "../../combat/companion/companion";
import { hostilesNear } from "../../combat/enemies/crowds";
import type { Enemy } from "../../combat/enemies/enemy";
import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import { amend, isFighting, type RunState, ruleStep } from "../../core/run-state";
import { fieldOf, isId, isNumberIn, isOneOf, isPointWithin, isRecord, isSetOf } from "../../core/saves/fields";
import { type AccessGrid, isWalkableCell } from "../../core/street/access-grid";
import type { Obstacle } from "../../core/street/district-layout";
import type { Sight } from "../../core/street/sight";
import { districts, isCommonKind, isHostile } from "../../core/tables";
import { isFreeForWork, sendToPanel, spendAssist } from "../companion/companion-work";
import { operationPoints } from "../field/operation";
import { isMissionOpen, type ObjectiveCard, type ObjectiveStep } from "../framework";
import { advanceEscort, createFollower, type EscortRecord, rescueConfig } from "../kit/escort";
import { isSpacedFrom, researchPoints } from "../kit/sites";
import { isValidFollower } from "../kit/valid-rescue";
import {
  addProgress,
  areMissionsRunning,
  awaitsBuilding,
  canFollowCards,
  cardTo,
  escortSight,
  isScanDue,
  isThreatened,
} from "../kit/work";
import { earnedPrizeLabel, grantQuestPrize, prizeLabel } from "../prizes";

export type ShopEntry = "quiet" | "force";

/** Emrick, locked in a stockroom that opens slowly and quietly or fast and loudly. */
export interface ShopRescueMission {
  door: Point;
  patient: EscortRecord;
  phase: "sealed" | "escort" | "complete";
  choice: ShopEntry | null;
  progress: number; // seconds of work on the lock
  wobbinWork: number; // seconds of help spent
  alarm: number; // seconds left
  alertIds: number[]; // the enemies that the alarm drew
}

export const shopRescueConfig = {
  quiet: 7,
  force: 2,
  radius: 0.9,
  threat: 3.2,
  alarm: 8,
  hear: 22,
  limit: 6,
  score: 750,
  assist: 2,
} as const;

/** The middles of the large buildings that may hold the stockroom, in the order tried. */
const stockrooms: readonly Point[] = [
  { x: -38, z: -22 },
  { x: 38, z: -22 },
  { x: -23, z: -22 },
  { x: 23, z: -22 },
];

const shopPlan = {
  width: 10, // m that the building is wider than
  doorstep: 0.4, // m
  patient: 1.1, // m in front of the door
  limit: 40,
  ring: 0.6,
  gap: 4, // m from other missions' points
  exitGap: 10,
  sight: 0.3,
  oldDoor: -30, // doors beyond it are on the far side of their building
} as const;

/** Metres from Wobbin's place beside the quiet ring, and from the ring itself, for his help. */
const circuitConfig = { aside: 0.8, range: 8, reach: 1.6 } as const;

const shopScanPeriod = 4; // s
const alarmEarshot = 18; // m
const lagging = 8; // m behind the hero
const breakOff = 3.5; // m from the hero at which he matters more than the noise
const placeSlack = 0.001; // m

export function isShopRescueOpen(shop: ShopRescueMission | undefined): shop is ShopRescueMission {
  return isMissionOpen(shop);
}

export function shopEntryPoints({ door }: ShopRescueMission): Record<ShopEntry, Point> {
  return { quiet: { x: door.x - 1.9, z: door.z + 2.6 }, force: { x: door.x + 1.9, z: door.z + 2.6 } };
}

export function shopUnlocked({ district, wave, rescue, family }: RunState): boolean {
  return district === districts.riverside && wave >= 2 && rescue?.phase === "complete" && !isMissionOpen(family);
}

function patientSpot(door: Point): Point {
  return { x: door.x, z: door.z + shopPlan.patient };
}

export function createShopRescue(door: Point, exit: Point): ShopRescueMission {
  const { x, z } = patientSpot(door);
  return {
    door: { x: door.x, z: door.z },
    patient: createFollower(x, z, exit),
    phase: "sealed",
    choice: null,
    progress: 0,
    wobbinWork: 0,
    alarm: 0,
    alertIds: [],
  };
}

export function planShopRescue(
  run: RunState,
  obstacles: readonly Obstacle[],
  access: AccessGrid,
): ShopRescueMission | null {
  const { player, rescue, relay, shopRescue } = run;
  if (!rescue || shopRescue || !shopUnlocked(run)) return null;
  const { exit } = rescue;
  const { width, doorstep, limit, ring, gap, exitGap, sight } = shopPlan;
  const avoid = operationPoints(run);
  const others = [...(isMissionOpen(relay) ? [relay] : []), ...researchPoints(run)];
  const isOpen = (spot: Point) =>
    isPointWithin(spot, limit) &&
    isSpacedFrom(avoid, spot) &&
    isSpacedFrom(others, spot, gap) &&
    isWalkableCell(obstacles, spot.x, spot.z, ring) &&
    access.contains(spot.x, spot.z) &&
    access.route(player, spot) !== null;
  for (const { x, z } of stockrooms) {
    const building = obstacles.find((box) => box.x === x && box.z === z && box.w > width);
    if (!building) continue;
    const shop = createShopRescue({ x, z: z + building.d / 2 + doorstep }, exit);
    const { patient } = shop;
    const spots = [patient, ...Object.values(shopEntryPoints(shop))];
    if (!spots.every((spot) => isOpen(spot) && access.clearRoute(spot, patient, sight))) continue;
    if (planarDistance(patient, exit) >= exitGap && access.route(patient, exit)) return shop;
  }
  return null;
}

/** Moves a stored, sealed stockroom off the far side of its building. */
export function relocateShopRescue(run: RunState, obstacles: readonly Obstacle[], access: AccessGrid): boolean {
  const { shopRescue: stored, district } = run;
  if (district !== districts.riverside || stored?.phase !== "sealed" || stored.door.z >= shopPlan.oldDoor) return false;
  const moved = planShopRescue({ ...run, shopRescue: undefined }, obstacles, access);
  if (!moved) return false;
  const { choice, progress, wobbinWork } = stored;
  run.shopRescue = { ...moved, choice, progress, wobbinWork };
  return true;
}

/** The ring that the hero stands in. */
export function shopRingAt({ shopRescue, player }: RunState, clear: Sight): ShopEntry | null {
  if (shopRescue?.phase !== "sealed" || player.vehicle) return null;
  const rings = shopEntryPoints(shopRescue);
  const isIn = (ring: Point) => planarDistance(player, ring) <= shopRescueConfig.radius && clear(player, ring);
  return isIn(rings.quiet) ? "quiet" : isIn(rings.force) ? "force" : null;
}

export function isShopThreatened(run: RunState, clear: Sight): boolean {
  return isThreatened(run, run.player, shopRescueConfig.threat, clear);
}

function isCircuitOpen(run: RunState, clear: Sight): boolean {
  const { shopRescue, companion } = run;
  if (!shopRescue || !companion || shopRescue.wobbinWork >= shopRescueConfig.assist) return false;
  return isFreeForWork(companion) && shopRingAt(run, clear) === "quiet" && !isShopThreatened(run, clear);
}

export function canCompanionAssistShop(run: RunState, clear: Sight): boolean {
  const { shopRescue, companion } = run;
  if (!shopRescue || !companion?.repairing || !isCircuitOpen(run, clear)) return false;
  const { quiet } = shopEntryPoints(shopRescue);
  return planarDistance(companion, quiet) <= circuitConfig.reach && clear(companion, quiet);
}

/** True while this job holds Wobbin for the step. */
export function moveCompanionToShopCircuit(run: RunState, dt: number, access: CompanionView): boolean {
  const { shopRescue, companion } = run;
  const step = ruleStep(dt);
  if (!shopRescue || !companion || step === 0 || !isFighting(run) || !isCircuitOpen(run, access.clear)) return false;
  const { quiet } = shopEntryPoints(shopRescue);
  const stand = { x: quiet.x - circuitConfig.aside, z: quiet.z };
  if (planarDistance(companion, stand) > circuitConfig.range) return false;
  if (!access.free(stand) || !access.visible(stand) || !access.clear(companion, stand)) return false;
  sendToPanel(companion, stand, quiet, step);
  return true;
}

function isDrawnByNoise(enemy: Enemy): boolean {
  return isCommonKind(enemy.kind) && !enemy.order;
}

function alertedIds({ zombies }: RunState, patient: Point, clear: Sight): number[] {
  const { hear, limit } = shopRescueConfig;
  return hostilesNear(patient, zombies, hear, clear)
    .filter(isDrawnByNoise)
    .sort((a, b) => planarDistance(patient, a) - planarDistance(patient, b) || a.id - b.id)
    .slice(0, limit)
    .map(({ id }) => id);
}

function workOnLock(
  run: RunState,
  shop: ShopRescueMission,
  step: number,
  clear: Sight,
): "working" | "opened" | undefined {
  const ring = shopRingAt(run, clear);
  if (!ring || isShopThreatened(run, clear)) return;
  const changed = shop.choice !== ring;
  if (changed) amend(shop, { choice: ring, progress: 0 });
  const { companion } = run;
  const helped = ring === "quiet" && companion && canCompanionAssistShop(run, clear);
  const bonus = helped ? spendAssist(shop, companion, step, shopRescueConfig.assist) : 0;
  if (!addProgress(shop, step + bonus, shopRescueConfig[ring])) return changed ? "working" : undefined;
  shop.phase = "escort";
  shop.patient.phase = "escort";
  if (ring === "force") {
    shop.alarm = shopRescueConfig.alarm;
    shop.alertIds = alertedIds(run, shop.patient, clear);
  }
  return "opened";
}

export function advanceShopRescue(run: RunState, dt: number, clear: Sight): "working" | "opened" | "saved" | undefined {
  const { shopRescue: shop } = run;
  const step = ruleStep(dt);
  if (!shop || !isFighting(run) || step === 0) return;
  shop.alarm = Math.max(0, shop.alarm - step);
  if (shop.alarm === 0) shop.alertIds = [];
  if (shop.phase === "sealed") return workOnLock(run, shop, step, clear);
  if (shop.phase === "complete") return;
  const { patient } = shop;
  if (advanceEscort(run, step, clear, { patient, score: shopRescueConfig.score, health: 0 }) !== "saved") return;
  shop.phase = "complete";
  grantQuestPrize(run, "shop");
  return "saved";
}

/** Where the alarm draws an enemy. */
export function shopAlarmTarget({ shopRescue, player }: RunState, enemy: Enemy): Point | null {
  if (!shopRescue || shopRescue.alarm <= 0 || !shopRescue.alertIds.includes(enemy.id)) return null;
  if (!isDrawnByNoise(enemy) || !isHostile(enemy) || enemy.intent) return null;
  return planarDistance(enemy, player) >= breakOff ? patientSpot(shopRescue.door) : null;
}

type CardRow = [step: ObjectiveStep, title: string, detail: string];

function lockRow(run: RunState, ring: ShopEntry | null, clear: Sight): CardRow {
  if (isShopThreatened(run, clear)) {
    return ["cover", "Clear the stockroom entrance", "Work pauses while infected are beside Rovan."];
  }
  if (ring === "quiet") {
    const detail = canCompanionAssistShop(run, clear)
      ? "Wobbin is helping. Cover the circuit."
      : "Stay in the mint ring. The amber ring is faster but sounds the alarm.";
    return ["hold", "Bypass the alarm / quiet", detail];
  }
  if (ring === "force") {
    return [
      "hold",
      "Force the lock / alarm risk",
      `Stay in amber for ${shopRescueConfig.force} seconds. Noise draws up to six nearby infected.`,
    ];
  }
  return [
    "meet",
    "Someone is inside / choose an approach",
    `Mint: quiet, ${shopRescueConfig.quiet}s. Amber: force, ${shopRescueConfig.force}s + alarm. Stand in either ring.`,
  ];
}

function escortRow({ player }: RunState, { patient, alarm }: ShopRescueMission): CardRow {
  if (patient.blocked === "threat") {
    return ["cover", "Protect the shopkeeper", "Clear nearby infected; they will follow again."];
  }
  if (patient.blocked) {
    return ["regroup", "Return to the shopkeeper", "Follow their orange marker. Stay together on foot."];
  }
  if (planarDistance(player, patient) > lagging) {
    return ["wait", "Wait for the shopkeeper", "Let them catch up before moving on."];
  }
  if ([player, patient].every((person) => planarDistance(person, patient.exit) < rescueConfig.exitRadius)) {
    return ["hold", "Keep the shopkeeper safe", `Hold green EVAC together for ${rescueConfig.seconds} clear seconds.`];
  }
  const title = alarm > 0 ? "Alarm sounding / get them out" : "Shopkeeper following Rovan";
  return ["escort", title, "Lead them to green EVAC. Stay close and clear the street."];
}

export function shopRescueObjective(run: RunState, clear: Sight = () => true): ObjectiveCard | null {
  const { shopRescue: shop, player } = run;
  if (!isShopRescueOpen(shop) || !canFollowCards(run)) return null;
  const { patient, choice } = shop;
  const sealed = shop.phase === "sealed";
  const ring = shopRingAt(run, clear);
  const onFoot = sealed ? lockRow(run, ring, clear) : escortRow(run, shop);
  const [step, title, detail]: CardRow = player.vehicle
    ? ["vehicle", "Stockroom rescue / on foot", "Use EXIT to help the trapped shopkeeper."]
    : onFoot;
  const person = patient.blocked || step === "wait" ? patient : patient.exit;
  const target = sealed ? shopEntryPoints(shop)[ring ?? "quiet"] : person;
  const seconds = sealed ? shopRescueConfig[ring ?? "quiet"] : rescueConfig.seconds;
  const done = sealed ? (ring === choice ? shop.progress : 0) : patient.progress;
  return cardTo(run, target, { marker: "shop", step, title, detail, seconds }, step === "hold" ? done / seconds : null);
}

function hasSoundAlarm({ phase, choice, alarm, alertIds }: Record<string, unknown>): boolean {
  const { alarm: length, limit } = shopRescueConfig;
  if (!isNumberIn(alarm, 0, length) || !isSetOf(alertIds, limit, isId)) return false;
  if (alarm === 0) return Array.isArray(alertIds) && alertIds.length === 0;
  return choice === "force" && phase !== "sealed";
}

function isAtDoor(patient: Point, door: unknown): boolean {
  const spot = patientSpot({ x: Number(fieldOf(door, "x")), z: Number(fieldOf(door, "z")) });
  return planarDistance(patient, spot) <= placeSlack;
}

export function isValidShopRescue(value: unknown): value is ShopRescueMission {
  if (!isRecord(value) || !isPointWithin(value.door, shopPlan.limit) || !hasSoundAlarm(value)) return false;
  const { phase, choice, progress, wobbinWork, patient, door } = value;
  if (!isOneOf(choice, [null, "quiet", "force"]) || !isNumberIn(wobbinWork, 0, shopRescueConfig.assist)) return false;
  const length = choice === "quiet" || choice === "force" ? shopRescueConfig[choice] : 0;
  if (!isNumberIn(progress, 0, length) || !isValidFollower(patient)) return false;
  if (phase === "sealed") {
    const isWaiting = patient.phase === "waiting" && patient.blocked === "" && isAtDoor(patient, door);
    return isWaiting && (choice === null || progress !== length);
  }
  return isOneOf(phase, ["escort", "complete"]) && patient.phase === phase && choice !== null && progress === length;
}

function placeStockroom(game: WrackfenGame): void {
  const { state: run, graphics, supplyAccess, ui, audio } = game;
  const shop = planShopRescue(run, graphics.obstacles, supplyAccess);
  if (!shop) return;
  run.shopRescue = shop;
  const prize = prizeLabel("shop").toUpperCase();
  ui.toast(`REQUIRED MISSION / STOCKROOM / EARN ${prize} + ${shopRescueConfig.score} SCORE`, 1);
  audio.notify();
  game.saveCheckpoint();
}

function releaseShopkeeper(game: WrackfenGame, shop: ShopRescueMission): void {
  game.tracked.shop = true;
  game.tracked.family = game.tracked.research = false;
  const entry = shop.choice === "quiet" ? "QUIET RELEASE" : "ALARM TRIPPED";
  game.ui.toast(`${entry} / SHOPKEEPER FOLLOWING / GREEN EVAC`);
  game.audio.rescueJoined();
  game.speak("survivor-following", () => shop.phase === "escort");
}

function bringShopkeeperHome(game: WrackfenGame, shop: ShopRescueMission): void {
  const { state: run, ui, audio } = game;
  const cover = enableLookout(run) ? " / ROOFTOP COVER EARNED" : "";
  game.tracked.shop = false;
  const prize = earnedPrizeLabel(run, "shop").toUpperCase();
  ui.toast(`SHOPKEEPER SAFE / +${shopRescueConfig.score} SCORE / ${prize}${cover}`, 1, "reward");
  audio.rescueSafe();
  const isSafe = () => shop.phase === "complete";
  game.speak("survivor-safe", isSafe);
  game.speak("survivor-thanks", isSafe);
}

/** At the forced opening and once a second from then on. */
function soundAlarm({ state, audio }: WrackfenGame, { door, alarm }: ShopRescueMission, before: number): void {
  if (alarm <= 0 || Math.ceil(alarm) === Math.ceil(before)) return;
  if (planarDistance(state.player, door) <= alarmEarshot) audio.stockroomAlarm();
}

export function updateShopRescue(this: WrackfenGame, dt: number): void {
  const run = this.state;
  if (!areMissionsRunning(this)) return;
  if (!run.shopRescue && isScanDue(this, "shop", shopScanPeriod, dt)) placeStockroom(this);
  const { shopRescue: shop } = run;
  if (!shop || (shop.phase === "sealed" && awaitsBuilding(run))) return;
  const clear = escortSight(this);
  const before = shop.alarm;
  const event = advanceShopRescue(run, dt, clear);
  soundAlarm(this, shop, before);
  if (shopRingAt(run, clear)) this.tracked.shop = true;
  if (event === "opened") releaseShopkeeper(this, shop);
  if (event === "saved") bringShopkeeperHome(this, shop);
  if (!event) return;
  this.rescueNavigator.clear();
  this.saveCheckpoint();
}
