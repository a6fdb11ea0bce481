import { MathUtils, type PerspectiveCamera, Vector3 } from "three";
import type { Triple } from "../../drawing/measures";
import { coastalMemory } from "./story";

const { smoothstep, clamp } = MathUtils;
const { duration, beats } = coastalMemory;

const stillStarts = [0, 28.3, 41.1] as const; // s
const stillFade = 0.65; // s
const lens = { landscape: 40, portrait: 48, portraitDistance: 0.88 } as const; // degrees, screen widths

export interface StillPhase {
  index: number;
  progress: number; // 0 to 1
  fade: number; // 0 to 1
}

/** Which still shows, how far it is and how far it has risen out of the dark. */
export function coastalStillPhase(seconds: number): StillPhase {
  const time = Number.isFinite(seconds) ? Math.max(0, seconds) : 0;
  const index = stillStarts.findLastIndex((start) => time >= start);
  const start = stillStarts[index];
  const end = stillStarts[index + 1] ?? duration;
  return {
    index,
    progress: clamp((time - start) / (end - start), 0, 1),
    fade: smoothstep(time, start, start + stillFade),
  };
}

export interface CoastalStaging {
  walk: number; // 0 to 1, along the pier
  board: number; // 0 to 1, up into the boat
  hero: Triple;
  companion: Triple;
  boatZ: number;
}

/** Where everybody is: at the beacon, along the pier, aboard, and out on the lake with the boat. */
export function coastalStaging(seconds: number): CoastalStaging {
  const walk = smoothstep(seconds, 14, 28);
  const board = smoothstep(seconds, 29, 40.5);
  const sailed = 9 * smoothstep(seconds, 42, 55);
  return {
    walk,
    board,
    hero: [-0.55 + 0.75 * walk - 0.5 * board, 0.16 + board, 39.5 + 3.2 * walk + 4.05 * board + sailed],
    companion: [0.9 - 0.15 * walk - 0.25 * board, board, 39.1 + 3.2 * walk + 4.6 * board + sailed],
    boatZ: 48 + sailed,
  };
}

const eye = new Vector3();
const target = new Vector3();

function frameShot(seconds: number, [, heroY, heroZ]: Triple): void {
  if (seconds < beats.decoded) {
    const push = smoothstep(seconds, 1, 12);
    eye.set(-1.9 - 1.2 * push, 2.25 + 0.3 * push, 42 + push);
    target.set(-0.2, 1.45, 39.5);
  } else if (seconds < beats.boarding) {
    const push = smoothstep(seconds, beats.decoded, beats.boarding);
    eye.set(-4.6, 2.8 + 0.3 * push, heroZ + 3.2);
    target.set(0.1, 1.2, heroZ + 0.2);
  } else if (seconds < beats.delivered) {
    const push = smoothstep(seconds, beats.boarding, beats.delivered);
    eye.set(-4.8 + 0.8 * push, 3.3 + 0.5 * push, heroZ + 3.8);
    target.set(0, heroY + 1.1, heroZ + 0.25);
  } else {
    const push = smoothstep(seconds, beats.delivered, duration);
    eye.set(-3.4 - 2 * push, 3.5 + 1.7 * push, heroZ + 4.1);
    target.set(0, heroY + 1.05, heroZ + 0.35);
  }
}

/** A tall window sees the scene from further back. */
export function coastalCamera(camera: PerspectiveCamera, seconds: number, aspect: number, hero: Triple): void {
  const isPortrait = aspect < 1;
  frameShot(seconds, hero);
  if (isPortrait)
    eye
      .sub(target)
      .multiplyScalar(lens.portraitDistance / aspect)
      .add(target);
  camera.position.copy(eye);
  camera.lookAt(target);
  camera.fov = isPortrait ? lens.portrait : lens.landscape;
  camera.aspect = aspect;
  camera.updateProjectionMatrix();
}
