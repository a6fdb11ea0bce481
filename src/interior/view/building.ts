import {
  BoxGeometry,
  BufferAttribute,
  type BufferGeometry,
  Group,
  type Material,
  MathUtils,
  Mesh,
  MeshBasicMaterial,
  MeshPhysicalMaterial,
  MeshStandardMaterial,
  PlaneGeometry,
  TorusGeometry,
} from "three";
import { RoundedBoxGeometry } from "three/addons/geometries/RoundedBoxGeometry.js";
import { districts } from "../../core/tables";
import { quarterTurn, type Triple } from "../../drawing/measures";
import { mergeIndexed, onBothFaces } from "../../drawing/shapes/merging";
import { bevelBox, place } from "../../drawing/shapes/placing";
import { fillLabel, fillRect, labelTexture } from "../../drawing/surfaces/canvas";
import { scannedMasonryMaterial } from "../../drawing/surfaces/surface-materials";
import { LakeshoreRescueCraft } from "../../effects/set-pieces/rescues/rescue-craft";
import { type PlanBox, shelfSpots, storey } from "../plan";
import { buildingTargets, type InteriorItem, itemKinds } from "../record";
import { interiorSolids, type Solid, type SolidMaterial } from "../solids";
import { addInteriorDetails } from "./dressing";
import { patchInteriorFloor, patchInteriorSurface } from "./surfaces";

/** The details also use the last two. */
export type InteriorMaterial = SolidMaterial | "trim" | "glass";

/** Files a geometry to be drawn with all others of its material. */
export type AddBatched = (material: InteriorMaterial, geometry: BufferGeometry) => void;

/** What the scene keeps of its building. */
interface Stage {
  readonly owned: Group;
  readonly items: Map<number, Group>; // the cases by their id
}

// biome-ignore format: one row a district
export const interiorPalettes = [
  { wall: "#b4b5a6", floor: "#798079", brick: "#9a7965", wood: "#78634a", metal: "#526864", trim: "#e0be73", light: "#cceade" },
  { wall: "#909c9b", floor: "#68757a", brick: "#82645a", wood: "#655d4c", metal: "#596970", trim: "#e4b65c", light: "#ffdfad" },
  { wall: "#b5ccca", floor: "#879d9c", brick: "#879d98", wood: "#6f7d77", metal: "#668588", trim: "#8cced2", light: "#d1edff" },
  { wall: "#a5bbb9", floor: "#758c91", brick: "#947d6b", wood: "#7c7761", metal: "#577a84", trim: "#e4c483", light: "#d3efff" },
  { wall: "#b3ac91", floor: "#858278", brick: "#8c7967", wood: "#7d6348", metal: "#616d64", trim: "#b7cc95", light: "#ffe5b9" },
] as const;

const bakeConfig = {
  open: 0.93,
  darkest: 0.65,
  windows: [-9, -4, 2, 8], // m
  rounding: 0.001, // m; stored vertices of the upper floor lie a trace below it
} as const;

function createMaterials(district: number): Record<InteriorMaterial, Material> {
  const { wall, floor, brick, wood, metal, trim } = interiorPalettes[district];
  return {
    wall: scannedMasonryMaterial(wall, "plaster", 0.45),
    floor: patchInteriorFloor(scannedMasonryMaterial(floor, "concrete", 0.4), district),
    brick: scannedMasonryMaterial(brick, "brick", 0.45),
    metal: patchInteriorSurface(new MeshStandardMaterial({ color: metal, metalness: 0.65, roughness: 0.45 }), "metal"),
    wood: patchInteriorSurface(new MeshStandardMaterial({ color: wood, roughness: 0.9 }), "wood"),
    white: new MeshStandardMaterial({ color: "#bfc9c8", roughness: 0.55 }),
    rubber: new MeshStandardMaterial({ color: "#202b30", roughness: 0.85 }),
    led: new MeshBasicMaterial({ color: buildingTargets[district].color }),
    trim: new MeshStandardMaterial({ color: trim, roughness: 0.7 }),
    glass: new MeshPhysicalMaterial({
      name: "interior-reflective-glass-v1",
      color: "#73898d",
      roughness: 0.16,
      metalness: 0.04,
      clearcoat: 0.75,
      clearcoatRoughness: 0.14,
      envMapIntensity: 0.85,
    }),
  };
}

