import { DataTexture, FloatType, RGBAFormat, ShaderChunk } from "three";
import type { FrameWeights } from "./pose";

const most = 4; // frames; no pose blends more for longer than a moment

// The library would have each vertex read every frame. Here a body's row names the frames that it shows, each by twice
// its index plus its share.
const { morphtarget_pars_vertex, morphtarget_vertex, morphnormal_vertex } = ShaderChunk;
Object.assign(ShaderChunk, {
  morphinstance_vertex: "",
  morphtarget_pars_vertex: `${morphtarget_pars_vertex}
    #ifdef USE_INSTANCING_MORPH
      vec3 shownPose(int part) {
        vec4 shown = texelFetch(morphTexture, ivec2(0, gl_InstanceID), 0);
        ivec4 frame = ivec4(0.5 * shown);
        vec4 share = shown - 2.0 * vec4(frame);
        // Every frame has the vertex at the same place. The library divides whole numbers for it, which takes a card long.
        float texel = float(gl_VertexID * MORPHTARGETS_TEXTURE_STRIDE + part);
        float width = float(morphTargetsTextureSize.x);
        float row = floor((texel + 0.5) / width);
        ivec2 place = ivec2(texel - row * width, row);
        return share.x * texelFetch(morphTargetsTexture, ivec3(place, frame.x), 0).xyz
          + share.y * texelFetch(morphTargetsTexture, ivec3(place, frame.y), 0).xyz
          + share.z * texelFetch(morphTargetsTexture, ivec3(place, frame.z), 0).xyz
          + share.w * texelFetch(morphTargetsTexture, ivec3(place, frame.w), 0).xyz;
      }
    #endif`,
  morphtarget_vertex: `
    #ifdef USE_INSTANCING_MORPH
      transformed = shownPose(0);
    #else
      ${morphtarget_vertex}
    #endif`,
  morphnormal_vertex: `
    #if defined(USE_INSTANCING_MORPH) && defined(USE_MORPHNORMALS)
      objectNormal = shownPose(1);
    #else
      ${morphnormal_vertex}
    #endif`,
});

export function shownFramesTable(bodies: number): DataTexture {
  return new DataTexture(new Float32Array(most * bodies), 1, bodies, RGBAFormat, FloatType);
}

/** Writes a body's pose, whose weights sum to 1. Where too many frames blend, one of the walk's is left out. */
export function writeShownFrames({ image: { data } }: DataTexture, body: number, weights: FrameWeights): void {
  if (!(data instanceof Float32Array)) return;
  let at = most * body;
  const end = at + most;
  for (let frame = weights.length - 1; frame >= 0 && at < end; frame--) {
    if (weights[frame] > 0) data[at++] = 2 * frame + weights[frame];
  }
  data.fill(0, at, end);
}
