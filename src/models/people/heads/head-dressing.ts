// Turns the authored head of a delivered man into the game's: skin that continues his picture, strands of hair, wet eyes.
import {
  type BufferGeometry,
  Color,
  Float32BufferAttribute,
  MathUtils,
  type Mesh,
  MeshPhysicalMaterial,
  MeshStandardMaterial,
  type Object3D,
  SRGBColorSpace,
  type Texture,
} from "three";
import { patchShader } from "../../../drawing/shaders/shader-patch";
import { materialsOf, meshesOf } from "../../../drawing/shapes/meshes";
import { passSurfacePoint, surfacePoint } from "../../vehicles/surface-patches";
import { FaceLife } from "./face-life";
import { blinkOffsets, fieldHeadScale } from "./field-head";
import type { PersonIdentity } from "./sculpted-head";

export interface SkinTones {
  left: Color;
  right: Color;
}

const identityColors = {
  rovan: { skin: 0xa77b60, neck: 0x8c6a56 },
  warden: { skin: 0xb48770, neck: 0xb48770 },
} as const;
const usualPlaces = { eyeHeight: 0.178, mouthHeight: 0.075 } as const; // m
/** Where a picture shows plain cheek, in shares of its width and height. */
const toneSamples = { size: 8, top: 0.53, side: 0.035, left: 0.27, right: 0.695 } as const;
const groomCutVersion = 4;

const { smoothstep } = MathUtils;
const unflipped = new WeakMap<Texture, Texture>();
const sampledTones = new WeakMap<Texture, SkinTones>();

/** The portrait as model files read it, with row 0 on top. */
function unflippedCopy(portrait: Texture): Texture {
  let copy = unflipped.get(portrait);
  if (!copy) {
    copy = portrait.clone();
    copy.flipY = false;
    copy.userData = { sharedAsset: true };
    copy.needsUpdate = true;
    unflipped.set(portrait, copy);
  }
  return copy;
}

function averageColor(brush: CanvasRenderingContext2D, picture: HTMLImageElement, from: number): Color {
  const { size, top, side } = toneSamples;
  const { width, height } = picture;
  brush.drawImage(picture, width * from, height * top, width * side, height * side, 0, 0, size, size);
  const sum = [0, 0, 0];
  brush.getImageData(0, 0, size, size).data.forEach((value, at) => {
    if (at % 4 < 3) sum[at % 4] += value / (255 * size * size);
  });
  return new Color().setRGB(sum[0], sum[1], sum[2], SRGBColorSpace);
}

/** The skin beside the face, so that the picture fades into it unseen. */
export function sampleSkinTones(portrait: Texture | undefined, fallback: Color): SkinTones {
  const plain = { left: fallback, right: fallback };
  if (!portrait || typeof document === "undefined" || !(portrait.image instanceof HTMLImageElement)) return plain;
  const picture = portrait.image;
  const known = sampledTones.get(portrait);
  if (known) return known;
  try {
    const canvas = document.createElement("canvas");
    canvas.width = canvas.height = toneSamples.size;
    const brush = canvas.getContext("2d", { willReadFrequently: true });
    if (!brush) return plain;
    const [left, right] = [toneSamples.left, toneSamples.right].map((from) => averageColor(brush, picture, from));
    sampledTones.set(portrait, { left, right });
    return { left, right };
  } catch {
    return plain; // such as the picture of another site
  }
}

const eyeSurfaces = {
  pupil: { roughness: 0.12, code: "diffuseColor.rgb *= 0.65;" },
  iris: {
    roughness: 0.23,
    code: `
      float irisAngle = atan(eyePoint.y, eyePoint.x);
      float irisFibres = sin(53.0 * irisAngle + 0.45 * sin(22.0 * eyeReach)) * sin(29.0 * irisAngle);
      irisFibres *= 1.0 - smoothstep(0.15, 0.9, 53.0 * fwidth(irisAngle));
      float irisCollar = 1.0 - smoothstep(0.07, 0.24, abs(eyeReach - 0.48));
      diffuseColor.rgb *= 1.0 + 0.2 * irisFibres - 0.42 * smoothstep(0.68, 0.99, eyeReach) + 0.12 * irisCollar;`,
  },
  sclera: {
    roughness: 0.28,
    code: "diffuseColor.rgb *= mix(vec3(1.0), vec3(1.05, 0.77, 0.74), 0.32 * smoothstep(1.0, 2.3, abs(eyePoint.x)));",
  },
} as const;

