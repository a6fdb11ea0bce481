import { Group, type Object3D, PerspectiveCamera, type WebGLRenderTarget } from "three";
import type { PreparationStep } from "../core/services/graphics";
import { isWeaponKind, supplyKinds, vehicleKinds, weaponKinds } from "../core/tables";
import {
  compileInPortions,
  drawables,
  revealAll,
  screenLikeTarget,
  warmShaders,
  warmTextures,
  withoutCulling,
  zeroDelay,
} from "../drawing/loading/warming";
import { awaitTextures, filedTextures } from "../drawing/surfaces/textures";
import { streetCarModel } from "../models/vehicles/cars/street-car";
import { buildVehicleModel } from "../models/vehicles/vehicle-model";
import { VehicleWear } from "../models/vehicles/wear";
import { fieldWeaponModel } from "../models/weapons/weapon-model";
import { isFilmShowing } from "../platform/window";
import { renderPasses } from "./draw";
import type { BattlefieldGraphics } from "./graphics";
import type { StepRunner, Warming } from "./preparation";
import { buildPickup } from "./views/pickup-view";

const equipment = [...weaponKinds, ...supplyKinds];

/** What is drawn at once is, with the lights, alone on a layer. */
const portionConfig = { size: 80, layer: 31 } as const;
const overview = { fov: 65, near: 0.1, far: 240, height: 90, back: 85 } as const; // degrees, m

/** Compiles, uploads and draws once all that the street can show, so that no first use stalls a frame. */
export class WarmUp implements Warming {
  /** Every weapon, in the hand and on its crate, and every supply; in the scene only during a pass. */
  private readonly weaponWarmup = new Group();
  /** Every vehicle, parked and ridden. The ridden ones are never released, which keeps the programs of the wear. */
  private readonly vehicleWarmup = new Group();
  private warmedCar: Group | undefined;
  private equipmentPreparation: Promise<void> | undefined;
  private backgroundRevision = -1;
  private backgroundPreparation = Promise.resolve();
  private backgroundEquipmentPreparation: Promise<void> | undefined;

  constructor(private readonly graphics: BattlefieldGraphics) {}

  /** What the scene has only during a pass. */
  private get spares(): Object3D[] {
    return [this.weaponWarmup, this.vehicleWarmup, this.graphics.characters.finisherWarmup];
  }

  get contextLost(): boolean {
    return this.graphics.renderer.getContext().isContextLost();
  }

  get filmShowing(): boolean {
    return isFilmShowing();
  }

  get charactersSettled(): boolean {
    return this.graphics.characters.ready || this.charactersError !== "";
  }

  get charactersError(): string {
    return this.graphics.characters.error;
  }

  async awaitAssets(): Promise<void> {
    await Promise.all([this.graphics.charactersReady, this.graphics.aircraftReady]);
    await awaitTextures();
  }

  workAhead(revision: number): void {
    if (revision !== this.backgroundRevision) {
      this.backgroundRevision = revision;
      this.backgroundPreparation = this.backgroundPreparation
        .then(() => this.compileScene())
        .catch((error) => console.warn("Background shader preparation deferred", error));
    }
    if (!this.charactersSettled) return;
    this.backgroundEquipmentPreparation ??= this.compileEquipment().catch((error) =>
      console.warn("Equipment preparation deferred", error),
    );
  }

  async warmBattlefield(run: StepRunner): Promise<void> {
    const { renderer, scene, camera, characters, layers, occlusion, opening } = this.graphics;
    opening?.root.removeFromParent(); // until the briefing goes on
    const step = async (name: PreparationStep, work: () => unknown): Promise<void> => {
      if (!this.contextLost) await run(name, work);
    };
    await Promise.all([this.backgroundPreparation, this.backgroundEquipmentPreparation, awaitTextures()]);
    await step("equipment", () => this.prepareEquipment());
    await step("equipment", () => this.buildVehicles());
    await step("shaders", () => this.compileScene(this.spares));
    await step("effects", () => characters.prepareFinishers(renderer, camera, scene));
    await step("effects", () => this.withEverythingShown(() => occlusion?.prepareShaders(renderer)));
    await step("shaders", () => warmShaders(renderer));
    await awaitTextures();
    const unnamed = [...layers.threats.labelTextures, ...filedTextures()];
    await step("equipment", () => this.withEverythingShown(() => warmTextures(renderer, scene, unnamed)));
    await step("shaders", () => this.drawEverything());
    await step("effects", () => layers.divineStorm.prepareGpu(renderer, camera, scene));
    await step("effects", () => warmShaders(renderer));
  }

