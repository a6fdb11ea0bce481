/*
 * Builds a wheel from a turned tyre profile, two rows of tread blocks and a face on either side,
 * then merges the parts by material. Nearly all sizes are fractions of the radius, so one set of
 * numbers serves wheels of different size. The materials are prepared first, because parts merge
 * by the material they share and both faces must get the same copies. The brake caliper is a
 * separate mesh that takes the same radius.
 */
import {
  BoxGeometry,
  type BufferGeometry,
  CircleGeometry,
  CylinderGeometry,
  Float32BufferAttribute,
  Group,
  LatheGeometry,
  type Material,
  type Mesh,
  PlaneGeometry,
  RingGeometry,
  TorusGeometry,
  Vector2,
} from "three";
import { type Pair, quarterTurn, sides, upTo } from "../../../drawing/measures";
import { mergeMeshesByMaterial } from "../../../drawing/shapes/merging";
import { solid } from "../../../drawing/shapes/pieces";
import { applyTyreTread } from "../surface-patches";

/**
 * The tire material also colours the holes in the disc, and the accent goes to the lug studs
 * alone.
 */
interface WheelMaterials {
  tire: Material;
  metal: Material;
  accent: Material;
}

/**
 * A sport wheel has ten spokes in pairs, the others five. A cruiser wheel has no holes in its disc
 * and keeps its metal as given.
 */
export type WheelStyle = "sport" | "muscle" | "cruiser";

const wheelConfig = { segments: 32, lugs: 5, discHoles: 12, dishShade: 0.42, pairing: 0.14 } as const; // the last in rad

// biome-ignore format: (from the axle, along it), in wheel radii
const tyreProfile: readonly Pair[] = [
  [0.64, -0.2], [0.73, -0.29], [0.89, -0.31], [0.98, -0.22], [1, -0.13], [1, 0.13], [0.98, 0.22], [0.89, 0.31],
  [0.73, 0.29], [0.64, 0.2], [0.64, -0.2],
];

/**
 * The full turn itself is left out, so the first part isn't doubled: five steps give 0, 72, 144,
 * 216 and 288 degrees.
 */
const around = (count: number) => upTo(count).map((step) => (2 * Math.PI * step) / count);

/** A profile in wheel radii, turned about the x axis. */
export function axleLathe(profile: readonly Pair[], radius: number, segments: number): BufferGeometry {
  // A lathe turns its points about y, with x as the distance from that axis. The quarter turn
  // afterwards lays the axis along x.
  const points = profile.map((point) => new Vector2(...point).multiplyScalar(radius));
  return new LatheGeometry(points, segments).rotateZ(-quarterTurn);
}

/** Gives every vertex one grey. */
export function shaded(geometry: BufferGeometry, shade: number): BufferGeometry {
  // Three equal numbers per vertex, which multiply the colour of a material that uses vertex
  // colours. The geometry is changed in place.
  const colors = new Float32Array(3 * geometry.attributes.position.count).fill(shade);
  return geometry.setAttribute("color", new Float32BufferAttribute(colors, 3));
}

/** A copy doesn't keep its source's patches, so it must not keep the flag either. */
function unfinishedCopy(material: Material, use: string): Material {
  // The clone has its own userData, so the flag set here doesn't reach the shared source.
  const copy = material.clone();
  copy.name = `${material.name} / ${use}`;
  copy.userData.fieldFinish = false;
  return copy;
}

/**
 * The shade counts only for materials with vertex colours. Their parts get the attribute even at a
 * shade of 1, since geometries need the same attributes to be merged.
 */
function addWheelPart(wheel: Group, geometry: BufferGeometry, material: Material, shade = 1): void {
  wheel.add(solid(material, material.vertexColors ? shaded(geometry, shade) : geometry));
}

