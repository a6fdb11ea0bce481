import { Group, type Mesh, type Object3D } from "three";
import { meshesOf } from "../../../../src/drawing/shapes/meshes";
import { openingChoreography } from "../../../../src/effects/opening-stage";
import type { CharacterRig } from "../../../../src/models/people/character-rig";
import { type FieldAsset, loadFieldAsset } from "../../../../src/models/people/field-assets";
import { updateFaceLife } from "../../../../src/models/people/heads/face-life";
import { loadHeroPortrait } from "../../../../src/models/people/portraits";
import { animateClassicVehicle } from "../../../../src/models/vehicles/animation";
import { buildVehicleModel } from "../../../../src/models/vehicles/vehicle-model";
import { departureMoments } from "../timings";
import { groundShade, headlamp } from "./lamps";

/** Rovan as he was modelled, with a living face. */
export class FilmRovan {
  private constructor(private readonly man: FieldAsset) {}

  static async load(): Promise<FilmRovan> {
    return new FilmRovan(await loadFieldAsset("rovan", await loadHeroPortrait()));
  }

  get rig(): CharacterRig {
    return this.man.rig;
  }

  get root(): Object3D {
    return this.man.rig.root;
  }

  /** His hair and beard. */
  get groom(): Mesh {
    const groom = meshesOf(this.man.head).find(({ name }) => name.includes("sculpted-groom"));
    if (!groom) throw new Error("Rovan has no hair.");
    return groom;
  }

  /** Call it after each pose. */
  update(dt: number): void {
    updateFaceLife(this.man.head, dt);
    this.man.skin.update(0);
  }
}

/** The films show his motorcycle without its gun. */
export function hideGun(bike: Object3D): void {
  const gun = bike.getObjectByName("vehicle-turret");
  if (gun) gun.visible = false;
}

/** Rovan on his motorcycle, its headlamp on. */
export class FilmRider {
  readonly root = new Group();
  private readonly lamp = headlamp();
  private readonly bike = buildVehicleModel("motorcycle");

  private constructor(readonly rovan: FilmRovan) {
    hideGun(this.bike);
    this.root.add(this.bike, rovan.root, this.lamp, groundShade(2.3, 5.4));
    openingChoreography(rovan.rig, departureMoments.ride);
    rovan.update(0);
  }

  static async load(): Promise<FilmRider> {
    return new FilmRider(await FilmRovan.load());
  }

  update(dt: number, speed: number, headYaw = 0): void {
    animateClassicVehicle(this.bike, dt, speed, 0, false);
    this.rovan.rig.head.rotation.y = headYaw;
    this.rovan.update(dt);
  }
}
