// Paint stays dull and keeps clear of red, orange and rings: those belong to the marks of danger.
import type { Texture } from "three";
import { seededRandom } from "../../core/random";
import { rowAt } from "../../core/tables";
import { fillDisc, fillPolygon, frameRect } from "./atlas";
import { type Brush, fillRect, paintTexture } from "./canvas";
import { quarterTurn, sides, stepsBelow, upTo } from "./pieces";
import type { Pair } from "./shapes";
import {
  facingCamera,
  fillOval,
  fillStain,
  paintAround,
  pick,
  type Spot,
  type StreetBrush,
  scatter,
  scrawl,
  stencil,
  strokeLine,
  wearAway,
} from "./street-brush";
import { crossingSpan, isOnRoad } from "./street-material";

const crossingConfig = { pixels: 2048, seed: 2203 } as const;

const chalk = { white: "#dcdccfc0", blue: "#8fbfd8c0", pink: "#d6a3bfc0", yellow: "#d9d08ac0", green: "#9cc795c0" };
const palettes = {
  bricks: ["#6d5950", "#735d52", "#66554e", "#786459", "#625650"],
  leaves: ["#a08a42", "#8f6c38", "#7b5c36", "#8a8a48"],
  slabs: ["#646d70", "#687174", "#60696d", "#6a7273"],
  cobbles: ["#63696d", "#696d6f", "#5e666b", "#6d6f6f", "#5b6368", "#66696a"],
  grass: ["#55683c", "#647744", "#485b38", "#77804a"],
  sand: ["#a8a08850", "#74684d40"],
} as const;

// biome-ignore format: outlines
const outlines: Record<"house" | "door" | "arrow", Pair[]> = {
  house: [[-0.8, -0.5], [-0.8, 0.8], [0.8, 0.8], [0.8, -0.5], [-1, -0.5], [0, -1.5], [1, -0.5], [0.8, -0.5]],
  door: [[-0.2, 0.8], [-0.2, 0.1], [0.2, 0.1], [0.2, 0.8]],
  arrow: [[-0.13, 0.9], [-0.13, 0], [-0.45, 0], [0, -0.8], [0.45, 0], [0.13, 0], [0.13, 0.9]],
};
const hopscotchRows = [[0], [0], [-0.5, 0.5], [0], [-0.5, 0.5], [0]] as const;

// biome-ignore format: x, z and turn
const steelPlates: readonly Spot[] = [[-5.6, 5.2, 0.06], [-2.5, 5.5, -0.04], [6.4, -6.6, 0.1], [3.6, 11.6, 1.5], [-6, -10, 1.62]];
// biome-ignore format: x, z and the two radii
const sandDrifts = [[-8, 5, 6, 3.4], [-1, 10, 7, 3], [8, 6, 5, 3], [7, -6, 6, 2.4], [-6, -7, 5, 2.2], [-14, 3, 4, 4], [3, 15, 6, 3], [14, -2, 4, 3], [0, -13, 5, 2]] as const;
// biome-ignore format: x and z
const weedBeds: readonly Spot[] = [[-10, 8.5], [10, 8], [10.5, -8.5], [-10, -8.5], [-6.5, -1.5], [5.5, -0.8], [-4, 7.8], [1, -7], [7, 12], [-9, 13], [9, -14]];

/** Stones in staggered courses, wherever `isLaid` says so. */
function layStones(
  { brush, draw }: StreetBrush,
  [length, width]: Pair,
  colors: readonly string[],
  isLaid: (x: number, z: number) => boolean,
): void {
  const reach = crossingSpan / 2 - 1;
  for (const [course, z] of stepsBelow(-reach, reach, width).entries()) {
    for (const x of stepsBelow(((course % 2) * length) / 2 - reach, reach, length)) {
      if (!isLaid(x + length / 2, z + width / 2)) continue;
      fillRect(brush, "#484b4b", x, z, length + 0.02, width + 0.02);
      brush.fillStyle = pick(draw, colors);
      brush.beginPath();
      brush.roundRect(x + 0.02, z + 0.02, length - 0.03 - 0.02 * draw(), width - 0.03 - 0.02 * draw(), width / 4);
      brush.fill();
    }
  }
}

function paintHatching(brush: Brush, color: string, [x, z]: Pair, [width, depth]: Pair): void {
  brush.save();
  brush.beginPath();
  brush.rect(x, z, width, depth);
  brush.clip();
  for (const left of stepsBelow(x - depth, x + width, 0.9)) {
    strokeLine(brush, color, 0.3, [left - 1, z - 1], [left + depth + 1, z + depth + 1]);
  }
  brush.restore();
}

function paintArrow(brush: Brush, color: string, spot: Spot): void {
  paintAround(brush, spot, () => fillPolygon(brush, color, outlines.arrow));
}

