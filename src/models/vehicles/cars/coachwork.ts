import { Group, type Material, MathUtils, type Mesh } from "three";
import { type Pair, sides, type Triple, upTo } from "../../../drawing/measures";
import { loftSections, mirroredRing, type Profile, rowsAround, stationsWithin } from "../../../drawing/shapes/loft";
import { addNamedGroup } from "../../../drawing/shapes/parts";
import { assemble, cylinder, dome, mirrored, solid } from "../../../drawing/shapes/pieces";
import {
  addTrimLines,
  archPoints,
  glassOutline,
  loftGlasshouse,
  sculptBodyShell,
  shellAt,
  shellStations,
  type WheelArch,
} from "./body-shell";
import { buildBrakeCaliper } from "./road-wheel";

/** What gives a car its silhouette. A wheel's radius is the arch's height. */
export interface CarShape {
  body: Profile;
  glasshouse: Profile;
  arch: WheelArch;
  halfTrack: number;
}

interface CarSurfaces {
  paint: Material;
  glass: Material;
  archTrim: Material;
  dark: Material;
  caliper: Material;
}

/** One row of a car's table of details; some follow its shape. One off the centre line stands for both sides. */
export type Fitting = Mesh | ((shape: CarShape) => Mesh);

const stripeLift = 0.004; // m
const pillarSkin = 0.012; // m, to either side of the glass

/** The side of the glasshouse at z, from the base to the roof's edge. */
function glassSide(rows: Profile, z: number): Pair[] {
  const { before, after, share } = rowsAround(rows, z);
  const ahead = glassOutline(after);
  return glassOutline(before)
    .slice(0, -1)
    .map(([x, y], point) => [MathUtils.lerp(x, ahead[point][0], share), MathUtils.lerp(y, ahead[point][1], share)]);
}

/** Panels that cover the side glass between two z: a pair of pillars, or a fastback's sails. */
export function pillars(material: Material, from: number, to: number): Fitting[] {
  return sides.map((side) => ({ glasshouse }) => {
    const stations = stationsWithin(
      glasshouse.map(([z]) => z),
      [from, to],
    );
    const panel = loftSections(
      stations.map((z) => {
        const skin = (out: number) => glassSide(glasshouse, z).map(([x, y]): Pair => [side * (x + out), y + out]);
        return [z, [...skin(-side * pillarSkin), ...skin(side * pillarSkin).reverse()]];
      }),
    );
    return solid(material, panel);
  });
}

/** A lens in its bezel, at the nose or the tail. */
export function roundLamp(bezel: Material, lens: Material, radius: number, [x, y, z]: Triple): Mesh[] {
  return [
    cylinder(bezel, radius, 0.06, [x, y, z]),
    dome(lens, [0.78 * radius, 0.78 * radius, 0.035], [x, y, z + 0.03 * Math.sign(z)]),
  ];
}

/** A roof cap or a fin, lofted like a glasshouse. */
export function lofted(material: Material, rows: Profile, x = 0): Mesh {
  return solid(material, loftGlasshouse(rows), [x, 0, 0]);
}

/** A band that follows the hood or the boot lid: a stripe, or with some height a vent or a bulge. */
export function deckBand(material: Material, x: number, width: number, range: Pair, height = stripeLift): Fitting {
  return ({ body, arch }) => {
    const stations = stationsWithin(shellStations(body, arch), range);
    const band = loftSections(
      stations.map((z) => {
        const { top } = shellAt(body, arch, z);
        return [
          z,
          mirroredRing([
            [width / 2, top - stripeLift],
            [width / 2 - height, top + height],
          ]),
        ];
      }),
    );
    return solid(material, band, [x, 0, 0]);
  };
}

/** Moves a fitting, whose x counts from the side of the body, out to that side. */
export function onFlank(mesh: Mesh): Fitting {
  return ({ body, arch }) => {
    const halfWidth = (step: number) => shellAt(body, arch, mesh.position.z + step).halfWidth;
    const fitted = mesh.clone();
    fitted.position.x += halfWidth(0);
    fitted.rotation.y += Math.atan2(halfWidth(0.1) - halfWidth(-0.1), 0.2);
    return fitted;
  };
}

/** Lifts a fitting, whose y counts from the hood or the boot lid, on to it. */
export function onDeck(mesh: Mesh): Fitting {
  return ({ body, arch }) => {
    const fitted = mesh.clone();
    fitted.position.y += shellAt(body, arch, mesh.position.z).top;
    return fitted;
  };
}

/** Fittings at even steps from one value to another. */
export function series(count: number, from: number, to: number, make: (value: number) => Fitting): Fitting[] {
  return upTo(count).map((step) => make(MathUtils.lerp(from, to, step / (count - 1))));
}

/** Hides the paint inside the arches of one axle. */
function wheelWell(material: Material, end: number): Fitting {
  return ({ body, arch }) => {
    const well = loftSections(
      archPoints(arch, end * arch.axle)
        .reverse()
        .map(([y, z]) => {
          const { halfWidth, floor } = shellAt(body, arch, z);
          return [
            z,
            mirroredRing([
              [0.66 * halfWidth, floor - 0.02],
              [halfWidth - 0.01, y - 0.02],
            ]),
          ];
        }),
    );
    return solid(material, well);
  };
}

/** A car without its gun: the merged body, and a wheel with its caliper in each corner. */
export function assembleCar(shape: CarShape, surfaces: CarSurfaces, fittings: readonly Fitting[], wheel: Group): Group {
  const { body, glasshouse, arch, halfTrack } = shape;
  const { paint, glass, archTrim, dark } = surfaces;
  const car = new Group();
  const sprung = addNamedGroup(car, "sprung-body", 0, 0, 0);
  sprung.add(solid(paint, sculptBodyShell(body, arch)));
  addTrimLines(sprung, body, arch, archTrim, dark);
  const details = [lofted(glass, glasshouse), ...sides.map((end) => wheelWell(dark, end)), ...fittings];
  assemble(sprung, mirrored(details.map((detail) => (typeof detail === "function" ? detail(shape) : detail))));
  const caliper = buildBrakeCaliper(arch.height, surfaces.caliper);
  for (const side of sides) {
    for (const axle of sides) {
      const steering = addNamedGroup(car, `steering-${side}-${axle}`, side * halfTrack, arch.height, axle * arch.axle);
      steering.add(wheel.clone(), caliper.clone());
    }
  }
  return car;
}
