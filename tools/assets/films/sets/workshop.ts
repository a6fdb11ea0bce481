import {
  ACESFilmicToneMapping,
  BoxGeometry,
  CanvasTexture,
  Color,
  ConeGeometry,
  CylinderGeometry,
  DoubleSide,
  HemisphereLight,
  type Material,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  type Object3D,
  PerspectiveCamera,
  PlaneGeometry,
  PointLight,
  Scene,
  SphereGeometry,
  SpotLight,
  SRGBColorSpace,
  Vector3,
  type WebGLRenderer,
} from "three";
import { createCompanion } from "../../../../src/combat/companion/companion";
import { seededRandom } from "../../../../src/core/random";
import type { Triple } from "../../../../src/drawing/measures";
import { patchShader } from "../../../../src/drawing/shaders/shader-patch";
import { bentTube, roundedBoxGeometry } from "../../../../src/drawing/shapes/pieces";
import { scannedMasonryMaterial } from "../../../../src/drawing/surfaces/surface-materials";
import { awaitTextures } from "../../../../src/drawing/surfaces/textures";
import { patchInteriorSurface } from "../../../../src/interior/view/surfaces";
import { CompanionModel } from "../../../../src/models/companion/companion-model";
import { solveLimb } from "../../../../src/models/motion/reach";
import { limbLengths } from "../../../../src/models/people/character-rig";
import { poseHero } from "../../../../src/models/people/hero-pose";
import { visitBodywork } from "../../../../src/models/vehicles/finish";
import { buildVehicleModel } from "../../../../src/models/vehicles/vehicle-model";
import { studioReflections } from "./arsenal";
import { glare } from "./lamps";
import { FilmRovan, hideGun } from "./rovan";
import type { FilmSet } from "./stage";

type Row = readonly [material: Material, size: Triple, at: Triple, turn?: Triple];

const surface = (color: number, roughness: number, metalness = 0) =>
  new MeshStandardMaterial({ color, roughness, metalness });
const metal = patchInteriorSurface(surface(0x3a474a, 0.45, 0.7), "metal");
const wood = patchInteriorSurface(surface(0x8d7658, 0.8), "wood");
const paint = surface(0x38544d, 0.75);
const brass = surface(0xcbab59, 0.4, 0.65);
const red = surface(0x8e3226, 0.6, 0.2);
const dark = surface(0x1d2426, 0.8);
const paper = surface(0xcfc8b2, 0.95);

const lookOfFilm = { toneMapping: ACESFilmicToneMapping } as const; // softer than the street's
const back = -3.2; // z of the wall
const map = { x: 0.62, y: 1.92, width: 2.5, height: 1.58 } as const;

function addRows(scene: Object3D, rows: readonly Row[]): void {
  for (const [material, size, at, turn] of rows) {
    const mesh = new Mesh(roundedBoxGeometry(size, 0.03, 1), material);
    mesh.position.set(...at);
    if (turn) mesh.rotation.set(...turn);
    mesh.castShadow = mesh.receiveShadow = true;
    scene.add(mesh);
  }
}

function painted(width: number, height: number, draw: (brush: CanvasRenderingContext2D) => void): CanvasTexture {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  const brush = canvas.getContext("2d");
  if (!brush) throw new Error("The workshop has no paper.");
  draw(brush);
  const texture = new CanvasTexture(canvas);
  texture.colorSpace = SRGBColorSpace;
  texture.anisotropy = 8;
  return texture;
}

const towns = [
  ["Delhi", 150, 245],
  ["Simcoe", 490, 260],
  ["Turkey Point", 410, 465],
  ["Port Dover", 735, 450],
] as const;

