// The pier on which the coastal film plays. It runs along +z, out to the lake; lengths are metres.
import { type BufferGeometry, CylinderGeometry, Group, MeshStandardMaterial, PointLight } from "three";
import { seededRandom } from "../../core/random";
import { quarterTurn, sides, stepsBelow, type Triple, upTo } from "../../drawing/measures";
import { patchShader } from "../../drawing/shaders/shader-patch";
import { mergeMeshesByMaterial } from "../../drawing/shapes/merging";
import { meshesOf } from "../../drawing/shapes/meshes";
import {
  addBevelBox,
  addBox,
  addBoxes,
  addCylinder,
  addGeometry,
  addLink,
  addLump,
  addRing,
} from "../../drawing/shapes/placing";
import { ruinedSurfaceMaterial, scannedMasonryMaterial } from "../../drawing/surfaces/surface-materials";
import { worldFragmentHead, worldVertex } from "../../drawing/surfaces/world-projection";

/**
 * Board centres run from 37.8 to 37.8 + 21 * 0.36 = 45.36, with gaps of 0.025 between boards.
 * Their tops lie at 0.08 + 0.16 / 2 = 0.16, the height at which the film stands its hero. `from`
 * and `step` are also pasted into the shader text as they print, so a whole number such as 38
 * would arrive without a decimal point, and GLSL would refuse to mix it with floats.
 */
const deck = { width: 4.5, thickness: 0.16, y: 0.08, from: 37.8, step: 0.36, board: 0.335, boards: 22 } as const;
/**
 * The inner face of a pile, at 2.37 - 0.13 = 2.24, just meets the deck's edge at 2.25.
 */
const piles = { x: 2.37, z: [38.2, 40.6, 43, 45.3], height: 1.4, radius: 0.13 } as const;
const warehouse = { width: 13, height: 6.8, depth: 15, z: 17, roofRise: 2.4, eaves: 0.35 } as const;
const lampConfig = { color: 0xffbd80, intensity: 6, range: 12, decay: 2 } as const;
const gangwayConfig = { width: 0.9, from: [-0.05, 0.1, 42.45], to: [-0.05, 1.11, 46.55], cleats: 10 } as const;

// Sawn along the boards, which lie across the pier.
const dockGrain = /* glsl */ `
  vec3 spot = vTownPosition;
  float board = floor((spot.z - ${(deck.from - deck.step / 2).toFixed(2)}) / ${deck.step});
  float own = fract(43758.5453 * sin(12.9898 * board + 1.7));
  float along = spot.x + 9.0 * own;
  vec2 knotAt = vec2(fract(along / 1.3) * 1.3 - 0.65, fract((spot.z - ${deck.from}) / ${deck.step} + 0.5) * ${deck.step} - 0.12 - 0.12 * own);
  float toKnot = length(knotAt * vec2(0.7, 2.4));
  float lines = 150.0 * spot.z + 2.4 * sin(1.9 * along) + 1.1 * sin(5.3 * along + 6.0 * own) + 9.0 * exp(-9.0 * toKnot);
  float grain = 0.5 + 0.5 * sin(lines) * (1.0 - smoothstep(0.35, 2.0, fwidth(lines)));
  float knot = 1.0 - smoothstep(0.03, 0.085, toKnot);
  float seam = 1.0 - smoothstep(0.004, 0.012 + pixelSpan(spot.xz), abs(fract(along / 2.25) - 0.5) * 2.25);
  diffuseColor.rgb *= (0.68 + 0.26 * own + 0.2 * grain) * (1.0 - 0.55 * knot) * (1.0 - 0.6 * seam);
`;

/**
 * The colour step declares `grain` and `seam`, and the roughness and normal steps read them. This
 * works because three.js runs the colour chunk earlier in the same function; renaming either
 * variable in one place alone breaks the shader. The board number counts from 37.62, half a step
 * before the first centre, so it changes in the gaps that `addDeck` leaves.
 */