  /** After a failure the next call goes on where this one stopped. */
  private async prepareEquipment(): Promise<void> {
    this.equipmentPreparation ??= this.buildEquipment().catch((error: unknown) => {
      this.equipmentPreparation = undefined;
      throw error;
    });
    await this.equipmentPreparation;
    await this.graphics.characters.prepareFinisherGeometry(); // they may come later than the weapons
  }

  private async buildEquipment(): Promise<void> {
    for (const kind of equipment.slice(this.weaponWarmup.children.length)) {
      await zeroDelay();
      const { group } = buildPickup(kind);
      if (isWeaponKind(kind)) group.add(fieldWeaponModel(kind));
      this.weaponWarmup.add(group);
    }
  }

  /** Not ahead of the assets, like the weapons: which car is built depends on its file. */
  private async buildVehicles(): Promise<void> {
    if (this.warmedCar !== streetCarModel()) this.vehicleWarmup.clear(); // it came after all
    this.warmedCar = streetCarModel();
    for (const kind of vehicleKinds.slice(this.vehicleWarmup.children.length)) {
      await zeroDelay();
      const ridden = buildVehicleModel(kind);
      new VehicleWear().attach(ridden);
      this.vehicleWarmup.add(new Group().add(buildPickup(kind).group, ridden));
    }
  }

  private compileScene(spares: readonly Object3D[] = []): Promise<void> {
    const { renderer, scene, camera } = this.graphics;
    return compileInPortions(renderer, [...scene.children, ...spares], camera, scene);
  }

  private async compileEquipment(): Promise<void> {
    const { renderer, scene, camera, characters } = this.graphics;
    await this.prepareEquipment();
    await this.backgroundPreparation;
    if (!this.filmShowing || this.contextLost) return;
    await compileInPortions(renderer, [this.weaponWarmup, characters.finisherWarmup], camera, scene);
  }

  /** Only while the work is being started, never across a wait: a run that is staged meanwhile finds its own scene. */
  private withEverythingShown<Result>(work: () => Result): Result {
    const { scene } = this.graphics;
    const { spares } = this;
    scene.add(...spares);
    const conceal = revealAll(scene);
    try {
      return work();
    } finally {
      conceal();
      scene.remove(...spares);
    }
  }

  /** Draws all there is off screen, in portions: all at once would hold the page up for long. Then the view on it. */
  private async drawEverything(): Promise<void> {
    const { renderer, scene, lights } = this.graphics;
    const target = screenLikeTarget(renderer);
    const untilDrawn = async () => {
      if (!this.contextLost) await renderer.readRenderTargetPixelsAsync(target, 0, 0, 1, 1, new Uint8Array(4));
    };
    const all = [...drawables([scene, ...this.spares])];
    for (const light of lights.root.children) light.layers.enable(portionConfig.layer); // they shine on every portion
    try {
      for (let next = 0; next < all.length && !this.contextLost; next += portionConfig.size) {
        const portion = all.slice(next, next + portionConfig.size);
        this.withEverythingShown(() => this.drawPortion(portion, target));
        await untilDrawn();
      }
      this.graphics.draw();
      await untilDrawn();
    } finally {
      target.dispose();
    }
  }

  /** As seen from above the town, in view or not. */
  private drawPortion(portion: readonly Object3D[], target: WebGLRenderTarget): void {
    const { renderer, scene } = this.graphics;
    const previous = renderer.getRenderTarget();
    const camera = new PerspectiveCamera(overview.fov, 1, overview.near, overview.far);
    camera.position.set(0, overview.height, overview.back);
    camera.lookAt(0, 0, 0);
    camera.layers.set(portionConfig.layer);
    for (const object of portion) object.layers.enable(portionConfig.layer);
    renderer.setRenderTarget(target);
    try {
      withoutCulling(scene, () => renderPasses(this.graphics, camera));
    } finally {
      renderer.setRenderTarget(previous);
      for (const object of portion) object.layers.disable(portionConfig.layer);
    }
  }
}
