/*
 * Draws the chain as a row of instanced torus links that is laid afresh on each update. `update`
 * reads the attack from a motorcycle's state, turns its elapsed time into an extension and fills
 * the shared `curve`; `layLinks` then samples that curve through `pointOnChain`. The curve must
 * therefore be complete before any link is laid. Without an attack the pool stays empty and the
 * root hidden.
 */
import { Group, MeshStandardMaterial, TorusGeometry, Vector3 } from "three";
import { holyChainConfig } from "../../combat/vehicles/holy-chain";
import { clampNumber } from "../../core/geometry";
import type { PlayerState } from "../../core/run-state";
import { quarterTurn } from "../../drawing/measures";
import { InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { layBetween } from "../../drawing/shapes/solids";

const linkConfig = { fewest: 4, capacity: 72, pitch: 0.17, calmSize: 0.85 } as const; // m
const chainEnds = { beside: 0.4, handHeight: 1.4, targetHeight: 1.25 } as const; // m
const heldUntil = 0.55; // s into the attack
const whipConfig = { swing: 1.8, rate: 10, tautLoss: 0.55, arch: 0.65, calmSwing: 0.18, calmArch: 0.2 } as const; // m, rad/s
const coilConfig = { extension: 0.95, from: 0.75, radius: 0.35, rate: 6 * Math.PI } as const; // shares, m, rad

const linkFinish = {
  color: 0xffe09a,
  emissive: 0xffcb64,
  emissiveIntensity: 1.3,
  metalness: 0.65,
  roughness: 0.22,
} as const;

/** The chain's curve in this frame: `reach` leads from the hand to its tip, `bow` from the straight line to its middle. */
const curve = { hand: new Vector3(), reach: new Vector3(), bow: new Vector3(), coiled: false };
/**
 * Two scratch points, because both ends of a link are needed at once.
 */
const near = new Vector3();
const far = new Vector3();

/** The share of the chain that is out: it shoots, holds and is pulled back. */
function extensionAt(elapsed: number): number {
  const { windup, duration } = holyChainConfig;
  // The second ratio is above 1 until `heldUntil`, exactly 1 there and 0 at `duration`, so the
  // smaller ratio switches from shooting out to pulling back, and the clamp makes the hold.
  return clampNumber(Math.min(elapsed / windup, (duration - elapsed) / (duration - heldUntil)), 0, 1);
}

function pointOnChain(along: number, out: Vector3): Vector3 {
  out.copy(curve.hand).addScaledVector(curve.reach, along);
  // The sine is 0 at both ends, so the bow moves neither hand nor tip.
  out.addScaledVector(curve.bow, Math.sin(Math.PI * along));
  if (curve.coiled && along > coilConfig.from) {
    // Over the last quarter of the chain the turn grows from 0 to 0.25 * 6π = 1.5π, three quarters
    // of a circle.
    const turn = (along - coilConfig.from) * coilConfig.rate;
    out.x += coilConfig.radius * Math.sin(turn);
    out.z += coilConfig.radius * Math.cos(turn);
  }
  return out;
}

/** The chain of light that the motorcycle's rider whips at a heavy enemy. */
export class HolyChain {
  readonly root = new Group();
  readonly links = new InstancePool({
    name: "interlocking-blessed-chain",
    geometry: new TorusGeometry(0.105, 0.032, 5, 12).scale(0.85, 1.45, 1),
    material: new MeshStandardMaterial(linkFinish),
    capacity: linkConfig.capacity,
  });

  constructor() {
    this.root.name = "emberwake-holy-chain";
    this.root.add(this.links.mesh);
    this.clear();
  }

  update({ x, z, angle, vehicle }: PlayerState, reduced: boolean): void {
    this.clear();
    const attack = vehicle?.kind === "motorcycle" ? vehicle.chain?.attack : undefined;
    if (!attack) return;
    const { beside, handHeight, targetHeight } = chainEnds;
    const { swing, rate, tautLoss, arch, calmSwing, calmArch } = whipConfig;
    const { hand, reach, bow } = curve;
    const extension = extensionAt(attack.elapsed);
    // At full extension the swing shrinks to 1.8 * 0.45 = 0.81 m. Reduced motion gets a constant
    // bow.
    const whip = reduced ? calmSwing : Math.sin(rate * attack.elapsed) * swing * (1 - tautLoss * extension);
    hand.set(x + beside * Math.cos(angle), handHeight, z - beside * Math.sin(angle));
    reach.set(attack.x, targetHeight, attack.z).sub(hand);
    // Level and square to the reach; a negative `whip` flips it to the other side. It is taken
    // before `reach` is shortened, as an extension of 0 would leave no direction.
    bow.set(reach.z, 0, -reach.x).setLength(whip);
    bow.y = reduced ? calmArch : arch;
    reach.multiplyScalar(extension);
    curve.coiled = extension > coilConfig.extension;
    this.layLinks(reduced ? linkConfig.calmSize : 1);
    this.root.visible = true;
  }

  clear(): void {
    this.links.clear();
    this.root.visible = false;
  }

  diagnostics() {
    return { links: this.links.count, capacity: this.links.capacity, batches: 1 };
  }

  private layLinks(size: number): void {
    const { pitch, fewest, capacity } = linkConfig;
    // A reach of 5 m gives ceil(29.4) = 30 links. Beyond 72 * 0.17 = 12.24 m the links spread out
    // instead of growing in number.
    const count = clampNumber(Math.ceil(curve.reach.length() / pitch), fewest, capacity);
    for (let index = 0; index < count; index++) {
      const link = poseAt(0, 0, 0, size);
      layBetween(link, pointOnChain(index / count, near), pointOnChain((index + 1) / count, far));
      this.links.add(link.rotateY((index % 2) * quarterTurn));
    }
    this.links.end();
  }
}
