import {
  type BufferGeometry,
  CatmullRomCurve3,
  CylinderGeometry,
  SphereGeometry,
  TorusGeometry,
  TubeGeometry,
  Vector3,
} from "three";
import { quarterTurn, sides, type Triple, upTo } from "../../drawing/measures";
import { bevelBox } from "../../drawing/shapes/placing";
import { floorHeights, interiorExit, shelfSpots } from "../plan";
import { shelfBoards, streetBlocks } from "../solids";
import type { AddBatched, InteriorMaterial } from "./building";

// The fine details, which shots pass through. Heights are the building's own: the upper floor is at 4.2 m.

type Detail = readonly [material: InteriorMaterial, geometry: BufferGeometry];
type Axis = "x" | "y" | "z";

function box(material: InteriorMaterial, x: number, y: number, z: number, w: number, h: number, d: number): Detail {
  return [material, bevelBox(w, h, d).translate(x, y, z)];
}

/** A shape that was made around +z, turned to look along an axis. */
function facing(geometry: BufferGeometry, axis: Axis): BufferGeometry {
  if (axis === "x") return geometry.rotateY(quarterTurn);
  return axis === "y" ? geometry.rotateX(-quarterTurn) : geometry;
}

function cylinder(material: InteriorMaterial, radius: number, length: number, at: Triple, axis: Axis = "y"): Detail {
  const shape = new CylinderGeometry(radius, radius, length, 12).rotateX(quarterTurn);
  return [material, facing(shape, axis).translate(...at)];
}

/** A hoop around an axis; `arc` leaves part of it out. */
function hoop(
  material: InteriorMaterial,
  radius: number,
  tube: number,
  at: Triple,
  axis: Axis = "z",
  arc = 2 * Math.PI,
): Detail {
  return [material, facing(new TorusGeometry(radius, tube, 8, 24, arc), axis).translate(...at)];
}

function cable(points: readonly Triple[], radius = 0.035, material: InteriorMaterial = "rubber"): Detail {
  const curve = new CatmullRomCurve3(
    points.map((point) => new Vector3(...point)),
    false,
    "centripetal",
  );
  return [material, new TubeGeometry(curve, 16, radius, 5)];
}

/** A dial that looks south. */
function gauge(x: number, y: number, z: number, radius = 0.1): Detail[] {
  return [cylinder("white", radius, 0.025, [x, y, z], "z"), box("rubber", x, y, z + 0.02, 0.012, 1.4 * radius, 0.01)];
}

/** Boards side by side along the foot of the west wall. */
function westPanels(floor: number): Detail[] {
  return upTo(8).map((board) => box("wood", -10.77, floor + 0.5, -10.15 + 2.9 * board, 0.05, 0.56, 2.82));
}

/** The stairs' solid back leaves room for two windows in the east wall. */
const windowRows = new Map<number, readonly number[]>([
  [-1, [-9, -4, 2, 8]],
  [1, [-9.4, 9.4]],
]);

/** In the west wall (side -1) or the east one. */
function windowDetails(side: number, floor: number, z: number): Detail[] {
  const x = 10.64 * side;
  const y = floor + 2.35;
  return [
    box("metal", x, y, z, 0.1, 1.35, 1.6),
    box("glass", x - 0.06 * side, y, z, 0.015, 1.16, 1.4),
    box("white", x - 0.08 * side, y, z, 0.025, 1.16, 0.045),
    box("white", x - 0.08 * side, y, z, 0.025, 0.045, 1.4),
    box("white", x, floor + 1.66, z, 0.18, 0.08, 1.75),
  ];
}

function roomDetails(floor: number): Detail[] {
  return [
    ...sides.flatMap((side) => [
      box("trim", 10.64 * side, floor + 0.8, 0, 0.035, 0.055, 23.2),
      box("metal", 10.64 * side, floor + 3.25, 0, 0.07, 0.12, 23.2),
      ...(windowRows.get(side) ?? []).flatMap((z) => windowDetails(side, floor, z)),
    ]),
    ...[-8, 7].flatMap((z) => [
      box("metal", -4, floor + 3.53, z, 3.14, 0.16, 0.49),
      ...[-4.9, -4, -3.1].map((x) => box("rubber", x, floor + 3.43, z, 0.04, 0.05, 0.46)),
    ]),
    ...sides.map((side) => box("metal", 2.85 * side, floor + 1.75, -11.65, 0.12, 3.5, 0.1)),
    box("trim", 0, floor + 3.47, -11.65, 5.7, 0.08, 0.104), // just before the pilasters
  ];
}