function solidGeometry({ material, x, y, z, w, h, d }: Solid): BufferGeometry {
  if (material === "metal" || material === "wood" || material === "white") return bevelBox(w, h, d).translate(x, y, z);
  // A slab needs vertices for the baked light to fall on.
  const segments: Triple = material === "floor" && h <= 0.4 ? [Math.ceil(w), 1, Math.ceil(d)] : [1, 1, 1];
  return new BoxGeometry(w, h, d, ...segments).translate(x, y, z);
}

/** Metres from a shelf's footprint. */
function besideShelf(x: number, z: number, shelf: PlanBox): number {
  const across = Math.abs(x - shelf.x) - shelf.w / 2;
  const along = Math.abs(z - shelf.z) - shelf.d / 2;
  return Math.hypot(Math.max(0, across), Math.max(0, along));
}

/** How light it is at a point of a surface, whose normal's height is `up`. */
function lightAt(x: number, y: number, z: number, up: number): number {
  const above = (((y + bakeConfig.rounding) % storey) + storey) % storey;
  const toWall = Math.min(Math.abs(x + 10.8), Math.abs(x - 10.8), Math.abs(z - 11.8));
  let light = bakeConfig.open - 0.13 * Math.exp(-2.4 * toWall) * (1 - MathUtils.smoothstep(above, 0.1, 0.65));
  if (up <= 0.5) return light - 0.08 * (1 - Math.abs(up));
  for (const shelf of shelfSpots) light -= 0.17 * Math.exp(-3.5 * besideShelf(x, z, shelf));
  light += 0.04 * Math.exp(-((x + 4) ** 2 / 22 + (z + 8) ** 2 / 18));
  if (above >= 0.06) return light;
  const pools = bakeConfig.windows.map((window) =>
    Math.exp(-((Math.abs(x) - 7.6) ** 2 / 4.8 + (z - window - 1.2) ** 2 / 2.4)),
  );
  return light + 0.1 * Math.max(...pools);
}

/** Paints the standing light of the rooms into the vertices. */
export function bakeInteriorLight(geometry: BufferGeometry): BufferGeometry {
  const { position, normal } = geometry.attributes;
  const colors = new Float32Array(position.count * 3);
  for (let vertex = 0; vertex < position.count; vertex++) {
    const light = lightAt(position.getX(vertex), position.getY(vertex), position.getZ(vertex), normal.getY(vertex));
    colors.fill(Math.min(1, Math.max(bakeConfig.darkest, light)), 3 * vertex, 3 * vertex + 3);
  }
  geometry.setAttribute("color", new BufferAttribute(colors, 3));
  geometry.userData.interiorLightBake = 1;
  return geometry;
}

/** A framed board, to be read from both sides: the back of a single plane would mirror the text. */
export function sign(text: string, width: number, height: number, color = "#d4e5d9"): Mesh {
  const map = labelTexture(1024, 256, (brush) => {
    fillRect(brush, "#1b2929", 0, 0, 1024, 256);
    brush.strokeStyle = color;
    brush.lineWidth = 8;
    brush.strokeRect(12, 12, 1000, 232);
    fillLabel(brush, text, "bold 72px Arial", color, 512, 130, 950);
  });
  return new Mesh(onBothFaces(new PlaneGeometry(width, height)), new MeshBasicMaterial({ map }));
}

const caseLabels: Record<InteriorItem["kind"], string> = {
  tool: "TOOLS",
  health: "MED",
  shield: "SHIELD",
  sniper: "SCOPE",
  ammo: "AMMO",
};

