import { readyAlly } from "../../combat/allies/allies";
import { defenseConfig, enableDefense } from "../../combat/allies/defense";
import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import { isPointWithin } from "../../core/saves/fields";
import { type AccessGrid, gridHalfSize, isWalkableCell } from "../../core/street/access-grid";
import type { Obstacle } from "../../core/street/district-layout";
import type { Sight } from "../../core/street/sight";
import { districts } from "../../core/tables";
import { operationPoints } from "../field/operation";
import { isMissionOpen, type MarkerId, type ObjectiveCard, type ObjectiveStep } from "../framework";
import {
  advanceEscort,
  areAtExit,
  createFollower,
  type EscortRecord,
  isAtExit,
  rescueConfig,
  taskSeconds,
} from "../kit/escort";
import { findRingSite, isSite, isSpacedFrom, planNearHero, readingPoints, researchPoints } from "../kit/sites";
import { areMissionsRunning, canFollowCards, cardTo, escortSight, isScanDue } from "../kit/work";
import { type BrotherRole, markBrotherHome, placeMedicStation, queueBrotherLine } from "./brotherhood";
import { familyUnlocked } from "./family";
import { isCompanionRepairing, rescueTaskConfig } from "./rescue-task";

export interface DistrictSurvivor {
  name: string;
  title: string;
  short: string;
  story: string;
}

// biome-ignore format: one row a line
const districtSurvivors: readonly DistrictSurvivor[] = [
  { name: "Marrek", title: "Marrek / Rovan's brother", short: "MARREK / MECHANIC", story: "Marrek, Rovan's brother, stayed with the crew. Cover his repair at the field workshop." },
  { name: "Corrick", title: "Corrick / Ironworks engineer", short: "CORRICK / ENGINEER", story: "Corrick is stranded beyond the evacuation line." },
  { name: "Dakko", title: "Dakko / Blackwater medic", short: "DAKKO / MEDIC", story: "Dakko stayed behind when containment failed." },
  { name: "Emrick", title: "Emrick / Port Dover boat crew", short: "EMRICK / BOAT CREW", story: "Emrick is stranded beyond the evacuation road." },
  { name: "Marrek", title: "Marrek / Turkey Point ranger", short: "MARREK / RANGER", story: "Marrek is holding the refuge gate alone." },
];

const survivorPlan = {
  offsets: [0, 10, -10], // m east of the hero
  relayGap: 8,
  gap: 6, // m from other missions' points
  exitGap: 12,
  kitGap: 3, // m from other missions' points
  kitRing: 1.4,
} as const;

/** Metres from the middle of the way to the exit. */
const kitOffsets = [
  [8, 0],
  [-8, 0],
  [0, 8],
  [0, -8],
  [8, 8],
  [-8, -8],
] as const;

const survivorScanPeriod = 3; // s
const lagging = 8; // m behind the hero
const safeRing = { radius: 3, color: 0x8ae6c8, life: 0.8 } as const;
const brothersByDistrict: readonly (BrotherRole | undefined)[] = ["mechanic", "engineer", "medic"];

export function survivorFor(district: number): DistrictSurvivor {
  return districtSurvivors[district] ?? districtSurvivors[0];
}

export function isRescueOpen(rescue: EscortRecord | undefined): rescue is EscortRecord {
  return isMissionOpen(rescue);
}

/** Gives the district's specialist his task; without room for the medic's kit there is none. */
export function assignRescueTask(
  survivor: EscortRecord,
  district: number,
  access: AccessGrid,
  obstacles: readonly Obstacle[],
  avoid: readonly Point[],
): EscortRecord {
  if (district === districts.riverside || district === districts.turkeyPoint) survivor.task = { kind: "power" };
  else if (district === districts.ironworks || district === districts.portDover) survivor.task = { kind: "shutter" };
  else {
    const kit = findKit(survivor, access, obstacles, avoid);
    if (kit) survivor.task = { kind: "medical", kit, collected: false };
  }
  return survivor;
}

function findKit(
  survivor: EscortRecord,
  access: AccessGrid,
  obstacles: readonly Obstacle[],
  avoid: readonly Point[],
): Point | undefined {
  const { exit } = survivor;
  for (const [x, z] of kitOffsets) {
    const kit = access.place((survivor.x + exit.x) / 2 + x, (survivor.z + exit.z) / 2 + z);
    if (!isSite(kit) || !isSpacedFrom(avoid, kit)) continue;
    if (!isSpacedFrom([survivor, exit], kit, survivorPlan.gap)) continue;
    if (!isWalkableCell(obstacles, kit.x, kit.z, survivorPlan.kitRing)) continue;
    if (access.route(survivor, kit) && access.route(kit, exit)) return kit;
  }
}

