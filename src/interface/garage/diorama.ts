// The garage's live room. It is fetched when the garage opens, with a drawing context of its own. Lengths are metres.
import {
  type CanvasTexture,
  Color,
  DirectionalLight,
  HemisphereLight,
  LinearFilter,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  PCFShadowMap,
  PerspectiveCamera,
  PlaneGeometry,
  PMREMGenerator,
  Scene,
  SRGBColorSpace,
  type Texture,
  TextureLoader,
  Vector3,
  WebGLRenderer,
  type WebGLRenderTarget,
} from "three";
import { RoomEnvironment } from "three/addons/environments/RoomEnvironment.js";
import { type CompanionRecord, createCompanion } from "../../combat/companion/companion";
import type { PlayerProfile } from "../../core/progress/profile";
import type { Triple } from "../../drawing/measures";
import { filmCurve } from "../../drawing/shaders/film-curve";
import { disposePartTree } from "../../drawing/shapes/parts";
import { place } from "../../drawing/shapes/placing";
import { awaitTextures } from "../../drawing/surfaces/textures";
import { hauntingFade } from "../../films/haunting";
import { homeContactMessages } from "../../missions/rescues/brotherhood";
import { CompanionModel } from "../../models/companion/companion-model";
import { type CharacterRig, createCharacterRig } from "../../models/people/character-rig";
import { loadWardenPortrait } from "../../models/people/portraits";
import { dressWardenRig, poseWarden } from "../../models/people/warden";
import { mapBoard, notesBoard, wobbinPlaque } from "./boards";
import type { GarageFocus, GarageRoom } from "./dialog";
import { createResident, poseResident, type Resident, residentRoles } from "./residents";
import { buildWorkshop } from "./workshop";

interface View {
  from: Triple;
  portraitFrom?: Triple; // in a window that is taller than wide
  at: Triple;
}

const views = {
  room: { from: [4.5, 3.2, 9.2], portraitFrom: [8.2, 7, 15.2], at: [0, 1, -0.9] },
  bench: { from: [-2, 2.4, 3.4], at: [-3.3, 1.8, -2] },
  reunion: { from: [-1.4, 2.65, 5], portraitFrom: [-1.4, 2.65, 7.8], at: [-2.7, 1.2, -1.3] }, // the bench with both at it
  map: { from: [0.85, 2.3, 2.7], at: [0.5, 2, -3.1] },
} as const satisfies Record<string, View>;
const cameraConfig = { fov: 43, near: 0.1, far: 60, portrait: 0.9, glide: 5, longestStep: 0.05 } as const; // °, m, m, width / height, 1/s, s

const lightConfig = {
  background: 0x343d3e,
  exposure: 1.1,
  pixelRatio: 1.5,
  reflections: { blur: 0.04, near: 0.1, far: 100, size: 128, intensity: 0.42 },
  sky: [0xe1f0f5, 0x76634e, 1.4],
  key: { color: 0xffe3b7, intensity: 3, at: [-3, 7, 6] },
  fill: { color: 0xb7e1ed, intensity: 0.8, at: [6, 3, 0] },
  shadow: { left: -8, right: 8, top: 7, bottom: -7, near: 0.1, far: 24 },
  shadowSize: { high: 1024, low: 512 },
} as const;

const patience = 2000; // ms
const greetingConfig = { every: 12, lasting: 4, trace: 0.15 } as const; // s, s, the Warden's weight between greetings
const headings = { bench: Math.PI, camera: 0.35, maker: Math.atan2(1.2, 0.85) } as const; // rad, Wobbin's
const maker = { at: [-1.9, 0, -0.35], heading: Math.atan2(-1.2, -0.85) } as const satisfies {
  at: Triple;
  heading: number;
};

/** Where a picture on the wall hangs, and which part of its file it shows, in shares counted from the lower left. */
const photo = {
  name: "original-pinned-photo",
  path: "portraits/rovan-workshop-map-v3.png",
  size: [0.4, 0.63],
  at: [2.22, 2.01, -3.04],
  repeat: [0.049, 0.113],
  offset: [0.904, 0.754],
} as const;
const ghostPhoto = {
  name: "garage-ghost-echo",
  path: "portraits/warden-ice-blue-v2.png",
  size: [0.33, 0.5],
  at: [2.22, 2.02, -3.032],
  repeat: [0.3, 0.42],
  offset: [0.38, 0.52],
} as const;
const ghostStrength = 0.75;
const darkPaper = 0x1c211f; // until its picture is there
const writtenPaper = new Color().setScalar(0.4); // any lighter, and the lamps wash out its ink

