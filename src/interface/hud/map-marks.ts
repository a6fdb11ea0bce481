import { driverPosition } from "../../combat/allies/driver";
import { lookoutPerch } from "../../combat/allies/lookout";
import { favourPickup } from "../../combat/companion/companion-favours";
import type { RunState } from "../../core/run-state";
import type { Roof } from "../../core/street/district-layout";
import { coastalTarget } from "../../missions/field/coastal";
import { operationTarget } from "../../missions/field/operation";
import { isRelayActive } from "../../missions/field/relay";
import { isMissionOpen, type MarkerId } from "../../missions/framework";
import { isMarkerActive } from "../../missions/guidance/guidance";
import type { GuidanceRoute } from "../../missions/guidance/routes";
import { awaitsBuilding } from "../../missions/kit/work";
import { isRescueOpen } from "../../missions/rescues/survivor";
import { afterlightSite } from "../../missions/warden/afterlight";
import { cureTarget } from "../../missions/warden/cure";
import { finaleTarget } from "../../missions/warden/finale";
import { researchTarget } from "../../missions/warden/research";
import { type Brush, box, circle, cross, diamond, dot, drawLine, type Figure, polygon, stamp } from "./map-figures";

const lookoutShape = polygon([0, -5], [5, 3], [-5, 3]);

// biome-ignore format: one row for each
const marks = {
  door: [{ shape: box(8, 10), outline: "#a4f0cc" }, { shape: box(1.5, 1.5, 1.5), fill: "#a4f0cc" }],
  doorFrame: [{ shape: box(8), outline: "#a6e4cf" }],
  afterlight: [{ shape: box(8), outline: "#c3b0ff" }],
  coast: [{ shape: box(10), outline: "#80e1d4" }],
  operation: [{ shape: diamond(5), outline: "#ffd080" }],
  pursuit: [{ shape: box(10), outline: "#c3b0ff" }],
  finale: [{ shape: circle(6), outline: "#b4e2ff" }],
  finaleGuard: [{ shape: box(6), outline: "#b4e2ff" }],
  grid: [{ shape: circle(5), outline: "#8bdeff" }],
  spentGrid: [{ shape: circle(5), outline: "#687b80" }],
  station: [{ shape: cross(8, 3), fill: "#a9ebd0" }],
  spentStation: [{ shape: cross(8, 3), fill: "#687b80" }],
  salvage: [{ shape: box(6), fill: "#ffc478", outline: "#1c2724" }],
  lookout: [{ shape: lookoutShape, fill: "#97f5d3", outline: "#142321", width: 1.5 }],
  spentLookout: [{ shape: lookoutShape, fill: "#94a39a", outline: "#142321", width: 1.5 }],
  driver: [{ shape: box(6), fill: "#97f5d3" }],
  blockedDriver: [{ shape: box(6), fill: "#efcb74" }],
  boss: [{ shape: box(5), fill: "#f86d73" }],
  bossArrival: [{ shape: circle(5), outline: "#ffb586" }],
  pickup: [{ shape: box(3), fill: "#e8cf76" }],
  research: [{ shape: diamond(4 * Math.SQRT2), fill: "#c3b0ff", outline: "#191725" }],
  dog: [{ shape: circle(3), fill: "#7de9cf" }],
  dogFind: [{ shape: box(10), outline: "#97f5d3" }],
  treatment: [{ shape: box(10, 12), fill: "#102b29" }, { shape: box(6, 8), outline: "#92f2e0" }, { shape: box(4), fill: "#92f2e0" }],
  cure: [{ shape: box(12), fill: "#132723" }, { shape: cross(10, 2), fill: "#f7f3dd" }],
  relay: [{ shape: diamond(3 * Math.SQRT2), outline: "#fff0ac" }],
  jammedRelay: [{ shape: diamond(3 * Math.SQRT2), outline: "#ff926e" }],
  exit: [{ shape: box(10), fill: "#132723", outline: "#91efc8" }],
  survivor: [{ shape: circle(5), fill: "#ffc783", outline: "#161b20" }],
  convoyExit: [{ shape: box(8), outline: "#91efc8", width: 1 }],
  convoy: [{ shape: box(6, 10), fill: "#ffc46f", outline: "#18241f", width: 1 }],
  threatenedConvoy: [{ shape: box(6, 10), fill: "#ff8871", outline: "#18241f", width: 1 }],
  shopkeeper: [{ shape: circle(4.5), fill: "#ffc783", outline: "#161b20" }],
  firstSibling: [{ shape: circle(4.5), fill: "#ffbb87", outline: "#161b20" }],
  secondSibling: [{ shape: circle(4.5), fill: "#87d3e7", outline: "#161b20" }],
  kit: [{ shape: box(10), fill: "#132733" }, { shape: cross(8, 2), fill: "#96dfff" }],
  warden: [{ shape: circle(5), fill: "#9adaff", outline: "#132733" }],
  wardenExit: [{ shape: box(10), outline: "#92efc8" }],
  hero: [{ shape: polygon([0, 6], [4.5, -4.5], [-4.5, -4.5]), fill: "#ffffff", outline: "#132723", width: 1.5 }],
} satisfies Record<string, Figure[]>;

