import { Group, PlaneGeometry, type ShaderMaterial } from "three";
import { atRest, brake, fly, launch } from "../../drawing/pools/flight";
import { drawOrder, InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { ageSlot, LiveList } from "../../drawing/pools/slots";
import { safeStep } from "../../drawing/pools/time-step";
import { effectMaterial } from "../../drawing/shaders/effect-shader";

const particleConfig = { capacity: 512, floor: 0.04, bounce: 0.2, slide: 0.8 } as const;

/** Life (s) and size (m) are a least value and what chance may add; `lift` in m/s², `drag` per s. */
const spark = { style: 0, life: 0.24, moreLife: 0.35, size: 0.045, moreSize: 0.065, lift: -12, drag: 0, opacity: 1 };
const particleLooks = {
  spark,
  purge: { style: 1, life: 0.55, moreLife: 0.55, size: 0.09, moreSize: 0.08, lift: 1.8, drag: 2, opacity: 1 },
  debris: { ...spark, style: 2, opacity: 0.8 },
};

const blankParticle = () => ({ ...atRest(), life: 0, duration: 1, size: 0, color: 0, look: spark });
type Particle = ReturnType<typeof blankParticle>;

/** Sparks, debris and purge motes. */
export class StreakParticles {
  private readonly particles: LiveList<Particle>;
  readonly glows: InstancePool;
  private readonly debris: InstancePool;
  readonly root = new Group();
  private clock = 0;

  constructor(capacity: number = particleConfig.capacity) {
    this.particles = new LiveList(capacity, blankParticle);
    this.glows = particlePool(capacity, drawOrder.light);
    this.debris = particlePool(capacity, drawOrder.debris);
    this.root.add(this.glows.mesh, this.debris.mesh);
  }

  get count(): number {
    return this.particles.count;
  }

  emit(
    x: number,
    z: number,
    color: number,
    count: number,
    y: number,
    spread = 1,
    kind: keyof typeof particleLooks = "spark",
  ): void {
    const look = particleLooks[kind];
    for (let index = 0; index < count; index++) {
      const particle = this.particles.take();
      if (!particle) return;
      launch(particle, x, y, z, scatter(spread), 4 * spread * Math.random(), scatter(spread));
      particle.life = particle.duration = look.life + look.moreLife * Math.random();
      particle.size = look.size + look.moreSize * Math.random();
      particle.color = color;
      particle.look = look;
    }
  }

  update(dt: number): void {
    const { particles, glows, debris } = this;
    const step = safeStep(dt);
    this.clock += step;
    if (step > 0) particles.advance(step, moveParticle);
    glows.begin();
    debris.begin();
    for (let index = 0; index < particles.count; index++) {
      const { x, y, z, vx, vy, vz, life, duration, size, color, look } = particles.records[index];
      const pool = look === particleLooks.debris ? debris : glows;
      pool.add(poseAt(x, y, z, size), color);
      pool.write("particleVelocity", vx, vy, vz);
      pool.write("particleStyle", look.style);
      pool.write("particleAlpha", Math.min(1, life / (0.45 * duration)) * look.opacity);
    }
    glows.end();
    debris.end();
  }

  clear(): void {
    this.particles.clear();
    this.glows.clear();
    this.debris.clear();
    this.clock = 0;
  }

  dispose(): void {
    this.clear();
    this.glows.dispose();
    this.debris.dispose();
  }

  diagnostics() {
    return { style: "streaks-and-motes-v1", clock: this.clock, count: this.count, capacity: this.glows.capacity };
  }
}

function particlePool(capacity: number, order: number): InstancePool {
  return new InstancePool({
    geometry: new PlaneGeometry(2, 2),
    material: particleMaterial(),
    capacity,
    tinted: true,
    order,
    buffers: { particleVelocity: 3, particleStyle: 1, particleAlpha: 1 },
  });
}

function scatter(spread: number): number {
  return 5 * spread * (Math.random() - 0.5);
}

function moveParticle(particle: Particle, step: number): boolean {
  const { floor, bounce, slide } = particleConfig;
  fly(particle, step);
  particle.vy += particle.look.lift * step;
  brake(particle, Math.exp(-particle.look.drag * step));
  if (particle.y < floor) {
    particle.y = floor;
    particle.vy = bounce * Math.abs(particle.vy);
    brake(particle, slide);
  }
  return ageSlot(particle, step);
}

/** A spark is a glow drawn out along its flight, a mote a round one, debris a solid speck. */
function particleMaterial(): ShaderMaterial {
  return effectMaterial({
    cutoff: 0.008,
    varyings: "varying float vStyle; varying float vAlpha;",
    vertex: /* glsl */ `
      attribute vec3 particleVelocity;
      attribute float particleStyle;
      attribute float particleAlpha;
      vec4 place() {
        vStyle = particleStyle;
        vAlpha = particleAlpha;
        vec2 flight = (modelViewMatrix * vec4(particleVelocity, 0.0)).xy;
        float stretch = particleStyle < 0.5 ? 1.5 + min(0.5 * length(flight), 5.0) : 1.0;
        return billboard(position.xy * instanceSize() * vec2(1.0, stretch), headingOnScreen(flight));
      }`,
    fragment: /* glsl */ `
      vec4 shade() {
        float radius = length(centred());
        if (vStyle > 1.5) return vec4(vTint, vAlpha * fall(0.5, 0.75, radius));
        return vec4(mix(vTint, 2.0 * vTint + 0.25, fall(0.0, 0.4, radius)), vAlpha * fall(0.2, 0.9, radius));
      }`,
  });
}
