// The two men as their model files hold them: the game's own costumes on one skin, which bends after the rig's joints, with
// five loose bones that only clips move.
import {
  AnimationClip,
  Bone,
  type BufferGeometry,
  Euler,
  Float32BufferAttribute,
  MeshStandardMaterial,
  type Object3D,
  Quaternion,
  QuaternionKeyframeTrack,
  Skeleton,
  type SkinnedMesh,
  Vector3,
} from "three";
import { type Triple, upTo } from "../../../src/drawing/measures";
import { type CharacterRig, createCharacterRig, rigJoints, rigRest } from "../../../src/models/people/character-rig";
import { bakeHeroCostume } from "../../../src/models/people/costume-merging";
import { fieldJointNames } from "../../../src/models/people/field-asset-controller";
import type { PersonIdentity } from "../../../src/models/people/heads/sculpted-head";
import { dressHero } from "../../../src/models/people/hero-costume";
import { RigSkinning } from "../../../src/models/people/rig-skinning";
import { dressWardenRig } from "../../../src/models/people/warden";
import { ramp } from "../textures/fields";
import { buildAuthoredHead } from "./authored-head";
import { cutSoles, tailorWarden } from "./tailoring";

/** Radians about x, y and z at the widest, and how many swings a loop has. */
type Sway = readonly [turn: Triple, swings: number, lateBy?: number];

/** What gives on a man's trunk: metres from his waist. */
interface SoftPart {
  at: Triple;
  reach: number;
  share: number; // of the skin's weight at its middle
  idle: Sway;
  travel: Sway;
  command?: Sway;
}

const pouch = (x: number): SoftPart => ({
  at: [x, 0.05, 0.236],
  reach: 0.13,
  share: 0.4,
  idle: [[0.01, 0, 0], 1, 0.2],
  travel: [[0.07, 0, 0.03 * Math.sign(x)], 2, 0.15],
});

const chest: SoftPart = {
  at: [0, 0.36, 0.02],
  reach: 0.24,
  share: 0.3,
  idle: [[-0.03, 0, 0], 1],
  travel: [[-0.02, 0.035, 0], 1],
  command: [[-0.06, -0.05, 0], 1],
};
const belly: SoftPart = {
  at: [0, 0.08, 0.04],
  reach: 0.18,
  share: 0.25,
  idle: [[0.025, 0, 0], 1, 0.1],
  travel: [[0.02, -0.03, 0], 1, 0.1],
  command: [[0.03, 0.03, 0], 1],
};

const softParts: Readonly<Record<PersonIdentity, Readonly<Record<string, SoftPart>>>> = {
  rovan: {
    chest,
    belly,
    pack: {
      at: [0, 0.3, -0.2],
      reach: 0.3,
      share: 0.45,
      idle: [[0.012, 0, 0], 1, 0.15],
      travel: [[0.05, 0, 0.04], 2, 0.1],
    },
    "pouch-l": pouch(-0.091),
    "pouch-r": pouch(0.091),
  },
  warden: {
    chest,
    belly,
    coat: {
      at: [0, -0.14, -0.1],
      reach: 0.24,
      share: 0.45,
      idle: [[0.015, 0, 0.01], 1, 0.2],
      travel: [[0.09, 0, 0.05], 2, 0.2],
      command: [[0.12, 0.04, 0], 1],
    },
    "pouch-l": { ...pouch(-0.15), at: [-0.15, 0.02, 0.17] },
    "pouch-r": { ...pouch(0.15), at: [0.15, 0.02, 0.17] },
  },
};

const clipLengths = { idle: 4, travel: 0.8, command: 1.6 } as const; // s
type ClipName = keyof typeof clipLengths;
const clipKeys = 12;

/** Finer steps than anybody can see make a file larger. */
const steps = { position: 2 ** -15, color: 2 ** -10, skinWeight: 2 ** -8 } as const;

const boneName = (part: string) => `anatomy-${part}`;

function swayClip(name: ClipName, parts: Readonly<Record<string, SoftPart>>): AnimationClip {
  const times = upTo(clipKeys + 1).map((key) => (clipLengths[name] * key) / clipKeys);
  const tracks = Object.entries(parts).map(([part, soft]) => {
    const [[x, y, z], swings, lateBy = 0] = soft[name] ?? soft.idle;
    const turns = times.flatMap((time) => {
      const swing = Math.sin(2 * Math.PI * (swings * (time / clipLengths[name]) - lateBy));
      return new Quaternion().setFromEuler(new Euler(x * swing, y * swing, z * swing)).toArray();
    });
    return new QuaternionKeyframeTrack(`${boneName(part)}.quaternion`, times, turns);
  });
  return new AnimationClip(name, clipLengths[name], tracks);
}

