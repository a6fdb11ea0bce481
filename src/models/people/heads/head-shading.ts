// The skin and hair of the head that the game builds. Both work in the head's own metres, before any transform.
import type { Color, MeshPhysicalMaterial, MeshStandardMaterial } from "three";
import { patchShader } from "../../../drawing/shaders/shader-patch";
import { passSurfacePoint, surfacePoint } from "../../vehicles/surface-patches";
import type { FaceLife } from "./face-life";
import type { PersonIdentity } from "./sculpted-head";

const fallOff =
  "float headBump(float v, float centre, float spread) { float s = (v - centre) / spread; return exp(-s * s); }";

/** Shows the picture in front and plain skin and hair behind, shuts the lids and opens the jaw. */
export function patchIdentitySkin(
  material: MeshPhysicalMaterial,
  identity: PersonIdentity,
  skin: Color,
  life: FaceLife,
): void {
  const bearded = identity === "rovan";
  patchShader(material, {
    key: `field-identity-wrap-v8-${identity}`,
    uniforms: { faceSkin: { value: skin }, faceBlink: life.blink, faceSpeech: life.speech },
    vertex: {
      head: `${passSurfacePoint.head}
        attribute float identityBlend;
        varying float vIdentityBlend;
        uniform float faceBlink, faceSpeech;
        ${fallOff}`,
      begin_vertex: `${passSurfacePoint.begin_vertex}
        vIdentityBlend = identityBlend;
        float lidMoved = headBump(abs(position.x), 0.047, 0.02) * headBump(position.y, 0.196, 0.009);
        lidMoved *= faceBlink * identityBlend;
        float jawMoved = 1.0 - smoothstep(0.09, 0.12, position.y);
        jawMoved *= faceSpeech * smoothstep(-0.03, 0.07, position.z);
        transformed.z += 0.002 * lidMoved + 0.001 * jawMoved;
        transformed.y -= 0.0035 * jawMoved;
        transformed.y += lidMoved * mix(0.0018, -0.0045, smoothstep(0.193, 0.199, position.y));`,
    },
    fragment: {
      head: `${surfacePoint}
        varying float vIdentityBlend;
        uniform vec3 faceSkin;
        uniform float faceBlink;
        ${fallOff}`,
      color_fragment: `
        vec3 facePoint = vSurfacePoint;
        float hairline = smoothstep(0.165, 0.223, facePoint.y);
        float facePore = fract(sin(dot(floor(1300.0 * facePoint), vec3(12.9898, 78.233, 41.14))) * 43758.5453);
        vec3 sideTone = mix(faceSkin * (0.97 + 0.06 * facePore), vec3(0.022, 0.017, 0.014), hairline);
        ${bearded ? "sideTone = mix(sideTone, vec3(0.031, 0.022, 0.018), 1.0 - smoothstep(0.085, 0.15, facePoint.y));" : ""}
        diffuseColor.rgb = mix(sideTone, diffuseColor.rgb, vIdentityBlend);
        vec2 fromEye = vec2(abs(facePoint.x) - 0.047, facePoint.y - 0.196) / vec2(0.017, 0.0055);
        float lidShut = (1.0 - smoothstep(0.45, 1.0, length(fromEye))) * faceBlink * vIdentityBlend;
        diffuseColor.rgb = mix(diffuseColor.rgb, 0.79 * faceSkin, 0.94 * lidShut);`,
      roughnessmap_fragment: `
        float foreheadSheen = smoothstep(0.2, 0.24, facePoint.y) * (1.0 - smoothstep(0.27, 0.3, facePoint.y));
        float eyeSheen = headBump(facePoint.x, 0.047, 0.013) + headBump(facePoint.x, -0.047, 0.013);
        eyeSheen *= headBump(facePoint.y, 0.196, 0.009) * vIdentityBlend;
        roughnessFactor = clamp(roughnessFactor - 0.12 * foreheadSheen - 0.32 * eyeSheen, 0.32, 0.9);`,
      normal_fragment_maps: `
        float bareSkin = vIdentityBlend * (1.0 - hairline);
        ${bearded ? "bareSkin *= smoothstep(0.12, 0.15, facePoint.y);" : ""}
        float lidCrease = headBump(facePoint.y, 0.183, 0.003) * headBump(abs(facePoint.x), 0.048, 0.024);
        float skinFade = 1.0 - smoothstep(0.001, 0.003, max(fwidth(facePoint.x), fwidth(facePoint.y)));
        float skinGrain = 0.000045 * sin(930.0 * facePoint.x) * sin(950.0 * facePoint.y) * skinFade;
        normal = bumpedNormal(normal, -vViewPosition, (skinGrain - 0.00012 * lidCrease) * bareSkin);`,
      emissivemap_fragment: "totalEmissiveRadiance *= vIdentityBlend;",
    },
  });
}

/** Combed strands, over the hair's vertex colours. */
export function patchFieldHair(material: MeshStandardMaterial, identity: PersonIdentity): void {
  patchShader(material, {
    key: `field-hair-strands-v1-${identity}`,
    vertex: passSurfacePoint,
    fragment: {
      head: surfacePoint,
      color_fragment: `
        float hairSweep = atan(vSurfacePoint.x, vSurfacePoint.z) + 4.0 * vSurfacePoint.y;
        float hairStrands = 0.5 + 0.5 * sin(75.0 * hairSweep + 0.65 * sin(85.0 * vSurfacePoint.y));
        float hairLocks = 0.5 + 0.5 * sin(19.0 * hairSweep - 43.0 * vSurfacePoint.y);
        diffuseColor.rgb *= 0.76 + 0.18 * hairStrands + 0.16 * hairLocks;`,
      roughnessmap_fragment: "roughnessFactor = clamp(roughnessFactor + 0.2 * (hairStrands - 0.5), 0.43, 0.83);",
    },
  });
}
