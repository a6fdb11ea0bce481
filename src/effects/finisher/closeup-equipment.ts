// The arms and weapons of the finisher's close-up, which are seen from half a metre away. Lengths are metres.
import {
  BufferAttribute,
  type BufferGeometry,
  Group,
  InstancedMesh,
  Mesh,
  type MeshStandardMaterial,
  Vector3,
} from "three";
import type { FinisherWeapon } from "../../combat/hero/finishers";
import { quarterTurn, type sides, type Triple, upTo } from "../../drawing/measures";
import { mergePartGeometries, plainCopy } from "../../drawing/shapes/merging";
import { meshesOf } from "../../drawing/shapes/meshes";
import { assemble, bentTube, cylinder, type Pieces, ring } from "../../drawing/shapes/pieces";
import { heroCostumeMaterial } from "../../models/people/costume-materials";
import { createGripHand } from "../../models/people/grip-hand";
import { type LoftSection, loftTube, strand } from "../../models/people/tubes";
import { brightSteelMaterial as steel } from "../../models/weapons/materials";
import { fieldWeaponModel } from "../../models/weapons/weapon-model";
import { aimed, around, bothSides } from "../../models/weapons/weapon-pieces";

/**
 * Either -1 or 1, so it also serves as the sign of x.
 */
type Side = (typeof sides)[number];

const armColors = { glove: 0x29332e, skin: 0xb18b70, sleeve: 0x39544f } as const;
const sleeveConfig = { rings: 19, facets: 28, wrist: 0.115, length: 0.4, drop: 0.68, weave: 0.0007 } as const;
const foldDepth = 0.075; // of the sleeve's thickness
/**
 * Metres the far end of the sleeve stands off to its side: x ends at -0.55 for side -1 and at 0.24
 * for side 1.
 */
const elbowAside: Readonly<Record<Side, number>> = { [-1]: 0.55, 1: 0.24 };
const cuff = [
  [0.104, 0.041, 0.031],
  [0.108, 0.0435, 0.0335],
  [0.128, 0.0445, 0.0345],
  [0.133, 0.041, 0.031],
] as const; // way back from the hand, half-width, half-depth
/**
 * The same columns as the cuff, but the way back runs along the hand's y. It ends at 0.116, just
 * past the sleeve's start at 0.115, so the two overlap inside the cuff.
 */
const wrist = [
  [0.07, 0.03, 0.0195],
  [0.085, 0.0295, 0.02],
  [0.1, 0.0305, 0.022],
  [0.116, 0.031, 0.022],
] as const;

/** The sleeve's middle, at a share of its length. */
function sleeveAt(side: Side, share: number): Triple {
  const { wrist: from, length, drop } = sleeveConfig;
  // Squaring the share lets the sleeve leave the wrist straight and swing aside later: halfway
  // along, side 1 has dropped 0.34 m but moved only 0.06 of its 0.24 m.
  return [side * elbowAside[side] * share ** 2, -drop * share, from + length * share];
}

/** Lays the cloth in folds that wind around the arm. */
function wrinkle(tube: BufferGeometry, sections: readonly LoftSection[]): BufferGeometry {
  const { position } = tube.attributes;
  // One more than the facets, because each row repeats its first corner to close the tube. The
  // vertices must lie row by row, one row for each section.
  const corners = sleeveConfig.facets + 1;
  const point = new Vector3();
  sections.forEach(({ at }, row) => {
    const centre = new Vector3(...at);
    for (let corner = 0; corner < corners; corner++) {
      const angle = (2 * Math.PI * corner) / sleeveConfig.facets;
      // Both sines repeat after a full turn, so the first and last corner of a row get the same
      // fold and the tube stays closed. The product keeps within -1 and 1, which limits the shift
      // to 7.5 % of the distance from the centre.
      const fold = Math.sin(2.3 * row + 2 * Math.sin(angle)) * Math.sin(1.1 * row + 3 * angle);
      point.fromBufferAttribute(position, row * corners + corner).sub(centre);
      position.setXYZ(
        row * corners + corner,
        ...point
          .multiplyScalar(1 + foldDepth * fold)
          .add(centre)
          .toArray(),
      );
    }
  });
  // The normals still describe the smooth tube until they are recomputed from the moved corners.
  tube.computeVertexNormals();
  return tube;
}

