import { type Object3D, PCFShadowMap, SRGBColorSpace, WebGLRenderer } from "three";
import type { Enemy } from "../combat/enemies/enemy";
import { type HazardSite, placeSceneryHazards } from "../combat/hazards/hazard-sites";
import type { Pickup, PlayerState } from "../core/run-state";
import type { GameSettings } from "../core/saves/settings";
import type { CameraObstacle } from "../core/street/street-view";
import { doesServerAnswer } from "../drawing/loading/outage";
import { zeroDelay } from "../drawing/loading/warming";
import "../drawing/shaders/depth-only";
import { filmCurve } from "../drawing/shaders/film-curve";
import { isMesh, materialsOf, meshesOf } from "../drawing/shapes/meshes";
import { plainTextures, recallTextures } from "../drawing/surfaces/textures";
import { hasStayedPlain, loadSupportAircraft } from "../models/aircraft/aircraft";
import { isCompactLayout } from "../platform/window";
import { cameraObstacles } from "./camera/street-camera";
import type { BattlefieldGraphics } from "./graphics";
import { clearLayers, createLayers, type Layers, layerRoots } from "./layers";
import { AmbientDepth } from "./light/ambient-depth";
import { buildReflections } from "./light/reflections";
import { disposeDistrict } from "./town/disposal";
import { buildDistrict, type DistrictWorld } from "./town/district";
import { dropRide } from "./views/ride-view";

export const hazeConfig = { color: 0xa9b4af, near: 58, far: 132 } as const; // m
export const stageConfig = {
  reflections: 0.45,
  exposure: { usual: 1.02, blackwater: 1 },
  blackwater: 2,
  pixelRatio: { high: 1.5, low: 1 },
} as const;

/** A built district with what the camera and the hazards need of it. */
export interface StagedDistrict extends DistrictWorld {
  index: number;
  cameraObstacles: CameraObstacle[];
  hazardSites: HazardSite[];
  /** The two wrecks that can blow up, by hazard id. */
  wrecks: (Object3D | undefined)[];
}

export function createRenderer(container: HTMLElement): WebGLRenderer {
  const renderer = new WebGLRenderer({ antialias: true, alpha: false, powerPreference: "high-performance" });
  renderer.setClearColor(hazeConfig.color);
  renderer.outputColorSpace = SRGBColorSpace;
  renderer.toneMapping = filmCurve;
  renderer.shadowMap.type = PCFShadowMap;
  renderer.domElement.setAttribute("aria-label", "Wrackfen Hyperlash 3D battlefield");
  container.append(renderer.domElement);
  return renderer;
}

export function stageDistrict(index: number): StagedDistrict {
  const world = buildDistrict(index);
  return {
    ...world,
    index,
    cameraObstacles: cameraObstacles(world.obstacles, world.roofs),
    hazardSites: placeSceneryHazards(world.obstacles),
    wrecks: [0, 1].map((id) => world.root.getObjectByName(`hazard-wreck-${id}`)),
  };
}

/** What the street's picture begins with. */
export interface BuiltStreet {
  layers: Layers;
  world: StagedDistrict;
}

/** Takes long, but leaves the page its turns. */
export async function buildStreet(district: number): Promise<BuiltStreet> {
  const layers = await createLayers();
  await zeroDelay();
  const world = stageDistrict(district);
  await zeroDelay();
  return { layers, world };
}

/** Fills the scene and keeps it as large as the window. */
export function openStage(graphics: BattlefieldGraphics, container: HTMLElement): void {
  const { scene, lights, hero, crowd, pickups, support, firstPersonBeat } = graphics;
  scene.background = graphics.skyColor;
  scene.fog = graphics.fog;
  scene.add(lights.root, hero.root, crowd.root, pickups.root, support.root, firstPersonBeat.camera);
  scene.add(...layerRoots(graphics.layers));
  const { transport, gate } = graphics.layers.convoy;
  for (const mesh of [transport.root, gate.root].flatMap(meshesOf))
    for (const material of materialsOf(mesh)) graphics.transportCutaway.patch(material);
  refreshReflections(graphics);
  showDistrict(graphics);
  const outgrow = () => {
    graphics.windowChanged = true;
  };
  addEventListener("resize", outgrow); // comes before the frame is drawn
  new ResizeObserver(outgrow).observe(container); // comes after it, but on every phone has the final size
  graphics.resize();
  graphics.fitWindow();
}

/** Settles, as the characters do, once they are there or have failed; what failed keeps its primitive figure. */
export async function loadAircraft({ support }: BattlefieldGraphics): Promise<void> {
  await Promise.all([loadSupportAircraft(support.helicopter, false), loadSupportAircraft(support.plane, true)]);
}

export async function loadCharacters(graphics: BattlefieldGraphics): Promise<void> {
  const { characters } = graphics;
  await characters.load();
  if (characters.ready) {
    graphics.hero.wearRig(characters.survivor);
    graphics.scene.add(characters.root);
    graphics.crowd.dropFallbackFigures();
    graphics.preparation.invalidateResources();
  }
  // The street car comes with the characters, and may have come although they failed.
  graphics.clearPickups();
  dropRide(graphics);
  if (graphics.deployment) graphics.stageDeployment(...graphics.deployment);
  graphics.preparation.schedulePreparation();
}