type WallPicture = typeof photo | typeof ghostPhoto;

function isGreetingTime(elapsed: number, reduced: boolean): boolean {
  return reduced || elapsed % greetingConfig.every < greetingConfig.lasting;
}

/** Everything in it comes from the profile, read once. */
export class GarageDiorama implements GarageRoom {
  private readonly renderer: WebGLRenderer;
  private readonly scene = new Scene();
  private readonly camera = new PerspectiveCamera(cameraConfig.fov, 1, cameraConfig.near, cameraConfig.far);
  private readonly cameraGoal = new Vector3();
  private readonly resources = new Set<Texture>();
  private readonly observer = new ResizeObserver(() => {
    this.resize();
    this.renderer.render(this.scene, this.camera); // this frame's own drawing is over
  });
  private readonly people: Resident[] = [];
  private readonly arrivals: Promise<void>[] = []; // pictures, and whoever comes with one
  private readonly isMakerHome: boolean;
  private maker: CharacterRig | undefined; // from when his face has loaded
  private wobbin: CompanionModel | undefined;
  private readonly companion: CompanionRecord = {
    ...createCompanion(0, 1),
    phase: "active",
    x: -3.1,
    z: -1.2,
    angle: headings.bench,
    repairing: true,
  };
  private reflections: WebGLRenderTarget | undefined;
  private ghost: Mesh<PlaneGeometry, MeshBasicMaterial> | undefined;
  private focus: GarageFocus = "room";
  private width = 1; // px
  private height = 1;
  private elapsed = 0; // s in which it was seen
  private last = 0; // time stamp of the frame before, in ms
  private frame = 0;
  private dead = false;

  /** Throws where no drawing context can be had, and keeps nothing then. */
  constructor(
    private readonly host: HTMLElement,
    profile: PlayerProfile,
    private readonly reduced: boolean,
    private readonly lowQuality = false,
  ) {
    this.isMakerHome = profile.wardenCure === "cured";
    this.renderer = new WebGLRenderer({ antialias: !lowQuality, alpha: false, powerPreference: "low-power" });
    try {
      this.prepareRenderer();
      this.addLights();
      this.furnish(profile);
      this.invite(profile);
      this.observer.observe(host);
      this.resize();
      void this.open();
    } catch (error) {
      this.dispose();
      throw error;
    }
  }

  setFocus(focus: GarageFocus): void {
    this.focus = focus;
    this.resize();
  }

  /** For tests and measurements: what it holds on the GPU, and the cost of its last frame. */
  diagnostics() {
    const { memory, render } = this.renderer.info;
    const figures = this.scene.children.map(({ name }) => name).filter((name) => name.startsWith("garage-"));
    return { ...memory, drawCalls: render.calls, triangles: render.triangles, elapsed: this.elapsed, figures };
  }

  dispose(): void {
    if (this.dead) return;
    this.dead = true;
    cancelAnimationFrame(this.frame);
    this.observer.disconnect();
    this.wobbin?.dispose();
    this.wobbin?.root.removeFromParent();
    disposePartTree(this.scene);
    for (const light of this.scene.children) if (light instanceof DirectionalLight) light.dispose();
    for (const texture of this.resources) texture.dispose();
    this.reflections?.dispose();
    this.renderer.dispose();
    this.renderer.forceContextLoss(); // a browser lends only a few contexts
    this.renderer.domElement.remove();
    this.scene.clear();
  }

  /** Nothing may appear in the room while it is seen, unless it takes too long to come. */
  private async open(): Promise<void> {
    const tooLong = new Promise((resolve) => setTimeout(resolve, patience));
    await Promise.race([Promise.all([awaitTextures(), ...this.arrivals]), tooLong]);
    if (this.dead) return;
    this.host.append(this.renderer.domElement);
    this.frame = requestAnimationFrame((now) => this.tick(now));
  }

