import { Group, Matrix4, type Mesh, MeshStandardMaterial, type Object3D, Quaternion, Vector3 } from "three";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import type { WeaponKind } from "../../core/tables";
import { assetQueue } from "../../drawing/loading/asset-queue";
import type { Triple } from "../../drawing/measures";
import { materialsOf, meshesOf } from "../../drawing/shapes/meshes";
import { disposePartTree } from "../../drawing/shapes/parts";
import { loadPlainModel } from "../../models/delivery";
import { createGripHand } from "../../models/people/grip-hand";
import { patchGripSurface } from "./grip-surface";

const asset = "fps-hands-v1.glb";
const skinMaterial = "Rovan / skin";

const blades: readonly WeaponKind[] = ["saber", "sword", "mace", "axe"];

/** How a weapon is held. */
export function holdOf(kind: WeaponKind): "blade" | "saw" | "gun" {
  if (blades.includes(kind)) return "blade";
  return kind === "chainsaw" ? "saw" : "gun";
}

/** Where a hand holds a weapon, in the weapon's own space. */
interface Grip {
  at: Triple;
  /** The way that a bar in the fist points, on the thumb's side. */
  bar: Triple;
  /** How far the fist gives in to the forearm instead of lying square on the bar, from 0 to 1. */
  lean: number;
}

interface HandPlace {
  side: -1 | 1;
  grips: Record<ReturnType<typeof holdOf>, Grip>;
  elbow: Vector3; // in the view's space
  turn: number; // rad about the forearm
  tilt: number; // rad
}

/** The support hand on the left, then the trigger hand. */
const places: readonly HandPlace[] = [
  {
    side: -1,
    grips: {
      blade: { at: [0, 0, 0.03], bar: [0, 0, 1], lean: 0.4 },
      saw: { at: [0, 0.34, 0.35], bar: [-1, 0, 0], lean: 0.2 },
      gun: { at: [0, -0.09, 0.82], bar: [0, 0, 1], lean: 0.4 },
    },
    elbow: new Vector3(-0.45, -0.75, 0.15),
    turn: 0.8,
    tilt: -0.15,
  },
  {
    side: 1,
    grips: {
      blade: { at: [0, 0, 0.11], bar: [0, 0, 1], lean: 0.4 },
      saw: { at: [0, 0.19, -0.2], bar: [0, 0, 1], lean: 0.4 },
      gun: { at: [0, -0.22, 0.02], bar: [0, 1, -0.25], lean: 0 },
    },
    elbow: new Vector3(0.55, -0.75, 0.15),
    turn: -0.35,
    tilt: 0.15,
  },
];
/** A fore-end that is elsewhere than most guns'. */
const foreGrips: Readonly<Partial<Record<WeaponKind, Grip>>> = {
  shotgun: { at: [0, -0.15, 0.84], bar: [0, 0, 1], lean: 0.4 },
  flamethrower: { at: [0, -0.13, 0.96], bar: [0, 0, 1], lean: 0.4 },
  rocket: { at: [0, -0.33, 0.85], bar: [0, 1, 0], lean: 0 },
};
const towardsMagazine = { x: -0.19, y: -0.16, z: 0.12 } as const; // m
const throwReach = { y: 0.18, z: -0.17 } as const; // m
const triggerRelease = 5; // 1/s of recoil

const up = new Vector3(0, 1, 0);

function patchSurfaces(model: Object3D): void {
  for (const material of meshesOf(model).flatMap(materialsOf)) {
    if (!(material instanceof MeshStandardMaterial)) continue;
    patchGripSurface(material, material.name === skinMaterial ? "skin" : "glove");
  }
}

let delivery: Promise<Group> | undefined;

/** One load for all buildings of the page; a failed one is forgotten. */
function loadHands(): Promise<Group> {
  delivery ??= assetQueue
    .run(() => loadPlainModel(new GLTFLoader(), `./models/${asset}`))
    .then(({ scene }) => {
      patchSurfaces(scene);
      return scene;
    })
    .catch((error: unknown) => {
      delivery = undefined;
      throw error;
    });
  return delivery;
}

function setMorph({ morphTargetDictionary: names, morphTargetInfluences: weights }: Mesh, name: string, value: number) {
  const index = names?.[name];
  if (weights && index !== undefined) weights[index] = value;
}

/** A copy of the file's right hand, whose fist turns against its forearm. */
interface JointedHand {
  fist: Object3D;
  forearm: Object3D;
  wrist: Vector3; // on the fist
}

