import { type Body, Box } from "planck";
import { enableDriver, isDriverComing, resetDriver } from "../../combat/allies/driver";
import type { CompanionView } from "../../combat/companion/companion";
import { walkToPanel } from "../../combat/hazards/service-alley";
import type { WrackfenGame } from "../../core/game";
import { bearingTo, clampNumber, type Point, planarDistance, pointAlong } from "../../core/geometry";
import { amend, isFighting, type RunState, ruleStep, timerRounding } from "../../core/run-state";
import { fieldOf, isIntegerIn, isListOf, isNumberIn, isOneOf, isRecord } from "../../core/saves/fields";
import { collisionBits } from "../../core/street/collision-bits";
import { isWithinAny } from "../../core/street/district-layout";
import type { Sight } from "../../core/street/sight";
import { isFreeForWork } from "../companion/companion-work";
import { type BlockedReason, isMissionOpen, type ObjectiveCard, type ObjectiveStep } from "../framework";
import { pathLength } from "../guidance/routes";
import { isSite } from "../kit/sites";
import {
  addProgress,
  areMissionsRunning,
  blockedReasons,
  canFollowCards,
  cardTo,
  isScanDue,
  isThreatened,
  workSight,
} from "../kit/work";
import { earnedPrizeLabel, grantQuestPrize, prizeLabel } from "../prizes";
import {
  bodySize,
  type ConvoyMission,
  convoyConfig,
  convoyGate,
  convoyUnlocked,
  gateBarrier,
  planConvoy,
} from "./convoy-road";

interface ConvoyTools {
  travel: Sight; // wide enough for the transport
  visible: Sight;
}

/** Metres from the console, and from the gate. */
const gateWork = { reach: 2.3, threat: 5, standoff: 5.3, shown: 7 } as const;

/** Metres from the console, or from the hero for the threat. */
const companionWork = { stand: 1, call: 8, reach: 1.6, threat: 7, pace: 2 } as const;

const scanPeriod = 4; // s between two searches for a road
const sightMargin = 0.2; // m from every obstacle
const barrierRoom = 3.2; // m that a ride must be away, or the barrier would push it aside
const storedSlack = 0.01; // m
const largestAngle = 1e6;

type ConvoyEvent = "opened" | "started" | "arrived" | "saved";

/** The controls of a closed barrier, while the hero is at them. */
function consoleAtHand({ player, convoy }: RunState, visible: Sight): Point | undefined {
  if (convoy?.phase !== "escort" || convoy.gate?.open !== false || player.vehicle) return;
  const { console } = convoyGate(convoy);
  return planarDistance(player, console) <= gateWork.reach && visible(player, console) ? console : undefined;
}

function isBridging({ companion }: RunState, console: Point, visible: Sight): boolean {
  if (companion?.phase !== "active" || !companion.repairing || companion.remaining <= 0) return false;
  return planarDistance(companion, console) <= companionWork.reach && visible(companion, console);
}

function workOnGate(run: RunState, convoy: ConvoyMission, step: number, visible: Sight): boolean {
  const console = consoleAtHand(run, visible);
  if (!convoy.gate || !console || isThreatened(run, console, gateWork.threat, visible)) return false;
  const pace = isBridging(run, console, visible) ? companionWork.pace : 1;
  convoy.gate.open = addProgress(convoy.gate, step * pace, convoyConfig.gateSeconds);
  return convoy.gate.open;
}

function convoyBlocker(run: RunState, convoy: ConvoyMission, visible: Sight): BlockedReason {
  const { player } = run;
  if (player.vehicle) return "vehicle";
  if (isThreatened(run, convoy, convoyConfig.threat, visible)) return "threat";
  if (planarDistance(player, convoy) > convoyConfig.tether) return "distance";
  return visible(player, convoy) ? "" : "path";
}

/** How far it may go now: a closed gate holds it at a distance. */
function roomAhead({ gate, next }: ConvoyMission, left: number): number {
  return gate?.open === false && next === 1 ? left - gateWork.standoff : left;
}

