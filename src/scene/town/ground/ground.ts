import { type BufferGeometry, type Material, Mesh, MeshStandardMaterial, Shape, ShapeGeometry, Vector2 } from "three";
import { seededRandom } from "../../../core/random";
import { hasLake, type Obstacle, townEdge } from "../../../core/street/district-layout";
import { rowAt } from "../../../core/tables";
import { quarterTurn, sides, stepsBelow, upTo } from "../../../drawing/measures";
import { type Brush, fillLabel, fillRect, paintTexture } from "../../../drawing/surfaces/canvas";
import { wornAsphaltScans } from "../../../drawing/surfaces/textures";
import { type DistrictTheme, districtTheme } from "../theme";
import { fillOval, fillStain, paintAround, type Spot } from "./street-brush";
import { isOnRoad, pavingSlab, roadReach, weatheredStreetMaterial } from "./street-material";

const groundConfig = {
  metres: 110,
  pixels: 2048,
  seed: 913,
  seedStep: 79,
  discardedDraws: 576,
} as const;

/** How raggedly the paving breaks off at the town's edge: metres outwards, and corners on each side. */
const brokenEdge = { depth: 0.7, pieces: 110 } as const;

/** So much earth lies on the paving that its end shows from farther away than the camera sees. Metres; counts for each side. */
const strewnEarth = { reach: 9, stains: 330, clods: 5000 } as const;

const roadWords = ["SLOW", "LOADING", "CHECKPOINT", "HARBOR", "EVAC"] as const;
// biome-ignore format: x and z
const manholes = [[3, 3], [-4, -18], [5, 34], [-25, 2], [31, -3]] as const;
const drainRows = [-40, -27, -14, 12, 25, 38] as const;

interface Painting {
  brush: Brush;
  district: number;
  theme: DistrictTheme;
  draw: () => number;
}

const { metres, pixels } = groundConfig;
const { x: roadX, z: roadZ } = roadReach;
const perMetre = pixels / metres;

/** The pixel of a world coordinate. */
function px(coordinate: number): number {
  return (coordinate + metres / 2) * perMetre;
}

/** Paints around a world point, turned. */
function paintAt(brush: Brush, x: number, z: number, turn: number, paint: () => void): void {
  paintAround(brush, [px(x), px(z), turn], paint);
}

function takePen(brush: Brush, color: string, width: number): void {
  brush.strokeStyle = color;
  brush.lineWidth = width;
}

function paintPavingAndRoads({ brush, theme }: Painting): void {
  const slab = pavingSlab * perMetre;
  fillRect(brush, theme.paving, 0, 0, pixels, pixels);
  for (const line of stepsBelow(px(0) % slab, pixels, slab)) {
    fillRect(brush, "#25384235", line - 1, 0, 2, pixels);
    fillRect(brush, "#25384235", 0, line - 1, pixels, 2);
  }
  fillRect(brush, theme.ground, px(-roadX), 0, 2 * roadX * perMetre, pixels);
  fillRect(brush, theme.ground, 0, px(-roadZ), pixels, 2 * roadZ * perMetre);
}

function paintSpecks({ brush, draw }: Painting): void {
  for (let speck = 0; speck < 85_000; speck++) {
    const color = draw() > 0.7 ? "#e7e2d015" : "#06101818";
    fillRect(brush, color, draw() * pixels, draw() * pixels, draw() * 2 + 1, draw() * 2 + 1);
  }
}

function paintCracks({ brush, draw }: Painting): void {
  takePen(brush, "#1b252ac0", 2);
  for (let crack = 0; crack < 180; crack++) {
    const x = draw() * pixels;
    const y = draw() * pixels;
    brush.beginPath();
    brush.moveTo(x, y);
    for (const bend of [1, 2, 3, 4]) brush.lineTo(x + draw() * 25 + 5 * bend, y + 12 * bend);
    brush.stroke();
  }
}

