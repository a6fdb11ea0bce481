import type { EffectShader } from "../../drawing/shaders/effect-shader";
import { fbmNoiseGlsl } from "../../drawing/shaders/noise";

export const strikeKindIndex = { slam: 0, acid: 1, summon: 2, charge: 3 } as const;

/** `strikeData` is the kind's index and the age from 0 to 1. It needs the uniform `calm`. */
export const waveShader: EffectShader = {
  glowing: true,
  varyings: "varying float vKind; varying float vAge;",
  vertex: /* glsl */ `
    attribute vec2 strikeData;
    vec4 place() {
      vKind = strikeData.x;
      vAge = strikeData.y;
      if (int(strikeData.x) != ${strikeKindIndex.summon}) return placed();
      return billboard(position.xz * instanceSize(), vec2(0.0, 1.0));
    }
  `,
  fragment: /* glsl */ `
    uniform float calm;
    ${fbmNoiseGlsl}
    float ring(float radius, float at, float width) {
      float off = (radius - at) / width;
      return exp(-off * off);
    }
    float shock(vec2 p, float radius, float angle, float front) {
      float rough = front + 0.012 * sin(17.0 * angle) + 0.008 * sin(29.0 * angle);
      float waver = 0.22 * sin(23.0 * radius + 3.0 * angle) + 0.7 * noise(9.0 * p);
      float crack = fall(0.08, 0.15, abs(sin(5.5 * angle + waver)) * radius);
      float inner = smoothstep(0.05, 0.18, radius) * fall(0.3, 0.88, radius) * fall(front - 0.05, front, radius);
      return 0.55 * fall(0.03, 0.09, abs(radius - rough)) + 0.65 * crack * inner;
    }
    float splash(vec2 p, float radius, float angle, float front) {
      float outline = 0.42 + 0.2 * noise(4.0 * p) + 0.04 * sin(7.0 * angle) + 0.025 * sin(11.0 * angle + 1.3);
      float ripples = mix(0.4, 1.0, smoothstep(0.25, 0.6, fbm(8.0 * p)));
      return (0.55 * fall(outline - 0.05, outline, radius) + 0.5 * ring(radius, front, 0.025)) * ripples;
    }
    float call(float radius, float angle, float front) {
      float rings = 0.68 * ring(radius, front, 0.028) + 0.42 * ring(radius, 0.72 * front, 0.022);
      return rings * (0.775 + 0.225 * sin(6.0 * angle));
    }
    vec4 shade() {
      vec2 p = centred();
      float radius = length(p);
      if (radius > 1.0) return vec4(0.0);
      float angle = atan(p.y, p.x + 1e-6);
      float left = 1.0 - vAge;
      float front = mix(0.18 + 0.76 * (1.0 - left * left * left), 0.72, calm);
      int kind = int(vKind + 0.5);
      float shape = kind == ${strikeKindIndex.acid} ? splash(p, radius, angle, front)
        : kind == ${strikeKindIndex.summon} ? call(radius, angle, front)
        : shock(p, radius, angle, front);
      return vec4(vTint, shape * fall(0.2, 1.0, vAge) * (1.0 - 0.5 * calm));
    }
  `,
};

/** Rubble and acid under a fixed light; what is green is wet. */
export const bitShader: EffectShader = {
  glowing: true,
  varyings: "varying float vAlpha; varying vec3 vFacing;",
  vertex: /* glsl */ `
    attribute float bitAlpha;
    vec4 place() {
      vAlpha = bitAlpha;
      vFacing = mat3(instanceMatrix) * normal;
      return placed();
    }
  `,
  fragment: /* glsl */ `
    vec4 shade() {
      if (!gl_FrontFacing) return vec4(0.0);
      float light = max(0.0, dot(normalize(vFacing), normalize(vec3(-0.4, 1.0, 0.6))));
      vec3 glint = vec3(0.55, 0.65, 0.35) * pow(light, 14.0) * step(0.04, vTint.g - vTint.r);
      return vec4(vTint * (0.4 + 0.6 * light) + glint, vAlpha);
    }
  `,
};
