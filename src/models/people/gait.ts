import { MathUtils } from "three";

/** Where a foot is: along the way of travel from under the hip, and above the ground, in metres. */
export interface FootStep {
  travel: number;
  lift: number;
}

const footConfig = { stance: 0.56, highestLift: 0.17, liftPerStride: 0.25 } as const; // of the cycle, m, share

/** The planted foot slides back at a constant speed, and swings forward for the rest of the cycle. */
export function footCycle(phase: number, strideLength: number, out: FootStep): FootStep {
  const { stance, highestLift, liftPerStride } = footConfig;
  const cycle = MathUtils.euclideanModulo(phase / (2 * Math.PI), 1);
  if (cycle < stance) {
    out.travel = (0.5 - cycle / stance) * strideLength;
    out.lift = 0;
    return out;
  }
  const swing = (cycle - stance) / (1 - stance);
  out.travel = (MathUtils.smootherstep(swing, 0, 1) - 0.5) * strideLength;
  out.lift = Math.sin(Math.PI * swing) * Math.min(highestLift, liftPerStride * strideLength);
  return out;
}
