import {
  BoxGeometry,
  CanvasTexture,
  DirectionalLight,
  type Group,
  MathUtils,
  Mesh,
  MeshStandardMaterial,
  PerspectiveCamera,
  PlaneGeometry,
  SRGBColorSpace,
  Vector3,
  type WebGLRenderer,
} from "three";
import type { Enemy } from "../../../../src/combat/enemies/enemy";
import { seededRandom } from "../../../../src/core/random";
import { scannedMasonryMaterial } from "../../../../src/drawing/surfaces/surface-materials";
import { FieldCharacters } from "../../../../src/models/crowd/characters";
import { framesPerSecond, rideCut } from "../timings";
import { FilmRider } from "./rovan";
import type { FilmSet } from "./stage";
import { FilmTown, infected } from "./town";

const { lerp, smoothstep } = MathUtils;

const road = [-5, 24] as const; // the town's spot where the ride ends
const length = 12; // s
const speed = 6; // m/s
const slowFrom = 10.6; // s; from then on the world comes to a stand
const wallShotFrom = (length * framesPerSecond - rideCut) / framesPerSecond; // s
const wall = { x: -2.8, from: -16, to: 9, height: 3.4, thick: 0.35 } as const; // m

/** Sprayed by hand: each letter sits a little off, and the paint runs. */
function sprayed(lines: readonly string[], width: number, height: number, color: string, seed: number): Mesh {
  const canvas = document.createElement("canvas");
  canvas.width = 1024;
  canvas.height = Math.round((1024 * height) / width);
  const brush = canvas.getContext("2d");
  if (!brush) throw new Error("The wall has no paint.");
  const chance = seededRandom(seed);
  const size = (0.86 * canvas.height) / lines.length;
  brush.font = `900 ${size}px "Liberation Sans Narrow", "Arial Narrow", Arial, sans-serif`;
  brush.textBaseline = "middle";
  brush.fillStyle = brush.strokeStyle = color;
  brush.shadowColor = color;
  lines.forEach((line, row) => {
    const fit = Math.min(1, (0.94 * canvas.width) / brush.measureText(line).width);
    let left = (canvas.width - fit * brush.measureText(line).width) / 2;
    for (const letter of line) {
      const advance = fit * brush.measureText(letter).width;
      brush.save();
      brush.translate(left, (row + 0.52) * (canvas.height / lines.length) + 0.04 * size * (chance() - 0.5));
      brush.rotate(0.07 * (chance() - 0.5));
      brush.scale(fit, 1);
      brush.shadowBlur = 16;
      brush.fillText(letter, 0, 0);
      if (letter !== " " && chance() < 0.4) {
        brush.shadowBlur = 3;
        brush.fillRect((0.2 + 0.5 * chance()) * (advance / fit), 0.2 * size, 5, size * (0.25 + 0.4 * chance()));
      }
      brush.restore();
      left += advance;
    }
  });
  brush.shadowBlur = 0;
  brush.globalCompositeOperation = "destination-out";
  for (let chip = 0; chip < 900; chip++) {
    brush.globalAlpha = 0.5 * chance();
    brush.fillRect(canvas.width * chance(), canvas.height * chance(), 1 + 7 * chance(), 1 + 3 * chance());
  }
  const map = new CanvasTexture(canvas);
  map.colorSpace = SRGBColorSpace;
  map.anisotropy = 8;
  const paint = new MeshStandardMaterial({
    map,
    transparent: true,
    roughness: 0.7,
    polygonOffset: true,
    polygonOffsetFactor: -2,
  });
  const mesh = new Mesh(new PlaneGeometry(width, height), paint);
  mesh.rotation.y = Math.PI / 2;
  mesh.receiveShadow = true;
  return mesh;
}

function buildWall(town: Group["parent"] & object): void {
  const middle = (wall.from + wall.to) / 2;
  const span = wall.to - wall.from;
  const brick = new Mesh(
    new BoxGeometry(wall.thick, wall.height, span),
    scannedMasonryMaterial(0x9a8478, "brick", 0.3),
  );
  brick.position.set(wall.x, wall.height / 2, middle);
  const coping = new Mesh(
    new BoxGeometry(0.55, 0.14, span + 0.2),
    new MeshStandardMaterial({ color: 0x565d5a, roughness: 0.9 }),
  );
  coping.position.set(wall.x, wall.height + 0.07, middle);
  for (const part of [brick, coping]) part.castShadow = part.receiveShadow = true;
  const order = sprayed(["GET TO", "SIMCOE", "FOR SAFETY"], 2.7, 2.56, "#efe6cf", 3);
  const name = sprayed(["ROVAN", "WAS HERE"], 5, 2.23, "#ff7a3c", 8);
  order.position.set(wall.x + wall.thick / 2 + 0.01, 1.8, 2.1);
  name.position.set(wall.x + wall.thick / 2 + 0.01, 1.75, -7.2);
  town.add(brick, coping, order, name);
}

