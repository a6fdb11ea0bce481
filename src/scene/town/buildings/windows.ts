import { Group, type Material, PlaneGeometry } from "three";
import type { Building } from "../../../core/street/district-layout";
import { quarterTurn, sides, upTo } from "../../../drawing/measures";
import { addBox, addBoxes, addShape, place } from "../../../drawing/shapes/placing";
import type { TownBuild } from "../town-build";
import type { Frontage } from "./frontage";
import { windowSize } from "./window-room";

const floorConfig = { height: 2.3, firstWindow: 1.7, raiseOverShop: 0.85, leastLintel: 0.2 } as const;
const columns = [-1, 0, 1] as const;
const faces = sides.flatMap((side) => [
  { axis: "z", side, heading: side > 0 ? 0 : Math.PI },
  { axis: "x", side, heading: side * quarterTurn },
]);

const windowPane = new PlaneGeometry(windowSize.width, windowSize.height);

export interface WindowPlan {
  at: [x: number, y: number, z: number];
  heading: number;
  lit: boolean;
  boarded: boolean;
}

export interface RoomMaterials {
  dark: Material;
  lit: Material;
}

/** Nothing where the frontage takes the wall. */
function heightOverFrontage(
  frontage: Frontage,
  floor: number,
  height: number,
  buildingHeight: number,
): number | undefined {
  const raised = height + floorConfig.raiseOverShop;
  const fits = raised + windowSize.height / 2 < buildingHeight - floorConfig.leastLintel;
  return frontage.kind === "shop" && floor > 0 && fits ? raised : undefined;
}

/** Three windows a floor on every face, but where a frontage or the door is. */
export function planWindows(district: number, building: Building, frontage?: Frontage): WindowPlan[] {
  const { x, z, w, d, h, sx, sz, slot } = building;
  return upTo(Math.floor(h / floorConfig.height)).flatMap((floor) =>
    faces.flatMap(({ axis, side, heading }) => {
      const usual = floorConfig.firstWindow + floorConfig.height * floor;
      const streetFace = axis === "z" && side === -sz;
      const fronted = frontage?.onSide ? axis === "x" && side === -sx : streetFace;
      const hasDoor = !frontage && streetFace && floor === 0;
      const y = frontage && fronted ? heightOverFrontage(frontage, floor, usual, h) : usual;
      if (y === undefined) return [];
      return (hasDoor ? sides : columns).map(
        (column): WindowPlan => ({
          at:
            axis === "z"
              ? [x + (column * w) / 4, y, z + (side * d) / 2]
              : [x + (side * w) / 2, y, z + (column * d) / 4],
          heading,
          lit: (column + floor + slot) % 5 === 0,
          boarded: axis === "z" && (7 * floor + column + slot + district + 3) % 4 === 0,
        }),
      );
    }),
  );
}

/** A pane in its frame; +z points out of the wall. */
function facadeWindow(room: Material, frame: Material): Group {
  const group = new Group();
  group.name = "recessed-facade-window";
  addShape(group, windowPane, room, [1, 1, 1], [0, 0, 0.072]);
  addBoxes(group, [
    [frame, [0.08, 1.3, 0.16], [-0.83, 0, 0.1]],
    [frame, [0.08, 1.3, 0.16], [0.83, 0, 0.1]],
    [frame, [1.74, 0.08, 0.16], [0, 0.64, 0.1]],
    [frame, [0.045, 1.2, 0.12], [0, 0, 0.1]],
  ]);
  return group;
}

export function addWindows({ statics, material }: TownBuild, plans: readonly WindowPlan[], rooms: RoomMaterials): void {
  for (const { at, heading, lit, boarded } of plans) {
    const opening = place(statics, facadeWindow(lit ? rooms.lit : rooms.dark, material(0x647578)), at, heading);
    addBox(opening, material(0xbfc4bb), [1.85, 0.12, 0.28], [0, -0.65, 0.14]);
    if (!boarded) continue;
    addBoxes(opening, [
      [material(0x101c24), [1.1, 0.9, 0.045], [0, 0, 0.085]],
      [material(0x8d806d), [1.85, 0.16, 0.07], [0, 0, 0.14], [0, 0, 0.34]],
      [material(0x6f7166), [1.8, 0.14, 0.06], [0, -0.3, 0.16]],
    ]);
  }
}
