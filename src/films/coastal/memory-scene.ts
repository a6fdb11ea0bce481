/*
 * Sets up the harbour scene and draws it for any second of the film. `update` turns the time into
 * a staging and places hero, companion, boat, water and camera by it; `render` calls `update`,
 * then lets the stills draw the frame or draws the live scene itself. Callers wait for `ready`,
 * which covers the horizon, the hero's face, the stills and the shaders. Loading goes on while the
 * scene may already be disposed of, so the loaders look at the shared `disposed` flag after their
 * waits.
 */
import {
  Color,
  DirectionalLight,
  DoubleSide,
  EquirectangularReflectionMapping,
  Fog,
  HemisphereLight,
  Light,
  MathUtils,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  type Object3D,
  PerspectiveCamera,
  PlaneGeometry,
  PMREMGenerator,
  RingGeometry,
  Scene,
  SRGBColorSpace,
  type Texture,
  TextureLoader,
  Vector2,
  type WebGLRenderer,
  type WebGLRenderTarget,
} from "three";
import { createCompanion } from "../../combat/companion/companion";
import type { GraphicsService } from "../../core/services/graphics";
import { districts } from "../../core/tables";
import { withLoadLimit } from "../../drawing/loading/asset-queue";
import { isMesh } from "../../drawing/shapes/meshes";
import { disposePartTree } from "../../drawing/shapes/parts";
import { addBox } from "../../drawing/shapes/placing";
import { awaitTextures } from "../../drawing/surfaces/textures";
import { LakeshoreRescueCraft } from "../../effects/set-pieces/rescues/rescue-craft";
import { type CoastalMission, coastalConfig } from "../../missions/field/coastal";
import { CompanionModel } from "../../models/companion/companion-model";
import { updateFaceLife } from "../../models/people/heads/face-life";
import { buildFieldHead } from "../../models/people/heads/field-head";
import { loadHeroPortrait } from "../../models/people/portraits";
import { BattlefieldGraphics } from "../../scene/graphics";
import { AmbientDepth } from "../../scene/light/ambient-depth";
import { createLakeWater, type LakeWater } from "../../scene/town/edge/lake";
import { captionAt } from "../film";
import { buildCoastalHero, poseCoastalHero } from "./coastal-hero";
import { buildGangway, buildHarbourPier } from "./harbour-pier";
import { type CoastalStaging, coastalCamera, coastalStaging } from "./staging";
import { CoastalStillArt } from "./still-art";
import { coastalMemory, coastalMemoryShot } from "./story";

const { clamp, smoothstep } = MathUtils;
const { duration, beats } = coastalMemory;

const longestStep = 0.05; // s
const haze = { color: 0xbfc8c3, near: 70, far: 180 } as const; // m
const reflection = { street: 0.35, horizon: 0.75, sky: 0.8 } as const;
const horizonPath = "./textures/coastal-horizon-v1.webp";
const wobbin = { scale: 0.46, height: 0.68, bob: 0.035 } as const; // m

function sunlight(): DirectionalLight {
  // The shadow camera covers 24 by 24 metres around the light's line to the pier, so with 1024
  // texels a side each texel is about 2.3 cm wide. A wider box would blur the shadows.
  const sun = new DirectionalLight(0xffecd3, 3.1);
  sun.position.set(-14, 25, 33);
  sun.target.position.set(0, 0, 40);
  sun.castShadow = true;
  sun.shadow.mapSize.setScalar(1024);
  sun.shadow.normalBias = 0.02;
  Object.assign(sun.shadow.camera, { left: -12, right: 12, top: 12, bottom: -12, near: 1, far: 80 });
  return sun;
}

/** The town's water, out to the horizon. */
function openWater(): LakeWater {
  const water = createLakeWater(districts.portDover, true);
  // The mesh is about to lose its first geometry, and after that nothing here could free it.
  water.mesh.geometry.dispose();
  water.mesh.geometry = new PlaneGeometry(180, 140, 96, 64);
  water.mesh.position.z = 108;
  return water;
}

