import {
  Bone,
  type BufferGeometry,
  Float32BufferAttribute,
  type Material,
  MathUtils,
  type Mesh,
  type Object3D,
  ShaderChunk,
  Skeleton,
  SkinnedMesh,
  Uint16BufferAttribute,
  Vector3,
} from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { unindexedCopy, weldVertices } from "../../drawing/shapes/merging";
import { isMesh } from "../../drawing/shapes/meshes";
import { type CharacterRig, rigJoints } from "./character-rig";

// The library divides whole numbers to find a bone's row, for which a phone's card takes longer than for all else here.
ShaderChunk.skinning_pars_vertex += /* glsl */ `
#ifdef USE_SKINNING
  mat4 boneMatrix(float bone) {
    float size = float(textureSize(boneTexture, 0).x);
    float row = floor((4.0 * bone + 0.5) / size);
    ivec2 at = ivec2(4.0 * bone - row * size, row);
    return mat4(
      texelFetch(boneTexture, at, 0),
      texelFetch(boneTexture, at + ivec2(1, 0), 0),
      texelFetch(boneTexture, at + ivec2(2, 0), 0),
      texelFetch(boneTexture, at + ivec2(3, 0), 0)
    );
  }
#endif`;
// Blended at once: the library keeps the matrices of all four bones to the end, which phones' cards have no room for.
ShaderChunk.skinbase_vertex = /* glsl */ `
#ifdef USE_SKINNING
  mat4 skinMatrix = skinWeight.x * boneMatrix(skinIndex.x);
  skinMatrix += skinWeight.y * boneMatrix(skinIndex.y);
  skinMatrix += skinWeight.z * boneMatrix(skinIndex.z);
  skinMatrix += skinWeight.w * boneMatrix(skinIndex.w);
#endif`;
ShaderChunk.skinnormal_vertex = /* glsl */ `
#ifdef USE_SKINNING
  objectNormal = (bindMatrixInverse * (skinMatrix * (bindMatrix * vec4(objectNormal, 0.0)))).xyz;
#endif`;
ShaderChunk.skinning_vertex = /* glsl */ `
#ifdef USE_SKINNING
  transformed = (bindMatrixInverse * (skinMatrix * (bindMatrix * vec4(transformed, 1.0)))).xyz;
#endif`;

const weldDistance = 1e-5;

/** How a limb's skin follows the joint beyond its end: most at `full`, in metres below its own joint. */
const blends = {
  upperArm: { share: 0.32, none: 0.23, full: 0.34 },
  forearm: { share: 0.32, none: 0.08, full: 0 },
  thigh: { share: 0.28, none: 0.35, full: 0.46 },
  calf: { share: 0.28, none: 0.09, full: 0 },
} as const;
/** For each joint in its order: the joint that it shares its skin with, and how. The trunk keeps its own. */
const partners: readonly (readonly [joint: number, keyof typeof blends] | undefined)[] = [
  undefined,
  [3, "upperArm"],
  [4, "upperArm"],
  [1, "forearm"],
  [2, "forearm"],
  [7, "thigh"],
  [8, "thigh"],
  [5, "calf"],
  [6, "calf"],
];

const point = new Vector3();

function partnerWeight(below: number, joint: number): number {
  const partner = partners[joint];
  if (!partner) return 0;
  const { share, none, full } = blends[partner[1]];
  const weight = MathUtils.smoothstep(below, Math.min(none, full), Math.max(none, full));
  return share * (full > none ? weight : 1 - weight);
}

/** Binds a copy's vertices, which lie in the mesh's space, to the mesh's joint and its partner. */
function bindToJoints(geometry: BufferGeometry, mesh: Mesh, joint: number): void {
  const { position } = geometry.attributes;
  const partner = partners[joint]?.[0] ?? joint;
  const indices: number[] = [];
  const weights: number[] = [];
  for (let vertex = 0; vertex < position.count; vertex++) {
    const { y } = point.fromBufferAttribute(position, vertex).applyMatrix4(mesh.matrix);
    const weight = partnerWeight(-y, joint);
    indices.push(joint, partner, 0, 0);
    weights.push(1 - weight, weight, 0, 0);
  }
  geometry.setAttribute("skinIndex", new Uint16BufferAttribute(indices, 4));
  geometry.setAttribute("skinWeight", new Float32BufferAttribute(weights, 4));
}

/** Brings each bone to where its joint is posed. */
export function followJoints(bones: readonly Bone[], joints: readonly Object3D[]): void {
  joints.forEach(({ position, quaternion, scale }, index) => {
    const bone = bones[index];
    bone.position.copy(position);
    bone.quaternion.copy(quaternion);
    bone.scale.copy(scale);
  });
}

/** Turns a rig's rigid pieces into one skin that bends at elbows and knees, and follows the joints. */
export class RigSkinning {
  readonly joints: readonly Object3D[];
  readonly bones: readonly Bone[];
  readonly skeleton: Skeleton;
  readonly meshes: SkinnedMesh[] = [];
  sourceBatches = 0;

  constructor(private readonly rig: CharacterRig) {
    this.joints = rigJoints(rig);
    this.bones = this.joints.map((_, index) => {
      const bone = new Bone();
      bone.name = `field-joint-${index}`;
      return bone;
    });
    this.joints.forEach((joint, index) => {
      const parent = joint.parent ? this.joints.indexOf(joint.parent) : -1;
      (this.bones[parent] ?? rig.root).add(this.bones[index]);
    });
    this.update();
    rig.root.updateWorldMatrix(true, true);
    this.skeleton = new Skeleton([...this.bones]);
    for (const [material, pieces] of this.takePieces()) this.addSkin(material, pieces);
  }

  /** Call it once the rig is posed. */
  update(): void {
    followJoints(this.bones, this.joints);
  }

  diagnostics() {
    return {
      bones: this.bones.length,
      beforeBatches: this.sourceBatches,
      batches: this.meshes.length,
      vertices: this.meshes.reduce((sum, { geometry }) => sum + geometry.attributes.position.count, 0),
    };
  }

  private takePieces(): Map<Material, BufferGeometry[]> {
    const pieces = new Map<Material, BufferGeometry[]>();
    const intoRoot = this.rig.root.matrixWorld.clone().invert();
    this.joints.forEach((joint, index) => {
      for (const mesh of joint.children.filter(isMesh)) {
        if (Array.isArray(mesh.material)) continue;
        const piece = unindexedCopy(mesh.geometry);
        bindToJoints(piece, mesh, index);
        piece.applyMatrix4(intoRoot.clone().multiply(mesh.matrixWorld));
        pieces.set(mesh.material, [...(pieces.get(mesh.material) ?? []), piece]);
        mesh.removeFromParent();
        mesh.geometry.dispose();
        this.sourceBatches++;
      }
    });
    return pieces;
  }

  private addSkin(material: Material, pieces: BufferGeometry[]): void {
    const merged = mergeGeometries(pieces);
    if (!merged) throw new Error("Field costume attributes do not match");
    const skin = new SkinnedMesh(weldVertices(merged, weldDistance), material);
    for (const geometry of [...pieces, merged]) geometry.dispose();
    skin.name = "weighted-field-costume";
    skin.castShadow = skin.receiveShadow = true;
    skin.frustumCulled = false;
    this.rig.root.add(skin);
    skin.updateWorldMatrix(true, false);
    skin.bind(this.skeleton);
    this.meshes.push(skin);
  }
}
