import {
  type BufferGeometry,
  Color,
  Float32BufferAttribute,
  MathUtils,
  SphereGeometry,
  TorusGeometry,
  Vector3,
} from "three";
import { ParametricGeometry } from "three/addons/geometries/ParametricGeometry.js";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { type Pair, quarterTurn, sides, type Triple, upTo } from "../../drawing/measures";
import { taperedTube } from "../../drawing/shapes/solids";

const colors = {
  robe: 0xe1e6e0,
  skin: 0xc7a282,
  trim: 0xb6a274,
  hair: 0x6c655a,
  eyes: 0x46423b,
  mouth: 0x9e7563,
  primary: 0xf0f0e6,
  thirdPrimary: 0xcbd7dc,
} as const;
const bakedLight = new Vector3(-0.38, 0.68, 0.63);
/** From a guardian to the follow camera, which he always faces. */
const towardsViewer = new Vector3(0, 0.48, 0.88);

/** A hanging panel: heights, half widths and depths are at its top and its hem. */
interface Cloth {
  y: Pair;
  width: Pair;
  depth: Pair;
  trail: number; // m that the hem streams behind
}

const frontPanel: Cloth = { y: [1.36, 0.3], width: [0.21, 0.5], depth: [0.15, 0.3], trail: 0.1 };
const backPanel: Cloth = { y: [1.98, -0.12], width: [0.27, 0.82], depth: [-0.12, -0.3], trail: 0.3 };
const hemFrom = 0.94; // share of a panel's length

/** From the shoulder: root, wrist and tip. */
// biome-ignore format: one line of joints
const wingBones: readonly Triple[] = [[0.08, 0, 0], [0.72, 0.66, 0], [1.6, 0.98, 0]];
const primaries = { count: 12, length: [1.05, 1.2], width: 0.36 } as const; // m
const covertRows = [
  { color: 0xdbe2dd, length: 0.74, width: 0.27 },
  { color: 0xf1eddb, length: 0.42, width: 0.23 },
] as const; // m
const covertsInRow = 11;

/** Colours a piece as if lit from above, for a material that knows no light. */
function tintGuardianGeometry(geometry: BufferGeometry, color: number, flutter = 0): BufferGeometry {
  const { position, normal } = geometry.attributes;
  const facing = new Vector3();
  const shades = upTo(position.count).flatMap((vertex) => {
    const light = 0.46 + 0.54 * Math.max(0, facing.fromBufferAttribute(normal, vertex).dot(bakedLight));
    const bands = 1 - 0.065 * Math.sin(24 * position.getY(vertex) + 12 * position.getX(vertex));
    return new Color(color).multiplyScalar(light * bands).toArray();
  });
  return farthestFirst(geometry)
    .setAttribute("color", new Float32BufferAttribute(shades, 3))
    .setAttribute("flutter", new Float32BufferAttribute(new Float32Array(position.count).fill(flutter), 1));
}

/** Guardians are drawn without a depth test, so the order of triangles, and of pieces, decides what covers what. */
function farthestFirst(geometry: BufferGeometry): BufferGeometry {
  const corners = [...(geometry.index?.array ?? [])];
  const point = new Vector3();
  const nearness = (corner: number) =>
    point.fromBufferAttribute(geometry.attributes.position, corner).dot(towardsViewer);
  const triangles = upTo(corners.length / 3)
    .map((triangle) => corners.slice(3 * triangle, 3 * triangle + 3))
    .map((triangle) => ({ triangle, near: triangle.reduce((sum, corner) => sum + nearness(corner), 0) }))
    .sort((one, other) => one.near - other.near);
  return geometry.setIndex(triangles.flatMap(({ triangle }) => triangle));
}

function limb(color: number, from: Triple, to: Triple, radii: Pair): BufferGeometry {
  return tintGuardianGeometry(taperedTube(from, to, radii), color);
}