const enemyDot = { size: 2, color: "#b6c983" } as const; // px

const lines = {
  driver: { color: "#97f5d3", width: 2, dash: [3, 3] },
  dogFind: { color: "#97f5d3", width: 2, dash: [3, 2] },
  convoy: { color: "#eab76c", width: 1, dash: [2, 3] },
  routeUnderlay: { color: "#101917", width: 4, round: true },
  route: { color: "#ffc783", width: 2, dash: [4, 3], round: true },
};

const routeColors: Partial<Record<MarkerId, string>> = {
  cure: "#f7f3dd",
  recovery: "#9adaff",
  treatment: "#92f2e0",
  research: "#c3b0ff",
  afterlight: "#c3b0ff",
  evac: "#91efc8",
  kit: "#96dfff",
};

type StorySites = Pick<RunState, "research" | "treatment" | "wardenPursuit" | "wardenFinale">;
const noSites: StorySites = {};

/** Where the Warden's story is worked on in the street; nowhere before the building is secured. */
function storySites(run: RunState): StorySites {
  return awaitsBuilding(run) ? noSites : run;
}

function drawSites(brush: Brush, run: RunState): void {
  const { breach, afterlight, coastal, operation } = run;
  const { wardenPursuit, wardenFinale } = storySites(run);
  if (breach?.phase === "available") stamp(brush, breach.door, marks.door);
  if (afterlight?.phase === "survey" || afterlight?.phase === "uplink") {
    stamp(brush, afterlightSite(afterlight), marks.afterlight);
  }
  if (coastal && isMarkerActive(run, "coast")) stamp(brush, coastalTarget(coastal), marks.coast);
  if (operation && isMarkerActive(run, "operation")) stamp(brush, operationTarget(operation), marks.operation);
  if (isMissionOpen(wardenPursuit)) stamp(brush, researchTarget(wardenPursuit), marks.pursuit);
  if (!isMissionOpen(wardenFinale)) return;
  stamp(brush, finaleTarget(run), marks.finale);
  for (const enemy of run.zombies) {
    if (wardenFinale.guards.includes(enemy.id)) stamp(brush, enemy, marks.finaleGuard);
  }
}

function drawSupport(brush: Brush, run: RunState, roofs: readonly Roof[]): void {
  const { defense, brotherhood, allies, detour, lookout, driver } = run;
  stamp(brush, defense, defense?.charges ? marks.grid : marks.spentGrid);
  stamp(brush, brotherhood?.station, allies?.medic === "ready" ? marks.station : marks.spentStation);
  if (isMissionOpen(detour) && detour.phase !== "dormant") stamp(brush, detour, marks.salvage);
  const roof = lookout && lookout.roof !== null && roofs.at(lookout.roof);
  if (roof) stamp(brush, lookoutPerch(roof), lookout.rounds > 0 ? marks.lookout : marks.spentLookout);
  if (driver?.route && (driver.phase === "warning" || driver.phase === "driving")) {
    drawLine(brush, driver.route, lines.driver);
    stamp(brush, driverPosition(driver), driver.blocked ? marks.blockedDriver : marks.driver);
  }
}