  private prepareRenderer(): void {
    const { renderer, scene } = this;
    const { background, exposure, reflections } = lightConfig;
    renderer.outputColorSpace = SRGBColorSpace;
    renderer.toneMapping = filmCurve;
    renderer.toneMappingExposure = exposure;
    renderer.shadowMap.enabled = true;
    renderer.shadowMap.type = PCFShadowMap;
    renderer.domElement.setAttribute("role", "img");
    renderer.domElement.setAttribute("aria-label", "Rovan's garage, rescued residents and Wobbin at his workbench");

    scene.background = new Color(background);
    scene.environmentIntensity = reflections.intensity;
    renderer.domElement.addEventListener("webglcontextrestored", () => this.reflectStudio());
    this.reflectStudio();
  }

  /** What the room's surfaces reflect, a third of its light; it does not outlive a lost context. */
  private reflectStudio(): void {
    if (this.dead) return; // the context may come back to a garage that was left meanwhile
    const { blur, near, far, size } = lightConfig.reflections;
    const generator = new PMREMGenerator(this.renderer);
    const studio = new RoomEnvironment();
    try {
      this.reflections = generator.fromScene(studio, blur, near, far, { size });
    } finally {
      generator.dispose();
      studio.dispose();
    }
    this.scene.environment = this.reflections.texture;
  }

  private addLights(): void {
    const { sky, key, fill, shadow, shadowSize } = lightConfig;
    const sun = place(this.scene, new DirectionalLight(key.color, key.intensity), key.at);
    sun.castShadow = true;
    sun.shadow.mapSize.setScalar(this.lowQuality ? shadowSize.low : shadowSize.high);
    Object.assign(sun.shadow.camera, shadow);
    sun.shadow.camera.updateProjectionMatrix();
    sun.shadow.bias = -0.0003;
    sun.shadow.normalBias = 0.018;
    place(this.scene, new DirectionalLight(fill.color, fill.intensity), fill.at);
    this.scene.add(new HemisphereLight(...sky));
  }

  private furnish({ homeContacts, memories = [] }: PlayerProfile): void {
    const { scene } = this;
    buildWorkshop(scene, (texture) => this.resources.add(texture));
    this.hangPicture(photo, new MeshBasicMaterial({ color: darkPaper }));
    this.ghost = this.hangPicture(
      ghostPhoto,
      new MeshBasicMaterial({ transparent: true, opacity: 0, depthWrite: false }),
    );
    this.hangPaper("garage-discovery-map", mapBoard(memories), 3.45, 2.16, [0.2, 2, -3.02], 1);
    const notes = homeContactMessages(homeContacts);
    if (notes.length > 0) {
      this.hangPaper("brothers-handwritten-home-notes", notesBoard(notes), 2.3, 1.15, [3.9, 2.35, -3.02], 0.9);
    }
    const plaque = wobbinPlaque(memories.includes("velloran-work-order"));
    this.hangBoard("wobbin-dedication", plaque, 2.2, 0.516, [-3.45, 3.08, -3], { roughness: 0.6, metalness: 0.15 });
  }

  /** A board with small words, which mipmaps would blur. */
  private hangPaper(
    name: string,
    map: CanvasTexture,
    width: number,
    height: number,
    at: Triple,
    roughness: number,
  ): void {
    map.generateMipmaps = false;
    map.minFilter = LinearFilter;
    this.hangBoard(name, map, width, height, at, { roughness, color: writtenPaper });
  }

  private hangBoard(
    name: string,
    map: CanvasTexture,
    width: number,
    height: number,
    at: Triple,
    finish: { roughness: number; metalness?: number; color?: Color },
  ): void {
    this.resources.add(map);
    const board = new Mesh(new PlaneGeometry(width, height), new MeshStandardMaterial({ ...finish, map }));
    place(this.scene, board, at).name = name;
  }

  /** Without its file a picture stays as its material makes it. */
  private hangPicture({ name, path, size, at, repeat, offset }: WallPicture, material: MeshBasicMaterial) {
    const picture = place(this.scene, new Mesh(new PlaneGeometry(...size), material), at);
    picture.name = name;
    const arrival = new TextureLoader().loadAsync(`./${path}`).then(
      (texture) => {
        if (this.dead) return;
        texture.colorSpace = SRGBColorSpace;
        texture.repeat.fromArray(repeat);
        texture.offset.fromArray(offset);
        this.resources.add(texture);
        material.map = texture;
        material.color.set(0xffffff);
        material.needsUpdate = true;
      },
      () => console.warn(`The garage's picture ${path} did not load.`),
    );
    this.arrivals.push(arrival);
    return picture;
  }

