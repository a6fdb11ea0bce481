import { Group, type Material, MathUtils, type Mesh, type Object3D, SphereGeometry, TorusGeometry } from "three";
import { addNamedGroup } from "../../scene/kit/parts";
import { sides, type Triple, upTo } from "../../scene/town/pieces";
import { addGeometry, type Pair } from "../../scene/town/shapes";
import { mergeMeshesByMaterial } from "../merging";
import { addMirrorImage, type Part } from "./armor-parts";
import {
  addTrimLines,
  archPoints,
  glassOutline,
  loftGlasshouse,
  loftSections,
  mirroredRing,
  type Profile,
  sculptBodyShell,
  shellAt,
  shellStations,
  type WheelArch,
} from "./body-shell";
import { addClassicBox, addClassicDisc, addClassicRod } from "./classic-parts";
import { buildBrakeCaliper } from "./road-wheel";

/** What gives a car its silhouette. A wheel's radius is the arch's height. */
export interface CarShape {
  body: Profile;
  glasshouse: Profile;
  arch: WheelArch;
  halfTrack: number;
}

export interface CarSurfaces {
  paint: Material;
  glass: Material;
  archTrim: Material;
  dark: Material;
  caliper: Material;
}

/** One row of a car's table of details. A row that lies off the centre line stands for both sides. */
export type Fitting = (parent: Object3D, shape: CarShape) => Mesh;

const stripeLift = 0.004; // m
const pillarSkin = 0.012; // m, to either side of the glass

export function box(material: Material, size: Triple, at: Triple, turn: Triple = [0, 0, 0]): Part {
  return (parent) => {
    const mesh = addClassicBox(parent, material, ...at, ...size);
    mesh.rotation.set(...turn);
    return mesh;
  };
}

export function rod(material: Material, radius: number, from: Triple, to: Triple): Part {
  return (parent) => addClassicRod(parent, material, from, to, radius);
}

/** Faces along z, unless it is turned about the vertical. */
export function disc(material: Material, radius: number, depth: number, at: Triple, heading = 0): Part {
  return (parent) => addClassicDisc(parent, material, ...at, radius, depth).rotateY(heading);
}

export function hoop(material: Material, radius: number, tube: number, at: Triple): Part {
  return (parent) => addGeometry(parent, new TorusGeometry(radius, tube, 6, 20), material, at);
}

/** A ball with three radii, such as a lens or a hubcap. */
export function dome(material: Material, radii: Triple, at: Triple): Part {
  return (parent) => addGeometry(parent, new SphereGeometry(1, 16, 8).scale(...radii), material, at);
}

/** The side of the glasshouse at z, from the base to the roof's edge. */
function glassSide(rows: Profile, z: number): Pair[] {
  const next = Math.max(
    1,
    rows.findIndex((row) => row[0] >= z),
  );
  const share = MathUtils.inverseLerp(rows[next - 1][0], rows[next][0], z);
  const ahead = glassOutline(rows[next]);
  return glassOutline(rows[next - 1])
    .slice(0, -1)
    .map(([x, y], point) => [MathUtils.lerp(x, ahead[point][0], share), MathUtils.lerp(y, ahead[point][1], share)]);
}

/** Panels that cover the side glass between two z: a pair of pillars, or a fastback's sails. */
export function pillars(material: Material, from: number, to: number): Fitting[] {
  return sides.map((side) => (parent, { glasshouse }) => {
    const stations = [from, ...glasshouse.map(([z]) => z).filter((z) => z > from && z < to), to];
    const panel = loftSections(
      stations.map((z) => {
        const skin = (out: number) => glassSide(glasshouse, z).map(([x, y]): Pair => [side * (x + out), y + out]);
        return [z, [...skin(-side * pillarSkin), ...skin(side * pillarSkin).reverse()]];
      }),
    );
    return addGeometry(parent, panel, material, [0, 0, 0]);
  });
}

