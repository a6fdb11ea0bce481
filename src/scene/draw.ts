import type { Camera } from "three";
import { EmptyInstances, SkeletonFrame, updateShownMatrices } from "./draw-guards";
import type { BattlefieldGraphics } from "./graphics";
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
  const { renderer, scene, opening } = this;
  const view = opening?.root.parent ? opening.camera : this.activeCamera;
  const { playerBody, shield, selection } = this.hero;
  // A finisher holds the rings of its own blow still, right before the hero's eyes.
  const unseen = view === this.camera ? [] : [playerBody, shield, selection, this.layers.rings.root];
  const hidden = unseen.filter(({ visible }) => visible);
  const { matrixWorldAutoUpdate } = scene;
  announceCloseup(this);
  renderer.info.autoReset = false; // so that the counts cover every pass of the frame
  renderer.info.reset();
  try {
    emptyInstances.begin(scene);
    for (const object of hidden) object.visible = false;
    if (matrixWorldAutoUpdate) updateShownMatrices(scene);
    scene.matrixWorldAutoUpdate = false;
    skeletonFrame.begin(scene);
    renderPasses(this, view);
  } finally {
    skeletonFrame.end();
    emptyInstances.end();
    scene.matrixWorldAutoUpdate = matrixWorldAutoUpdate;
    for (const object of hidden) object.visible = true;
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
