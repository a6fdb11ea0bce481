import { type Body, World } from "planck";
import { updateDefense } from "../combat/allies/defense";
import { updateDriver } from "../combat/allies/driver";
import { updateLookout } from "../combat/allies/lookout";
import { tryAlleyAmbush } from "../combat/enemies/alley-ambush";
import { updateFinale, updateFinaleAid } from "../combat/enemies/boss";
import { FuelContactTrace } from "../combat/enemies/charge";
import { damageEnemy, damageWithWeapon } from "../combat/enemies/damage";
import { moveEnemies } from "../combat/enemies/enemy-movement";
import { WardenEntourage, withdrawWarden } from "../combat/enemies/entourage";
import { HeroSearch } from "../combat/enemies/hero-search";
import { spawnEnemy } from "../combat/enemies/spawning";
import { NavigationNeighborhood, ObstacleDetours } from "../combat/enemies/steering";
import { damageDrum, type FuelDrum, updateFuelDrums } from "../combat/hazards/fuel-drums";
import type { HazardSite } from "../combat/hazards/hazard-sites";
import { blastStreetHazards, damageStreetHazard, updateStreetHazards } from "../combat/hazards/hazards";
import type { KickRackLayout } from "../combat/hazards/kick-rack";
import type { ServiceAlleyLayout } from "../combat/hazards/service-alley";
import { hurt } from "../combat/hero/hurt";
import { collectPickups } from "../combat/supplies/collecting";
import { updateFieldSupplies } from "../combat/supplies/field-supplies";
import { addPickup } from "../combat/supplies/pickups";
import { updateAir } from "../combat/support/air-support";
import { queueBlast, updateBlasts } from "../combat/support/blasts";
import { advanceDivine, type DivineMoment, divineTiming } from "../combat/vehicles/divine-rescue";
import { updateHolyChain } from "../combat/vehicles/holy-chain";
import { exitVehicle, requisition } from "../combat/vehicles/vehicles";
import { findAim, hasTarget } from "../combat/weapons/aim";
import { fire } from "../combat/weapons/firing";
import { cycleLoadout, restoreDepletedWeapon, rotateLoadout } from "../combat/weapons/rotation";
import { ShotLineTargets, shootRay } from "../combat/weapons/shot-ray";
import { hyperlash } from "../combat/weapons/transitioner";
import { updateBreach } from "../interior/entrance";
import { leaveBreach, openBreach } from "../interior/hand-over";
import { updateCompanion } from "../missions/companion/companion-driver";
import { updateCoastal } from "../missions/field/coastal";
import { updateOperation } from "../missions/field/operation";
import { updateRelay } from "../missions/field/relay";
import { updateSalvage } from "../missions/field/salvage";
import type { MissionMarker } from "../missions/framework";
import { MissionFocus, updateRescueGuidance } from "../missions/guidance/guidance";
import { RescueNavigator, SupplyGuidanceRoutes } from "../missions/guidance/routes";
import type { ScannedMission } from "../missions/kit/work";
import { speakRide, updateBrotherhood } from "../missions/rescues/brotherhood";
import { updateConvoy } from "../missions/rescues/convoy";
import { updateFamily } from "../missions/rescues/family";
import { updateShopRescue } from "../missions/rescues/shop-rescue";
import { updateSurvivor } from "../missions/rescues/survivor";
import { updateAfterlight } from "../missions/warden/afterlight";
import { updateWardenCampaign } from "../missions/warden/campaign-driver";
import { updateCure } from "../missions/warden/cure";
import { updateWardenRecovery } from "../missions/warden/recovery";
import { updateResearch } from "../missions/warden/research";
import { advanceMakerReunion } from "../missions/warden/reunion";
import { updateTreatment } from "../missions/warden/treatment";
import { radioCaption } from "../radio/catalogue";
import { RadioDialogue } from "../radio/dialogue";
import { speak } from "../radio/speak";
import { BetweenSteps } from "./between-steps";
import { action } from "./commands/router";
import type { Turn } from "./commands/second-press";
import { frame, PresentationFrames } from "./frame";
import type { Point } from "./geometry";
import { end, pause, reset, resume, startDeployment } from "./lifecycle";
import { exitPractice, nextLesson, prepareLesson, startPractice } from "./practice/practice";
import type { PracticeSession } from "./practice/practice-session";
import { enterFullscreen, finishIntro, playIntro } from "./presentation/films";
import { impactVibration } from "./presentation/vibration";
import { RecordPickup, type RecordSite, updateMemories } from "./progress/street-records";
import { type AirTarget, type Blast, createRun, type Pickup, type RunState } from "./run-state";
import { continueRun, requestCheckpoint, restoreRun, saveCheckpoint } from "./saves/checkpoints";
import { SaveStore } from "./saves/save-store";
import type { GameSettings } from "./saves/settings";
import type { KeyValueStorage } from "./saves/storage";
import type { AudioService } from "./services/audio";
import type { BreachDoorService } from "./services/breach-door";
import type { BreachViewService } from "./services/breach-view";
import type { GraphicsService } from "./services/graphics";
import type { HapticsService } from "./services/haptics";
import type { InputService } from "./services/input";
import type { FilmPlayback, Page } from "./services/page";
import type { Surroundings } from "./services/surroundings";
import type { UiService } from "./services/ui";
import { step } from "./step";
import { AccessGrid } from "./street/access-grid";
import type { Obstacle } from "./street/district-layout";
import {
  buildPhysics,
  createEnemyBody,
  fuelSight,
  isFree,
  refreshStreetAccess,
  updatePlayerFixture,
  wallDistance,
} from "./street/physics";
import { type ShotSurface, WallSight } from "./street/wall-sight";
import { type WeaponKind, weaponTable } from "./tables";
import { updateReinforcements } from "./waves/reinforcements";