/** The lake's north shore, with the way that he means to take. */
function drawMap(brush: CanvasRenderingContext2D): void {
  const line = (color: string, width: number, points: readonly (readonly [number, number])[]) => {
    brush.strokeStyle = color;
    brush.lineWidth = width;
    brush.beginPath();
    for (const [x, y] of points) brush.lineTo(x, y);
    brush.stroke();
  };
  brush.fillStyle = "#e0ddd0";
  brush.fillRect(0, 0, 1024, 640);
  for (let at = 40; at < 1024; at += 40) {
    line("#b9b7a8", 1, [
      [at, 0],
      [at, 640],
    ]);
    line("#b9b7a8", 1, [
      [0, at],
      [1024, at],
    ]);
  }
  brush.fillStyle = "#8fbcc2";
  brush.beginPath();
  for (const [x, y] of [
    [0, 525],
    [360, 485],
    [580, 500],
    [1024, 480],
    [1024, 640],
    [0, 640],
  ])
    brush.lineTo(x, y);
  brush.fill();
  line("#9d7861", 5, [
    [150, 245],
    [490, 260],
    [735, 450],
  ]);
  line("#9d7861", 5, [
    [490, 260],
    [410, 465],
    [735, 450],
  ]);
  line("#c33f28", 9, [
    [905, 150],
    [760, 215],
    [490, 260],
  ]);
  for (const [name, x, y] of towns) {
    brush.fillStyle = "#4a5652";
    brush.beginPath();
    brush.arc(x, y, 7, 0, 7);
    brush.fill();
    brush.font = "bold 25px Arial";
    brush.fillText(name, x + 12, y + (name === "Simcoe" ? 30 : -13));
  }
  brush.fillStyle = "#c33f28";
  brush.font = "bold 27px Arial";
  brush.fillText("RIVERSIDE", 835, 118);
  brush.lineWidth = 6;
  brush.strokeStyle = "#c33f28";
  brush.beginPath();
  brush.arc(905, 150, 24, 0, 7);
  brush.stroke();
  brush.fillStyle = "#396b78";
  brush.font = "24px Arial";
  brush.fillText("LAKE ERIE", 490, 570);
  brush.strokeStyle = "#00000022";
  for (const fold of [256, 512, 768])
    line("#6b665522", 6, [
      [fold, 0],
      [fold, 640],
    ]);
}

/** Hammers, spanners and saws on the board. */
function tools(): Row[] {
  const chance = seededRandom(6);
  return Array.from({ length: 13 }, (_, index): Row[] => {
    const x = -2.62 + 0.15 * index;
    const length = 0.22 + 0.16 * chance();
    const top = 2.4 - 0.5 * (index % 2);
    const z = back + 0.1;
    const grip: Row = [index % 2 ? red : wood, [0.034, 0.6 * length, 0.03], [x, top - 0.72 * length, z]];
    const shaft: Row = [metal, [0.022, length, 0.018], [x, top - length / 2, z]];
    const kind = index % 3;
    if (kind === 0) return [shaft, grip, [metal, [0.12, 0.045, 0.045], [x, top, z]]];
    if (kind === 1)
      return [
        shaft,
        [brass, [0.055, 0.06, 0.02], [x, top, z], [0, 0, 0.5]],
        [brass, [0.05, 0.05, 0.02], [x, top - length, z]],
      ];
    return [grip, [metal, [0.075, 0.5 * length, 0.008], [x, top - 0.2 * length, z], [0, 0, 0.08]]];
  }).flat();
}

/** Cans, jars and boxes along the bench. */
function addClutter(scene: Object3D): void {
  const chance = seededRandom(17);
  for (let index = 0; index < 22; index++) {
    const height = 0.09 + 0.14 * chance();
    const radius = 0.03 + 0.035 * chance();
    const shape = index % 4 ? new CylinderGeometry(radius, radius, height, 18) : new BoxGeometry(0.2, height, 0.14);
    const mesh = new Mesh(shape, [metal, brass, paint, dark, red][index % 5]);
    mesh.position.set(-2.8 + 0.26 * index + 0.08 * chance(), 0.96 + height / 2, back + 0.2 + 0.35 * chance());
    mesh.rotation.y = 3 * chance();
    mesh.castShadow = mesh.receiveShadow = true;
    scene.add(mesh);
  }
}

