import { BoxGeometry, DynamicDrawUsage, InstancedMesh, type Material, MathUtils, Matrix4, type Object3D } from "three";
import { longestStep, safeStep } from "../../drawing/pools/time-step";
import { loopLength, placeOnLoop } from "../motion/link-loop";

const sawChainLinkCount = 30;
const chainConfig = { from: 0.42, straight: 0.95, bend: 0.16, idling: 1.3, cutting: 4.8 } as const; // m, m/s
const actionConfig = { boltTravel: 0.13, reducedTravel: 0.35, magazineDrop: 0.28, magazineTip: 0.16 } as const; // m, share, m, rad
const saberExtendSeconds = 0.42;

const linkPose = new Matrix4();

function poseLink(distance: number): Matrix4 {
  const { along, out, turn } = placeOnLoop(chainConfig, distance);
  return linkPose.makeRotationY(-turn).setPosition(out, 0, chainConfig.from + along);
}

export function createSawChain(material: Material): InstancedMesh {
  const chain = new InstancedMesh(new BoxGeometry(0.065, 0.075, 0.038), material, sawChainLinkCount);
  chain.name = "moving-saw-chain";
  chain.instanceMatrix.setUsage(DynamicDrawUsage);
  chain.castShadow = chain.receiveShadow = true;
  chain.userData = { sharedAsset: true, phase: 0 }; // m along the loop
  advanceSawChain(chain, 0, false);
  return chain;
}

export function advanceSawChain(chain: Object3D, dt: number, cutting: boolean, reduced = false): void {
  if (reduced || !Number.isFinite(dt) || dt < 0 || !(chain instanceof InstancedMesh)) return;
  const loop = loopLength(chainConfig);
  const speed = cutting ? chainConfig.cutting : chainConfig.idling;
  const phase = (chain.userData.phase + Math.min(dt, longestStep) * speed) % loop;
  chain.userData.phase = phase;
  for (let link = 0; link < sawChainLinkCount; link++) {
    chain.setMatrixAt(link, poseLink(phase + (link * loop) / sawChainLinkCount));
  }
  chain.instanceMatrix.needsUpdate = true;
}

interface ActionParts {
  bolt: Object3D | undefined;
  boltRest: number;
  magazine: Object3D | undefined;
  magazineRest: number;
}

const actionParts = new WeakMap<Object3D, ActionParts>();

function findActionParts(model: Object3D): ActionParts {
  const bolt = model.getObjectByName("reciprocating-bolt");
  const magazine = model.getObjectByName("removable-magazine");
  const parts = { bolt, boltRest: bolt?.position.z ?? 0, magazine, magazineRest: magazine?.position.y ?? 0 };
  actionParts.set(model, parts);
  return parts;
}

/** Slides the bolt back and drops the magazine, each by a share of its way. */
export function animateWeaponAction(model: Object3D, recoil: number, reload = 0, reduced = false): void {
  const { boltTravel, reducedTravel, magazineDrop, magazineTip } = actionConfig;
  const { bolt, boltRest, magazine, magazineRest } = actionParts.get(model) ?? findActionParts(model);
  if (bolt) bolt.position.z = boltRest - boltTravel * MathUtils.clamp(recoil, 0, 1) * (reduced ? reducedTravel : 1);
  if (!magazine) return;
  const out = MathUtils.clamp(reload, 0, 1);
  magazine.position.y = magazineRest - magazineDrop * out;
  magazine.rotation.x = -magazineTip * out;
}

/** Draws the saber's blade out. */
export class SaberMotion {
  private blade: Object3D | undefined;
  private age = 0; // s since it was drawn

  get extension(): number {
    return this.blade?.scale.z ?? 0;
  }

  bind(model: Object3D): void {
    this.blade = model.getObjectByName("saber-blade");
    this.age = 0;
    this.apply();
  }

  update(dt: number, reduced = false): void {
    this.age += safeStep(dt, longestStep);
    if (reduced) this.age = saberExtendSeconds;
    this.apply();
  }

  clear(): void {
    this.blade = undefined;
    this.age = 0;
  }

  private apply(): void {
    if (!this.blade) return;
    const out = MathUtils.smoothstep(this.age, 0, saberExtendSeconds);
    this.blade.scale.z = Math.max(0.001, out);
    this.blade.visible = out > 0.005;
  }
}
