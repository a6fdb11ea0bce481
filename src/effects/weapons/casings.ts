import { CylinderGeometry, MeshStandardMaterial } from "three";
import type { WeaponKind } from "../../core/tables";
import { atRest, brake, fly, launch } from "../../drawing/pools/flight";
import { InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { ageSlot, freeAll, freeSlot, makeSlots } from "../../drawing/pools/slots";
import { longestStep, safeStep } from "../../drawing/pools/time-step";

const casingConfig = {
  capacity: 48,
  low: 16,
  life: 1.2, // s
  fade: 0.2, // s
  aside: 0.36, // m
  height: 1.35, // m
  floor: 0.035, // m
  gravity: 7,
  bounce: 0.7, // m/s
  slide: 0.45, // share of the speed that a landing leaves
} as const;
const brass = { color: 0xc9a968, scale: 1 };
const casingWeapons: Readonly<Partial<Record<WeaponKind, typeof brass>>> = {
  rifle: brass,
  machinegun: brass,
  shotgun: { color: 0xa44131, scale: 1.4 },
};

const blankCasing = () => ({ ...atRest(), life: 0, spin: 0, angle: 0, look: brass, bounced: false });

/** Spent casings. */
export class WeaponCasings {
  private readonly casings = makeSlots(casingConfig.capacity, blankCasing);
  private readonly pool = new InstancePool({
    name: "pooled-weapon-casings",
    geometry: new CylinderGeometry(0.023, 0.023, 0.11, 6).rotateX(Math.PI / 2),
    material: new MeshStandardMaterial({ metalness: 0.7, roughness: 0.38 }),
    capacity: casingConfig.capacity,
    tinted: true,
  });
  readonly mesh = this.pool.mesh;

  emit(weapon: WeaponKind, x: number, z: number, angle: number, lowQuality: boolean, reduced: boolean): boolean {
    const { capacity, low, aside, height, life } = casingConfig;
    const look = casingWeapons[weapon];
    const casing = freeSlot(this.casings, lowQuality ? low : capacity);
    if (reduced || !look || !casing) return false;
    const index = this.casings.indexOf(casing);
    const sideX = Math.cos(angle);
    const sideZ = -Math.sin(angle);
    launch(casing, x + aside * sideX, height, z + aside * sideZ, sideX * (1.1 + 0.18 * (index % 3)), 1.2, sideZ * 1.3);
    casing.life = life;
    casing.spin = 5 + (index % 4);
    casing.angle = angle;
    casing.look = look;
    casing.bounced = false;
    return true;
  }

  update(dt: number, reduced: boolean): void {
    const step = safeStep(dt, longestStep);
    if (reduced) freeAll(this.casings);
    this.pool.begin();
    for (const casing of this.casings) {
      if (!ageSlot(casing, step)) continue;
      if (step > 0) tumble(casing, step);
      const { x, y, z, life, angle, look } = casing;
      const pose = poseAt(x, y, z, Math.min(1, life / casingConfig.fade) * look.scale);
      pose.rotation.set(angle, 0.6, 0.7 * angle);
      this.pool.add(pose, look.color);
    }
    this.pool.end();
  }

  clear(): void {
    freeAll(this.casings);
    this.pool.clear();
  }

  diagnostics() {
    return { active: this.pool.count, capacity: casingConfig.capacity, drawBatches: 1 };
  }
}

function tumble(casing: ReturnType<typeof blankCasing>, step: number): void {
  const { gravity, floor, bounce, slide } = casingConfig;
  casing.vy -= gravity * step;
  fly(casing, step);
  if (casing.y > 0.04) casing.angle += casing.spin * step;
  if (casing.y > floor) return;
  casing.y = floor;
  casing.vy = casing.bounced ? 0 : bounce;
  casing.bounced = true;
  brake(casing, slide);
}
