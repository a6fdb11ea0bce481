import type { Object3D } from "three";
import { AirstrikeMarkers } from "../effects/airstrike-markers";
import { BallisticPresentation } from "../effects/ballistics";
import { BattleMarks } from "../effects/battle-marks";
import { BlastClouds } from "../effects/blast-clouds";
import { WeaponCasings } from "../effects/casings";
import { CombatFeedback } from "../effects/combat-feedback";
import { DivineIntervention } from "../effects/divine-intervention";
import { SpecialEnemyWarnings } from "../effects/enemy-warnings";
import { FinaleWarnings } from "../effects/finale-warnings";
import { FlamethrowerStream } from "../effects/flame-stream";
import { WardenFlankingOrders } from "../effects/flanking-orders";
import { TacticalFuelDrums } from "../effects/fuel-drums";
import { FuelFire } from "../effects/fuel-fire";
import { HolyChain } from "../effects/holy-chain";
import { ThrownNoiseDecoy } from "../effects/noise-decoy";
import { GroundOrdnance } from "../effects/ordnance";
import { StreakParticles } from "../effects/particles";
import { TacticalRings } from "../effects/rings";
import { RocketProjectiles } from "../effects/rockets";
import { ServiceAlleyGate } from "../effects/service-alley-gate";
import { BrothersSupportProps } from "../effects/set-pieces/brothers-support";
import { CureRelayStation } from "../effects/set-pieces/cure-relay";
import { EvacuationConvoy } from "../effects/set-pieces/evacuation-convoy";
import { FamilyRescueProps } from "../effects/set-pieces/family-rescue";
import { FieldOperationSite } from "../effects/set-pieces/field-operation";
import { FinalOperationSite } from "../effects/set-pieces/final-operation";
import { ArchiveRecordPanels } from "../effects/set-pieces/record-panels";
import { RecoveryEscortProps } from "../effects/set-pieces/recovery-escort";
import { RescueRelayDrone } from "../effects/set-pieces/relay-drone";
import { LakeshoreRescueCraft } from "../effects/set-pieces/rescue-craft";
import { RescueDriverProps } from "../effects/set-pieces/rescue-driver";
import { ResearchStation } from "../effects/set-pieces/research-station";
import { RooftopLookout } from "../effects/set-pieces/rooftop-lookout";
import { SalvageCrate } from "../effects/set-pieces/salvage-crate";
import { StockroomRescueProps } from "../effects/set-pieces/stockroom-rescue";
import { StreetGrid } from "../effects/set-pieces/street-grid";
import { SurvivorRescueProps } from "../effects/set-pieces/survivor-rescue";
import { TreatmentLab } from "../effects/set-pieces/treatment-lab";
import { SpecialAttackResponse } from "../effects/special-attacks";
import { BreakableStockRack } from "../effects/stock-rack";
import { StreetHazardVisuals } from "../effects/street-hazards";
import { TireTrails } from "../effects/tire-trails";
import { WreckAtmosphere } from "../effects/wreck-atmosphere";
import { CompanionModel } from "../models/companion/companion-model";
import { TownWeather } from "./weather";

const coastalTint = 0x80e1d4;
const boardwalkLift = 0.05; // m; the ring on the shore reaches over the planks

type Layer = { readonly root: Object3D } | { readonly mesh: Object3D };

export type Layers = ReturnType<typeof createLayers>;

/** Everything that is laid over the town. Each layer is made once and stays in the scene, empty or not. */
export function createLayers() {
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
    shortcut: new ServiceAlleyGate(),
    kickRack: new BreakableStockRack(),

    threats: new SpecialEnemyWarnings(),
    enemyEffects: new SpecialAttackResponse(),
    wardenOrders: new WardenFlankingOrders(),
    finale: new FinaleWarnings(),

    supportEffects: new AirstrikeMarkers(),
    divineStorm: new DivineIntervention(),
    companion: new CompanionModel(),
    lookout: new RooftopLookout(),
    driver: new RescueDriverProps(),
    streetDefense: new StreetGrid(),
    brothers: new BrothersSupportProps(),

    rescueRelay: new RescueRelayDrone(),
    survivorRescue: new SurvivorRescueProps(),
    family: new FamilyRescueProps(),
    shop: new StockroomRescueProps(),
    research: new ResearchStation(),
    coastalResearch: new ResearchStation(coastalTint, boardwalkLift),
    coastalPickup: new LakeshoreRescueCraft(),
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
