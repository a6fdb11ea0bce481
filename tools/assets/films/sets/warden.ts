import { MathUtils, PerspectiveCamera, PointLight, SpotLight, Vector3, type WebGLRenderer } from "three";
import type { Enemy } from "../../../../src/combat/enemies/enemy";
import type { EnemyIntent } from "../../../../src/combat/enemies/intents";
import { seededRandom } from "../../../../src/core/random";
import { FieldCharacters } from "../../../../src/models/crowd/characters";
import { glare } from "./lamps";
import { outlineOf, WatchfulEyes } from "./outline";
import type { FilmSet } from "./stage";
import { FilmTown, infected } from "./town";

const { lerp, smoothstep } = MathUtils;

const road = [0.5, 26] as const;
const order = { from: 2.5, raised: 1.1, until: 8.1 } as const; // s
const faceFrom = 5.8; // s
const recognises = 9; // s
const eyeHeight = 2.21; // m

interface Follower {
  enemy: Enemy;
  from: Vector3;
  to: Vector3;
}

/** They stand about, and close ranks behind him. */
function followers(): Follower[] {
  const chance = seededRandom(4);
  return Array.from({ length: 30 }, (_, index) => {
    const row = Math.floor(index / 10);
    const column = (index % 10) - 4.5;
    const to = new Vector3(1.12 * column + 0.25 * Math.sign(column), 0, -2.1 - 1.5 * row + 0.25 * chance());
    const from = new Vector3(1.9 * column + 3 * (chance() - 0.5), 0, to.z - 2.2 - 4 * chance());
    const kind = index === 20 || index === 29 ? "brute" : index === 12 || index === 17 ? "armored" : "walker";
    return { enemy: infected(index + 10, kind, from.x, from.z, 6.28 * chance()), from, to };
  });
}

function wardenOrder(seconds: number): EnemyIntent | undefined {
  const since = seconds - order.from;
  if (since < 0 || seconds > order.until) return;
  const raising = since < order.raised;
  const phase = raising ? "windup" : seconds > order.until - 1 ? "recover" : "active";
  const time = raising ? order.raised - since : order.until - seconds;
  return { kind: "summon", phase, time, heading: 0, x: 0, z: 0, hit: false };
}

function film(camera: PerspectiveCamera, seconds: number, aspect: number): void {
  const isTall = aspect < 1;
  if (seconds < faceFrom) {
    const share = smoothstep(seconds, 0, faceFrom);
    camera.fov = isTall ? 44 : 34;
    camera.position.set(
      lerp(-1.5, 1.1, share),
      lerp(0.9, 1.15, share),
      lerp(isTall ? 8.4 : 7.6, isTall ? 6.2 : 5.2, share),
    );
    camera.lookAt(lerp(0, 0.1, share), isTall ? 1.5 : 1.55, 0);
  } else {
    const share = smoothstep(seconds, faceFrom, 12);
    camera.fov = isTall ? 30 : 21;
    camera.position.set(lerp(0.75, 0.45, share), eyeHeight + lerp(-0.12, 0, share), lerp(2.8, 2.3, share));
    camera.lookAt(isTall ? 0 : lerp(-0.16, -0.1, share), eyeHeight - 0.04, 0);
  }
}

/** The Warden commands the horde, and for a moment knows himself. */
export async function wardenSet(renderer: WebGLRenderer): Promise<FilmSet> {
  const town = await FilmTown.open(renderer, road, "night");
  const characters = new FieldCharacters();
  await characters.load();
  const { warden: man, wardenFace } = characters;
  if (!man || !wardenFace) throw new Error(`The Warden is missing: ${characters.error}`);
  characters.survivor.visible = false;
  const crowd = followers();
  const warden = infected(1, "founder", 0, 0, 0);
  const camera = new PerspectiveCamera(34, 16 / 9, 0.05, 220);
  const ember = new PointLight(0xff6a2a, 46, 16, 2);
  const cold = new SpotLight(0x9fe4ff, 26, 12, 0.6, 1, 1.6);
  ember.position.set(3.4, 1.2, -4.5);
  cold.position.set(-2.6, 3.4, 2.6);
  cold.target.position.set(0, 1.7, 0);
  const standAgainstLight = outlineOf(man.root);
  const eyes = new WatchfulEyes();
  wardenFace.add(eyes.root);
  const haze = glare(3.6);
  haze.material.color.set(0x17455f);
  haze.position.set(-0.4, 2.3, -1.6);
  town.scene.add(characters.root, ember, cold, cold.target, haze);
  const place = new Vector3();
  return {
    scene: town.scene,
    camera,
    pose(seconds, aspect, dt) {
      town.update(seconds, dt);
      warden.intent = wardenOrder(seconds);
      for (const { enemy, from, to } of crowd) {
        const share = smoothstep(seconds, 3.1 + 0.02 * (enemy.id % 9), 5.4);
        place.lerpVectors(from, to, share);
        const facing = share > 0 && share < 0.97 ? Math.atan2(to.x - from.x, to.z - from.z) : enemy.angle;
        enemy.angle = share >= 0.97 ? 0 : facing;
        enemy.x = place.x;
        enemy.z = place.z;
      }
      film(camera, seconds, aspect);
      camera.aspect = aspect;
      camera.updateProjectionMatrix();
      const isClose = seconds >= faceFrom;
      const awake = smoothstep(seconds, recognises, 10.6);
      standAgainstLight(isClose);
      haze.visible = eyes.irises.visible = isClose;
      cold.intensity = isClose ? 0 : 12;
      characters.animate(dt, false, false, undefined);
      const watched = { x: 0.7 * awake, z: 3 };
      characters.render([warden, ...crowd.map(({ enemy }) => enemy)], camera, undefined, watched);
      eyes.update(awake, 0.75 * smoothstep(seconds, 0, 1));
    },
  };
}
