import {
  type BufferGeometry,
  Color,
  Float32BufferAttribute,
  Group,
  type Material,
  Mesh,
  MeshPhysicalMaterial,
  MeshStandardMaterial,
  SphereGeometry,
  type Texture,
} from "three";
import { sides, type Triple, upTo } from "../../../drawing/measures";
import { mergePartGeometries } from "../../../drawing/shapes/merging";
import { ellipsoid, strand } from "../tubes";
import { buildEarGeometry } from "./ear";
import { FaceLife } from "./face-life";
import { patchFieldHair, patchIdentitySkin } from "./head-shading";
import { gridSurface, piecewise } from "./head-surface";
import { headPoint, headRing, type PersonIdentity } from "./sculpted-head";

/** The men never blink together. */
export const blinkOffsets: Readonly<Record<PersonIdentity, number>> = { rovan: 1.1, warden: 2.7 }; // s
export const fieldHeadScale = 0.88;

const headLooks = {
  rovan: { neck: 0xa77b60, strands: 9, tragus: 0.124 },
  warden: { neck: 0xb48770, strands: 5, tragus: 0.123 },
} as const;

const headGrid = { rings: 96, points: 128 } as const;

/** Crowds the rings around the eyes and the mouth. */
const ringHeights = [
  [0, 0],
  [12, 0.065],
  [34, 0.12],
  [76, 0.235],
  [96, 0.375],
] as const;

function identityGeometry(identity: PersonIdentity): BufferGeometry {
  const { rings, points } = headGrid;
  const cuts = upTo(rings + 1).map((ring) => headRing(identity, piecewise(ringHeights, ring)));
  const blends: number[] = [];
  const surface = gridSurface(rings, points, (row, column) => {
    const cut = cuts[row];
    const { x, z, u, blend } = headPoint(identity, cut, (column / points - 0.5) * 2 * Math.PI);
    blends.push(blend);
    return [x, cut.y, z, u, cut.pictureRow];
  });
  return surface.setAttribute("identityBlend", new Float32BufferAttribute(blends, 1));
}

function neckGeometry(identity: PersonIdentity): BufferGeometry {
  const ears = sides.flatMap((side) => [
    ...buildEarGeometry(side, identity === "warden"),
    ellipsoid([0.007, 0.009, 0.008], 20, 14).translate(0.132 * side, 0.135, -0.002),
    ellipsoid([0.004, 0.009, 0.005], 20, 14).translate(headLooks[identity].tragus * side, 0.151, 0.007),
  ]);
  return mergePartGeometries([ellipsoid([0.055, 0.065, 0.048], 20, 14).translate(0, 0.005, -0.01), ...ears]);
}

function sweptStrand(index: number, count: number): BufferGeometry {
  const points = upTo(13).map((step): Triple => {
    const polar = 0.2 + (1.23 * step) / 12;
    const round = (index - (count - 1) / 2) * 0.18 + 0.11 * Math.sin(1.8 * polar);
    const reach = Math.sin(polar);
    return [0.127 * reach * Math.sin(round), 0.25 + 0.112 * Math.cos(polar), -0.018 + 0.094 * reach * Math.cos(round)];
  });
  return strand(points, 0.0011 + 0.00015 * (index % 3), 12, 4);
}

function fringeLock(index: number): BufferGeometry {
  const x = -0.023 + 0.021 * index;
  const line: Triple[] = [
    [x, 0.333, 0.053],
    [x + 0.017, 0.31, 0.077],
    [x + 0.021, 0.283, 0.09],
    [x + 0.013, 0.272, 0.096],
  ];
  return strand(line, 0.001, 12, 4);
}

function beardStroke(side: number, index: number): BufferGeometry {
  const height = 0.032 + 0.007 * index;
  const angle = side * (1.08 + 0.07 * (index % 3));
  const [x, z] = [headRing("rovan", height).halfWidth * Math.sin(angle), 0.091 * Math.cos(angle)];
  const line: Triple[] = [
    [x, height, z],
    [1.01 * x, height - 0.004, z + 0.001],
    [0.99 * x, height - 0.008, z + 0.002],
  ];
  return strand(line, 0.0011, 4, 4);
}

function hairGeometry(identity: PersonIdentity): BufferGeometry {
  const { strands } = headLooks[identity];
  const cap = new SphereGeometry(1, 32, 20, 0, 2 * Math.PI, 0, 0.57 * Math.PI);
  const pieces = [
    cap.scale(0.127, 0.112, 0.09).translate(0, 0.25, -0.012),
    ...upTo(strands).map((index) => sweptStrand(index, strands)),
  ];
  if (identity === "rovan") {
    pieces.push(...upTo(3).map(fringeLock));
    for (const side of sides) pieces.push(...upTo(12).map((index) => beardStroke(side, index)));
  }
  const hair = mergePartGeometries(pieces);
  const { position } = hair.attributes;
  const colors = upTo(position.count).flatMap((vertex) => {
    const shade = 0.5 + 0.5 * Math.sin(327 * position.getX(vertex) + 271 * position.getY(vertex));
    return [0.019 + 0.012 * shade, 0.015 + 0.01 * shade, 0.013 + 0.009 * shade];
  });
  return hair.setAttribute("color", new Float32BufferAttribute(colors, 3));
}

function identityMaterial(identity: PersonIdentity, neck: Color, portrait: Texture | undefined, life: FaceLife) {
  const material = new MeshPhysicalMaterial({
    name: `${identity}-identity`,
    roughness: 0.73,
    metalness: 0,
    clearcoat: 0.08,
    clearcoatRoughness: 0.55,
    sheen: 0.12,
    sheenColor: neck,
    sheenRoughness: 0.9,
    ...(portrait
      ? { map: portrait, emissiveMap: portrait, emissive: 0xffffff, emissiveIntensity: 0.035 }
      : { color: neck }),
  });
  patchIdentitySkin(material, identity, neck, life);
  return material;
}

function hairMaterial(identity: PersonIdentity): MeshStandardMaterial {
  const material = new MeshStandardMaterial({ name: `${identity}-hair`, vertexColors: true, roughness: 0.68 });
  patchFieldHair(material, identity);
  return material;
}

/** The head that a man wears when no delivered one can be had. Without a picture his face is plain skin. */
export function buildFieldHead(identity: PersonIdentity, portrait?: Texture): Group {
  const neck = new Color(headLooks[identity].neck);
  const life = new FaceLife(blinkOffsets[identity]);
  const head = new Group();
  head.name = `${identity}-field-head-v2`;
  head.userData.faceLife = life;
  head.scale.setScalar(fieldHeadScale);
  const add = (name: string, geometry: BufferGeometry, material: Material) => {
    const mesh = new Mesh(geometry, material);
    mesh.name = name;
    mesh.castShadow = mesh.receiveShadow = true;
    head.add(mesh);
  };
  add("dimensional-identity", identityGeometry(identity), identityMaterial(identity, neck, portrait, life));
  const skin = new MeshStandardMaterial({ name: `${identity}-neck`, color: neck, roughness: 0.77 });
  add("anatomical-neck", neckGeometry(identity), skin);
  add("swept-hair", hairGeometry(identity), hairMaterial(identity));
  return head;
}
