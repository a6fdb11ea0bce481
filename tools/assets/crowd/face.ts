// A dead man's head: sunken eyes, a hanging jaw with teeth, ears and matted hair.
import { SphereGeometry } from "three";
import type { Clay } from "./clay";
import type { Paint } from "./field";
import type { Triple } from "./skeleton";

export interface Palette {
  skin: Paint;
  hair: Paint;
  hollow: Paint;
  mouth: Paint;
  blood: Paint;
  teeth: Paint;
  eyes: Paint;
  pupils: Paint;
}

/** Shades of a skin whose colour is the material's own. */
export const shadePalette: Palette = {
  skin: [1, 1, 1],
  hair: [0.055, 0.05, 0.045],
  hollow: [0.17, 0.1, 0.1],
  mouth: [0.06, 0.018, 0.018],
  blood: [0.24, 0.035, 0.025],
  teeth: [0.9, 0.76, 0.5],
  eyes: [1, 0.92, 0.62],
  pupils: [0.45, 0.45, 0.4],
};

/** Colours that stand for themselves. The game takes a red near 0.32 for flesh, so all else keeps away from it. */
const sculptPalette: Palette = {
  skin: [0.375, 0.395, 0.34],
  hair: [0.03, 0.027, 0.025],
  hollow: [0.11, 0.07, 0.07],
  mouth: [0.05, 0.012, 0.012],
  blood: [0.12, 0.02, 0.015],
  teeth: [0.6, 0.5, 0.32],
  eyes: [0.6, 0.54, 0.34],
  pupils: [0.52, 0.5, 0.42],
};

/** A sculpt's colours, in its own shade of ash. */
export const fleshOf = (skin: Paint): Palette => ({ ...sculptPalette, skin });

export interface Features {
  gape: number; // m by which the chin hangs
  jaw?: number; // share of a plain jaw's width
  brow?: number;
  ears?: boolean;
  neck?: number; // m
}

/** A milky eye that looks ahead. */
export function addEye(clay: Clay, at: Triple, radius: number, { eyes, pupils }: Palette, segments = 7): void {
  const ball = new SphereGeometry(radius, segments, 5).rotateX(Math.PI / 2).translate(...at);
  clay.piece("head", ball, (_x, _y, z) => (z > at[2] + radius * 0.8 ? pupils : eyes));
}

/** A row of teeth along the lips; each is missing or stands at its own height. */
export function addTeeth(
  clay: Clay,
  at: Triple,
  width: number,
  length: number,
  paint: Paint,
  missing: readonly number[],
): void {
  const count = 6;
  for (let tooth = 0; tooth < count; tooth++) {
    if (missing.includes(tooth)) continue;
    const aside = (tooth + 0.5) / count - 0.5;
    const shape = new SphereGeometry(1, 4, 2).scale(
      width * 0.11,
      length * (1 + 0.25 * Math.sin(tooth * 2.4)),
      width * 0.09,
    );
    clay.piece("head", shape.translate(at[0] + aside * width, at[1], at[2] - aside * aside * width * 1.1), paint);
  }
}

