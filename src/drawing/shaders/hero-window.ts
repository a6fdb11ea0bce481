import { type Material, Vector4 } from "three";
import { patchShader, type StagePatch } from "./shader-patch";

/**
 * The hero's chest in the world; the last number is 1 while he is on foot, less on a ride, whose window is that much larger,
 * and 0 on pages without him.
 */
export const heroInView = { value: new Vector4(0, 0, 0, 0) };
export const isOnFoot = "heroInView.w == 1.0";

/** `besideHero`: how far aside of his chest a point of the view is drawn, and how far before it. */
export const heroWindowVertex = /* glsl */ `
  uniform vec4 heroInView;
  vec3 besideHero(vec3 seen, bool opens) {
    vec3 hero = (viewMatrix * vec4(heroInView.xyz, 1.0)).xyz;
    vec2 aside = seen.xy * hero.z / min(seen.z, -0.001) - hero.xy;
    float size = smoothstep(4.0, 8.0, -hero.z); // closed when a finisher's camera flies to his head
    return vec3(aside * heroInView.w / max(size, 0.01), opens && size > 0.0 ? seen.z - hero.z : -9.0);
  }
`;

/** How far the window is open there, from 0 to 1: along his whole body, whose head is nearer than his feet. */
export const heroWindowFragment = /* glsl */ `
  float openBeforeHero(vec3 beside) {
    vec3 up = viewMatrix[1].xyz;
    float height = clamp(beside.y / max(up.y, 0.1), -1.15, 0.45); // above his chest
    float aside = length(beside.xy - vec2(0.0, up.y * height));
    return smoothstep(-0.1, 0.1, beside.z - up.z * height) * (1.0 - smoothstep(0.35, 0.75, aside));
  }
`;

function cutWindow<Opened extends Material>(
  material: Opened,
  key: string,
  opens: string,
  cuts: StagePatch,
  lead = 0,
): Opened {
  return patchShader(material, {
    key: `hero-window-${key}-${lead}`,
    uniforms: { heroInView },
    vertex: {
      head: `varying vec3 vBeside; ${heroWindowVertex}`,
      logdepthbuf_vertex: `vBeside = besideHero(mvPosition.xyz, ${opens}) + vec3(0.0, 0.0, ${lead.toFixed(1)});`,
    },
    fragment: { head: `varying vec3 vBeside; ${heroWindowFragment}`, ...cuts },
  });
}

/**
 * The hero is seen through a sign that hangs before him, and the rest of it can still be read. `lead` is how many metres
 * nearer than it hangs the sign is drawn.
 */
export function openBeforeHero<Sign extends Material>(sign: Sign, lead = 0): Sign {
  const least = sign.transparent ? 0.01 : 0.4; // a board has a hole with a clean edge
  const alphatest_fragment = /* glsl */ `
    diffuseColor.a *= 1.0 - openBeforeHero(vBeside);
    if (diffuseColor.a < ${least}) discard; // or what lies behind would be missing there
  `;
  return cutWindow(sign, `sign-${least}`, isOnFoot, { alphatest_fragment }, lead);
}

/** Whatever of it stands before the hero turns to dots there, as houses do. Of a giant this share goes, but none on a ride. */
export function thinBeforeHero<Body extends Material>(body: Body, giantShare?: number): Body {
  const most = giantShare ?? 0.92;
  return cutWindow(body, `body-${most}`, giantShare ? isOnFoot : "heroInView.w > 0.0", {
    clipping_planes_fragment: /* glsl */ `
      float gone = ${most.toFixed(2)} * openBeforeHero(vBeside);
      if (fract(dot(floor(gl_FragCoord.xy), vec2(0.754877666, 0.569840296))) < gone) discard;
    `,
  });
}