function drive(convoy: ConvoyMission, step: number, travel: Sight): "arrived" | undefined {
  const { route, next } = convoy;
  const goal = route[next];
  const left = planarDistance(convoy, goal);
  const stride = Math.min(roomAhead(convoy, left), convoyConfig.speed * step);
  const angle = left > 0 ? bearingTo(convoy, goal) : convoy.angle;
  const place = stride < left ? pointAlong(convoy, angle, stride) : goal;
  if ((stride <= timerRounding && left > 0) || !travel(convoy, place)) {
    convoy.blocked = "path";
    return;
  }
  amend(convoy, { x: place.x, z: place.z, angle });
  if (stride < left) return;
  convoy.next++;
  return convoy.next === route.length ? "arrived" : undefined;
}

export function advanceConvoy(run: RunState, dt: number, { travel, visible }: ConvoyTools): ConvoyEvent | undefined {
  const { convoy, player } = run;
  const step = ruleStep(dt);
  if (!isMissionOpen(convoy) || !convoyUnlocked(run) || !isFighting(run) || step === 0) return;
  if (workOnGate(run, convoy, step, visible)) return "opened";
  convoy.blocked = convoyBlocker(run, convoy, visible);
  if (convoy.blocked) return;
  if (convoy.phase === "waiting") {
    if (planarDistance(player, convoy) > convoyConfig.contact) return;
    convoy.phase = "escort";
    return "started";
  }
  if (convoy.next < convoy.route.length) return drive(convoy, step, travel);
  if (!addProgress(convoy, step, convoyConfig.seconds)) return;
  convoy.phase = "complete";
  run.score += convoyConfig.score;
  grantQuestPrize(run, "convoy");
  return "saved";
}

/** The share of the route that it has covered. */
export function convoyProgress(convoy: ConvoyMission): number {
  const length = pathLength(convoy.route);
  return length > 0 ? clampNumber(1 - pathLength([convoy, ...convoy.route.slice(convoy.next)]) / length, 0, 1) : 0;
}

/** True while this job holds Wobbin for the step. */
export function moveCompanionToBarrier(run: RunState, dt: number, { free, clear, visible }: CompanionView): boolean {
  const { companion, player } = run;
  const step = ruleStep(dt);
  if (!companion || !isFreeForWork(companion) || !isFighting(run) || step === 0) return false;
  const console = consoleAtHand(run, clear);
  if (!console) return false;
  const stand = { x: console.x, z: console.z + companionWork.stand };
  if (planarDistance(companion, console) > companionWork.call) return false;
  if (!free(stand) || !visible(stand) || !clear(companion, stand)) return false;
  if (isThreatened(run, player, companionWork.threat, clear)) return false;
  walkToPanel(companion, stand, console, step);
  companion.remaining = Math.max(0, companion.remaining - step);
  companion.repairing = planarDistance(companion, console) <= companionWork.reach;
  return true;
}

type CardRow = [step: ObjectiveStep, title: string, detail: string];

function consoleRow(run: RunState, console: Point, clear: Sight): CardRow {
  if (planarDistance(run.player, console) > gateWork.reach || !clear(run.player, console)) {
    return [
      "fetch",
      "Reach the barrier controls",
      "Follow the amber marker to the panel beside the barrier. Work begins automatically on foot.",
    ];
  }
  if (run.companion?.repairing) {
    return ["hold", "Wobbin is bridging the circuit", "Stay by the panel and keep infected away. Wobbin is helping."];
  }
  if (isThreatened(run, console, gateWork.threat)) {
    return [
      "hold",
      "Protect the barrier controls",
      "Keep infected away from the amber panel. Repair progress is safe.",
    ];
  }
  return [
    "hold",
    "Open the evacuation barrier",
    `Hold the amber panel clear for ${convoyConfig.gateSeconds} seconds. Wobbin can help during a visit.`,
  ];
}

function meetRow({ player }: RunState, { blocked, phase }: ConvoyMission): CardRow | undefined {
  if (player.vehicle) {
    return [
      "vehicle",
      "Cover the convoy on foot",
      "Use EXIT, then approach the amber transport. It is not a ride pickup.",
    ];
  }
  if (blocked === "threat") {
    return [
      "cover",
      "Clear the road for the convoy",
      "Infected are too close. Clear the amber transport so the driver can move.",
    ];
  }
  if (phase === "waiting") {
    return [
      "meet",
      "Meet the evacuation convoy",
      "Approach the amber transport on foot. The engineer has opened its escape route.",
    ];
  }
}

