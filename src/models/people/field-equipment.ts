import {
  BoxGeometry,
  type BufferGeometry,
  Color,
  CylinderGeometry,
  LatheGeometry,
  MeshStandardMaterial,
  type Object3D,
  SkinnedMesh,
  TorusGeometry,
  Uint16BufferAttribute,
  Vector2,
} from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { quarterTurn, sides, type Triple } from "../../drawing/measures";
import { patchShader } from "../../drawing/shaders/shader-patch";
import { unindexedCopy } from "../../drawing/shapes/merging";
import { roundedBoxGeometry } from "../../drawing/shapes/pieces";
import type { PersonIdentity } from "./heads/sculpted-head";
import { fillAttribute } from "./rig-merging";

/** Roughness and metalness. */
const finishes = { cloth: [0.88, 0.02], strap: [0.67, 0.04], metal: [0.34, 0.78] } as const;

/** One thing on one bone of the skeleton; metres in the bone's space. */
interface EquipmentPiece {
  joint: number;
  geometry: BufferGeometry;
  at: Triple;
  color: number;
  finish?: keyof typeof finishes;
}

const equipmentName = "field-equipment-v1";
const torso = 0;
const forearms = [3, 4] as const;

const plate = (...size: Triple) => new BoxGeometry(...size);
const padded = (...size: Triple) => roundedBoxGeometry(size, 0.18 * Math.min(...size), 1);

function heroEquipment(): EquipmentPiece[] {
  const hook = new TorusGeometry(0.045, 0.008, 5, 16, 1.72 * Math.PI).scale(0.7, 1, 1);
  const ring = () => new TorusGeometry(0.024, 0.006, 4, 12).rotateY(quarterTurn);
  const gate = new CylinderGeometry(0.004, 0.004, 0.046, 5).rotateZ(0.5);
  return [
    { joint: torso, geometry: padded(0.036, 0.18, 0.07), at: [0.239, 0.09, 0.1], color: 0x303d37 },
    ...[0.04, 0.14].map(
      (y): EquipmentPiece => ({
        joint: torso,
        geometry: plate(0.014, 0.018, 0.085),
        at: [0.26, y, 0.1],
        color: 0x9c9c85,
      }),
    ),
    { joint: torso, geometry: plate(0.013, 0.14, 0.019), at: [0.263, 0.2, 0.104], color: 0x8e9894, finish: "metal" },
    ...[0.085, 0.126].map(
      (z): EquipmentPiece => ({
        joint: torso,
        geometry: ring(),
        at: [0.271, 0.28, z],
        color: 0xaab0a3,
        finish: "metal",
      }),
    ),
    { joint: torso, geometry: hook, at: [-0.23, -0.1, 0.14], color: 0xb5b7a4, finish: "metal" },
    { joint: torso, geometry: gate, at: [-0.21, -0.093, 0.14], color: 0x676d65, finish: "metal" },
    { joint: torso, geometry: padded(0.055, 0.14, 0.07), at: [-0.22, 0.05, 0.115], color: 0x252c28 },
    { joint: torso, geometry: plate(0.012, 0.065, 0.014), at: [-0.25, 0.09, 0.155], color: 0x9a9a82, finish: "metal" },
    ...sides.map(
      (side): EquipmentPiece => ({
        joint: torso,
        geometry: padded(0.074, 0.054, 0.273),
        at: [0.179 * side, 0.551, 0.007],
        color: 0x353d35,
      }),
    ),
    ...forearms.flatMap((joint): EquipmentPiece[] => [
      { joint, geometry: padded(0.07, 0.058, 0.022), at: [0, -0.327, -0.024], color: 0x454d40, finish: "strap" },
      ...sides.map(
        (side): EquipmentPiece => ({
          joint,
          geometry: plate(0.003, 0.04, 0.004),
          at: [0.029 * side, -0.325, -0.029],
          color: 0x777c6a,
        }),
      ),
    ]),
  ];
}

/** A shirt cuff's outline: its radius and height. */
const cuffOutline = [
  [0.046, -0.307],
  [0.05, -0.297],
  [0.052, -0.278],
  [0.049, -0.266],
  [0.043, -0.266],
  [0.043, -0.307],
  [0.046, -0.307],
] as const;

