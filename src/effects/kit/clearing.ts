import { Vector4 } from "three";

const clearingConfig = { height: 1, radius: 1.7 } as const; // m

/** `thinning` is the share of a volume's opacity that is left at a point in view space. It needs the `clearing` uniform. */
export const clearingGlsl = /* glsl */ `
  uniform vec4 clearing;
  float thinning(vec3 seen) {
    if (clearing.w == 0.0) return 1.0;
    vec3 centre = (viewMatrix * vec4(clearing.xyz, 1.0)).xyz;
    float aside = length(cross(normalize(seen), centre)) / clearing.w;
    return mix(1.0, 0.12, fall(0.4, 1.0, aside) * smoothstep(-1.0, 0.0, seen.z - centre.z));
  }
`;

/** A uniform: smoke and fire grow thin where they would hide whoever stands here. */
export class Clearing {
  readonly value = new Vector4(0, 0, 0, 0);

  moveTo(x: number, z: number): void {
    this.value.set(x, clearingConfig.height, z, clearingConfig.radius);
  }
}
