import { CapsuleGeometry, Group, type Mesh, MeshPhysicalMaterial, MeshStandardMaterial, TorusGeometry } from "three";
import { sides, type Triple, upTo } from "../../../drawing/measures";
import { loftSections, mirroredRing } from "../../../drawing/shapes/loft";
import { modelCache } from "../../../drawing/shapes/merging";
import {
  assemble,
  bentTube,
  box,
  mirrored,
  type Pieces,
  rod,
  roundedBoxGeometry,
  solid,
} from "../../../drawing/shapes/pieces";
import { applyBodyFinish } from "../../../models/vehicles/surface-patches";

/** Where the hull is cut, from the bow to the stern. Forward of z -1.3 its keel clears the boardwalk. */
// biome-ignore format: one row a line
const stations = [
  // z, half width and height of the gunwale, of the chine, and the keel's height
  [-2.9, 0.05, 1.15, 0.04, 1.08, 1.02],
  [-2.72, 0.28, 1.135, 0.17, 0.97, 0.86],
  [-2.4, 0.58, 1.11, 0.4, 0.78, 0.61],
  [-2, 0.84, 1.07, 0.62, 0.58, 0.38],
  [-1.6, 1.02, 1.035, 0.79, 0.42, 0.22],
  [-1.3, 1.11, 1.015, 0.87, 0.31, 0.11],
  [-0.8, 1.19, 1, 0.97, 0.14, -0.2],
  [0, 1.22, 1, 1.03, 0.06, -0.3],
  [1.2, 1.18, 1, 1.01, 0.04, -0.3],
  [2, 1.1, 1, 0.94, 0.04, -0.27],
] as const;
const strake = { out: 0.01, below: 0.08, radius: 0.045 } as const; // m

const paint = (name: string, color: number, metalness: number, roughness: number): MeshStandardMaterial => {
  const material = new MeshStandardMaterial({ name, color, metalness, roughness });
  applyBodyFinish(material);
  return material;
};
const teal = paint("launch-hull", 0x3e686b, 0.05, 0.8);
const grip = paint("launch-deck", 0x9b9a88, 0.05, 0.9);
const white = paint("launch-cabin", 0xdfe5de, 0.2, 0.5);
const rubber = paint("launch-rubber", 0x232b2c, 0.05, 0.9);
const steel = paint("launch-steel", 0xa9b4b3, 0.8, 0.32);
const orange = paint("launch-ring", 0xe0632a, 0.05, 0.65);
const tinted = new MeshStandardMaterial({ name: "launch-glass", color: 0x1f3a42, metalness: 0.5, roughness: 0.18 });

const fittingMaterials = {
  shell: paint("fitting-shell", 0xe6ebe4, 0.15, 0.36),
  polish: new MeshStandardMaterial({ name: "fitting-metal", color: 0xcfd6d6, metalness: 0.95, roughness: 0.16 }),
  trim: paint("fitting-trim", 0x1d2527, 0.2, 0.7),
  teak: paint("fitting-teak", 0x94683c, 0, 0.72),
  glass: new MeshPhysicalMaterial({
    name: "fitting-glass",
    color: 0x16303a,
    metalness: 0.1,
    roughness: 0.08,
    clearcoat: 1,
    clearcoatRoughness: 0.04,
  }),
  reflector: new MeshStandardMaterial({ name: "fitting-reflector", color: 0xd2291f, metalness: 0.2, roughness: 0.25 }),
} as const;

function hullPieces(): Pieces {
  const skin = loftSections(
    stations.map(([z, beam, gunwale, chine, turn, keel]) => [
      z,
      mirroredRing([
        [0.02, keel],
        [chine, turn],
        [beam, gunwale - 0.12],
        [beam, gunwale],
      ]),
    ]),
  );
  const belts = sides.map((side) => {
    const line = stations.map(([z, beam, gunwale]): Triple => [side * (beam + strake.out), gunwale - strake.below, z]);
    return bentTube(rubber, strake.radius, line, 40, 8);
  });
  return [solid(teal, skin), belts];
}

function lifeRing(at: Triple): Pieces {
  const bands = upTo(4).map((band) => {
    const angle = (Math.PI * (band + 0.5)) / 2;
    const place: Triple = [at[0] + 0.37 * Math.cos(angle), at[1] + 0.37 * Math.sin(angle), at[2]];
    return box(white, [0.16, 0.09, 0.16], place, [0, 0, angle]);
  });
  return [solid(orange, new TorusGeometry(0.37, 0.07, 10, 32), at), bands];
}

/** Hull, deck, rails and fenders. */
function openBoat(): Pieces {
  return [
    hullPieces(),
    solid(grip, roundedBoxGeometry([1.85, 0.16, 3.1], 0.03, 1), [0, 0.98, -0.15]),
    mirrored([
      [-1.6, 0.2, 1.75].map((z) => rod(steel, 0.022, [1.02, 0.97, z], [1.02, 1.62, z])),
      rod(steel, 0.028, [1.02, 1.62, -1.6], [1.02, 1.62, 1.75]),
      [-1.4, 1.3].flatMap((z) => [
        solid(rubber, new CapsuleGeometry(0.1, 0.32, 4, 12), [1.23, 0.62, z]),
        rod(white, 0.012, [1.23, 0.86, z], [1.03, 1.1, z]),
      ]),
    ]),
  ];
}

function plainCabin(): Pieces {
  return [
    solid(white, roundedBoxGeometry([1.4, 1, 1.3], 0.06, 2), [0, 1.55, -0.65]),
    solid(tinted, roundedBoxGeometry([1.43, 0.42, 1.34], 0.06, 2), [0, 1.72, -0.65]),
    rod(steel, 0.07, [0, 2.04, -0.65], [0, 2.11, -0.65]),
    lifeRing([0, 1.5, -1.335]),
  ];
}

