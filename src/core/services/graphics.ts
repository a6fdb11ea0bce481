import type { CompanionRecord } from "../../combat/companion/companion";
import type { BossArrival } from "../../combat/enemies/boss";
import type { Enemy } from "../../combat/enemies/enemy";
import type { FuelDrum } from "../../combat/hazards/fuel-drums";
import type { GroundFire } from "../../combat/hazards/ground-fire";
import type { CombatBeat } from "../../combat/hero/finishers";
import type { Distraction } from "../../combat/support/decoy";
import type { CoastalMission } from "../../missions/field/coastal";
import type { RelayMission } from "../../missions/field/relay";
import type { EscortRecord } from "../../missions/kit/escort";
import type { ConvoyMission } from "../../missions/rescues/convoy-road";
import type { FamilyMission } from "../../missions/rescues/family";
import type { ShopRescueMission } from "../../missions/rescues/shop-rescue";
import type { AfterlightMission } from "../../missions/warden/afterlight";
import type { WardenCureMission } from "../../missions/warden/cure";
import type { WardenRecoveryMission } from "../../missions/warden/recovery";
import type { ResearchMission } from "../../missions/warden/research";
import type { TreatmentMission } from "../../missions/warden/treatment";
import type { WrackfenGame } from "../game";
import type { Point } from "../geometry";
import type { RecordId, RecordSite } from "../progress/street-records";
import type { AirTarget, Blast, Pickup, PlayerState, RunState } from "../run-state";
import type { Obstacle, Roof } from "../street/district-layout";
import type { ViewCamera } from "../street/street-view";
import type { WeaponKind } from "../tables";

/** A point above the ground. */
export interface SpacePoint extends Point {
  y: number;
}

/** Pixels from the window's top left corner. */
export interface ScreenPoint {
  x: number;
  y: number;
}

/** A box of the HUD, in a window that spans -1 to 1 with y up: its centre, half width and half height. */
export interface SafeAreaBox {
  x: number;
  y: number;
  w: number;
  h: number;
}

export type PreparationStep = "models" | "streets" | "equipment" | "shaders" | "effects" | "ready";

export interface PreparationStatus {
  step: PreparationStep;
  error: string; // empty when there is none
  timings: { step: PreparationStep; ms: number }[];
  fullPasses: number;
}

/** What the last frame cost, and what the graphics card holds. */
export interface DrawingCost {
  drawCalls: number;
  triangles: number;
  geometries: number;
  textures: number;
  programs: number;
}

/** The street as a whole: its district, its preparation and its camera. */
interface Stage {
  readonly obstacles: Obstacle[];
  readonly roofs: Roof[];
  readonly preparing: boolean;
  readonly preparationStage: PreparationStep;
  /** The HUD boxes that labels in the street keep clear of. */
  threatSafeAreas: readonly SafeAreaBox[];
  /** The tracked objective, which the camera keeps in view. */
  cameraObjective: Point | undefined;
  setDistrict(index: number): void;
  stageDeployment(player: PlayerState, pickups: readonly Pickup[], enemies: readonly Enemy[]): void;
  /** Resolves when the staged street can be drawn without a stall. */
  prepareBattlefield(): Promise<void>;
  /** Waits for the people, and asks for them once more if they could not be had. */
  recallCharacters(): Promise<void>;
  /** Asks once more for all that an outage has kept away, and holds play meanwhile; does nothing without a line. */
  recallMissing(): void;
  resetCamera(): void;
  clearPickups(): void;
  clearEffects(): void;
  /** Takes in the settings for quality and camera distance. */
  resize(): void;
  /** Whether the window or its display has changed since the last `fitWindow`. */
  readonly isOutgrown: boolean;
  /** Makes the canvas as large and as fine as the window. It goes blank by that, so a drawing must follow at once. */
  fitWindow(): void;
  restoreContext(): void;
  preparationStatus(): PreparationStatus;
  diagnostics(): DrawingCost;
}

/** What the rules may ask about the picture. */
interface ScreenQueries {
  readonly camera: ViewCamera;
  readonly alleyView: boolean;
  readonly divinePresentationActive: boolean;
  readonly motion: { readonly speed: number };
  readonly aimMark: Point;
  /** Turns a direction on the screen (z is down) into one on the ground. */
  movementVector(stickX: number, stickZ: number): Point;
  screenPoint(x: number, z: number): ScreenPoint;
  groundPoint(screenX: number, screenY: number): Point;
  /** Whether the point lies well in the middle of the view. */
  companionVisible(point: Point): boolean;
  lookoutVisible(point: SpacePoint): boolean;
  /** Whether no obstacle stands between the point and the enemy. */
  lookoutClear(from: SpacePoint, enemy: Enemy): boolean;
}

interface Finishers {
  /** True when a cinematic finisher began on the killed enemy. */
  combatBeat(run: RunState, enemy: Enemy, visible: (a: Point, b: Point) => boolean, forcedWeapon?: WeaponKind): boolean;
  /** The melee finisher that is running, if any. */
  finisherProtection(run: RunState): CombatBeat | undefined;
  /** The weapon whose cut has landed since the last call. */
  finisherImpact(): WeaponKind | undefined;
  alleyAmbushPoint(
    run: RunState,
    free: (point: Point) => boolean,
    routeClear: (a: Point, b: Point) => boolean,
  ): Point | undefined;
}

