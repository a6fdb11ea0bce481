import type { Material } from "three";
import { heroInView, openBeforeHero } from "./hero-window";
import { patchShader } from "./shader-patch";

const lead = 3; // m

/** Tests what is drawn as if it were `lead` metres nearer to the eye: people in front no longer cut it, a building does. */
const testNearer = (lead: string) => /* glsl */ `
  vec4 nearer = projectionMatrix * vec4(mvPosition.xy, min(mvPosition.z + ${lead}, -1.0), 1.0);
  gl_Position.z = gl_Position.w * nearer.z / nearer.w;
`;

/** Draws a sign over people. Only the hero is seen through it. */
export function overPeople<Sign extends Material>(sign: Sign): Sign {
  const nearerSign = patchShader(sign, {
    key: "over-people",
    vertex: { logdepthbuf_vertex: testNearer(lead.toFixed(1)) },
  });
  return openBeforeHero(nearerSign, lead);
}

/** Whoever stands before the hero no longer hides the near half of his ring; the far one stays behind his legs. */
export function ringOverPeople<Ring extends Material>(ring: Ring): Ring {
  return patchShader(ring, {
    key: "ring-over-people",
    uniforms: { heroInView },
    vertex: {
      head: "uniform vec4 heroInView;",
      logdepthbuf_vertex: /* glsl */ `
        float nearHalf = floor(heroInView.w) * smoothstep(0.0, 0.2, mvPosition.z - modelViewMatrix[3].z);
        ${testNearer(`${lead.toFixed(1)} * nearHalf`)}
      `,
    },
  });
}
