import {
  CircleGeometry,
  Color,
  DirectionalLight,
  Fog,
  HemisphereLight,
  Mesh,
  MeshStandardMaterial,
  PCFShadowMap,
  PerspectiveCamera,
  PlaneGeometry,
  RepeatWrapping,
  Scene,
  SRGBColorSpace,
  TextureLoader,
  Vector3,
  WebGLRenderer,
} from "three";
import { shelfKickConfig } from "../../combat/enemies/intents";
import { districts } from "../../core/tables";
import { quarterTurn, upTo } from "../../drawing/measures";
import { drawOrder } from "../../drawing/pools/instance-pool";
import { filmCurve } from "../../drawing/shaders/film-curve";
import { markMaterial } from "../../drawing/shapes/ground-shapes";
import { addBox, addCylinder } from "../../drawing/shapes/placing";
import { ruinedSurfaceMaterial } from "../../drawing/surfaces/surface-materials";
import { createShopFacade } from "../../scene/town/buildings/shop-fronts";
import { shopSignAtlas } from "../../scene/town/buildings/shop-paintings";
import type { MaterialFactory } from "../../scene/town/district-materials";
import { districtTheme } from "../../scene/town/theme";

const haze = { color: 0x333e3b, near: 18, far: 48 } as const; // m
const lens = { fov: 43, near: 0.1, far: 80 } as const;
const drawing = { pixelRatio: 1.6, exposure: 1.25, shadowMap: 1024, shadowReach: 10 } as const;
const groundConfig = { side: 90, tiles: 18, anisotropy: 4, color: 0xb9b9b2 } as const;
const atlasScale = 0.28;
const shopFronts = [7, 5, 1] as const; // shop indexes
const narrowWidth = 650; // px

/** Where the camera rests and what it looks at; a phone held upright needs it further back. */
const cameraSpots = {
  wide: { home: new Vector3(8.2, 5.8, 10.4), target: new Vector3(-1.65, 1.8, 1) },
  upright: { home: new Vector3(7, 5.7, 12.8), target: new Vector3(0, 1.6, 1) },
} as const;

function wantedPixelRatio(): number {
  return Math.min(devicePixelRatio, drawing.pixelRatio);
}

function createRenderer(canvas: HTMLCanvasElement): WebGLRenderer {
  const renderer = new WebGLRenderer({ canvas, antialias: true, alpha: false });
  renderer.outputColorSpace = SRGBColorSpace;
  renderer.toneMapping = filmCurve;
  renderer.toneMappingExposure = drawing.exposure;
  renderer.shadowMap.enabled = true;
  renderer.shadowMap.type = PCFShadowMap;
  return renderer;
}

function addLights(scene: Scene): void {
  const key = new DirectionalLight(0xffe8cf, 3.5);
  key.position.set(-5, 10, 6);
  key.castShadow = true;
  key.shadow.mapSize.setScalar(drawing.shadowMap);
  key.shadow.normalBias = 0.03;
  const reach = drawing.shadowReach;
  Object.assign(key.shadow.camera, { left: -reach, right: reach, top: reach, bottom: -reach });
  const fill = new DirectionalLight(0xc2e6f5, 1.6);
  fill.position.set(4, 5, -4);
  scene.add(new HemisphereLight(0xdde7e5, 0x706455, 2.3), key, fill);
}

function addGround(scene: Scene): void {
  const asphalt = new MeshStandardMaterial({ color: groundConfig.color, roughness: 0.97 });
  const ground = new Mesh(new PlaneGeometry(groundConfig.side, groundConfig.side), asphalt);
  ground.rotation.x = -quarterTurn;
  ground.receiveShadow = true;
  scene.add(ground);
  const url = "./textures/weathered-asphalt.png";
  new TextureLoader().loadAsync(url).then(
    (texture) => {
      texture.colorSpace = SRGBColorSpace;
      texture.wrapS = texture.wrapT = RepeatWrapping;
      texture.repeat.setScalar(groundConfig.tiles);
      texture.anisotropy = groundConfig.anisotropy;
      asphalt.map = texture;
      asphalt.needsUpdate = true;
    },
    (error) => console.warn(`Encounter texture unavailable: ${url}`, error),
  );
}