function wheelhouse(): Pieces {
  const { shell, trim, glass, polish } = fittingMaterials;
  const [front, back] = [-1.395, -0.045];
  return [
    solid(shell, roundedBoxGeometry([1.35, 1.02, 1.35], 0.05, 3), [0, 1.52, -0.72]),
    solid(shell, roundedBoxGeometry([1.56, 0.09, 1.72], 0.04, 3), [0, 2.065, -0.76]),
    box(trim, [1.5, 0.03, 1.66], [0, 2.01, -0.76]),
    mirrored([
      // The windscreen's halves lean back, and meet in a shallow wedge.
      box(trim, [0.64, 0.5, 0.05], [0.325, 1.75, front - 0.02], [0.16, -0.1, 0]),
      box(glass, [0.57, 0.42, 0.05], [0.325, 1.75, front - 0.032], [0.16, -0.1, 0]),
      box(trim, [0.04, 0.5, 1.12], [0.665, 1.75, -0.72]),
      ...[-1.0, -0.45].map((z) => box(glass, [0.04, 0.42, 0.49], [0.675, 1.75, z])),
      rod(shell, 0.035, [0.67, 1.25, front + 0.03], [0.67, 2.02, front + 0.07]),
      rod(shell, 0.035, [0.67, 1.25, back - 0.03], [0.67, 2.02, back - 0.03]),
      box(trim, [0.05, 0.05, 1.3], [0.68, 1.16, -0.72]),
      rod(polish, 0.018, [0.6, 2.19, -1.35], [0.6, 2.19, -0.2]),
      ...[-1.35, -0.78, -0.2].map((z) => rod(polish, 0.014, [0.6, 2.08, z], [0.6, 2.19, z])),
    ]),
    box(trim, [1.3, 0.05, 0.05], [0, 1.16, front - 0.01]),
    // The door, beside the life ring.
    box(trim, [0.5, 0.92, 0.03], [0.4, 1.54, back]),
    box(shell, [0.44, 0.86, 0.04], [0.4, 1.54, back + 0.005]),
    box(glass, [0.32, 0.34, 0.045], [0.4, 1.76, back + 0.01]),
    rod(polish, 0.014, [0.24, 1.4, back + 0.055], [0.24, 1.54, back + 0.055]),
    lifeRing([-0.25, 1.5, back + 0.05]),
  ];
}

function rigging(): Pieces {
  const { polish, trim, shell } = fittingMaterials;
  return [
    rod(polish, 0.032, [0, 2.1, -0.3], [0, 2.86, -0.22]),
    mirrored([rod(polish, 0.016, [0.24, 2.1, -0.36], [0.01, 2.56, -0.26])]),
    rod(trim, 0.09, [0, 2.86, -0.22], [0, 2.95, -0.22]),
    solid(shell, roundedBoxGeometry([0.78, 0.075, 0.12], 0.03, 3), [0, 2.98, -0.22], [0, 0.35, 0]),
    rod(trim, 0.02, [-0.56, 2.1, -0.25], [-0.56, 2.24, -0.25]),
    rod(polish, 0.009, [-0.56, 2.24, -0.25], [-0.62, 3.5, -0.1]),
  ];
}

function deckFittings(): Pieces {
  const { polish, trim, shell, teak, glass, reflector } = fittingMaterials;
  return [
    upTo(12).map((plank) => box(teak, [0.142, 0.02, 3.06], [-0.8415 + 0.153 * plank, 1.065, -0.15])),
    // A hatch before the wheelhouse, a bench over the engine behind it.
    box(polish, [0.62, 0.05, 0.5], [0, 1.09, -1.98], [0.09, 0, 0]),
    box(glass, [0.5, 0.06, 0.38], [0, 1.1, -1.98], [0.09, 0, 0]),
    solid(shell, roundedBoxGeometry([1.7, 0.3, 0.42], 0.04, 2), [0, 1.17, 1.68]),
    mirrored([
      solid(trim, roundedBoxGeometry([0.81, 0.09, 0.4], 0.035, 3), [0.42, 1.36, 1.68]),
      ...[-1.95, 1.86].flatMap((z): Mesh[] => {
        const x = z < 0 ? 0.66 : 0.97;
        const y = z < 0 ? 1.08 : 1.01;
        return [
          box(trim, [0.1, 0.03, 0.26], [x, y, z]),
          ...sides.map((end) => rod(polish, 0.016, [x, y, z + 0.05 * end], [x, y + 0.08, z + 0.05 * end])),
          rod(polish, 0.02, [x, y + 0.085, z - 0.14], [x, y + 0.085, z + 0.14]),
        ];
      }),
      box(reflector, [0.02, 0.07, 0.3], [0.69, 1.32, -0.35]),
      box(reflector, [0.26, 0.06, 0.02], [0.72, 0.86, 2.005]),
      ...upTo(4).map((vent) => box(trim, [0.42, 0.035, 0.03], [0.36, 0.44 + 0.075 * vent, 2.01], [0.5, 0, 0])),
    ]),
  ];
}

/** What a film sees of the boat from near by, in place of the plain cabin. */
export function rescueCraftFittings(): Group {
  const fittings = assemble(new Group(), wheelhouse(), rigging(), deckFittings());
  fittings.name = "cinematic-launch-fittings";
  return fittings;
}

/** The boat without its people. Its bow points to -z, and its water lies at y -0.045. */
export const launchModel = modelCache((isCinematic: boolean) =>
  isCinematic
    ? assemble(new Group(), openBoat()).add(rescueCraftFittings())
    : assemble(new Group(), openBoat(), plainCabin()),
);