/** The game's table of contents: each rule's fields, then its methods, which live in the rule's own file. */
export class WrackfenGame {
  // Services
  readonly page: Page;
  readonly saves: SaveStore;
  readonly settings: GameSettings;
  readonly haptics: HapticsService;
  readonly graphics: GraphicsService;
  readonly ui: UiService;
  readonly audio: AudioService;
  readonly input: InputService;
  readonly breachDoor: BreachDoorService;
  readonly action = action;
  lastTurn: Turn | undefined;
  readonly impactVibration = impactVibration;

  // The run
  state: RunState = createRun();
  checkpoint: RunState | null; // the stored run that the screens offer to continue
  completed = false;
  deploymentBusy = false;
  deployingTo = 0; // the district, while that is so
  nextId = 1; // shared by enemies and pickups
  saveTimer = 0; // s since the last checkpoint
  readonly reset = reset;
  readonly startDeployment = startDeployment;
  readonly pause = pause;
  readonly resume = resume;
  readonly end = end;
  readonly saveCheckpoint = saveCheckpoint;
  readonly requestCheckpoint = requestCheckpoint;
  readonly continueRun = continueRun;
  readonly restoreRun = restoreRun;

  // Frame and step
  readonly presentationFrames = new PresentationFrames();
  previousFrame = 0; // ms
  accumulator = 0; // steps by which the picture is ahead of the rules; below 0 it lies within the last one
  readonly betweenSteps = new BetweenSteps();
  hudTimer = 0;
  victorySettle = 0;
  contextLost = false;
  readonly frameErrors = new Map<string, unknown>(); // what frames threw, by its text: each is logged once
  readonly frame = frame;
  readonly step = step;

  // The street's bodies, walls and ways
  physics = new World();
  playerBody: Body = this.physics.createDynamicBody();
  readonly enemyBodies = new Map<number, Body>();
  navigationObstacles: Obstacle[] = [];
  navigationNeighborhood = new NavigationNeighborhood([]);
  supplyAccess = new AccessGrid([]); // replaced when a wall changes: never keep it
  readonly wallSight = new WallSight();
  readonly buildPhysics = buildPhysics;
  readonly refreshStreetAccess = refreshStreetAccess;
  readonly updatePlayerFixture = updatePlayerFixture;
  readonly createEnemyBody = createEnemyBody;
  readonly isFree = isFree;
  readonly wallDistance = wallDistance;
  readonly fuelSight = fuelSight;

  // The hero
  playerInvulnerable = 0; // s left
  dodgeDuration = 0; // s left
  dodgeVector: Point = { x: 0, z: 1 };
  kickPush = { time: 0, heading: 0 };
  readonly hurt = hurt;

