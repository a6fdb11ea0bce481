import { Group } from "three";
import type { Obstacle } from "../../core/district-layout";
import { notBuilt } from "../../core/not-built";

/** Wrecks, roadblocks, debris and the distant city. The layout's obstacles already hold the buses and barriers. */
export function buildAftermath(district: number, obstacles: readonly Obstacle[]): Group {
  return notBuilt("buildAftermath", new Group());
}
