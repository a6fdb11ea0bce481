// Everything that makes one of the crowd's bodies.
import type { FineRanges } from "./body";
import type { Clay } from "./clay";
import type { BodyPose, Triple } from "./skeleton";

export interface Figure {
  clay: () => Clay;
  frames: readonly BodyPose[];
  fine: FineRanges;
  vertices: number;
  /** Linear, of the skin where the clay leaves it to the material. */
  colour: Triple;
}