function caseGeometry(): BufferGeometry {
  const latch = (x: number) => new RoundedBoxGeometry(0.065, 0.09, 0.025, 2, 0.006).translate(x, 0.07, 0.256);
  const body = mergeIndexed([
    new RoundedBoxGeometry(0.7, 0.32, 0.5, 2, 0.035),
    new RoundedBoxGeometry(0.61, 0.025, 0.41, 2, 0.006).translate(0, 0.17, 0),
    latch(-0.23),
    latch(0.23),
  ]);
  if (!body) throw new Error("A case's boxes do not merge");
  return bakeInteriorLight(body.translate(0, 0.25, 0));
}

function itemCase(kind: InteriorItem["kind"], body: BufferGeometry, metal: Material): Group {
  const label = sign(caseLabels[kind], 0.8, 0.2);
  label.position.set(0, 0.55, 0.27);
  return new Group().add(new Mesh(body, metal), label);
}

/** One mesh for each material. */
function drawBatches(owned: Group, batches: ReadonlyMap<Material, BufferGeometry[]>, district: number): void {
  let staticTriangles = 0;
  for (const [material, pieces] of batches) {
    const merged = mergeIndexed(pieces);
    if (!merged) throw new Error(`The pieces of material "${material.name}" cannot be merged`);
    for (const piece of pieces) piece.dispose();
    if (!(material instanceof MeshBasicMaterial)) {
      bakeInteriorLight(merged);
      material.vertexColors = true;
    }
    const mesh = new Mesh(merged, material);
    mesh.name = `interior-static-${material.name || material.type}`;
    mesh.receiveShadow = true;
    owned.add(mesh);
    staticTriangles += (merged.index ?? merged.attributes.position).count / 3;
  }
  owned.userData.interiorArt = { version: 3, district, batches: batches.size, staticTriangles, dynamicLights: 2 };
}

/** The dog's bed and name in the lodge, and the boat off the harbour. */
function addLandmark(owned: Group, district: number, wood: Material): void {
  if (district === districts.turkeyPoint) {
    place(owned, sign("WOBBIN / MK.01", 1.6, 0.4), [-7, 5.7, -11.7]);
    const ring = new Mesh(bakeInteriorLight(new TorusGeometry(0.18, 0.04, 8, 20).rotateX(quarterTurn)), wood);
    place(owned, ring, [-7, 5.65, -7]);
  }
  if (district !== districts.portDover) return;
  place(owned, new LakeshoreRescueCraft(true).craft, [0, 0.1, -43], Math.PI);
  const water = new Mesh(
    new PlaneGeometry(44, 12).rotateX(-quarterTurn),
    new MeshStandardMaterial({ color: "#345b68", roughness: 0.2, metalness: 0.5 }),
  );
  place(owned, water, [0, -0.05, -45]);
}

/** Builds the district's building, once for each scene. */
export function build(this: Stage, district: number, name: string): void {
  const { owned, items } = this;
  const materials = createMaterials(district);
  const batches = new Map<Material, BufferGeometry[]>();
  const addBatchedGeometry: AddBatched = (material, geometry) => {
    const batch = batches.get(materials[material]);
    if (batch) batch.push(geometry);
    else batches.set(materials[material], [geometry]);
  };
  for (const solid of interiorSolids(district)) addBatchedGeometry(solid.material, solidGeometry(solid));
  addInteriorDetails(district, addBatchedGeometry);
  drawBatches(owned, batches, district);
  addLandmark(owned, district, materials.wood);

  place(owned, sign(name.toUpperCase(), 5, 0.9), [-4, 2.6, -11.58]); // before the pilasters
  place(owned, sign("UPSTAIRS", 2.2, 0.55), [5.9, 2.3, 8.1]); // its text clear of the stairs' wall from behind
  place(owned, sign("ROOF ACCESS", 2.2, 0.55), [0, 6.7, -11.6]);
  place(owned, sign("EXIT", 2.2, 0.55), [-6, 2.4, 11.7], Math.PI);

  const body = caseGeometry();
  itemKinds.forEach((kind, index) => {
    const group = itemCase(kind, body, materials.metal);
    items.set(index + 1, group);
    owned.add(group);
  });
}