function paintRoadMarkings({ brush }: Painting): void {
  for (const along of stepsBelow(-50, 50, 5).filter((start) => Math.abs(start) > 15)) {
    fillRect(brush, "#d9c079", px(along), px(-0.35), 2.8 * perMetre, 3);
    fillRect(brush, "#d9c079", px(0.35), px(along), 3, 2.8 * perMetre);
  }
  for (const across of stepsBelow(-8, 9, 2)) {
    for (const z of [11, -14]) fillRect(brush, "#b7b9ac", px(across), px(z), 17, 57);
    for (const x of [13, -16]) fillRect(brush, "#b7b9ac", px(x), px(0.75 * across), 57, 15);
  }
  takePen(brush, "#c3cec45a", 2);
  for (const x of [-10, 6]) {
    for (const along of stepsBelow(18, 44, 5)) {
      for (const side of sides) brush.strokeRect(px(x), px(side * along), 70, 85);
    }
  }
}

function paintOilPatches({ brush, draw }: Painting): void {
  for (let patch = 0; patch < 20; patch++) {
    paintAt(brush, (draw() - 0.5) * 18, (draw() - 0.5) * 90, draw() * 2, () =>
      fillStain(brush, "#13222b50", 12 + draw() * 25, 6 + draw() * 8),
    );
  }
}

function paintRoadWord({ brush, district }: Painting): void {
  paintAt(brush, 0, 22, Math.PI, () =>
    fillLabel(brush, rowAt(roadWords, district), "bold 46px Arial", "#ced0b9", 0, 0),
  );
}

function paintManholes({ brush }: Painting): void {
  takePen(brush, "#748286", 2);
  for (const [x, z] of manholes) {
    paintAt(brush, x, z, 0, () => {
      fillOval(brush, "#232f34", 14, 14);
      brush.stroke();
      for (const slot of [-8, -4, 0, 4, 8]) fillRect(brush, "#111d22", -9, slot - 1, 18, 2);
    });
  }
}

function paintTyreTracks({ brush }: Painting): void {
  takePen(brush, "#101a2070", 3);
  for (const z of [-5, -3.5]) {
    brush.beginPath();
    brush.moveTo(px(-40), px(z));
    brush.bezierCurveTo(px(-5), px(z), px(7), px(z + 3), px(7), px(36));
    brush.stroke();
  }
}

function paintDrains({ brush }: Painting): void {
  for (const side of sides) {
    const left = px(10.4 * side);
    for (const z of drainRows) {
      fillRect(brush, "#14252b", left, px(z), 10, 22);
      for (const slat of stepsBelow(2, 22, 4)) fillRect(brush, "#72868a", left + 1, px(z) + slat, 8, 1);
    }
  }
}

function paintRoadFlecks({ brush, theme, draw }: Painting): void {
  const color = `${theme.ground}70`;
  for (let fleck = 0; fleck < 18_000; fleck++) {
    const x = (draw() - 0.5) * metres;
    const z = (draw() - 0.5) * metres;
    if (isOnRoad(x, z)) fillRect(brush, color, px(x), px(z), 1 + draw() * 5, 1 + draw() * 4);
  }
}

function paintCurbGrime({ brush, draw }: Painting): void {
  const marks = stepsBelow(-48, 48, 0.6).filter((z) => Math.abs(z) >= 11);
  for (const side of sides) {
    for (const z of marks) fillRect(brush, "#15232045", px(10.7 * side), px(z), 3 + draw() * 10, 5 + draw() * 12);
  }
}

function paintBlotches({ brush, draw }: Painting): void {
  for (const blotch of upTo(420)) {
    const color = blotch % 3 === 0 ? "#a19b8540" : "#363b3540";
    paintAt(brush, (draw() - 0.5) * 105, (draw() - 0.5) * 105, draw() * 6, () =>
      fillStain(brush, color, 3 + draw() * 29, 2 + draw() * 9, draw() * 2),
    );
  }
}

function paintCrossingWear({ brush, theme, draw }: Painting): void {
  const asphalt = `${theme.ground}a0`;
  const dust = `${theme.ground}20`;
  for (let fleck = 0; fleck < 12_000; fleck++) {
    const x = (draw() - 0.5) * 40;
    const z = (draw() - 0.5) * 40;
    fillRect(brush, isOnRoad(x, z) ? asphalt : dust, px(x), px(z), 1 + draw() * 7, 1 + draw() * 2);
  }
}

