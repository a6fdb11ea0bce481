import type { CompanionView } from "../combat/companion";
import type { Sight } from "../combat/sight";
import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { EscortRecord } from "./escort";
import type { ObjectiveCard } from "./framework";
import { isMissionOpen } from "./framework";

/** What the district's specialist has to do before he is safe. */
export interface RescueTask {
  kind: "power" | "shutter" | "medical";
  workshop?: true; // Marrek's longer power repair
  kit?: Point; // medical only
  collected?: boolean; // medical only
}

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

/** Seconds of work at the exit, and how much of it Wobbin may take over. */
export const rescueTaskConfig = { workshop: 12, power: 6, shutter: 5, assistLimit: 3, assistRate: 1.5 } as const;

export const taskResults = {
  power: { sign: "POWER RESTORED", detail: "The mechanic has the shelter lights running again." },
  shutter: { sign: "ACCESS RESTORED", detail: "The engineer keeps the evacuation entrance open." },
  medical: { sign: "MEDIC ON SITE", detail: "The medic has set up a trauma station at evacuation." },
  safe: { sign: "SURVIVOR SAFE", detail: "Another person made it out." },
} as const;

export function survivorFor(district: number): DistrictSurvivor {
  return districtSurvivors[district] ?? districtSurvivors[0];
}

export function isRescueOpen(rescue: EscortRecord | undefined): boolean {
  return isMissionOpen(rescue);
}

/** The panel beside the exit, and where Wobbin stands to work on it. */
export function repairPoints(rescue: EscortRecord): { panel: Point & { y: number }; stand: Point } {
  const { x, z } = rescue.exit;
  return rescue.task?.kind === "shutter"
    ? { panel: { x: x + 1.65, y: 0.84, z: z - 1.7 }, stand: { x: x + 0.9, z: z - 1.5 } }
    : { panel: { x: x - 1.3, y: 0.84, z: z - 0.48 }, stand: { x: x - 1.3, z: z + 0.25 } };
}

export function isCompanionRepairing(run: RunState, clear?: Sight): boolean {
  return notBuilt("isCompanionRepairing", false);
}

/** The seconds that Wobbin's help adds to this step of the hold. */
export function companionRepairBonus(run: RunState, step: number, clear: Sight): number {
  return notBuilt("companionRepairBonus", 0);
}

/** True while this job holds Wobbin for the step. */
export function moveCompanionToRescuePanel(run: RunState, dt: number, access: CompanionView): boolean {
  return notBuilt("moveCompanionToRescuePanel", false);
}

export function survivorObjective(run: RunState): ObjectiveCard | null {
  return notBuilt("survivorObjective", null);
}

export function updateSurvivor(this: WrackfenGame, dt: number): void {
  notBuilt("updateSurvivor");
}
