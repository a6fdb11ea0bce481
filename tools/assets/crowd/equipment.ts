// The five loads: each is beaten onto the body that carries it.
import { BoxGeometry, ConeGeometry, CylinderGeometry, Matrix4, Vector3 } from "three";
import { gearPaints, type Harness, type Plate } from "./gear";
import type { Triple } from "./skeleton";

/**
 * Builds the armour and scrap that five of the crowd's bodies carry, out of plates laid on the
 * body and ready-made solids tied to a bone. A builder gets a Harness, reads joint positions from
 * its clay and adds pieces through `plate` and `solid`; it returns nothing, since the caller
 * collects the result with `finish`. Pieces on the limbs are placed from the joints, while those
 * on head and trunk use fixed heights in metres and must be moved by hand if the figure changes.
 * Paired points are written for one side and taken to the other by `flip`.
 */
const { rust, paleRust, sheetIron, steel, brightSteel, strap, glass, bone, oldBone } = gearPaints;
/**
 * Two unit directions at right angles: -0.7 × 0.714 + 0.714 × 0.7 = 0. They suit an arm that
 * slopes down towards +x at about 45 degrees: this one runs back up along it, and `offArm` points
 * away from its upper side. Change them together.
 */
const upArm: Triple = [-0.7, 0.714, 0];
const offArm: Triple = [0.714, 0.7, 0];

/** Square plates from the chin to the knees, and a helmet. The back stays bare. */
export function bulwarkGear(gear: Harness): void {
  // `more` is spread last, so a caller's field wins: the belly plate's steel replaces the sheet
  // iron, while its rivets stay bright.
  const plate = (more: Partial<Plate> & Pick<Plate, "at" | "height">): void =>
    gear.plate({
      out: [0, 0, 1],
      up: [0, 1, 0],
      columns: 2,
      rows: 2,
      stiff: 0.55,
      thick: 0.024,
      paint: sheetIron,
      edge: brightSteel,
      rivets: brightSteel,
      ...more,
    });
  const around = { bone: "head", out: [0, 0, 1], up: [0, 1, 0], edge: brightSteel } as const;
  gear.plate({
    ...around,
    at: [0, 1.957, -0.008],
    sweep: Math.PI * 2,
    height: 0,
    dome: Math.PI / 2,
    columns: 12,
    rows: 4,
    stand: 0.012,
    stiff: 0.15,
    thick: 0.026,
    paint: sheetIron,
  });
  // A sweep of 2.5 radians is about 143 degrees, and the steel piece below takes 3, about 172, so
  // both stay short of half a turn where the dome goes all the way round.
  gear.plate({
    ...around,
    at: [0, 1.917, -0.005],
    sweep: 2.5,
    height: 0.066,
    columns: 6,
    rows: 1,
    stand: 0.004,
    stiff: 0.25,
    thick: 0.012,
    paint: glass,
  });
  gear.plate({
    ...around,
    at: [0, 1.832, 0],
    sweep: 3,
    height: 0.105,
    columns: 6,
    rows: 1,
    stand: 0.012,
    stiff: 0.55,
    thick: 0.024,
    paint: steel,
    rivets: brightSteel,
  });
  plate({ bone: "chest", at: [0, 1.52, 0], width: 0.37, height: 0.27 });
  plate({ bone: "belly", at: [0, 1.25, 0], width: 0.33, height: 0.22, paint: steel });
  // The thigh plates leave `up` to the default, which has no x and so reads the same on either
  // side. A direction with an x has to go through `flip`.
  gear.both((side, flip) => {
    const clay = gear.clay;
    plate({
      bone: `arm${side}`,
      at: flip(clay.at("arm", [0.03, 0.01, 0])),
      out: flip([0.85, 0.5, 0.15]),
      up: flip([-0.5, 0.85, 0]),
      stiff: 0.3,
      width: 0.2,
      height: 0.22,
    });
    plate({
      bone: `fore${side}`,
      at: flip(clay.along("fore", "hand", 0.45)),
      out: flip([0.6, 0.6, 0.5]),
      up: flip(upArm),
      width: 0.13,
      height: 0.2,
      paint: steel,
    });
    plate({
      bone: `thigh${side}`,
      at: flip(clay.along("thigh", "calf", 0.2, [0.015, 0, 0])),
      out: flip([0.15, 0, 1]),
      width: 0.19,
      height: 0.24,
    });
    plate({
      bone: `thigh${side}`,
      at: flip(clay.along("thigh", "calf", 0.75, [0.005, 0, 0])),
      out: flip([0.1, 0, 1]),
      width: 0.15,
      height: 0.2,
      paint: steel,
    });
  });
}

