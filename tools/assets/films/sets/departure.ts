import type { WebGLRenderer } from "three";
import { OpeningStage, openingChoreography, tightenOpeningLight } from "../../../../src/effects/opening-stage";
import { headlamp } from "./lamps";
import { FilmRovan } from "./rovan";
import type { FilmSet } from "./stage";
import { FilmTown } from "./town";

const kerbside = [-6.5, 21] as const;
const ignition = 7.5; // s
const callEnds = 2.4; // s

/** The staged departure, on Riverside's street. */
export async function departureSet(renderer: WebGLRenderer): Promise<FilmSet> {
  const town = await FilmTown.open(renderer, kerbside, "dusk");
  const rovan = await FilmRovan.load();
  const stage = new OpeningStage();
  const lamp = headlamp();
  stage.rig.root.visible = false; // the modelled man plays his part
  stage.root.add(rovan.root);
  stage.bike.add(lamp.root);
  tightenOpeningLight(town.sun);
  town.scene.add(stage.root);
  return {
    scene: town.scene,
    camera: stage.camera,
    pose(seconds, aspect, dt) {
      town.update(seconds, dt);
      const { distance } = stage.update(seconds, aspect);
      openingChoreography(rovan.rig, seconds);
      rovan.update(dt, seconds < callEnds);
      town.sun.target.position.z = distance;
      const lit = seconds > ignition && !(seconds < ignition + 0.25 && seconds > ignition + 0.12);
      lamp.root.visible = lit;
    },
  };
}
