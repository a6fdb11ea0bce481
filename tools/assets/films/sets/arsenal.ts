/*
 * Builds a lit scene and a camera for one weapon or vehicle. The model is made and tilted, the
 * camera gets a fixed direction and is moved until the model fills the picture, and then the
 * model's vertices are measured. Those measures set the distance of the lamps, the width of the
 * ground and, under a weapon, its height, so that small and large kinds are lit alike. What metal
 * mirrors is a room of bright boxes, rendered once and shared by later scenes.
 */
import {
  BoxGeometry,
  CircleGeometry,
  Color,
  HemisphereLight,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  type Object3D,
  PerspectiveCamera,
  PMREMGenerator,
  Scene,
  SpotLight,
  type Texture,
  Vector3,
  type WebGLRenderer,
} from "three";
import { isWeaponKind, type VehicleKind, type WeaponKind } from "../../../../src/core/tables";
import type { Triple } from "../../../../src/drawing/measures";
import { loadStreetCar } from "../../../../src/models/vehicles/cars/street-car";
import { buildVehicleModel } from "../../../../src/models/vehicles/vehicle-model";
import { fieldWeaponModel } from "../../../../src/models/weapons/weapon-model";
import { fillPicture } from "./framing";
import type { FilmSet } from "./stage";

type Equipment = WeaponKind | VehicleKind;

const night = 0x04080a;
const lens = { fov: 22, aspect: 1.6 } as const;
const slung: readonly Equipment[] = ["axe", "sword", "mace", "saber", "chainsaw"];
const flat: readonly Equipment[] = ["axe", "sword"];
const weaponTurn = { lift: 0.12, slungLift: 0.42, roll: -1.1, gap: 0.16 } as const; // rad; m over the ground

/** Lamps that are seen in metal. */
const softboxes: [color: number, brightness: number, at: Triple, size: Triple][] = [
  [0xfff0dc, 9, [0, 9, 2], [9, 0.2, 3]],
  [0x74e0cc, 7, [9, 3.5, -5], [0.2, 4, 7]],
  [0xff8a4a, 6, [-9, 2, -4], [0.2, 3, 5]],
  [0xcfe4ea, 2.6, [-5, 4, 9], [5, 3, 0.2]],
];

/**
 * Made with the first renderer and returned to every later caller, whichever renderer it passes;
 * so one run should keep to a single renderer, whose context holds the texture.
 */
let reflections: Texture | undefined;

export function studioReflections(renderer: WebGLRenderer): Texture {
  if (reflections) return reflections;
  const room = new Scene();
  room.background = new Color(0x0b1214);
  for (const [color, brightness, at, size] of softboxes) {
    // Multiplied beyond white: the first lamp's red of 1 becomes 9. The material is unlit, so that
    // brightness goes straight into the reflections.
    const material = new MeshBasicMaterial({ color: new Color(color).multiplyScalar(brightness) });
    const lamp = new Mesh(new BoxGeometry(...size), material);
    lamp.position.set(...at);
    room.add(lamp);
  }
  reflections = new PMREMGenerator(renderer).fromScene(room, 0.02).texture;
  return reflections;
}

function spot(color: number, intensity: number, from: Vector3, reach: number, angle: number): SpotLight {
  // Light falls off with the square of the distance, and this factor cancels it: from 3 or from 30
  // units away the origin gets the same intensity. A distance of 0 sets no cut-off.
  const light = new SpotLight(color, intensity * reach * reach, 0, angle, 1, 2);
  light.position.copy(from).setLength(reach);
  return light;
}

async function equipmentModel(kind: Equipment): Promise<Object3D> {
  if (isWeaponKind(kind)) {
    const model = fieldWeaponModel(kind);
    // Slung kinds tip by 0.42 rad, about 24 degrees, the rest by 0.12, about 7.
    model.rotation.x = -(slung.includes(kind) ? weaponTurn.slungLift : weaponTurn.lift);
    if (flat.includes(kind)) model.rotation.z = weaponTurn.roll; // or its blade shows only the edge
    return model;
  }
  if (kind === "car") await loadStreetCar();
  return buildVehicleModel(kind);
}

/** One piece of equipment on the dark ground that all of them share, between a teal and an ember lamp. */
export async function arsenalSet(kind: Equipment, renderer: WebGLRenderer): Promise<FilmSet> {
  const scene = new Scene();
  const camera = new PerspectiveCamera(lens.fov, lens.aspect, 0.1, 200);
  const model = await equipmentModel(kind);
  scene.add(model);
  // Only the direction counts, since the next line sets the length and the framing then changes
  // the distance. Weapons are seen from the right, vehicles from the left.
  camera.position.set(isWeaponKind(kind) ? 1 : -1, isWeaponKind(kind) ? 0.26 : 0.36, isWeaponKind(kind) ? 0.5 : 1.15);
  camera.position.setLength(10);
  camera.lookAt(0, 0, 0);
  // Has to come before the measuring: it also updates the model's world matrices, which the loop
  // below reads. The model's middle ends up 2% of the picture's height below the centre.
  fillPicture(camera, model, 0.8, -0.04);

  // The lowest height, and the farthest distance from the origin: a radius, not a width. Every
  // third vertex is taken, which makes both close estimates.
  const bounds = { low: Infinity, size: 0 };
  const corner = new Vector3();
  model.traverseVisible((node) => {
    if (!(node instanceof Mesh)) return;
    const { position } = node.geometry.attributes;
    for (let index = 0; index < position.count; index += 3) {
      node.getVertexPosition(index, corner).applyMatrix4(node.matrixWorld);
      bounds.low = Math.min(bounds.low, corner.y);
      bounds.size = Math.max(bounds.size, corner.length());
    }
  });
  const reach = 3 * bounds.size;
  const ground = new Mesh(
    new CircleGeometry(40 * bounds.size, 48).rotateX(-Math.PI / 2),
    new MeshLambertMaterial({
      color: 0x2a383c,
    }) /* it must not shine, or it would take another colour from each side */,
  );
  // A weapon hovers: with its lowest point at -0.3 the ground lies at -0.46. Vehicles keep the
  // ground at 0.
  ground.position.y = isWeaponKind(kind) ? bounds.low - weaponTurn.gap : 0;
  ground.receiveShadow = true;

  // Mirrors the lamps with the camera, so the key light comes from its side and the teal one from
  // the opposite side, behind the model.
  const side = camera.position.x > 0 ? 1 : -1;
  const key = spot(0xfff1e0, 4.6, new Vector3(side * 0.5, 1.5, 1.2), reach, 0.42);
  key.castShadow = true;
  key.shadow.mapSize.setScalar(2048);
  key.shadow.radius = 5;
  key.shadow.normalBias = 0.02;
  // The shadow's range grows with the lamp's distance: a size of 2 gives a reach of 6 and a range
  // from 1.8 to 18.
  key.shadow.camera.near = 0.3 * reach;
  key.shadow.camera.far = 3 * reach;
  const teal = spot(0x5fe0c8, 5, new Vector3(-side * 1.2, 0.8, -0.9), reach, 0.5);
  const ember = spot(0xff7a38, 5, new Vector3(side * 1.3, 0.45, -1), reach, 0.5);
  scene.add(ground, key, teal, ember, new HemisphereLight(0x9fc4cc, 0x0a0f11, 0.25));
  scene.background = new Color(night);
  scene.environment = studioReflections(renderer);
  scene.environmentIntensity = 0.75;
  return { scene, camera };
}