function addBeacon(scene: Scene): Mesh {
  const box = new MeshStandardMaterial({ name: "beacon", color: 0x223033, roughness: 0.6, metalness: 0.3 });
  const screen = new MeshStandardMaterial({ name: "beacon-screen", color: 0x8ff0dc, emissive: 0x56d9c0 });
  addBox(scene, box, [0.9, 1.1, 0.62], [-2.7, 0.54, 38.3]);
  addBox(scene, screen, [0.64, 0.28, 0.02], [-2.7, 0.87, 38.64]);
  const projection = new Mesh(
    new RingGeometry(0.35, 0.37, 48),
    new MeshBasicMaterial({ color: 0x97e9d8, transparent: true, opacity: 0.45, side: DoubleSide, depthWrite: false }),
  );
  projection.position.set(-2.7, 1.45, 38.7);
  scene.add(projection);
  return projection;
}

function companionRecord() {
  const record = createCompanion(0, 611, 3);
  return Object.assign(record, { phase: "active", remaining: 60, attacks: 1, x: -2, z: 39.4, angle: 0.4 } as const);
}

/** The harbour in the morning: drawn live, or hidden behind the film's stills while all of them are there. */
export class CoastalMemoryScene {
  readonly scene = new Scene();
  readonly camera = new PerspectiveCamera(42, 1, 0.08, 2000);
  readonly hero = buildCoastalHero();
  readonly companion = new CompanionModel();
  readonly craft = new LakeshoreRescueCraft(true);
  readonly stills: CoastalStillArt | undefined;
  /** Settles once the scene can draw. */
  readonly ready: Promise<void>;
  private readonly water = openWater();
  private readonly gangway = buildGangway();
  /**
   * Field initialisers run in order, so `scene` has to be declared above this line. The beacon's
   * ring is kept because `update` turns, scales and hides it.
   */
  private readonly projection = addBeacon(this.scene);
  private readonly depth: AmbientDepth | undefined;
  private readonly wobbin = companionRecord();
  /**
   * The craft is driven by this record rather than by a played mission; `sail` rewrites its phase
   * and progress from the film's time.
   */
  private readonly mission: CoastalMission = {
    phase: "shore",
    beacon: { x: 0, z: 40 },
    shore: { x: 0, z: 42 },
    progress: 0,
    blocked: "",
    voyage: "boarding",
  };
  private face: Object3D | undefined;
  private horizon: Texture | undefined;
  private reflections: WebGLRenderTarget | undefined;
  private previous = 0; // s
  private departed = false;
  private disposed = false;
  private readonly size = new Vector2();
  private readonly drawnSize = new Vector2();

  constructor(
    private readonly renderer: WebGLRenderer,
    environment: Texture | null,
    withStills = true,
  ) {
    const { scene } = this;
    scene.name = "Wobbin-coastal-memory-film";
    scene.environment = environment;
    scene.environmentIntensity = reflection.street;
    scene.background = new Color(haze.color);
    scene.fog = new Fog(haze.color, haze.near, haze.far);
    const sun = sunlight();
    const fill = new DirectionalLight(0x8cbecb, 1.3);
    fill.position.set(12, 12, 55);
    this.hero.root.position.set(-0.5, 0.16, 39.5);
    // The sun's target must be in the scene too, or its world matrix would not follow its position
    // and the light would aim at the origin.
    scene.add(new HemisphereLight(0xd5e5e5, 0x424542, 0.5), sun, sun.target, fill);
    scene.add(this.water.mesh, buildHarbourPier(), this.gangway);
    scene.add(this.hero.root, this.companion.root, this.craft.root);
    // Without shadow maps there is no depth pass, which is why its later calls are optional.
    if (renderer.shadowMap.enabled) this.depth = new AmbientDepth(scene, this.camera);
    if (withStills) this.stills = new CoastalStillArt();
    // Must stay last: `prepare` reads `stills` before its first wait and would miss one that is
    // set later.
    this.ready = this.prepare();
  }

