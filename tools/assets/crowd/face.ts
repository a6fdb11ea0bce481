// A dead man's head: sunken eyes, a hanging jaw with teeth, ears and matted hair.
import { SphereGeometry } from "three";
import type { Clay } from "./clay";
import type { Paint } from "./field";

export interface Palette {
  skin: Paint;
  hair: Paint;
  hollow: Paint;
  mouth: Paint;
  teeth: Paint;
  eyes: Paint;
}

/** Shades of a skin whose colour is the material's own. */
export const shadePalette: Palette = {
  skin: [1, 1, 1],
  hair: [0.1, 0.09, 0.08],
  hollow: [0.28, 0.2, 0.2],
  mouth: [0.12, 0.05, 0.05],
  teeth: [1.05, 0.95, 0.7],
  eyes: [1.5, 1.45, 1.1],
};

/** Colours that stand for themselves. The game takes a red near 0.32 for flesh, so all else keeps away from it. */
export const fleshPalette: Palette = {
  skin: [0.33, 0.345, 0.3],
  hair: [0.03, 0.027, 0.025],
  hollow: [0.11, 0.07, 0.07],
  mouth: [0.06, 0.015, 0.015],
  teeth: [0.62, 0.55, 0.38],
  eyes: [0.9, 0.86, 0.6],
};

export interface Features {
  gape: number; // m by which the chin hangs
  jaw?: number; // share of a plain jaw's width
  brow?: number;
  ears?: boolean;
  neck?: number; // m
}

/** Written for a head whose crown is at 2.055 m and whose chin would close at 1.785 m. */
export function shapeFace(
  clay: Clay,
  palette: Palette,
  { gape, jaw = 1, brow = 1, ears = true, neck = 0.058 }: Features,
): void {
  const soft = { blend: 0.02 };
  const fine = { blend: 0.012 };
  const chin = 1.785 - gape;
  const lips = 1.832 - gape * 0.55;
  clay.paint = palette.skin;
  clay.limb("neck", [0, 1.6, -0.035], [0, 1.8, -0.012], neck, neck * 0.92);
  clay.ball("head", [0, 1.955, -0.022], [0.083, 0.1, 0.102], undefined, soft);
  clay.ball("head", [0, 1.862, 0.028], [0.06, 0.08, 0.06], undefined, { blend: 0.035 });
  clay.both(() => {
    clay.limb(
      "head",
      [0.054 * jaw, 1.845, 0.008],
      [0.016 * jaw, chin, 0.074],
      0.02 * jaw,
      0.021 * jaw,
      1,
      undefined,
      soft,
    );
    clay.limb("head", [0.012, 1.942, 0.08], [0.058, 1.936, 0.054], 0.014 * brow, 0.012 * brow, 1, undefined, fine);
    clay.ball("head", [0.051, 1.884, 0.052], [0.021, 0.015, 0.02], [0, 0, -0.3], fine);
    clay.hollow("head", [0.034, 1.911, 0.088], [0.022, 0.018, 0.022]);
    clay.hollow("head", [0.058, 1.848, 0.062], [0.014, 0.026, 0.02], 0.02);
    if (ears) clay.ball("head", [0.087, 1.895, -0.008], [0.009, 0.031, 0.019], [0, 0.35, -0.12], { blend: 0.008 });
    clay.limb("neck", [0.055, 1.83, -0.025], [0.018, 1.64, 0.018], 0.014, 0.013, 1, undefined, fine);
    clay.stain([0.034, 1.911, 0.075], [0.036, 0.03, 0.045], palette.hollow, 0.95);
    clay.piece("head", new SphereGeometry(0.0145, 6, 5).translate(0.034, 1.909, 0.0635), palette.eyes);
  });
  clay.limb("head", [0, 1.925, 0.078], [0, 1.882, 0.1], 0.009, 0.014, 1, undefined, fine);
  const height = 0.01 + gape * 0.6;
  clay.hollow("head", [0.002, lips, 0.09], [0.03 * jaw, height, 0.034], 0.008);
  clay.stain([0.002, lips, 0.078], [0.04 * jaw, height + 0.01, 0.05], palette.mouth);
  clay.care([0, 1.87, 0.05], 0.13, 2.6);
  for (const [y, gap] of [
    [lips + height - 0.006, 1],
    [lips - height + 0.006, 9],
  ] as const)
    for (let tooth = -2; tooth <= 2; tooth++) {
      if (tooth === gap) continue;
      const shape = new SphereGeometry(1, 4, 2).scale(0.0058 * jaw, 0.011, 0.005);
      clay.piece(
        "head",
        shape.translate(tooth * 0.0095 * jaw + 0.002, y, 0.088 - tooth * tooth * 0.0028),
        palette.teeth,
      );
    }
}

/** Each lock: where it starts, and how far it hangs. */
const locks = [
  [0.07, 1.96, -0.07, 0.13],
  [-0.075, 1.96, -0.06, 0.15],
  [0.03, 1.95, -0.12, 0.16],
  [-0.03, 1.94, -0.12, 0.14],
  [-0.08, 1.98, -0.005, 0.1],
  [0.078, 1.985, 0.01, 0.06],
  [0.025, 2.025, 0.05, 0.055],
  [-0.045, 2.01, 0.05, 0.075],
] as const;

export function shapeHair(clay: Clay, { hair, skin }: Palette): void {
  clay.paint = hair;
  clay.ball("head", [0, 1.975, -0.036], [0.09, 0.094, 0.1], [-0.25, 0, 0], { blend: 0.006 });
  for (const [x, y, z, length] of locks) {
    clay.limb("head", [x, y, z], [x * 1.1, y - length, z * 1.08], 0.021, 0.008, 1, undefined, { blend: 0.01 });
  }
  clay.paint = skin;
}
