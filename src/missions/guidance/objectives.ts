import type { WrackfenGame } from "../../core/game";
import type { RunState } from "../../core/run-state";
import type { Sight } from "../../core/street/sight";
import { districts, rowsOf } from "../../core/tables";
import { coastalObjective } from "../field/coastal";
import { operationObjective } from "../field/operation";
import { relayObjective } from "../field/relay";
import { salvageObjective } from "../field/salvage";
import type { MissionMarker, ObjectiveCard } from "../framework";
import { awaitsBuilding, workSight } from "../kit/work";
import { convoyObjective } from "../rescues/convoy";
import { familyObjective } from "../rescues/family";
import { shopRescueObjective } from "../rescues/shop-rescue";
import { survivorObjective } from "../rescues/survivor";
import { afterlightObjective } from "../warden/afterlight";
import { wardenCureObjective } from "../warden/cure";
import { finaleObjective } from "../warden/finale";
import { wardenRecoveryObjective } from "../warden/recovery";
import { pursuitObjective, researchObjective } from "../warden/research";
import { treatmentObjective } from "../warden/treatment";

/** The building's door has a rank of its own in the guidance. */
export type StreetMarker = Exclude<MissionMarker, "breach">;

/** Of two cards equally near, the earlier one gets the focus. */
const streetObjectives = rowsOf<StreetMarker, (run: RunState, clear: Sight) => ObjectiveCard | null>({
  relay: relayObjective,
  survivor: survivorObjective,
  family: familyObjective,
  shop: shopRescueObjective,
  convoy: convoyObjective,
  detour: salvageObjective,
  research: researchObjective,
  treatment: treatmentObjective,
  recovery: wardenRecoveryObjective,
  cure: wardenCureObjective,
  afterlight: afterlightObjective,
  coast: coastalObjective,
  operation: operationObjective,
  pursuit: pursuitObjective,
  "warden-finale": finaleObjective,
});

/** By district: the mission that is worked on inside the building. */
export const doneIndoors: readonly StreetMarker[] = ["shop", "research", "treatment", "pursuit", "warden-finale"];

const medicLead = {
  district: districts.blackwater,
  title: "Find the medic / Warden treatment",
  detail: "Reach the orange ring on foot. The medic knows the treatment protocol.",
} as const;

/** Before the building is secured, its door stands for the mission. */
export function waitsForBuilding(run: RunState, marker: string): boolean {
  if (!awaitsBuilding(run) || marker !== doneIndoors[run.district]) return false;
  return marker !== "shop" || run.shopRescue?.phase === "sealed";
}

function leadsToMedic({ state, treatmentLead }: WrackfenGame): boolean {
  return treatmentLead && state.district === medicLead.district && state.rescue?.phase === "waiting";
}

/** The card of each street mission that has something for the hero to do now. */
export function offeredObjectives(game: WrackfenGame): Map<StreetMarker, ObjectiveCard> {
  const run = game.state;
  const clear = workSight(game);
  const offers = new Map<StreetMarker, ObjectiveCard>();
  for (const [marker, objective] of streetObjectives) {
    const card = objective(run, clear);
    if (card && !waitsForBuilding(run, marker)) offers.set(marker, card);
  }
  const specialist = offers.get("survivor");
  if (specialist?.step === "meet" && leadsToMedic(game)) {
    offers.set("survivor", { ...specialist, title: medicLead.title, detail: medicLead.detail });
  }
  return offers;
}
