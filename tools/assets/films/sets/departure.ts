/*
 * Puts a town, a man, the opening's stage with its bike and a few fires into one scene, and
 * returns a `pose` that sets all of it for a given second. Until `walk` he listens: the stage is
 * turned half round, his outline and locks are shown, and the camera stands at his shoulder. After
 * that the camera eases into the opening's own view, which it reaches at `ride`. The opening's
 * code runs first in each pose, because the changes made here build on what it has set.
 */
import { MathUtils, type Object3D, type PerspectiveCamera, type WebGLRenderer } from "three";
import { FuelFire } from "../../../../src/effects/fire/fuel-fire";
import {
  OpeningStage,
  openingCamera,
  openingChoreography,
  tightenOpeningLight,
} from "../../../../src/effects/opening-stage";
import { departureMoments } from "../timings";
import { backlitLocks } from "./hair";
import { groundShade, headlamp } from "./lamps";
import { outlineOf } from "./outline";
import { FilmRovan, hideGun } from "./rovan";
import type { FilmSet } from "./stage";
import { FilmTown } from "./town";

const { lerp, smoothstep } = MathUtils;

const kerbside = [-4.6, 20] as const;
const { walk, ignition, ride } = departureMoments;
/** What burns before him while he listens. */
const fires = [
  [-10.8, -20.4, 1.6],
  [-9.4, -22.6, 1.9],
  [-12.4, -23, 1.7],
  [-17, -33, 2],
  [-5.5, -37, 2],
] as const; // x, z, m

/** Over his shoulder while he listens, then from the road on which he leaves. */
function film(camera: PerspectiveCamera, seconds: number, aspect: number, distance: number): void {
  // Before `ride` the opening's camera is held at its view for that second, so the shot from the
  // road leads up to it without a jump.
  openingCamera(camera, Math.max(seconds, ride), aspect, distance);
  const isTall = aspect < 1;
  if (seconds < walk) {
    const share = seconds / walk;
    camera.fov = isTall ? 42 : 30;
    camera.position.set(lerp(1.62, 1.55, share), 1.8, lerp(1.95, 1.85, share));
    if (isTall) camera.position.x -= 0.1;
    // Radians from straight along -z towards -x: 0.4 is about 23 degrees.
    const bearing = isTall ? 0.52 : 0.4;
    camera.lookAt(
      camera.position.x - Math.sin(bearing),
      camera.position.y + 0.01,
      camera.position.z - Math.cos(bearing),
    );
  } else if (seconds < ride) {
    // The slide begins a second before the cut, so the camera is already moving when this shot
    // starts; the offset has shrunk to 0 at `ride`.
    camera.position.x -= 0.9 * (1 - smoothstep(seconds, walk - 1, ride));
    camera.lookAt(isTall ? 0.4 * (smoothstep(seconds, walk, 4.5) - 1) : 0, 0.95, 0); // an upright picture follows him
  }
  camera.updateProjectionMatrix();
}

/** Shows the camera his profile. */
function bowToRadio(head: Object3D): void {
  // The turn is absolute, but the height is lowered from where it stands, so the head has to be
  // posed anew before each call or it would sink further every time.
  head.rotation.set(0.16, -1.05, 0, "YXZ");
  head.position.y -= 0.05;
}

/** The staged departure, on Riverside's street. */
export async function departureSet(renderer: WebGLRenderer): Promise<FilmSet> {
  const town = await FilmTown.open(renderer, kerbside, "dusk");
  const rovan = await FilmRovan.load();
  const stage = new OpeningStage();
  const lamp = headlamp();
  const standAgainstLight = outlineOf(rovan.root);
  const locks = backlitLocks(rovan.groom);
  rovan.groom.add(locks);
  const fire = new FuelFire();
  const patches = fires.map(([x, z, radius]) => ({ x, z, radius, remaining: 9, dps: 0, source: "barrel" as const }));
  // Given once; afterwards `pose` only advances the flames by `dt`.
  fire.setState([], patches, false, false);
  stage.rig.root.visible = false; // the modelled man plays his part
  stage.root.add(rovan.root);
  stage.bike.add(lamp, groundShade(2.3, 5.4));
  hideGun(stage.bike);
  tightenOpeningLight(town.sun);
  town.scene.add(stage.root, fire.root);
  return {
    scene: town.scene,
    camera: stage.camera,
    pose(seconds, aspect, dt) {
      const isListening = seconds < walk;
      town.update(seconds, dt);
      fire.update(dt);
      const { distance } = stage.update(seconds, aspect);
      // Poses the whole rig, so the bowed head must come after it and the man's own update after
      // both.
      openingChoreography(rovan.rig, seconds);
      if (isListening) bowToRadio(rovan.rig.head);
      rovan.update(dt);
      standAgainstLight(isListening);
      locks.visible = isListening;
      stage.root.rotation.y = isListening ? Math.PI : 0; // towards the fires
      film(stage.camera, seconds, aspect, distance);
      // The light's aim travels with him along the street.
      town.sun.target.position.z = distance;
      // The lamp catches, fails and catches again: lit 0.1 s after ignition, dark at 0.2 s, lit
      // for good from 0.25 s.
      lamp.visible = seconds > ignition && !(seconds < ignition + 0.25 && seconds > ignition + 0.12);
    },
  };
}
