import { Group } from "three";
import type { HazardSite } from "../combat/hazard-sites";
import type { Scenery } from "../combat/hazards";
import { notBuilt } from "../core/not-built";

/** Wrecks, cabinets and shutters that can be set off. */
export class StreetHazardVisuals {
  readonly root = new Group();

  update(sites: readonly HazardSite[], scenery: Scenery | undefined, time: number, reduced: boolean): void {
    notBuilt("StreetHazardVisuals.update");
  }

  diagnostics(): object {
    return notBuilt("StreetHazardVisuals.diagnostics", {});
  }
}