function ball(color: number, radii: Triple, at: Triple): BufferGeometry {
  return tintGuardianGeometry(new SphereGeometry(1, 12, 8).scale(...radii).translate(...at), color);
}

/** A level ring, squashed from front to back and then rolled. */
function band(radius: number, tube: number, depth: number, y: number, roll = 0): BufferGeometry {
  const front = new TorusGeometry(radius, tube, 6, 14, Math.PI).rotateX(quarterTurn);
  return tintGuardianGeometry(front.scale(1, 1, depth).rotateZ(roll).translate(0, y, 0), colors.trim);
}

/** A panel in folds, or the part of it below a share of its length. */
function guardianClothGeometry({ y, width, depth, trail }: Cloth, from = 0, rows = 20): BufferGeometry {
  return new ParametricGeometry(
    (across, along, point) => {
      const down = MathUtils.lerp(from, 1, along);
      const angle = (0.5 - across) * Math.PI;
      const fold = Math.cos(10 * Math.PI * across) * down;
      point.set(
        Math.sin(angle) * MathUtils.lerp(...width, down ** 1.3) * (1 + 0.07 * fold) + 0.12 * down ** 3,
        MathUtils.lerp(...y, down) + 0.04 * fold + 0.14 * down * Math.abs(Math.sin(angle)),
        Math.cos(angle) * MathUtils.lerp(...depth, down) + 0.07 * fold - trail * down ** 2,
      );
    },
    30,
    rows,
  );
}

function hemmedPanel(cloth: Cloth): BufferGeometry[] {
  return [
    tintGuardianGeometry(guardianClothGeometry(cloth), colors.robe, 1),
    tintGuardianGeometry(guardianClothGeometry(cloth, hemFrom, 1), colors.trim, 1),
  ];
}

/** One leg hangs straight, the other is drawn up. */
function leg(side: number): BufferGeometry[] {
  const lift = side > 0 ? 0.14 : 0;
  const knee: Triple = [0.12 * side, 0.74 + lift / 2, 0.06];
  const ankle: Triple = [0.09 * side, 0.16 + lift, -0.02 - lift];
  return [
    limb(colors.skin, [0.11 * side, 1.3, 0], knee, [0.1, 0.075]),
    limb(colors.skin, knee, ankle, [0.075, 0.042]),
    ball(colors.skin, [0.05, 0.12, 0.07], [ankle[0], ankle[1] - 0.07, ankle[2] + 0.04]),
  ];
}

/** Held out in blessing, in a wide sleeve. */
function arm(side: number): BufferGeometry[] {
  const shoulder: Triple = [0.27 * side, 1.9, 0];
  const elbow: Triple = [0.46 * side, 1.58, 0.08];
  const cuff: Triple = [0.62 * side, 1.55, 0.27];
  const wrist: Triple = [0.72 * side, 1.57, 0.39];
  return [
    ball(colors.robe, [0.12, 0.11, 0.11], shoulder),
    limb(colors.robe, shoulder, elbow, [0.1, 0.095]),
    ball(colors.robe, [0.097, 0.097, 0.097], elbow),
    limb(colors.robe, elbow, cuff, [0.095, 0.135]),
    limb(colors.trim, cuff, [0.645 * side, 1.545, 0.3], [0.135, 0.142]),
    limb(colors.skin, cuff, wrist, [0.052, 0.038]),
    ball(colors.skin, [0.075, 0.035, 0.085], [0.77 * side, 1.585, 0.45]),
  ];
}

function torso(): BufferGeometry[] {
  return [
    ball(colors.robe, [0.21, 0.3, 0.15], [0, 1.46, 0]),
    ball(colors.robe, [0.28, 0.28, 0.175], [0, 1.75, 0]),
    band(0.215, 0.036, 0.76, 1.34),
    band(0.35, 0.042, 0.52, 1.68, 0.95),
  ];
}

