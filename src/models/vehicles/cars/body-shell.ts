import { type BufferGeometry, type Material, MathUtils, type Object3D } from "three";
import { type Pair, sides, type Triple, upTo } from "../../../drawing/measures";
import { loftSections, mirroredRing, type Profile, type ProfileRow, sampleProfile } from "../../../drawing/shapes/loft";
import { bentTube } from "../../../drawing/shapes/pieces";

/** The circle cut out over each wheel, at z = ±axle. */
export interface WheelArch {
  axle: number;
  height: number;
  radius: number;
}

const shellConfig = {
  archSteps: 16,
  leastFlank: 0.065,
  leastCrown: 0.035,
  fenderDrop: 0.42,
} as const; // m
const trimConfig = { proud: 0.009, arch: 0.015, door: 0.008, belt: 0.012, seam: 0.004 } as const; // m; radii but for the first

/** The shell as it is built at z: its lower edge clears the wheel, and lifts shoulder and deck where it has to. */
export function shellAt(rows: Profile, arch: WheelArch, z: number) {
  const [, halfWidth, plainShoulder, deck, floor] = sampleProfile(rows, z);
  const fromAxle = Math.abs(Math.abs(z) - arch.axle);
  const rise = Math.sqrt(Math.max(0, arch.radius ** 2 - fromAxle ** 2));
  const edge = fromAxle < arch.radius + 1e-9 ? Math.max(floor, arch.height + rise) : floor;
  // A wider curve than the arch's own, or a low hood would buckle over the wheels.
  const fender = arch.height + arch.radius - shellConfig.fenderDrop * fromAxle ** 2;
  const shoulder = Math.max(plainShoulder, Math.max(edge, fender) + shellConfig.leastFlank);
  return { halfWidth, floor, edge, shoulder, top: Math.max(deck, shoulder + shellConfig.leastCrown) };
}

/** Points (y, z) over one wheel, from the front to the back. */
export function archPoints({ height, radius }: WheelArch, axleZ: number): Pair[] {
  return upTo(shellConfig.archSteps + 1).map((step) => {
    const angle = (step * Math.PI) / shellConfig.archSteps;
    return [height + radius * Math.sin(angle), axleZ + radius * Math.cos(angle)];
  });
}

/** The z of every section of a shell. */
export function shellStations(rows: Profile, arch: WheelArch): number[] {
  const [tail, nose] = [rows[0][0], rows[rows.length - 1][0]];
  const thirds = rows
    .slice(1)
    .flatMap(([z], index) => [0, 1, 2].map((third) => MathUtils.lerp(z, rows[index][0], third / 3)));
  const overWheels = sides.flatMap((end) => archPoints(arch, end * arch.axle).map(([, z]) => z));
  return [tail, ...thirds, ...overWheels.filter((z) => z > tail && z < nose)]
    .sort((one, other) => one - other)
    .filter((z, index, all) => index === 0 || z - all[index - 1] > 1e-6);
}

export function sculptBodyShell(rows: Profile, arch: WheelArch): BufferGeometry {
  const geometry = loftSections(
    shellStations(rows, arch).map((z) => {
      const { halfWidth, floor, edge, shoulder, top } = shellAt(rows, arch, z);
      // biome-ignore format: one half of the ring
      return [z, mirroredRing([
        [0.64 * halfWidth, floor], [halfWidth, edge], [halfWidth, shoulder],
        [0.93 * halfWidth, MathUtils.lerp(shoulder, top, 0.65)], [0.7 * halfWidth, top],
      ])];
    }),
  );
  geometry.userData = { wheelArches: arch, panelSculptVersion: 3 };
  return geometry;
}

/** The +x half of a glasshouse's ring, from the base up. */
export function glassOutline([, halfWidth, shoulder, roof, base]: ProfileRow): Pair[] {
  // biome-ignore format: one half of the ring
  return [
    [0.86 * halfWidth, base], [halfWidth, Math.min(base + 0.13, shoulder - 0.005)], [halfWidth, shoulder],
    [0.89 * halfWidth, MathUtils.lerp(shoulder, roof, 0.65)], [0.78 * halfWidth, roof], [0.34 * halfWidth, roof + 0.012],
  ];
}

export function loftGlasshouse(rows: Profile): BufferGeometry {
  return loftSections(rows.map((row) => [row[0], mirroredRing(glassOutline(row))]));
}

function addTrimTube(group: Object3D, material: Material, points: readonly Triple[], radius: number): void {
  group.add(bentTube(material, radius, points, Math.max(4, 2 * points.length), 4));
}

/** Arch trims, door outlines, belt creases and the seams of hood and boot. */
export function addTrimLines(
  group: Object3D,
  rows: Profile,
  arch: WheelArch,
  archTrim: Material,
  seam: Material,
): void {
  const onDeck = (across: number, z: number): Triple => {
    const { halfWidth, top } = shellAt(rows, arch, z);
    return [across * halfWidth, top + trimConfig.seam, z];
  };
  const [back, front] = [0.65 - arch.axle, arch.axle - 0.67];
  const hoodSteps = upTo(13).map((step) => MathUtils.lerp(front + 0.2, rows[rows.length - 1][0] - 0.22, step / 12));
  for (const side of sides) {
    const onFlank = (y: number, z: number): Triple => [side * (sampleProfile(rows, z)[1] + trimConfig.proud), y, z];
    const onBelt = (z: number) => onFlank(sampleProfile(rows, z)[2] - 0.06, z);
    for (const end of sides) {
      const points = archPoints(arch, end * arch.axle).map(([y, z]) => onFlank(y + 0.018, z));
      addTrimTube(group, archTrim, points, trimConfig.arch);
    }
    const sill = [back + 0.12, back / 2, 0, front / 2, front - 0.1].map((z) => onFlank(0.56, z));
    const door = [onBelt(back), onFlank(0.64, back), ...sill, onFlank(0.66, front), onBelt(front)];
    addTrimTube(group, seam, door, trimConfig.door);
    addTrimTube(group, archTrim, [back, back / 2, 0, front / 2, front].map(onBelt), trimConfig.belt);
    addTrimTube(
      group,
      seam,
      hoodSteps.map((z) => onDeck(0.62 * side, z)),
      trimConfig.seam,
    );
  }
  addTrimTube(
    group,
    seam,
    [-0.67, 0, 0.67].map((across) => onDeck(across, rows[0][0] + 0.62)),
    trimConfig.seam,
  );
}