function sleeveGeometry(side: Side): BufferGeometry {
  const { rings, facets, weave } = sleeveConfig;
  const shares = upTo(rings).map((row) => row / (rings - 1));
  const sections = shares.map((share, row): LoftSection => {
    // Even rows stand out by 0.7 mm and odd rows sink by as much, which gives the cloth its ribs.
    const ripple = row % 2 === 0 ? weave : -weave;
    return { at: sleeveAt(side, share), width: 0.039 + 0.025 * share + ripple, depth: 0.029 + 0.025 * share + ripple };
  });
  // Runs down the outer side at the half-width without ripple, from 0.039 m at the wrist to 0.064
  // m at the far end.
  const seam = shares.map((share): Triple => {
    const [x, y, z] = sleeveAt(side, share);
    return [x + side * (0.039 + 0.025 * share), y, z];
  });
  const sleeve = mergePartGeometries([
    wrinkle(loftTube(sections, 1, facets), sections),
    loftTube(
      cuff.map(([z, width, depth]) => ({ at: [0, 0, z], width, depth })),
      1,
      facets,
    ),
    strand(seam, 0.0016, 36, 5),
  ]);
  const { position } = sleeve.attributes;
  const shades = new Float32Array(3 * position.count);
  for (let vertex = 0; vertex < position.count; vertex++) {
    // One grey for all three channels, between 0.82 and 1, in stripes that repeat about every 8 cm
    // of z.
    shades.fill(0.91 + 0.09 * Math.sin(75 * position.getZ(vertex)), 3 * vertex, 3 * vertex + 3);
  }
  return sleeve.setAttribute("color", new BufferAttribute(shades, 3));
}

/**
 * The colour is written into the material itself, so any other mesh with the same material object
 * changes too.
 */
function restyle(mesh: Mesh, material: MeshStandardMaterial, color: number): void {
  material.color.setHex(color);
  mesh.material = material;
}

/** A gloved hand before the eyes, and the arm behind it. */
export function closeupArm(side: Side): Group {
  const arm = new Group();
  arm.name = side === 1 ? "trigger-arm" : "support-arm";
  // The hands are made for somebody who is looked at; from behind they change sides.
  const hand = createGripHand(side === 1 ? -1 : 1);
  hand.rotation.set(quarterTurn, side === 1 ? 0 : Math.PI, 0);
  // Relies on the order of the hand's meshes: the glove first, then the skin.
  const [glove, skin] = meshesOf(hand);
  restyle(glove, heroCostumeMaterial("leather"), armColors.glove);
  restyle(skin, heroCostumeMaterial("skin"), armColors.skin);
  // Built along y like the hand, and merged into its skin before drawing, so the hand's quarter
  // turn about x lays it along z, where the sleeve begins.
  const wristTube = loftTube(wrist.map(([y, width, depth]) => ({ at: [0, y, -0.004], width, depth })));
  skin.geometry = mergePartGeometries([skin.geometry, wristTube]);
  const cloth = heroCostumeMaterial("cloth");
  // Without this the stripes in the sleeve's `color` attribute would be ignored; with it they
  // multiply the cloth's colour.
  cloth.vertexColors = true;
  const sleeve = new Mesh(sleeveGeometry(side));
  sleeve.name = "tailored-closeup-sleeve";
  restyle(sleeve, cloth, armColors.sleeve);
  arm.add(hand, sleeve);
  // Comes after both parts are added, so that the loop reaches the hand and the sleeve.
  for (const mesh of meshesOf(arm)) mesh.receiveShadow = true;
  return arm;
}

/**
 * Each entry is a function, so pieces are built only for the weapon asked for. They should all be
 * steel, since `closeupWeaponModel` keeps their geometry and drops their materials.
 */
const closeupDetails: Readonly<Record<FinisherWeapon, () => Pieces>> = {
  chainsaw: () => [
    // biome-ignore format: a path
    bentTube(steel, 0.022, [[-0.27, -0.08, 0.2], [-0.3, 0.12, 0.2], [-0.2, 0.31, 0.19], [0.2, 0.31, 0.19], [0.3, 0.12, 0.2], [0.27, -0.08, 0.2]], 40, 10),
    bothSides((side) => [0.02, 0.3].map((z) => aimed(cylinder(steel, 0.018, 0.03, [0.16 * side, 0.17, z]), [0, 1, 0]))),
    ring(steel, 0.085, 0.012, [0, 0, 0.43]),
  ],
  saber: () => [
    [-0.05, 0.1, 0.25].map((z) => ring(steel, 0.104, 0.008, [0, 0, z])),
    around(6, (x, y) => aimed(cylinder(steel, 0.014, 0.03, [0.13 * x, 0.13 * y, 0.39]), [x, y, 0])),
    ring(steel, 0.1, 0.02, [0, 0, 0.47]),
  ],
};

/** The hero's weapon with what only shows from near. */
export function closeupWeaponModel(weapon: FinisherWeapon): Group {
  const model = fieldWeaponModel(weapon);
  // Matches the steel by identity, not by name. Instanced meshes are passed over because details
  // merged into one would be repeated with every instance.
  const body = meshesOf(model).find((mesh) => mesh.material === steel && !(mesh instanceof InstancedMesh));
  if (!body) throw new Error(`The ${weapon} has no steel body`);
  // The group serves only to assemble the pieces. A position or rotation set on a detail's mesh
  // would be lost here, so it has to be in the geometry.
  const details = meshesOf(assemble(new Group(), closeupDetails[weapon]())).map(({ geometry }) => geometry);
  // The details join the body's geometry and so add no mesh to the model.
  body.geometry = mergePartGeometries([plainCopy(body.geometry), ...details]);
  model.userData.closeupGraphicsVersion = 1;
  return model;
}
