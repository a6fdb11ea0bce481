import { type Mesh, MeshLambertMaterial, PlaneGeometry } from "three";
import { townEdge } from "../../../core/street/district-layout";
import { rowAt } from "../../../core/tables";
import { patchShader, type StagePatch } from "../../../drawing/shaders/shader-patch";
import { wornAsphaltScans } from "../../../drawing/surfaces/textures";
import { worldFragmentHead, worldVertex } from "../../../drawing/surfaces/world-projection";
import { layGround } from "../ground/ground";
import { streetWeatherTexture } from "../ground/street-material";

const earthConfig = { side: 440, drop: 0.035 } as const; // m

/** Cinders lie around the ironworks, sand at the harbour. By district; `green` is how much of the weeds shows. */
const soils = [
  { color: 0xffffff, green: 0.8 },
  { color: 0xb4c3c9, green: 0.15 },
  { color: 0xd3dce3, green: 0.35 },
  { color: 0xe9f2ee, green: 0.45 },
  { color: 0xeef2d8, green: 1 },
] as const;

const trampledEarth: StagePatch = {
  head: /* glsl */ `
    ${worldFragmentHead}
    uniform sampler2D gravel;
    uniform sampler2D weather;
    uniform float green;
    const vec3 clay = vec3(0.088, 0.067, 0.047);
    const vec3 dust = vec3(0.162, 0.134, 0.097);
    const vec3 rubble = vec3(0.120, 0.111, 0.097);
    const vec3 weeds = vec3(0.076, 0.079, 0.046);
  `,
  map_fragment: /* glsl */ `
    vec2 spot = vTownPosition.xz;
    vec3 broad = texture2D(weather, spot / 190.0 + 0.13).rgb;
    vec3 near = texture2D(weather, spot.yx / 61.0 + 0.37).rgb;
    float lee = texture2D(weather, (spot.yx + vec2(0.35, -0.43)) / 61.0 + 0.37).g; // on the side away from the sun
    float clods = texture2D(gravel, spot / 13.0).g - 0.09;
    float stones = texture2D(gravel, spot.yx / 2.9).g;
    float fromTown = max(abs(spot.x), abs(spot.y)) - ${townEdge.toFixed(1)};
    vec3 soil = mix(clay, dust, smoothstep(0.3, 0.65, 0.6 * broad.g + 0.4 * near.g + 0.8 * clods));
    float growth = 0.55 * broad.b + 0.45 * near.b + 1.2 * clods;
    soil = mix(soil, weeds, green * smoothstep(0.56, 0.68, growth) * smoothstep(1.0, 6.0, fromTown));
    soil = mix(rubble, soil, smoothstep(0.5, 3.0, fromTown + 2.0 * near.b - 1.0 + 5.0 * clods));
    diffuseColor.rgb *= soil * (0.7 + 2.2 * stones + 1.2 * clods) * (1.0 + 1.6 * (near.g - lee));
  `,
};

/** The bare earth around the town, into the haze. */
export function buildEarth(district: number): Mesh {
  const { color, green } = rowAt(soils, district);
  const material = patchShader(new MeshLambertMaterial({ name: "trampled-earth", color }), {
    key: "trampled-earth-v1",
    uniforms: {
      gravel: { value: wornAsphaltScans().map },
      weather: { value: streetWeatherTexture() },
      green: { value: green },
    },
    vertex: worldVertex,
    fragment: trampledEarth,
  });
  const earth = layGround(new PlaneGeometry(earthConfig.side, earthConfig.side), material);
  earth.name = "earth";
  earth.position.y = -earthConfig.drop;
  return earth;
}