const room: readonly Row[] = [
  [dark, [2.25, 1.15, 0.05], [-1.75, 1.95, back + 0.05]],
  [wood, [6.4, 0.08, 0.78], [0.2, 0.92, back + 0.4]],
  [paint, [0.8, 0.86, 0.66], [-2.4, 0.44, back + 0.36]],
  [paint, [0.8, 0.86, 0.66], [-1.5, 0.44, back + 0.36]],
  [paint, [0.85, 0.86, 0.66], [2.2, 0.44, back + 0.36]],
  [wood, [map.width + 0.16, map.height + 0.16, 0.06], [map.x, map.y, back + 0.03]],
  [metal, [9, 0.1, 0.1], [0, 3.15, back + 0.12]],
  [paper, [0.24, 0.32, 0.008], [2.13, 2.35, back + 0.02], [0, 0, 0.06]],
  [paper, [0.3, 0.2, 0.008], [2.15, 1.98, back + 0.02], [0, 0, -0.05]],
  [paper, [0.2, 0.28, 0.008], [2.12, 1.6, back + 0.02], [0, 0, 0.03]],
];

/** A lamp under its shade, with the light that falls from it. */
function hangingLamp(scene: Scene, at: Triple, aim: Triple, intensity: number): void {
  const [x, y, z] = at;
  const shade = new Mesh(new ConeGeometry(0.24, 0.2, 28, 1, true), surface(0x24403b, 0.5, 0.3));
  shade.material.side = DoubleSide;
  const bulb = new Mesh(new SphereGeometry(0.055, 16, 12), new MeshBasicMaterial({ color: new Color(8, 5, 2.6) }));
  const cord = new Mesh(new CylinderGeometry(0.008, 0.008, 2), dark);
  const light = new SpotLight(0xffb768, intensity, 9, 1.08, 0.75, 1.7);
  const halo = glare(0.75);
  shade.position.set(x, y + 0.06, z);
  cord.position.set(x, y + 1.15, z);
  for (const part of [bulb, light, halo]) part.position.set(x, y - 0.02, z);
  light.target.position.set(...aim);
  light.castShadow = true;
  light.shadow.mapSize.setScalar(2048);
  Object.assign(light.shadow, { radius: 4, normalBias: 0.02, bias: -0.0004 });
  light.shadow.camera.near = 0.2;
  scene.add(shade, bulb, cord, light, light.target, halo);
}

/** The handset at his mouth. */
function handset(): Object3D {
  const radio = new Mesh(roundedBoxGeometry([0.066, 0.15, 0.04], 0.01, 2), dark);
  const aerial = new Mesh(new CylinderGeometry(0.006, 0.007, 0.19), dark);
  const lit = new Mesh(new BoxGeometry(0.03, 0.012, 0.004), new MeshBasicMaterial({ color: new Color(0.5, 3, 2.4) }));
  aerial.position.set(0.02, 0.16, 0);
  lit.position.set(0, 0.045, -0.022);
  return radio.add(aerial, lit);
}

function poseAtMap({ rig }: FilmRovan): void {
  poseHero(rig, 0.4, false, true);
  rig.torso.rotation.y = 0.1;
  const [left, right] = rig.arms;
  const bend = (side: 0 | 1, arm: Object3D, x: number, y: number, z: number, hint: Vector3) =>
    solveLimb(arm, rig.forearms[side], new Vector3(x, y, z), hint, limbLengths.upperArm, limbLengths.forearm);
  bend(0, left, 0.02, 1.63, 0.34, new Vector3(-1, -0.8, 0.1));
  bend(1, right, 0.42, 1.02, 0.2, new Vector3(1, 0, -0.6));
  rig.head.rotation.set(0.04, 0.2, 0.04);
  const radio = handset();
  rig.root.add(radio);
  radio.position.set(0.02, 1.72, 0.33);
  radio.rotation.set(0.1, 0.25, 0.2);
}

/** So near the camera, the hard edges of the paint's chips would stand out as dashes: they keep their colour alone. */
function flattenChips(vehicle: Object3D): void {
  visitBodywork(vehicle, (mesh) => {
    const { material } = mesh;
    if (Array.isArray(material) || !material.userData.fieldFinish) return;
    const { onBeforeCompile, customProgramCacheKey } = material;
    const copy = Object.assign(material.clone(), { onBeforeCompile, customProgramCacheKey }); // the other sets share it
    mesh.material = patchShader(copy, {
      key: "flat-chips",
      fragment: { roughnessmap_fragment: "paintChip = 0.0;" }, // after the colour, before the relief
    });
  });
}