/** He comes from behind, and stands still where the picture is taken. */
function wayLeft(seconds: number): number {
  const left = (from: number) => speed * (slowFrom - from) + (speed * (length - slowFrom)) / 3;
  if (seconds < slowFrom) return left(seconds);
  const rest = 1 - (seconds - slowFrom) / (length - slowFrom);
  return (speed * (length - slowFrom) * rest ** 3) / 3;
}

/** On both sides of his way, but never between him and the camera. */
function crowd(): Enemy[] {
  const chance = seededRandom(21);
  return Array.from({ length: 15 }, (_, index) => {
    const z = -62 + 3.6 * index + 2 * chance();
    const isFar = index % 2 === 0 || z > -34;
    const x = isFar ? -2.6 - 3.2 * chance() : 5.2 + 2.5 * chance();
    return infected(index + 1, index % 5 === 3 ? "runner" : "walker", x, z, 6.28 * chance());
  });
}

const eye = new Vector3();
const aim = new Vector3();

/** From the front, then from beside his shoulder, then along the wall. */
function film(camera: PerspectiveCamera, seconds: number, riderZ: number): void {
  if (seconds < 3.6) {
    const share = seconds / 3.6;
    camera.fov = 30;
    eye.set(lerp(2.4, 1.5, share), lerp(0.5, 0.75, share), riderZ + lerp(19, 6.2, smoothstep(share, 0, 1)));
    aim.set(0, lerp(1.2, 1.3, share), riderZ);
  } else if (seconds < wallShotFrom) {
    const share = (seconds - 3.6) / (wallShotFrom - 3.6);
    camera.fov = 42;
    eye.set(lerp(1.2, 1.3, share), lerp(2.2, 1.75, share), riderZ - lerp(3.6, 3, share));
    aim.set(-1.3, 1.35, riderZ + 3.5);
  } else {
    const share = smoothstep(seconds, wallShotFrom, length - 0.1);
    camera.fov = 34;
    eye.set(lerp(4.6, 9, share), lerp(0.55, 1.3, share), lerp(riderZ + 4.2, 6.6, share ** 2));
    aim.set(-0.6 * share, lerp(1.2, 2, share), lerp(riderZ + 0.3, -0.7, share ** 2));
  }
  camera.position.copy(eye);
  camera.lookAt(aim);
  camera.rotateZ(0.006 * Math.sin(5.1 * seconds) * smoothstep(length - seconds, 0, 1.4));
}

/** Rovan rides into Riverside. */
export async function rideSet(renderer: WebGLRenderer): Promise<FilmSet> {
  const town = await FilmTown.open(renderer, road, "dusk", true);
  const rider = await FilmRider.load();
  const characters = new FieldCharacters();
  await characters.load();
  characters.survivor.visible = false;
  const enemies = crowd();
  const camera = new PerspectiveCamera(35, 16 / 9, 0.05, 220);
  buildWall(town.scene);
  const fill = new DirectionalLight(0xffc29a, 1.5);
  const rim = new DirectionalLight(0x8fe0d8, 1.3);
  rider.root.add(fill, fill.target, rim, rim.target);
  fill.position.set(6, 4, 7);
  rim.position.set(-3, 5, 2);
  town.scene.add(rider.root, characters.root);
  return {
    scene: town.scene,
    camera,
    pose(seconds, _aspect, dt) {
      const left = wayLeft(seconds);
      const pace = (dt > 0 && (wayLeft(seconds - dt) - left) / dt) || 0;
      const time = dt * (pace / speed); // the world slows down with him
      town.update(seconds, time);
      rider.root.position.z = -left;
      rider.root.rotation.z = 0.02 * Math.sin(1.3 * seconds);
      rider.update(dt, pace, smoothstep(seconds, 9.5, 11.4) * 0.5);
      town.sun.target.position.z = -left;
      town.sun.position.z = -left - 36;
      for (const enemy of enemies) {
        const way = Math.atan2(-enemy.x, -left + 2 - enemy.z);
        enemy.angle = way;
        const near = Math.abs(enemy.x) > 1.7 ? 1 : 0;
        enemy.x += 0.9 * time * near * Math.sin(way);
        enemy.z += 0.9 * time * near * Math.cos(way);
      }
      film(camera, seconds, -left);
      camera.updateProjectionMatrix();
      characters.animate(time, false, false, undefined);
      characters.render(enemies, camera, undefined, { x: 0, z: -left });
    },
  };
}
