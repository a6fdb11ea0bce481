import { MathUtils } from "three";

/** The way of a chain or a track: two straights, joined by half circles. */
export interface LinkLoop {
  straight: number; // m
  bend: number; // m, the radius
}

const place = { along: 0, out: 0, turn: 0 };

export function loopLength({ straight, bend }: LinkLoop): number {
  return 2 * (straight + Math.PI * bend);
}

/** Where a link lies, from the start of the loop's long axis, and how far it has turned. Good until the next call. */
export function placeOnLoop(loop: LinkLoop, distance: number): Readonly<typeof place> {
  const { straight, bend } = loop;
  const half = loopLength(loop) / 2;
  // The way back is the way out, turned half round.
  const back = MathUtils.euclideanModulo(distance, 2 * half) >= half;
  const gone = MathUtils.euclideanModulo(distance, 2 * half) - (back ? half : 0);
  const run = Math.min(gone, straight);
  place.turn = (gone - run) / bend + (back ? Math.PI : 0);
  place.along = (back ? straight - run : run) + bend * Math.sin(place.turn);
  place.out = bend * Math.cos(place.turn);
  return place;
}
