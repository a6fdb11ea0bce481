import { MeshStandardMaterial, Vector3 } from "three";
import { patchShader, type StagePatch } from "../../../drawing/shaders/shader-patch";

/** The pane, and the depth of the room that is imagined behind it. Metres. */
export const windowSize = { width: 1.6, height: 1.2, depth: 2.2 } as const;

const varyings = /* glsl */ `
  varying vec2 vPane;
  varying vec3 vRoomEye;
  varying float vRoomStyle;
`;

const roomVertex: StagePatch = {
  head: varyings,
  project_vertex: /* glsl */ `
    const vec3 roomSize = vec3(${windowSize.width}, ${windowSize.height}, ${windowSize.depth});
    vec3 corner = (modelMatrix * vec4(transformed, 1.0)).xyz;
    vec3 outward = normalize(mat3(modelMatrix) * objectNormal);
    vec3 right = vec3(outward.z, 0.0, -outward.x);
    vec3 centre = corner - right * (uv.x - 0.5) * roomSize.x - vec3(0.0, (uv.y - 0.5) * roomSize.y, 0.0);
    vec3 eye = cameraPosition - corner;
    vPane = uv;
    vRoomEye = vec3(dot(eye, right), eye.y, dot(eye, outward)) / roomSize;
    vRoomStyle = floor(fract(sin(dot(floor(centre * 8.0 + 0.5), vec3(12.9898, 37.719, 78.233))) * 43758.5453) * 4.0);
  `,
};

const litRoom = {
  backWallColor: { value: new Vector3(0.29, 0.24, 0.16) },
  sideWallColor: { value: new Vector3(0.26, 0.18, 0.1) },
  stripColor: { value: new Vector3(0.65, 0.43, 0.18) },
  floorLight: { value: new Vector3(3, 1.9, 0.85) },
} as const;

const darkRoom = {
  backWallColor: { value: new Vector3(0.135, 0.165, 0.17) },
  sideWallColor: { value: new Vector3(0.075, 0.1, 0.105) },
  stripColor: { value: new Vector3(0.04, 0.05, 0.05) },
  floorLight: { value: new Vector3(0.6, 0.62, 0.66) },
} as const;

const roomFunctions = /* glsl */ `
  uniform vec3 backWallColor, sideWallColor, stripColor, floorLight;

  float inRectangle(vec2 point, vec2 low, vec2 high, vec2 blur) {
    vec2 inside = smoothstep(low - blur, low + blur, point) * (1.0 - smoothstep(high - blur, high + blur, point));
    return inside.x * inside.y;
  }

  // Boards and a rug: the floor is most of what the camera sees of a room from above.
  vec3 roomFloor(vec2 point) {
    vec2 blur = max(fwidth(point), 0.006);
    float board = floor(point.x * 7.0);
    vec3 boards = vec3(0.21, 0.205, 0.18) * (0.85 + 0.15 * sin(board * 2.4));
    vec2 rugCorner = vec2(0.14 + 0.08 * vRoomStyle, 0.2);
    vec3 rug = mod(vRoomStyle + 0.5, 2.0) < 1.0 ? vec3(0.17, 0.06, 0.05) : vec3(0.06, 0.10, 0.13);
    vec3 covered = mix(boards, rug, inRectangle(point, rugCorner, rugCorner + vec2(0.5, 0.4), blur));
    return covered * floorLight * (1.0 - 0.7 * point.y);
  }

  // What the eye's ray meets in a unit box behind the pane.
  vec3 roomColor() {
    vec3 ray = -normalize(vec3(vRoomEye.xy, max(0.002, vRoomEye.z)));
    vec3 toWall = vec3(mix(vPane, 1.0 - vPane, step(0.0, ray.xy)), 1.0) / max(abs(ray), 0.0001);
    float travel = min(toWall.x, min(toWall.y, toWall.z));
    vec2 point = vPane + ray.xy * travel;
    vec2 blur = max(fwidth(point), 0.006);
    float onBackWall = step(toWall.z, travel);
    float onFloor = step(toWall.y, travel) * step(ray.y, 0.0);
    vec3 room = mix(mix(sideWallColor, roomFloor(vec2(point.x, -ray.z * travel)), onFloor), backWallColor, onBackWall);
    vec2 cabinetTop = vec2(0.68, 0.35) + vec2(0.04, 0.06) * vRoomStyle;
    room *= 1.0 - 0.55 * onBackWall * inRectangle(point, vec2(0.12 + 0.05 * vRoomStyle, 0.08), cabinetTop, blur);
    room *= 0.80 + 0.07 * vRoomStyle;
    return room + stripColor * onBackWall * inRectangle(point, vec2(0.25, 0.872), vec2(0.75, 0.888), blur);
  }

  float paneDust(float nearness) {
    vec2 toEdge = min(vPane, 1.0 - vPane);
    float edge = 1.0 - smoothstep(0.015, 0.13, min(toEdge.x, toEdge.y));
    float rain = smoothstep(0.45, 0.9, sin(69.0 * vPane.x + sin(21.0 * vPane.x)))
      * smoothstep(0.03, 0.45, vPane.y) * (1.0 - smoothstep(0.60, 1.0, vPane.y));
    return clamp(0.65 * edge + 0.16 * rain * nearness, 0.0, 1.0);
  }

  float paneFracture() {
    vec2 fromHit = vPane - vec2(0.72, 0.36);
    float radius = length(fromHit);
    float toCrack = abs(sin(3.0 * atan(fromHit.y, fromHit.x) + 0.055 * sin(31.0 * radius))) * radius;
    return (1.0 - smoothstep(0.0015, 0.0016 + fwidth(toCrack), toCrack)) * (1.0 - smoothstep(0.25, 0.51, radius));
  }
`;

const paneFragment: StagePatch = {
  map_fragment: /* glsl */ `
    vec3 room = roomColor();
    float nearness = 1.0 - smoothstep(0.035, 0.08, fwidth(vPane.x));
    float dust = paneDust(nearness);
    vec3 pane = mix(room, vec3(0.23, 0.235, 0.215), 0.38 * dust);
    float curtain = step(1.5, vRoomStyle) * (1.0 - smoothstep(0.17, 0.21, vPane.x));
    pane = mix(pane, vec3(0.16, 0.18, 0.155) * (0.90 + 0.10 * sin(100.0 * vPane.x)), 0.85 * curtain);
    pane = mix(pane, vec3(0.31, 0.37, 0.36), 0.55 * step(2.5, vRoomStyle) * paneFracture() * nearness);
    diffuseColor.rgb *= pane * (0.88 + 0.12 * smoothstep(0.02, 0.15, vPane.y));
  `,
  roughnessmap_fragment: "roughnessFactor = mix(0.25, 0.78, dust);",
  emissivemap_fragment: "totalEmissiveRadiance *= room * (1.0 - dust);",
};

/** Dusty glass with a room behind it that exists only in the shader. */
export function windowRoomMaterial(lit: boolean): MeshStandardMaterial {
  const material = new MeshStandardMaterial({
    name: lit ? "remaining-window-light" : "smoked-window-glass",
    roughness: 0.36,
    metalness: 0.18,
    envMapIntensity: 0.7,
    emissive: 0xffffff,
    emissiveIntensity: lit ? 0.42 : 0.035,
  });
  return patchShader(material, {
    key: "facade-room-v3",
    uniforms: lit ? litRoom : darkRoom,
    vertex: roomVertex,
    fragment: { head: varyings + roomFunctions, ...paneFragment },
  });
}
