import {
  AdditiveBlending,
  BackSide,
  BufferGeometry,
  Color,
  DirectionalLight,
  Float32BufferAttribute,
  Fog,
  Group,
  HemisphereLight,
  type IUniform,
  Mesh,
  MeshBasicMaterial,
  PointLight,
  Points,
  Scene,
  ShaderMaterial,
  SphereGeometry,
  Vector3,
  type WebGLRenderer,
} from "three";
import type { Enemy } from "../../../../src/combat/enemies/enemy";
import { seededRandom } from "../../../../src/core/random";
import { type EnemyKind, enemyKindTable } from "../../../../src/core/tables";
import { fbmNoiseGlsl, noiseUniforms } from "../../../../src/drawing/shaders/noise";
import { materialsOf, meshesOf } from "../../../../src/drawing/shapes/meshes";
import { awaitTextures } from "../../../../src/drawing/surfaces/textures";
import { WreckAtmosphere } from "../../../../src/effects/fire/wreck-atmosphere";
import { buildReflections } from "../../../../src/scene/light/reflections";
import { TownWeather } from "../../../../src/scene/light/weather";
import { buildDistrict } from "../../../../src/scene/town/district";

interface TownLight {
  zenith: number;
  horizon: number;
  /** Where the sky burns, and how far the town's own light comes from there. */
  glow: number;
  glowFrom: Vector3;
  haze: number;
  hazeDepth: readonly [near: number, far: number]; // m
  sun: number;
  sunlight: number;
  sky: number;
}

/** The last light, and a moonless night with fires. */
const townLights = {
  dusk: {
    zenith: 0x0d2a30,
    horizon: 0x3f6f6c,
    glow: 0xff8a45,
    glowFrom: new Vector3(-0.45, 0.2, -1),
    haze: 0x2b4244,
    hazeDepth: [14, 95],
    sun: 0xffa064,
    sunlight: 2.6,
    sky: 0.85,
  },
  night: {
    zenith: 0x040c10,
    horizon: 0x123236,
    glow: 0xb5481c,
    glowFrom: new Vector3(0.3, 0.35, -1),
    haze: 0x0e2226,
    hazeDepth: [7, 52],
    sun: 0x8fd8d2,
    sunlight: 1.9,
    sky: 0.42,
  },
} as const satisfies Record<string, TownLight>;

const evening = 190; // s of Riverside's day: dark and dry
const unlitShare = { dusk: 0.5, night: 0.25 } as const;
const emberCount = 220;

const skyShader = {
  vertexShader: /* glsl */ `
    varying vec3 vWay;
    void main() {
      vWay = position;
      gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
    }`,
  fragmentShader: /* glsl */ `
    uniform vec3 zenith, horizon, glow, glowFrom;
    uniform float time;
    varying vec3 vWay;
    ${fbmNoiseGlsl}
    void main() {
      vec3 way = normalize(vWay);
      float up = max(way.y, 0.0);
      float towards = max(dot(normalize(way.xz + 1e-4), normalize(glowFrom.xz)), 0.0);
      vec3 low = mix(horizon, glow, pow(towards, 5.0) * exp(-7.0 * up));
      vec3 color = mix(low, zenith, 1.0 - exp(-4.2 * up));
      float cloud = smoothstep(0.45, 0.8, fbm(2.6 * way.xz / (up + 0.22) + 0.01 * time));
      vec3 underside = mix(0.55 * zenith, glow, 0.6 * pow(towards, 3.0) * exp(-3.0 * up));
      gl_FragColor = vec4(mix(color, underside, 0.75 * cloud), 1.0);
      #include <tonemapping_fragment>
      #include <colorspace_fragment>
    }`,
};

const emberShader = {
  vertexShader: /* glsl */ `
    attribute float seed;
    uniform float time, pixels;
    varying float vGlow;
    void main() {
      float age = fract(seed * 7.31 + time * (0.08 + 0.1 * fract(seed * 3.7)));
      vec3 place = position + vec3(sin(time + 40.0 * seed) * 0.4 + 2.5 * age, 7.0 * age, cos(0.7 * time + 31.0 * seed) * 0.4);
      vec4 seen = modelViewMatrix * vec4(place, 1.0);
      vGlow = sin(3.1416 * age) * (0.6 + 0.4 * sin(9.0 * time + 90.0 * seed));
      gl_PointSize = min(0.014 * pixels, (0.012 + 0.016 * fract(seed * 5.3)) * pixels / max(0.5, -seen.z));
      gl_Position = projectionMatrix * seen;
    }`,
  fragmentShader: /* glsl */ `
    varying float vGlow;
    void main() {
      float core = max(0.0, 1.0 - 2.0 * length(gl_PointCoord - 0.5));
      gl_FragColor = vec4(vec3(1.0, 0.52, 0.2) * core * vGlow * 1.6, 1.0);
    }`,
};

