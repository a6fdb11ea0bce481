import { Box3, type Group, type Object3D } from "three";
import type { CameraScreen } from "../camera/camera-lift";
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
  /** The same for lamps and signs, which turn to dots where they hide the hero. */
  thinMaterial: MaterialFactory;
  /** What the camera has to rise over besides the layout's obstacles, or where it is higher than its obstacle. */
  screens: CameraScreen[];
}

const bounds = new Box3();

/** The box round a piece that already stands in its place. */
export function screenOf(piece: Object3D): CameraScreen {
  piece.updateWorldMatrix(true, false);
  const { min, max } = bounds.setFromObject(piece, true); // by its vertices: a turned piece has looser bounds
  return {
    x: (min.x + max.x) / 2,
    z: (min.z + max.z) / 2,
    w: max.x - min.x,
    d: max.z - min.z,
    base: min.y,
    height: max.y,
  };
}
