import type { IUniform, Material } from "three";
import "./film-curve"; // first: a patch goes on top of what every material gets

/** Code for one shader: `head` goes before everything, the rest after the library's chunk of that name. */
export type StagePatch = Readonly<Record<string, string>>;

export interface ShaderPatch {
  /** Equal keys share a program, so it names everything that changes the code. */
  key: string;
  uniforms?: Record<string, IUniform>;
  vertex?: StagePatch;
  fragment?: StagePatch;
}

function patchStage(source: string, { head = "", ...chunks }: StagePatch = {}): string {
  let patched = source;
  for (const [chunk, code] of Object.entries(chunks)) {
    const include = `#include <${chunk}>`;
    if (!patched.includes(include)) throw new Error(`The shader has no chunk ${chunk}`);
    patched = patched.replace(include, () => `${include}\n${code}`);
  }
  return `${head}\n${patched}`;
}

/** Extends a material's shader, on top of any earlier patch. A clone of the material loses its patches. */
export function patchShader<Patched extends Material>(material: Patched, patch: ShaderPatch): Patched {
  const earlier = material.onBeforeCompile;
  const key = Object.hasOwn(material, "customProgramCacheKey")
    ? `${material.customProgramCacheKey()}-${patch.key}`
    : patch.key;
  material.onBeforeCompile = (shader, renderer) => {
    earlier.call(material, shader, renderer);
    Object.assign(shader.uniforms, patch.uniforms);
    shader.vertexShader = patchStage(shader.vertexShader, patch.vertex);
    shader.fragmentShader = patchStage(shader.fragmentShader, patch.fragment);
  };
  material.customProgramCacheKey = () => key;
  return material;
}