function wetEye(plain: MeshStandardMaterial, eyeHeight: number): MeshStandardMaterial {
  if (plain.userData.anatomicalEye) return plain;
  const part = plain.name.endsWith("-iris") ? "iris" : plain.name.endsWith("-pupil") ? "pupil" : "sclera";
  const { roughness, code } = eyeSurfaces[part];
  const material = new MeshPhysicalMaterial({
    name: plain.name,
    color: plain.color,
    map: plain.map,
    side: plain.side,
    vertexColors: plain.vertexColors,
    metalness: 0,
    roughness,
    clearcoat: 1,
    clearcoatRoughness: 0.08,
    envMapIntensity: 0.85,
  });
  material.userData.anatomicalEye = true;
  return patchShader(material, {
    key: `anatomical-eye-v1-${part}`,
    uniforms: { eyeHeight: { value: eyeHeight } },
    vertex: passSurfacePoint,
    fragment: {
      head: `${surfacePoint}\nuniform float eyeHeight;`,
      color_fragment: `
        vec2 eyePoint = vec2(abs(vSurfacePoint.x) - 0.047, vSurfacePoint.y - eyeHeight) / 0.0065;
        float eyeReach = length(eyePoint);
        ${code}`,
    },
  });
}

/** Gives an eye its iris and its wet gloss. Dressing it again changes nothing. */
export function anatomicalEyeMaterial(mesh: Mesh, eyeHeight: number): void {
  const wet = materialsOf(mesh).map((material) =>
    material instanceof MeshStandardMaterial ? wetEye(material, eyeHeight) : material,
  );
  mesh.material = Array.isArray(mesh.material) ? wet : wet[0];
}

function groomCode(identity: PersonIdentity, cutOut: boolean): string {
  const lips = `
    float groomLips = 1.0 - smoothstep(0.8, 1.25, length(vec2(groomPoint.x / 0.046, (groomPoint.y - mouthHeight) / 0.012)));
    diffuseColor.a *= 1.0 - groomLips;`;
  return `
    vec3 groomPoint = vSurfacePoint;
    float groomSweep = atan(groomPoint.x, groomPoint.z) + 3.0 * groomPoint.y;
    float groomStrands = 0.5 + 0.5 * sin(165.0 * groomSweep + 0.6 * sin(70.0 * groomPoint.y));
    groomStrands = mix(0.5, groomStrands, 1.0 - smoothstep(0.3, 1.2, 165.0 * fwidth(groomSweep)));
    float groomLocks = 0.5 + 0.5 * sin(31.0 * groomSweep - 54.0 * groomPoint.y);
    float groomFacing = smoothstep(0.025, 0.075, groomPoint.z) * (1.0 - smoothstep(0.075, 0.12, abs(groomPoint.x)));
    vec3 groomPicture = diffuseColor.rgb;
    vec3 groomTone = vec3(0.018, 0.013, 0.01) * (0.65 + 0.22 * groomStrands + 0.14 * groomLocks);
    groomTone = mix(groomTone, groomPicture * (0.87 + 0.13 * groomStrands), groomFacing);
    diffuseColor.rgb = mix(mix(groomSkin, groomPicture, groomFacing), groomTone, vGroomBlend);
    ${cutOut ? "diffuseColor.a *= smoothstep(0.015, 0.38, vGroomBlend);" : ""}
    ${cutOut && identity === "rovan" ? lips : ""}`;
}

