import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import { amend, isFighting, type RunState, ruleStep } from "../../core/run-state";
import { isAbsentOr, isNumberIn, isOneOf, isRecord } from "../../core/saves/fields";
import { type AccessGrid, isWalkableCell } from "../../core/street/access-grid";
import type { Obstacle } from "../../core/street/district-layout";
import type { Sight } from "../../core/street/sight";
import { districts } from "../../core/tables";
import { operationPoints } from "../field/operation";
import { isMissionOpen, type ObjectiveCard, type ObjectiveStep } from "../framework";
import {
  advanceEscort,
  createFollower,
  type EscortPhase,
  type EscortRecord,
  isAtExit,
  rescueConfig,
} from "../kit/escort";
import { findRingSite, isSite, isSpacedFrom, planNearHero, readingPoints, researchPoints } from "../kit/sites";
import { isValidFollower } from "../kit/valid-rescue";
import {
  addProgress,
  areMissionsRunning,
  canFollowCards,
  cardTo,
  escortSight,
  isScanDue,
  isThreatened,
} from "../kit/work";
import { earnedPrizeLabel, grantQuestPrize, prizeLabel } from "../prizes";
import { markBrotherHome, queueBrotherLine } from "./brotherhood";

/** Corrick and Dakko, who only leave together. */
export interface FamilyMission {
  phase: EscortPhase;
  members: [EscortRecord, EscortRecord];
  progress: number; // 0..4 of the hold at the exit
  roles?: true; // as Rovan's brothers they wait for each other and work at the exit
}

export const familyConfig = {
  names: ["Corrick", "Dakko"],
  seconds: 4,
  score: 1200,
  speeds: [4.2, 3.4],
  follow: [1, 2],
} as const;

const familyPlan = {
  offsets: [0, 10, -10, 20, -20], // m east of the hero
  exitGap: 12,
  gap: 6, // m from other missions' points
  ring: 1.5,
  between: 0.6, // m of the way from one to the other
} as const;

const secondOffsets = [
  [2, 0],
  [-2, 0],
  [0, 2],
  [0, -2],
] as const;

const familyScanPeriod = 3; // s
const brotherRate = 0.5; // each of them works for the whole hold
const lagging = 7; // m behind the hero
const exitSpread = 0.001; // m
const safeRing = { radius: 3, color: 0x91efc8, life: 0.8 } as const;

export function isFamilyOpen(family: FamilyMission | undefined): family is FamilyMission {
  return isMissionOpen(family);
}

export function familyUnlocked({ district, wave, rescue }: RunState): boolean {
  return district === districts.riverside && wave >= 3 && rescue?.phase === "complete";
}

export function createFamily(a: Point, b: Point, exit: Point): FamilyMission {
  return {
    phase: "waiting",
    members: [createFollower(a.x, a.z, exit), createFollower(b.x, b.z, exit)],
    progress: 0,
  };
}

export function planFamily(run: RunState, access: AccessGrid, obstacles: readonly Obstacle[]): FamilyMission | null {
  const { player, rescue, relay, family, brotherhood } = run;
  if (!rescue || family || !familyUnlocked(run)) return null;
  const { exit } = rescue;
  const avoid = operationPoints(run);
  const others = [...(relay ? [relay] : []), ...researchPoints(run), ...readingPoints(run)];
  const { offsets, exitGap, gap, ring, between } = familyPlan;
  const isOpen = (spot: Point) => isSpacedFrom(others, spot, gap) && isWalkableCell(obstacles, spot.x, spot.z, ring);
  for (const offset of offsets) {
    const site = findRingSite({ x: player.x + offset, z: player.z }, access, obstacles, avoid);
    if (!site || planarDistance(site, exit) < exitGap || !isOpen(site)) continue;
    if (!access.route(player, site) || !access.route(site, exit)) continue;
    for (const [x, z] of secondOffsets) {
      const second = { x: site.x + x, z: site.z + z };
      if (!isSite(second) || !isSpacedFrom(avoid, second) || !isOpen(second)) continue;
      if (!access.contains(second.x, second.z) || !access.clearRoute(site, second, between)) continue;
      if (!access.route(second, exit)) continue;
      return { ...createFamily(site, second, exit), ...(brotherhood && { roles: true }) };
    }
  }
  return null;
}

export function membersAtExit({ members }: FamilyMission): number {
  return members.filter((member) => member.phase !== "waiting" && isAtExit(member, member)).length;
}

function countFollowers({ members }: FamilyMission): number {
  return members.filter(({ phase }) => phase === "escort").length;
}

