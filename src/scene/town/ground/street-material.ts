import {
  DataTexture,
  LinearFilter,
  MathUtils,
  type MeshStandardMaterial,
  MirroredRepeatWrapping,
  type Texture,
} from "three";
import { patchShader, type StagePatch } from "../../../drawing/shaders/shader-patch";
import { hardlyMetal } from "../../../drawing/shaders/surface-light";
import { worldFragmentHead, worldVertex } from "../../../drawing/surfaces/world-projection";

/** How far the two roads reach to either side of the axes. */
export const roadReach = { x: 11, z: 9 } as const;
export const pavingSlab = 1.9; // m
const weatherSize = 256; // pixels across the whole ground

const { lerp, smoothstep } = MathUtils;

export function isOnRoad(x: number, z: number, margin = 0): boolean {
  return Math.abs(x) < roadReach.x + margin || Math.abs(z) < roadReach.z + margin;
}

function hash(x: number, y: number): number {
  const wave = Math.sin(127.1 * x + 311.7 * y) * 43758.5453;
  return wave - Math.floor(wave);
}

function noise(x: number, y: number): number {
  const left = Math.floor(x);
  const top = Math.floor(y);
  const across = smoothstep(x - left, 0, 1);
  const row = (at: number) => lerp(hash(left, at), hash(left + 1, at), across);
  return lerp(row(top), row(top + 1), smoothstep(y - top, 0, 1));
}

/** Wet patches, grime and repairs, fine relief. */
function weatherAt(s: number, t: number): number[] {
  const broad = noise(18 * s + 3, 18 * t + 7);
  const fine = noise(83 * s, 83 * t);
  const middle = noise(42 * s + 15, 42 * t + 31);
  return [smoothstep(0.8 * broad + 0.2 * fine, 0.54, 0.75), 0.65 * broad + 0.35 * middle, fine, 1];
}

let weather: DataTexture | undefined;

export function streetWeatherTexture(): DataTexture {
  if (weather) return weather;
  const pixels = new Uint8Array(weatherSize * weatherSize * 4);
  for (let pixel = 0; pixel < weatherSize * weatherSize; pixel++) {
    const channels = weatherAt((pixel % weatherSize) / weatherSize, Math.floor(pixel / weatherSize) / weatherSize);
    pixels.set(
      channels.map((channel) => Math.round(255 * channel)),
      pixel * 4,
    );
  }
  weather = new DataTexture(pixels, weatherSize, weatherSize);
  weather.minFilter = weather.magFilter = LinearFilter;
  weather.wrapS = weather.wrapT = MirroredRepeatWrapping;
  weather.userData.sharedAsset = true;
  weather.needsUpdate = true;
  return weather;
}

