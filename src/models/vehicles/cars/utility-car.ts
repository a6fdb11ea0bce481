/*
 * Builds a plain car from coloured plates and drums and adds it straight to the given group.
 * Pieces on the centre line go in first, then one side's wheels and lamp with their mirror images.
 */
import type { Group } from "three";
import { tipSideways } from "../../../drawing/measures";
import { addPieces, mirrored } from "../../../drawing/shapes/pieces";
import { drum, plate } from "../armor-parts";

const paint = { body: 0xd5b653, cabin: 0x798487, pane: 0x8badb8, bumper: 0x434c4d, tyre: 0x282f2e, lamp: 0xfcf5c0 };

/** Stands in for the street car while its file is missing. Nothing on it moves. */
export function buildUtilityCar(root: Group): void {
  // The side pane is 1.87 wide against the cabin's 1.85, so it shows by 0.01 on either side.
  addPieces(root, [
    plate(paint.body, [2.2, 0.8, 4], [0, 0.7, 0]),
    plate(paint.cabin, [1.85, 0.65, 1.9], [0, 1.25, -0.25]),
    plate(paint.pane, [1.7, 0.45, 0.06], [0, 1.33, 0.73]),
    plate(paint.pane, [1.87, 0.3, 1.3], [0, 1.32, -0.25]),
    ...[-2.02, 2.02].map((z) => plate(paint.bumper, [2.3, 0.35, 0.16], [0, 0.55, z])),
  ]);
  addPieces(
    root,
    mirrored([
      ...[-1.3, 1.25].flatMap((z) => [
        drum(paint.tyre, 0.47, 0.25, [1.05, 0.43, z], tipSideways),
        drum(paint.cabin, 0.22, 0.28, [1.05, 0.43, z], tipSideways),
      ]),
      plate(paint.lamp, [0.4, 0.2, 0.08], [0.75, 0.82, 2.04]),
    ]),
  );
}