function roadRow(convoy: ConvoyMission): CardRow {
  const { blocked, next, route } = convoy;
  if (blocked === "distance") {
    return [
      "regroup",
      "The driver is waiting for Rovan",
      `Stay within ${convoyConfig.tether}m of the transport. Your escort progress is safe.`,
    ];
  }
  if (blocked === "path") {
    return [
      "regroup",
      "Return by the street",
      "Get back beside the transport on clear pavement. The driver is waiting safely.",
    ];
  }
  if (next === route.length) {
    return [
      "hold",
      "Secure the convoy exit",
      `Stay with the transport and keep infected away for ${convoyConfig.seconds} seconds.`,
    ];
  }
  const percent = Math.floor(100 * convoyProgress(convoy));
  return [
    "escort",
    `Convoy moving / ${percent}%`,
    "Keep pace beside the transport and clear nearby infected. Green marks its exit.",
  ];
}

/** The closed barrier is near: the hero is wanted at its controls, not beside the transport. */
export function isAtBarrier(convoy: ConvoyMission): boolean {
  return convoy.gate?.open === false && planarDistance(convoy, convoyGate(convoy)) <= gateWork.shown;
}

export function convoyObjective(run: RunState, clear: Sight = () => true): ObjectiveCard | null {
  const { convoy } = run;
  if (!isMissionOpen(convoy) || !canFollowCards(run)) return null;
  const card = (target: Point, [step, title, detail]: CardRow, done: number, seconds: number) =>
    cardTo(run, target, { marker: "convoy", step, title, detail, seconds }, step === "hold" ? done / seconds : null);
  const meeting = meetRow(run, convoy);
  const { gate, progress } = convoy;
  if (!meeting && gate && isAtBarrier(convoy)) {
    const { console } = convoyGate(convoy);
    return card(console, consoleRow(run, console, clear), gate.progress, convoyConfig.gateSeconds);
  }
  return card(convoy, meeting ?? roadRow(convoy), progress, convoyConfig.seconds);
}

function isRoute(value: unknown): value is ConvoyMission["route"] {
  if (!Array.isArray(value) || value.length < 2 || !isListOf(value, 16, isSite)) return false;
  return value.every((point, at) => at === 0 || planarDistance(value[at - 1], point) >= storedSlack);
}

function isSoundGate(convoy: Record<string, unknown>, route: ConvoyMission["route"]): boolean {
  const { gate, phase, next } = convoy;
  if (gate === undefined) return true;
  const { gateSeconds } = convoyConfig;
  const done = fieldOf(gate, "progress");
  if (!isNumberIn(done, 0, gateSeconds) || fieldOf(gate, "open") !== (done === gateSeconds)) return false;
  if (route.length < 3 || !isSite(convoyGate({ route }).console) || (phase === "waiting" && done !== 0)) return false;
  return done === gateSeconds || (next === 1 && phase !== "complete");
}

/** On the last point once it has arrived, and before that on the stretch that it drives. */
function isOnRoute(place: Point, next: number, route: readonly Point[]): boolean {
  const passed = planarDistance(route[next - 1], place);
  if (next === route.length) return passed <= storedSlack;
  const detour = passed + planarDistance(place, route[next]) - planarDistance(route[next - 1], route[next]);
  return detour <= storedSlack;
}

export function isValidConvoy(value: unknown): value is ConvoyMission {
  if (!isRecord(value) || !isSite(value) || !isRoute(value.route)) return false;
  const { phase, angle, route, next, progress, blocked } = value;
  const { seconds } = convoyConfig;
  if (!isNumberIn(angle, -largestAngle, largestAngle) || !isIntegerIn(next, 1, route.length)) return false;
  if (!isNumberIn(progress, 0, seconds) || !isOneOf(blocked, blockedReasons) || !isSoundGate(value, route))
    return false;
  if (!isOnRoute(value, Number(next), route) || (next !== route.length && progress !== 0)) return false;
  if (phase === "complete") return next === route.length && progress === seconds && blocked === "";
  if (phase === "escort") return progress !== seconds;
  return phase === "waiting" && next === 1 && progress === 0 && planarDistance(value, route[0]) <= storedSlack;
}

