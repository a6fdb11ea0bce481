import { ConeGeometry, MeshBasicMaterial } from "three";
import { planarDistance } from "../../core/geometry";
import { drawOrder, InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { type InteriorPoint, isOnStairs, stairHeight, stairSlope } from "../plan";

const arrowConfig = { capacity: 6, apart: 1.4, farthest: 8, flatness: 0.08 } as const; // m, share
const lift = { floor: 0.07, stairs: 0.2 } as const; // m; the treads' edges stand out of the stairs' slope

/** Mint arrows on the floor, from the hero towards the next point of his way. */
export class RouteArrows {
  private readonly pool = new InstancePool({
    name: "interior-route-arrows",
    geometry: new ConeGeometry(0.16, 0.42, 3).rotateX(-Math.PI / 2),
    material: new MeshBasicMaterial({ color: "#91e5c5", transparent: true, opacity: 0.65, depthWrite: false }),
    capacity: arrowConfig.capacity,
    order: drawOrder.stains,
  });
  readonly mesh = this.pool.mesh;
  private lastRoute: Readonly<InteriorPoint> | undefined;

  /** Lays the way anew when the target is another record than before. */
  update(hero: Readonly<InteriorPoint>, target: Readonly<InteriorPoint>): void {
    if (target === this.lastRoute) return;
    this.lastRoute = target;
    const { capacity, apart, farthest, flatness } = arrowConfig;
    const distance = planarDistance(hero, target);
    const count = Math.min(capacity, Math.floor(distance / apart));
    const aside = (target.x - hero.x) / distance;
    const along = (target.z - hero.z) / distance;
    this.pool.begin();
    for (let arrow = 1; arrow <= count; arrow++) {
      const way = (arrow * Math.min(distance, farthest)) / (count + 1);
      const x = hero.x + aside * way;
      const z = hero.z + along * way;
      const climbs = isOnStairs({ x, z });
      const y = stairHeight(x, z, hero.y) + (climbs ? lift.stairs : lift.floor);
      const pose = poseAt(x, y, z, 1, flatness, 1).rotateY(Math.atan2(-aside, -along));
      this.pool.add(climbs ? pose.rotateX(Math.atan(-along * stairSlope)) : pose);
    }
    this.pool.end();
  }
}