function dockWood(): MeshStandardMaterial {
  const material = new MeshStandardMaterial({ name: "dock-wood", color: 0x85796a, roughness: 0.84, metalness: 0 });
  return patchShader(material, {
    key: "coastal-dock-grain-v1",
    vertex: worldVertex,
    fragment: {
      head: worldFragmentHead,
      color_fragment: dockGrain,
      roughnessmap_fragment: "roughnessFactor = clamp(roughnessFactor + 0.14 * (grain - 0.5) + 0.1 * seam, 0.5, 1.0);",
      normal_fragment_maps: "normal = bendNormal(normal, vViewPosition, 0.0006 * grain - 0.002 * seam, 1e-7);",
    },
  });
}

/**
 * Called once for the pier and once for the gangway, since each is baked by itself. The lamp boxes
 * glow in the colour of the point lights.
 */
function harbourMaterials() {
  const plain = (name: string, color: number, roughness: number, metalness = 0) =>
    new MeshStandardMaterial({ name, color, roughness, metalness });
  return {
    concrete: scannedMasonryMaterial(0x8c9690, "concrete"),
    brick: scannedMasonryMaterial(0x899488, "brick"),
    steel: ruinedSurfaceMaterial(0x909c98, "steel", 0.6, true),
    wood: dockWood(),
    trim: plain("trim", 0x263032, 0.62, 0.2),
    rope: plain("rope", 0xa8946c, 0.95),
    light: new MeshStandardMaterial({
      name: "light",
      color: 0xffdcae,
      emissive: lampConfig.color,
      emissiveIntensity: 2,
    }),
  };
}

type Materials = ReturnType<typeof harbourMaterials>;

function addDeck(pier: Group, { concrete, wood, steel }: Materials): void {
  // The quay's top is at 0. The narrower slab after it reaches 0.05, a little into the boards, and
  // so closes the view through their gaps.
  addBox(pier, concrete, [74, 0.48, 46], [0, -0.24, 15]);
  addBox(pier, concrete, [4.8, 0.42, 8.2], [0, -0.16, 41.8]);
  for (const index of upTo(deck.boards)) {
    const z = deck.from + index * deck.step;
    addBevelBox(pier, wood, [deck.width, deck.thickness, deck.board], [0, deck.y, z]);
    for (const x of [-2.05, -1.95, 1.95, 2.05]) {
      addCylinder(pier, steel, 0.014, 0.01, [x, deck.y + deck.thickness / 2, z]);
    }
  }
}

/** Slack between two piles. */
function addRope(pier: Group, { rope }: Materials, x: number, from: number, to: number, y: number): void {
  // The sag is a parabola that is zero at both ends, so the rope meets the piles; at the middle
  // knot it is 0.72 * 0.5 * 0.5 = 0.18.
  const knots = upTo(7).map((knot): Triple => {
    const share = knot / 6;
    return [x, y - 0.72 * share * (1 - share), from + share * (to - from)];
  });
  for (const knot of upTo(6)) addLink(pier, rope, knots[knot], knots[knot + 1], 0.02);
}

function addMoorings(pier: Group, materials: Materials): void {
  const { wood, steel, trim } = materials;
  for (const side of sides) {
    const x = side * piles.x;
    piles.z.forEach((z, index) => {
      addCylinder(pier, wood, piles.radius, piles.height, [x, piles.height / 2, z]);
      addCylinder(pier, steel, piles.radius + 0.02, 0.06, [x, piles.height, z]);
      const next = piles.z[index + 1];
      if (next) for (const y of [0.78, 1.22]) addRope(pier, materials, x, z, next, y);
      // Three piles on each side pass this test; the one at 45.3 gets no ring.
      if (z < 44) addRing(pier, trim, [0.24, 0.085], [x + 0.2 * side, 0.42, z], [0, quarterTurn, 0]);
    });
  }
}

function gable(): BufferGeometry {
  // A triangular prism, its ridge up and along z.
  const { width, depth, roofRise } = warehouse;
  // A cylinder with three sides is a prism. The first turn lays its axis along z, and the half
  // turn brings the corner that points down to the top as the ridge.
  const prism = new CylinderGeometry(1, 1, depth, 3).rotateX(quarterTurn).rotateZ(Math.PI);
  prism.computeBoundingBox();
  const { min, max } = prism.boundingBox ?? { min: { x: -1, y: -1 }, max: { x: 1, y: 1 } };
  // The base goes to y = 0 before the scaling, so that it stays there. The raw triangle is about
  // 1.73 wide and 1.5 high, hence factors near 7.5 and 1.6; the depth is already right.
  return prism.translate(0, -min.y, 0).scale(width / (max.x - min.x), roofRise / (max.y - min.y), 1);
}

