import {
  BoxGeometry,
  BufferGeometry,
  CircleGeometry,
  Color,
  DoubleSide,
  Float32BufferAttribute,
  Group,
  LineSegments,
  MathUtils,
  MeshBasicMaterial,
  MeshStandardMaterial,
  PlaneGeometry,
  ShaderMaterial,
  Vector2,
} from "three";
import { clampNumber, type Point } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import { InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { thinBeforeHero } from "../../drawing/shaders/hero-window";
import { flatRing } from "../../drawing/shapes/ground-shapes";
import type { BattlefieldGraphics } from "../graphics";
import { streetLampSites } from "../town/props/furniture";
import { dayConditions, fieldLightLevels, type WeatherConditions } from "./day-cycle";

const weatherCounts = {
  high: { rain: 240, paper: 18, ripples: 24 },
  low: { rain: 96, paper: 8, ripples: 8 },
} as const;
const weatherConfig = {
  longestStep: 0.1,
  streaksFrom: 0.02,
  ripplesFrom: 0.12,
  rainField: 32,
  rippleField: 24,
  overcast: 0.25,
} as const;
const lampConfig = {
  color: 0xffdf93,
  height: 5.49,
  overhang: 1.2,
  stutterEvery: 17,
  stutterFor: 1.05,
  dim: 0.18,
} as const;

const nightSky = new Color(0x283f56);
const nightSun = new Color(0xbed7f2);
const rainSky = new Color(0x687c88);

const rainShader = {
  vertexShader: /* glsl */ `
    attribute float seed;
    uniform float time;
    uniform float wind;
    uniform vec2 centre;
    void main() {
      vec3 drop = position;
      drop.y += mod(seed * 11.0 - time * 9.0, 11.0) + 0.2;
      drop.x += drop.y * wind * 0.15 + sin(time * 0.23) * 0.8;
      drop.xz += centre;
      gl_Position = projectionMatrix * modelViewMatrix * vec4(drop, 1.0);
    }
  `,
  fragmentShader: /* glsl */ `
    uniform float intensity;
    void main() {
      gl_FragColor = vec4(0.78, 0.89, 0.92, intensity * 0.48);
    }
  `,
};

const overlay = { transparent: true, depthWrite: false } as const;
const underEffects = { tinted: true, order: 0 } as const;
const tint = new Color();

/** Strides that never fall into step scatter numbered things evenly over a square. */
const scatterX = (index: number, field: number) => ((index * 7.13) % field) - field / 2;
const scatterZ = (index: number, field: number) => ((index * 11.79) % field) - field / 2;
const scatterPhase = (index: number) => (index * 0.618) % 1;

function rainGeometry(): BufferGeometry {
  const ends: number[] = [];
  const seeds: number[] = [];
  for (let streak = 0; streak < weatherCounts.high.rain; streak++) {
    const x = scatterX(streak, weatherConfig.rainField);
    const z = scatterZ(streak, weatherConfig.rainField);
    ends.push(x, 0, z, x + 0.23, 1, z + 0.08);
    seeds.push(scatterPhase(streak), scatterPhase(streak));
  }
  return new BufferGeometry()
    .setAttribute("position", new Float32BufferAttribute(ends, 3))
    .setAttribute("seed", new Float32BufferAttribute(seeds, 1));
}

/** Rain, blowing paper, ripples and the street lamps' light, round the hero. */
export class TownWeather {
  readonly root = new Group();
  readonly conditions: WeatherConditions = { daylight: 1, rain: 0, wind: 0, wet: 0 };
  private clock = 0; // stands still with reduced motion
  private spread = 0; // rings that each ripple has drawn
  private readonly uniforms = {
    time: { value: 0 },
    intensity: { value: 0 },
    wind: { value: 0 },
    centre: { value: new Vector2() },
  };
  private readonly rain = new LineSegments(
    rainGeometry(),
    new ShaderMaterial({ ...rainShader, ...overlay, uniforms: this.uniforms }),
  );
  private readonly paper = new InstancePool({
    geometry: new PlaneGeometry(0.28, 0.42),
    material: new MeshStandardMaterial({ color: 0xb8c2b9, roughness: 1, side: DoubleSide }),
    capacity: weatherCounts.high.paper,
  });
  readonly ripples = new InstancePool({
    ...underEffects,
    geometry: flatRing(0.78, 12),
    material: new MeshBasicMaterial({ ...overlay, color: 0xb5d1d9, opacity: 0.18 }),
    capacity: weatherCounts.high.ripples,
  });
  private readonly lamps = new InstancePool({
    geometry: new BoxGeometry(0.48, 0.07, 0.64),
    material: thinBeforeHero(new MeshBasicMaterial()), // as the lamps that hold them
    capacity: streetLampSites.length,
    tinted: true,
  });
  private readonly pools = new InstancePool({
    ...underEffects,
    geometry: new CircleGeometry(1, 16).rotateX(-Math.PI / 2),
    material: new MeshBasicMaterial({
      ...overlay,
      color: 0xc7b387,
      opacity: 0.14,
      polygonOffset: true,
      polygonOffsetFactor: -1,
    }),
    capacity: streetLampSites.length,
  });
  private readonly batches = [this.paper, this.ripples, this.lamps, this.pools];

  constructor() {
    this.root.name = "town-weather";
    this.root.visible = false;
    this.rain.frustumCulled = false;
    this.root.add(this.rain, ...this.batches.map(({ mesh }) => mesh));
  }

  reset(): void {
    this.clock = this.uniforms.time.value = 0;
    this.root.visible = false;
  }

  update(
    dt: number,
    hero: Point,
    district: number,
    reduced: boolean,
    high: boolean,
    active: boolean,
    runTime?: number,
  ): void {
    this.root.visible = active;
    if (!active) return;
    const step = reduced ? 0 : clampNumber(dt, 0, weatherConfig.longestStep);
    this.clock += step;
    const { rain, wind } = dayConditions(runTime ?? this.clock, district, this.conditions);
    this.spread += step * (1.3 + rain);
    const counts = weatherCounts[high ? "high" : "low"];
    this.uniforms.time.value = this.clock;
    this.uniforms.centre.value.set(hero.x, hero.z);
    this.uniforms.intensity.value = rain;
    this.uniforms.wind.value = wind;
    this.rain.visible = !reduced && rain > weatherConfig.streaksFrom;
    this.rain.geometry.setDrawRange(0, counts.rain * 2);
    for (const batch of this.batches) batch.begin();
    if (!reduced) this.blowPaper(counts.paper);
    if (!reduced && rain >= weatherConfig.ripplesFrom) this.spreadRipples(counts.ripples, hero);
    this.lightLamps(reduced);
    for (const batch of this.batches) batch.end();
  }

  diagnostics() {
    const { daylight, rain, wind, wet } = this.conditions;
    const { visible } = this.root;
    return {
      clock: this.clock,
      rain: visible && this.rain.visible ? this.rain.geometry.drawRange.count / 2 : 0,
      paper: this.paper.count,
      ripples: this.ripples.count,
      lamps: this.lamps.capacity,
      visible,
      daylight,
      rainIntensity: rain,
      wind,
      wet,
    };
  }

  /** The sheets drift along the two pavements. */
  private blowPaper(count: number): void {
    const { wind } = this.conditions;
    for (let sheet = 0; sheet < count; sheet++) {
      const phase = this.clock * 0.65 + sheet * 2.1;
      const lift = Math.max(0, Math.sin(0.31 * phase));
      const pose = poseAt(
        (sheet % 2 ? 11.2 : -11.2) + Math.sin(phase) * (0.5 + 1.5 * wind),
        0.12 + lift * wind * (sheet % 3 ? 0.7 : 2.3),
        -39 + 4.5 * sheet + Math.sin(0.4 * phase) * (1 + 3 * wind),
      );
      pose.rotation.set(-Math.PI / 2 + Math.sin(phase) * lift, 0.7 * phase, Math.cos(phase) * 0.65);
      this.paper.add(pose);
    }
  }

  private spreadRipples(count: number, hero: Point): void {
    const field = weatherConfig.rippleField;
    for (let ripple = 0; ripple < count; ripple++) {
      const age = (this.spread + scatterPhase(ripple)) % 1;
      const pose = poseAt(hero.x + scatterX(ripple, field), 0.025, hero.z + scatterZ(ripple, field), 0.08 + 0.34 * age);
      this.ripples.add(pose, tint.setScalar((1 - age) * 0.6));
    }
  }

  private lightLamps(reduced: boolean): void {
    const { color, height, overhang, stutterEvery, stutterFor, dim } = lampConfig;
    const { daylight, wet } = this.conditions;
    const stutters = !reduced && this.clock % stutterEvery < stutterFor && Math.sin(19 * this.clock) < -0.2;
    const faulty = stutters ? Math.floor(this.clock / stutterEvery) % streetLampSites.length : -1;
    for (let lamp = 0; lamp < streetLampSites.length; lamp++) {
      const { x, z } = streetLampSites[lamp];
      const glow = lamp === faulty ? dim : 1;
      const bulb = tint.setHex(color).multiplyScalar(glow * MathUtils.lerp(1.2, 0.6, daylight));
      this.lamps.add(poseAt(x, height, z + overhang), bulb);
      this.pools.add(poseAt(x, 0.022, z + overhang, 1.3, 1, 2.4), tint.setScalar(glow));
    }
    this.pools.mesh.material.opacity = (1 - daylight) * (0.12 + 0.1 * wet);
  }
}

/** Outside a run the weather is hidden and the lights keep their last values. */
export function renderTown(this: BattlefieldGraphics, run: RunState, dt: number, active: boolean): void {
  const { lights } = this;
  const { weather } = this.layers;
  weather.update(dt, run.player, run.district, this.reduced, !this.lowQuality, active, run.time);
  if (!active) return;
  const { daylight, rain } = weather.conditions;
  const levels = fieldLightLevels(daylight, rain);
  this.skyColor.lerpColors(nightSky, lights.daylightSky, daylight).lerp(rainSky, rain * weatherConfig.overcast);
  this.fog.color.copy(this.skyColor);
  lights.sun.color.lerpColors(nightSun, lights.daylightSun, daylight);
  lights.sun.intensity = levels.sun;
  lights.skyLight.intensity = levels.sky;
  lights.rimLight.intensity = levels.rim;
  this.renderer.toneMappingExposure = levels.exposure;
}
