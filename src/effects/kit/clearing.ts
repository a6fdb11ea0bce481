import { Vector4 } from "three";

const clearingConfig = { height: 1, radius: 1.7 } as const; // m

/**
 * `thinning` is the share of a volume's opacity that is left at a point in view space, and `overClearing` how much
 * that point covers the clearing on the screen, be it before or behind. Both need the `clearing` uniform.
 */
export const clearingGlsl = /* glsl */ `
  uniform vec4 clearing;
  vec3 clearingCentre() {
    return (viewMatrix * vec4(clearing.xyz, 1.0)).xyz;
  }
  float overClearing(vec3 seen) {
    if (clearing.w == 0.0) return 0.0;
    return 1.0 - smoothstep(0.4, 1.0, length(cross(normalize(seen), clearingCentre())) / clearing.w);
  }
  float thinning(vec3 seen) {
    return mix(1.0, 0.12, overClearing(seen) * smoothstep(-1.0, 0.0, seen.z - clearingCentre().z));
  }
`;

/** A uniform: smoke, fire and lightning grow thin where they would hide whoever stands here. */
export class Clearing {
  readonly value = new Vector4(0, 0, 0, 0);

  moveTo(x: number, z: number): void {
    this.value.set(x, clearingConfig.height, z, clearingConfig.radius);
  }
}
