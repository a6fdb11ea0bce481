import {
  BoxGeometry,
  type BufferGeometry,
  CylinderGeometry,
  Float32BufferAttribute,
  Group,
  LatheGeometry,
  MeshStandardMaterial,
  Vector2,
  Vector3,
} from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import type { Blast } from "../../core/run-state";
import { quarterTurn, upTo } from "../../drawing/measures";
import { drawOrder, InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { effectMaterial } from "../../drawing/shaders/effect-shader";
import { type Arc, fuseBurnt, isThrown, pointOnArc } from "./thrown";

const rocketConfig = { capacity: 96, plumeBehind: 0.8, calmPlume: 0.6, noseFrom: 0.23 } as const; // m
const levelFlight: Arc = { start: 1.3, end: 1.3, bulge: 0 };
// biome-ignore format: radius and length, from the tail to the nose
const bodyProfile = [[0.07, -0.4], [0.1, -0.35], [0.1, 0.23], [0.06, 0.38], [0, 0.51]] as const;
const rocketPaint = { nose: [0.65, 0.59, 0.4], body: [0.32, 0.36, 0.31] } as const;

const plumeShader = {
  glowing: true,
  vertex: "vec4 place() { return placed(); }",
  fragment: /* glsl */ `
    vec4 shade() {
      return vec4(mix(vec3(1.0, 0.26, 0.025), vec3(1.0, 0.97, 0.73), vUv.y * vUv.y), 0.88 * sin(3.14159 * vUv.y));
    }
  `,
} as const;

const place = new Vector3();

/** Lies along z, nose forward. */
function finnedRocketGeometry(): BufferGeometry {
  const profile = bodyProfile.map(([radius, length]) => new Vector2(radius, length));
  const fin = (index: number) =>
    new BoxGeometry(0.018, 0.18, 0.23).translate(0, 0.115, -0.28).rotateZ(index * quarterTurn);
  const rocket = mergeGeometries([
    new LatheGeometry(profile, 12).rotateX(quarterTurn),
    ...upTo(4).map(fin),
  ]).toNonIndexed();
  const corners = rocket.getAttribute("position");
  // The margin keeps the shoulder, which is stored with less precision, out of the nose.
  const isNose = (corner: number) => corners.getZ(corner) > rocketConfig.noseFrom + 1e-4;
  const colors = upTo(corners.count).flatMap((corner) => rocketPaint[isNose(corner) ? "nose" : "body"]);
  return rocket.setAttribute("color", new Float32BufferAttribute(colors, 3));
}

/** Rockets in flight. */
export class RocketProjectiles {
  readonly root = new Group();
  readonly bodies = new InstancePool({
    name: "finned-rocket-bodies",
    geometry: finnedRocketGeometry(),
    material: new MeshStandardMaterial({ vertexColors: true, metalness: 0.55, roughness: 0.38 }),
    capacity: rocketConfig.capacity,
  });
  readonly plumes = new InstancePool({
    name: "rocket-exhaust-plumes",
    geometry: new CylinderGeometry(0.035, 0.11, 1.2, 8, 1, true).rotateX(quarterTurn),
    material: effectMaterial(plumeShader),
    capacity: rocketConfig.capacity,
    order: drawOrder.light,
  });

  constructor() {
    this.root.name = "rocket-projectiles";
    this.root.userData.equipmentGraphicsVersion = 3;
    this.root.add(this.bodies.mesh, this.plumes.mesh);
  }

  get count(): number {
    return this.bodies.count;
  }

  update(blasts: readonly Blast[], reduced: boolean): void {
    this.bodies.begin();
    this.plumes.begin();
    for (const blast of blasts) {
      if (blast.kind !== "rocket" || !isThrown(blast)) continue;
      const { x, y, z } = pointOnArc(blast, levelFlight, fuseBurnt(blast), place);
      const pose = poseAt(x, y, z).rotateY(Math.atan2(blast.x - blast.fromX, blast.z - blast.fromZ));
      if (!this.bodies.add(pose)) break;
      if (reduced) pose.scale.setScalar(rocketConfig.calmPlume);
      this.plumes.add(pose.translateZ(-rocketConfig.plumeBehind));
    }
    this.bodies.end();
    this.plumes.end();
  }

  clear(): void {
    this.bodies.clear();
    this.plumes.clear();
  }
}
