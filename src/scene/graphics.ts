import { Color, Fog, PerspectiveCamera, Scene, type WebGLRenderer, type WebGLRenderTarget } from "three";
import type { Enemy } from "../combat/enemies/enemy";
import { CombatBeats, isCinematicCombat } from "../combat/hero/finishers";
import type { Point } from "../core/geometry";
import type { Pickup, PlayerState } from "../core/run-state";
import type { GameSettings } from "../core/saves/settings";
import type { GraphicsService, PreparationStep, SafeAreaBox, SpacePoint } from "../core/services/graphics";
import type { Obstacle, Roof } from "../core/street/district-layout";
import { FirstPersonBeat } from "../effects/finisher/finisher-closeup";
import type { OpeningStage } from "../effects/opening-stage";
import { FieldCharacters } from "../models/crowd/characters";
import { CombatMotion } from "../models/motion/combat-motion";
import { MotionSampler } from "../models/motion/motion-sampler";
import { VehicleWear } from "../models/vehicles/wear";
import { SaberMotion } from "../models/weapons/moving-parts";
import { LocalCutaway } from "./camera/cutaway";
import { CombatCamera, movementVector } from "./camera/follow-camera";
import {
  cameraLens,
  companionVisible,
  groundPoint,
  lookoutClear,
  lookoutVisible,
  screenPoint,
} from "./camera/street-camera";
import { cameraDiagnostics, diagnostics } from "./diagnostics";
import { draw, update } from "./draw";
import * as events from "./events";
import type { Layers } from "./layers";
import type { AmbientDepth } from "./light/ambient-depth";
import { StreetLights } from "./light/lights";
import { renderTown } from "./light/weather";
import { BattlefieldPreparation } from "./preparation";
import * as stage from "./stage";
import { endBriefing, renderBriefing } from "./views/briefing-view";
import { CrowdView, death, hitEnemy, renderZombies } from "./views/crowd-view";
import * as finishers from "./views/finisher-view";
import { HeroView, muzzle, renderPlayer } from "./views/hero-view";
import { clearPickups, PickupView, syncPickups } from "./views/pickup-view";
import * as setPieces from "./views/set-pieces";
import { SupportView, setAirSupport } from "./views/support-view";
import { WarmUp } from "./warm-up";

const windowSize = {
  get width() {
    return innerWidth;
  },
  get height() {
    return innerHeight;
  },
};

/** The street's picture. It mirrors the run and holds no rules; each method lives with its thing. */
export class BattlefieldGraphics implements GraphicsService {
  readonly renderer: WebGLRenderer;
  readonly scene = new Scene();
  readonly skyColor = new Color(stage.hazeConfig.color); // the scene's background
  readonly fog = new Fog(stage.hazeConfig.color, stage.hazeConfig.near, stage.hazeConfig.far);
  readonly lights = new StreetLights();
  reflections: WebGLRenderTarget | undefined;
  ambientDepth: AmbientDepth | undefined; // made on high quality, and kept
  world: stage.StagedDistrict;
  readonly layers: Layers;
  time = 0; // seconds drawn; it stands still in a pause

  readonly camera = new PerspectiveCamera(cameraLens.fov, 1, cameraLens.near, cameraLens.far);
  activeCamera = this.camera; // or the close-up's
  readonly combatCamera = new CombatCamera();
  readonly cutaway = new LocalCutaway();
  readonly transportCutaway = new LocalCutaway();
  cameraObjective: Point | undefined;
  threatSafeAreas: readonly SafeAreaBox[] = [];
  divineFraming = false;
  shake = 0;

  readonly characters = new FieldCharacters();
  readonly hero = new HeroView();
  readonly crowd = new CrowdView();
  readonly support = new SupportView();
  readonly pickups = new PickupView();
  readonly motion = new MotionSampler();
  readonly combatMotion = new CombatMotion();
  readonly saberMotion = new SaberMotion();
  readonly vehicleWear = new VehicleWear();
  readonly combatBeats = new CombatBeats();
  readonly firstPersonBeat = new FirstPersonBeat();
  closeupPresentation = false;
  windowChanged = false; // since the canvas was fitted to it
  opening: OpeningStage | undefined; // during a briefing
  restoreKeyLight: (() => void) | undefined;

