import { ExtrudeGeometry, Group, Shape } from "three";
import { type Pair, quarterTurn, sides, stepsBelow, type Triple, upTo } from "../../../drawing/measures";
import { addBox, addBoxes, addCylinder, addShape, place } from "../../../drawing/shapes/placing";
import { darkGlass } from "../district-materials";
import { addSignOnPosts } from "../props/signs";
import type { TownBuild } from "../town-build";

const boardwalk = { z: 43, width: 3.4 } as const; // m
/** It ends where the town's walls stop whoever runs there, before its posts and its boat. */
const jetty = { places: [-35, -15, 10, 32], z: 46.6, width: 4.2, length: 3.8 } as const; // m

/** The lake leaves them dry. Metres. */
export const boardwalkEnd = boardwalk.z + boardwalk.width / 2;
export const jetties = jetty.places.map((x) => {
  return { from: x - jetty.width / 2, to: x + jetty.width / 2, end: jetty.z + jetty.length / 2 };
});

/** `top` lies under all marks on the ground; figures walk at height 0. */
const plankConfig = {
  top: 0.018,
  width: 0.38,
  gap: 0.03,
  thickness: 0.004,
  bleached: 0x8d806d,
  beams: 0x35332b,
} as const;

/** A unit hull seen from above, its bow toward +z. */
function hullGeometry(): ExtrudeGeometry {
  const outline = new Shape()
    .moveTo(-0.42, -0.5)
    .lineTo(0.42, -0.5)
    .bezierCurveTo(0.56, 0, 0.5, 0.25, 0, 0.5)
    .bezierCurveTo(-0.5, 0.25, -0.56, 0, -0.42, -0.5);
  return new ExtrudeGeometry(outline, { depth: 1, bevelEnabled: false, curveSegments: 6 })
    .translate(0, 0, -0.5)
    .rotateX(quarterTurn);
}

const hull = hullGeometry();

/** Planks over dark beams, laid one after the other along the deck's own x. */
function addDeck(
  { statics, material }: TownBuild,
  color: number,
  [length, height, width]: Triple,
  [x, z]: Pair,
  heading = 0,
): void {
  const { top, gap, thickness, bleached, beams } = plankConfig;
  const deck = place(statics, new Group(), [x, top - height / 2, z], heading);
  const count = Math.round(length / plankConfig.width);
  // The beams reach under the next deck, or pale paving would show in the joint.
  addBox(deck, material(beams), [length + 0.1, height - thickness, width - 0.1], [0, -thickness / 2, 0]);
  for (const plank of upTo(count)) {
    const wear = Math.sin(plank * 7.3 + x * 1.9);
    const spot = [((plank + 0.5) / count - 0.5) * length, (height - thickness) / 2, 0.04 * wear] as const;
    addBox(deck, material(wear > 0.6 ? bleached : color), [length / count - gap, thickness, width], spot);
  }
}

function addBoardwalk(town: TownBuild, deckColor: number, text: string): void {
  const post = town.material(0x4b625f, true);
  for (const x of stepsBelow(-45, 46, 7.5)) addDeck(town, deckColor, [7.5, 0.44, boardwalk.width], [x, boardwalk.z]);
  // None stands where a boat lands, in the middle and 18 m beside it.
  for (const x of stepsBelow(-44, 49, 8)) addBox(town.statics, post, [0.18, 1, 0.18], [x, 0.5, 44.4]);
  for (const x of jetty.places) {
    addDeck(town, 0x776b56, [jetty.length, 0.25, jetty.width], [x, jetty.z], quarterTurn);
    for (const side of sides) addCylinder(town.statics, post, 0.11, 1.8, [x + 1.9 * side, 0.2, 48.6]);
  }
  // Over the water, clear of the last building.
  addSignOnPosts(town, { text, at: [-28, 2.8, 45.9], width: 8, background: "#264c50", foreground: "#f1ead3" });
}

function addBoat({ statics, material }: TownBuild, x: number): void {
  const boat = place(statics, new Group(), [x, -0.05, 51], 0.14);
  const white = material(0xd0d2c2);
  addShape(boat, hull, material(0x425d60), [2.6, 0.42, 4.8], [0, 0.25, 0]);
  addShape(boat, hull, white, [2.72, 0.1, 4.95], [0, 0.5, 0]);
  addShape(boat, hull, material(0x816f58), [2.35, 0.1, 4.45], [0, 0.51, -0.05]);
  addBoxes(boat, [
    [white, [1.4, 0.85, 1.3], [0, 0.98, -0.8]],
    [material(darkGlass), [1.42, 0.3, 1], [0, 1.15, -0.8]],
    [material(darkGlass), [1.15, 0.3, 1.32], [0, 1.15, -0.8]],
    [material(0xd2603a), [1.6, 0.07, 1.55], [0, 1.44, -0.8]],
    [material(0x4f7f96), [0.7, 0.3, 0.45], [0.2, 0.7, 0.7], [0, 0.3, 0]],
  ]);
  addCylinder(boat, material(0x4b625f, true), 0.03, 1.3, [0.4, 2.1, -1.1]);
}

export function addHarbor(town: TownBuild): void {
  addBoardwalk(town, 0x766d59, "PORT DOVER / BOAT EVAC");
  for (const x of jetty.places) addBoat(town, x);
}

export function addRefugeShore(town: TownBuild): void {
  addBoardwalk(town, 0x7a8064, "TURKEY POINT / REFUGE");
}
