import { Group } from "three";
import { seededRandom } from "../../core/random";
import { districtLayout, hasLake, type Obstacle, type Roof } from "../../core/street/district-layout";
import { districts } from "../../core/tables";
import { batchStatic } from "../../drawing/shapes/batching";
import type { CameraScreen } from "../camera/camera-lift";
import { cameraOffset } from "../camera/street-camera";
import { addBuildings } from "./buildings/buildings";
import { collectImpactSurfaces, type ImpactSurface } from "./buildings/impact-surfaces";
import { districtMaterials } from "./district-materials";
import { buildEarth } from "./edge/earth";
import { createLakeWater, type LakeWater } from "./edge/lake";
import { buildStreetDecals, decalAtlas, decalSites } from "./ground/decals";
import { buildGround } from "./ground/ground";
import { buildAftermath } from "./props/aftermath";
import { addCurbLitter, addRubble, addStreetFurniture } from "./props/furniture";
import { StreetTrees } from "./props/trees";
import { type DistrictTheme, districtTheme } from "./theme";
import type { TownBuild } from "./town-build";

const woodedDistricts: readonly number[] = [districts.riverside, districts.turkeyPoint];

/** A district as it is drawn, and the plain records that stand for its geometry. */
export interface DistrictWorld {
  root: Group;
  obstacles: Obstacle[];
  roofs: Roof[];
  theme: DistrictTheme;
  trees: StreetTrees | null;
  impactSurfaces: ImpactSurface[];
  shore?: LakeWater;
  screens: CameraScreen[];
}

/** The same town on every visit. Textures from files fill in later: see `awaitTextures`. */
export function buildDistrict(district: number): DistrictWorld {
  const layout = districtLayout(district);
  const theme = districtTheme(district);
  const root = new Group();
  root.name = `district-${district}`;
  const trees = woodedDistricts.includes(district) ? new StreetTrees() : null;
  const screens: CameraScreen[] = [];
  const material = districtMaterials(district);
  const thinMaterial = districtMaterials(district, true);
  const town: TownBuild = { district, theme, root, statics: new Group(), material, thinMaterial, screens };

  const shore = hasLake(district) ? createLakeWater(district) : undefined;
  root.add(
    buildGround(district, layout.townObstacles),
    buildEarth(district),
    buildStreetDecals(decalAtlas(), decalSites),
  );
  if (shore) root.add(shore.mesh);
  if (trees) root.add(trees);

  addBuildings(town, layout);
  addStreetFurniture(town);
  const draw = seededRandom(layout.seed);
  addRubble(town, layout.townObstacles, draw);
  addCurbLitter(town, draw);

  const impactSurfaces = collectImpactSurfaces(town.statics); // before the aftermath joins them
  root.add(buildAftermath(town, layout.obstacles));
  batchStatic(town.statics, root, cameraOffset);
  return { root, obstacles: layout.obstacles, roofs: layout.roofs, theme, trees, impactSurfaces, shore, screens };
}
