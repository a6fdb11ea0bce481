// Which bodies and loads the crowd is made of, and how each becomes a model.
import { type Mesh, Vector3 } from "three";
import { reshapeVertex } from "../../../src/models/crowd/reshape";
import { type Frame, footHeights, framedMesh, inPoses, lower, sculpt } from "./body";
import { brute, cycler } from "./brute";
import { bulwark } from "./bulwark";
import { charger } from "./charger";
import { bruteGear, bulwarkGear, chargerGear, colossusGear, howlerGear } from "./equipment";
import type { Figure } from "./figure";
import { Harness } from "./gear";
import { howler } from "./howler";
import { mutant } from "./mutant";
import { oskid } from "./oskid";
import { patient, zombie } from "./zombie";

export const walker = zombie;
export const authored = { patient, mutant, oskid };
export const sculpts = { bulwark, brute, charger, howler, oskid, cycler };
/** Each with the figure that carries it. */
export const loads = {
  bulwark: { figure: bulwark, build: bulwarkGear },
  charger: { figure: charger, build: chargerGear },
  brute: { figure: brute, build: bruteGear },
  howler: { figure: howler, build: howlerGear },
  colossus: { figure: mutant, build: colossusGear },
};
export type Load = keyof typeof loads;

const standInVertices = 800; // enough to find out how high a body's feet are

/** A sculpt says where its own colours show. */
export async function bodyModel(
  name: string,
  figure: Figure,
  extras: Record<string, number>,
  isSculpt: boolean,
  coarseness = 1,
): Promise<Mesh> {
  const clay = figure.clay();
  const body = await sculpt(clay, Math.round(figure.vertices / coarseness ** 2), figure.fine, coarseness);
  const frames = inPoses(body, clay.joints, figure.frames);
  lower(frames, footHeights(frames));
  const marks = { name, colour: figure.colour, extras };
  return framedMesh(frames, body.surface.triangles, body.paint, marks, isSculpt ? body.bare : undefined);
}

export async function gearModel(load: Load, version: number): Promise<Mesh> {
  const { figure, build } = loads[load];
  const clay = figure.clay();
  const harness = new Harness(clay);
  build(harness);
  const gear = harness.finish();
  const frames = inPoses(gear, clay.joints, figure.frames);
  const carrier = await sculpt(clay, standInVertices, figure.fine, 2);
  lower(frames, footHeights(inPoses(carrier, clay.joints, figure.frames)));
  if (load === "colossus") reshape(frames);
  const marks = { name: `${load}-equipment`, colour: [1, 1, 1], extras: { fieldGearVersion: version } } as const;
  return framedMesh(frames, gear.surface.triangles, gear.paint, marks);
}

/** The game makes the colossus out of the mutant, so its load changes in the same way. */
function reshape(frames: readonly Frame[]): void {
  const point = new Vector3();
  for (const { positions } of frames) {
    for (let at = 0; at < positions.length; at += 3) {
      reshapeVertex(point.fromArray(positions, at), "colossus").toArray(positions, at);
    }
  }
}