/** Scrap strapped to shoulders and forearms. The cycler wears it too. */
export function bruteGear(gear: Harness): void {
  gear.both((side, flip) => {
    const clay = gear.clay;
    const metal = side === "L" ? rust : steel;
    // Stays unflipped, because the plate flips it and the spike is turned as a whole further down.
    // Flipping it here would flip the plate twice.
    const shoulder = clay.at("arm", [0.02, 0, 0]);
    gear.plate({
      bone: `arm${side}`,
      at: flip(shoulder),
      out: flip([0.6, 0.8, 0.1]),
      up: flip([-0.7, 0.7, 0]),
      width: 0.27,
      height: 0.21,
      columns: 4,
      rows: 3,
      stand: 0.016,
      stiff: 0.12,
      thick: 0.028,
      paint: metal,
      edge: steel,
      rivets: brightSteel,
    });
    gear.plate({
      bone: `arm${side}`,
      at: flip(clay.along("arm", "fore", 0.52)),
      out: flip(offArm),
      up: flip(upArm),
      width: 0.25,
      height: 0.15,
      columns: 3,
      rows: 2,
      stand: 0.005,
      stiff: 0.2,
      thick: 0.024,
      paint: paleRust,
      edge: steel,
    });
    gear.plate({
      at: flip(clay.along("arm", "fore", 0.84)),
      out: flip(offArm),
      up: flip(upArm),
      sweep: Math.PI * 2,
      reach: 0.18,
      height: 0.05,
      columns: 9,
      rows: 1,
      stand: 0.006,
      thick: 0.012,
      paint: strap,
    });
    // 4.4 radians is about 252 degrees, so these cuffs leave some 108 degrees of the forearm open,
    // unlike the full strap above.
    for (const [share, height, paint] of [
      [0.35, 0.15, metal],
      [0.78, 0.1, paleRust],
    ] as const)
      gear.plate({
        bone: `fore${side}`,
        at: flip(clay.along("fore", "hand", share)),
        out: flip(offArm),
        up: flip(upArm),
        sweep: 4.4,
        reach: 0.2,
        height,
        columns: 6,
        rows: 1,
        stand: 0.016,
        stiff: 0.5,
        thick: 0.024,
        paint,
        edge: steel,
      });
    // The cone is tipped about 43 degrees towards +x while it is still at the origin, and moved
    // afterwards. Turning it after the move would swing its position round as well.
    const spike = new ConeGeometry(0.03, 0.13, 5)
      .rotateZ(-0.75)
      .translate(shoulder[0] + 0.14, shoulder[1] + 0.15, shoulder[2]);
    // A half turn about Y negates x and z and keeps the winding of the triangles, which a
    // mirroring scale would turn inside out.
    if (side === "R") spike.applyMatrix4(new Matrix4().makeRotationY(Math.PI));
    gear.solid(`arm${side}`, spike, brightSteel);
  });
}

