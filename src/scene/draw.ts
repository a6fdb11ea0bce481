import type { Camera, Object3D } from "three";
import { drawOrder } from "../drawing/pools/instance-pool";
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
  const unseen = view === this.camera ? [] : closeupObstructions(this, view);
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

/**
 * What would hang before the hero's own eyes: himself, names made to be read from above, and whatever of his last blows,
 * shots and throws was in the air, where a finisher holds it still; also Wobbin, whom he would seem to strike. While the
 * camera glides, each stays until it is near.
 */
function closeupObstructions({ scene, hero, layers, firstPersonBeat }: BattlefieldGraphics, view: Camera): Object3D[] {
  const { threats, rings, feedback, ballistics, ejections, flames, rockets, ordnance, noiseDecoy, particles } = layers;
  if (view === firstPersonBeat.camera && !firstPersonBeat.root.visible) return [];
  const names: Object3D[] = [];
  scene.traverseVisible((object) => {
    if (object.renderOrder >= drawOrder.labels) names.push(object);
  });
  return [
    hero.playerBody,
    hero.shield,
    hero.selection,
    ...names,
    threats.root,
    rings.root,
    feedback.root,
    ballistics.flashPool.mesh,
    ballistics.chipPool.mesh,
    ejections.mesh,
    flames.mesh,
    rockets.root,
    ordnance.root,
    noiseDecoy.root,
    particles.root,
    layers.companion.root,
  ];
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

/** The style sheet hides the HUD while the page says that a close-up shows. */
function announceCloseup(graphics: BattlefieldGraphics): void {
  const { combatBeats, firstPersonBeat, activeCamera } = graphics;
  const closeup =
    combatBeats.active?.freeze === true && firstPersonBeat.root.visible && activeCamera === firstPersonBeat.camera;
  if (closeup === graphics.closeupPresentation) return;
  graphics.closeupPresentation = closeup;
  for (const { dataset } of [graphics.renderer.domElement, document.body]) dataset.alleyCloseup = String(closeup);
}
