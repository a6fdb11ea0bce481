import { DoubleSide, type IUniform, ShaderMaterial } from "three";
import { heroInView, heroWindowFragment, heroWindowVertex, isOnFoot } from "./hero-window";
import { noiseUniforms } from "./noise";

const vertexHead = /* glsl */ `
  vec4 viewCentre() {
    return modelViewMatrix * instanceMatrix[3];
  }
  vec2 instanceSize() {
    return vec2(length(instanceMatrix[0].xyz), length(instanceMatrix[1].xyz));
  }
  vec4 placed() {
    return modelViewMatrix * instanceMatrix * vec4(position, 1.0);
  }
  vec4 billboard(vec2 corner, vec2 up) {
    return viewCentre() + vec4(corner.x * vec2(up.y, -up.x) + corner.y * up, 0.0, 0.0);
  }
  vec4 billboard() {
    return billboard(position.xy * instanceSize(), vec2(0.0, 1.0));
  }
  // The same spot on the screen, but in front of what is within that distance of it.
  vec4 nearer(vec4 seen, float metres) {
    return vec4(seen.xyz * max(0.5, 1.0 - metres / max(0.001, -seen.z)), 1.0);
  }
  vec2 headingOnScreen(vec2 seen) {
    return length(seen) > 0.001 ? normalize(seen) : vec2(0.0, 1.0);
  }
`;

// smoothstep is undefined for edges in falling order.
const fragmentHead = /* glsl */ `
  float fall(float full, float gone, float value) {
    return 1.0 - smoothstep(full, gone, value);
  }
  vec2 centred() {
    return 2.0 * vUv - 1.0;
  }
`;

export interface EffectShader {
  /** The varyings, for both stages. `vUv`, and `vTint` for the instance's colour, are always there. */
  varyings?: string;
  /** Defines `vec4 place()`, the vertex in view space: `placed()` as the instance lies, or a `billboard()`. */
  vertex: string;
  /** Defines `vec4 shade()`: linear colour and opacity. */
  fragment: string;
  uniforms?: Record<string, IUniform>;
  /** Light that reaches the screen at full strength, without tone mapping. */
  glowing?: boolean;
  /** Fainter pixels are discarded. */
  cutoff?: number;
  /** When it lets the hero through where it hides him: a condition for the vertex shader. */
  opensBeforeHero?: string;
}

/** The see-through material of an instanced effect. */
export function effectMaterial(shader: EffectShader): ShaderMaterial {
  const { varyings = "", vertex, fragment, uniforms = {}, glowing = false, cutoff = 0.01, opensBeforeHero } = shader;
  const shared = `varying vec2 vUv; varying vec3 vTint; varying vec3 vBeside; ${varyings}`;
  return new ShaderMaterial({
    defines: opensBeforeHero ? { OPENS_BEFORE_HERO: opensBeforeHero } : {},
    uniforms: { ...noiseUniforms, ...uniforms, heroInView },
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    toneMapped: !glowing,
    vertexShader: /* glsl */ `${shared} ${vertexHead} ${heroWindowVertex} ${vertex}
      void main() {
        vUv = uv;
        vTint = vec3(1.0);
        #ifdef USE_INSTANCING_COLOR
          vTint = instanceColor;
        #endif
        vec4 seen = place();
        #ifdef OPENS_BEFORE_HERO
          vBeside = besideHero(seen.xyz, ${isOnFoot} && OPENS_BEFORE_HERO);
        #endif
        gl_Position = projectionMatrix * seen;
      }`,
    fragmentShader: /* glsl */ `${shared} ${fragmentHead} ${heroWindowFragment} ${fragment}
      void main() {
        gl_FragColor = shade();
        gl_FragColor.a = min(gl_FragColor.a, 1.0);
        #ifdef OPENS_BEFORE_HERO
          gl_FragColor.a *= 1.0 - openBeforeHero(vBeside);
        #endif
        if (gl_FragColor.a < ${cutoff.toFixed(4)}) discard;
        #include <tonemapping_fragment>
        #include <colorspace_fragment>
      }`,
  });
}
