import { vehicleKinds, weaponKinds } from "../../../../src/core/tables";
import { arsenalSet } from "./arsenal";
import { departureSet } from "./departure";
import { rovanSet, wobbinSet } from "./portraits";
import { rideSet } from "./ride";
import type { FilmSets } from "./stage";
import { wardenSet } from "./warden";
import { snapshotSet, workshopSet } from "./workshop";

/** Every set by its name. */
export const filmSets: FilmSets = {
  ...(Object.fromEntries(
    [...weaponKinds, ...vehicleKinds].map((kind) => [kind, (renderer) => arsenalSet(kind, renderer)]),
  ) satisfies FilmSets),
  departure: departureSet,
  ride: rideSet,
  rovan: rovanSet,
  warden: wardenSet,
  wobbin: wobbinSet,
  workshop: workshopSet,
  snapshot: snapshotSet,
};