function paintFootprints(brush: Brush, color: string, from: Spot, steps: number, size: number): void {
  paintAround(brush, from, () => {
    for (const step of upTo(steps)) {
      const x = Math.sin(0.25 * step) + size * sides[step % 2];
      paintAround(brush, [x, 4 * size * step], () => fillOval(brush, color, 0.5 * size, 1.15 * size));
    }
  });
}

function paintHopscotch({ brush }: StreetBrush): void {
  const squares = hopscotchRows.flatMap((row, step) => row.map((column): Pair => [0.8 * column, -0.8 * step]));
  for (const [index, [x, z]] of squares.entries()) {
    frameRect(brush, chalk.white, 0.05, [x - 0.4, z - 0.4], [0.8, 0.8]);
    stencil(brush, String(index + 1), index % 2 === 0 ? chalk.pink : chalk.blue, 0.5, [x, z]);
  }
}

/** A child's drawing: a house, the sun, and a family hand in hand. */
function paintFamily({ brush }: StreetBrush): void {
  strokeLine(brush, chalk.pink, 0.07, ...outlines.house);
  strokeLine(brush, chalk.blue, 0.07, ...outlines.door);
  strokeLine(brush, chalk.green, 0.09, [-1.4, 0.95], [1, 0.9], [3.6, 1]);
  paintAround(brush, [2.9, -1.5], () => {
    fillDisc(brush, chalk.yellow, 0, 0, 0.24);
    for (const ray of upTo(8)) {
      paintAround(brush, [0, 0, 0.785 * ray], () => strokeLine(brush, chalk.yellow, 0.05, [0.34, 0], [0.58, 0]));
    }
  });
  for (const [index, height] of [1.3, 0.8, 1.2].entries()) {
    const x = 1.5 + 0.7 * index;
    fillDisc(brush, chalk.white, x, 0.8 - height, 0.14);
    strokeLine(brush, chalk.white, 0.05, [x - 0.2, 0.8], [x, 0.45], [x, 0.8 - height], [x, 0.45], [x + 0.2, 0.8]);
    strokeLine(brush, chalk.white, 0.05, [x - 0.35, 0.25], [x, 1.05 - height], [x + 0.35, 0.25]);
  }
}

/** A square edged with brick, where children played and neighbours left word. */
function paintRiverside(street: StreetBrush): void {
  const { brush, draw } = street;
  layStones(street, [0.44, 0.24], palettes.bricks, (x, z) => {
    const inset = Math.min(11 - Math.abs(x), 9 - Math.abs(z));
    return inset > 0 && inset < 1.9;
  });
  paintAround(brush, [-5.6, 5.4, 0.2], () => paintHopscotch(street));
  paintAround(brush, [3.6, 5.6, facingCamera], () => paintFamily(street));
  scrawl(street, "MUM WE ARE OK\nGONE TO THE BOATS", chalk.white, 0.5, [-3.6, -4.6, facingCamera + 0.15]);
  scrawl(street, "ANA + TEO\nWAIT FOR US", chalk.blue, 0.5, [5.2, -4.8, facingCamera]);
  scrawl(street, "FED YOUR CAT - NO 12", chalk.yellow, 0.42, [0.5, 9.9, -0.05]);
  wearAway(street, 30_000);
  const paintLeaf = () => fillOval(brush, pick(draw, palettes.leaves), 0.07 + 0.06 * draw(), 0.055);
  scatter(street, 700, [0, 0], [20, 20], paintLeaf);
  for (const sideX of sides) {
    for (const sideZ of sides) scatter(street, 650, [10.2 * sideX, 8.6 * sideZ], [4, 3], paintLeaf);
  }
}

function paintTrack({ brush, draw }: StreetBrush, length: number): void {
  for (const x of stepsBelow(-length / 2, length / 2, 0.7)) {
    fillRect(brush, "#4f4c48", x, -1.45, 0.72, 2.9);
    fillRect(brush, pick(draw, ["#41372f", "#483c32", "#3b342f"]), x + 0.2, -1.2 + 0.08 * draw(), 0.3, 2.35);
  }
  for (const side of sides) {
    fillRect(brush, "#77766f", -length / 2, 1.5 * side - 0.1, length, 0.2);
    fillRect(brush, "#5d3f2cb0", -length / 2, 0.72 * side - 0.17, length, 0.34);
    fillRect(brush, "#1f2122", -length / 2, 0.72 * side, length, 0.13);
    fillRect(brush, "#a9adad", -length / 2, 0.72 * side - 0.05, length, 0.09);
    fillRect(brush, "#555653", (side * length) / 2 - 0.3, -1.6, 0.6, 3.2);
  }
}