function addWarehouse(pier: Group, { brick, steel, trim, concrete }: Materials, x: number): void {
  const { width, height, depth, z, roofRise, eaves } = warehouse;
  const front = z + depth / 2;
  addBox(pier, brick, [width, height, depth], [x, height / 2, z]);
  addGeometry(pier, gable(), brick, [x, height, z]);
  const slope = Math.atan2(roofRise, width / 2);
  // The roof sheet is about 6.93 long from ridge to wall, plus 0.35 of eaves. Its centre is pulled
  // in by 0.05, so that the two sheets overlap at the ridge, and each tilts by about 0.35 rad with
  // its outer edge down.
  const rafter = Math.hypot(roofRise, width / 2) + eaves;
  for (const side of sides) {
    const middle = (rafter / 2 - 0.05) * Math.cos(slope);
    const lift = height + roofRise + 0.1 - (rafter / 2) * Math.sin(slope);
    addBox(pier, steel, [rafter, 0.14, depth + 0.7], [x + side * middle, lift, z], [0, 0, -side * slope]);
    addBox(pier, trim, [0.16, 0.14, depth + 0.6], [x + side * (width / 2 + 0.28), height - 0.1, z]); // gutter
    addCylinder(pier, trim, 0.05, height - 0.2, [x + side * (width / 2 - 0.2), height / 2, front + 0.1]);
    for (const pilaster of [2.75, width / 2 - 0.45]) {
      addBox(pier, brick, [0.5, height, 0.3], [x + side * pilaster, height / 2, front + 0.08]);
    }
    for (const y of [1.9, 4.9]) {
      const at = x + side * 4.4;
      // One window: sill, lintel, pane and bars. The bars' faces stand 0.04 further out than the
      // pane's, so the two don't share a plane and flicker.
      addBoxes(pier, [
        [concrete, [1.9, 0.16, 0.34], [at, y - 0.82, front + 0.1]],
        [concrete, [1.9, 0.2, 0.24], [at, y + 0.84, front + 0.06]],
        [trim, [1.6, 1.5, 0.1], [at, y, front]],
        ...[-0.76, -0.26, 0.26, 0.76].map(
          (mullion) => [steel, [0.07, 1.5, 0.12], [at + mullion, y, front + 0.03]] as const,
        ),
        ...[-0.72, 0, 0.72].map((bar) => [steel, [1.58, 0.07, 0.12], [at, y + bar, front + 0.03]] as const),
      ]);
    }
  }
  // Slats 0.21 high at every 0.235 leave grooves of 0.025; the last is centred at 3.645, below the
  // beam.
  for (const slat of upTo(16)) addBox(pier, steel, [4.4, 0.21, 0.12], [x, 0.12 + 0.235 * slat, front + 0.06]);
  addBox(pier, trim, [4.9, 0.34, 0.4], [x, 4.05, front + 0.12]);
}

function addQuay(pier: Group, materials: Materials): void {
  const { concrete, wood, steel, trim, light } = materials;
  for (const side of sides) {
    // Each kerb runs from 3 to 37 on its side, leaving six metres open where the pier joins the
    // quay.
    addBox(pier, concrete, [34, 0.55, 0.5], [20 * side, 0.27, 38]);
    addWarehouse(pier, materials, 19 * side);
    const crates: readonly Triple[] = [
      [5.4, 0.45, 34],
      [6.5, 0.45, 33.7],
      [5.9, 1.35, 33.9],
    ];
    for (const [x, y, z] of crates) {
      addBevelBox(pier, wood, [0.9, 0.9, 0.9], [x * side, y, z]);
      for (const edge of sides) addBox(pier, trim, [0.94, 0.08, 0.94], [x * side, y + 0.36 * edge, z]);
    }
    for (const rail of sides) addCylinder(pier, steel, 0.03, 1.9, [8 * side + 0.22 * rail, 0.2, 38.5]);
    for (const y of stepsBelow(-0.5, 1, 0.3)) addBox(pier, steel, [0.44, 0.04, 0.04], [8 * side, y, 38.5]);
    addCylinder(pier, trim, 0.06, 4, [8 * side, 2, 30]);
    addBox(pier, trim, [0.5, 0.08, 0.5], [8 * side, 4.3, 30]);
    addBox(pier, light, [0.34, 0.3, 0.34], [8 * side, 4.12, 30]);
  }
}

