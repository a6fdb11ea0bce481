// The garage's walls, furniture and tools. Lengths are metres; the floor's top is at y = 0.
import { type Mesh, MeshStandardMaterial, type Object3D, RepeatWrapping, type Texture, Vector2 } from "three";
import { sides, type Triple, upTo } from "../../drawing/measures";
import { roundedBoxGeometry } from "../../drawing/shapes/pieces";
import { addGeometry } from "../../drawing/shapes/placing";
import { loadTexture } from "../../drawing/surfaces/textures";
import { patchInteriorSurface } from "../../interior/view/surfaces";

const finishes = {
  wall: { color: 0x747976, roughness: 0.96 },
  concrete: { color: 0x89918d, roughness: 0.83 },
  paint: { color: 0x38544d, roughness: 0.8 },
  metal: { color: 0x283134, roughness: 0.5, metalness: 0.65 },
  wood: { color: 0x847764, roughness: 0.85 },
  brass: { color: 0xcbab59, roughness: 0.4, metalness: 0.65 },
  light: { color: 0xf4edd9, emissive: 0xf4db98, emissiveIntensity: 1.2 },
} as const;
type Finish = keyof typeof finishes;

type Box = readonly [name: string, finish: Finish, at: Triple, size: Triple, turn?: Triple];

const edgeRadius = 0.04; // m
const floorRepeat = 9;

/** A wide window sees the side walls, and a phone held upright sees 8.4 m up. */
const walls: readonly Box[] = [
  ["concrete-floor", "concrete", [0, -0.12, 7], [50, 0.24, 40]],
  ["back-wall", "wall", [0, 4.5, -3.4], [50, 9, 0.24]],
  ["wall-dado", "paint", [0, 0.6, -3.24], [50, 1.2, 0.04]],
  ...sides.flatMap((side): Box[] => [
    ["side-wall", "wall", [25 * side, 4.5, 11.8], [0.24, 9, 30.4]],
    ["wall-dado", "paint", [24.84 * side, 0.6, 11.8], [0.04, 1.2, 30.4]],
  ]),
  ...sides.map((side): Box => ["wall-column", "metal", [6 * side, 2, -3.13], [0.17, 4, 0.17]]),
  ["ceiling-pipe", "metal", [0, 3.5, -3.03], [30, 0.11, 0.11]],
  ...upTo(7).map((i): Box => ["floor-joint", "metal", [-6 + 2 * i, 0.004, 0], [0.014, 0.007, 9]]),
];

const workbench: readonly Box[] = [
  ...[-4.2, -3.45, -2.7].flatMap((x): Box[] => [
    ["tool-drawer", "paint", [x, 0.48, -2.1], [0.71, 0.92, 0.72]],
    ...upTo(4).map((n): Box => ["drawer-pull", "metal", [x, 0.18 + 0.2 * n, -1.72], [0.32, 0.023, 0.036]]),
  ]),
  ["workbench-top", "wood", [-3.45, 1, -2.1], [2.45, 0.12, 0.9]],
  ["workbench-toolboard", "metal", [-3.45, 1.95, -3.05], [2.6, 1.25, 0.06]],
  ...upTo(9).flatMap((i): Box[] => {
    const [x, lift] = [-4.45 + 0.24 * i, 0.15 * (i % 2)];
    return [
      ["hanging-tool", "brass", [x, 1.86 + lift, -2.99], [0.045, 0.28 + 0.08 * (i % 3), 0.035]],
      ["tool-grip", "paint", [x, 1.72 + lift, -2.97], [0.07, 0.1, 0.05]],
    ];
  }),
  ["bench-light", "light", [-3.45, 2.7, -2.9], [2.6, 0.055, 0.13]],
  ...upTo(4).map((i): Box => {
    return ["bench-components", i % 2 ? "brass" : "metal", [-4.3 + 0.37 * i, 1.12, -1.94], [0.18, 0.12, 0.24]];
  }),
];

const seating: readonly Box[] = [
  ["coffee-table", "wood", [2.8, 0.65, 0], [1.8, 0.1, 0.9]],
  ...[2.1, 3.5].flatMap((x) =>
    sides.map((side): Box => ["table-leg", "metal", [x, 0.31, 0.3 * side], [0.06, 0.62, 0.06]]),
  ),
  ...[1.6, 4].flatMap((x): Box[] => [
    ["bench-seat", "paint", [x, 0.48, -0.35], [0.6, 0.1, 1.6]],
    ...[-0.95, 0.25].map((z): Box => ["seat-leg", "metal", [x, 0.23, z], [0.08, 0.46, 0.08]]),
  ]),
  ...upTo(3).flatMap((i): Box[] => [
    ["supply-crate", "paint", [4.8, 0.3 + 0.57 * i, -2.5], [0.9, 0.52, 0.72]],
    ["crate-latch", "brass", [4.8, 0.31 + 0.57 * i, -2.12], [0.09, 0.12, 0.035]],
  ]),
];

const pinnedThings: readonly Box[] = [
  ["photo-pin", "brass", [2.22, 2.34, -3], [0.025, 0.025, 0.025], [0, 0, 0.2]],
  ["map-frame", "wood", [0.2, 2, -3.1], [3.65, 2.32, 0.1]],
];

/** The street's own scans keep another repeat, so the floor has copies. */
function floorScan(kind: string, role: "color" | "normal" | "roughness", own: (texture: Texture) => void): Texture {
  const scan = loadTexture(`./textures/scans/concrete_layers_02_${kind}_1k.jpg`, role);
  scan.wrapS = scan.wrapT = RepeatWrapping;
  scan.repeat.setScalar(floorRepeat);
  own(scan);
  return scan;
}

function finishMaterials(own: (texture: Texture) => void): Record<Finish, MeshStandardMaterial> {
  return {
    wall: new MeshStandardMaterial(finishes.wall),
    concrete: new MeshStandardMaterial({
      ...finishes.concrete,
      map: floorScan("diff", "color", own),
      normalMap: floorScan("nor_gl", "normal", own),
      roughnessMap: floorScan("rough", "roughness", own),
      normalScale: new Vector2(0.35, 0.35),
    }),
    paint: new MeshStandardMaterial(finishes.paint),
    metal: patchInteriorSurface(new MeshStandardMaterial(finishes.metal), "metal"),
    wood: patchInteriorSurface(new MeshStandardMaterial(finishes.wood), "wood"),
    brass: new MeshStandardMaterial(finishes.brass),
    light: new MeshStandardMaterial(finishes.light),
  };
}

/** Furnishes the room; `own` gets every texture that somebody must free. */
export function buildWorkshop(room: Object3D, own: (texture: Texture) => void): void {
  const materials = finishMaterials(own);
  for (const [name, finish, at, size, turn] of [...walls, ...workbench, ...seating, ...pinnedThings]) {
    const shape = roundedBoxGeometry(size, Math.min(edgeRadius, Math.min(...size) / 4), 1);
    const mesh: Mesh = addGeometry(room, shape, materials[finish], at, turn);
    mesh.name = name;
  }
}
