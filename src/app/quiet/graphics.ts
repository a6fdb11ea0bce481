import { PerspectiveCamera } from "three";
import { findAlleyAmbushPoint } from "../../combat/enemies/alley-ambush";
import { CombatBeats, isCinematicCombat, isFinisherWeapon } from "../../combat/hero/finishers";
import type { Point } from "../../core/geometry";
import type { GameSettings } from "../../core/saves/settings";
import type { GraphicsService } from "../../core/services/graphics";
import type { Page } from "../../core/services/page";
import { districtLayout, type Obstacle, type Roof } from "../../core/street/district-layout";
import { type CameraObstacle, isInAlley } from "../../core/street/street-view";
import {
  cameraDistanceFor,
  cameraLens,
  cameraObstacles,
  cameraOffset,
  cameraViewHeight,
  companionVisible,
  groundPoint,
  lookoutClear,
  lookoutVisible,
  screenPoint,
} from "../../scene/camera/street-camera";
import { quiet } from "./quiet";

/** A camera that is always exactly on the hero: no lead, no lift, no zoom. */
class RigidCamera {
  hero: Point = { x: 0, z: 0 };
  private readonly camera = new PerspectiveCamera(cameraLens.fov, 1, cameraLens.near, cameraLens.far);
  private readonly offset = cameraOffset.clone();

  constructor() {
    this.camera.position.copy(cameraOffset);
    this.camera.lookAt(0, 0, 0);
  }

  resize({ width, height }: Page, settings: GameSettings): void {
    this.offset.setLength(cameraDistanceFor(cameraViewHeight(width, height, settings.cameraDistance, false)));
    this.camera.aspect = width / Math.max(1, height);
    this.camera.updateProjectionMatrix();
  }

  get placed(): PerspectiveCamera {
    this.camera.position.set(this.hero.x, cameraLens.focusHeight, this.hero.z).add(this.offset);
    this.camera.updateMatrixWorld();
    return this.camera;
  }
}

/** Draws nothing, but knows the district and what would be on screen. Directions pass through unturned. */
export function quietGraphics(settings: GameSettings, page: Page): GraphicsService {
  const view = new RigidCamera();
  let obstacles: Obstacle[] = [];
  let roofs: Roof[] = [];
  let boxes: CameraObstacle[] = [];
  const beats = new CombatBeats();
  let divineFraming = false;
  const beatsEnabled = () => isCinematicCombat(settings) && !divineFraming;
  view.resize(page, settings);
  return quiet<GraphicsService>({
    get obstacles() {
      return obstacles;
    },
    get roofs() {
      return roofs;
    },
    get camera() {
      return view.placed;
    },
    get alleyView() {
      return isInAlley(view.hero, boxes);
    },
    preparing: false,
    isOutgrown: false,
    fitWindow: () => {},
    preparationStage: "ready",
    threatSafeAreas: [],
    cameraObjective: undefined,
    divinePresentationActive: false,
    motion: { speed: 0 },
    aimMark: { x: 0, z: 0 },
    setDistrict(index) {
      ({ obstacles, roofs } = districtLayout(index));
      boxes = cameraObstacles(obstacles, roofs);
    },
    stageDeployment(player) {
      view.hero = player;
    },
    prepareBattlefield: async () => {},
    recallCharacters: async () => {},
    recallMissing: () => {},
    preparationStatus: () => ({ step: "ready", error: "", timings: [], fullPasses: 0 }),
    diagnostics: () => ({ drawCalls: 0, triangles: 0, geometries: 0, textures: 0, programs: 0 }),
    resize: () => view.resize(page, settings),
    movementVector: (x, z) => ({ x, z }),
    screenPoint: (x, z) => screenPoint(view.placed, page, x, z),
    groundPoint: (x, y) => groundPoint(view.placed, page, x, y),
    companionVisible: (point) => companionVisible(view.placed, point),
    lookoutVisible: (point) => lookoutVisible(view.placed, point),
    lookoutClear: (from, enemy) => lookoutClear(boxes, from, enemy),
    resetCamera: () => beats.clear(),
    setDivineFraming(framing) {
      divineFraming = framing;
    },
    renderPlayer(_player, dt, _moving, _active, _enemies, beatDt = dt) {
      beats.update(beatDt);
    },
    combatBeat: (run, enemy, visible, weapon = run.player.weapon) =>
      isFinisherWeapon(weapon) && beats.begin(run, enemy, boxes, beatsEnabled(), visible, weapon),
    finisherProtection(run) {
      const beat = beats.validate(run.player, beatsEnabled(), run.divinePending !== undefined);
      return run.phase === "playing" ? beat : undefined;
    },
    finisherImpact: () => undefined,
    alleyAmbushPoint: (run, free, routeClear) =>
      findAlleyAmbushPoint(run, boxes, beatsEnabled() && beats.available(run.time), free, routeClear),
  });
}
