import type { Material } from "three";
import { openBeforeHero } from "./hero-window";
import { patchShader } from "./shader-patch";

const lead = 3; // m

/**
 * Tests a sign as if it were three metres nearer to the eye: people in front no longer cut it, but a building does. Only the
 * hero is seen through it.
 */
export function overPeople<Sign extends Material>(sign: Sign): Sign {
  const nearerSign = patchShader(sign, {
    key: "over-people",
    vertex: {
      logdepthbuf_vertex: /* glsl */ `
        vec4 nearer = projectionMatrix * vec4(mvPosition.xy, min(mvPosition.z + ${lead.toFixed(1)}, -1.0), 1.0);
        gl_Position.z = gl_Position.w * nearer.z / nearer.w;
      `,
    },
  });
  return openBeforeHero(nearerSign, lead);
}