  // The horde
  spawnTimer = 0;
  alleyCheckIn = 0;
  finaleSearchAt = 0;
  finaleWait = 0; // s for which the boss has been due
  finaleHold = 0; // s for which his mark has waited for infected to leave it
  finaleAidReviewIn = 0;
  readonly obstacleDetours = new ObstacleDetours();
  readonly heroSearch = new HeroSearch();
  readonly wardenEntourage = new WardenEntourage();
  readonly updateReinforcements = updateReinforcements;
  readonly spawnEnemy = spawnEnemy;
  readonly moveEnemies = moveEnemies;
  readonly tryAlleyAmbush = tryAlleyAmbush;
  readonly updateFinale = updateFinale;
  readonly updateFinaleAid = updateFinaleAid;
  readonly withdrawWarden = withdrawWarden;

  // Aim and loadout
  aimPoint: Point = { x: 0, z: -10 };
  aimTarget: number | null = null;
  fuelAim: FuelDrum | null = null;
  fuelScanAt = 0;
  secondaryWeapon: WeaponKind = "chainsaw";
  secondaryAmmo: number = weaponTable.chainsaw.ammo;
  rotationTime = 0;
  manualWeaponUntil = 0; // run time until which automatic changes wait
  flameIdle = 0;
  readonly findAim = findAim;
  readonly hasTarget = hasTarget;
  readonly cycleLoadout = cycleLoadout;
  readonly rotateLoadout = rotateLoadout;
  readonly restoreDepletedWeapon = restoreDepletedWeapon;

  // Shots and kills
  shotTimer = 0;
  lastStage = 0; // the last gear shown
  transitionShots = 0; // counted for tests
  killSupplyReadyAt = 0; // run time from which kills may drop supplies
  readonly shotTargets = new ShotLineTargets();
  readonly shotSurface: ShotSurface = { hit: false, x: 0, z: 0, nx: 0, nz: 0 };
  readonly shotDrums = new Set<number>();
  readonly fire = fire;
  readonly shootRay = shootRay;
  readonly hyperlash = hyperlash;
  readonly damageWithWeapon = damageWithWeapon;
  readonly damageEnemy = damageEnemy;

  // Pickups and supplies
  nearbyVehicle: Pickup | null = null;
  dropTimer = 0;
  supplyReviewIn = 0;
  supplyRelocationIn = 0;
  supplyCleanupTimer = 0;
  readonly retainedPickups = new Set<number>();
  readonly addPickup = addPickup;
  readonly collectPickups = collectPickups;
  readonly updateFieldSupplies = updateFieldSupplies;

  // Blasts, drums and hazards
  blasts: Blast[] = [];
  hazardSites: HazardSite[] = [];
  fuelObstacles: Obstacle[] = [];
  fuelBaitExplained = false;
  readonly fuelThreats = new Set<number>();
  readonly fuelContact = new FuelContactTrace();
  readonly queueBlast = queueBlast;
  readonly updateBlasts = updateBlasts;
  readonly damageDrum = damageDrum;
  readonly updateFuelDrums = updateFuelDrums;
  readonly damageStreetHazard = damageStreetHazard;
  readonly blastStreetHazards = blastStreetHazards;
  readonly updateStreetHazards = updateStreetHazards;

  // The service alley and the stock rack
  shortcutLayout: ServiceAlleyLayout | undefined;
  shortcutWalls: Obstacle[] = [];
  shortcutBody: Body | undefined;
  shortcutWorking = false;
  kickRackLayout: KickRackLayout | undefined;
  kickRackBody: Body | undefined;
  kickRackWarned = false;
  kickRackExplained = false;

  // Air and automatic support
  heliTime = 0;
  heliShot = 0;
  planeTime = 0;
  airTarget: AirTarget = { x: 0, z: 0, angle: Math.PI / 2 };
  supportCooldown = 8;
  groundSupportCooldown = 2;
  supportScan = 0;
  readonly updateAir = updateAir;

  // Rides
  wallHitCooldown = 0;
  impactSpeed = 0; // m/s before the last physics step
  impactCourse = 0; // rad, in the physics world
  readonly ramContacts = new Set<number>();
  readonly requisition = requisition;
  readonly exitVehicle = exitVehicle;
  readonly updateHolyChain = updateHolyChain;

  // The divine rescue
  divineMoment: DivineMoment | null = null;
  divineFinishAt = 0; // run time before which the wave may not end
  divineRenderElapsed = 0;
  divineVisualElapsed = 0;
  divineDirty = false;
  readonly advanceDivine = advanceDivine;

  // Allies
  readonly updateCompanion = updateCompanion;
  readonly updateLookout = updateLookout;
  readonly updateDriver = updateDriver;
  readonly updateDefense = updateDefense;