const streetFragment: StagePatch = {
  head: /* glsl */ `
    ${worldFragmentHead}
    uniform sampler2D streetDetail;
    uniform sampler2D streetWeather;
    const vec2 roadReach = vec2(${roadReach.x}, ${roadReach.z});
  `,
  map_fragment: /* glsl */ `
    vec2 street = vTownPosition.xz;
    vec2 alongX = dFdx(street);
    vec2 alongY = dFdy(street);
    vec2 fromCentre = abs(street);
    float span = pixelSpan(street);
    float road = any(lessThan(fromCentre, roadReach)) ? 1.0 : 0.0;
    vec3 weather = texture2D(streetWeather, street / 110.0 + 0.5).rgb;
    float curb = 1.0 - smoothstep(0.3, 4.0, length(max(roadReach - fromCentre, 0.0)));
    float wet = weather.r * road * (0.6 + 0.4 * curb);
    vec3 aggregate = texture2D(streetDetail, vec2(street.x, -street.y) * 0.5 + 0.5).rgb;
    float shade = mix(0.77, 1.12, weather.g) * mix(1.0, 0.64, wet);

    float paved = 1.0 - road;
    vec2 slabs = street / ${pavingSlab};
    vec2 slab = abs(fract(slabs) - 0.5) * 2.0;
    float slabAge = fract(sin(dot(floor(slabs), vec2(12.9898, 78.233))) * 437.585);
    shade *= 1.0 - 0.22 * slabAge * slabAge * paved;
    float joint = smoothstep(0.965 - 0.28 * span, 0.996 + 0.28 * span, max(slab.x, slab.y))
      * paved * (1.0 - smoothstep(0.12, 0.55, span));

    const vec2 cellSize = vec2(5.8, 4.3);
    vec2 cell = street / cellSize;
    vec2 inCell = abs(fract(cell) - 0.5);
    float beyondPatch = max(inCell.x, inCell.y) - 0.28 - 0.035 * sin(dot(floor(cell), vec2(13.1, 7.7)));
    // Read at the cell's centre, so that a patch is whole or absent.
    float decay = textureLod(streetWeather, (floor(cell) + 0.5) * cellSize / 110.0 + 0.5, 0.0).g;
    float repaired = road * step(0.6, decay);
    float seamWidth = max(0.010, 0.065 * span);
    float seam = repaired * (1.0 - smoothstep(seamWidth, 2.4 * seamWidth, abs(beyondPatch)));
    shade *= 1.0 - 0.075 * repaired * step(beyondPatch, 0.0) - 0.20 * seam;

    float lane = road * (1.0 - smoothstep(0.25, 0.65, abs(fromCentre.x - 4.8)));
    float shoulder = curb * road * (0.20 + 0.16 * weather.g);
    shade *= 1.0 - 0.26 * joint - shoulder - 0.045 * lane;

    diffuseColor.rgb += road * vec3(0.036, 0.035, 0.034); // dust: figures must stand out from the road at night too
    diffuseColor.rgb *= shade * mix(vec3(1.0), 0.63 + 2.15 * aggregate, mix(0.55, 1.0, road));
  `,
  roughnessmap_fragment: "roughnessFactor = max(0.18, mix(max(0.78, roughnessFactor), 0.20, wet) - 0.055 * lane);",
  ...hardlyMetal,
  // In the world's directions, in which the ground is level: that spares each pixel a tangent frame.
  normal_fragment_maps: /* glsl */ `
    vec3 upward = mix(vec3(0.0, 1.0, 0.0), vec3(mapN.x, mapN.z, -mapN.y), road * (1.0 - 0.86 * wet));
    float relief = (1.0 - road) * (0.025 * (1.0 - joint) + 0.006 * weather.b) - 0.007 * seam;
    float area = alongX.x * alongY.y - alongX.y * alongY.x;
    vec2 slope = (dFdx(relief) * vec2(alongY.y, -alongY.x) - dFdy(relief) * vec2(alongX.y, -alongX.x)) / area;
    float resolved = 1.0 - smoothstep(0.01, 0.035, span); // a groove thinner than a pixel would glitter
    if (abs(area) > 1e-7) upward.xz -= resolved * slope;
    normal = mat3(viewMatrix) * normalize(upward);
    nonPerturbedNormal = vec3(0.0); // the library asks only how much it changes
  `,
  // All of it has the same light from the sky.
  lights_physical_fragment: /* glsl */ `
    #undef getIBLIrradiance
    #define getIBLIrradiance(normal) (PI * envMapIntensity * textureLod(envMap, vec3(0.0, 1.0, 0.0), ENVMAP_MAX_LOD).rgb)
    #define getHemisphereLightIrradiance(light, normal) light.skyColor
  `,
};

/** Lays puddles, paving joints, repairs and gutter grime over the ground's material. */
export function weatheredStreetMaterial(material: MeshStandardMaterial, detail: Texture): MeshStandardMaterial {
  material.name = "weathered-street-pbr-v4";
  return patchShader(material, {
    key: material.name,
    uniforms: {
      streetDetail: { value: detail },
      streetWeather: { value: streetWeatherTexture() },
    },
    vertex: worldVertex,
    fragment: streetFragment,
  });
}