function addRoadside(scene: Scene, material: MaterialFactory): void {
  const kerb = material(0xa3a59b);
  const paint = new MeshStandardMaterial({ color: 0xd9cf9a, roughness: 0.9 });
  for (const index of upTo(8)) {
    addBox(scene, kerb, [2.9, 0.75, 0.65], [-10 + 3 * index, 0.375, -5]);
    addBox(scene, paint, [0.08, 0.02, 1.4], [-7 + 2 * index, 0.01, 2.5]);
  }
  addCylinder(scene, material(0x8a5a48, true), 0.42, 1.15, [4, 0.575, -3.3]);
}

function addShops(scene: Scene, material: MaterialFactory): void {
  const signs = shopSignAtlas();
  const glass = new MeshStandardMaterial({ color: 0x1b3037, roughness: 0.24, metalness: 0.38 });
  for (const [index, shop] of shopFronts.entries()) {
    const height = 6 + 1.2 * index;
    const x = -10 + 9 * index;
    const brick = ruinedSurfaceMaterial(districtTheme(districts.riverside).walls[index], "brick", atlasScale);
    addBox(scene, brick, [8.6, height, 4], [x, height / 2, -9]);
    const front = createShopFacade(shop, 8.6, height, material, signs);
    front.position.set(x, 0, -6.98);
    scene.add(front);
    for (const across of [-2.6, 0, 2.6]) addBox(scene, glass, [1.15, 1.1, 0.06], [x + across, 5.2, -6.95]);
  }
}

/** The reach of the kick, toward the shelf. */
function buildKickCone(): Mesh {
  const { range, halfAngle } = shelfKickConfig;
  const sector = new CircleGeometry(range, 40, -quarterTurn - halfAngle, 2 * halfAngle).rotateX(-quarterTurn);
  const cone = new Mesh(sector, markMaterial(0.38, 0xf34f44));
  cone.position.y = 0.03;
  cone.renderOrder = drawOrder.signs;
  cone.visible = false;
  return cone;
}

/** The street before three of Riverside's shops, and the camera that watches it. */
export class EncounterStreet {
  readonly renderer: WebGLRenderer;
  readonly scene = new Scene();
  readonly camera = new PerspectiveCamera(lens.fov, 1, lens.near, lens.far);
  readonly kickCone = buildKickCone();
  private spot: (typeof cameraSpots)[keyof typeof cameraSpots] = cameraSpots.wide;

  constructor(canvas: HTMLCanvasElement) {
    this.renderer = createRenderer(canvas);
    this.scene.background = new Color(haze.color);
    this.scene.fog = new Fog(haze.color, haze.near, haze.far);
    const made = new Map<string, MeshStandardMaterial>();
    const material: MaterialFactory = (color, steel = false) => {
      const key = `${color}/${steel}`;
      const known = made.get(key) ?? ruinedSurfaceMaterial(color, steel ? "steel" : "concrete", atlasScale, steel);
      made.set(key, known);
      return known;
    };
    addLights(this.scene);
    addGround(this.scene);
    addRoadside(this.scene, material);
    addShops(this.scene, material);
    this.scene.add(this.kickCone);
    this.fitEncounterView();
  }

  fitEncounterView(): void {
    this.renderer.setPixelRatio(wantedPixelRatio());
    this.renderer.setSize(innerWidth, innerHeight, false);
    this.camera.aspect = innerWidth / innerHeight;
    this.camera.updateProjectionMatrix();
    const upright = innerWidth < narrowWidth && innerHeight > innerWidth;
    this.spot = upright ? cameraSpots.upright : cameraSpots.wide;
  }

  /** `push` is the share of the way to the target, `shake` in metres sideways. */
  draw(push: number, shake: number): void {
    if (this.renderer.getPixelRatio() !== wantedPixelRatio()) this.fitEncounterView(); // on another display
    const { home, target } = this.spot;
    this.camera.position.lerpVectors(home, target, push);
    this.camera.translateX(shake);
    this.camera.lookAt(target);
    this.renderer.render(this.scene, this.camera);
  }
}