/** A lens in its bezel, at the nose or the tail. */
export function roundLamp(bezel: Material, lens: Material, radius: number, [x, y, z]: Triple): Fitting[] {
  return [
    disc(bezel, radius, 0.06, [x, y, z]),
    dome(lens, [0.78 * radius, 0.78 * radius, 0.035], [x, y, z + 0.03 * Math.sign(z)]),
  ];
}

/** A roof cap or a fin, lofted like a glasshouse. */
export function lofted(material: Material, rows: Profile, x = 0): Fitting {
  return (parent) => addGeometry(parent, loftGlasshouse(rows), material, [x, 0, 0]);
}

/** A band that follows the hood or the boot lid: a stripe, or with some height a vent or a bulge. */
export function deckBand(material: Material, x: number, width: number, [from, to]: Pair, height = stripeLift): Fitting {
  return (parent, { body, arch }) => {
    const stations = [from, ...shellStations(body, arch).filter((z) => z > from && z < to), to];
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
    return addGeometry(parent, band, material, [x, 0, 0]);
  };
}

/** Moves a fitting, whose x counts from the side of the body, out to that side. */
export function onFlank(fitting: Fitting): Fitting {
  return (parent, shape) => {
    const mesh = fitting(parent, shape);
    const halfWidth = (step: number) => shellAt(shape.body, shape.arch, mesh.position.z + step).halfWidth;
    mesh.position.x += halfWidth(0);
    mesh.rotation.y += Math.atan2(halfWidth(0.1) - halfWidth(-0.1), 0.2);
    return mesh;
  };
}

/** Lifts a fitting, whose y counts from the hood or the boot lid, on to it. */
export function onDeck(fitting: Fitting): Fitting {
  return (parent, shape) => {
    const mesh = fitting(parent, shape);
    mesh.position.y += shellAt(shape.body, shape.arch, mesh.position.z).top;
    return mesh;
  };
}

/** Fittings at even steps from one value to another. */
export function series(count: number, from: number, to: number, make: (value: number) => Fitting): Fitting[] {
  return upTo(count).map((step) => make(MathUtils.lerp(from, to, step / (count - 1))));
}

/** Adds the fittings with their mirror images, and merges the group. */
export function fitOut(group: Object3D, shape: CarShape, fittings: readonly Fitting[]): void {
  for (const fitting of fittings) {
    const mesh = fitting(group, shape);
    if (Math.abs(mesh.position.x) > 1e-6) addMirrorImage(mesh);
  }
  mergeMeshesByMaterial(group);
}

/** Hides the paint inside the arches of one axle. */
function wheelWell(material: Material, end: number): Fitting {
  return (parent, { body, arch }) => {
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
    return addGeometry(parent, well, material, [0, 0, 0]);
  };
}

/** A car without its gun: the merged body, and a wheel with its caliper in each corner. */
export function assembleCar(shape: CarShape, surfaces: CarSurfaces, fittings: readonly Fitting[], wheel: Group): Group {
  const { body, glasshouse, arch, halfTrack } = shape;
  const { paint, glass, archTrim, dark } = surfaces;
  const car = new Group();
  const sprung = addNamedGroup(car, "sprung-body", 0, 0, 0);
  addGeometry(sprung, sculptBodyShell(body, arch), paint, [0, 0, 0]);
  addTrimLines(sprung, body, arch, archTrim, dark);
  fitOut(sprung, shape, [lofted(glass, glasshouse), ...sides.map((end) => wheelWell(dark, end)), ...fittings]);
  const caliper = buildBrakeCaliper(arch.height, surfaces.caliper);
  for (const side of sides) {
    for (const axle of sides) {
      const steering = addNamedGroup(car, `steering-${side}-${axle}`, side * halfTrack, arch.height, axle * arch.axle);
      steering.add(wheel.clone(), caliper.clone());
    }
  }
  return car;
}
