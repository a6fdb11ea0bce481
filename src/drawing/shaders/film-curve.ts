import { CustomToneMapping, ShaderChunk } from "three";
import "./surface-light"; // for every renderer, too

// Black must stay black: a faded glow is added to the picture, and would else lighten it.
ShaderChunk.tonemapping_pars_fragment += /* glsl */ `
  vec3 filmCurve(vec3 light) {
    vec3 film = ACESFilmicToneMapping(light);
    vec3 mood = mix(vec3(0.84, 1.0, 1.08), vec3(1.07, 1.0, 0.89), smoothstep(0.01, 0.13, film));
    vec3 dim = 1.0 - film;
    vec3 lit = film * (1.0 + 1.1 * dim * dim * dim);
    return saturate(mood * 1.03 * lit * lit / (lit + 0.03));
  }
  #define CustomToneMapping filmCurve
`;

/** The tone mapping of every renderer: blue shadows, and whatever the sun reaches is warm and well lit. */
export const filmCurve = CustomToneMapping;
