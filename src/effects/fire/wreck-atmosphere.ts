import { Group, type IUniform, PlaneGeometry, type ShaderMaterial } from "three";
import { smokingWrecks } from "../../core/street/district-layout";
import { drawOrder, InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { safeStep } from "../../drawing/pools/time-step";
import { effectMaterial } from "../../drawing/shaders/effect-shader";
import { fbmNoiseGlsl } from "../../drawing/shaders/noise";
import { fireShapesGlsl } from "./fuel-fire-shaders";

const wreckConfig = { puffs: 4, ahead: 0.95, phaseStep: 0.25 } as const; // m, cycles

/** Smoke and a small fire over the street's wrecks. The sheets never change: all their motion is the shaders'. */
export class WreckAtmosphere {
  readonly root = new Group();
  private readonly time = { value: 0 };
  readonly smoke = wreckSheets(smokeMaterial(this.time), wreckConfig.puffs);
  readonly fire = wreckSheets(fireMaterial(this.time), 1);

  constructor() {
    this.root.name = "bounded-wreck-atmosphere";
    this.root.add(this.smoke, this.fire);
  }

  get clock(): number {
    return this.time.value;
  }

  update(dt: number, reduced: boolean, highQuality: boolean): void {
    if (!reduced) this.time.value += safeStep(dt);
    this.smoke.visible = highQuality;
  }
}

/** A sheet's height holds the phase of its cycle. */
function wreckSheets(material: ShaderMaterial, perWreck: number) {
  const capacity = perWreck * smokingWrecks.length;
  const pool = new InstancePool({ geometry: new PlaneGeometry(), material, capacity, order: drawOrder.haze });
  for (let index = 0; index < capacity; index++) {
    const { x, z } = smokingWrecks[Math.floor(index / perWreck)];
    pool.add(poseAt(x, (index * wreckConfig.phaseStep) % 1, z + wreckConfig.ahead));
  }
  pool.end();
  return pool.mesh;
}

const varyings = "uniform float uTime; varying float vAge; varying float vSeed;";
const cycleGlsl = /* glsl */ `
  void startCycle(float rate) {
    vAge = fract(uTime * rate + instanceMatrix[3].y);
    vSeed = instanceMatrix[3].x + 17.0 * instanceMatrix[3].y;
  }
  vec4 sheetAt(vec3 offset, vec2 size) {
    vec3 centre = vec3(instanceMatrix[3].x, 0.0, instanceMatrix[3].z) + offset;
    return nearer(modelViewMatrix * vec4(centre, 1.0) + vec4(position.xy * size, 0.0, 0.0), 1.2);
  }
`;

function smokeMaterial(uTime: IUniform<number>): ShaderMaterial {
  return effectMaterial({
    uniforms: { uTime },
    varyings,
    vertex: /* glsl */ `
      ${cycleGlsl}
      vec4 place() {
        startCycle(0.13);
        return sheetAt(vec3(1.1 * vAge, 0.8 + 3.6 * vAge, 0.0), mix(vec2(1.1, 1.4), vec2(3.4, 3.6), vAge));
      }`,
    fragment: /* glsl */ `
      ${fbmNoiseGlsl} ${fireShapesGlsl}
      vec4 shade() {
        vec3 puff = puffDepth(0.3 * uTime, vSeed);
        vec3 grey = vec3(0.25, 0.27, 0.25) * (1.0 + 0.6 * puff.z);
        return vec4(grey, puff.y * smoothstep(0.0, 0.5, puff.x) * mix(0.18, 0.3, puff.z) * sin(3.1416 * vAge));
      }`,
  });
}

function fireMaterial(uTime: IUniform<number>): ShaderMaterial {
  return effectMaterial({
    uniforms: { uTime },
    varyings,
    vertex: /* glsl */ `
      ${cycleGlsl}
      vec4 place() {
        startCycle(0.48);
        return sheetAt(vec3(0.0, 1.5, 0.0), vec2(1.2, 1.9)); // its foot is at 0.55
      }`,
    fragment: /* glsl */ `
      ${fbmNoiseGlsl} ${fireShapesGlsl}
      vec4 shade() {
        vec3 body = flameBody(2.0 * uTime, vSeed);
        float heat = smoothstep(0.1, 0.9, body.x * (1.0 - 0.7 * vUv.y) + 0.06 * sin(6.2832 * vAge));
        return vec4(mix(vec3(1.0, 0.25, 0.035), vec3(1.0, 0.85, 0.37), heat * heat) * (1.0 + heat), 0.84 * body.y);
      }`,
  });
}
