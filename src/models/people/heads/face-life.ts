import { Mesh, type Object3D } from "three";

const blinkConfig = { every: 4.7, length: 0.17 } as const; // s
const speechConfig = { rate: 24, longestFrame: 0.1 } as const; // a second, s

/** The morph targets of a delivered head, each an influence of 0 to 1. */
export const expressionNames = ["blink-left", "blink-right", "jaw-open", "brow-focus"] as const;

/** When a face blinks, and how far its mouth is open. Shaders bind `blink` and `speech` as their uniforms. */
export class FaceLife {
  readonly blink = { value: 0 }; // 1 is shut
  readonly speech = { value: 0 }; // up to about 0.8
  clock = 0; // s

  /** The offset, in seconds, keeps two faces from blinking together. */
  constructor(readonly offset: number) {}

  update(dt: number, reducedMotion = false, speaking = false): void {
    if (reducedMotion) {
      this.blink.value = this.speech.value = 0;
      return;
    }
    if (!(Number.isFinite(dt) && dt > 0)) return;
    this.clock += Math.min(speechConfig.longestFrame, dt);
    const sinceBlink = (this.clock + this.offset) % blinkConfig.every;
    this.blink.value = sinceBlink < blinkConfig.length ? Math.sin((Math.PI * sinceBlink) / blinkConfig.length) ** 2 : 0;
    const sound = 0.55 * Math.sin(16 * this.clock) + 0.25 * Math.sin(27 * this.clock);
    const target = speaking ? Math.max(0, sound) : 0;
    this.speech.value += (target - this.speech.value) * (1 - Math.exp(-speechConfig.rate * dt));
  }

  reset(): void {
    this.clock = this.blink.value = this.speech.value = 0;
  }
}

/** Does nothing to a head that has no modelled expressions. */
export function applyExpressionMorphs(head: Object3D): void {
  const { faceLife, expressionMeshes } = head.userData;
  if (!(faceLife instanceof FaceLife && Array.isArray(expressionMeshes))) return;
  const blink = faceLife.blink.value;
  const influences = { "blink-left": blink, "blink-right": blink, "jaw-open": faceLife.speech.value, "brow-focus": 0 };
  for (const mesh of expressionMeshes) {
    if (!(mesh instanceof Mesh && mesh.morphTargetDictionary && mesh.morphTargetInfluences)) continue;
    for (const name of expressionNames) {
      const target = mesh.morphTargetDictionary[name];
      if (target !== undefined) mesh.morphTargetInfluences[target] = influences[name];
    }
  }
}

export function updateFaceLife(head: Object3D, dt: number, reducedMotion = false, speaking = false): void {
  const { faceLife } = head.userData;
  if (faceLife instanceof FaceLife) faceLife.update(dt, reducedMotion, speaking);
  applyExpressionMorphs(head);
}
