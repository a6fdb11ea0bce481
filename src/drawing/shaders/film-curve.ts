import { CustomToneMapping, ShaderChunk } from "three";

// Black must stay black: a faded glow is added to the picture, and would else lighten it.
ShaderChunk.tonemapping_pars_fragment += /* glsl */ `
  vec3 filmCurve(vec3 light) {
    vec3 film = ACESFilmicToneMapping(light);
    vec3 mood = mix(vec3(0.82, 1.0, 1.09), vec3(1.09, 0.98, 0.88), smoothstep(0.02, 0.5, film));
    return saturate(mood * (1.2 - 0.2 * film) * pow(film, vec3(1.1)));
  }
  #define CustomToneMapping filmCurve
`;

/** The tone mapping of every renderer: teal shadows, warm lights. */
export const filmCurve = CustomToneMapping;