function dressGroom(mesh: Mesh, identity: PersonIdentity, mouthHeight: number, portrait?: Texture): void {
  const { geometry, material } = mesh;
  const { attributes } = geometry;
  const allHair = () => new Float32BufferAttribute(new Float32Array(attributes.position.count).fill(1), 1);
  geometry.setAttribute("groomBlend", attributes._groomblend ?? attributes.groomBlend ?? allHair());
  if (!(material instanceof MeshStandardMaterial)) return;
  const cutOut = Number(mesh.userData.fieldHeadVersion) >= groomCutVersion;
  if (cutOut) {
    material.setValues({
      alphaToCoverage: false,
      alphaTest: 0.25,
      polygonOffset: true,
      polygonOffsetFactor: -1,
      polygonOffsetUnits: -1,
      roughness: 0.79,
      envMapIntensity: 0.5,
    });
  }
  if (portrait) material.setValues({ map: unflippedCopy(portrait), color: 0xffffff });
  patchShader(material, {
    key: `sculpted-groom-v5-${identity}-${cutOut}`,
    uniforms: { groomSkin: { value: new Color(identityColors[identity].skin) }, mouthHeight: { value: mouthHeight } },
    vertex: {
      head: `${passSurfacePoint.head}\nattribute float groomBlend;\nvarying float vGroomBlend;`,
      begin_vertex: `${passSurfacePoint.begin_vertex} vGroomBlend = groomBlend;`,
    },
    fragment: {
      head: `${surfacePoint}\nvarying float vGroomBlend;\nuniform vec3 groomSkin;\nuniform float mouthHeight;`,
      color_fragment: groomCode(identity, cutOut),
      roughnessmap_fragment: "roughnessFactor = clamp(roughnessFactor + 0.18 * (groomStrands - 0.5), 0.42, 0.85);",
    },
  });
  material.needsUpdate = true;
}

/** 1 where the face shows its picture, 0 where it shows plain skin. */
function pictureShare(x: number, y: number, z: number, normalZ: number): number {
  const aside = Math.abs(x);
  const front = smoothstep(z, -0.005, 0.07) * (1 - smoothstep(aside, 0.104, 0.145)) * smoothstep(y, 0.035, 0.073);
  const forehead = smoothstep(y, 0.21, 0.25);
  const brow = forehead * (1 - smoothstep(aside, 0.075, 0.12));
  return front * smoothstep(normalZ, 0.05, 0.65) * (1 - forehead + brow);
}

function blendPicture(geometry: BufferGeometry): void {
  const { position, normal } = geometry.attributes;
  const blends = Float32Array.from({ length: position.count }, (_, at) =>
    pictureShare(position.getX(at), position.getY(at), position.getZ(at), normal.getZ(at)),
  );
  geometry.setAttribute("identityBlend", new Float32BufferAttribute(blends, 1));
  geometry.deleteAttribute("color");
}

const templeVeins = `
  float temple = smoothstep(0.06, 0.1, abs(skinPoint.x)) * smoothstep(0.13, 0.19, skinPoint.y);
  temple *= 1.0 - smoothstep(0.27, 0.3, skinPoint.y);
  float vein = 1.0 - smoothstep(0.025, 0.075, abs(sin(144.0 * skinPoint.y + 2.4 * sin(87.0 * skinPoint.x))));
  diffuseColor.rgb = mix(diffuseColor.rgb, vec3(0.11, 0.13, 0.16), 0.46 * temple * vein);`;

