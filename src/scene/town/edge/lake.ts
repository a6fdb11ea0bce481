import { type BufferGeometry, Mesh, MeshStandardMaterial, Shape, ShapeGeometry, Vector2 } from "three";
import { townEdge } from "../../../core/street/district-layout";
import { districts } from "../../../core/tables";
import { quarterTurn } from "../../../drawing/measures";
import { drawOrder } from "../../../drawing/pools/instance-pool";
import { patchShader, type StagePatch } from "../../../drawing/shaders/shader-patch";
import { boardwalkEnd, jetties } from "./waterfront";

export interface LakeWater {
  mesh: Mesh;
  update(time: number, reducedMotion: boolean): void;
}

/** The water covers the ground's southern edge: whoever leaves the boardwalk wades. Metres. */
const lakeConfig = { length: 110, width: 13, z: 49 } as const;
/** The street's lake goes on to the south and into the haze. Metres. */
const openWater = { west: -60, east: 165, south: 95 } as const;
/** How far north it reaches beside the town. Metres. */
export const lakeShore = 43.5;
/**
 * Outside the town it has a winding shore: to the west, on this side of the distant blocks, it turns south; to the east it
 * recedes by a share of the way. Metres.
 */
const shoreConfig = { west: -54, north: lakeShore, recedes: 0.25, roundness: 6, spare: 3 } as const;

/** Where the film's foam is whole and where it ends, as shares of the width. */
const foamConfig = { whole: 0.83, gone: 0.73 } as const;

/** In the street one wades in it, and only the light shows the waves; the marks on the ground are drawn over it. */
const shallows = { opacity: 0.7, level: 0.16, waveHeight: 0, depthWrite: false } as const;

const waters = {
  harbor: { color: 0x417d88, roughness: 0.3, foam: 0.4, ...shallows },
  refuge: { color: 0x577c75, roughness: 0.3, foam: 0.4, ...shallows },
  memory: { color: 0x285b62, roughness: 0.22, opacity: 0.98, foam: 0.025, level: 0.035, waveHeight: 1 },
} as const;

const shared = /* glsl */ `
  uniform float lakeTime;
  varying vec2 vLakeUv;
  varying float vSwell;
  varying float vChop;
  varying vec3 vLakePosition;
`;

const waves: StagePatch = {
  head: `${shared} uniform float waveHeight;`,
  begin_vertex: /* glsl */ `
    vSwell = 0.62 * position.x + 0.85 * lakeTime;
    vChop = 1.7 * position.y + 0.18 * position.x - 1.1 * lakeTime;
    transformed.z = waveHeight * max(0.04 * sin(vSwell) + 0.018 * sin(vChop), -0.023); // or the ground would show
    vLakeUv = position.xy / vec2(${lakeConfig.length}, ${lakeConfig.width}) + 0.5;
    vLakePosition = (modelMatrix * vec4(transformed, 1.0)).xyz;
  `,
};

const ripples: StagePatch = {
  head: `${shared} uniform float foamWeight; const vec3 foamColor = vec3(0.66, 0.79, 0.75);`,
  // Not at the vertices: the street's lake has few.
  normal_fragment_begin: /* glsl */ `
    vec3 upright = vec3(-(0.025 * cos(vSwell) + 0.0032 * cos(vChop)), 1.0, 0.0306 * cos(vChop));
    normal = normalize(mat3(viewMatrix) * upright);
  `,
  color_fragment: /* glsl */ `
    float ripple = sin(210.0 * vLakeUv.x + sin(43.0 * vLakeUv.y - 0.7 * lakeTime)) * sin(65.0 * vLakeUv.y + 0.4 * lakeTime);
    float foam = smoothstep(0.72, 0.94, ripple) * smoothstep(${foamConfig.gone}, ${foamConfig.whole}, vLakeUv.y);
    diffuseColor.rgb *= 0.93 + 0.045 * ripple;
  `,
  alphatest_fragment: "diffuseColor.rgb = mix(diffuseColor.rgb, foamColor, foamWeight * foam);",
};

