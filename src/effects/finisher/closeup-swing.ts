// How the finisher's weapon is swung in the close-up, and the light that a saber leaves behind.
import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  DoubleSide,
  DynamicDrawUsage,
  MathUtils,
  Mesh,
  Object3D,
  ShaderMaterial,
  Vector3,
} from "three";
import type { FinisherWeapon } from "../../combat/hero/finishers";
import { drawOrder } from "../../drawing/pools/instance-pool";

/** The grip's turn in radians, its way ahead in metres, and whether the left hand helps. */
export interface SwingPose {
  x: number;
  y: number;
  z: number;
  depth: number;
  support: boolean;
}

const gripConfig = { x: 0.25, y: -0.12, z: -0.75 } as const; // m, before the eyes
const saberTrailSegments = 12;
const trailConfig = { from: 0.3, to: 0.72, length: 0.065, opacity: 0.32 } as const; // shares of the beat
const blade = [new Vector3(0, 0, -0.27), new Vector3(0, 0, -1.1)] as const; // base and tip, in the grip's space

export function restingSwing(): SwingPose {
  return { x: 0, y: 0, z: 0, depth: 0, support: false };
}

/** Rises over one stretch of the beat and falls back over another. */
function swell(progress: number, [from, full]: readonly number[], [fades, gone]: readonly number[]): number {
  return MathUtils.smoothstep(progress, from, full) * (1 - MathUtils.smoothstep(progress, fades, gone));
}

export function closeupSwingPose(weapon: FinisherWeapon, progress: number, pose: SwingPose): SwingPose {
  const share = Number.isFinite(progress) ? MathUtils.clamp(progress, 0, 1) : 0;
  if (weapon === "saber") {
    const swing = swell(share, [0.27, 0.46], [0.54, 0.92]);
    return Object.assign(pose, {
      x: -0.24 * swing,
      y: 1.32 * swing,
      z: -0.82 * swing,
      depth: -0.22 * swing,
      support: false,
    });
  }
  const lunge = swell(share, [0.22, 0.52], [0.62, 0.92]);
  const judder = Math.exp(-(((share - 0.54) / 0.07) ** 2));
  return Object.assign(pose, {
    x: -0.13 * lunge,
    y: 0.24 * lunge,
    z: -0.06 * lunge + 0.009 * judder * Math.sin(270 * share),
    depth: -0.37 * lunge + 0.025 * judder,
    support: true,
  });
}

export function saberSwingLift(weapon: FinisherWeapon, progress: number): number {
  return weapon === "saber" && Number.isFinite(progress) ? 0.26 * swell(progress, [0.27, 0.46], [0.6, 0.9]) : 0;
}

/** On a narrow screen the hands come to the middle. */
export function placeGrip(
  grip: Object3D,
  weapon: FinisherWeapon,
  progress: number,
  aspect: number,
  pose: SwingPose,
): void {
  const { x, y, z, depth } = closeupSwingPose(weapon, progress, pose);
  grip.rotation.set(x, y, z);
  grip.position.set(
    gripConfig.x * Math.min(1, aspect),
    gripConfig.y + saberSwingLift(weapon, progress),
    gripConfig.z + depth,
  );
}

const trailShader = {
  vertexShader: /* glsl */ `
    varying vec2 vUv;
    void main() {
      vUv = uv;
      gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
    }
  `,
  fragmentShader: /* glsl */ `
    uniform float trailAlpha;
    varying vec2 vUv;
    void main() {
      float edges = smoothstep(0.0, 0.1, vUv.y) * (1.0 - smoothstep(0.85, 1.0, vUv.y));
      gl_FragColor = vec4(0.08, 0.58, 0.83, trailAlpha * (1.0 - vUv.x) * (1.0 - vUv.x) * edges);
    }
  `,
};

/** A ribbon through the places where the blade has just been, newest first. */
export class SaberSweepTrail {
  readonly alpha = { value: 0 };
  readonly mesh: Mesh;
  private readonly positions = new BufferAttribute(new Float32Array(saberTrailSegments * 6 * 3), 3);
  private readonly grip = new Object3D();
  private readonly pose = restingSwing();
  private readonly edges = [new Vector3(), new Vector3()] as const; // base and tip, now
  private readonly formerEdges = [new Vector3(), new Vector3()] as const;

  constructor() {
    const uvs: number[] = [];
    for (let segment = 0; segment < saberTrailSegments; segment++) {
      const [newer, older] = [segment / saberTrailSegments, (segment + 1) / saberTrailSegments];
      uvs.push(newer, 0, newer, 1, older, 0, newer, 1, older, 1, older, 0);
    }
    const geometry = new BufferGeometry()
      .setAttribute("position", this.positions.setUsage(DynamicDrawUsage))
      .setAttribute("uv", new BufferAttribute(new Float32Array(uvs), 2));
    const material = new ShaderMaterial({
      ...trailShader,
      uniforms: { trailAlpha: this.alpha },
      transparent: true,
      blending: AdditiveBlending,
      side: DoubleSide,
      depthWrite: false,
      toneMapped: false,
    });
    this.mesh = new Mesh(geometry, material);
    this.mesh.name = "closeup-saber-sweep";
    this.mesh.visible = this.mesh.frustumCulled = false;
    this.mesh.renderOrder = drawOrder.light;
    this.mesh.userData.skipAmbientOcclusion = true;
  }

  update(progress: number, aspect: number, shown: boolean): void {
    const { from, to, length, opacity } = trailConfig;
    this.mesh.visible = shown && progress > from && progress < to;
    if (!this.mesh.visible) return;
    this.alpha.value = opacity * swell(progress, [from, 0.4], [0.56, to]);
    const [base, tip] = this.edges;
    const [formerBase, formerTip] = this.formerEdges;
    for (let sample = 0; sample <= saberTrailSegments; sample++) {
      const then = Math.max(0, progress - (sample * length) / saberTrailSegments);
      placeGrip(this.grip, "saber", then, aspect, this.pose);
      this.grip.updateMatrix();
      base.copy(blade[0]).applyMatrix4(this.grip.matrix);
      tip.copy(blade[1]).applyMatrix4(this.grip.matrix);
      if (sample > 0) this.writeSegment(sample - 1, [formerBase, formerTip, base, formerTip, tip, base]);
      formerBase.copy(base);
      formerTip.copy(tip);
    }
    this.positions.needsUpdate = true;
  }

  private writeSegment(segment: number, corners: readonly Vector3[]): void {
    corners.forEach(({ x, y, z }, corner) => {
      this.positions.setXYZ(6 * segment + corner, x, y, z);
    });
  }

  clear(): void {
    this.mesh.visible = false;
  }
}