function jointsOf(copy: Object3D): JointedHand {
  const [fist, forearm] = ["fist", "forearm"].map((name) => copy.getObjectByName(name));
  if (!fist || !forearm) throw new Error(`${asset} has no ${fist ? "forearm" : "fist"}`);
  return { fist, forearm, wrist: forearm.position.clone() };
}

const bar = new Vector3();
const fingers = new Vector3();
const palm = new Vector3();
const intoHand = new Quaternion();
const basis = new Matrix4();

/** Closes the fist around the weapon's grip, while the forearm stays as it points. */
function closeFist(joints: JointedHand, hand: Object3D, side: number, model: Object3D, grip: Grip): void {
  const { fist, forearm, wrist } = joints;
  intoHand.copy(hand.quaternion).invert();
  bar
    .set(...grip.bar)
    .transformDirection(model.matrixWorld)
    .applyQuaternion(intoHand);
  bar.x *= side; // the left hand is a mirrored right one
  fingers
    .set(0, -1, 0)
    .addScaledVector(bar, bar.y * (1 - grip.lean))
    .normalize();
  palm.crossVectors(bar, fingers).normalize();
  bar.crossVectors(fingers, palm);
  fist.quaternion.setFromRotationMatrix(basis.makeBasis(bar.negate(), fingers.negate(), palm));
  forearm.position.copy(wrist).applyQuaternion(fist.quaternion);
}

/** The two hands that hold whatever the hero carries. */
export class FirstPersonHands {
  readonly root = new Group();
  readonly hands = [new Group(), new Group()] as const;
  private joints: readonly JointedHand[] = []; // none of the plain hands
  private meshes: readonly Mesh[][] = [[], []];
  private readonly point = new Vector3();
  private readonly axis = new Vector3();
  private fallback: Group[] = [];
  private disposed = false;

  constructor() {
    this.root.name = "fitted-first-person-hands";
    this.root.add(...this.hands);
  }

  /** Never rejects: without the file the plain hands serve. */
  async prepare(): Promise<void> {
    try {
      const model = await loadHands();
      if (this.disposed) return;
      const copies = places.map(() => model.clone());
      this.joints = copies.map(jointsOf);
      for (const [index, copy] of copies.entries()) {
        copy.scale.x = places[index].side;
        this.hands[index].add(copy);
      }
    } catch (error) {
      if (this.disposed) return;
      console.warn("First-person hand detail unavailable; using the fitted local grip", error);
      this.fallback = places.map(({ side }) => createGripHand(side, side === 1));
      for (const [index, hand] of this.fallback.entries()) this.hands[index].add(hand);
    }
    this.meshes = this.hands.map(meshesOf);
  }

  /** Puts the hands on the weapon. `reload` and `throwArc` run from 0 to 1 and back; `recoil` is in seconds. */
  update(model: Object3D, kind: WeaponKind, reload: number, recoil: number, throwArc: number): void {
    model.updateWorldMatrix(true, true);
    const hold = holdOf(kind);
    places.forEach(({ grips, elbow, turn, tilt, side }, index) => {
      const hand = this.hands[index];
      const grip = (side === -1 && foreGrips[kind]) || grips[hold];
      model.localToWorld(hand.position.set(...grip.at));
      if (side === -1) this.moveSupport(hand, reload, throwArc);
      this.axis.copy(elbow).sub(this.point.copy(hand.position)).normalize();
      hand.quaternion.setFromUnitVectors(up, this.axis);
      hand.rotateY(turn).rotateZ(tilt);
      if (this.joints.length > 0) closeFist(this.joints[index], hand, side, model, grip);
    });
    this.hands[0].visible = hold !== "blade";
    this.pose(hold === "gun" ? Math.max(0, 1 - triggerRelease * recoil) : 0, Math.min(1, reload + throwArc));
  }

  diagnostics() {
    return { authored: this.joints.length > 0, instances: this.hands.length, asset };
  }

  dispose(): void {
    this.disposed = true;
    this.root.removeFromParent();
    for (const hand of this.fallback) disposePartTree(hand);
    this.root.clear();
  }

  private moveSupport({ position }: Object3D, reload: number, throwArc: number): void {
    position.x += towardsMagazine.x * reload;
    position.y += towardsMagazine.y * reload + throwReach.y * throwArc;
    position.z += towardsMagazine.z * reload + throwReach.z * throwArc;
  }

  private pose(trigger: number, open: number): void {
    const [support, firing] = this.meshes;
    for (const mesh of support) {
      setMorph(mesh, "trigger", 0);
      setMorph(mesh, "open", open);
    }
    for (const mesh of firing) {
      setMorph(mesh, "trigger", trigger);
      setMorph(mesh, "open", 0);
    }
  }
}