/** Closed, under its sign: a way out that one sees. */
function exitDoor(): Detail[] {
  const { x } = interiorExit;
  return [
    box("wood", x, 1, 11.775, 1.04, 2, 0.07),
    box("metal", x, 0.15, 11.74, 0.96, 0.22, 0.015),
    box("trim", x, 1.02, 11.7, 0.84, 0.06, 0.05), // its push bar
    ...sides.flatMap((side) => [
      box("metal", x + 0.36 * side, 1.02, 11.725, 0.07, 0.12, 0.05),
      box("metal", x + 0.57 * side, 1.04, 11.77, 0.1, 2.08, 0.12),
    ]),
    box("metal", x, 2.04, 11.77, 1.04, 0.08, 0.12),
  ];
}

type Goods = (x: number, y: number, z: number) => Detail[];

/** What lies on the boxes in the shelves, by district; `y` is what it stands on. */
const goods: readonly Goods[] = [
  (x, y, z) => [
    cylinder("white", 0.18, 0.3, [x, y + 0.15, z]),
    cylinder("metal", 0.17, 0.02, [x, y + 0.31, z]),
    cylinder("trim", 0.184, 0.15, [x, y + 0.14, z]),
  ],
  (x, y, z) => [
    ...[-0.14, 0.14].map((end) => cylinder("metal", 0.17, 0.03, [x, y + 0.17, z + end], "z")),
    cylinder("rubber", 0.13, 0.26, [x, y + 0.17, z], "z"),
  ],
  (x, y, z) => [box("white", x, y + 0.15, z, 0.64, 0.3, 0.55), box("trim", x, y + 0.17, z, 0.65, 0.11, 0.24)],
  (x, y, z) => [
    box("wood", x, y + 0.145, z, 0.65, 0.29, 0.56),
    ...[-0.18, 0.18].map((strap) => box("metal", x, y + 0.145, z + strap, 0.664, 0.304, 0.035)),
  ],
  (x, y, z) => [
    cylinder("metal", 0.14, 0.3, [x, y + 0.15, z]),
    cylinder("white", 0.06, 0.05, [x, y + 0.325, z]),
    cylinder("trim", 0.144, 0.11, [x, y + 0.15, z]),
  ],
];

function shelfDetails(district: number): Detail[] {
  return shelfSpots.flatMap(({ x, z }) =>
    shelfBoards.flatMap((y) => [
      ...sides.map((side) => box("trim", x + 0.56 * side, y + 0.01, z, 0.02, 0.09, 4.04)),
      ...upTo(4).flatMap((place) => goods[district](x, y + 0.33, z - 1.45 + 0.93 * place)),
    ]),
  );
}

function streetDetails(): Detail[] {
  return streetBlocks.flatMap(({ x, z, height, windows }) => [
    box("metal", x, height + 0.09, z, 10.15, 0.18, 7.15),
    ...windows.flatMap((pane) => [
      ...sides.flatMap((side) => [
        box("white", pane.x + 0.83 * side, pane.y, pane.z, 0.1, 1.7, 0.17),
        box("white", pane.x, pane.y + 0.83 * side, pane.z, 1.75, 0.1, 0.17),
      ]),
      box("metal", pane.x, pane.y, pane.z + 0.03, 0.06, 1.56, 0.06),
    ]),
  ]);
}