function paintSteelPlate(street: StreetBrush): void {
  const { brush, draw } = street;
  fillRect(brush, "#24272a", -1.53, -1.03, 3.1, 2.12);
  fillRect(brush, "#656c70", -1.5, -1, 3, 2);
  for (const [row, z] of stepsBelow(-0.8, 0.9, 0.2).entries()) {
    for (const [column, x] of stepsBelow(-1.3, 1.4, 0.2).entries()) {
      const slant = 0.05 * sides[(row + column) % 2];
      strokeLine(brush, "#858c8e", 0.03, [x - 0.05, z - slant], [x + 0.05, z + slant]);
    }
  }
  scatter(street, 7, [0, 0], [1.6, 1.1], () => fillStain(brush, "#66503c70", 0.2 + 0.5 * draw(), 0.25));
}

/** The works' level crossing: freight tracks, plates over the trenches, rust and coal. */
function paintIronworks(street: StreetBrush): void {
  const { brush, draw } = street;
  const yellow = "#a8934eb0";
  scatter(street, 70, [0, 0], [17, 15], () =>
    fillStain(brush, pick(draw, ["#5c4d3e48", "#1c1d2055"]), 0.8 + 2 * draw(), 0.5 + draw()),
  );
  for (const z of [-4.3, 2.5]) paintHatching(brush, yellow, [-10.5, z], [21, 0.6]);
  stencil(brush, "KEEP TRACK CLEAR", yellow, 0.95, [4.2, 4.4]);
  stencil(brush, "GATE 09", "#b4b4a8a0", 1.3, [-2, -6]);
  scrawl(street, "SHIFT 09\nALL 41 OUT", chalk.white, 0.48, [2.6, 7.4, facingCamera]);
  wearAway(street, 40_000);
  paintAround(brush, [0, -0.6], () => paintTrack(street, crossingSpan - 2));
  for (const plate of steelPlates) paintAround(brush, plate, () => paintSteelPlate(street));
  scatter(street, 1500, [-7.5, 1], [4, 2.5], () => fillRect(brush, "#202224c0", 0, 0, 0.04 + 0.08 * draw(), 0.05));
}

function paintWashGrate(brush: Brush, z: number): void {
  fillRect(brush, "#87949a", -10, z - 0.4, 20, 0.8);
  for (const x of stepsBelow(-9.9, 9.9, 0.18)) fillRect(brush, "#2c393f", x, z - 0.3, 0.09, 0.6);
}

/** A screening yard poured over the road, with a lane for each queue. */
function paintBlackwater(street: StreetBrush): void {
  const { brush, draw } = street;
  const [cyan, white] = ["#5fa0abd0", "#c2cccbb8"];
  fillRect(brush, "#454e53", -10.5, -9, 21, 18);
  for (const x of stepsBelow(-10.5, 10, 3)) {
    for (const z of stepsBelow(-9, 9, 3)) fillRect(brush, pick(draw, palettes.slabs), x + 0.03, z + 0.03, 2.94, 2.94);
  }
  for (const [lane, x] of [-6, 0, 6].entries()) {
    for (const side of sides) fillRect(brush, cyan, x + 1.9 * side - 0.08, 1.2, 0.16, 6.6);
    for (const z of [3.4, 5.6]) fillRect(brush, white, x - 1.1, z, 2.2, 0.1);
    stencil(brush, "ABC"[lane], white, 1.6, [x, 2.3]);
    stencil(brush, "WAIT HERE", white, 0.5, [x, 4]);
    paintArrow(brush, cyan, [x, 6.9]);
  }
  fillRect(brush, "#47767f", -2, -6.6, 4, 4);
  fillRect(brush, white, -0.45, -6, 0.9, 2.8);
  for (const x of [-1.4, 0.45]) fillRect(brush, white, x, -5.05, 0.95, 0.9);
  stencil(brush, "QUARANTINE", white, 1.3, [0, -1.5]);
  for (const z of [-9, 8.3]) paintHatching(brush, cyan, [-10.5, z], [21, 0.7]);
  scrawl(street, "DAY 19\nSTILL NEGATIVE", chalk.yellow, 0.48, [-6.4, -3.4, facingCamera]);
  wearAway(street, 14_000);
  paintWashGrate(brush, 0.2);
  scatter(street, 40, [0, 0], [12, 9], () => fillStain(brush, "#2f454d40", 0.5 + 1.5 * draw(), 0.4 + 0.6 * draw()));
  paintFootprints(brush, "#c2cccb60", [4.6, -0.6, Math.PI + 0.3], 18, 0.13);
}

function paintCompassRose(brush: Brush): void {
  for (const point of [1, 3, 5, 7, 0, 2, 4, 6]) {
    const length = point % 2 === 0 ? 3.9 : 2.4;
    paintAround(brush, [0, 0, (point * quarterTurn) / 2], () => {
      for (const side of sides) {
        fillPolygon(brush, side < 0 ? "#969381" : "#40565c", [
          [0, 0],
          [0.55 * side, -0.6],
          [0, -length],
        ]);
      }
    });
  }
  stencil(brush, "N", "#969381", 1.1, [0, -4.6]);
}

