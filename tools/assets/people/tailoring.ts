// Makes the game's costumes, which are built of plain shapes, sit better on the two men's model files. Lengths are metres.
import { type Mesh, Vector3 } from "three";
import { TessellateModifier } from "three/addons/modifiers/TessellateModifier.js";
import { mergeVertices } from "three/addons/utils/BufferGeometryUtils.js";
import { clampNumber } from "../../../src/core/geometry";
import { sides } from "../../../src/drawing/measures";
import { isMesh } from "../../../src/drawing/shapes/meshes";
import { type CharacterRig, rigRest } from "../../../src/models/people/character-rig";
import { piecewise } from "../../../src/models/people/heads/head-surface";
import { mix, ramp } from "../textures/fields";

/** The coat's half-width and depth by the height above the waist. */
const coatWidth = [
  [-0.2, 0.21],
  [-0.13, 0.232],
  [0, 0.222],
  [0.15, 0.223],
  [0.3, 0.252],
  [0.44, 0.289],
  [0.5, 0.281],
  [0.55, 0.19],
  [0.59, 0.087],
] as const;
const coatDepth = [
  [-0.2, 0.148],
  [-0.13, 0.163],
  [0, 0.157],
  [0.15, 0.153],
  [0.3, 0.168],
  [0.44, 0.154],
  [0.5, 0.133],
  [0.55, 0.09],
  [0.59, 0.067],
] as const;

/** Fills out the coat's front, and lays the flat shirt and lapels on it, which stand off a round chest. */
function layFront(point: Vector3): void {
  if (point.z <= 0) return;
  const across = clampNumber(point.x / piecewise(coatWidth, point.y), -0.995, 0.995);
  const depth = piecewise(coatDepth, point.y);
  const round = depth * Math.sqrt(1 - across ** 2);
  const full = (depth + 0.01) * Math.sqrt(1 - across ** 6);
  const chest = mix(round, full, ramp(-0.1, 0.05, point.y) * ramp(0.52, 0.4, point.y));
  const stacked = point.z - 0.141;
  const isLoose = stacked > -0.002 || Math.abs(point.x) > 0.23; // the mends beside his chest
  if (point.z > round + 0.007 && isLoose) point.z = chest + 0.004 + 0.35 * Math.max(0, stacked);
  else point.z += chest - round;
}

/** The poses hold his shoulders wider than his coat is, so the sleeves lean in to it, slim and sloping like it. */
function setSleeve(point: Vector3, side: number): void {
  const { y } = point;
  const slim = 1 - 0.2 * ramp(-0.32, -0.14, y);
  const outside = Math.max(0, side * point.x);
  point.x = point.x * slim - side * (0.052 * ramp(-0.3, -0.02, y) + 0.03 * ramp(-0.08, 0.05, y));
  point.z *= slim;
  point.y -= (0.022 + 0.3 * outside) * ramp(-0.2, 0.02, y);
}

/** Wide enough at the wrist for the shirt's cuff. */
function openSleeve(point: Vector3): void {
  const wider = 1 + 0.14 * ramp(-0.2, -0.28, point.y);
  point.x *= wider;
  point.z *= wider;
}

/** Soles are built as plain boards; these narrow towards toe and heel. */
function cutSole(point: Vector3): void {
  if (point.y > -0.45) return;
  point.x *= 1 - 0.42 * ramp(0.08, 0.23, point.z) - 0.24 * ramp(0.02, -0.1, point.z);
}

/** Moves a piece's points in the space of its joint. */
function reshape(mesh: Mesh, move: (point: Vector3) => void, longestEdge?: number): void {
  const finer = longestEdge ? new TessellateModifier(longestEdge, 8).modify(mesh.geometry) : mesh.geometry;
  mesh.geometry = mergeVertices(finer);
  const { position } = mesh.geometry.attributes;
  const point = new Vector3();
  for (let vertex = 0; vertex < position.count; vertex++) {
    move(point.fromBufferAttribute(position, vertex).add(mesh.position));
    point.sub(mesh.position);
    position.setXYZ(vertex, point.x, point.y, point.z);
  }
  mesh.geometry.computeVertexNormals();
}

export function cutSoles({ calves }: CharacterRig): void {
  for (const mesh of calves.flatMap((calf) => calf.children.filter(isMesh))) {
    if (mesh.name.includes("tread")) reshape(mesh, cutSole);
    else if (/sole|leather/.test(mesh.name)) reshape(mesh, cutSole, 0.07);
  }
}

export function tailorWarden({ torso, arms, forearms }: CharacterRig): void {
  for (const mesh of torso.children.filter(isMesh)) reshape(mesh, layFront, 0.045);
  arms.forEach((arm, index) => {
    arm.position.x = sides[index] * rigRest.shoulder[0];
    for (const mesh of arm.children.filter(isMesh)) reshape(mesh, (point) => setSleeve(point, sides[index]));
  });
  for (const mesh of forearms.flatMap((forearm) => forearm.children.filter(isMesh))) {
    if (mesh.name.includes("wool")) reshape(mesh, openSleeve);
  }
}