function hardwareStore(): Detail[] {
  const blade = (x: number) => [
    cylinder("metal", 0.18, 0.02, [x, 5.42, -11.59], "z"),
    cylinder("rubber", 0.045, 0.04, [x, 5.42, -11.58], "z"),
  ];
  const bucket = (x: number) => [
    cylinder("white", 0.13, 0.26, [x, 5.73, -6.86]),
    hoop("trim", 0.13, 0.012, [x, 5.86, -6.86], "y"),
    hoop("metal", 0.13, 0.007, [x, 5.86, -6.86], "z", Math.PI),
  ];
  return [
    ...upTo(60).map((hole) =>
      cylinder("rubber", 0.016, 0.01, [-8.9 + 0.345 * (hole % 12), 5.1 + 0.3 * Math.floor(hole / 12), -11.602], "z"),
    ),
    ...[-8.4, -7.4, -6.4].flatMap(blade),
    // A bench grinder with its wheel
    box("metal", -5.95, 5.71, -7.1, 0.42, 0.22, 0.26),
    box("rubber", -5.95, 5.83, -7.1, 0.36, 0.03, 0.2),
    cylinder("white", 0.012, 0.5, [-5.95, 5.64, -6.92], "x"),
    hoop("metal", 0.18, 0.018, [-5.95, 5.8, -6.9]),
    ...sides.map((side) => box("white", -5.95 + 0.09 * side, 5.8, -6.9, 0.18, 0.018, 0.018)),
    ...sides.map((side) => box("white", -5.95, 5.8 + 0.09 * side, -6.9, 0.018, 0.18, 0.018)),
    cable([
      [-10.66, 0.5, -7.8],
      [-10.6, 0.28, -5.5],
      [-10.62, 0.36, -2.5],
      [-10.66, 0.5, -0.2],
    ]),
    ...[-9.9, -9.35].map((x) => box("wood", x, 5.55, -11.62, 0.06, 2.7, 0.05)),
    ...upTo(7).map((rung) => cylinder("metal", 0.018, 0.55, [-9.625, 4.5 + 0.35 * rung, -11.62], "x")),
    ...[-8.36, -6.4].flatMap(bucket),
  ];
}

function controlBuilding(): Detail[] {
  const rack = (x: number) => [
    ...[-0.4, 0.4].map((side) => cylinder("trim", 0.05, 0.16, [x + side, 6.85, -11.55])),
    box("metal", x, 6.95, -11.55, 1, 0.05, 0.06),
    ...gauge(x, 6.55, -11.42, 0.15),
    cable([
      [x + 0.3, 4.6, -11.45],
      [x + 0.34, 4.3, -11.3],
      [x + 0.7, 4.24, -11.2],
      [x + 1, 4.24, -11.4],
    ]),
  ];
  const pipe = (y: number) => [
    cylinder("metal", 0.1, 22, [-10.42, y, 0], "z"),
    ...[-8, 0, 8].map((z) => cylinder("trim", 0.13, 0.1, [-10.42, y, z], "z")),
    cylinder("metal", 0.03, 0.26, [-10.25, y, 3], "x"),
    hoop("trim", 0.15, 0.02, [-10.12, y, 3], "x"),
    box("trim", -10.12, y, 3, 0.02, 0.3, 0.025),
    box("trim", -10.12, y, 3, 0.02, 0.025, 0.3),
  ];
  const gear = (y: number) => [
    cylinder("metal", 0.37, 0.06, [-10.24, y, -5], "x"),
    cylinder("rubber", 0.11, 0.09, [-10.24, y, -5], "x"),
    ...upTo(12).map((tooth): Detail => {
      const turn = (tooth * Math.PI) / 6;
      const shape = bevelBox(0.064, 0.09, 0.1).translate(0, 0.38, 0).rotateX(turn);
      return ["trim", shape.translate(-10.24, y, -5)];
    }),
  ];
  return [...[-8, -6, -4].flatMap(rack), ...[1.2, 2.6].flatMap(pipe), ...[1.2, 2.55].flatMap(gear)];
}

function fieldLab(): Detail[] {
  const cabinet = (x: number) => [
    box("white", x, 1.25, -11.65, 1.1, 2.5, 0.3),
    ...sides.flatMap((side) => [
      box("rubber", x + 0.26 * side, 1.05, -11.49, 0.48, 1.9, 0.03),
      box("metal", x + 0.06 * side, 1.1, -11.465, 0.02, 0.3, 0.03),
    ]),
    box("trim", x, 2.24, -11.49, 0.5, 0.2, 0.025),
  ];
  const benchShelf = (x: number) => [
    box("metal", x, 6.12, -7.7, 1.5, 0.04, 0.6),
    ...[-7.85, -7.55].map((z) => cylinder("white", 0.025, 1.3, [x, 6.075, z], "x")),
  ];
  const dome = new SphereGeometry(0.43, 24, 8, 0, 2 * Math.PI, 0, quarterTurn).scale(1, 0.42, 1);
  return [
    // The microscope's lamp, and what lies about it
    cylinder("white", 0.03, 0.7, [0.45, 2.35, -8.3]),
    box("metal", 0.66, 2.68, -8.3, 0.46, 0.035, 0.035),
    cylinder("white", 0.1, 0.12, [0.88, 2.63, -8.3]),
    cylinder("led", 0.075, 0.012, [0.88, 2.565, -8.3]),
    box("metal", 0.72, 2.02, -7.75, 0.62, 0.035, 0.42),
    box("rubber", 3.2, 2.01, -7.5, 0.7, 0.02, 0.36),
    cable(
      [
        [0.45, 2.03, -8.25],
        [0.9, 2.012, -8.6],
        [2, 2.012, -8.65],
        [2.9, 2.05, -8.2],
      ],
      0.012,
      "metal",
    ),
    ...[-9.5, -8.2].flatMap(cabinet),
    ...[-7, -4].flatMap(benchShelf),
    ["white", dome.translate(-7, 7.05, -7)],
    cylinder("white", 0.42, 0.01, [-7, 7.05, -7]), // closes the dome from below
    cylinder("metal", 0.012, 0.6, [-7, 7.5, -7]),
    hoop("led", 0.34, 0.02, [-7, 7.05, -7], "y"),
  ];
}