/** Rim, spokes and hub, as seen from one side. */
function addWheelFace(
  wheel: Group,
  radius: number,
  { tire, metal, accent }: WheelMaterials,
  style: WheelStyle,
  side: number,
): void {
  // The face lies just inside the tyre's widest point, 0.305 against 0.31 radii, and the disc is
  // set back at 0.15 behind the spokes.
  const { segments, lugs, discHoles, dishShade, pairing } = wheelConfig;
  const face = 0.305 * radius;
  const dish = 0.15 * radius;
  // Parts are made facing +z, at their distance from the centre along y.
  const add = (geometry: BufferGeometry, material: Material, out: number, angle = 0, shade = 1) =>
    addWheelPart(
      wheel,
      geometry
        .translate(0, 0, out)
        .rotateZ(angle)
        .rotateY(side * quarterTurn),
      material,
      shade,
    );
  const stud = (size: number, length: number, corners: number) =>
    new CylinderGeometry(size, size, length, corners).rotateX(quarterTurn);

  add(new TorusGeometry(0.7 * radius, 0.035 * radius, 4, segments), metal, face);
  add(new RingGeometry(0.14 * radius, 0.57 * radius, segments), metal, dish, 0, dishShade);
  add(stud(0.17 * radius, 0.038, 16), metal, face + 0.008);
  // Ten spokes are 0.628 rad apart. Moving each odd one back by 0.14 makes the gaps alternate
  // between 0.488 and 0.768, which gives the pairs.
  around(style === "sport" ? 10 : 5).forEach((angle, spoke) => {
    const paired = style === "sport" && spoke % 2 === 1 ? angle - pairing : angle;
    add(new BoxGeometry(0.115 * radius, 0.56 * radius, 0.035).translate(0, 0.38 * radius, 0), metal, face, paired);
  });
  for (const angle of around(lugs))
    add(stud(0.012, 0.025, 6).translate(0, 0.13 * radius, 0), accent, face + 0.025, angle);
  // The holes are flat circles 1 mm in front of the disc, because two surfaces at the same depth
  // would flicker.
  for (const angle of style === "cruiser" ? [] : around(discHoles)) {
    add(new CircleGeometry(0.013, 5).translate(0, 0.48 * radius, 0), tire, dish + 0.001, angle);
  }
}

/** A merged wheel whose axle is x. */
export function buildRoadWheel(radius: number, materials: WheelMaterials, style: WheelStyle): Group {
  const tire = applyTyreTread(unfinishedCopy(materials.tire, "road tire"), radius);
  // Vertex colours let the disc be darker than the rim while both keep one material and merge.
  const metal =
    style === "cruiser"
      ? materials.metal
      : Object.assign(unfinishedCopy(materials.metal, "wheel metal"), { vertexColors: true });
  const wheel = new Group();
  wheel.name = "wheel";
  wheel.userData.radius = radius;
  addWheelPart(wheel, axleLathe(tyreProfile, radius, wheelConfig.segments), tire);
  for (const side of sides) {
    for (const angle of around(wheelConfig.segments)) {
      // The blocks lie 3.5 mm above the tread. The two rows lean opposite ways and are 0.07 rad
      // out of step.
      const block = new PlaneGeometry(0.14 * radius, 0.12 * radius).rotateZ(0.2 * side);
      addWheelPart(wheel, block.translate(0.1 * radius * side, 0, radius + 0.0035).rotateX(angle + 0.035 * side), tire);
    }
    addWheelFace(wheel, radius, { ...materials, tire, metal }, style, side);
  }
  // Comes last, when all the parts are in the group.
  mergeMeshesByMaterial(wheel);
  return wheel;
}

/** The caliper stands beside the wheel in the steering group, so it steers and doesn't spin. */
export function buildBrakeCaliper(radius: number, material: Material): Mesh {
  const caliper = solid(material, new BoxGeometry(0.44 * radius, 0.34 * radius, 0.23 * radius));
  caliper.name = "brake-caliper";
  caliper.position.set(0, 0.32 * radius, -0.42 * radius);
  return caliper;
}