/** Rovan takes the call at the map in his workshop, by night. */
export async function workshopSet(renderer: WebGLRenderer): Promise<FilmSet> {
  const scene = new Scene();
  const camera = new PerspectiveCamera(34, 1.5, 0.05, 60);
  const wall = new Mesh(new PlaneGeometry(12, 6), scannedMasonryMaterial(0x7f8a84, "brick", 0.35));
  const floor = new Mesh(
    new PlaneGeometry(14, 12).rotateX(-Math.PI / 2),
    scannedMasonryMaterial(0x6f7674, "concrete", 0.35),
  );
  wall.position.set(0, 3, back);
  wall.receiveShadow = floor.receiveShadow = true;
  const sheet = new Mesh(
    new PlaneGeometry(map.width, map.height),
    new MeshStandardMaterial({ map: painted(1024, 640, drawMap), color: 0xb9ab8f, roughness: 0.95 }),
  );
  sheet.position.set(map.x, map.y, back + 0.066);
  sheet.receiveShadow = true;
  addRows(scene, [...room, ...tools()]);
  addClutter(scene);

  const rovan = await FilmRovan.load();
  poseAtMap(rovan);
  rovan.update(0);
  rovan.root.position.set(-0.28, 0, -1.7);
  rovan.root.rotation.y = 0.62;
  const bike = buildVehicleModel("motorcycle");
  bike.position.set(0.1, -0.06, -0.75);
  bike.rotation.y = 1.2;
  hideGun(bike);
  flattenChips(bike);

  hangingLamp(scene, [0.45, 2.86, -2.05], [0.35, 1.1, -2.6], 17);
  const moon = new SpotLight(0x64d8cc, 34, 14, 0.7, 0.8, 1.5);
  moon.position.set(-4.6, 3.1, 1.2);
  moon.target.position.set(-0.6, 1.1, -2);
  const stove = new PointLight(0xff6a2a, 8.4, 6, 2);
  stove.position.set(3.1, 1.1, -0.9);
  const face = new SpotLight(0xffd2a0, 17, 6, 0.35, 1, 1.6);
  face.position.set(1.9, 2, 0.6);
  face.target.position.set(-0.3, 1.7, -1.7);
  scene.add(wall, floor, sheet, rovan.root, bike, moon, moon.target, stove, face, face.target);
  scene.add(new HemisphereLight(0x5f9c9c, 0x1c1512, 0.5));
  scene.add(
    bentTube(
      dark,
      0.014,
      [
        [-2.9, 3.1, back + 0.1],
        [-1.6, 2.8, back + 0.09],
        [-0.6, 3.1, back + 0.1],
      ],
      30,
    ),
  );
  scene.environment = studioReflections(renderer);
  scene.environmentIntensity = 0.18;
  camera.position.set(0.25, 1.8, 2.5);
  camera.lookAt(0.22, 1.62, back);
  await awaitTextures();
  return { scene, camera, exposure: 1.1, ...lookOfFilm };
}

/** The photo on his wall: he and Wobbin at the lake, before it all. */
export async function snapshotSet(): Promise<FilmSet> {
  const scene = new Scene();
  const camera = new PerspectiveCamera(24, 0.646, 0.05, 60);
  const rovan = await FilmRovan.load();
  const wobbin = new CompanionModel();
  poseHero(rovan.rig, 0.4, false, true);
  rovan.update(0);
  rovan.root.position.set(-0.2, 0, 0);
  rovan.root.rotation.y = 0.2;
  wobbin.update({ ...createCompanion(0, 1), phase: "active", greeting: 1 }, 0.5);
  wobbin.halo.visible = false;
  wobbin.body.position.set(0.36, 1.42, 0.2);
  wobbin.body.scale.multiplyScalar(0.42);
  const sun = new SpotLight(0xffd9a8, 60, 20, 0.6, 1, 1.6);
  sun.position.set(-2, 3.4, 4);
  sun.target.position.set(0, 1.4, 0);
  scene.background = new Color(0x86a6a2);
  scene.add(rovan.root, wobbin.root, sun, sun.target, new HemisphereLight(0xf2e0c4, 0x6a7a74, 1.6));
  camera.position.set(0.04, 1.62, 3.9);
  camera.lookAt(0.04, 1.5, 0);
  return { scene, camera, ...lookOfFilm };
}