function listeningStation(): Detail[] {
  const radio = (x: number) => [
    box("metal", x, 5.85, -6.8, 0.68, 0.34, 0.28),
    ...[-0.17, 0.17].flatMap((dial) => gauge(x + dial, 5.87, -6.65)),
  ];
  const horn = (x: number) => [
    cylinder("rubber", 0.15, 0.34, [x, 2.55, -11.62], "z"),
    cylinder("metal", 0.16, 0.03, [x, 2.55, -11.44], "z"),
  ];
  const band = (turn: number): Detail => {
    const shape = new TorusGeometry(0.53, 0.147, 10, 5, 0.34).rotateZ(turn - 0.17);
    return ["white", shape.translate(-9.5, 6, -11.64)];
  };
  return [
    ...[-8, -7, -6].flatMap(radio),
    ...[-9.5, -8.6].flatMap(horn),
    cable([
      [-10.62, 0.95, -9],
      [-10.58, 0.4, -6.5],
      [-10.58, 0.5, -3],
      [-10.62, 0.95, -0.3],
    ]),
    ...floorHeights.flatMap((floor) =>
      upTo(9).map((board) => box("wood", -10.77, floor + 0.245 + 0.062 * board, 0, 0.05, 0.055, 23.2)),
    ),
    hoop("trim", 0.53, 0.14, [-9.5, 6, -11.64]),
    ...upTo(4).map((quarter) => band(quarter * quarterTurn + quarterTurn / 2)),
    hoop("white", 0.7, 0.014, [-9.5, 6, -11.6]),
  ];
}

function lodge(): Detail[] {
  const lamp = (x: number) => [
    cylinder("metal", 0.02, 0.5, [x, 5.77, -10.72]),
    box("white", x, 6.02, -10.62, 0.03, 0.03, 0.24),
    cylinder("rubber", 0.06, 0.1, [x, 5.99, -10.5]),
  ];
  const ring = new TorusGeometry(0.23, 0.018, 8, 24).rotateX(-0.5);
  return [
    ...floorHeights.flatMap((floor) => [
      ...westPanels(floor),
      ...upTo(8).map((board) => box("wood", -10.2 + 0.95 * board, floor + 0.5, -11.77, 0.9, 0.56, 0.05)),
    ]),
    ...[-8.3, -7, -5.7].flatMap(lamp),
    cable([
      [-8.9, 5.3, -10.95],
      [-7.9, 4.9, -11.1],
      [-6.2, 4.9, -11.1],
      [-5.1, 5.3, -10.95],
    ]),
    cylinder("metal", 0.09, 0.05, [-6, 5.545, -10.3]),
    cylinder("metal", 0.014, 0.3, [-6, 5.7, -10.3]),
    ["white", ring.translate(-6, 6.02, -10.3)],
    cylinder("rubber", 0.025, 0.26, [-8, 5.845, -10.3], "x"),
    cylinder("metal", 0.01, 0.16, [-7.79, 5.845, -10.3], "x"),
  ];
}

const districtDetails = [hardwareStore, controlBuilding, fieldLab, listeningStation, lodge];

export function addInteriorDetails(district: number, add: AddBatched): void {
  const details = [
    ...floorHeights.flatMap(roomDetails),
    ...exitDoor(),
    ...shelfDetails(district),
    ...streetDetails(),
    ...districtDetails[district](),
  ];
  for (const [material, geometry] of details) add(material, geometry);
}
