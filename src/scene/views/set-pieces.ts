import type { CompanionRecord } from "../../combat/companion/companion";
import type { BossArrival } from "../../combat/enemies/boss";
import type { Enemy } from "../../combat/enemies/enemy";
import type { FuelDrum } from "../../combat/hazards/fuel-drums";
import type { FirePatch } from "../../combat/hazards/ground-fire";
import type { KickRack, KickRackLayout } from "../../combat/hazards/kick-rack";
import type { ServiceAlleyLayout, Shortcut } from "../../combat/hazards/service-alley";
import type { Distraction } from "../../combat/support/decoy";
import type { RecordId, RecordSite } from "../../core/progress/street-records";
import type { Blast, PlayerState, RunState } from "../../core/run-state";
import { emptyStationView } from "../../effects/set-pieces/stations/research-station";
import { type CoastalMission, coastalConfig, coastalGuidance, coastalRadius } from "../../missions/field/coastal";
import type { RelayMission } from "../../missions/field/relay";
import type { EscortRecord } from "../../missions/kit/escort";
import type { ConvoyMission } from "../../missions/rescues/convoy-road";
import type { FamilyMission } from "../../missions/rescues/family";
import type { ShopRescueMission } from "../../missions/rescues/shop-rescue";
import { type AfterlightMission, afterlightGuidance } from "../../missions/warden/afterlight";
import type { WardenCureMission } from "../../missions/warden/cure";
import type { WardenRecoveryMission } from "../../missions/warden/recovery";
import type { ResearchMission } from "../../missions/warden/research";
import type { TreatmentMission } from "../../missions/warden/treatment";
import type { BattlefieldGraphics } from "../graphics";

const spentWreck = { height: 0.68, tilt: 0.06 } as const; // share, rad

const none: never[] = [];
const afterlightView = emptyStationView();
const coastalView = emptyStationView();

export function renderRockets(this: BattlefieldGraphics, blasts: readonly Blast[]): void {
  this.layers.rockets.update(blasts, this.reduced);
  this.layers.ordnance.update(blasts, this.reduced);
}

export function renderFuelDrums(
  this: BattlefieldGraphics,
  drums: readonly FuelDrum[] = none,
  threats?: ReadonlySet<number>,
  patches: readonly FirePatch[] = none,
): void {
  this.layers.fuelDrums.update(drums, threats);
  this.layers.fuelFire.setState(drums, patches, this.lowQuality, this.reduced);
}

export function renderHazards(this: BattlefieldGraphics, run: RunState, practice = false): void {
  const scenery = practice ? undefined : run.scenery;
  this.layers.streetHazards.update(this.world.hazardSites, scenery, run.time, this.reduced);
  this.world.wrecks.forEach((wreck, id) => {
    if (!wreck) return;
    const spent = scenery?.props.some((prop) => prop.id === id && prop.spent);
    wreck.scale.y = spent ? spentWreck.height : 1;
    wreck.rotation.z = spent ? spentWreck.tilt : 0;
  });
}

export function renderHolyChain(this: BattlefieldGraphics, player: PlayerState): void {
  this.layers.holyChain.update(player, this.reduced);
}

export function renderDecoy(this: BattlefieldGraphics, decoy: Distraction | undefined): void {
  this.layers.noiseDecoy.update(decoy, this.reduced);
}

export function renderFinale(
  this: BattlefieldGraphics,
  arrival: BossArrival | undefined,
  enemies: readonly Enemy[],
): void {
  this.layers.finale.update(arrival, enemies, this.reduced);
}

export function renderShortcut(
  this: BattlefieldGraphics,
  shortcut: Shortcut | undefined,
  layout: ServiceAlleyLayout | undefined,
  companion: CompanionRecord | undefined,
  working: boolean,
): void {
  this.layers.shortcut.update(shortcut, layout, companion, working);
}

export function renderKickRack(
  this: BattlefieldGraphics,
  rack: KickRack | undefined,
  layout: KickRackLayout | undefined,
  warned: boolean,
  dt: number,
): void {
  this.layers.kickRack.update(rack, layout, warned, dt, this.reduced);
}