  readonly preparation: BattlefieldPreparation = new BattlefieldPreparation(new WarmUp(this));
  readonly aircraftReady: Promise<void>;
  charactersReady: Promise<void>;
  isRefused = false; // the server answers, but keeps a model or a picture back: it would hold up every RESUME
  deployment: [player: PlayerState, pickups: readonly Pickup[], enemies: readonly Enemy[]] | undefined;

  // The stage
  readonly setDistrict = stage.setDistrict;
  readonly stageDeployment = stage.stageDeployment;
  readonly resize = stage.resize;
  readonly fitWindow = stage.fitWindow;
  readonly restoreContext = stage.restoreContext;
  readonly resetCamera = stage.resetCamera;
  readonly clearEffects = stage.clearEffects;
  readonly prepareBattlefield = () => this.preparation.prepare();
  readonly recallCharacters = stage.recallCharacters;
  readonly recallMissing = stage.recallMissing;
  readonly preparationStatus = () => this.preparation.status();

  // The frame
  readonly setDivineFraming = (framing: boolean) => {
    this.divineFraming = framing;
  };
  readonly setRovanSpeaking = (speaking: boolean) => {
    this.characters.speaking = speaking;
  };
  readonly showThreats = (shown: boolean) => {
    this.layers.threats.root.visible = shown;
  };
  readonly settleAftermath = (dt: number) => this.characters.advanceRemains(dt);
  readonly setAirSupport = setAirSupport;
  readonly renderPlayer = renderPlayer;
  readonly renderZombies = renderZombies;
  readonly syncPickups = syncPickups;
  readonly clearPickups = clearPickups;
  readonly renderTown = renderTown;
  readonly update = update;
  readonly draw = draw;

  // Set pieces
  readonly renderRockets = setPieces.renderRockets;
  readonly renderFuelDrums = setPieces.renderFuelDrums;
  readonly renderHazards = setPieces.renderHazards;
  readonly renderHolyChain = setPieces.renderHolyChain;
  readonly renderDecoy = setPieces.renderDecoy;
  readonly renderFinale = setPieces.renderFinale;
  readonly renderShortcut = setPieces.renderShortcut;
  readonly renderKickRack = setPieces.renderKickRack;
  readonly renderCompanion = setPieces.renderCompanion;
  readonly renderLookout = setPieces.renderLookout;
  readonly renderDriver = setPieces.renderDriver;
  readonly renderDefense = setPieces.renderDefense;
  readonly renderRelay = setPieces.renderRelay;
  readonly renderSurvivor = setPieces.renderSurvivor;
  readonly renderFamily = setPieces.renderFamily;
  readonly renderShop = setPieces.renderShop;
  readonly renderResearch = setPieces.renderResearch;
  readonly renderOperation = setPieces.renderOperation;
  readonly renderTreatment = setPieces.renderTreatment;
  readonly renderRecovery = setPieces.renderRecovery;
  readonly renderCure = setPieces.renderCure;
  readonly renderWardenCampaign = setPieces.renderWardenCampaign;
  readonly renderSalvage = setPieces.renderSalvage;
  readonly renderConvoy = setPieces.renderConvoy;
  readonly renderMemories = setPieces.renderMemories;

  // Events
  readonly muzzle = muzzle;
  readonly hitEnemy = hitEnemy;
  readonly death = death;
  readonly setAim = events.setAim;
  readonly weaponAttack = events.weaponAttack;
  readonly beam = events.beam;
  readonly bullet = events.bullet;
  readonly plasmaBolt = events.plasmaBolt;
  readonly airTracer = events.airTracer;
  readonly flame = events.flame;
  readonly wallHit = events.wallHit;
  readonly burnEnemy = events.burnEnemy;
  readonly ring = events.ring;
  readonly spark = events.spark;
  readonly impact = events.impact;
  readonly rocketExplosion = events.rocketExplosion;
  readonly fuelExplosion = events.fuelExplosion;
  readonly hitShake = events.hitShake;
  readonly enemyStrike = events.enemyStrike;
  readonly companionStrike = events.companionStrike;
  readonly lookoutShot = events.lookoutShot;
  readonly divineArrival = events.divineArrival;
  readonly divineIntervention = events.divineIntervention;
  readonly divineSweep = events.divineSweep;
  readonly restoreDivineFlyover = events.restoreDivineFlyover;