  private invite({ homeContacts = [] }: PlayerProfile): void {
    residentRoles(homeContactMessages(homeContacts), homeContacts).forEach((role, index) => {
      const resident = createResident(role, index);
      this.people.push(resident);
      this.scene.add(resident.rig.root);
    });
    this.wobbin = new CompanionModel();
    this.scene.add(this.wobbin.root);
    if (!this.isMakerHome) return;
    const arrival = loadWardenPortrait()
      .catch((error: unknown) => console.warn("The Warden's face did not load.", error))
      .then((face) => this.welcomeMaker(face ?? undefined));
    this.arrivals.push(arrival);
  }

  private welcomeMaker(face: Texture | undefined): void {
    if (this.dead) return;
    if (face) this.resources.add(face);
    this.maker = createCharacterRig("civilian");
    dressWardenRig(this.maker, face);
    this.maker.root.name = "garage-warden-reunited";
    place(this.scene, this.maker.root, maker.at, maker.heading);
  }

  private get pixelRatio(): number {
    return this.lowQuality ? 1 : Math.min(devicePixelRatio, lightConfig.pixelRatio);
  }

  /** The canvas goes blank by that, so a drawing must follow in the same frame. */
  private resize(): void {
    this.width = Math.max(1, this.host.clientWidth);
    this.height = Math.max(1, this.host.clientHeight);
    this.renderer.setPixelRatio(this.pixelRatio);
    this.renderer.setSize(this.width, this.height);
    this.camera.aspect = this.width / this.height;
    this.camera.updateProjectionMatrix();
  }

  private tick(now: number): void {
    if (this.dead) return;
    this.frame = requestAnimationFrame((next) => this.tick(next));
    const dt = this.last ? Math.min(cameraConfig.longestStep, (now - this.last) / 1000) : 0;
    this.last = now;
    if (document.hidden || !this.host.isConnected) return;
    if (this.renderer.getPixelRatio() !== this.pixelRatio) this.resize(); // the window is on another display
    this.elapsed += dt;
    this.glide(dt);
    this.greet(dt);
    for (const resident of this.people) poseResident(resident, this.elapsed, this.reduced);
    this.haunt();
    this.renderer.render(this.scene, this.camera);
  }

  private glide(dt: number): void {
    const view: View = views[this.focus === "bench" && this.isMakerHome ? "reunion" : this.focus];
    const isPortrait = this.width / this.height < cameraConfig.portrait;
    this.cameraGoal.set(...((isPortrait && view.portraitFrom) || view.from));
    const jumps = this.reduced || this.elapsed < cameraConfig.longestStep;
    this.camera.position.lerp(this.cameraGoal, jumps ? 1 : 1 - Math.exp(-cameraConfig.glide * dt));
    this.camera.lookAt(...view.at);
  }

  /** Every so often Wobbin turns from his work, to his maker if he is home, else to whoever looks at the bench. */
  private greet(dt: number): void {
    const { companion, elapsed, reduced } = this;
    const isTime = isGreetingTime(elapsed, reduced);
    const greetsMaker = isTime && this.isMakerHome;
    const greets = isTime && (this.isMakerHome || this.focus === "bench");
    companion.repairing = !greets;
    companion.greeting = greets ? 1 : 0;
    companion.angle = headings.bench;
    if (greets) companion.angle = greetsMaker ? headings.maker : headings.camera;
    this.wobbin?.update(companion, reduced ? 0 : dt, reduced);
    if (!this.maker) return;
    const { every, lasting, trace } = greetingConfig;
    const since = elapsed % every;
    const easing = reduced ? 1 : Math.min(1, 2 * since, 2 * (lasting - since));
    const recognition = greetsMaker ? easing : trace;
    poseWarden(this.maker, reduced ? 0 : elapsed, 0, 0, { reducedMotion: reduced, recognition });
  }

  /** The Warden's face comes and goes in the photo until he is home himself. */
  private haunt(): void {
    if (!this.ghost) return;
    const { material } = this.ghost;
    const appears = !this.reduced && !this.isMakerHome && material.map;
    material.opacity = appears ? ghostStrength * hauntingFade(this.elapsed).opacity : 0;
    this.ghost.visible = material.opacity > 0;
  }
}