/** One wades over drowned paving, which breaks off into the deep at the wall that closes the town. Foam laps at planks and shore. */
const depths: StagePatch = {
  alphamap_fragment: /* glsl */ `
    vec2 place = vLakePosition.xz;
    vec2 outside = vec2(abs(place.x), place.y) - ${townEdge.toFixed(1)};
    float slab = place.x / 0.9;
    vec2 broken = 0.7 * fract(437.58 * sin(12.9898 * (floor(slab) + vec2(0.0, 1.0))));
    float ledge = mix(broken.x, broken.y, fract(slab));
    float deep = smoothstep(ledge, ledge + 0.15, outside.y) * (1.0 - smoothstep(0.0, 6.0, outside.x));
    float swash = 0.2 * sin(0.7 * lakeTime + 0.4 * (place.x + place.y));
    float fromShore = place.y - ${boardwalkEnd.toFixed(2)};
    float flooded = 1.0;
    if (outside.x > 0.0) {
      const vec2 corner = vec2(${shoreConfig.west.toFixed(1)}, ${shoreConfig.north.toFixed(1)});
      vec2 toBanks = place - corner + vec2(0.0, ${shoreConfig.recedes} * max(0.0, place.x - ${townEdge.toFixed(1)}));
      float bay = max(0.0, ${shoreConfig.roundness.toFixed(1)} - abs(toBanks.x - toBanks.y));
      fromShore = min(toBanks.x, toBanks.y) - bay * bay / ${(4 * shoreConfig.roundness).toFixed(1)}
        + 1.1 * sin(0.31 * place.x + 0.2 * place.y) + 0.7 * sin(0.73 * place.x - 0.57 * place.y);
      deep = max(deep, smoothstep(1.0, 6.5, fromShore));
      flooded = smoothstep(0.0, 0.2, fromShore + swash);
    }
    foam = 1.0 - smoothstep(0.1, 0.7, fromShore + swash + 0.25 * ripple);
    diffuseColor.a = flooded * mix(diffuseColor.a, 1.0, max(deep, 0.6 * foam));
    diffuseColor.rgb *= 1.0 - 0.25 * deep;
  `,
  // Or the sun's image is a white blur, as if the water ended there.
  lights_fragment_end: "reflectedLight.directSpecular /= 1.0 + 25.0 * reflectedLight.directSpecular;",
};

const glitter: StagePatch = {
  normal_fragment_maps: /* glsl */ `
    vec3 spot = vLakePosition;
    normal.x += 0.055 * cos(5.0 * spot.x + 2.3 * spot.z + 0.9 * lakeTime);
    normal.z += 0.038 * sin(8.0 * spot.z - 0.9 * spot.x - 1.4 * lakeTime);
    normal = normalize(normal);
  `,
};

/** The street's lake, which leaves boardwalk and jetties dry, and reaches a little under its shore. */
function openLake(): BufferGeometry {
  const { west, east, south } = openWater;
  const { north, recedes, spare } = shoreConfig;
  const shore = north - spare;
  const corners = [
    [west, south],
    [west, shore],
    [-townEdge, shore],
    [-townEdge, boardwalkEnd],
    ...jetties.flatMap((jetty) => [
      [jetty.from, boardwalkEnd],
      [jetty.from, jetty.end],
      [jetty.to, jetty.end],
      [jetty.to, boardwalkEnd],
    ]),
    [townEdge, boardwalkEnd],
    [townEdge, shore],
    [east, shore - recedes * (east - townEdge)],
    [east, south],
  ];
  return new ShapeGeometry(new Shape(corners.map(([x, z]) => new Vector2(x, lakeConfig.z - z))));
}

/** The lake along the town's edge; `memory` is the darker, calmer water of the coastal film. */
export function createLakeWater(district: number, memory = false): LakeWater {
  const daytime = district === districts.portDover ? waters.harbor : waters.refuge;
  const { foam, level, waveHeight, ...finish } = memory ? waters.memory : daytime;
  const lakeTime = { value: 0 };
  const material = patchShader(new MeshStandardMaterial({ ...finish, metalness: 0.12, transparent: true }), {
    key: `lakeshore-water-v1-${district}${memory ? "-film" : ""}`,
    uniforms: { lakeTime, foamWeight: { value: foam }, waveHeight: { value: waveHeight } },
    vertex: waves,
    fragment: { ...ripples, ...(memory ? glitter : depths) },
  });
  const mesh = new Mesh(openLake(), material);
  mesh.name = "lake-erie-water";
  mesh.rotation.x = -quarterTurn;
  mesh.position.set(0, level, lakeConfig.z);
  mesh.receiveShadow = memory; // in the street a block's shadow cut the lake in two
  mesh.renderOrder = drawOrder.lake;
  return {
    mesh,
    update(time, reducedMotion) {
      lakeTime.value = reducedMotion ? 0 : time;
    },
  };
}
