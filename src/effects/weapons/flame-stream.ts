import { type IUniform, MathUtils, PlaneGeometry, type ShaderMaterial } from "three";
import { drawOrder, InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { LiveList } from "../../drawing/pools/slots";
import { safeStep } from "../../drawing/pools/time-step";
import { effectMaterial } from "../../drawing/shaders/effect-shader";
import { fbmNoiseGlsl } from "../../drawing/shaders/noise";

const streamConfig = {
  capacity: 144,
  perJet: 5,
  low: 3,
  shortest: 0.8, // m
  stopShort: 0.25, // m before the jet's end
  speed: 24, // m/s
  rise: 0.25, // m/s
  quietRise: 0.12, // m/s
  tallest: 1.7, // m
} as const;

const blankTongue = () => ({
  x: 0,
  y: 0,
  z: 0,
  dx: 0,
  dz: 1,
  remaining: 0,
  travel: 0,
  age: 0,
  life: 1,
  size: 0,
  seed: 0,
});
type Tongue = ReturnType<typeof blankTongue>;

/** The flamethrower's tongues. */
export class FlamethrowerStream {
  private readonly tongues = new LiveList(streamConfig.capacity, blankTongue);
  private readonly time = { value: 0 };
  private readonly quiet = { value: 0 };
  private readonly pool = new InstancePool({
    name: "flamethrower-stream",
    geometry: new PlaneGeometry(),
    material: tongueMaterial(this.time, this.quiet),
    capacity: streamConfig.capacity,
    order: drawOrder.fire,
    buffers: { flameLife: 1, flameSeed: 1, flameDirection: 3 },
  });
  readonly mesh = this.pool.mesh;

  /** One jet from a point along a heading. */
  emit(x: number, z: number, angle: number, reach: number, lowQuality = false): void {
    const { shortest, perJet, low, stopShort } = streamConfig;
    if (!Number.isFinite(reach) || reach <= shortest) return;
    for (let index = 0; index < (lowQuality ? low : perJet); index++) {
      const tongue = this.tongues.take();
      if (!tongue) return;
      const chance = MathUtils.euclideanModulo(
        Math.sin(97 * angle + 31 * this.time.value + 13.7 * index) * 43758.5453,
        1,
      );
      const start = Math.min(reach - 0.2, 0.85 + 0.14 * index + 0.08 * chance);
      tongue.dx = Math.sin(angle);
      tongue.dz = Math.cos(angle);
      tongue.x = x + start * tongue.dx;
      tongue.y = 1 + 0.12 * chance;
      tongue.z = z + start * tongue.dz;
      tongue.remaining = Math.max(0, reach - start - stopShort);
      tongue.age = tongue.travel = 0;
      tongue.life = 0.34 + 0.02 * index;
      tongue.size = 0.32 + 0.13 * chance;
      tongue.seed = 100 * chance;
    }
  }

  update(dt: number, quiet = false): void {
    const step = safeStep(dt);
    if (step === 0) return;
    this.time.value += step;
    this.quiet.value = Number(quiet);
    this.tongues.advance(step, shootOut);
    this.pool.begin();
    for (let index = 0; index < this.tongues.count; index++) {
      const tongue = this.tongues.records[index];
      tongue.y += (quiet ? streamConfig.quietRise : streamConfig.rise) * step;
      this.draw(tongue);
    }
    this.pool.end();
  }

  clear(): void {
    this.tongues.clear();
    this.pool.clear();
    this.time.value = 0;
  }

  dispose(): void {
    this.clear();
    this.pool.dispose();
  }

  diagnostics() {
    return { count: this.tongues.count, capacity: streamConfig.capacity, clock: this.time.value };
  }

  private draw({ x, y, z, dx, dz, travel, age, life, size, seed }: Tongue): void {
    const width = size + 0.12 * travel;
    this.pool.add(poseAt(x, y, z, width, Math.min(streamConfig.tallest, 2.8 * width)));
    this.pool.write("flameLife", age / life);
    this.pool.write("flameSeed", seed);
    this.pool.write("flameDirection", dx, (1.6 * age) / life, dz);
  }
}

function shootOut(tongue: Tongue, step: number): boolean {
  const advance = Math.min(tongue.remaining, streamConfig.speed * step);
  tongue.x += tongue.dx * advance;
  tongue.z += tongue.dz * advance;
  tongue.remaining -= advance;
  tongue.travel += advance;
  tongue.age += step;
  return tongue.age < tongue.life;
}

/** A swaying flame that points the way it flies, and dies as soot. */
function tongueMaterial(time: IUniform<number>, quiet: IUniform<number>): ShaderMaterial {
  return effectMaterial({
    cutoff: 0.012,
    uniforms: { time, quiet },
    varyings: "varying float vLife; varying float vSeed;",
    vertex: /* glsl */ `
      attribute float flameLife;
      attribute float flameSeed;
      attribute vec3 flameDirection;
      vec4 place() {
        vLife = flameLife;
        vSeed = flameSeed;
        vec2 up = headingOnScreen((modelViewMatrix * vec4(flameDirection, 0.0)).xy);
        return nearer(billboard(position.xy * instanceSize(), up), 0.4);
      }`,
    fragment: /* glsl */ `
      uniform float time;
      uniform float quiet;
      ${fbmNoiseGlsl}
      vec4 shade() {
        float rise = vUv.y;
        float lick = fbm(vec2(3.5 * vUv.x + vSeed, 5.0 * rise - 5.0 * time));
        float sway = 0.5 * (lick - 0.5) * (0.35 + rise) * (1.0 - 0.7 * quiet);
        float inside = 1.0 - abs(vUv.x - 0.5 + sway) / (0.24 + 0.24 * sin(3.1416 * rise));
        inside += (0.5 + 1.4 * vLife) * (lick - 0.58); // it tears as it burns out
        float body = smoothstep(0.0, 0.4, inside) * smoothstep(0.0, 0.14, rise) * fall(0.6, 1.0, rise + 0.4 * rise * (0.7 - lick));
        body *= fall(0.8, 1.0, abs(centred().x)) * fall(0.9, 1.0, rise);
        float heat = inside * (1.1 - 0.7 * rise) * (0.25 + 1.1 * lick) * (1.15 - 0.75 * vLife);
        vec3 color = mix(vec3(1.0, 0.12, 0.015), vec3(1.0, 0.68, 0.09), smoothstep(0.15, 0.8, heat));
        color = mix(color, vec3(1.0, 0.95, 0.65), smoothstep(0.65, 1.0, heat));
        color = mix(color * mix(1.8, 1.3, quiet), vec3(0.23, 0.2, 0.18), smoothstep(0.7, 1.0, vLife));
        return vec4(color, 0.85 * body * fall(0.6, 1.0, vLife));
      }`,
  });
}