const groundLayers = [
  paintPavingAndRoads,
  paintSpecks,
  paintCracks,
  paintRoadMarkings,
  paintOilPatches,
  paintRoadWord,
  paintManholes,
  paintTyreTracks,
  paintDrains,
  paintRoadFlecks,
  paintCurbGrime,
  paintBlotches,
  paintCrossingWear,
] as const;

/** Leaves `draw` in the state from which the district's layout takes the buildings' sizes. */
export function paintGround(brush: Brush, district: number, draw: () => number): void {
  const painting = { brush, district, theme: districtTheme(district), draw };
  for (const paintLayer of groundLayers) paintLayer(painting);
  for (let skipped = 0; skipped < groundConfig.discardedDraws; skipped++) draw();
}

export function groundGenerator(district: number): () => number {
  return seededRandom(groundConfig.seed + groundConfig.seedStep * district);
}

function paintContactShadows(brush: Brush, obstacles: readonly Obstacle[]): void {
  const shade = "#07151955";
  brush.shadowColor = "#071519b0";
  brush.shadowBlur = 22;
  for (const { x, z, w, d } of obstacles) {
    if (w < 5) paintAt(brush, x, z, 0, () => fillOval(brush, shade, (w / metres) * 780, (d / metres) * 800));
    else fillRect(brush, shade, px(x - w / 2), px(z - d / 2), w * perMetre, d * perMetre);
  }
}

function paintStrewnEarth(brush: Brush, district: number): void {
  const { reach, stains, clods } = strewnEarth;
  const draw = seededRandom(2);
  for (const side of upTo(4)) {
    if (side === 0 && hasLake(district)) continue;
    // Most of it lies near the edge.
    const spot = (): Spot => [px(townEdge * (2 * draw() - 1)), px(townEdge + 0.5 - reach * draw() ** 3)];
    paintAt(brush, 0, 0, side * quarterTurn, () => {
      brush.translate(-px(0), -px(0));
      for (let stain = 0; stain < stains; stain++) {
        paintAround(brush, spot(), () => fillStain(brush, "#6f6c5fc0", 10 + 34 * draw(), 6 + 14 * draw(), draw()));
      }
      for (let clod = 0; clod < clods; clod++) {
        const [x, z] = spot();
        fillRect(brush, clod % 3 === 0 ? "#7b776bb0" : "#504c43b0", x, z, 1 + 3 * draw(), 1 + 2 * draw());
      }
    });
  }
}

/** Its texture's coordinates are shares of the painted ground's width. */
function brokenPaving(): BufferGeometry {
  const { depth, pieces } = brokenEdge;
  const draw = seededRandom(1);
  const outline = upTo(4).flatMap((side) =>
    upTo(pieces).map((piece) => {
      const corner = new Vector2(townEdge * ((2 * piece) / pieces - 1), townEdge + depth * draw());
      corner.rotateAround(new Vector2(), -side * quarterTurn);
      return corner.divideScalar(metres).addScalar(0.5);
    }),
  );
  return new ShapeGeometry(new Shape(outline)).translate(-0.5, -0.5, 0).scale(metres, metres, 1);
}

export function layGround(plane: BufferGeometry, material: Material): Mesh {
  const ground = new Mesh(plane, material);
  ground.rotation.x = -quarterTurn;
  ground.receiveShadow = true;
  ground.renderOrder = 1; // after all that stands on it: no pixel is lit that something then hides
  ground.userData.staysWhole = true;
  return ground;
}

/** Roads and pavements, with soft shadows under the given obstacles. */
export function buildGround(district: number, obstacles: readonly Obstacle[]): Mesh {
  const { map: aggregate, normalMap, roughnessMap } = wornAsphaltScans();
  const map = paintTexture(pixels, pixels, (brush) => {
    paintGround(brush, district, groundGenerator(district));
    paintContactShadows(brush, obstacles);
    paintStrewnEarth(brush, district);
  });
  const material = new MeshStandardMaterial({
    map,
    normalMap,
    roughnessMap,
    normalScale: new Vector2(0.65, 0.65),
    roughness: 0.96,
    metalness: 0.025,
  });
  weatheredStreetMaterial(material, aggregate);
  const ground = layGround(brokenPaving(), material);
  ground.name = "street-ground";
  return ground;
}