/** A horned shield of bone over the club. */
export function chargerGear(gear: Harness): void {
  const clay = gear.clay;
  clay.only("L", () => {
    // The type demands a width, height, taper and bow from each call but admits no `out` or `up`,
    // so the three covers share one facing and read as one shield.
    const cover = (more: Pick<Plate, "bone" | "at" | "width" | "height" | "taper" | "bow" | "paint">): void =>
      gear.plate({
        out: [0.75, 0.6, 0.3],
        up: upArm,
        columns: 6,
        rows: 5,
        stand: 0.014,
        stiff: 0.2,
        thick: 0.042,
        edge: oldBone,
        ...more,
      });
    cover({
      bone: "armL",
      at: clay.at("arm", [0.04, 0, 0]),
      width: 0.36,
      height: 0.34,
      taper: 0.55,
      bow: 0.08,
      paint: bone,
    });
    cover({
      bone: "foreL",
      at: clay.along("fore", "hand", 0.5),
      width: 0.46,
      height: 0.56,
      taper: 0.4,
      bow: 0.12,
      paint: bone,
    });
    cover({
      bone: "foreL",
      at: clay.along("fore", "hand", -0.05),
      width: 0.3,
      height: 0.2,
      taper: 0.7,
      bow: 0.05,
      paint: oldBone,
    });
    for (const [share, height] of [
      [0.02, 0.05],
      [0.95, 0.05],
    ] as const)
      gear.plate({
        bone: "foreL",
        at: clay.along("fore", "hand", share),
        out: offArm,
        up: upArm,
        sweep: Math.PI * 2,
        reach: 0.22,
        height,
        columns: 10,
        rows: 1,
        stand: 0.012,
        thick: 0.016,
        paint: steel,
      });
    // A row holds the bone, the root, the way from root to tip, and the radius at the root. The
    // first reach, [0.1, 0.26, 0.1], makes a horn about 0.296 m long.
    const horns = [
      ["armL", clay.at("arm", [0.1, 0.13, 0.07]), [0.1, 0.26, 0.1], 0.045],
      ["armL", clay.at("arm", [0.13, 0.1, -0.07]), [0.18, 0.2, -0.08], 0.042],
      ["foreL", clay.along("fore", "hand", 0.5, [0.13, 0.11, 0.08]), [0.2, 0.1, 0.14], 0.045],
      ["foreL", clay.along("fore", "hand", 0.85, [0.14, 0.1, -0.04]), [0.24, 0.05, -0.06], 0.045],
    ] as const;
    for (const [owner, at, reach, thick] of horns) gear.solid(owner, spikeAlong(at, reach, thick), bone);
  });
}

/**
 * The base is centred on the given point and the tip lies at that point plus `reach`, so `reach`
 * sets both direction and length.
 */
function spikeAlong([x, y, z]: Triple, reach: Triple, thick: number) {
  const direction = new Vector3(...reach);
  const length = direction.length();
  // `lookAt` turns -Z towards its target, while a cone points along +Y. The quarter turn stands on
  // the right and so acts first, taking +Y to -Z; the two together bring the tip round to
  // `direction`.
  const turn = new Matrix4()
    .lookAt(new Vector3(), direction, new Vector3(0, 0, 1))
    .multiply(new Matrix4().makeRotationX(-Math.PI / 2));
  // Lifting the cone by half its length puts the base at the origin, so the turn pivots it on its
  // root and not on its middle.
  return new ConeGeometry(thick, length, 7, 2)
    .translate(0, length / 2, 0)
    .applyMatrix4(turn)
    .translate(x, y, z);
}