function moveMembers(run: RunState, { members, roles }: FamilyMission, dt: number, clear: Sight): void {
  members.forEach((patient, index) => {
    const other = members[1 - index];
    if (roles && patient.phase === "escort" && other.phase === "waiting") return;
    const { speeds, follow } = familyConfig;
    advanceEscort(run, dt, clear, { patient, finish: false, speed: speeds[index], follow: follow[index] });
  });
}

/** Whether the hero and both of them stand at the exit in safety and in sight of it. */
function canHoldExit({ player }: RunState, family: FamilyMission, clear: Sight): boolean {
  const { members } = family;
  const [{ exit }] = members;
  if (countFollowers(family) < 2 || membersAtExit(family) < 2) return false;
  if (player.vehicle || !isAtExit(members[0], player) || members.some(({ blocked }) => blocked)) return false;
  return [player, ...members].every((person) => clear(person, exit));
}

export function advanceFamily(run: RunState, dt: number, clear: Sight): "joined" | "together" | "saved" | undefined {
  const { family, district } = run;
  const step = ruleStep(dt);
  if (!isFamilyOpen(family) || district !== districts.riverside || !isFighting(run) || step === 0) return;
  const before = countFollowers(family);
  moveMembers(run, family, dt, clear);
  const after = countFollowers(family);
  if (after > 0) family.phase = "escort";

  const { members, roles } = family;
  if (isThreatened(run, members[0].exit, rescueConfig.threat, clear)) {
    for (const member of members) if (isAtExit(member, member)) member.blocked ||= "threat";
  }
  const { seconds, score } = familyConfig;
  if (canHoldExit(run, family, clear) && addProgress(family, roles ? step * brotherRate : step, seconds)) {
    family.phase = "complete";
    for (const member of members) {
      amend(member, { phase: "complete", progress: rescueConfig.seconds, path: [] });
    }
    run.score += score;
    grantQuestPrize(run, "family");
    return "saved";
  }
  if (after > before) return after === 2 ? "together" : "joined";
}

type CardRow = [target: Point, step: ObjectiveStep, title: string, detail: string];

/** One who can't go on by himself. */
function troubleRow({ members }: FamilyMission): CardRow | undefined {
  const { names } = familyConfig;
  const index = members.findIndex(
    ({ phase, blocked }) => isOneOf(blocked, ["threat", "path"]) || (phase === "escort" && blocked === "distance"),
  );
  const member = members[index];
  if (!member) return;
  return member.blocked === "threat"
    ? [member, "cover", `Protect ${names[index]}`, "Clear the infected nearby. Both siblings need to get home."]
    : [
        member,
        "regroup",
        `Go back for ${names[index]}`,
        "Follow the street to their marker. They cannot follow through walls.",
      ];
}

function meetRow(family: FamilyMission): CardRow | undefined {
  const { members, roles } = family;
  const { names } = familyConfig;
  const index = members.findIndex(({ phase }) => phase === "waiting");
  if (index < 0) return;
  const followers = countFollowers(family);
  return [
    members[index],
    "meet",
    roles && followers > 0
      ? `${names[1 - index]} won't leave without ${names[index]}`
      : `Meet ${names[index]} / ${followers}/2 following`,
    roles
      ? "Meet both orange rings on foot. Neither brother leaves without the other."
      : "Enter each orange ring on foot. Both siblings follow automatically.",
  ];
}

function holdRow({ members, roles, progress }: FamilyMission): CardRow {
  const [{ exit }] = members;
  if (!roles) {
    return [
      exit,
      "hold",
      "Keep the family safe / 2/2",
      `Stay in green EVAC and keep infected away for ${familyConfig.seconds} seconds.`,
    ];
  }
  const isCorrickAtWork = progress < familyConfig.seconds / 2;
  return [
    exit,
    "hold",
    isCorrickAtWork ? "Corrick / Restore evacuation power" : "Dakko / Stabilize the waiting survivors",
    `Cover their work: ${familyConfig.seconds} seconds for Corrick, then ${familyConfig.seconds} for Dakko. Progress is kept.`,
  ];
}

function fartherFrom(point: Point, [first, second]: FamilyMission["members"]): 0 | 1 {
  return planarDistance(point, first) > planarDistance(point, second) ? 0 : 1;
}

function leadRow({ player }: RunState, family: FamilyMission): CardRow {
  const { members } = family;
  const [{ exit }] = members;
  const safe = membersAtExit(family);
  if (safe === 2 && isAtExit(members[0], player)) return holdRow(family);
  if (isAtExit(members[0], player)) {
    return [
      members[fartherFrom(exit, members)],
      "wait",
      `Waiting at EVAC / ${safe}/2`,
      "Let both siblings catch up. If one stops, return to their marker.",
    ];
  }
  const last = fartherFrom(player, members);
  if (planarDistance(player, members[last]) >= lagging) {
    const title = `Wait for ${familyConfig.names[last]}`;
    return [members[last], "wait", title, "Dakko moves more cautiously. Stay close and keep the street clear."];
  }
  return [
    exit,
    "escort",
    "No one left behind / 2/2 following",
    "Lead Corrick and Dakko to green EVAC. Dakko needs a slower pace.",
  ];
}

