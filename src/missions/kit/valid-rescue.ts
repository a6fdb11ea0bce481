import { timerRounding } from "../../core/run-state";
import { isAbsentOr, isBoolean, isListOf, isNumberIn, isOneOf, isPointWithin, isRecord } from "../../core/saves/fields";
import { districts } from "../../core/tables";
import { type RescueTask, rescueTaskConfig } from "../rescues/rescue-task";
import { type EscortRecord, rescueConfig, taskSeconds } from "./escort";
import { isSite } from "./sites";
import { blockedReasons } from "./work";

const angleLimit = 1e6;

function isSoundEscort(value: unknown): value is EscortRecord {
  if (!isRecord(value)) return false;
  const { phase, progress, path, blocked } = value;
  const sound =
    isPointWithin(value, phase === "escort" ? 49 : 45) &&
    isNumberIn(value.angle) &&
    isSite(value.exit) &&
    isOneOf(blocked, blockedReasons) &&
    isNumberIn(progress, 0, rescueConfig.seconds) &&
    isListOf(path, phase === "escort" ? rescueConfig.pathLimit : 0, isPointWithin);
  if (!sound) return false;
  if (phase === "complete") return progress === rescueConfig.seconds && blocked === "";
  return phase === "waiting" ? progress === 0 : phase === "escort" && progress !== rescueConfig.seconds;
}

/** Anybody under escort but the specialist. */
export function isValidFollower(value: unknown): value is EscortRecord {
  if (!isSoundEscort(value)) return false;
  return isNumberIn(value.angle, -angleLimit, angleLimit) && value.task === undefined && value.wobbinWork === undefined;
}

function fitsTask(task: unknown, { phase, progress }: EscortRecord, district: number, hasBrothers: boolean): boolean {
  if (!isRecord(task)) return false;
  const { kind, workshop, collected } = task;
  const hasWorkshop = kind === "power" && district === districts.riverside && hasBrothers;
  if (!isAbsentOr(workshop, (flag) => flag === true && hasWorkshop)) return false;
  if (kind === "power") return isOneOf(district, [districts.riverside, districts.turkeyPoint]);
  if (kind === "shutter") return isOneOf(district, [districts.ironworks, districts.portDover]);
  if (kind !== "medical" || district < districts.blackwater || !isSite(task.kit) || !isBoolean(collected)) return false;
  return collected ? phase !== "waiting" : progress === 0;
}

/** Wobbin can't have done more of the repair than is done. */
function fitsAssist(work: unknown, { phase, progress }: EscortRecord, task: RescueTask | undefined): boolean {
  const { assistLimit, assistRate } = rescueTaskConfig;
  if (!task || task.kind === "medical" || phase === "waiting" || !isNumberIn(work, 0, assistLimit)) return false;
  return (Number(work) * assistRate * rescueConfig.seconds) / taskSeconds(task) <= progress + timerRounding;
}

/** The district's specialist, with his task. */
export function isValidRescue(value: unknown, district: number, hasBrothers: boolean): value is EscortRecord {
  return (
    isSoundEscort(value) &&
    isAbsentOr(value.task, (task) => fitsTask(task, value, district, hasBrothers)) &&
    isAbsentOr(value.wobbinWork, (work) => fitsAssist(work, value, value.task))
  );
}
