import { Color, CustomToneMapping, Data3DTexture, LinearFilter, Material, MathUtils, ShaderChunk } from "three";
import "./surface-light"; // for every renderer, too

const tableConfig = {
  side: 32, // colours
  middle: 0.15, // as much light is in the middle of each side
} as const;

/** What the library's film holds of a light. */
function expose(light: number): number {
  return (light * (light + 0.0245786) - 0.000090537) / (light * (0.983729 * light + 0.432951) + 0.238081);
}

/** Black must stay black: a faded glow is added to the picture, and would else lighten it. */
function grade(exposed: number, inShadow: number, inSun: number): number {
  const film = MathUtils.clamp(exposed, 0, 1);
  const mood = MathUtils.lerp(inShadow, inSun, MathUtils.smoothstep(film, 0.01, 0.13));
  const lit = film * (1 + 1.1 * (1 - film) ** 3);
  return (mood * 1.03 * lit ** 2) / (lit + 0.03);
}

/** What the screen shows, in red, green and blue, for each mixture of light. */
function filmTable(): Data3DTexture {
  const { side, middle } = tableConfig;
  const lights = Array.from({ length: side }, (_, step) => (middle * (step + 0.5)) / (side - step - 0.5) / 0.6);
  const shown = new Color();
  const colors = new Uint8ClampedArray(4 * side ** 3);
  let at = 0;
  for (const b of lights) {
    for (const g of lights) {
      for (const r of lights) {
        const red = expose(0.59719 * r + 0.35458 * g + 0.04823 * b);
        const green = expose(0.076 * r + 0.90834 * g + 0.01566 * b);
        const blue = expose(0.0284 * r + 0.13383 * g + 0.83777 * b);
        shown.r = grade(1.60475 * red - 0.53108 * green - 0.07367 * blue, 0.84, 1.07);
        shown.g = grade(1.10813 * green - 0.10208 * red - 0.00605 * blue, 1, 1);
        shown.b = grade(1.07602 * blue - 0.00327 * red - 0.07276 * green, 1.08, 0.89);
        shown.convertLinearToSRGB().multiplyScalar(255).toArray(colors, at);
        at += 4;
      }
    }
  }
  const table = new Data3DTexture(new Uint8Array(colors.buffer), side, side, side); // WebGL took clamped bytes only later
  table.minFilter = table.magFilter = LinearFilter;
  table.needsUpdate = true;
  return table;
}

// Every material gets the table, the library's and ours. One that is shown without the film's tone mapping doesn't read it.
const filmUniforms = { filmTable: { value: filmTable() } };
Material.prototype.onBeforeCompile = ({ uniforms }) => {
  Object.assign(uniforms, filmUniforms);
};

// Worked out for each pixel, the curve took a sixth of what it costs to light it.
ShaderChunk.tonemapping_pars_fragment += /* glsl */ `
  uniform highp sampler3D filmTable;
  bool isPrinted = false;
  vec3 filmCurve(vec3 light) {
    isPrinted = true; // the table holds what the screen takes
    vec3 exposed = max(toneMappingExposure * light, 0.0); // at a triangle's edge it can be negative
    return texture(filmTable, exposed / (exposed + ${tableConfig.middle})).rgb;
  }
  #define CustomToneMapping filmCurve
`;
ShaderChunk.colorspace_fragment = /* glsl */ `
  #ifdef TONE_MAPPING
    if (!isPrinted)
  #endif
  ${ShaderChunk.colorspace_fragment}
`;

/** The tone mapping of every renderer: blue shadows, and whatever the sun reaches is warm and well lit. */
export const filmCurve = CustomToneMapping;