function addDistance(pier: Group, { concrete, trim, light }: Materials): void {
  // The fixed seed gives the same rocks on every build. Each rock takes six numbers in order, so
  // one more call inside the loop would change the rocks after it.
  const chance = seededRandom(21);
  for (const side of sides) addBox(pier, concrete, [46, 1.7, 3.4], [38 * side, 0.4, 77]);
  addGeometry(pier, new CylinderGeometry(0.95, 1.35, 8, 20), concrete, [24, 4, 76]);
  addCylinder(pier, trim, 1.25, 0.16, [24, 8.05, 76]);
  addBox(pier, light, [1, 0.9, 1], [24, 8.5, 76]);
  addCylinder(pier, trim, 0.95, 0.14, [24, 9.02, 76]);
  for (const rock of upTo(18)) {
    const size: Triple = [0.7 + chance(), 0.5 + 0.6 * chance(), 0.7 + 0.8 * chance()];
    // Even rocks go to negative x and odd ones to positive x. The half isn't rounded, so the sides
    // are staggered: rock 2 starts from -22 and rock 3 from 24.5.
    const x = (rock % 2 === 0 ? -1 : 1) * (17 + 5 * (rock / 2) + 2 * chance());
    addLump(pier, concrete, size, [x, 0.1, 74.6 + chance()], [0, 6 * chance(), 0]);
  }
}

/** One mesh for each material, which belongs to this harbour alone. */
function bake(group: Group): void {
  mergeMeshesByMaterial(group);
  for (const mesh of meshesOf(group)) {
    const { material } = mesh;
    mesh.name = `harbour-${Array.isArray(material) ? "" : material.name || material.type}`;
    mesh.userData.sharedAsset = false;
  }
}

/** The gangway that people climb into the boat. */
export function buildGangway(): Group {
  const gangway = new Group();
  gangway.name = "boarding-gangway";
  const { wood, steel, trim } = harbourMaterials();
  const { width, from, to, cleats } = gangwayConfig;
  const [x, low, near] = from;
  const [rise, run] = [to[1] - low, to[2] - near];
  const turn: Triple = [-Math.atan2(rise, run), 0, 0];
  // `share` runs from 0 at the pier to 1 at the boat, and `over` lifts straight up: `at(0.5, 0)`
  // gives y = 0.605 and z = 44.5, the middle of the ramp.
  const at = (share: number, over: number, aside = 0): Triple => [
    x + aside,
    low + rise * share + over,
    near + run * share,
  ];
  addBox(gangway, steel, [width, 0.05, Math.hypot(rise, run)], at(0.5, 0), turn);
  for (const side of sides) {
    addBox(gangway, trim, [0.05, 0.1, Math.hypot(rise, run)], at(0.5, 0, (side * width) / 2), turn);
  }
  for (const cleat of upTo(cleats))
    addBox(gangway, wood, [width, 0.025, 0.05], at((cleat + 0.5) / cleats, 0.035), turn);
  bake(gangway);
  return gangway;
}

export function buildHarbourPier(): Group {
  const pier = new Group();
  pier.name = "Port-Dover-rescue-pier";
  const materials = harbourMaterials();
  addDeck(pier, materials);
  addMoorings(pier, materials);
  addQuay(pier, materials);
  addDistance(pier, materials);
  bake(pier);
  // The lights join after the bake, which deals with meshes. At 3.9 each hangs just below its lamp
  // box, whose underside is at 3.97, so a lamp that moves in `addQuay` must move here too.
  for (const side of sides) {
    const { color, intensity, range, decay } = lampConfig;
    const lamp = new PointLight(color, intensity, range, decay);
    lamp.position.set(8 * side, 3.9, 30);
    pier.add(lamp);
  }
  return pier;
}
