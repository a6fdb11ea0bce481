import { DirectionalLight, HemisphereLight, PerspectiveCamera, Scene, type WebGLRenderer } from "three";
import { createCompanion } from "../../../../src/combat/companion/companion";
import { CompanionModel } from "../../../../src/models/companion/companion-model";
import { loadFieldAsset } from "../../../../src/models/people/field-assets";
import { poseHero } from "../../../../src/models/people/hero-pose";
import { loadHeroPortrait } from "../../../../src/models/people/portraits";
import { studioReflections } from "./arsenal";
import { fillPicture } from "./framing";
import type { FilmSet } from "./stage";

function lamp(color: number, intensity: number, x: number, y: number, z: number): DirectionalLight {
  const light = new DirectionalLight(color, intensity);
  light.position.set(x, y, z);
  return light;
}

/** Between a warm lamp and a teal and an ember rim, before nothing. */
function portraitScene(renderer: WebGLRenderer): Scene {
  const scene = new Scene();
  scene.environment = studioReflections(renderer);
  scene.environmentIntensity = 0.5;
  return scene.add(
    lamp(0xffeedd, 2.5, -1.2, 1.3, 2),
    lamp(0x5fe0c8, 5, 1.6, 0.7, -1.4),
    lamp(0xff7a38, 5, -1.7, 0.4, -1.2),
    new HemisphereLight(0xbfe0e4, 0x22282a, 0.5),
  );
}

/** The night of the victory card: a moon behind his right shoulder, a burning street behind the other. */
function nightScene(renderer: WebGLRenderer): Scene {
  const scene = new Scene();
  scene.environment = studioReflections(renderer);
  scene.environmentIntensity = 0.05;
  return scene.add(
    lamp(0xffd9b8, 0.25, 0.6, 0.6, 2),
    lamp(0x8fe8d4, 7, -1.5, 1.6, -1.6),
    lamp(0xff7a38, 12, 1.6, 0.2, -1.3),
    new HemisphereLight(0x5fa79c, 0xc05a22, 0.45),
  );
}

/** Wobbin waves. */
export function wobbinSet(renderer: WebGLRenderer): FilmSet {
  const scene = nightScene(renderer);
  const camera = new PerspectiveCamera(20, 1, 0.1, 50);
  const wobbin = new CompanionModel();
  wobbin.update({ ...createCompanion(0, 1), phase: "active", greeting: 1 }, 0.5);
  wobbin.halo.visible = false;
  const [raised, resting] = wobbin.figure.arms;
  raised.rotation.set(0, 0, -2.35);
  resting.rotation.set(-0.2, 0, 0.35);
  scene.add(wobbin.root);
  camera.position.set(-0.42, 0.1, 1).setLength(6);
  camera.lookAt(0, 0, 0);
  fillPicture(camera, wobbin.body, 0.94);
  return { scene, camera };
}

/** Rovan's head and shoulders. */
export async function rovanSet(renderer: WebGLRenderer): Promise<FilmSet> {
  const scene = portraitScene(renderer);
  const camera = new PerspectiveCamera(16, 1, 0.1, 50);
  const { rig, skin } = await loadFieldAsset("rovan", await loadHeroPortrait());
  poseHero(rig, 0, false, false);
  skin.update();
  rig.root.rotation.y = -0.32;
  rig.head.rotation.y += 0.22;
  scene.add(rig.root);
  camera.position.set(0, 1.8, 2.15);
  camera.lookAt(0, 1.78, 0);
  return { scene, camera };
}
