/*
 * Holds the materials that the classic cars share, and mounts the gun turret on a finished car.
 * The mount makes a named group at the given height and z, then fills it with a base, gun housing,
 * barrel and glowing muzzle whose form depends on the kind.
 */
import { type Group, MeshPhysicalMaterial, MeshStandardMaterial } from "three";
import type { VehicleKind } from "../../../core/tables";
import { addNamedGroup } from "../../../drawing/shapes/parts";
import { assemble, box, cylinder, mirrored, rod } from "../../../drawing/shapes/pieces";
import { addGunMast } from "../gun-mast";

/** One of each for all classic vehicles; the finish and the wear look go by their names. */
// biome-ignore format: one material a row
export const classicMaterials = {
  trim: new MeshStandardMaterial({ name: "classic-tires-and-trim", color: 0x151919, roughness: 0.9 }),
  chrome: new MeshStandardMaterial({ name: "classic-polished-chrome", color: 0xc4cdd0, metalness: 0.93, roughness: 0.21 }),
  glass: new MeshPhysicalMaterial({ name: "classic-smoked-glass", color: 0x26342f, metalness: 0.06, roughness: 0.12, clearcoat: 1 }),
  headlamp: new MeshStandardMaterial({ name: "classic-headlamps", color: 0xfff1cd, emissive: 0xffe4a6, emissiveIntensity: 0.9 }),
  taillamp: new MeshStandardMaterial({ name: "classic-taillamps", color: 0xc42c28, emissive: 0xd31813, emissiveIntensity: 0.65 }),
  energy: new MeshStandardMaterial({ name: "classic-cure-energy", color: 0x85f6da, emissive: 0x46d2bc, emissiveIntensity: 1.2 }),
} as const;

export function mountClassicTurret(model: Group, kind: VehicleKind, y: number, z: number): void {
  const { trim, chrome, energy } = classicMaterials;
  const turret = addNamedGroup(model, "vehicle-turret", 0, y, z);
  // At 0.27 the housing spans x = 0.18 to 0.36, and its mirror image is the second gun; at 0 a
  // single gun remains.
  const x = kind === "chevelle" || kind === "caddy" ? 0.27 : 0; // off the centre line, there are two guns
  if (kind === "corvette" || kind === "caddy") addGunMast(turret, chrome);
  // The barrel ends at z = 0.94, and the glowing disc around 0.95 reaches 0.97, so it shows at the
  // muzzle.
  assemble(
    turret,
    mirrored([
      box(trim, [0.5, 0.12, 0.42], [0, 0, 0]),
      box(chrome, [0.18, 0.16, 0.58], [x, 0.1, 0.23]),
      rod(trim, kind === "chevelle" ? 0.075 : 0.055, [x, 0.1, 0.38], [x, 0.1, 0.94]),
      cylinder(energy, 0.061, 0.04, [x, 0.1, 0.95]),
    ]),
  );
}
