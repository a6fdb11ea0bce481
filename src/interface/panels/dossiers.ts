import type { VehicleKind, WeaponKind } from "../../core/tables";

const newerPictures: readonly (WeaponKind | VehicleKind)[] = ["darkhorse", "bullitt", "saber"];

/** The picture of a weapon or a vehicle, relative to the page. */
export function arsenalImage(kind: WeaponKind | VehicleKind): string {
  return `./arsenal/${kind}-${newerPictures.includes(kind) ? "v3" : "v2"}.webp`;
}