/** Lets the loose bones, which follow the nine joints' in the skeleton, carry a part of the trunk's skin. */
function loosenTrunk(geometry: BufferGeometry, parts: readonly SoftPart[]): void {
  const { position, skinIndex, skinWeight } = geometry.attributes;
  const point = new Vector3();
  for (let vertex = 0; vertex < position.count; vertex++) {
    if (skinIndex.getX(vertex) !== 0) continue;
    point.fromBufferAttribute(position, vertex).setY(position.getY(vertex) - rigRest.waist);
    const loose = parts
      .map(({ at, reach, share }, part) => ({
        bone: fieldJointNames.length + part,
        weight: share * ramp(reach, 0, point.distanceTo(new Vector3(...at))),
      }))
      .sort((one, other) => other.weight - one.weight)
      .slice(0, 3);
    const firm = 1 - loose.reduce((sum, { weight }) => sum + weight, 0);
    skinWeight.setXYZW(vertex, firm, loose[0].weight, loose[1].weight, loose[2].weight);
    skinIndex.setXYZW(vertex, 0, loose[0].bone, loose[1].bone, loose[2].bone);
  }
}

function addSoftBones({ bones, meshes }: RigSkinning, parts: Readonly<Record<string, SoftPart>>): void {
  const soft = Object.entries(parts).map(([part, { at }]) => {
    const bone = new Bone();
    bone.name = boneName(part);
    bone.position.set(...at);
    bones[0].add(bone);
    bone.updateWorldMatrix(true, false);
    return bone;
  });
  const skeleton = new Skeleton([...bones, ...soft]);
  for (const mesh of meshes) {
    loosenTrunk(mesh.geometry, Object.values(parts));
    mesh.bind(skeleton, mesh.bindMatrix);
  }
}

function roundAttributes(geometry: BufferGeometry): void {
  for (const [name, step] of Object.entries(steps)) {
    const attribute = geometry.getAttribute(name);
    if (!attribute) continue;
    const values = Array.from(attribute.array, (value) => Math.round(value / step) * step);
    geometry.setAttribute(name, new Float32BufferAttribute(values, attribute.itemSize));
  }
}

/** A plain material that says what the game shall put in its place. */
function markFinish(mesh: SkinnedMesh, identity: PersonIdentity): void {
  const { material } = mesh;
  if (!(material instanceof MeshStandardMaterial)) throw new Error("A costume has an unknown material");
  const { name, color, roughness, metalness, vertexColors } = material;
  const marked = new MeshStandardMaterial({ name, color, roughness, metalness, vertexColors });
  if (identity === "rovan") marked.userData.fieldFinish = name.replace("Rovan-", "");
  mesh.material = marked;
  mesh.geometry.deleteAttribute("uv");
  roundAttributes(mesh.geometry);
}

function nameJoints(rig: CharacterRig): void {
  rigJoints(rig).forEach((joint, index) => {
    joint.name = `rig-${fieldJointNames[index]}`;
  });
  rig.head.name = "rig-head";
  rig.hand.name = "rig-grip";
}

function dressedRig(identity: PersonIdentity): CharacterRig {
  const rig = createCharacterRig(identity === "rovan" ? "survivor" : "civilian");
  if (identity === "rovan") {
    dressHero(rig, true);
    cutSoles(rig);
    bakeHeroCostume(rig);
  } else {
    dressWardenRig(rig);
    cutSoles(rig);
    tailorWarden(rig);
  }
  return rig;
}

/** `coarseness` is 1 for the best form; a larger one thins out the head's surface. */
export function buildAuthoredPerson(identity: PersonIdentity, modelVersion: string, coarseness = 1): Object3D {
  const rig = dressedRig(identity);
  nameJoints(rig);
  const skin = new RigSkinning(rig);
  addSoftBones(skin, softParts[identity]);
  for (const mesh of skin.meshes) markFinish(mesh, identity);
  rig.head.clear();
  rig.head.add(buildAuthoredHead(identity, coarseness));
  const { root } = rig;
  Object.assign(root.userData, { identity, modelVersion, sourceBatches: skin.sourceBatches });
  const clips: ClipName[] = identity === "warden" ? ["idle", "travel", "command"] : ["idle", "travel"];
  root.animations = clips.map((name) => swayClip(name, softParts[identity]));
  return root;
}
