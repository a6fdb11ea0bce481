import { Color, SphereGeometry } from "three";
import type { Triple } from "../../../drawing/measures";
import { InstancePool, poseAt } from "../../../drawing/pools/instance-pool";
import { glowMaterial } from "./links";

const shown = new Color();

/** Lamps that show the state of the parts of a job. */
export class StatusLamps {
  private readonly pool: InstancePool;

  constructor(radius: number, places: readonly Triple[]) {
    this.pool = new InstancePool({
      name: "status-lamps",
      geometry: new SphereGeometry(radius, 12, 8),
      material: glowMaterial(0xffffff),
      capacity: places.length,
      tinted: true,
    });
    for (const at of places) this.pool.add(poseAt(...at));
    this.pool.end();
  }

  get mesh() {
    return this.pool.mesh;
  }

  show(lamp: number, color: number): void {
    const { instanceColor } = this.mesh;
    if (!instanceColor || this.colorOf(lamp) === color) return;
    this.mesh.setColorAt(lamp, shown.setHex(color));
    instanceColor.needsUpdate = true;
  }

  colorOf(lamp: number): number {
    this.mesh.getColorAt(lamp, shown);
    return shown.getHex();
  }
}
