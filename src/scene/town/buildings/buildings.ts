import type { Group } from "three";
import { placeSceneryHazards } from "../../../combat/hazards/hazard-sites";
import { type Point, planarDistance } from "../../../core/geometry";
import type { Building, DistrictLayout } from "../../../core/street/district-layout";
import { districts } from "../../../core/tables";
import { quarterTurn } from "../../../drawing/measures";
import { addBox, place } from "../../../drawing/shapes/placing";
import { addSignBoard } from "../props/signs";
import { screenOf, type TownBuild } from "../town-build";
import { buildDoor, buildEntrance } from "./entrance";
import { buildFacilityFrontage } from "./facility-fronts";
import { facilitySignAtlas } from "./facility-signs";
import { type Frontage, frontageOf, hasFacilities } from "./frontage";
import { landmarkAtlas, landmarkBoard } from "./landmark-boards";
import { buildLandmark } from "./landmarks";
import { buildRoofLandmark, gantryBeam } from "./roof-landmarks";
import {
  addBlock,
  addBlockWithBay,
  addRoofPlant,
  addScaffold,
  addServicePier,
  addShellTrim,
  addSolarPanels,
  beforeStreetFace,
} from "./shell";
import { autoShop, createShopFacade } from "./shop-fronts";
import { shopInteriorMaterial, shopSignAtlas } from "./shop-paintings";
import { windowRoomMaterial } from "./window-room";
import { addWindows, planWindows, type WindowPlan } from "./windows";

const clearOfSills = 0.36; // m from a wall, for boards that hang over windows
/** A corner building's name is narrowed and moved, so that it ends before the scaffold. */
const besideScaffold = { scale: 0.71, shift: 1.5, boardShift: 0.9 } as const;
const clearOfLamps = 0.54; // m from a wall
const mapOffset = 4.35; // m from the middle of the wall: between the cabinet and the corner
const pierReach = 2.1; // m; a window's middle any nearer would be cut by a service pier, or by a back door

/** By district: the names on the corner buildings to the west and to the east. */
const cornerNames: Partial<Record<number, readonly [string, string]>> = {
  3: ["HARBOR SUPPLY", "FISHERMANS WHARF"],
  4: ["RANGER STATION", "LAKESHORE MARKET"],
};

type FrontageMaker = (index: number, width: number, height: number) => Group;

/** Paints the district's sign atlases, once for all its fronts. */
function frontageMaker({ district, material }: TownBuild): FrontageMaker | undefined {
  if (hasFacilities(district)) {
    const signs = facilitySignAtlas(district);
    return (slot, width, height) => buildFacilityFrontage(district, slot, width, height, material, signs);
  }
  if (district !== districts.riverside) return;
  const signs = shopSignAtlas();
  const interior = shopInteriorMaterial();
  return (shop, width, height) => createShopFacade(shop, width, height, material, signs, interior);
}

function streetHeading({ sz }: Building): number {
  return sz < 0 ? 0 : Math.PI;
}

function addFrontage(
  { statics }: TownBuild,
  building: Building,
  { kind, index, onSide }: Frontage,
  make: FrontageMaker,
): void {
  const { x, z, w, d, h, sx, sz, slot } = building;
  const front = make(index, onSide ? d : w, h);
  if (onSide) place(statics, front, [x - (sx * w) / 2, 0, z], -sx * quarterTurn);
  else place(statics, front, [x, 0, beforeStreetFace(building, 0)], streetHeading(building));
  if (slot !== 0) return;
  for (const name of front.getObjectsByProperty("name", `${kind}-name`)) {
    name.scale.x = besideScaffold.scale;
    name.position.x = -sx * sz * besideScaffold.shift;
  }
}

function addLandmark({ statics, district, material, screens }: TownBuild, { x, z, w, h }: Building): void {
  const atlas = landmarkAtlas(district);
  const wallX = x + w / 2 + clearOfSills;
  screens.push(screenOf(place(statics, buildLandmark(district, material, atlas), [x, h + 0.27, z])));
  addBox(
    statics,
    material(0x35464a),
    [clearOfSills - 0.02, 2.02, 2.56],
    [wallX - clearOfSills / 2 - 0.01, 1.67, z + mapOffset],
  );
  place(statics, landmarkBoard(2.4, 1.2, "map", atlas), [wallX, 2, z + mapOffset], quarterTurn);
  place(statics, landmarkBoard(2.4, 0.6, "story", atlas), [wallX, 1.04, z + mapOffset], quarterTurn);
}

function addRoofTop(town: TownBuild, building: Building, frontage?: Frontage): void {
  const { x, z, w, d, h, sx, sz, slot } = building;
  if (slot === 0 && sx < 0 && sz < 0) {
    addLandmark(town, building);
  } else if (slot === 0 && frontage?.kind === "facility") {
    const landmark = buildRoofLandmark(town.district, frontage.index, w, d, town.material);
    place(town.statics, landmark, [x, h + 0.17, z], streetHeading(building));
    const beam = landmark.getObjectByName(gantryBeam);
    if (beam) town.screens.push(screenOf(beam));
  } else {
    addSolarPanels(town, building);
    addRoofPlant(town, building);
  }
}

function addCornerName(town: TownBuild, building: Building): void {
  const text = cornerNames[town.district]?.[building.sx < 0 ? 0 : 1];
  if (!text || building.slot !== 0) return;
  const at = [
    building.x + building.sx * besideScaffold.boardShift,
    3.3,
    beforeStreetFace(building, clearOfLamps),
  ] as const;
  addSignBoard(town, { text, at, width: 5.8, background: "#22484d", heading: streetHeading(building) });
}

/** Outside Riverside the district's building is entered from the lane behind a corner building. */
function backDoors(district: number, buildings: readonly Building[]): Point[] {
  if (district === districts.riverside) return [];
  return buildings.filter(({ slot, sz }) => slot === 0 && sz > 0).map(({ x, z, d }) => ({ x, z: z + d / 2 }));
}

export function addBuildings(town: TownBuild, { buildings, roofs, obstacles }: DistrictLayout): void {
  // A facility's steel front carries them as it is.
  const piers = hasFacilities(town.district)
    ? []
    : placeSceneryHazards(obstacles).filter(({ kind }) => kind !== "wreck");
  const doors = backDoors(town.district, buildings);
  const onWalls: readonly Point[] = [...piers, ...doors];
  const isClear = ({ at: [x, y, z] }: WindowPlan) =>
    y > 3 || onWalls.every((thing) => planarDistance(thing, { x, z }) > pierReach);
  for (const site of piers) addServicePier(town, site);
  for (const { x, z } of doors) place(town.statics, buildDoor(town), [x, 0, z]);
  const rooms = { dark: windowRoomMaterial(false), lit: windowRoomMaterial(true) };
  const makeFrontage = frontageMaker(town);
  buildings.forEach((building, index) => {
    const frontage = frontageOf(town.district, building);
    const { perch } = roofs[index];
    if (frontage?.kind === "shop" && frontage.index === autoShop) addBlockWithBay(town, building);
    else addBlock(town, building);
    if (perch) addScaffold(town, perch, building.sz);
    addShellTrim(town, building);
    addRoofTop(town, building, frontage);
    addWindows(town, planWindows(town.district, building, frontage).filter(isClear), rooms);
    if (frontage && makeFrontage) addFrontage(town, building, frontage, makeFrontage);
    else
      place(town.statics, buildEntrance(town), [building.x, 0, beforeStreetFace(building, 0)], streetHeading(building));
    addCornerName(town, building);
  });
}
