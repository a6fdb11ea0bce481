import type { Camera } from "three";
import type { BattlefieldGraphics } from "./graphics";
import { EmptyInstances, SkeletonFrame } from "./kit/draw-guards";
import { advanceLayers } from "./layers";

const emptyInstances = new EmptyInstances();
const skeletonFrame = new SkeletonFrame();

/** Advances the effects and draws. The divine storm alone runs on `realDt`. */
export function update(this: BattlefieldGraphics, dt: number, realDt = dt): void {
  const { world, layers, reduced } = this;
  this.time += dt;
  world.trees?.update(this.time, reduced);
  world.shore?.update(this.time, reduced);
  layers.divineStorm.update(realDt, reduced, this.camera);
  advanceLayers(layers, dt, reduced, !this.lowQuality);
  this.draw();
}

export function draw(this: BattlefieldGraphics): void {
  const { renderer, scene } = this;
  const { playerBody, shield, selection } = this.hero;
  const bodyShown = playerBody.visible;
  const shieldShown = shield.visible;
  const selectionShown = selection.visible;
  const { matrixWorldAutoUpdate } = scene;
  announceCloseup(this);
  renderer.info.autoReset = false; // so that the counts cover every pass of the frame
  renderer.info.reset();
  try {
    emptyInstances.begin(scene);
    if (this.activeCamera !== this.camera) playerBody.visible = shield.visible = selection.visible = false;
    if (matrixWorldAutoUpdate) scene.updateMatrixWorld();
    scene.matrixWorldAutoUpdate = false;
    skeletonFrame.begin(scene);
    renderPasses(this, this.activeCamera);
  } finally {
    skeletonFrame.end();
    emptyInstances.end();
    scene.matrixWorldAutoUpdate = matrixWorldAutoUpdate;
    playerBody.visible = bodyShown;
    shield.visible = shieldShown;
    selection.visible = selectionShown;
  }
}

/** The scene and its occlusion, into the current target. */
export function renderPasses({ renderer, scene, occlusion, camera }: BattlefieldGraphics, view: Camera): void {
  try {
    occlusion?.setCamera(view);
    occlusion?.prepare(renderer);
    renderer.render(scene, view);
    occlusion?.composite(renderer);
  } finally {
    occlusion?.setCamera(camera);
  }
}

/** The style sheet hides the HUD while the canvas says that a close-up shows. */
function announceCloseup(graphics: BattlefieldGraphics): void {
  const { combatBeats, firstPersonBeat, activeCamera } = graphics;
  const closeup =
    combatBeats.active?.freeze === true && firstPersonBeat.root.visible && activeCamera === firstPersonBeat.camera;
  if (closeup === graphics.closeupPresentation) return;
  graphics.closeupPresentation = closeup;
  graphics.renderer.domElement.dataset.alleyCloseup = String(closeup);
}
