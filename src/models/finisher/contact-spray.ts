/*
 * Draws the short spray at a cut from two instance pools under one group, dark red drops and
 * glowing slivers. Nothing is remembered between frames: the path, turn and size of each particle
 * follow from its index and the time since the cut, so skipped or repeated frames do no harm. An
 * energy weapon gives 28 sparks and no drops; any other gives 28 drops and 10 sparks.
 */
import {
  AdditiveBlending,
  BoxGeometry,
  Group,
  IcosahedronGeometry,
  MathUtils,
  MeshBasicMaterial,
  MeshStandardMaterial,
  Vector3,
} from "three";
import { InstancePool, poseAt } from "../../drawing/pools/instance-pool";

/**
 * Both pools hold this many instances and the loop in update ends here, so a spark count above it
 * would have no effect.
 */
const sprayConfig = { capacity: 28, lasts: 0.72, fadesFrom: 0.27, gravity: 2.8 } as const; // s, m/s²
const sparkLooks = {
  saber: { count: 28, color: 0xb7f5ff },
  steel: { count: 10, color: 0xffc080 },
} as const;

const forward = new Vector3(0, 0, 1);
const direction = new Vector3();

/** The burst of blood, or of sparks, at the moment of a cut. */
export class ContactSpray {
  readonly root = new Group();
  private readonly drops = new InstancePool({
    geometry: new IcosahedronGeometry(),
    material: new MeshStandardMaterial({ color: 0x631a22, roughness: 0.3 }),
    capacity: sprayConfig.capacity,
  });
  private readonly sparks = new InstancePool({
    geometry: new BoxGeometry(),
    material: new MeshBasicMaterial({
      color: 0xd2faff,
      opacity: 0.9,
      transparent: true,
      blending: AdditiveBlending,
      depthWrite: false,
    }),
    capacity: sprayConfig.capacity,
  });

  constructor() {
    this.root.name = "closeup-contact";
    this.root.visible = false;
    for (const { mesh } of [this.drops, this.sparks]) {
      mesh.userData.skipAmbientOcclusion = true;
      this.root.add(mesh);
    }
  }

  /** `since` counts from the cut, in seconds; it is negative before. The spray flies along the heading. */
  update(since: number, x: number, y: number, z: number, heading: number, energy: boolean, size: number): void {
    this.root.visible = since >= 0 && since < sprayConfig.lasts;
    if (!this.root.visible) return;
    this.root.position.set(x, y, z);
    this.root.rotation.y = heading;
    const look = sparkLooks[energy ? "saber" : "steel"];
    this.sparks.mesh.material.color.setHex(look.color);
    this.drops.begin();
    this.sparks.begin();
    // Scales the widths: 1 until 0.27 s, one half at 0.495 s and 0 at 0.72 s, when the group is
    // hidden anyway.
    const left = 1 - MathUtils.smoothstep(since, sprayConfig.fadesFrom, sprayConfig.lasts);
    for (let index = 0; index < sprayConfig.capacity; index++) {
      // The golden angle in radians, which keeps neighbouring indices from lining up.
      const angle = 2.39996 * index;
      // 13 and 17 share no factor, so 17 indices in a row get 17 different reaches between 0.8 and
      // about 2.13.
      const reach = 0.8 + ((13 * index) % 17) / 12;
      direction.set(0.65 * reach * Math.cos(angle), 0.48 * reach * Math.sin(angle) + 0.32, 0.45 + 0.65 * reach);
      const flown = since * size;
      const drop = sprayConfig.gravity * since * since;
      const at = [direction.x * flown, direction.y * flown - drop, direction.z * flown] as const;
      if (!energy) {
        const width = (0.007 + 0.0025 * (index % 5)) * size * left;
        const placed = poseAt(...at, width, width * (1.4 + (index % 3)), width);
        placed.rotation.set(since * (3 + (index % 3)), angle, 4 * since * (index % 2 === 1 ? 1 : -1));
        this.drops.add(placed);
      }
      if (index < look.count) {
        const width = 0.004 * size * left;
        const placed = poseAt(...at, width, width, (0.07 + 0.013 * (index % 7)) * size * left);
        // Normalizing changes the shared vector in place, so it has to come after `at` was worked
        // out from its full length.
        placed.quaternion.setFromUnitVectors(forward, direction.normalize());
        this.sparks.add(placed);
      }
    }
    this.drops.end();
    this.sparks.end();
  }

  clear(): void {
    this.root.visible = false;
    this.drops.clear();
    this.sparks.clear();
  }
}
