import { fieldOf } from "../core/saves/fields";
import type { FieldRule, StoredRun } from "../core/saves/valid-run";
import { hasLake } from "../core/street/district-layout";
import { districts } from "../core/tables";
import { isValidBreach } from "../interior/valid-breach";
import { isValidCoastal } from "./field/coastal";
import { isValidOperation, operationKind } from "./field/operation";
import { isValidRelay } from "./field/relay";
import { isValidSalvage } from "./field/salvage";
import { isValidRescue } from "./kit/valid-rescue";
import { isValidQuestPrizes } from "./prizes";
import { isValidBrotherhood } from "./rescues/brotherhood";
import { isValidConvoy } from "./rescues/convoy";
import { isValidFamily } from "./rescues/family";
import { isValidShopRescue } from "./rescues/shop-rescue";
import { isValidAfterlight } from "./warden/afterlight";
import { isValidWardenCampaign, type WardenCampaign } from "./warden/campaign";
import { isValidWardenCure } from "./warden/cure";
import { isValidWardenFinale } from "./warden/finale";
import { isValidWardenRecovery } from "./warden/recovery";
import { isValidResearch } from "./warden/research";
import { isValidTreatment } from "./warden/treatment";

/** Each mission's own check, and what ties its record to the rest of a stored run. */
export const missionRules = {
  brotherhood: isValidBrotherhood,
  relay: isValidRelay,
  rescue: (rescue, run) => isValidRescue(rescue, run.district, run.brotherhood !== undefined),
  family: (family, run) => isValidFamily(family) && followsRescue(run, 0, 3),
  shopRescue: (shop, run) => isValidShopRescue(shop) && followsRescue(run, 0, 2),
  convoy: (convoy, run) => isValidConvoy(convoy) && followsRescue(run, 1, 3),
  questPrizes: (prizes, run) =>
    isValidQuestPrizes(prizes) &&
    Object.keys(prizes).every((key) => isComplete(run[key === "shop" ? "shopRescue" : key])),
  detour: isValidSalvage,
  coastal: (coastal, run) => isValidCoastal(coastal) && hasLake(run.district),
  operation: (operation, run) => isValidOperation(operation) && operation.kind === operationKind(run.district),
  breachCampaign: (flag) => flag === true,
  breach: (breach, run) => isValidBreach(breach, run.district) && run.breachCampaign === true,

  research: isValidResearch,
  treatment: (treatment, run) => isValidTreatment(treatment) && run.district === districts.blackwater,
  wardenAwaited: (flag, run) => flag === true && run.district === districts.blackwater,
  wardenRecovery: fitsRecovery,
  // The Warden's two stories exclude each other.
  wardenCure: (cure, run) =>
    isValidWardenCure(cure) &&
    run.district === districts.blackwater &&
    run.wave >= 3 &&
    run.wardenCampaign === undefined,
  afterlight: isValidAfterlight,
  wardenCampaign: isValidWardenCampaign,
  wardenCampaignNotice: (flag, run) => flag === true && run.wardenCampaign !== undefined,
  wardenPursuit: (pursuit, run) =>
    isValidResearch(pursuit) && run.district === districts.portDover && hasReached(run, "prototype"),
  wardenFinale: fitsFinale,
} satisfies Record<string, FieldRule>;

function isComplete(mission: unknown): boolean {
  return fieldOf(mission, "phase") === "complete";
}

function followsRescue(run: StoredRun, district: number, firstWave: number): boolean {
  return run.district === district && run.wave >= firstWave && isComplete(run.rescue);
}

function hasReached(run: StoredRun, flag: keyof WardenCampaign): boolean {
  return fieldOf(run.wardenCampaign, flag) === true;
}

function holdsWarden({ zombies }: StoredRun, id: number): boolean {
  return (
    Array.isArray(zombies) &&
    zombies.some((enemy) => fieldOf(enemy, "id") === id && fieldOf(enemy, "kind") === "founder")
  );
}

function fitsRecovery(recovery: unknown, run: StoredRun): boolean {
  if (!isValidWardenRecovery(recovery)) return false;
  const inPlace =
    run.wardenCampaign === undefined
      ? run.district === districts.blackwater && !recovery.fieldAid
      : run.district === districts.turkeyPoint;
  return inPlace && (recovery.phase === "complete" || holdsWarden(run, recovery.commander));
}

function fitsFinale(finale: unknown, run: StoredRun): boolean {
  if (!isValidWardenFinale(finale) || run.district !== districts.turkeyPoint || !hasReached(run, "located"))
    return false;
  if (finale.phase === "complete")
    return run.bossDefeated && hasReached(run, "cured") && isComplete(run.wardenRecovery);
  if (finale.phase === "extract" && !run.bossDefeated) return false;
  return finale.commander === undefined || holdsWarden(run, finale.commander);
}
