import type { StagePatch } from "../shaders/shader-patch";

const varyings = /* glsl */ `
  varying vec3 vTownPosition;
  varying vec3 vTownNormal;
`;

/** Tilts a normal by the slope of a height in metres; not where the surface is seen edge on or very near. */
export const bendNormalGlsl = /* glsl */ `
  vec3 bendNormal(vec3 normal, vec3 viewPosition, float relief, float leastArea) {
    vec3 alongX = dFdx(-viewPosition);
    vec3 alongY = dFdy(-viewPosition);
    vec3 acrossY = cross(alongY, normal);
    vec3 slope = dFdx(relief) * acrossY + dFdy(relief) * cross(normal, alongX);
    float area = dot(alongX, acrossY);
    return normalize(abs(area) > leastArea ? normal - slope / area : normal);
  }
`;

/** Hands the world position and normal on. The library's own world position exists only with shadows or reflections. */
export const worldVertex: StagePatch = {
  head: varyings,
  project_vertex: /* glsl */ `
    vTownPosition = (mvPosition.xyz - viewMatrix[3].xyz) * mat3(viewMatrix);
    vTownNormal = transformedNormal * mat3(viewMatrix);
  `,
};

export const worldFragmentHead = /* glsl */ `
  ${varyings}

  // The two world coordinates that run along the surface. The bias keeps a 45 degree face on one plane.
  vec2 worldPair() {
    vec3 facing = abs(vTownNormal) * vec3(0.99, 0.98, 1.0);
    if (facing.y > max(facing.x, facing.z)) return vTownPosition.xz;
    return facing.x > facing.z ? vTownPosition.zy : vTownPosition.xy;
  }

  // Metres that one pixel covers.
  float pixelSpan(vec2 metres) {
    vec2 alongX = dFdx(metres);
    vec2 alongY = dFdy(metres);
    return sqrt(max(dot(alongX, alongX), dot(alongY, alongY)));
  }

  ${bendNormalGlsl}
`;