/** The points of the Warden's story that a survivor keeps away from. */
function storyPoints(run: RunState): Point[] {
  const { treatment, wardenCure } = run;
  const points = [...researchPoints(run), ...readingPoints(run)];
  if (treatment?.phase === "active") points.push(treatment);
  if (isMissionOpen(wardenCure)) points.push(wardenCure.power, wardenCure.terminal);
  return points;
}

export function planRescue(run: RunState, access: AccessGrid, obstacles: readonly Obstacle[]): EscortRecord | null {
  const { player, district, relay, brotherhood } = run;
  const avoid = operationPoints(run);
  const others = storyPoints(run);
  const { offsets, relayGap, gap, exitGap, kitGap } = survivorPlan;
  for (const offset of offsets) {
    const site = findRingSite({ x: player.x + offset, z: player.z }, access, obstacles, avoid);
    if (!site || !isSpacedFrom(relay ? [relay] : [], site, relayGap) || !isSpacedFrom(others, site, gap)) continue;
    const exit = findRingSite(site, access, obstacles, avoid);
    if (!exit || planarDistance(site, exit) < exitGap || !isSpacedFrom(others, exit, gap)) continue;
    const survivor = assignRescueTask(createFollower(site.x, site.z, exit), district, access, obstacles, avoid);
    const { task } = survivor;
    if (task?.kit && !isSpacedFrom(others, task.kit, kitGap)) continue;
    if (task?.kind === "power" && district === districts.riverside && brotherhood) task.workshop = true;
    return survivor;
  }
  return null;
}

type CardRow = [step: ObjectiveStep, title: string, detail: string];

function troubleRow({ player, district }: RunState, rescue: EscortRecord): CardRow | undefined {
  const { phase, blocked, task } = rescue;
  if (player.vehicle || blocked === "vehicle") {
    return ["vehicle", "Leave your vehicle", "Use EXIT, then approach the orange survivor marker."];
  }
  if (blocked === "threat") {
    const works = task && task.kind !== "medical" && isAtExit(rescue, rescue);
    const paused = "Work is paused. Clear the evacuation zone.";
    const covered = "They are taking cover. Clear enemies beside the survivor.";
    return ["cover", "Clear nearby infected", works ? paused : covered];
  }
  if (phase === "waiting") {
    return blocked === "path"
      ? ["meet", "Walk around the obstruction", "Meet them on clear pavement inside the orange ring."]
      : ["meet", `Find ${survivorFor(district).name}`, "Walk into the ring on foot; they follow automatically."];
  }
  if (blocked)
    return ["regroup", "Return to the survivor", "They stopped following. Go back along the street to them."];
}

function holdRow(run: RunState, { task }: EscortRecord): CardRow {
  if (task?.workshop) {
    return [
      "hold",
      "Marrek / My Brother's Keeper",
      `Cover the field workshop for ${rescueTaskConfig.workshop} seconds. Repair progress is kept. The reserve is earned once, not a free vehicle.`,
    ];
  }
  if (task && isCompanionRepairing(run)) {
    return ["hold", `Wobbin / ${task.kind} assist`, "Repair is faster. Cover them; Wobbin has limited power."];
  }
  if (task?.kind === "power") {
    const title = run.district === districts.turkeyPoint ? "Power the refuge gate" : "Cover the mechanic";
    return ["hold", title, `Stay in the ring while they restore power. ${rescueTaskConfig.power} seconds.`];
  }
  if (task?.kind === "shutter") {
    const title = run.district === districts.portDover ? "Open the harbor gate" : "Clear the shutter";
    return ["hold", title, `Stay with the survivor; keep the entrance clear. ${rescueTaskConfig.shutter} seconds.`];
  }
  return ["hold", "Hold the green ring", `Stay together and keep infected away for ${rescueConfig.seconds} seconds.`];
}

function leadRow(run: RunState, { task }: EscortRecord): CardRow {
  const { name } = survivorFor(run.district);
  const goals: Partial<Record<string, string>> = { power: "restore power", shutter: "open the gate" };
  const goal = goals[task?.kind ?? ""];
  const detail = goal
    ? `Lead ${name} to green EVAC to ${goal}.`
    : "Lead them to green EVAC. Stay close and use the streets.";
  return ["escort", "Following Rovan", detail];
}