function head(): BufferGeometry[] {
  const skull = new SphereGeometry(1, 14, 10);
  const { position } = skull.attributes;
  for (const vertex of upTo(position.count)) {
    position.setX(vertex, position.getX(vertex) * (1 + 0.3 * Math.min(0, position.getY(vertex))));
  }
  return [
    ball(colors.hair, [0.175, 0.235, 0.14], [0, 2.17, -0.05]),
    limb(colors.skin, [0, 1.97, 0.02], [0, 2.14, 0.02], [0.07, 0.055]),
    band(0.105, 0.022, 1, 1.99),
    ...sides.map((side) => ball(colors.skin, [0.02, 0.04, 0.025], [0.135 * side, 2.22, 0.01])),
    tintGuardianGeometry(skull.scale(0.132, 0.17, 0.135).translate(0, 2.23, 0.02), colors.skin),
    ...sides.map((side) => ball(colors.eyes, [0.022, 0.012, 0.01], [0.052 * side, 2.26, 0.14])),
    ball(colors.mouth, [0.034, 0.009, 0.01], [0, 2.155, 0.14]),
    ball(colors.skin, [0.018, 0.038, 0.024], [0, 2.225, 0.155]),
    ...sides.map((side) => ball(colors.hair, [0.09, 0.05, 0.1], [0.06 * side, 2.365, 0])),
  ];
}

/** A robed figure that faces +z, its toes at the origin. */
export function guardianBodyGeometry(): BufferGeometry {
  return mergeGeometries([
    ...hemmedPanel(backPanel),
    ...sides.flatMap(leg),
    ...hemmedPanel(frontPanel),
    ...torso(),
    ...sides.flatMap(arm),
    ...head(),
  ]);
}

/** Lies along +x from its quill, curved back, with a ridge that shades its two vanes apart. */
function featherGeometry(length: number, width: number): BufferGeometry {
  return new ParametricGeometry(
    (along, across, point) => {
      const vane = (across - 0.5) * width * Math.sin(Math.PI * (0.04 + 0.95 * along ** 1.35)) ** 0.6;
      point.set(along * length, vane + 0.13 * length * along ** 2, -0.1 * along ** 2 - 0.8 * Math.abs(vane));
    },
    12,
    4,
  );
}

/** A feather at a share of the way along the bones: they hang down at the root and fan out at the tip. */
function plantedFeather(share: number, length: number, width: number): BufferGeometry {
  const [root, wrist, tip] = wingBones.map((joint) => new Vector3(...joint));
  const wristAt = 0.4;
  const quill =
    share < wristAt ? root.lerp(wrist, share / wristAt) : wrist.lerp(tip, (share - wristAt) / (1 - wristAt));
  return featherGeometry(length, width)
    .rotateZ(MathUtils.lerp(-1.5, 0.3, share ** 1.5))
    .translate(...quill.toArray());
}

/** Reaches along +x from the shoulder, which is the origin. */
export function guardianWingGeometry(): BufferGeometry {
  const [root, wrist, tip] = wingBones;
  const flight = upTo(primaries.count).map((index) => {
    const share = index / (primaries.count - 1);
    const feather = plantedFeather(share, MathUtils.lerp(...primaries.length, share), primaries.width);
    return tintGuardianGeometry(feather, index % 3 ? colors.primary : colors.thirdPrimary, 0.6 + 0.4 * share);
  });
  const coverts = covertRows.flatMap(({ color, length, width }) =>
    upTo(covertsInRow).map((index) =>
      tintGuardianGeometry(plantedFeather((index + 0.5) / covertsInRow, length, width), color, 0.3),
    ),
  );
  return mergeGeometries([
    ...flight,
    ...coverts,
    limb(colors.robe, root, wrist, [0.085, 0.065]),
    limb(colors.robe, wrist, tip, [0.065, 0.015]),
    ball(colors.robe, [0.068, 0.068, 0.068], wrist),
  ]);
}