function wardenEquipment(): EquipmentPiece[] {
  const cuff = cuffOutline.map((point) => new Vector2(...point));
  return [
    { joint: torso, geometry: padded(0.066, 0.086, 0.012), at: [-0.14, 0.27, 0.182], color: 0x141e20, finish: "strap" },
    { joint: torso, geometry: plate(0.041, 0.013, 0.005), at: [-0.14, 0.3, 0.191], color: 0xaaa99a, finish: "metal" },
    { joint: torso, geometry: plate(0.039, 0.009, 0.004), at: [-0.14, 0.257, 0.189], color: 0x7a938b },
    { joint: torso, geometry: plate(0.009, 0.085, 0.01), at: [-0.18, 0.32, 0.176], color: 0x626b65, finish: "metal" },
    ...forearms.flatMap((joint): EquipmentPiece[] => [
      { joint, geometry: new LatheGeometry(cuff, 16), at: [0, 0, 0], color: 0xaaa89b },
      ...[-0.23, -0.21, -0.19].map(
        (y): EquipmentPiece => ({
          joint,
          geometry: plate(0.009, 0.009, 0.006),
          at: [0.052, y, -0.012],
          color: 0x6e746a,
        }),
      ),
    ]),
  ];
}

/** The piece in the mesh's space, riding on its bone; nothing when the skeleton lacks that. */
function fitPiece(piece: EquipmentPiece, mesh: SkinnedMesh): BufferGeometry | undefined {
  const bone = mesh.skeleton.bones.findIndex(({ name }) => name === `field-joint-${piece.joint}`);
  if (bone < 0) return;
  const intoMesh = mesh.matrixWorld.clone().invert().multiply(mesh.skeleton.bones[bone].matrixWorld);
  const geometry = unindexedCopy(piece.geometry.translate(...piece.at)).applyMatrix4(intoMesh);
  const { count } = geometry.attributes.position;
  fillAttribute(geometry, "color", new Color(piece.color).toArray());
  fillAttribute(geometry, "equipmentSurface", finishes[piece.finish ?? "cloth"]);
  fillAttribute(geometry, "skinWeight", [1, 0, 0, 0]);
  const bones = Uint16Array.from({ length: 4 * count }, (_, index) => (index % 4 === 0 ? bone : 0));
  return geometry.setAttribute("skinIndex", new Uint16BufferAttribute(bones, 4));
}

function equipmentMaterial(): MeshStandardMaterial {
  const material = new MeshStandardMaterial({
    name: "field-equipment",
    vertexColors: true,
    roughness: 0.6,
    metalness: 0.32,
  });
  return patchShader(material, {
    key: "field-equipment-surface-v2",
    vertex: {
      head: "attribute vec2 equipmentSurface;\nvarying vec2 vEquipmentSurface;",
      begin_vertex: "vEquipmentSurface = equipmentSurface;",
    },
    fragment: {
      head: "varying vec2 vEquipmentSurface;",
      roughnessmap_fragment: "roughnessFactor = vEquipmentSurface.x;",
      metalnessmap_fragment: "metalnessFactor = vEquipmentSurface.y;",
    },
  });
}

/** Hangs the small things on a delivered man, once: all in one mesh that follows his bones. */
export function addFieldEquipment(root: Object3D, identity: PersonIdentity): void {
  const body = root.getObjectByProperty("isSkinnedMesh", true);
  if (!(body instanceof SkinnedMesh) || root.getObjectByName(equipmentName)) return;
  root.updateWorldMatrix(true, true);
  const things = identity === "rovan" ? heroEquipment() : wardenEquipment();
  const pieces = things.map((piece) => fitPiece(piece, body)).filter((geometry) => geometry !== undefined);
  if (pieces.length === 0) return;
  const geometry = mergeGeometries(pieces);
  geometry.computeBoundingSphere();
  const mesh = new SkinnedMesh(geometry, equipmentMaterial());
  mesh.name = equipmentName;
  mesh.position.copy(body.position);
  mesh.quaternion.copy(body.quaternion);
  mesh.scale.copy(body.scale);
  mesh.bindMode = body.bindMode;
  mesh.castShadow = mesh.receiveShadow = true;
  mesh.customDepthMaterial = body.customDepthMaterial;
  mesh.frustumCulled = false;
  body.parent?.add(mesh);
  mesh.bind(body.skeleton, body.bindMatrix);
  Object.assign(root.userData, { equipmentVersion: 1, equipmentDepthVersion: 2 });
}
