import type { Material } from "three";
import { patchShader } from "./shader-patch";

/** Tests a sign as if it were three metres nearer to the eye: people in front no longer cut it, but a building does. */
export function overPeople<Sign extends Material>(sign: Sign): Sign {
  return patchShader(sign, {
    key: "over-people",
    vertex: {
      logdepthbuf_vertex: /* glsl */ `
        vec4 nearer = projectionMatrix * vec4(mvPosition.xy, min(mvPosition.z + 3.0, -1.0), 1.0);
        gl_Position.z = gl_Position.w * nearer.z / nearer.w;
      `,
    },
  });
}