  update(seconds: number, aspect: number): void {
    const time = clamp(seconds, 0, duration);
    // A normal frame of 1/60 s passes unchanged, a jump from 10 to 20 s counts as 0.05 s, and a
    // jump back as 0. Animations that add up time thus never leap, while positions follow the
    // film's time exactly.
    const dt = clamp(time - this.previous, 0, longestStep);
    this.previous = time;
    const staging = coastalStaging(time);
    this.moveHero(time, dt, staging);
    this.moveWobbin(time, dt, staging);
    this.water.update(time, false);
    this.projection.visible = time < beats.boarding;
    this.projection.rotation.z = 0.4 * time;
    this.projection.scale.setScalar(0.9 + 0.05 * Math.sin(2 * time));
    this.gangway.visible = time < beats.delivered;
    this.sail(time, dt, staging.boatZ);
    coastalCamera(this.camera, time, aspect, staging.hero);
  }

  render(seconds: number): void {
    if (this.disposed) return;
    const { renderer, scene, camera, depth, size, drawnSize } = this;
    // A window of no height would otherwise divide by zero.
    const aspect = innerWidth / Math.max(1, innerHeight);
    this.update(seconds, aspect);
    // The live scene has been moved already, so it is in step with the film if the stills don't
    // take this frame.
    if (this.stills?.render(renderer, seconds, aspect)) return;
    renderer.getDrawingBufferSize(size);
    // `drawnSize` starts at zero, so the first live frame sets the size of the depth pass; later
    // frames do so after a change alone.
    if (!size.equals(drawnSize)) depth?.resize(size.x, size.y);
    drawnSize.copy(size);
    depth?.prepare(renderer);
    renderer.render(scene, camera);
    depth?.composite(renderer);
  }

  dispose(): void {
    if (this.disposed) return;
    // Set before anything is freed, so that a loader that wakes up later stops instead of filling
    // a dead scene.
    this.disposed = true;
    const { scene, companion } = this;
    this.stills?.dispose();
    this.depth?.dispose();
    // The companion frees its own parts and leaves the scene first, so that the walk over the tree
    // below doesn't meet them again.
    companion.dispose();
    companion.root.removeFromParent();
    disposePartTree(scene);
    // A light with a shadow holds a shadow map on the GPU, which goes with the light. This has to
    // happen before `clear`, while the lights can still be reached from the scene.
    scene.traverse((node) => {
      if (node instanceof Light) node.dispose();
    });
    this.horizon?.dispose();
    this.reflections?.dispose();
    scene.clear();
    scene.background = scene.environment = null;
  }

  private moveHero(time: number, dt: number, { walk, board, hero }: CoastalStaging): void {
    const speaking = captionAt(coastalMemoryShot, time)?.speaker === "ROVAN";
    if (this.face) updateFaceLife(this.face, dt, false, speaking);
    const { root } = this.hero;
    root.position.set(...hero);
    root.rotation.y = time < beats.boarding ? -0.2 : 0.25;
    // Shares of exactly 0 and 1 mean that a move hasn't begun or is over, so he stands still then;
    // anything between, such as 0.4, sets his legs going.
    poseCoastalHero(this.hero, time, walk > 0 && walk < 1, board > 0 && board < 1, speaking);
  }

  private moveWobbin(time: number, dt: number, { companion, hero }: CoastalStaging): void {
    const [x, y, z] = companion;
    const { root, body } = this.companion;
    Object.assign(this.wobbin, {
      x,
      z,
      repairing: time < beats.decoded,
      greeting: time > beats.delivered ? 1 : 0,
      angle: time < beats.boarding ? -0.3 : -0.5,
    });
    this.companion.update(this.wobbin, dt, false, { x: hero[0], z: hero[2] });
    // The record carries x and z but no height. Height, scale and bob are written after the
    // model's own update so that they have the last word; the body floats between 0.645 and 0.715.
    root.position.y = y;
    body.scale.setScalar(wobbin.scale);
    body.position.y = wobbin.height + wobbin.bob * Math.sin(4 * time);
    for (const mark of root.children) if (isMesh(mark)) mark.visible = false; // the street's rings and beams
  }

