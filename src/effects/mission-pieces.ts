/*
 * Declares mission and street set pieces as classes over one generic base, which supplies a hidden
 * root group and an update that calls notBuilt. Each subclass mostly contributes a type: a
 * labelled tuple that becomes the parameter list of its inherited update, so callers are checked
 * against the exact arguments in the exact order. A few add a field or method of their own.
 * Nothing here adds a child to a root or makes one visible.
 */
import { type Camera, Group, type Sprite } from "three";
import type { CompanionRecord } from "../combat/companion";
import type { Roof } from "../core/district-layout";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { SpacePoint } from "../core/services/graphics";
import type { RecordId, RecordSite } from "../core/street-records";
import type { CoastalMission } from "../missions/coastal";
import type { ConvoyMission } from "../missions/convoy";
import type { WardenCureMission } from "../missions/cure";
import type { EscortRecord } from "../missions/escort";
import type { FamilyMission } from "../missions/family";
import type { WardenRecoveryMission } from "../missions/recovery";
import type { RelayMission } from "../missions/relay";
import type { ResearchMission } from "../missions/research";
import type { ShopRescueMission } from "../missions/shop-rescue";
import type { TreatmentMission } from "../missions/treatment";

/** A set piece that shows nothing yet; `Frame` is what its `update` is handed. */
class PlannedPiece<Frame extends unknown[]> {
  /**
   * Object.assign sets the flag on the new group and returns that same group, so root is an
   * ordinary Group that starts hidden.
   */
  readonly root = Object.assign(new Group(), { visible: false });

  /**
   * The rest parameter spreads the tuple, so a subclass declared with [run, reduced] has
   * update(run, reduced) without an override.
   */
  update(...frame: Frame): void {
    // constructor.name is read from the instance, so the one inherited body reports the subclass,
    // for example "StreetGrid.update".
    notBuilt(`${this.constructor.name}.update`);
  }
}

export class RescueRelayDrone extends PlannedPiece<
  [relay: RelayMission | undefined, dt: number, reduced: boolean, hero: Point]
> {}
export class SurvivorRescueProps extends PlannedPiece<
  [
    rescue: EscortRecord | undefined,
    dt: number,
    reduced: boolean,
    hero: Point,
    companion: CompanionRecord | undefined,
    run: RunState,
  ]
> {}
export class FieldOperationSite extends PlannedPiece<[run: RunState | undefined, dt: number, reduced: boolean]> {}
export class TreatmentLab extends PlannedPiece<
  [treatment: TreatmentMission | undefined, dt: number, reduced: boolean]
> {}
export class FinalOperationSite extends PlannedPiece<[run: RunState | undefined, dt: number, reduced: boolean]> {}
export class EvacuationConvoy extends PlannedPiece<[convoy: ConvoyMission | undefined, dt: number, reduced: boolean]> {}
/**
 * The companion comes before dt here but after hero in SurvivorRescueProps. Tuple labels are only
 * names, so callers must follow each piece's order.
 */
export class RecoveryEscortProps extends PlannedPiece<
  [recovery: WardenRecoveryMission | undefined, companion: CompanionRecord | undefined, dt: number, reduced: boolean]
> {}
export class CureRelayStation extends PlannedPiece<
  [cure: WardenCureMission | undefined, companion: CompanionRecord | undefined, dt: number, reduced: boolean]
> {}
export class FamilyRescueProps extends PlannedPiece<
  [family: FamilyMission | undefined, dt: number, reduced: boolean, hero: Point]
> {}
export class StockroomRescueProps extends PlannedPiece<
  [shop: ShopRescueMission | undefined, dt: number, reduced: boolean, camera: Camera, hero: Point, run: RunState]
> {}
export class RescueDriverProps extends PlannedPiece<
  [run: RunState | undefined, dt: number, reduced: boolean, camera: Camera, otherLabels: readonly Sprite[]]
> {}
export class StreetGrid extends PlannedPiece<[run: RunState | undefined, reduced: boolean]> {}
export class BrothersSupportProps extends PlannedPiece<[run: RunState | undefined, reduced: boolean]> {}
export class SalvageCrate extends PlannedPiece<[run: RunState | undefined]> {}
export class ArchiveRecordPanels extends PlannedPiece<
  [sites: readonly RecordSite[], collected: readonly RecordId[] | undefined, active: boolean]
> {}

/**
 * The optional last element lets update be called with three or four arguments.
 */
export class ResearchStation extends PlannedPiece<
  [view: ResearchMission | undefined, dt: number, reduced: boolean, radius?: number]
> {
  /**
   * The parameter property is assigned once super() has returned, so root exists before tint does.
   */
  constructor(readonly tint = 0xc3b0ff) {
    super();
  }
}

export class LakeshoreRescueCraft extends PlannedPiece<
  [district: number, coastal: CoastalMission | undefined, dt: number, reduced: boolean]
> {
  /**
   * Unlike root, this group starts visible, which is three's default.
   */
  readonly craft = new Group();

  clear(): void {
    notBuilt("LakeshoreRescueCraft.clear");
  }
}

export class RooftopLookout extends PlannedPiece<
  [run: RunState | undefined, roofs: readonly Roof[], dt: number, reduced: boolean, camera: Camera]
> {
  shot(target: SpacePoint, reduced: boolean): void {
    notBuilt("RooftopLookout.shot");
  }
}
