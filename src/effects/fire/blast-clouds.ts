import { Color, PlaneGeometry, type ShaderMaterial } from "three";
import { atRest, launch } from "../../drawing/pools/flight";
import { drawOrder, InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { LiveList } from "../../drawing/pools/slots";
import { safeStep } from "../../drawing/pools/time-step";
import { effectMaterial } from "../../drawing/shaders/effect-shader";
import { fbmNoiseGlsl } from "../../drawing/shaders/noise";

/** Dust and smoke stop at `ambient`, so that a blast always finds room. */
const cloudConfig = { capacity: 64, ambient: 40 } as const;
const smokeGrey = new Color(0x555957);

/** `rise` in m/s; `greying` and `heat` are 0 for a kind that has none. */
const cloudLooks = {
  blast: { color: 0xffa33f, rise: 1.1, flatten: 1, opacity: 0.58, greying: 2.2, heat: 1 },
  purge: { color: 0x90d8c8, rise: 1.1, flatten: 1, opacity: 0.58, greying: 2.2, heat: 0 },
  dust: { color: 0xaaa18b, rise: 0.12, flatten: 0.45, opacity: 0.27, greying: 0, heat: 0 },
  smoke: { color: 0x55595a, rise: 0.7, flatten: 1, opacity: 0.27, greying: 0, heat: 0 },
} as const;
const bursts = { blast: { count: 6, speed: 2.4, size: 0.9 }, purge: { count: 10, speed: 4.5, size: 1.6 } } as const;
const dustPuffs = { big: { size: 0.85, duration: 0.8 }, small: { size: 0.35, duration: 0.55 } } as const;

type CloudKind = keyof typeof cloudLooks;
type Cloud = ReturnType<typeof atRest> & { age: number; duration: number; size: number; seed: number; kind: CloudKind };

const tint = new Color();

/** Clouds of blasts, dust and engine smoke. */
export class BlastClouds {
  private readonly clouds = new LiveList<Cloud>(cloudConfig.capacity, () => ({
    ...atRest(),
    age: 0,
    duration: 1,
    size: 0,
    seed: 0,
    kind: "dust",
  }));
  private readonly pool = new InstancePool({
    geometry: new PlaneGeometry(2, 2), // so that a cloud's size is its radius, or a blast would be a puff
    material: cloudMaterial(),
    capacity: cloudConfig.capacity,
    tinted: true,
    order: drawOrder.clouds,
    buffers: { cloudAlpha: 1, cloudPhase: 1, cloudHeat: 1, cloudSeed: 1 },
  });
  readonly mesh = this.pool.mesh;

  get count(): number {
    return this.clouds.count;
  }

  emit(x: number, z: number, purge: boolean): void {
    const kind = purge ? "purge" : "blast";
    const burst = bursts[kind];
    for (let index = 0; index < burst.count; index++) {
      const cloud = this.open(kind, burst.size + 0.7 * Math.random(), 1.1 + 0.3 * Math.random(), cloudConfig.capacity);
      if (!cloud) return;
      const heading = 2 * Math.PI * Math.random();
      const speed = burst.speed * (1 + Math.random());
      launch(cloud, x, 0.35 + 0.4 * Math.random(), z, speed * Math.sin(heading), 0, speed * Math.cos(heading));
    }
  }

  dust(x: number, z: number, big = false): void {
    const { size, duration } = big ? dustPuffs.big : dustPuffs.small;
    const cloud = this.open("dust", size, duration, cloudConfig.ambient);
    if (cloud) launch(cloud, x, 0.12, z, 0.4 * (Math.random() - 0.5), 0, 0.4 * (Math.random() - 0.5));
  }

  /** `amount` is the vehicle's smoke level, 0 to 1. */
  engineSmoke(x: number, y: number, z: number, amount: number): void {
    if (!(amount > 0)) return;
    const cloud = this.open("smoke", 0.28 + 0.35 * amount, 1.05 + 0.35 * amount, cloudConfig.ambient);
    if (cloud) launch(cloud, x, y, z, 0.18, 0, -0.12);
  }

  update(dt: number): void {
    this.clouds.advance(safeStep(dt), drift);
    this.pool.begin();
    for (let index = 0; index < this.clouds.count; index++) this.draw(this.clouds.records[index]);
    this.pool.end();
  }

  clear(): void {
    this.clouds.clear();
    this.pool.clear();
  }

  dispose(): void {
    this.clear();
    this.pool.dispose();
  }

  private open(kind: CloudKind, size: number, duration: number, limit: number): Cloud | undefined {
    const cloud = this.clouds.take(limit);
    if (!cloud) return;
    cloud.kind = kind;
    cloud.size = size;
    cloud.duration = duration;
    cloud.age = 0;
    cloud.seed = 40 * Math.random();
    return cloud;
  }

  private draw({ x, y, z, age, duration, size, seed, kind }: Cloud): void {
    const { pool } = this;
    const { color, flatten, opacity, greying, heat } = cloudLooks[kind];
    const phase = age / duration;
    const grown = size * (0.65 + 1.65 * phase);
    pool.add(poseAt(x, y, z, grown, grown * flatten), tint.set(color).lerp(smokeGrey, Math.min(1, greying * phase)));
    pool.write("cloudAlpha", Math.min(1, 14 * phase) * (1 - phase) ** 1.6 * opacity);
    pool.write("cloudPhase", phase);
    pool.write("cloudHeat", heat * Math.max(0, 1 - 4 * phase));
    pool.write("cloudSeed", seed);
  }
}

function drift(cloud: Cloud, step: number): boolean {
  cloud.age += step;
  const slowed = step * (1 - cloud.age / cloud.duration);
  cloud.x += cloud.vx * slowed;
  cloud.z += cloud.vz * slowed;
  cloud.y += cloudLooks[cloud.kind].rise * step;
  return cloud.age < cloud.duration;
}

/** A ball whose edge is eaten by swirling noise, lit from above, and aglow inside while it is hot. */
function cloudMaterial(): ShaderMaterial {
  return effectMaterial({
    cutoff: 0.008,
    opensBeforeHero: "true",
    varyings: "varying vec4 vCloud;",
    vertex: /* glsl */ `
      attribute float cloudAlpha;
      attribute float cloudPhase;
      attribute float cloudHeat;
      attribute float cloudSeed;
      vec4 place() {
        float distant = smoothstep(4.0, 8.0, -viewCentre().z); // or it would fill a finisher's close-up with milk
        vCloud = vec4(cloudAlpha * distant, cloudPhase, cloudHeat, cloudSeed);
        return nearer(billboard(), instanceSize().y); // or the street would cut it off in a line
      }`,
    fragment: /* glsl */ `
      ${fbmNoiseGlsl}
      vec4 shade() {
        vec2 p = centred();
        if (length(p) > 1.0) discard;
        vec2 swirl = 3.8 * vUv + vec2(1.3, -2.0) * vCloud.y + vCloud.w;
        float billow = fbm(swirl + noise(1.7 * swirl));
        float depth = 1.0 - length(p) - 0.7 * (0.62 - billow);
        float density = smoothstep(0.05, 0.4, depth) * fall(0.8, 1.0, length(p)) * mix(1.0, 2.4 * billow * billow, vCloud.y);
        vec3 color = vTint * mix(0.65, 1.3, smoothstep(0.35, 0.75, billow + 0.25 * p.y));
        vec3 glow = 0.5 * (vTint + vec3(1.0, 0.8, 0.42));
        return vec4(mix(color, glow, vCloud.z * smoothstep(0.3, 0.8, depth)), density * vCloud.x);
      }`,
  });
}
