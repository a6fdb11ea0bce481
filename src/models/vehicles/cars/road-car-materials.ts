/*
 * Makes the set of materials for one road car from its row of colours. Paint, calipers and weapon
 * glow differ by kind, while glass, alloy, lamps and dark parts look alike on all four. The carbon
 * map is painted on a canvas in each call, so a canvas must be available by then.
 */
import { MeshPhysicalMaterial, MeshStandardMaterial, RepeatWrapping, type Texture } from "three";
import { fillRect, paintTexture } from "../../../drawing/surfaces/canvas";

const ponyAccents = { caliper: 0xc24731, energy: 0xffc27b, glow: 0xff811f } as const;

// biome-ignore format: one car a row
const liveries = {
  mustang: { name: "gloss-black-paint", color: 0x11151b, metalness: 0.65, ...ponyAccents },
  darkhorse: { name: "white-dark-horse-paint", color: 0xf3f5f3, metalness: 0.35, ...ponyAccents },
  bullitt: { name: "highland-green-paint", color: 0x164c34, metalness: 0.65, ...ponyAccents },
  r8: { name: "pearl-white-paint", color: 0xf3f5f3, metalness: 0.35, caliper: 0xbf3a33, energy: 0x89e6ff, glow: 0x44cbff },
} as const;

const weaveConfig = { size: 128, cell: 8, threads: [1, 3, 5, 7], thread: 0.6, repeat: 3 } as const; // px
const weaveColors = { weft: "#263037", weftThread: "#435057", warp: "#10171d", warpThread: "#29363e" } as const;

/**
 * Taken from the table's keys, so a new row extends the type as well.
 */
export type RoadCarKind = keyof typeof liveries;
export type RoadCarMaterials = ReturnType<typeof roadCarMaterials>;

/**
 * Paints a checkerboard of 16 by 16 cells. An even number matters: the last cell and the first of
 * the next copy then differ, and the pattern repeats without a seam.
 */
function carbonWeaveTexture(): Texture {
  const { size, cell, threads, thread, repeat } = weaveConfig;
  const texture = paintTexture(size, size, (brush) => {
    for (let y = 0; y < size; y += cell) {
      for (let x = 0; x < size; x += cell) {
        // Cell (8, 0) gives 1 and is warp, cell (8, 8) gives 2 and is weft.
        const weft = ((x + y) / cell) % 2 === 0;
        fillRect(brush, weft ? weaveColors.weft : weaveColors.warp, x, y, cell, cell);
        for (const offset of threads) {
          // Weft threads run across and warp threads run down; offset 1 fills 0.7 to 1.3 px from
          // the cell's edge.
          if (weft) fillRect(brush, weaveColors.weftThread, x, y + offset - thread / 2, cell, thread);
          else fillRect(brush, weaveColors.warpThread, x + offset - thread / 2, y, thread, cell);
        }
      }
    }
  });
  // Needed for the repeat below: with the default clamping, the edge pixels would be stretched
  // over the rest.
  texture.wrapS = texture.wrapT = RepeatWrapping;
  texture.repeat.setScalar(repeat);
  return texture;
}

/** One car's own materials; the finish and the wear look go by their names. */
export function roadCarMaterials(kind: RoadCarKind) {
  // Only the paint takes its name from the row; the other names are the same for every kind, so a
  // rule by name covers all road cars.
  const { name, color, metalness, caliper, energy, glow } = liveries[kind];
  // biome-ignore format: one material a row
  return {
    paint: new MeshPhysicalMaterial({ name, color, metalness, roughness: 0.24, clearcoat: 1, clearcoatRoughness: 0.14, envMapIntensity: 1.8 }),
    carbon: new MeshPhysicalMaterial({ name: "woven-carbon-fiber", map: carbonWeaveTexture(), roughness: 0.42, metalness: 0.45, clearcoat: 0.7 }),
    glass: new MeshPhysicalMaterial({ name: "smoked-glass", color: 0x26332f, roughness: 0.12, metalness: 0.06, clearcoat: 1, envMapIntensity: 1.1 }),
    dark: new MeshStandardMaterial({ name: "tires-and-grilles", color: 0x111419, roughness: 0.92 }),
    alloy: new MeshStandardMaterial({ name: "brushed-alloy", color: 0x9aa7ae, roughness: 0.28, metalness: 0.9 }),
    caliper: new MeshStandardMaterial({ name: "brake-calipers", color: caliper, roughness: 0.5, metalness: 0.4 }),
    headlight: new MeshStandardMaterial({ name: "headlights", color: 0xcaf2ff, emissive: 0xb5e7ff, emissiveIntensity: 1.15 }),
    taillight: new MeshStandardMaterial({ name: "taillights", color: 0xf8453e, emissive: 0xff2420, emissiveIntensity: 0.9 }),
    energy: new MeshStandardMaterial({ name: "weapon-energy", color: energy, emissive: glow, emissiveIntensity: 1.5 }),
  };
}