export function survivorObjective(run: RunState): ObjectiveCard | null {
  const { rescue, player } = run;
  if (!isRescueOpen(rescue) || !canFollowCards(run)) return null;
  const { exit, task } = rescue;
  const card = (marker: MarkerId, target: Point, [step, title, detail]: CardRow) =>
    cardTo(run, target, { marker, step, title, detail });

  const trouble = troubleRow(run, rescue);
  if (trouble) return card("survivor", rescue, trouble);
  const isFarAhead = planarDistance(player, rescue) >= lagging;
  if (task?.kit && !task.collected) {
    return isFarAhead
      ? card("survivor", rescue, ["wait", "Wait for the medic", "Let them catch up before collecting the kit."])
      : card("kit", task.kit, [
          "fetch",
          "Recover the trauma kit",
          "Lead the medic to the blue case. Walk over it on foot.",
        ]);
  }
  if (areAtExit(rescue, player)) {
    const hold = card("evac", exit, holdRow(run, rescue));
    return { ...hold, progress: rescue.progress / rescueConfig.seconds, ...(task && { seconds: taskSeconds(task) }) };
  }
  if (isAtExit(rescue, player)) {
    return card("evac", exit, ["wait", "Wait inside the green ring", "Let the survivor catch up. Keep infected away."]);
  }
  if (isAtExit(rescue, rescue)) {
    return card("evac", exit, [
      "escort",
      "Join them in the green ring",
      "You both need to be inside to finish the rescue.",
    ]);
  }
  if (isFarAhead) {
    return card("survivor", rescue, ["wait", "Wait for your survivor", "They are still following. Let them catch up."]);
  }
  return card("evac", exit, leadRow(run, rescue));
}

function placeSurvivor(game: WrackfenGame): void {
  const { state: run, supplyAccess, graphics, dialogue, ui, audio } = game;
  const rescue = planNearHero(run, (nearby) => planRescue(nearby, supplyAccess, graphics.obstacles));
  if (!rescue) return;
  run.rescue = rescue;
  dialogue.rescue("survivor-found", run);
  ui.toast(`REQUIRED RESCUE / ${survivorFor(run.district).short} NEEDS HELP`, 1);
  audio.notify();
  game.saveCheckpoint();
}

/** The specialist also turns back where the walkable streets end. */
function survivorSight(game: WrackfenGame): Sight {
  const clear = escortSight(game);
  return (from, to) => isPointWithin(from, gridHalfSize) && isPointWithin(to, gridHalfSize) && clear(from, to);
}

function bringSurvivorHome(game: WrackfenGame, { exit }: EscortRecord): void {
  const { state: run, supplyAccess, dialogue, ui, audio, graphics } = game;
  const ally = readyAlly(run);
  const hasGrid = enableDefense(run, supplyAccess);
  const role = brothersByDistrict[run.district];
  if (role) markBrotherHome(run, role);
  placeMedicStation(run, supplyAccess);
  // The building that he opens is marked at once, before the tracker leads elsewhere; the brothers come first.
  game.scans.treatment = game.scans.campaign = 0;
  if (!familyUnlocked(run)) game.scans.shop = 0;
  dialogue.rescue("survivor-safe", run);
  const earned =
    (ally === "mechanic" && "NEXT RIDE REINFORCED") ||
    (ally === "medic" && "EMERGENCY DRESSING READY") ||
    (hasGrid && `BLUE ENGINEER GRID / ${defenseConfig.charges} DISCHARGES`) ||
    "FIELD AID";
  ui.toast(`SURVIVOR SAFE / +${rescueConfig.score * (run.district + 1)} SCORE / ${earned}`, 1, "reward");
  audio.rescueSafe();
  graphics.ring(exit.x, exit.z, safeRing.radius, safeRing.color, safeRing.life);
}

export function updateSurvivor(this: WrackfenGame, dt: number): void {
  const run = this.state;
  if (!areMissionsRunning(this)) return;
  if (!run.rescue && run.wave >= 2 && isScanDue(this, "survivor", survivorScanPeriod, dt)) placeSurvivor(this);
  const { rescue } = run;
  if (!isRescueOpen(rescue)) return;
  const event = advanceEscort(run, dt, survivorSight(this));
  if (event === "joined") {
    this.tracked.cure = this.tracked.research = this.tracked.treatment = false;
    this.audio.rescueJoined();
    this.dialogue.rescue("survivor-following", run);
    if (run.district === districts.riverside) queueBrotherLine(run, "brother-marrek-found");
  }
  if (run.district === districts.riverside && rescue.phase === "escort" && rescue.progress > 0) {
    queueBrotherLine(run, "brother-marrek-workshop");
  }
  if (event === "supplied") {
    this.ui.toast("TRAUMA KIT SECURED / ESCORT THE MEDIC TO EVAC");
    this.audio.pickup();
  }
  if (event === "saved") bringSurvivorHome(this, rescue);
  if (event) this.saveCheckpoint();
}