  // Guidance
  rescueNavigator = new RescueNavigator(this.supplyAccess); // replaced with the grid
  readonly supplyGuidanceRoutes = new SupplyGuidanceRoutes();
  readonly missionFocus = new MissionFocus();
  readonly updateRescueGuidance = updateRescueGuidance;

  // Street missions
  scans: Partial<Record<ScannedMission, number>> = {}; // s until its planner looks again; at once when it has none
  tracked: Partial<Record<MissionMarker, boolean>> = {}; // by the player, or since it has begun
  convoyRepairCue = 0;
  convoyBody: Body | undefined;
  convoyGateBody: Body | undefined;
  readonly updateRelay = updateRelay;
  readonly updateSurvivor = updateSurvivor;
  readonly updateFamily = updateFamily;
  readonly updateShopRescue = updateShopRescue;
  readonly updateConvoy = updateConvoy;
  readonly updateSalvage = updateSalvage;
  readonly updateCoastal = updateCoastal;
  readonly updateOperation = updateOperation;

  // The Warden's story
  treatmentLead = false; // archive decoded, no treatment yet
  wardenEvacuated = false;
  wardenCured = false;
  readonly updateWardenCampaign = updateWardenCampaign;
  readonly advanceMakerReunion = advanceMakerReunion;
  readonly updateResearch = updateResearch;
  readonly updateTreatment = updateTreatment;
  readonly updateWardenRecovery = updateWardenRecovery;
  readonly updateCure = updateCure;
  readonly updateAfterlight = updateAfterlight;

  // Street records
  readonly memoryDiscovery = new RecordPickup();
  memoryLocations: RecordSite[] = [];
  memorySavePending = false;
  readonly updateMemories = updateMemories;

  // Buildings
  breachView: BreachViewService | undefined;
  breachOpening = false;
  breachError = "";
  readonly updateBreach = updateBreach;
  readonly openBreach = openBreach;
  readonly leaveBreach = leaveBreach;

  // Radio and films
  readonly dialogue = new RadioDialogue();
  alleyTalkIn = 0;
  intro: FilmPlayback | null = null;
  readonly speak = speak;
  readonly speakRide = speakRide;
  readonly updateBrotherhood = updateBrotherhood;
  readonly playIntro = playIntro;
  readonly finishIntro = finishIntro;
  readonly enterFullscreen = enterFullscreen;

  // Practice
  practice: PracticeSession | null = null;
  lessonSuccess = 0; // s that the lesson's goal has held
  readonly startPractice = startPractice;
  readonly prepareLesson = prepareLesson;
  readonly nextLesson = nextLesson;
  readonly exitPractice = exitPractice;

  constructor(
    surroundings: Surroundings,
    storage: KeyValueStorage,
    shared: { saves?: SaveStore; settings?: GameSettings; audio?: AudioService } = {},
  ) {
    this.page = surroundings.page;
    this.saves = shared.saves ?? new SaveStore(storage);
    this.settings = shared.settings ?? this.saves.settings();
    this.checkpoint = this.saves.load();
    this.haptics = surroundings.haptics(this.settings);
    this.graphics = surroundings.graphics(this.settings);
    this.ui = surroundings.ui((name, value) => this.action(name, value), this.settings);
    this.audio = shared.audio ?? surroundings.audio(this.settings);
    this.audio.setCaptionHandler((id, part, line) => {
      if (id && !part) this.dialogue.heard(id, this.state.time);
      this.ui.combatCaption(id, part, line);
      const caption = id ? radioCaption(id, part, line) : undefined;
      this.breachView?.caption(caption?.text, caption?.speaker);
    });
    this.input = surroundings.input((name) => this.action(name), this.settings);
    this.breachDoor = surroundings.breachDoor(() => this.openBreach(), this.graphics);
    this.reset(this.checkpoint?.district ?? 0, false); // where the saved run goes on
    this.page.requestFrame((now) => this.frame(now));
  }

  get simple(): boolean {
    return this.settings.controlMode === "simple";
  }

  get divineControlsLocked(): boolean {
    return this.divineMoment !== null && this.divineMoment.elapsed < divineTiming.controlReturn;
  }

  get kickRackWalls(): Obstacle[] {
    return this.kickRackLayout && !this.state.kickRack?.broken ? [this.kickRackLayout] : [];
  }
}