export function recallCharacters(this: BattlefieldGraphics): Promise<void> {
  if (this.characters.error) this.charactersReady = loadCharacters(this);
  return this.charactersReady;
}

/** Whether a load has failed; one that is under way for the first time has not. */
function isAnythingMissing({ characters, support }: BattlefieldGraphics): boolean {
  const isPlain = [support.helicopter, support.plane].some(hasStayedPlain) || plainTextures().length > 0;
  return isPlain || characters.error !== "";
}

async function loadMissing(graphics: BattlefieldGraphics): Promise<void> {
  if (graphics.isRefused || !isAnythingMissing(graphics) || !(await doesServerAnswer())) return;
  graphics.preparation.invalidateResources(); // play waits, or it would be interrupted when they come
  const people = graphics.characters.error ? loadCharacters(graphics) : undefined;
  await Promise.all([people, loadAircraft(graphics), recallTextures()]);
  graphics.isRefused = isAnythingMissing(graphics) && (await doesServerAnswer());
}

export function recallMissing(this: BattlefieldGraphics): void {
  if (isAnythingMissing(this)) this.charactersReady = this.charactersReady.then(() => loadMissing(this));
}

function refreshReflections(graphics: BattlefieldGraphics): void {
  graphics.reflections?.dispose();
  graphics.reflections = buildReflections(graphics.renderer);
  graphics.scene.environment = graphics.reflections.texture;
  graphics.scene.environmentIntensity = stageConfig.reflections;
}

export function setDistrict(this: BattlefieldGraphics, index: number): void {
  if (index === this.district) return;
  const { layers } = this;
  const retired = this.world.root;
  this.world = stageDistrict(index);
  layers.weather.reset();
  layers.coastalPickup.clear();
  layers.tireTrails.clear();
  this.cutaway.clear();
  retired.removeFromParent();
  this.preparation.afterwards(() => disposeDistrict(retired));
  showDistrict(this);
}

function showDistrict(graphics: BattlefieldGraphics): void {
  const { root, theme, index } = graphics.world;
  const { exposure, blackwater } = stageConfig;
  graphics.cutaway.attach(root);
  graphics.scene.add(root);
  graphics.skyColor.set(theme.sky);
  graphics.fog.color.set(theme.sky);
  graphics.lights.setDaylight(theme);
  graphics.renderer.toneMappingExposure = index === blackwater ? exposure.blackwater : exposure.usual;
  graphics.preparation.invalidateResources();
}

/** Shows a run's opening state, so that the warm-up sees the objects of the first frame. */
export function stageDeployment(
  this: BattlefieldGraphics,
  player: PlayerState,
  pickups: readonly Pickup[],
  enemies: readonly Enemy[],
): void {
  this.deployment = [player, pickups, enemies];
  this.renderPlayer(player, 0, false, false, enemies);
  this.renderZombies(enemies);
  this.syncPickups(pickups);
  this.preparation.invalidate();
}

export function pixelRatioOf({ quality }: GameSettings): number {
  return Math.min(devicePixelRatio, stageConfig.pixelRatio[quality]);
}

/** The canvas itself follows with the next frame. */
export function resize(this: BattlefieldGraphics): void {
  this.windowChanged = true;
  if (!this.lowQuality) this.ambientDepth ??= new AmbientDepth(this.scene, this.camera);
  switchShadows(this, !this.lowQuality);
}

export function fitWindow(this: BattlefieldGraphics): void {
  if (!this.isOutgrown) return;
  this.windowChanged = false;
  const { renderer, settings } = this;
  const { innerWidth: width, innerHeight: height } = window;
  const pixelRatio = pixelRatioOf(settings);
  this.combatCamera.resize(this.camera, width, height, settings.cameraDistance, isCompactLayout());
  renderer.setPixelRatio(pixelRatio);
  renderer.setSize(width, height);
  this.layers.feedback.resize(height);
  this.layers.threats.resize(height);
  this.characters.pictureHeight = height * pixelRatio;
  this.ambientDepth?.resize(width * pixelRatio, height * pixelRatio);
}

function switchShadows({ renderer, scene, preparation }: BattlefieldGraphics, enabled: boolean): void {
  if (renderer.shadowMap.enabled === enabled) return;
  renderer.shadowMap.enabled = enabled;
  scene.traverse((object) => {
    if (isMesh(object)) for (const material of materialsOf(object)) material.needsUpdate = true;
  });
  preparation.invalidateResources();
}

/** What was drawn into targets is gone with the old context, and so is every program. */
export function restoreContext(this: BattlefieldGraphics): void {
  this.ambientDepth?.dispose();
  this.ambientDepth = undefined;
  refreshReflections(this);
  this.resize();
  this.fitWindow();
  this.preparation.invalidateResources();
}

export function resetCamera(this: BattlefieldGraphics): void {
  this.combatCamera.reset();
  this.cameraObjective = undefined;
  this.combatBeats.clear();
  this.firstPersonBeat.clear();
  this.activeCamera = this.camera;
  this.cutaway.clear();
  this.closeupPresentation = false;
  for (const { dataset } of [this.renderer.domElement, document.body]) delete dataset.alleyCloseup;
}

export function clearEffects(this: BattlefieldGraphics): void {
  this.combatMotion.reset();
  this.hero.settleWeapon();
  this.lights.flash.intensity = 0;
  this.cutaway.clear();
  this.characters.clearRemains();
  clearLayers(this.layers);
}