function skinMaterial(identity: PersonIdentity, portrait?: Texture): MeshPhysicalMaterial {
  const skin = new Color(identityColors[identity].skin);
  const tones = sampleSkinTones(portrait, skin);
  const material = new MeshPhysicalMaterial({
    name: `${identity}-sculpted-identity`,
    ...(portrait ? { map: unflippedCopy(portrait) } : { color: skin }),
    roughness: 0.71,
    metalness: 0,
    clearcoat: 0.04,
    clearcoatRoughness: 0.66,
    sheen: 0.1,
    sheenColor: skin,
    sheenRoughness: 0.9,
  });
  return patchShader(material, {
    key: `anatomical-identity-v4-${identity}-skin-v4`,
    uniforms: {
      neckTone: { value: new Color(identityColors[identity].neck) },
      leftTone: { value: tones.left },
      rightTone: { value: tones.right },
    },
    vertex: {
      head: `${passSurfacePoint.head}\nattribute float identityBlend;\nvarying float vIdentityBlend;`,
      begin_vertex: `${passSurfacePoint.begin_vertex} vIdentityBlend = identityBlend;`,
    },
    fragment: {
      head: `${surfacePoint}\nvarying float vIdentityBlend;\nuniform vec3 neckTone, leftTone, rightTone;`,
      color_fragment: `
        vec3 skinPoint = vSurfacePoint;
        float pore = fract(sin(dot(floor(1250.0 * skinPoint), vec3(12.9898, 78.233, 41.14))) * 43758.5453);
        float poreFade = 1.0 - smoothstep(0.0005, 0.0015, max(fwidth(skinPoint.x), fwidth(skinPoint.y)));
        vec3 skinTone = mix(leftTone, rightTone, smoothstep(-0.08, 0.08, skinPoint.x));
        skinTone = mix(neckTone, skinTone, smoothstep(-0.03, 0.05, skinPoint.y));
        float ear = smoothstep(0.112, 0.135, abs(skinPoint.x)) * (1.0 - smoothstep(0.18, 0.25, skinPoint.y));
        skinTone *= mix(vec3(1.0), vec3(1.025, 0.96, 0.945), ear) * (1.0 + 0.02 * (pore - 0.5) * poreFade);
        diffuseColor.rgb = mix(skinTone, diffuseColor.rgb, vIdentityBlend);
        ${identity === "warden" ? templeVeins : ""}`,
      roughnessmap_fragment: `
        float aside = abs(skinPoint.x);
        float foreheadSheen = smoothstep(0.21, 0.25, skinPoint.y) * (1.0 - smoothstep(0.29, 0.32, skinPoint.y));
        float noseSheen = (1.0 - smoothstep(0.015, 0.035, aside)) * smoothstep(0.1, 0.13, skinPoint.y);
        noseSheen *= (1.0 - smoothstep(0.19, 0.215, skinPoint.y)) * smoothstep(0.075, 0.11, skinPoint.z);
        float cheekSheen = smoothstep(0.025, 0.05, aside) * (1.0 - smoothstep(0.075, 0.1, aside));
        cheekSheen *= smoothstep(0.1, 0.14, skinPoint.y) * (1.0 - smoothstep(0.2, 0.23, skinPoint.y));
        roughnessFactor -= 0.11 * foreheadSheen + 0.16 * noseSheen + 0.045 * cheekSheen;
        roughnessFactor = clamp(roughnessFactor, 0.42, 0.88);`,
      normal_fragment_maps: "normal = bumpedNormal(normal, -vViewPosition, 0.000045 * (pore - 0.5) * poreFade);",
    },
  });
}

/** Dresses an authored head in place. Without a picture the face is plain skin. */
export function dressFieldHead(head: Object3D, identity: PersonIdentity, portrait?: Texture): Object3D {
  const isFace = ({ name }: Object3D) => name === "dimensional-identity" || name.includes("sculpted-face");
  const eyes = `${identity}-anatomical-eyes`;
  const face = head.getObjectByName("dimensional-identity") ?? head.getObjectByName(`${identity}-sculpted-face`);
  const { eyeHeight, mouthHeight } = { ...usualPlaces, ...face?.userData };
  const expressionMeshes: Mesh[] = [];
  for (const mesh of meshesOf(head)) {
    mesh.castShadow = mesh.receiveShadow = true;
    if (mesh.morphTargetDictionary && "jaw-open" in mesh.morphTargetDictionary) expressionMeshes.push(mesh);
    if (mesh.name === eyes || mesh.parent?.name === eyes) anatomicalEyeMaterial(mesh, eyeHeight);
    else if (mesh.name.includes("sculpted-groom")) dressGroom(mesh, identity, mouthHeight, portrait);
    else if (isFace(mesh)) {
      mesh.name = "dimensional-identity";
      blendPicture(mesh.geometry);
      for (const material of materialsOf(mesh)) material.dispose();
      mesh.material = skinMaterial(identity, portrait);
    }
  }
  head.name = `${identity}-field-head-v3`;
  const faceLife = new FaceLife(blinkOffsets[identity]);
  Object.assign(head.userData, { faceLife, expressionMeshes, modelVersion: "anatomical-v3" });
  head.scale.setScalar(fieldHeadScale);
  return head;
}