function createConvoyBody(
  game: WrackfenGame,
  part: keyof typeof bodySize,
  { x, z, angle }: Point & { angle: number },
): Body {
  const body = game.physics.createBody({
    type: part === "transport" ? "kinematic" : "static",
    position: { x, y: z },
    angle: -angle, // a heading turns from z towards x, a body from x towards z
    userData: part === "transport" ? "convoy" : "convoy-gate",
  });
  const [halfWidth, halfLength] = bodySize[part];
  body.createFixture(new Box(halfWidth, halfLength), {
    friction: 0,
    filterCategoryBits: collisionBits.convoy,
    filterMaskBits: collisionBits.hero | collisionBits.enemy,
  });
  return body;
}

/** Nobody passes through the transport, nor through the barrier while it is closed. */
function placeConvoyBodies(game: WrackfenGame, convoy: ConvoyMission): void {
  game.convoyBody ??= createConvoyBody(game, "transport", convoy);
  game.convoyBody.setTransform({ x: convoy.x, y: convoy.z }, -convoy.angle);
  const isClosed = convoy.gate?.open === false;
  if (isClosed === (game.convoyGateBody !== undefined)) return;
  if (game.convoyGateBody) game.physics.destroyBody(game.convoyGateBody);
  game.convoyGateBody = isClosed ? createConvoyBody(game, "gate", convoyGate(convoy)) : undefined;
  game.refreshStreetAccess();
}

function placeConvoy(game: WrackfenGame): void {
  const { state: run, supplyAccess, ui, audio } = game;
  const { x, z, vehicle } = run.player;
  const convoy = planConvoy(run, supplyAccess);
  if (!convoy || (vehicle && isWithinAny([gateBarrier(convoy)], x, z, barrierRoom))) return;
  run.convoy = convoy;
  if (run.driver?.phase === "driving") resetDriver(run.driver); // held up out of sight
  ui.toast(`SIDE QUEST / CONVOY / EARN ${prizeLabel("convoy").toUpperCase()} + ${convoyConfig.score} SCORE`, 1);
  audio.notify();
  game.saveCheckpoint();
}

const convoyReports: Record<ConvoyEvent, (game: WrackfenGame) => void> = {
  started(game) {
    game.tracked.convoy = true;
    game.tracked.research = false;
    game.ui.toast("CONVOY MOVING / STAY CLOSE AND CLEAR THE ROAD");
    game.speak("convoy-moving", () => game.state.convoy?.phase === "escort");
    game.audio.rescueJoined();
  },
  opened(game) {
    game.ui.toast("EVACUATION BARRIER OPEN / KEEP THE CONVOY MOVING");
    game.audio.notify();
    if (!game.state.companion?.repairing) return;
    game.speak("wobbin-stack");
    game.speak("wobbin-rovan-thanks");
  },
  arrived({ ui, audio }) {
    ui.toast("CONVOY AT EXIT / HOLD THE ROAD CLEAR");
    audio.notify();
  },
  saved(game) {
    const { state: run, ui, audio } = game;
    const driver = enableDriver(run) ? " / RESCUE DRIVER EARNED" : "";
    game.tracked.convoy = false;
    game.refreshStreetAccess();
    const prize = earnedPrizeLabel(run, "convoy").toUpperCase();
    ui.toast(`CONVOY SAFE / +${convoyConfig.score} SCORE / ${prize}${driver}`, 1, "reward");
    audio.rescueSafe();
    game.speak("convoy-safe");
  },
};

export function updateConvoy(this: WrackfenGame, dt: number): void {
  const run = this.state;
  if (!areMissionsRunning(this)) return;
  const isDue = !run.convoy && convoyUnlocked(run) && !isDriverComing(this); // the barrier could hold him for minutes
  if (isDue && isScanDue(this, "convoy", scanPeriod, dt)) placeConvoy(this);
  if (!run.convoy) return;
  const event = advanceConvoy(run, dt, {
    travel: workSight(this, convoyConfig.radius),
    visible: workSight(this, sightMargin),
  });
  placeConvoyBodies(this, run.convoy);
  if (!event) return;
  convoyReports[event](this);
  this.rescueNavigator.clear();
  this.saveCheckpoint();
}
