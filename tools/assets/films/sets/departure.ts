import { SpotLight, type WebGLRenderer } from "three";
import { OpeningStage, openingChoreography, tightenOpeningLight } from "../../../../src/effects/opening-stage";
import { departureMoments } from "../timings";
import { groundShade, headlamp } from "./lamps";
import { FilmRovan, hideGun } from "./rovan";
import type { FilmSet } from "./stage";
import { FilmTown } from "./town";

const kerbside = [-4.6, 20] as const;
const { ignition } = departureMoments;
const callEnds = 2.4; // s

/** The staged departure, on Riverside's street. With a second named, he holds its pose while the camera moves on. */
export async function departureSet(renderer: WebGLRenderer, held?: number): Promise<FilmSet> {
  const town = await FilmTown.open(renderer, kerbside, "dusk");
  const rovan = await FilmRovan.load();
  const stage = new OpeningStage();
  const lamp = headlamp();
  stage.rig.root.visible = false; // the modelled man plays his part
  stage.root.add(rovan.root);
  stage.bike.add(lamp, groundShade(2.3, 5.4));
  hideGun(stage.bike);
  const dashboard = new SpotLight(0xffc08a, 9, 5, 0.5, 1, 1.6); // warms his face while he speaks
  dashboard.position.set(-1.5, 2, 0.9);
  dashboard.target.position.set(-0.67, 1.72, -0.78);
  stage.root.add(dashboard, dashboard.target);
  tightenOpeningLight(town.sun);
  town.scene.add(stage.root);
  return {
    scene: town.scene,
    camera: stage.camera,
    pose(seconds, aspect, dt) {
      town.update(seconds, dt);
      const { distance } = stage.update(seconds, aspect);
      openingChoreography(rovan.rig, held ?? seconds);
      rovan.update(dt, seconds < callEnds);
      town.sun.target.position.z = distance;
      lamp.visible = seconds > ignition && !(seconds < ignition + 0.25 && seconds > ignition + 0.12);
    },
  };
}