export function renderCompanion(this: BattlefieldGraphics, companion: CompanionRecord | undefined, dt: number): void {
  this.layers.companion.update(companion, dt, this.reduced, this.hero.player.position);
}

export function renderLookout(this: BattlefieldGraphics, run: RunState | undefined, dt: number): void {
  this.layers.lookout.update(run, this.roofs, dt, this.reduced, this.camera);
}

export function renderDriver(this: BattlefieldGraphics, run: RunState | undefined, dt: number): void {
  this.layers.driver.update(run, dt, this.reduced, this.camera, this.layers.threats.labelSprites);
}

export function renderDefense(this: BattlefieldGraphics, run: RunState | undefined): void {
  this.layers.streetDefense.update(run, this.reduced);
  this.layers.brothers.update(run, this.reduced);
}

export function renderRelay(this: BattlefieldGraphics, relay: RelayMission | undefined, dt: number): void {
  this.layers.rescueRelay.update(relay, dt, this.reduced, this.hero.player.position);
}

export function renderSurvivor(
  this: BattlefieldGraphics,
  rescue: EscortRecord | undefined,
  dt: number,
  companion: CompanionRecord | undefined,
  run: RunState,
): void {
  this.layers.survivorRescue.update(rescue, dt, this.reduced, this.hero.player.position, companion, run);
}

export function renderFamily(this: BattlefieldGraphics, family: FamilyMission | undefined, dt: number): void {
  this.layers.family.update(family, dt, this.reduced, this.hero.player.position);
}

export function renderShop(
  this: BattlefieldGraphics,
  shop: ShopRescueMission | undefined,
  dt: number,
  run: RunState,
): void {
  this.layers.shop.update(shop, dt, this.reduced, this.camera, this.hero.player.position, run);
}

export function renderResearch(
  this: BattlefieldGraphics,
  research: ResearchMission | undefined,
  dt: number,
  afterlight: AfterlightMission | undefined,
  coastal: CoastalMission | undefined,
): void {
  const { layers, reduced } = this;
  const radius = coastal ? coastalRadius(coastal) : coastalConfig.radius;
  layers.research.update(afterlightGuidance(afterlight, afterlightView) ?? research, dt, reduced);
  layers.coastalResearch.update(coastalGuidance(coastal, coastalView), dt, reduced, radius);
  layers.coastalPickup.update(this.district, coastal, dt, reduced);
}

export function renderOperation(this: BattlefieldGraphics, run: RunState | undefined, dt: number): void {
  this.layers.operation.update(run, dt, this.reduced);
}

export function renderTreatment(this: BattlefieldGraphics, treatment: TreatmentMission | undefined, dt: number): void {
  this.layers.treatment.update(treatment, dt, this.reduced);
}

export function renderRecovery(
  this: BattlefieldGraphics,
  recovery: WardenRecoveryMission | undefined,
  companion: CompanionRecord | undefined,
  dt: number,
): void {
  this.layers.recovery.update(recovery, companion, dt, this.reduced);
}

export function renderCure(
  this: BattlefieldGraphics,
  cure: WardenCureMission | undefined,
  companion: CompanionRecord | undefined,
  dt: number,
): void {
  this.layers.cure.update(cure, companion, dt, this.reduced);
}

export function renderWardenCampaign(this: BattlefieldGraphics, run: RunState | undefined, dt: number): void {
  this.layers.wardenCampaign.update(run, dt, this.reduced);
}

export function renderSalvage(this: BattlefieldGraphics, run: RunState | undefined): void {
  this.layers.salvage.update(run);
}

export function renderConvoy(this: BattlefieldGraphics, convoy: ConvoyMission | undefined, dt: number): void {
  this.layers.convoy.update(convoy, dt, this.reduced);
}

export function renderMemories(
  this: BattlefieldGraphics,
  sites: readonly RecordSite[],
  collected: readonly RecordId[] | undefined,
  active: boolean,
): void {
  this.layers.memories.update(sites, collected, active);
}