export function familyObjective(run: RunState): ObjectiveCard | null {
  const { family, player } = run;
  if (!isFamilyOpen(family) || !canFollowCards(run)) return null;
  const { members, progress, roles } = family;
  const nextToMeet = members.find(({ phase }) => phase === "waiting") ?? members[fartherFrom(player, members)];
  const onFoot: CardRow = [
    nextToMeet,
    "vehicle",
    "Help the family on foot",
    "Use EXIT, then return to the two orange markers.",
  ];
  const row = player.vehicle ? onFoot : (troubleRow(family) ?? meetRow(family) ?? leadRow(run, family));
  const [target, step, title, detail] = row;
  const seconds = roles ? familyConfig.seconds / brotherRate : familyConfig.seconds;
  return cardTo(
    run,
    target,
    { marker: "family", step, title, detail, seconds },
    step === "hold" ? progress / familyConfig.seconds : null,
  );
}

export function isValidFamily(value: unknown): value is FamilyMission {
  if (!isRecord(value) || !isAbsentOr(value.roles, (flag) => flag === true)) return false;
  const { phase, members, progress } = value;
  if (!Array.isArray(members) || members.length !== 2 || !members.every(isValidFollower)) return false;
  const { seconds } = familyConfig;
  if (!isNumberIn(progress, 0, seconds) || planarDistance(members[0].exit, members[1].exit) > exitSpread) return false;
  if (phase === "complete") return progress === seconds && members.every((member) => member.phase === "complete");
  const waiting = members.filter((member) => member.phase === "waiting").length;
  return (
    progress !== seconds &&
    (progress === 0 || waiting === 0) &&
    members.every((member) => member.phase !== "complete" && member.progress === 0) &&
    phase === (waiting === 2 ? "waiting" : "escort")
  );
}

function placeFamily(game: WrackfenGame): void {
  const { state: run, supplyAccess, graphics, ui, audio } = game;
  const family = planNearHero(run, (nearby) => planFamily(nearby, supplyAccess, graphics.obstacles));
  if (!family) return;
  run.family = family;
  ui.toast(`SIDE QUEST / FAMILY / EARN ${prizeLabel("family").toUpperCase()} + ${familyConfig.score} SCORE`, 1);
  audio.notify();
  game.saveCheckpoint();
}

function bringFamilyHome(game: WrackfenGame, exit: Point): void {
  const { state: run, ui, audio, graphics } = game;
  markBrotherHome(run, "family");
  queueBrotherLine(run, "brother-family-home");
  game.tracked.family = false;
  game.scans.shop = 0; // its door is marked at once, before the tracker leads elsewhere
  const prize = earnedPrizeLabel(run, "family").toUpperCase();
  ui.toast(`FAMILY SAFE / +${familyConfig.score} SCORE / ${prize}`, 1, "reward");
  audio.rescueSafe();
  game.speak("family-safe");
  graphics.ring(exit.x, exit.z, safeRing.radius, safeRing.color, safeRing.life);
}

function meetMember(game: WrackfenGame, together: boolean, areBrothers: boolean): void {
  game.tracked.shop = game.tracked.research = false;
  game.tracked.family = true;
  game.audio.rescueJoined();
  const first = areBrothers
    ? "ONE BROTHER MET / HE WON'T LEAVE WITHOUT THE OTHER / MEET THE OTHER ORANGE MARKER"
    : "ONE WITH YOU / MEET THE OTHER ORANGE MARKER";
  game.ui.toast(together ? "BOTH WITH YOU / KEEP THE FAMILY TOGETHER" : first);
  if (together) game.speak("family-together");
  queueBrotherLine(game.state, together ? "brother-family-work" : "brother-family-wait");
}

export function updateFamily(this: WrackfenGame, dt: number): void {
  const run = this.state;
  if (!areMissionsRunning(this)) return;
  if (!run.family && familyUnlocked(run) && isScanDue(this, "family", familyScanPeriod, dt)) placeFamily(this);
  const event = advanceFamily(run, dt, escortSight(this));
  if (!event || !run.family) return;
  if (event === "saved") bringFamilyHome(this, run.family.members[0].exit);
  else meetMember(this, event === "together", run.family.roles === true);
  this.rescueNavigator.clear();
  this.saveCheckpoint();
}