/** A loudhailer on the back, its mouth over the head. */
export function howlerGear(gear: Harness): void {
  // Pitches a shape about its own centre and then moves it; in the other order the pitch would
  // swing it around the origin, far below the chest.
  const tilt = (shape: CylinderGeometry | BoxGeometry, x: number, y: number, z: number, pitch: number) =>
    shape.rotateX(pitch).translate(x, y, z);
  gear.solid("chest", tilt(new BoxGeometry(0.22, 0.26, 0.1), 0, 1.42, -0.2, 0), rust);
  // The pack's rear face is at z = -0.2 - 0.05 = -0.25, and this block spans -0.277 to -0.247, so
  // it sinks in by 3 mm and leaves no gap.
  gear.solid("chest", tilt(new BoxGeometry(0.15, 0.07, 0.03), 0, 1.47, -0.262, 0), steel);
  gear.solid("chest", tilt(new CylinderGeometry(0.03, 0.045, 0.16, 8), 0, 1.6, -0.22, 0.1), steel);
  gear.solid("chest", tilt(new CylinderGeometry(0.17, 0.035, 0.3, 14, 2, true), 0, 1.76, -0.2, 0.55), paleRust);
  // The horn's lining. The negative y scale swaps the wide and narrow ends to match the outer
  // cone, and it reverses the winding, so the front faces look inwards.
  gear.solid(
    "chest",
    tilt(new CylinderGeometry(0.03, 0.165, 0.29, 14, 2, true).scale(1, -1, 1), 0, 1.762, -0.199, 0.55),
    strap,
  );
  // The rim has to sit at the mouth. Half of the horn's 0.3 m along the tilted axis adds 0.15 ×
  // cos 0.55 = 0.128 to y and 0.15 × sin 0.55 = 0.078 to z, which gives about 1.888 and -0.122. A
  // new pitch or length moves this point.
  gear.solid(
    "chest",
    tilt(new CylinderGeometry(0.178, 0.178, 0.025, 14, 1, true), 0, 1.885, -0.123, 0.55),
    brightSteel,
  );
  // `lean` has the sign of x, so the straps spread apart towards the shoulders.
  for (const [x, lean] of [
    [0.09, 1],
    [-0.09, -1],
  ] as const)
    gear.plate({
      at: [x, 1.48, 0],
      out: [0, 0, 1],
      up: [lean * 0.25, 1, 0],
      width: 0.035,
      height: 0.24,
      columns: 1,
      rows: 4,
      stand: 0.004,
      thick: 0.012,
      paint: strap,
    });
  gear.plate({
    at: [0, 1.33, -0.02],
    out: [0, 0, 1],
    up: [0, 1, 0],
    sweep: Math.PI * 2,
    reach: 0.2,
    height: 0.04,
    columns: 14,
    rows: 1,
    stand: 0.004,
    thick: 0.012,
    paint: strap,
  });
}

/** A yoke across the neck, with a slab of scrap hung from either end. */
export function colossusGear(gear: Harness): void {
  // Turned to lie along x, the 1.15 m reach 0.575 to either side, just past the collars at 0.5.
  gear.solid(
    "chest",
    new CylinderGeometry(0.055, 0.065, 1.15, 9, 1).rotateZ(Math.PI / 2).translate(0, 1.64, -0.11),
    rust,
  );
  gear.both((side, flip) => {
    // Flipping the position is enough for the solids: collar, strap and slab are symmetric in x,
    // so they need no mirrored geometry.
    const [x, y, z] = flip([0.5, 1.64, -0.11]);
    gear.solid("chest", new CylinderGeometry(0.08, 0.08, 0.05, 9).rotateZ(Math.PI / 2).translate(x, y, z), steel);
    // With y at 1.64 this strap runs from 1.62 down to 1.40 and the slab from 1.42 to 1.18, an
    // overlap of 2 cm. Changing one size or offset alone can open a gap.
    gear.solid("chest", new BoxGeometry(0.025, 0.22, 0.025).translate(x, y - 0.13, z), strap);
    gear.solid("chest", new BoxGeometry(0.16, 0.24, 0.1).translate(x, y - 0.34, z), side === "L" ? paleRust : steel);
    gear.plate({
      bone: "chest",
      at: flip([0.09, 1.46, 0]),
      out: flip([0.25, 0, 1]),
      up: [0, 1, 0],
      width: 0.15,
      height: 0.2,
      columns: 2,
      rows: 2,
      stand: 0.014,
      stiff: 0.6,
      paint: rust,
      edge: steel,
      rivets: brightSteel,
    });
    // `up` points along z here, so the 0.2 m of height runs front to back over the shoulder.
    gear.plate({
      at: flip([0.1, 1.57, -0.03]),
      out: flip([0.1, 0.95, 0]),
      up: [0, 0, 1],
      width: 0.045,
      height: 0.2,
      columns: 1,
      rows: 4,
      stand: 0.006,
      thick: 0.012,
      paint: strap,
    });
  });
}