function drawRoute(brush: Brush, { points, marker }: GuidanceRoute): void {
  drawLine(brush, points, lines.routeUnderlay);
  drawLine(brush, points, { ...lines.route, color: routeColors[marker] ?? lines.route.color });
}

function drawStreet(brush: Brush, { zombies, bossArrival, pickups }: RunState): void {
  for (const enemy of zombies) {
    if (enemy.kind === "boss") stamp(brush, enemy, marks.boss);
    else dot(brush, enemy, enemyDot.size, enemyDot.color);
  }
  stamp(brush, bossArrival, marks.bossArrival);
  for (const pickup of pickups) stamp(brush, pickup, marks.pickup);
}

function drawDog(brush: Brush, run: RunState): void {
  if (run.companion?.phase !== "away") stamp(brush, run.companion, marks.dog);
  const find = favourPickup(run);
  if (!find) return;
  drawLine(brush, [run.player, find], lines.dogFind);
  stamp(brush, find, marks.dogFind);
}

function drawStations(brush: Brush, run: RunState): void {
  const { wardenCure, relay } = run;
  const { treatment } = storySites(run);
  if (treatment?.phase === "active") stamp(brush, treatment, marks.treatment);
  if (isMissionOpen(wardenCure)) stamp(brush, cureTarget(wardenCure), marks.cure);
  if (isRelayActive(relay)) stamp(brush, relay, relay?.jammed ? marks.jammedRelay : marks.relay);
}

function drawConvoy(brush: Brush, { convoy }: RunState): void {
  if (!isMissionOpen(convoy)) return;
  drawLine(brush, [convoy, ...convoy.route.slice(convoy.next)], lines.convoy);
  stamp(brush, convoy.route.at(-1), marks.convoyExit);
  stamp(brush, convoy, convoy.blocked === "threat" ? marks.threatenedConvoy : marks.convoy, convoy.angle);
}

function drawRescues(brush: Brush, run: RunState): void {
  const { rescue, breach, shopRescue, family, wardenRecovery } = run;
  stamp(brush, rescue?.exit, marks.exit);
  if (isRescueOpen(rescue)) stamp(brush, rescue, marks.survivor);
  drawConvoy(brush, run);
  if (breach?.phase === "available") stamp(brush, breach.door, marks.doorFrame);
  if (isMissionOpen(shopRescue) && !(run.breachCampaign && shopRescue.phase === "sealed")) {
    stamp(brush, shopRescue.patient, marks.shopkeeper);
  }
  if (isMissionOpen(family)) {
    stamp(brush, family.members[0], marks.firstSibling);
    stamp(brush, family.members[1], marks.secondSibling);
  }
  if (rescue?.phase === "escort" && rescue.task?.kind === "medical" && !rescue.task.collected) {
    stamp(brush, rescue.task.kit, marks.kit);
  }
  if (isMissionOpen(wardenRecovery)) {
    stamp(brush, wardenRecovery.patient, marks.warden);
    stamp(brush, wardenRecovery.patient.exit, marks.wardenExit);
  }
}

/** All that moves or comes and goes; later marks cover earlier ones. */
export function drawMarks(brush: Brush, run: RunState, roofs: readonly Roof[], route: GuidanceRoute | null): void {
  drawSites(brush, run);
  drawSupport(brush, run, roofs);
  if (route && run.phase === "playing") drawRoute(brush, route);
  drawStreet(brush, run);
  const { research } = storySites(run);
  if (isMissionOpen(research)) stamp(brush, researchTarget(research), marks.research);
  drawDog(brush, run);
  drawStations(brush, run);
  drawRescues(brush, run);
  stamp(brush, run.player, marks.hero, run.player.angle);
}
