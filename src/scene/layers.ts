import type { Object3D } from "three";
import { zeroDelay } from "../drawing/loading/warming";
import { DivineIntervention } from "../effects/divine/divine-intervention";
import { HolyChain } from "../effects/divine/holy-chain";
import { BlastClouds } from "../effects/fire/blast-clouds";
import { FuelFire } from "../effects/fire/fuel-fire";
import { WreckAtmosphere } from "../effects/fire/wreck-atmosphere";
import { BattleMarks } from "../effects/ground/battle-marks";
import { TacticalRings } from "../effects/ground/rings";
import { TireTrails } from "../effects/ground/tire-trails";
import { TacticalFuelDrums } from "../effects/hazards/fuel-drums";
import { ServiceAlleyGate } from "../effects/hazards/service-alley-gate";
import { BreakableStockRack } from "../effects/hazards/stock-rack";
import { StreetHazardVisuals } from "../effects/hazards/street-hazards";
import { EvacuationConvoy } from "../effects/set-pieces/rescues/evacuation-convoy";
import { FamilyRescueProps } from "../effects/set-pieces/rescues/family-rescue";
import { LakeshoreRescueCraft } from "../effects/set-pieces/rescues/rescue-craft";
import { StockroomRescueProps } from "../effects/set-pieces/rescues/stockroom-rescue";
import { SurvivorRescueProps } from "../effects/set-pieces/rescues/survivor-rescue";
import { CureRelayStation } from "../effects/set-pieces/stations/cure-relay";
import { FieldOperationSite } from "../effects/set-pieces/stations/field-operation";
import { FinalOperationSite } from "../effects/set-pieces/stations/final-operation";
import { RecoveryEscortProps } from "../effects/set-pieces/stations/recovery-escort";
import { RescueRelayDrone } from "../effects/set-pieces/stations/relay-drone";
import { ResearchStation } from "../effects/set-pieces/stations/research-station";
import { TreatmentLab } from "../effects/set-pieces/stations/treatment-lab";
import { BrothersSupportProps } from "../effects/set-pieces/street/brothers-support";
import { ArchiveRecordPanels } from "../effects/set-pieces/street/record-panels";
import { RescueDriverProps } from "../effects/set-pieces/street/rescue-driver";
import { RooftopLookout } from "../effects/set-pieces/street/rooftop-lookout";
import { SalvageCrate } from "../effects/set-pieces/street/salvage-crate";
import { StreetGrid } from "../effects/set-pieces/street/street-grid";
import { AirstrikeMarkers } from "../effects/support/airstrike-markers";
import { ThrownNoiseDecoy } from "../effects/support/noise-decoy";
import { SpecialEnemyWarnings } from "../effects/warnings/enemy-warnings";
import { FinaleWarnings } from "../effects/warnings/finale-warnings";
import { WardenFlankingOrders } from "../effects/warnings/flanking-orders";
import { SpecialAttackResponse } from "../effects/warnings/special-attacks";
import { BallisticPresentation } from "../effects/weapons/ballistics";
import { WeaponCasings } from "../effects/weapons/casings";
import { CombatFeedback } from "../effects/weapons/combat-feedback";
import { FlamethrowerStream } from "../effects/weapons/flame-stream";
import { GroundOrdnance } from "../effects/weapons/ordnance";
import { StreakParticles } from "../effects/weapons/particles";
import { RocketProjectiles } from "../effects/weapons/rockets";
import { CompanionModel } from "../models/companion/companion-model";
import { TownWeather } from "./light/weather";

const coastalTint = 0x80e1d4;

type Layer = { readonly root: Object3D } | { readonly mesh: Object3D };

export type Layers = Awaited<ReturnType<typeof createLayers>>;

/** For what takes long to build: all in one go, it would hold up the film that plays meanwhile. */
async function inTurn<Built>(Kind: new () => Built): Promise<Built> {
  await zeroDelay();
  return new Kind();
}

/** Everything that is laid over the town. Each layer is made once and stays in the scene, empty or not. */
export async function createLayers() {
  return {
    weather: new TownWeather(),
    atmosphere: new WreckAtmosphere(),

    feedback: new CombatFeedback(),
    ballistics: new BallisticPresentation(),
    ejections: new WeaponCasings(),
    blastClouds: new BlastClouds(),
    flames: new FlamethrowerStream(),
    particles: new StreakParticles(),
    battleMarks: new BattleMarks(),
    rings: new TacticalRings(),
    tireTrails: new TireTrails(),
    fuelFire: new FuelFire(),

    fuelDrums: new TacticalFuelDrums(),
    streetHazards: new StreetHazardVisuals(),
    rockets: new RocketProjectiles(),
    ordnance: new GroundOrdnance(),
    holyChain: new HolyChain(),
    noiseDecoy: new ThrownNoiseDecoy(),
    shortcut: await inTurn(ServiceAlleyGate),
    kickRack: new BreakableStockRack(),

    threats: await inTurn(SpecialEnemyWarnings),
    enemyEffects: new SpecialAttackResponse(),
    wardenOrders: new WardenFlankingOrders(),
    finale: new FinaleWarnings(),

    supportEffects: new AirstrikeMarkers(),
    divineStorm: await inTurn(DivineIntervention),
    companion: await inTurn(CompanionModel),
    lookout: await inTurn(RooftopLookout),
    driver: await inTurn(RescueDriverProps),
    streetDefense: new StreetGrid(),
    brothers: await inTurn(BrothersSupportProps),

    rescueRelay: await inTurn(RescueRelayDrone),
    survivorRescue: await inTurn(SurvivorRescueProps),
    family: await inTurn(FamilyRescueProps),
    shop: await inTurn(StockroomRescueProps),
    research: new ResearchStation(),
    coastalResearch: new ResearchStation(coastalTint),
    coastalPickup: await inTurn(LakeshoreRescueCraft),
    operation: new FieldOperationSite(),
    treatment: new TreatmentLab(),
    recovery: new RecoveryEscortProps(),
    cure: new CureRelayStation(),
    wardenCampaign: new FinalOperationSite(),
    salvage: new SalvageCrate(),
    convoy: new EvacuationConvoy(),
    memories: new ArchiveRecordPanels(),
  } as const satisfies Record<string, Layer>;
}

/** What a new or restored run must not inherit. */
const fleetingLayers = [
  "threats",
  "holyChain",
  "fuelFire",
  "ordnance",
  "companion",
  "coastalPickup",
  "finale",
  "wardenOrders",
  "tireTrails",
  "rings",
  "particles",
  "feedback",
  "ejections",
  "ballistics",
  "enemyEffects",
  "flames",
  "rockets",
  "blastClouds",
  "battleMarks",
  "divineStorm",
  "kickRack",
] as const;

export function layerRoots(layers: Layers): Object3D[] {
  return Object.values<Layer>(layers).map((layer) => ("root" in layer ? layer.root : layer.mesh));
}

export function clearLayers(layers: Layers): void {
  for (const name of fleetingLayers) layers[name].clear();
}

/** Ages the pooled effects. */
export function advanceLayers(layers: Layers, dt: number, reduced: boolean, highQuality: boolean): void {
  layers.atmosphere.update(dt, reduced, highQuality);
  layers.particles.update(dt);
  layers.feedback.update(dt, reduced);
  layers.ejections.update(dt, reduced);
  layers.ballistics.update(dt, reduced);
  layers.enemyEffects.update(dt, reduced);
  layers.flames.update(dt, reduced);
  layers.fuelFire.update(dt);
  layers.blastClouds.update(dt);
  layers.battleMarks.update(dt);
  layers.rings.update(dt);
}
