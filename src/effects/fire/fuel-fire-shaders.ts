import type { IUniform, ShaderMaterial } from "three";
import { effectMaterial } from "../../drawing/shaders/effect-shader";
import { fbmNoiseGlsl } from "../../drawing/shaders/noise";

export const sheetStyle = { flame: 0, groundFlame: 0.25, smoke: 1, fireball: 2 } as const; // below 0.5: flames

/**
 * `flameBody` is how deep a point of the quad lies inside a curling tongue (x), how much of it shows (y),
 * and the noise there (z). `puffDepth` is the same for a billow. Both need the noise.
 */
export const fireShapesGlsl = /* glsl */ `
  vec3 flameBody(float scroll, float seed) {
    float rise = vUv.y;
    float curl = fbm(vec2(2.5 * vUv.x + seed, 2.2 * rise - scroll));
    float lick = fbm(vec2(6.5 * vUv.x + 2.0 * curl - seed, 3.0 * rise - 1.5 * scroll));
    float across = abs(centred().x + 1.3 * (curl - 0.5) * rise);
    float inside = 1.0 - across / mix(0.76, 0.04, rise * rise) + (lick - 0.55) * (0.9 + 1.9 * rise) + 0.1 - 0.4 * rise;
    float foot = smoothstep(0.0, 0.12, rise - 0.22 * across * across - 0.16 * (1.0 - lick) + 0.03);
    return vec3(inside, smoothstep(0.0, 0.25, inside) * foot * fall(0.62, 1.0, rise) * fall(0.8, 1.0, abs(centred().x)), lick);
  }
  vec3 puffDepth(float scroll, float seed) {
    float radius = length(centred());
    vec2 swirl = 4.2 * vUv + vec2(seed, -scroll);
    float billow = fbm(swirl + 0.8 * noise(1.7 * swirl));
    float depth = 1.0 - radius + 0.75 * (billow - 0.55);
    return vec3(depth, smoothstep(0.0, 0.25, depth) * fall(0.85, 1.0, radius), billow);
  }
`;

/** A flame, a puff of smoke or a fireball that faces the camera. */
export function fireSheetMaterial(time: IUniform<number>): ShaderMaterial {
  return effectMaterial({
    cutoff: 0.008,
    opensBeforeHero: "fireStyle.x > 0.1", // not the flames that tell what burns
    uniforms: { time },
    varyings: "varying vec4 vStyle;",
    vertex: /* glsl */ `
      attribute vec4 fireStyle;
      vec4 place() {
        vStyle = vec4(fireStyle.xy, mod(fireStyle.z, 61.0), fireStyle.w);
        // In front of the body that burns, and clear of the street, which would cut it off in a line.
        return nearer(billboard(), fireStyle.x < 0.5 ? 0.5 : 0.4 * instanceSize().y);
      }`,
    fragment: /* glsl */ `
      uniform float time;
      ${fbmNoiseGlsl} ${fireShapesGlsl}
      vec4 flame() {
        vec3 body = flameBody(2.6 * time, vStyle.z);
        float heat = body.x * (0.9 - 0.5 * vUv.y);
        vec3 color = mix(vec3(1.0, 0.055, 0.004), vec3(1.0, 0.53, 0.025), smoothstep(0.05, 0.6, heat));
        color = mix(color, vec3(1.6, 1.35, 0.74), smoothstep(0.55, 1.1, heat));
        return vec4(color, body.y * mix(0.48, 1.18, smoothstep(0.1, 0.55, body.z)));
      }
      vec4 smoke() {
        vec3 puff = puffDepth(0.7 * time, vStyle.z);
        float light = smoothstep(0.35, 0.95, puff.z + 0.2 * centred().y);
        return vec4(mix(vec3(0.055, 0.046, 0.038), vec3(0.24, 0.22, 0.19), light), 0.65 * puff.y * puff.y);
      }
      vec4 fireball() {
        vec3 puff = puffDepth(1.8 * time, vStyle.z);
        float folds = abs(2.0 * fbm(7.0 * vUv + 2.0 * puff.z + vec2(-vStyle.z, -2.5 * time)) - 1.0);
        float heat = puff.x * (0.3 + puff.z) + 0.7 * folds - 0.15;
        vec3 color = mix(vec3(0.62, 0.035, 0.002), vec3(1.8, 0.67, 0.07), smoothstep(0.1, 1.3, heat));
        color = mix(color, vec3(2.4, 1.95, 1.02), vStyle.w * smoothstep(0.6, 1.1, heat));
        return vec4(color, puff.y);
      }
      vec4 shade() {
        vec4 sheet = vStyle.x < 0.5 ? flame() : vStyle.x < 1.5 ? smoke() : fireball();
        return vec4(sheet.rgb, min(1.0, sheet.a * vStyle.y));
      }`,
  });
}

/** Spilled fuel: a black stain with embers that crawl over it. Its noise lies in the world, so that pools join. */
export function burningPoolMaterial(time: IUniform<number>): ShaderMaterial {
  return effectMaterial({
    uniforms: { time },
    varyings: "varying float vHeat; varying vec2 vGround;",
    vertex: /* glsl */ `
      attribute float fireHeat;
      vec4 place() {
        vHeat = fireHeat;
        vGround = (instanceMatrix * vec4(position, 1.0)).xz;
        return placed();
      }`,
    fragment: /* glsl */ `
      uniform float time;
      ${fbmNoiseGlsl}
      vec4 shade() {
        float radius = length(centred());
        float stain = fall(0.62, 0.98, radius + 0.3 * noise(2.2 * vGround) - 0.05);
        float embers = smoothstep(0.45, 0.8, fbm(3.2 * vGround + vec2(0.25, -0.4) * time)) * vHeat * stain;
        vec3 color = mix(vec3(0.042, 0.015, 0.007), vec3(0.65, 0.12, 0.004), embers);
        return vec4(color, 0.8 * stain * smoothstep(0.0, 0.2, vHeat));
      }`,
  });
}