function skyDome(light: TownLight, time: IUniform<number>): Mesh {
  const { glowFrom } = light;
  const [zenith, horizon, glow] = [light.zenith, light.horizon, light.glow].map((color) => ({
    value: new Color(color),
  }));
  const uniforms = { ...noiseUniforms, zenith, horizon, glow, glowFrom: { value: glowFrom }, time };
  const dome = new Mesh(
    new SphereGeometry(150, 32, 24),
    new ShaderMaterial({ ...skyShader, uniforms, side: BackSide, depthWrite: false }),
  );
  dome.frustumCulled = false;
  dome.renderOrder = -10;
  return dome;
}

function embers(time: IUniform<number>, pixels: IUniform<number>): Points {
  const chance = seededRandom(5);
  const places: number[] = [];
  const seeds: number[] = [];
  for (let ember = 0; ember < emberCount; ember++) {
    places.push(34 * (chance() - 0.5), 4 * chance() - 1, 34 * (chance() - 0.5));
    seeds.push(chance());
  }
  const geometry = new BufferGeometry()
    .setAttribute("position", new Float32BufferAttribute(places, 3))
    .setAttribute("seed", new Float32BufferAttribute(seeds, 1));
  const material = new ShaderMaterial({
    ...emberShader,
    uniforms: { time, pixels },
    blending: AdditiveBlending,
    transparent: true,
    depthWrite: false,
  });
  const cloud = new Points(geometry, material);
  cloud.frustumCulled = false;
  return cloud;
}

/** Riverside after the fall, moved so that the scene's origin lies on one of its spots. */
export class FilmTown {
  readonly scene = new Scene();
  readonly town = new Group();
  readonly sun: DirectionalLight;
  readonly fire = new PointLight(0xff7a30, 60, 26, 2);
  private readonly time = { value: 0 };
  private readonly pixels = { value: 720 };
  private readonly weather = new TownWeather();
  private readonly wrecks = new WreckAtmosphere();
  private readonly world = buildDistrict(0);

  private constructor(
    renderer: WebGLRenderer,
    [x, z]: readonly [number, number],
    mood: keyof typeof townLights,
    castsShadows: boolean,
  ) {
    const light: TownLight = townLights[mood];
    this.town.position.set(-x, 0, -z);
    this.town.add(this.world.root, this.weather.root, this.wrecks.root);
    for (const mesh of meshesOf(this.world.root)) {
      mesh.castShadow &&= castsShadows; // each caster is drawn twice
      for (const material of materialsOf(mesh)) {
        if (material instanceof MeshBasicMaterial) material.color.multiplyScalar(unlitShare[mood]);
      }
    }
    this.sun = new DirectionalLight(light.sun, light.sunlight);
    this.sun.castShadow = true;
    this.sun.position.copy(light.glowFrom).setLength(40);
    this.sun.position.y = 17;
    this.sun.shadow.mapSize.setScalar(1536);
    Object.assign(this.sun.shadow.camera, { left: -16, right: 16, top: 16, bottom: -16, near: 1, far: 90 });
    Object.assign(this.sun.shadow, { normalBias: 0.03, bias: -0.0002, radius: 3 });
    this.fire.position.set(-15 - x, 1.7, -2 - z);
    this.scene.fog = new Fog(light.haze, ...light.hazeDepth);
    this.scene.environment = buildReflections(renderer).texture;
    this.scene.environmentIntensity = 0.16 * light.sky;
    this.scene.add(
      skyDome(light, this.time),
      this.town,
      this.sun,
      this.sun.target,
      this.fire,
      new HemisphereLight(light.horizon, 0x0c1413, 2.2 * light.sky),
      embers(this.time, this.pixels),
    );
  }

  static async open(
    renderer: WebGLRenderer,
    spot: readonly [number, number],
    mood: keyof typeof townLights,
    castsShadows = false,
  ): Promise<FilmTown> {
    const town = new FilmTown(renderer, spot, mood, castsShadows);
    await awaitTextures();
    return town;
  }

  update(seconds: number, dt: number): void {
    this.time.value = seconds;
    this.fire.intensity = 60 + 14 * Math.sin(11 * seconds) + 9 * Math.sin(17.3 * seconds);
    const { x, z } = this.town.position;
    this.weather.update(dt, { x: -x, z: -z }, 0, false, true, true, evening);
    this.wrecks.update(dt, false, true);
    this.world.trees?.update(seconds, false);
  }
}

/** One of the crowd, standing or walking in the scene. */
export function infected(id: number, kind: EnemyKind, x: number, z: number, angle: number): Enemy {
  const { hp } = enemyKindTable[kind];
  return { id, kind, x, z, angle, hp, maxHp: hp, hit: 0, attack: 0, seed: (id * 7.13) % 100 };
}
