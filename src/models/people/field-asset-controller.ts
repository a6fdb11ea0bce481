import { type AnimationAction, type AnimationClip, AnimationMixer, Bone, type Object3D, SkinnedMesh } from "three";
import { meshesOf } from "../../drawing/shapes/meshes";
import type { CharacterRig } from "./character-rig";
import { followJoints } from "./rig-skinning";

/** The posed joints, in the order of the bones that follow them. */
export const fieldJointNames = [
  "torso",
  "arm-l",
  "arm-r",
  "forearm-l",
  "forearm-r",
  "thigh-l",
  "thigh-r",
  "calf-l",
  "calf-r",
] as const;

const controllerConfig = { fade: 0.18, longestFrame: 0.1, secondaryBones: 5 } as const; // s, s

/** Bends a delivered man's skin after the joints that the game has posed, and plays what hangs loose on him. */
export class FieldAssetController {
  readonly meshes: SkinnedMesh[];
  readonly joints: Object3D[];
  readonly bones: Bone[];
  readonly secondary: Bone[];
  readonly actions: ReadonlyMap<string, AnimationAction>;
  active = "idle";
  private readonly mixer: AnimationMixer;

  constructor(
    readonly rig: CharacterRig,
    clips: readonly AnimationClip[],
  ) {
    const { root } = rig;
    const pairs = fieldJointNames.map((name, index) => {
      const joint = root.getObjectByName(`rig-${name}`);
      const bone = root.getObjectByName(`field-joint-${index}`);
      if (!joint || !(bone instanceof Bone)) throw new Error("Invalid field asset skeleton");
      return { joint, bone };
    });
    this.joints = pairs.map(({ joint }) => joint);
    this.bones = pairs.map(({ bone }) => bone);
    this.meshes = meshesOf(root).filter((mesh) => mesh instanceof SkinnedMesh);
    const bones = root.getObjectsByProperty("isBone", true).filter((node) => node instanceof Bone);
    this.secondary = bones.filter(({ name }) => name.startsWith("anatomy-"));
    if (this.meshes.length === 0 || this.secondary.length !== controllerConfig.secondaryBones) {
      throw new Error("Incomplete field asset deformation");
    }
    this.mixer = new AnimationMixer(root);
    this.actions = new Map(clips.map((clip) => [clip.name, this.mixer.clipAction(clip)]));
    if (!this.actions.has("idle") || !this.actions.has("travel")) throw new Error("Missing field asset animations");
    this.actions.get("idle")?.play();
  }

  /** Call it after each pose. */
  update(dt = 0, moving = false, reducedMotion = false, command = false): void {
    followJoints(this.bones, this.joints);
    if (reducedMotion) {
      this.restSecondary();
      return;
    }
    if (!(Number.isFinite(dt) && dt > 0)) return;
    this.play(command && this.actions.has("command") ? "command" : moving ? "travel" : "idle");
    this.mixer.update(Math.min(controllerConfig.longestFrame, dt));
  }

  reset(): void {
    this.mixer.stopAllAction();
    this.mixer.setTime(0);
    this.active = "idle";
    this.actions.get("idle")?.reset().play();
    this.restSecondary();
  }

  diagnostics() {
    const { userData } = this.rig.root;
    return {
      bones: this.bones.length + this.secondary.length,
      beforeBatches: userData.sourceBatches,
      batches: this.meshes.length,
      vertices: this.meshes.reduce((sum, { geometry }) => sum + geometry.attributes.position.count, 0),
      assetVersion: userData.modelVersion,
      animation: this.active,
      clips: [...this.actions.keys()],
    };
  }

  private play(wanted: string): void {
    const [from, to] = [this.actions.get(this.active), this.actions.get(wanted)];
    if (wanted === this.active || !from || !to) return;
    to.reset().play();
    from.crossFadeTo(to, controllerConfig.fade, false);
    this.active = wanted;
  }

  private restSecondary(): void {
    for (const bone of this.secondary) bone.quaternion.identity();
  }
}