/** Written for a head whose crown is at 2.055 m and whose chin would close at 1.785 m. */
export function shapeFace(clay: Clay, palette: Palette, features: Features): void {
  const { gape, jaw = 1, brow = 1, ears = true, neck = 0.058 } = features;
  const soft = { blend: 0.02 };
  const fine = { blend: 0.01 };
  const chin = 1.785 - gape;
  const lips = 1.835 - gape * 0.55;
  const height = 0.009 + gape * 0.6;
  clay.paint = palette.skin;
  clay.limb("neck", [0, 1.6, -0.035], [0, 1.8, -0.012], neck, neck * 0.92);
  clay.ball("head", [0, 1.955, -0.022], [0.08, 0.1, 0.102], undefined, soft);
  clay.ball("head", [0, 1.862, 0.026], [0.056, 0.08, 0.058], undefined, { blend: 0.035 });
  clay.both(() => {
    const corner: Triple = [0.056 * jaw, 1.848 - gape * 0.25, 0.004];
    clay.limb("head", corner, [0.014 * jaw, chin, 0.072], 0.017 * jaw, 0.019 * jaw, 1, undefined, soft);
    clay.limb("head", [0.01, 1.94, 0.083], [0.06, 1.938, 0.052], 0.014 * brow, 0.012 * brow, 1, undefined, fine);
    clay.limb("head", [0.034, 1.884, 0.075], [0.066, 1.893, 0.03], 0.013, 0.013, 1, undefined, fine);
    clay.hollow("head", [0.034, 1.913, 0.09], [0.023, 0.019, 0.025]);
    clay.hollow("head", [0.058, 1.85, 0.058], [0.016, 0.03, 0.022], 0.018);
    clay.hollow("head", [0.076, 1.955, 0.045], [0.012, 0.03, 0.03], 0.02);
    if (ears) clay.ball("head", [0.085, 1.897, -0.008], [0.009, 0.032, 0.02], [0, 0.4, -0.12], { blend: 0.007 });
    clay.limb("neck", [0.055, 1.83, -0.025], [0.018, 1.64, 0.018], 0.013, 0.012, 1, undefined, fine);
    clay.stain([0.034, 1.909, 0.075], [0.04, 0.034, 0.045], palette.hollow, 0.92);
    addEye(clay, [0.033, 1.911, 0.064], 0.0155, palette);
    // The lid hangs over the eye.
    clay.limb("head", [0.018, 1.924, 0.077], [0.05, 1.921, 0.068], 0.006, 0.006, 1, undefined, { blend: 0.006 });
  });
  clay.limb("head", [0, 1.925, 0.08], [0, 1.888, 0.101], 0.009, 0.013, 1, undefined, fine);
  clay.both(() => clay.ball("head", [0.012, 1.881, 0.092], [0.009, 0.008, 0.01], undefined, { blend: 0.008 }));
  clay.hollow("head", [0.002, lips, 0.09], [0.029 * jaw, height, 0.036], 0.008);
  clay.stain([0.002, lips - height * 0.5, 0.085], [0.045 * jaw, height + 0.028, 0.05], palette.blood, 0.75);
  clay.stain([0.002, lips, 0.074], [0.036 * jaw, height + 0.008, 0.045], palette.mouth);
  addTeeth(clay, [0.002, lips + height - 0.004, 0.085], 0.05 * jaw, 0.0095, palette.teeth, [4]);
  addTeeth(clay, [0.002, lips - height + 0.006, 0.084], 0.046 * jaw, 0.0095, palette.teeth, [1]);
  clay.care([0, 1.88, 0.06], 0.1, 3);
}

/** Each lock: where it starts, and how far it hangs. */
const locks = [
  [0.068, 1.97, -0.06, 0.13],
  [-0.07, 1.97, -0.055, 0.16],
  [0.035, 1.95, -0.112, 0.17],
  [-0.03, 1.95, -0.114, 0.14],
  [-0.076, 1.985, 0.005, 0.11],
] as const;

/** Wet and grown out: it leaves the forehead bare, and the crown too when it is thin. */
export function shapeHair(clay: Clay, { hair, skin }: Palette, isThin: boolean): void {
  clay.paint = hair;
  if (isThin) clay.ball("head", [0, 1.945, -0.046], [0.089, 0.066, 0.092], [-0.3, 0, 0], { blend: 0.006 });
  else clay.ball("head", [0, 1.975, -0.036], [0.087, 0.094, 0.1], [-0.25, 0, 0], { blend: 0.006 });
  for (const [x, y, z, length] of locks) {
    const tip: Triple = [x * 1.12, y - length, z * 1.08];
    clay.limb("head", [x, y, z], tip, 0.024, 0.007, 0.6, [x, 0, z], { blend: 0.012 });
  }
  clay.paint = skin;
}
