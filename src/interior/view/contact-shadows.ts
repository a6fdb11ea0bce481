import { PlaneGeometry, ShaderMaterial } from "three";
import { enemyKindTable } from "../../core/tables";
import { drawOrder, InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { bodyLeft, bodyReach } from "../../models/crowd/interior-cast";
import type { CharacterRig } from "../../models/people/character-rig";
import { soleHeight } from "../../models/people/walk-pose";
import { type InteriorPoint, isOnStairs } from "../plan";
import type { InteriorEnemy } from "../record";

const shadowConfig = { capacity: 35, lift: 0.018, width: 1.5, depth: 0.8, falling: 0.65 } as const; // m, share, s
const shadowWidths = { person: 1.1, companion: 0.8 } as const; // m

/** Soft dark spots under everyone's feet. */
export class ContactShadows {
  private readonly pool = new InstancePool({
    name: "interior-contact-shadows",
    geometry: new PlaneGeometry().rotateX(-Math.PI / 2),
    material: shadowMaterial(),
    capacity: shadowConfig.capacity,
    order: drawOrder.stains,
  });
  readonly mesh = this.pool.mesh;

  constructor(private readonly district: number) {}

  update(enemies: readonly InteriorEnemy[], people: readonly CharacterRig[], companion: InteriorPoint): void {
    this.pool.begin();
    for (const enemy of enemies) {
      const { x, z, height, kind, hp } = enemy;
      const width = shadowConfig.width * enemyKindTable[kind].size;
      if (hp > 0) this.add(x, height, z, width);
      else this.addFallen(enemy, width * bodyLeft(enemy));
    }
    for (const { root } of people) {
      const { x, y, z } = root.position;
      if (root.visible && root.parent?.visible) this.add(x, y + soleHeight, z, shadowWidths.person);
    }
    this.add(companion.x, companion.y, companion.z, shadowWidths.companion);
    this.pool.end();
  }

  /** Under the body's middle, or the dead would seem to hang in the air. On stairs it would lie across the treads. */
  private addFallen(enemy: InteriorEnemy, width: number): void {
    const { x, z, height, fall } = enemy;
    if (width === 0 || (fall >= shadowConfig.falling && isOnStairs(enemy))) return;
    this.add(x, height, z + bodyReach(enemy, this.district) / 2, width);
  }

  private add(x: number, floor: number, z: number, width: number): void {
    this.pool.add(poseAt(x, floor + shadowConfig.lift, z, width, 1, width * shadowConfig.depth));
  }
}

function shadowMaterial(): ShaderMaterial {
  return new ShaderMaterial({
    transparent: true,
    depthWrite: false,
    polygonOffset: true,
    polygonOffsetFactor: -1,
    vertexShader: /* glsl */ `
      varying vec2 vSpot;
      void main() {
        vSpot = 2.0 * uv - 1.0;
        gl_Position = projectionMatrix * modelViewMatrix * instanceMatrix * vec4(position, 1.0);
      }`,
    fragmentShader: /* glsl */ `
      varying vec2 vSpot;
      void main() {
        float core = max(0.0, 1.0 - dot(vSpot, vSpot));
        gl_FragColor = vec4(0.025, 0.035, 0.033, 0.7 * core * sqrt(core)); // as it is shown, or a dark floor would hide it
      }`,
  });
}