/** One call at the moment that something happens. */
interface StreetEvents {
  setAim(x: number, z: number, visible: boolean): void;
  weaponAttack(weapon: WeaponKind): void;
  muzzle(color?: number, angle?: number, eject?: boolean): void;
  beam(x1: number, z1: number, x2: number, z2: number, color?: number, width?: number, life?: number): void;
  bullet(x1: number, z1: number, x2: number, z2: number, color: number): void;
  plasmaBolt(x1: number, z1: number, x2: number, z2: number): void;
  flame(x: number, z: number, angle: number, reach: number): void;
  /** From the gunship, wherever it is drawn. */
  airTracer(to: SpacePoint): void;
  wallHit(x: number, z: number, normalX: number, normalZ: number): void;
  hitEnemy(enemy: Enemy, blunted?: boolean, energy?: boolean, exposed?: boolean): void;
  burnEnemy(enemy: Enemy): void;
  death(enemy: Enemy, energy?: boolean): void;
  ring(x: number, z: number, radius: number, color: number, life?: number, subtle?: boolean): void;
  spark(x: number, z: number, color: number, count?: number, height?: number): void;
  impact(x: number, z: number, big?: boolean): void;
  rocketExplosion(x: number, z: number, radius: number): void;
  fuelExplosion(x: number, z: number, landings: readonly Point[]): void;
  hitShake(): void;
  enemyStrike(kind: "slam" | "acid" | "summon" | "charge", x: number, z: number, radius: number): void;
  companionStrike(mode: "laser" | "shock" | "ram" | "jam", from: Point, targets: readonly Point[]): void;
  lookoutShot(run: RunState, enemy: Enemy): void;
  divineArrival(x: number, z: number): void;
  divineIntervention(x: number, z: number, radius: number, targets: readonly Enemy[]): void;
  divineSweep(side: number, targets: readonly Enemy[]): void;
  restoreDivineFlyover(x: number, z: number, radius: number, age: number): void;
}

/** Called for every drawn frame. */
interface FrameCalls {
  setDivineFraming(framing: boolean): void;
  settleAftermath(dt: number): void;
  setAirSupport(
    heliTime: number,
    planeTime: number,
    heroX: number,
    heroZ: number,
    target: AirTarget,
    blasts: readonly Blast[],
  ): void;
  renderRockets(blasts: readonly Blast[]): void;
  setRovanSpeaking(speaking: boolean): void;
  /** Whether the special enemies' warnings are drawn. */
  showThreats(shown: boolean): void;
  renderPlayer(
    player: PlayerState,
    dt: number,
    movingHint: boolean,
    active: boolean,
    enemies: readonly Enemy[],
    beatDt?: number,
  ): void;
  renderZombies(
    enemies: readonly Enemy[],
    recovery?: WardenRecoveryMission,
    recognition?: Point & { id: number; time: number },
    dt?: number,
  ): void;
  syncPickups(pickups: readonly Pickup[]): void;
  /** Advances the effects and draws; the divine storm alone runs on `realDt`. */
  update(dt: number, realDt?: number): void;
}

/** Each mirrors a slice of the run in every drawn frame; an absent slice hides the piece. */
interface SetPieces {
  renderRelay(relay: RelayMission | undefined, dt: number): void;
  renderSurvivor(
    rescue: EscortRecord | undefined,
    dt: number,
    companion: CompanionRecord | undefined,
    run: RunState,
  ): void;
  renderFuelDrums(
    drums: readonly FuelDrum[] | undefined,
    threats: WrackfenGame["fuelThreats"] | undefined,
    patches?: Readonly<GroundFire["patches"]>,
  ): void;
  renderHazards(run: RunState, practice?: boolean): void;
  renderHolyChain(player: PlayerState): void;
  renderDecoy(decoy: Distraction | undefined): void;
  renderFinale(arrival: BossArrival | undefined, enemies: readonly Enemy[]): void;
  renderCompanion(companion: CompanionRecord | undefined, dt: number): void;
  renderTown(run: RunState, dt: number, active: boolean): void;
  renderResearch(
    research: ResearchMission | undefined,
    dt: number,
    afterlight: AfterlightMission | undefined,
    coastal: CoastalMission | undefined,
  ): void;
  renderOperation(run: RunState | undefined, dt: number): void;
  renderTreatment(treatment: TreatmentMission | undefined, dt: number): void;
  renderRecovery(recovery: WardenRecoveryMission | undefined, companion: CompanionRecord | undefined, dt: number): void;
  renderCure(cure: WardenCureMission | undefined, companion: CompanionRecord | undefined, dt: number): void;
  renderWardenCampaign(run: RunState | undefined, dt: number): void;
  renderFamily(family: FamilyMission | undefined, dt: number): void;
  renderShop(shop: ShopRescueMission | undefined, dt: number, run: RunState): void;
  renderLookout(run: RunState | undefined, dt: number): void;
  renderDriver(run: RunState | undefined, dt: number): void;
  renderDefense(run: RunState | undefined): void;
  renderSalvage(run: RunState | undefined): void;
  renderConvoy(convoy: ConvoyMission | undefined, dt: number): void;
  renderShortcut(
    shortcut: RunState["shortcut"],
    layout: WrackfenGame["shortcutLayout"],
    companion: CompanionRecord | undefined,
    working: boolean,
  ): void;
  renderKickRack(rack: RunState["kickRack"], layout: WrackfenGame["kickRackLayout"], warned: boolean, dt: number): void;
  renderMemories(sites: readonly RecordSite[], collected: readonly RecordId[] | undefined, active: boolean): void;
}

/** The street's picture, as the rules know it. */
export interface GraphicsService extends Stage, ScreenQueries, Finishers, StreetEvents, FrameCalls, SetPieces {}
