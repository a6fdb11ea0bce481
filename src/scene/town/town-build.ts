import type { Group } from "three";
import type { MaterialFactory } from "./district-materials";
import type { DistrictTheme } from "./theme";

/** What everything that builds a part of a district works with. */
export interface TownBuild {
  district: number;
  theme: DistrictTheme;
  /** For what is drawn as it is. */
  root: Group;
  /** For what is merged into one mesh for each material at the end. */
  statics: Group;
  material: MaterialFactory;
}