  // Finishers
  readonly finisherProtection = finishers.finisherProtection;
  readonly alleyAmbushPoint = finishers.alleyAmbushPoint;
  readonly combatBeat = finishers.combatBeat;
  readonly finisherImpact = finishers.finisherImpact;

  // Briefing
  readonly renderBriefing = renderBriefing;
  readonly endBriefing = endBriefing;

  // Questions about the picture
  readonly movementVector = movementVector;
  readonly screenPoint = (x: number, z: number) => screenPoint(this.camera, windowSize, x, z);
  readonly groundPoint = (x: number, y: number) => groundPoint(this.camera, windowSize, x, y);
  readonly companionVisible = (point: Point) => companionVisible(this.camera, point);
  readonly lookoutVisible = (point: SpacePoint) => lookoutVisible(this.camera, point);
  readonly lookoutClear = (from: SpacePoint, enemy: Enemy) => lookoutClear(this.world.cameraObstacles, from, enemy);

  // Diagnostics
  readonly diagnostics = diagnostics;
  readonly cameraDiagnostics = cameraDiagnostics;
  readonly ordnanceDiagnostics = () => this.layers.ordnance.diagnostics();
  readonly fuelDiagnostics = () => this.layers.fuelDrums.diagnostics();
  readonly fireDiagnostics = () => this.layers.fuelFire.diagnostics();
  readonly hazardDiagnostics = () => this.layers.streetHazards.diagnostics();
  readonly chainDiagnostics = () => this.layers.holyChain.diagnostics();
  readonly weaponDiagnostics = () => this.layers.ejections.diagnostics();
  readonly ballisticDiagnostics = () => this.layers.ballistics.diagnostics();
  readonly orderDiagnostics = () => this.layers.wardenOrders.diagnostics();
  readonly kickRackDiagnostics = () => this.layers.kickRack.diagnostics();
  readonly companionDiagnostics = () => this.layers.companion.diagnostics();
  readonly finaleDiagnostics = () => this.layers.finale.diagnostics();
  readonly weatherDiagnostics = () => this.layers.weather.diagnostics();

  /** The settings are the game's own record, read at every use. */
  constructor(
    container: HTMLElement,
    readonly settings: GameSettings,
    { layers, world }: stage.BuiltStreet,
  ) {
    this.layers = layers;
    this.world = world;
    this.renderer = stage.createRenderer(container);
    stage.openStage(this, container);
    this.aircraftReady = stage.loadAircraft(this);
    this.charactersReady = stage.loadCharacters(this);
  }

  get district(): number {
    return this.world.index;
  }

  get obstacles(): Obstacle[] {
    return this.world.obstacles;
  }

  get roofs(): Roof[] {
    return this.world.roofs;
  }

  get preparing(): boolean {
    return this.preparation.preparing;
  }

  get preparationStage(): PreparationStep {
    return this.preparation.preparationStep;
  }

  get reduced(): boolean {
    return this.settings.reducedMotion;
  }

  get isOutgrown(): boolean {
    return this.windowChanged || this.renderer.getPixelRatio() !== stage.pixelRatioOf(this.settings);
  }

  get lowQuality(): boolean {
    return this.settings.quality === "low";
  }

  get occlusion(): AmbientDepth | undefined {
    return this.lowQuality ? undefined : this.ambientDepth;
  }

  get aimMark(): Point {
    return this.hero.aimMarker.position;
  }

  get alleyView(): boolean {
    return this.combatCamera.visibility.alley;
  }

  get divinePresentationActive(): boolean {
    return this.layers.divineStorm.root.visible;
  }

  get cinematicCombatEnabled(): boolean {
    return isCinematicCombat(this.settings);
  }

  get interiorCharacters(): FieldCharacters {
    return this.characters;
  }
}
