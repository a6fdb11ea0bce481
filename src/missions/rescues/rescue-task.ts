import type { CompanionRecord, CompanionView } from "../../combat/companion/companion";
import { type Point, planarDistance } from "../../core/geometry";
import { isFighting, type RunState, ruleStep } from "../../core/run-state";
import type { Sight } from "../../core/street/sight";
import { isFreeForWork, sendToPanel, spendAssist } from "../companion/companion-work";
import type { EscortRecord } from "../kit/escort";
import { isThreatened } from "../kit/work";

/** What the district's specialist has to do before he is safe. */
export interface RescueTask {
  kind: "power" | "shutter" | "medical";
  workshop?: true; // Marrek's longer power repair
  kit?: Point; // medical only
  collected?: boolean; // medical only
}

/** Seconds of work at the exit, and how much of it Wobbin may take over. */
export const rescueTaskConfig = { workshop: 12, power: 6, shutter: 5, assistLimit: 3, assistRate: 1.5 } as const;

/** Metres from the exit within which an enemy stops a repair. */
export const repairThreat = { power: 3.8, shutter: 4.4 } as const;

/** Metres around the exit, the specialist and the hero for a repair that Wobbin may join. */
const companionRepairConfig = { radius: 2.6, range: 8, survivorThreat: 3.2, threat: 7 } as const;

export const taskResults = {
  power: { sign: "POWER RESTORED", detail: "The mechanic has the shelter lights running again." },
  shutter: { sign: "ACCESS RESTORED", detail: "The engineer keeps the evacuation entrance open." },
  medical: { sign: "MEDIC ON SITE", detail: "The medic has set up a trauma station at evacuation." },
  safe: { sign: "SURVIVOR SAFE", detail: "Another person made it out." },
} as const;

/** What the mission card calls the work at the exit. */
export function taskLabel(task: RescueTask | undefined): string {
  if (task?.kind === "power") return task.workshop ? "MARREK / BROTHER'S KEEPER" : "RESTORE POWER";
  return task?.kind === "shutter" ? "OPEN SHUTTER" : "EVAC";
}

/** The panel beside the exit, and where Wobbin stands to work on it. */
export function repairPoints(rescue: EscortRecord): { panel: Point & { y: number }; stand: Point } {
  const { x, z } = rescue.exit;
  return rescue.task?.kind === "shutter"
    ? { panel: { x: x + 1.65, y: 0.84, z: z - 1.7 }, stand: { x: x + 0.9, z: z - 1.5 } }
    : { panel: { x: x - 1.3, y: 0.84, z: z - 0.48 }, stand: { x: x - 1.3, z: z + 0.25 } };
}

function isRepairUnderWay({ phase, blocked, task, wobbinWork = 0 }: EscortRecord): boolean {
  if (phase !== "escort" || blocked || !task || task.kind === "medical") return false;
  return wobbinWork < rescueTaskConfig.assistLimit;
}

function isRepairSafe(run: RunState, rescue: EscortRecord, clear: Sight): boolean {
  const { survivorThreat, threat } = companionRepairConfig;
  const atExit = repairThreat[rescue.task?.kind === "shutter" ? "shutter" : "power"];
  return (
    !isThreatened(run, run.player, threat, clear) &&
    !isThreatened(run, rescue, survivorThreat, clear) &&
    !isThreatened(run, rescue.exit, atExit, clear)
  );
}

/** The specialist and Wobbin, when Wobbin may help him with his repair now. */
function repairTeam(run: RunState, clear: Sight): { rescue: EscortRecord; companion: CompanionRecord } | undefined {
  const { rescue, companion, player } = run;
  if (!rescue || !companion || !isFighting(run) || player.vehicle) return;
  if (!isRepairUnderWay(rescue) || !isFreeForWork(companion)) return;
  const { exit } = rescue;
  const isAtExit = (who: Point) => planarDistance(who, exit) <= companionRepairConfig.radius && clear(who, exit);
  if (!isAtExit(player) || !isAtExit(rescue) || !clear(companion, repairPoints(rescue).stand)) return;
  return isRepairSafe(run, rescue, clear) ? { rescue, companion } : undefined;
}

export function canCompanionAssistRescue(run: RunState, clear: Sight): boolean {
  return repairTeam(run, clear) !== undefined;
}

export function isCompanionRepairing(run: RunState, clear: Sight = () => true): boolean {
  return run.companion?.repairing === true && canCompanionAssistRescue(run, clear);
}

/** The seconds that Wobbin's help adds to this step of the hold. */
export function companionRepairBonus(run: RunState, step: number, clear: Sight): number {
  const { rescue, companion } = run;
  if (!rescue || !companion || !isCompanionRepairing(run, clear)) return 0;
  return spendAssist(rescue, companion, step, rescueTaskConfig.assistLimit);
}

/** True while this job holds Wobbin for the step. */
export function moveCompanionToRescuePanel(run: RunState, dt: number, access: CompanionView): boolean {
  const step = ruleStep(dt);
  const team = step > 0 ? repairTeam(run, access.clear) : undefined;
  if (!team) return false;
  const { panel, stand } = repairPoints(team.rescue);
  if (planarDistance(team.companion, stand) > companionRepairConfig.range) return false;
  if (!access.free(stand) || !access.visible(stand)) return false;
  sendToPanel(team.companion, stand, panel, step);
  return true;
}
