// Which files the crowd is made of, and what each must say of itself.

import type { Mesh } from "three";
import { footHeights, framedMesh, inPoses, lower, sculpt } from "./body";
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

export const sculpts = { bulwark, brute, charger, howler, oskid, cycler };
export const authored = { patient, mutant, oskid };
export const regular = zombie;
export const loads = {
  bulwark: { figure: bulwark, build: bulwarkGear },
  charger: { figure: charger, build: chargerGear },
  brute: { figure: brute, build: bruteGear },
  howler: { figure: howler, build: howlerGear },
  colossus: { figure: mutant, build: colossusGear },
};
export type Load = keyof typeof loads;

export async function bodyModel(
  figure: Figure,
  name: string,
  extras: Record<string, number>,
  hasMask: boolean,
  coarseness = 1,
): Promise<Mesh> {
  const clay = figure.clay();
  const body = await sculpt(clay, Math.round(figure.vertices / (coarseness * 1.4) ** 2), figure.fine, coarseness * 1.4);
  const frames = inPoses(body, clay.joints, figure.frames);
  lower(frames, footHeights(frames));
  return framedMesh(
    frames,
    body.surface.triangles,
    body.paint,
    { name, colour: figure.colour, extras },
    hasMask ? body.bare : undefined,
  );
}

export async function gearModel(load: Load, version: number): Promise<Mesh> {
  const { figure, build } = loads[load];
  const clay = figure.clay();
  const harness = new Harness(clay);
  build(harness);
  const gear = harness.finish();
  const frames = inPoses(gear, clay.joints, figure.frames);
  const body = await sculpt(clay, 1200, figure.fine, 2);
  lower(frames, footHeights(inPoses(body, clay.joints, figure.frames)));
  return framedMesh(frames, gear.surface.triangles, gear.paint, {
    name: `${load}-equipment`,
    colour: [1, 1, 1],
    extras: { fieldGearVersion: version },
  });
}