function paintNet({ brush }: StreetBrush): void {
  const knot = (across: number, along: number): Pair => [
    0.2 * across * (0.6 + 0.03 * along) + 0.25 * Math.sin(0.4 * along),
    0.2 * along + 0.2 * Math.sin(0.5 * across),
  ];
  for (const line of upTo(17)) {
    strokeLine(brush, "#35605a", 0.04, ...upTo(17).map((along) => knot(line, along)));
    strokeLine(brush, "#35605a", 0.04, ...upTo(17).map((across) => knot(across, line)));
    if (line % 2 === 0) fillDisc(brush, "#b9ad8a", ...knot(line, 16), 0.09);
  }
}

/** The old fish market's cobbles, around a compass rose. */
function paintPortDover(street: StreetBrush): void {
  const { brush, draw } = street;
  layStones(street, [0.46, 0.32], palettes.cobbles, (x, z) => isOnRoad(x, z) && Math.hypot(x, z) < 18.5 + 2 * draw());
  paintCompassRose(brush);
  scrawl(street, "BOATS AT DAWN\nROOM FOR ALL", chalk.white, 0.55, [3.6, 7.4, facingCamera]);
  paintArrow(brush, chalk.white, [1.2, 11, Math.PI]);
  wearAway(street, 9000);
  scatter(street, 60, [0, 0], [18, 18], () =>
    fillStain(brush, pick(draw, ["#33484a50", "#4d5c3c48", "#a3a39430"]), 0.6 + 1.8 * draw(), 0.5 + 0.7 * draw()),
  );
  paintAround(brush, [-8, 3, -0.4], () => paintNet(street));
  paintAround(brush, [7.5, -7.5, 0.7], () => paintNet(street));
}

function paintDrift(street: StreetBrush, [x, z, radiusX, radiusZ]: (typeof sandDrifts)[number]): void {
  const { brush, draw } = street;
  scatter(street, 26, [x, z], [radiusX, radiusZ], () => fillStain(brush, "#898472c0", 1 + draw(), 0.7 + 0.5 * draw()));
  scatter(street, 1300, [x, z], [1.5 * radiusX, 1.6 * radiusZ], () =>
    fillRect(brush, pick(draw, palettes.sand), 0, 0, 0.06, 0.05),
  );
  for (const ripple of stepsBelow(-0.6 * radiusZ, 0.6 * radiusZ, 0.33)) {
    const start = x - radiusX * (0.2 + 0.5 * draw());
    const crest = stepsBelow(start, start + 0.8 * radiusX, 0.25).map(
      (along): Pair => [along, z + ripple + 0.1 * Math.sin(2.2 * along + 3 * ripple)],
    );
    strokeLine(brush, "#62573f48", 0.06, ...crest);
  }
}

/** The beach and the woods are taking the road back. */
function paintTurkeyPoint(street: StreetBrush): void {
  const { brush, draw } = street;
  stencil(brush, "BEACH", "#b9bba8a0", 1.4, [0, -1.6]);
  paintArrow(brush, "#b9bba8a0", [0, 0.4, Math.PI]);
  wearAway(street, 40_000);
  for (const drift of sandDrifts) paintDrift(street, drift);
  for (const bed of weedBeds) {
    scatter(street, 7, bed, [1.8, 1.3], () => fillStain(brush, "#46553490", 0.5 + 0.5 * draw(), 0.5));
    scatter(street, 650, bed, [2.3, 1.7], () => fillRect(brush, pick(draw, palettes.grass), 0, 0, 0.2, 0.035));
  }
  scatter(street, 3000, [0, 0], [20, 20], () => fillRect(brush, "#7d5f3a90", 0, 0, 0.2, 0.025)); // pine needles
  paintFootprints(brush, "#4f463480", [-8, 2, -0.75], 26, 0.13);
  paintFootprints(brush, "#4f463480", [-7.2, 1.8, -0.75], 38, 0.085);
  scrawl(street, "WE KEPT\nTHE FIRE LIT", "#4a412fd0", 0.58, [6.4, 4.9, facingCamera]);
}

const paintings = [paintRiverside, paintIronworks, paintBlackwater, paintPortDover, paintTurkeyPoint] as const;

/** What lies on a district's crossing, finer than the ground's own painting; clear where the road shows. */
export function crossingTexture(district: number): Texture {
  const { pixels, seed } = crossingConfig;
  return paintTexture(pixels, pixels, (brush) => {
    brush.translate(pixels / 2, pixels / 2);
    brush.scale(pixels / crossingSpan, pixels / crossingSpan);
    rowAt(paintings, district)({ brush, draw: seededRandom(seed + district) });
  });
}