  private sail(time: number, dt: number, z: number): void {
    const { mission, craft } = this;
    const { shoreSeconds, boardingSeconds } = coastalConfig;
    if (time < beats.boarding) {
      mission.progress = shoreSeconds;
    } else if (time < beats.delivered) {
      mission.phase = "evacuate";
      // Eases from 0 to the full boarding time; halfway between the two beats it is exactly half.
      mission.progress = boardingSeconds * smoothstep(time, beats.boarding, beats.delivered);
    } else if (!this.departed) {
      // Runs once. After a jump straight from the shore to the lake the phase is still `shore`, so
      // boarding is first shown to the craft as full, in a step of no time, and then as complete.
      this.departed = true;
      mission.phase = "evacuate";
      mission.progress = boardingSeconds;
      craft.update(districts.portDover, mission, 0); // or it would not see the people leave
      mission.phase = "complete";
    }
    craft.update(districts.portDover, mission, dt);
    craft.root.visible = true;
    // Written after the craft's update, so that the film decides where the boat lies: z comes from
    // the staging, and the sines add a swell of 2.5 cm and a slight roll.
    craft.craft.position.set(0, 0.08 + 0.025 * Math.sin(1.9 * time), z);
    craft.craft.rotation.set(0.008 * Math.sin(1.5 * time), Math.PI, 0.012 * Math.sin(1.3 * time));
    craft.wake.visible = false; // the street's ring, too plain for a film
  }

  private async prepare(): Promise<void> {
    const { renderer, scene, camera, stills } = this;
    // The horizon and face loaders catch their own errors, so a missing picture leaves a plainer
    // scene and doesn't make `ready` fail.
    await Promise.all([this.loadHorizon(), this.loadFace(), stills?.ready]);
    // When the stills are there, the film doesn't wait for the live scene's textures or compile
    // its shaders.
    if (!stills?.loaded) await awaitTextures();
    if (this.disposed) return;
    // Puts everything in its opening place before the GPU work; 1.78 is close to 16:9 and stands
    // in until `render` measures the window.
    this.update(0, 1.78);
    if (stills?.loaded) {
      await stills.prepareGpu(renderer);
      return;
    }
    // Compiling ahead spares the first live frame the stall of building its shaders.
    await renderer.compileAsync(scene, camera);
    if (!this.disposed) await this.depth?.prepareShaders(renderer);
  }

  private async loadHorizon(): Promise<void> {
    try {
      const horizon = await withLoadLimit(new TextureLoader().loadAsync(horizonPath), horizonPath);
      if (this.disposed) return;
      horizon.mapping = EquirectangularReflectionMapping;
      horizon.colorSpace = SRGBColorSpace;
      // The generator is needed for one conversion. Its render target outlives it and is kept in a
      // field, because `dispose` has to free it along with the horizon.
      const generator = new PMREMGenerator(this.renderer);
      this.horizon = horizon;
      this.reflections = generator.fromEquirectangular(horizon);
      generator.dispose();
      this.scene.background = horizon;
      this.scene.backgroundIntensity = reflection.sky;
      this.scene.environment = this.reflections.texture;
      this.scene.environmentIntensity = reflection.horizon;
    } catch (error) {
      console.warn("The coastal film keeps its plain sky", error);
    }
  }

  private async loadFace(): Promise<void> {
    try {
      const portrait = await loadHeroPortrait();
      if (this.disposed) return;
      const { head } = this.hero;
      // The plain head goes only once the portrait has arrived, so a failed load leaves it in
      // place. Its parts are disposed of before `clear`, which would unlink them and put them out
      // of reach.
      disposePartTree(head);
      head.clear();
      this.face = buildFieldHead("rovan", portrait);
      head.add(this.face);
    } catch (error) {
      console.warn("The coastal film's hero keeps his plain face", error);
    }
  }
}

/** Builds the scene on the street's renderer, under the street's light. */
export function openCoastalScene(graphics: GraphicsService): CoastalMemoryScene {
  // The check narrows the service to the class whose renderer and scene are used below; any other
  // service throws, and `CoastalMemoryFilm` answers that by ending the film.
  if (!(graphics instanceof BattlefieldGraphics)) throw new Error("There is nothing to draw with");
  return new CoastalMemoryScene(graphics.renderer, graphics.scene.environment);
}
