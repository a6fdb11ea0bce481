import {
  BoxGeometry,
  type BufferGeometry,
  Group,
  type Material,
  MeshBasicMaterial,
  MeshStandardMaterial,
  SphereGeometry,
  Vector3,
} from "three";
import type { Blast } from "../../core/run-state";
import { InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { flatRing, signMaterial } from "../../drawing/shapes/ground-shapes";
import { type Arc, fuseBurnt, isThrown, pointOnArc } from "./thrown";

const ordnanceConfig = {
  capacity: 32,
  airborne: 0.8, // share of a grenade's fuse
  spin: 6, // rad over a whole flight
  bombHeight: 0.2, // m
  ringHeight: 0.07, // m
  barAbove: 0.6, // m
  shortestBar: 0.02, // m
} as const;
const grenadeArc: Arc = { start: 1.25, end: 0.24, bulge: 3 };
const fuseAbove = { grenade: 0.27, bomb: 0.19 } as const; // m

/** A place, with the shares of the fuse that has burnt and of the way that is flown. */
type OrdnanceFlight = Vector3 & { progress: number; flight: number };

const latest: OrdnanceFlight = Object.assign(new Vector3(), { progress: 0, flight: 0 });

/** Where a live grenade or bomb is. The next call overwrites the answer. */
export function ordnanceFlight(blast: Blast): OrdnanceFlight | undefined {
  if ((blast.kind !== "grenade" && blast.kind !== "bomb") || !isThrown(blast) || blast.time <= 0) return;
  latest.progress = fuseBurnt(blast);
  if (blast.kind === "bomb") {
    latest.flight = 1;
    latest.set(blast.x, ordnanceConfig.bombHeight, blast.z);
  } else {
    latest.flight = Math.min(1, latest.progress / ordnanceConfig.airborne);
    pointOnArc(blast, grenadeArc, latest.flight, latest);
  }
  return latest;
}

function ordnancePool(geometry: BufferGeometry, material: Material): InstancePool {
  return new InstancePool({ geometry, material, capacity: ordnanceConfig.capacity });
}

/** Grenades in flight and bombs on the ground, each with its reach and what is left of its fuse. */
export class GroundOrdnance {
  readonly root = new Group();
  readonly pools = {
    grenade: ordnancePool(
      new SphereGeometry(0.28, 12, 8),
      new MeshStandardMaterial({ color: 0x6f7850, metalness: 0.4, roughness: 0.65 }),
    ),
    bomb: ordnancePool(
      new BoxGeometry(0.9, 0.3, 0.65),
      new MeshStandardMaterial({ color: 0x353d3d, metalness: 0.4, roughness: 0.5 }),
    ),
    fuse: ordnancePool(new BoxGeometry(0.1, 0.12, 0.3), new MeshBasicMaterial({ color: 0xffe077 })),
    ring: ordnancePool(flatRing(0.982, 64), signMaterial(0.6, 0xf7d969)),
    countdown: ordnancePool(new BoxGeometry(1, 0.04, 0.12), signMaterial(1, 0xffe8a0)),
  } as const;
  private readonly batches = Object.values(this.pools);

  constructor() {
    this.root.name = "ground-ordnance";
    for (const batch of this.batches) this.root.add(batch.mesh);
  }

  update(blasts: readonly Blast[], reduced: boolean): void {
    const { spin, ringHeight, barAbove, shortestBar, capacity } = ordnanceConfig;
    const { pools } = this;
    for (const batch of this.batches) batch.begin();
    for (const blast of blasts) {
      const at = ordnanceFlight(blast);
      if (!at || pools.ring.count === capacity) continue;
      const kind = blast.kind === "bomb" ? "bomb" : "grenade";
      const body = poseAt(at.x, at.y, at.z).rotateY(reduced ? 0 : spin * at.flight);
      pools[kind].add(body);
      pools.fuse.add(body.translateY(fuseAbove[kind]));
      pools.ring.add(poseAt(blast.x, ringHeight, blast.z, blast.radius));
      pools.countdown.add(poseAt(at.x, at.y + barAbove, at.z, Math.max(shortestBar, 1 - at.progress), 1, 1));
    }
    for (const batch of this.batches) batch.end();
  }

  clear(): void {
    for (const batch of this.batches) batch.clear();
  }

  diagnostics() {
    const { grenade, bomb } = this.pools;
    return { grenades: grenade.count, bombs: bomb.count, batches: this.batches.length, capacity: grenade.capacity };
  }
}
