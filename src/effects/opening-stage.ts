// Rovan ends a radio call, walks to his motorcycle, mounts and rides off. He comes from the bike's -x side and rides
// along +z; lengths are metres.
import {
  DirectionalLight,
  Group,
  MathUtils,
  type Object3D,
  PerspectiveCamera,
  SRGBColorSpace,
  type Texture,
  TextureLoader,
  Vector3,
} from "three";
import { withLoadLimit } from "../drawing/loading/asset-queue";
import { sides, type Triple } from "../drawing/measures";
import { disposePartTree } from "../drawing/shapes/parts";
import { solveLimb } from "../models/motion/reach";
import { type CharacterRig, createCharacterRig, limbLengths, rigRest } from "../models/people/character-rig";
import { mergeHeroCostume } from "../models/people/costume-merging";
import { buildLikenessHead } from "../models/people/heads/likeness-head";
import { dressHero } from "../models/people/hero-costume";
import { heroPortraitPath } from "../models/people/portraits";
import { gripPoint, riderName } from "../models/vehicles/bike/rider";
import { buildVehicleModel } from "../models/vehicles/vehicle-model";

export type OpeningBeat = "radio" | "approach" | "mount" | "ignition" | "ride";

export interface OpeningMoment {
  distance: number; // m ridden
  mount: number; // 0 to 1
  beat: OpeningBeat;
}

const { smoothstep, lerp } = MathUtils;
/**
 * Poses stop at this second. The camera gets the raw time, but its last blend is complete at 11.8
 * s, so it settles too.
 */
const length = 12; // s
/**
 * Shared by the beat table, the distance and the camera's swing, so that all three start together.
 */
const rideFrom = 8.6; // s
const wheelRadius = 0.45;
/**
 * Ends must ascend, since the first one later than the time wins. "ride" has no entry because it
 * is what remains after the last.
 */
const beatEnds: readonly (readonly [OpeningBeat, number])[] = [
  ["radio", 2.8],
  ["approach", 4.5],
  ["mount", 7.5],
  ["ignition", rideFrom],
];

const sight = { fov: 35.5, portraitFov: 38, from: [-0.3, 1.82, 0.87], to: [-3.4, 2.1, 4.8], portraitX: -1.7 } as const;
/**
 * With a bearing of -2.72 and 8.8 m, the camera ends about 3.6 m to the -x side and 8 m behind the
 * bike.
 */
const swingRound = { bearing: -2.72, distance: 8.8, height: 3.3 } as const; // rad
/**
 * Its x and z are also where his feet start, and they match the first root position in
 * openingChoreography; move them together.
 */
const firstLook: Triple = [-0.67, 1.73, -0.78]; // his head
const seat: Triple = [0, 0.95, 0];

const radio = new Vector3(-0.184, 1.538, 0.247); // on his chest, in the rig's space
const radioDrop = [1.7, 3.5] as const; // s
/** When each hand moves to its grip, in seconds. */
const gripReaches: readonly (readonly [from: number, to: number])[] = [
  [3.8, 4.6],
  [4.7, 5.4],
];
const hanging = { x: 0.37, y: 0.97, z: 0.06, swing: 0.16 } as const;
const leg = { calf: 0.43, ankle: 0.07, standing: 0.075 } as const; // how far the hips come down, so that he stands
const footrest = [0.36, 0.51, 0.14] as const;
const leftStep: Triple = [-0.62, 0.09, -0.12];
/**
 * Added at the middle of the swing: at 6 s the ankle is halfway from 0.07 to 0.51 m, plus 1.07, so
 * 1.36 m up and clear of the 0.95 m seat.
 */
const saddleArc = 1.07;
/** The steps on the way to the bike: which foot, when, and how far along z it comes. */
const paces = [
  { foot: 1, from: 2.85, to: 3.45, z: -0.42 },
  { foot: 0, from: 3.3, to: 3.95, z: -0.2 },
  { foot: 1, from: 3.8, to: 4.4, z: -0.12 },
] as const;
const stepLift = 0.09;

const breath = { rate: 2.3, roll: 0.008, height: 0.003 } as const;
const keyLight = { reach: 4, near: 0.5, far: 55, normalBias: 0.008, bias: -0.0001, intensity: 2.1 } as const;

const forward = new Vector3(1, 0, 0);
/**
 * These four vectors are scratch space shared by the posing and camera functions. A result held in
 * one lasts only until the next function writes to it.
 */
const point = new Vector3();
const target = new Vector3();
const goal = new Vector3();
const hint = new Vector3();

export function openingBeat(time: number): OpeningBeat {
  return beatEnds.find(([, end]) => time < end)?.[0] ?? "ride";
}

function ridden(time: number): number {
  // A steady 3 m/s² from standstill. The max keeps the square from giving a distance before the
  // start; by 12 s he has gone 17.34 m.
  return 1.5 * Math.max(0, time - rideFrom) ** 2;
}

/** Moves a point of the upright body to where the lean from the hip takes it. */
function leaned(at: Vector3, lean: number): Vector3 {
  // The turn is about the waist, so the point is shifted there and back. It changes the vector it
  // is given and returns the same one.
  at.y -= rigRest.waist;
  at.applyAxisAngle(forward, lean);
  at.y += rigRest.waist;
  return at;
}

function poseTrunk({ torso, head }: CharacterRig, time: number, lean: number, stillness: number): void {
  // Rises from 3.2 to 4.6 s and falls from 7.1 to 8.1 s, so he looks down at the bike while
  // mounting and up again before riding.
  const looking = smoothstep(time, 3.2, 4.6) * (1 - smoothstep(time, 7.1, 8.1));
  torso.rotation.x = lean;
  const breathing = stillness * Math.sin(breath.rate * time);
  torso.scale.y = 1 + breath.height * breathing;
  const [x, y, z] = rigRest.head;
  leaned(head.position.set(x, y, z), lean);
  // The head takes only a fifth of the lean, 0.088 of the final 0.44 rad, so that his face doesn't
  // tip down with his back.
  head.rotation.set(lean / 5 + 0.14 * looking, -0.11 * looking, breath.roll * breathing);
}

function poseArms(
  { root, arms, forearms }: CharacterRig,
  time: number,
  lean: number,
  approach: number,
  mount: number,
): void {
  // One full sine over the approach is zero at both ends, so the arms start and finish hanging
  // without a jump.
  const swing = hanging.swing * Math.sin(2 * Math.PI * approach) * (1 - mount);
  const atRadio = 1 - smoothstep(time, ...radioDrop);
  sides.forEach((side, index) => {
    const [x, y, z] = rigRest.shoulder;
    leaned(arms[index].position.set(side * x, y, z), lean);
    target.set(side * hanging.x, hanging.y, hanging.z + side * swing);
    if (index === 0) target.lerp(radio, atRadio);
    // The grip moves with the bike, while limb targets are relative to the root. The root carries
    // the same ridden distance, so the two cancel and the hands stay put on the bars.
    goal.set(side * gripPoint[0], gripPoint[1], gripPoint[2] + ridden(time)).sub(root.position);
    target.lerp(goal, smoothstep(time, ...gripReaches[index]));
    hint.set(0.7 * side, -0.4, -0.6);
    solveLimb(arms[index], forearms[index], target, hint, limbLengths.upperArm, limbLengths.forearm);
  });
}

/** Where a foot stands or steps on the way to the bike. */
function walkingFoot(out: Vector3, index: number, time: number): Vector3 {
  out.set(firstLook[0] + sides[index] * rigRest.hip[0], leg.ankle, firstLook[2]);
  // Paces must stay in time order: foot 1 steps twice, and its second step starts from the z of
  // -0.42 that the first one reached.
  for (const { foot, from, to, z } of paces) {
    if (foot !== index || time <= from) continue;
    const step = smoothstep(time, from, to);
    out.z = lerp(out.z, z, step);
    // -0.48 is the root's x at the end of the approach, so the feet close in under him.
    out.x = lerp(out.x, -0.48 + 0.8 * sides[index] * rigRest.hip[0], step);
    out.y = leg.ankle + stepLift * Math.sin(Math.PI * step);
  }
  return out;
}

/**
 * Returns the shared target, which the caller must use before asking for the other foot. Foot 0 is
 * planted beside the bike by 4.8 s and bears him until 6.8 s, while foot 1 goes over the saddle
 * between 4.8 and 7.2 s.
 */
function ankleAt(index: number, time: number, seated: number): Vector3 {
  const distance = ridden(time);
  walkingFoot(target, index, time);
  goal.set(sides[index] * footrest[0], footrest[1], footrest[2] + distance);
  if (index === 0) {
    const step = smoothstep(time, 4.3, 4.8);
    point.set(leftStep[0], leftStep[1], leftStep[2] + distance);
    return target.lerp(point, step).lerp(goal, seated);
  }
  const over = smoothstep(time, 4.8, 7.2);
  target.lerp(goal, over);
  target.y += saddleArc * Math.sin(Math.PI * over);
  return target;
}

function poseLegs({ root, legs, calves }: CharacterRig, time: number, mount: number, seated: number): void {
  sides.forEach((side, index) => {
    const [x, y, z] = rigRest.hip;
    // Lowered hips bend the knees a little while he stands; the drop fades out as he mounts.
    legs[index].position.set(side * x, y - leg.standing * (1 - mount), z);
    const ankle = ankleAt(index, time, seated).sub(root.position);
    hint.set(lerp(0.12, 0.55, mount) * side, 0.04 * mount, 1);
    solveLimb(legs[index], calves[index], ankle, hint, limbLengths.thigh, leg.calf);
  });
}

/** Poses him for a second of the scene. */
export function openingChoreography(rig: CharacterRig, seconds: number): OpeningMoment {
  const time = MathUtils.clamp(seconds, 0, length);
  // These spans repeat the borders in beatEnds, so a change there needs the same change here.
  const approach = smoothstep(time, 2.8, 4.5);
  const mount = smoothstep(time, 4.5, 7.5);
  const seated = smoothstep(time, 6.8, 7.8);
  const distance = ridden(time);
  const lean = 0.28 * approach + 0.16 * mount;
  // The root must be placed before the limbs, which subtract its position from their targets. The
  // sine lifts him over the saddle: 0.15 m at half mount, settling to 0.1 m.
  rig.root.position.set(
    (-0.67 + 0.19 * approach) * (1 - mount),
    0.1 * mount + 0.1 * Math.sin(Math.PI * mount),
    -0.78 + 0.66 * approach - 0.28 * mount + distance,
  );
  poseTrunk(rig, time, lean, 1 - approach);
  poseArms(rig, time, lean, approach, mount);
  poseLegs(rig, time, mount, seated);
  return { distance, mount, beat: openingBeat(time) };
}

/** Dollies in on the bike, and swings round behind it as it leaves. */
export function openingCamera(camera: PerspectiveCamera, time: number, aspect: number, distance: number): void {
  const isPortrait = aspect < 1;
  const dolly = smoothstep(time, 2.4, 4.5);
  const round = smoothstep(time, rideFrom, 11.8);
  const [, endY, endZ] = sight.to;
  const endX = isPortrait ? sight.portraitX : sight.to[0];
  // Blending angle and radius rather than positions takes the camera round the bike on its -x side
  // instead of straight through it.
  const bearing = lerp(Math.atan2(endX, endZ), swingRound.bearing, round);
  const away = lerp(Math.hypot(endX, endZ), swingRound.distance, round);
  goal.set(away * Math.sin(bearing), lerp(endY, swingRound.height, round), away * Math.cos(bearing) + distance);
  // The dolly is complete at 4.5 s, long before the swing begins, so from then on the position is
  // exactly the goal.
  camera.position.set(...sight.from).lerp(goal, dolly);
  target.set(...firstLook).lerp(point.set(...seat), dolly);
  target.z += distance;
  camera.lookAt(target);
  camera.fov = isPortrait ? sight.portraitFov : sight.fov;
  camera.aspect = aspect;
  // Changes to fov and aspect have no effect until the projection matrix is rebuilt.
  camera.updateProjectionMatrix();
}

/** Draws the key light's shadows finely round the stage; the answer puts the light back. */
export function tightenOpeningLight(light: DirectionalLight): () => void {
  const { shadow, target: aim } = light;
  const { left, right, top, bottom, near, far } = shadow.camera;
  const { normalBias, bias } = shadow;
  const { intensity } = light;
  // Positions are live objects and need copies, as the light may be moved before it is given back;
  // the plain numbers were copied by destructuring.
  const place = light.position.clone();
  const aimPlace = aim.position.clone();
  const { reach } = keyLight;
  // An 8 m square spreads the same shadow map over less ground, which sharpens the shadows.
  Object.assign(shadow.camera, { left: -reach, right: reach, top: reach, bottom: -reach });
  Object.assign(shadow.camera, { near: keyLight.near, far: keyLight.far });
  Object.assign(shadow, { normalBias: keyLight.normalBias, bias: keyLight.bias });
  light.intensity = keyLight.intensity;
  shadow.camera.updateProjectionMatrix();
  return () => {
    Object.assign(shadow.camera, { left, right, top, bottom, near, far });
    Object.assign(shadow, { normalBias, bias });
    light.intensity = intensity;
    light.position.copy(place);
    aim.position.copy(aimPlace);
    shadow.camera.updateProjectionMatrix();
  };
}

function lamp(color: number, intensity: number, ...at: Triple): DirectionalLight {
  const light = new DirectionalLight(color, intensity);
  light.position.set(...at);
  return light;
}

function buildHero(): CharacterRig {
  const rig = createCharacterRig("survivor");
  dressHero(rig);
  mergeHeroCostume(rig);
  return rig;
}

/** The staged departure, with its own camera. */
export class OpeningStage {
  readonly root = new Group();
  readonly rig = buildHero();
  readonly bike = buildVehicleModel("motorcycle");
  /**
   * The constructor's first update replaces this fov and aspect; only near and far last.
   */
  readonly camera = new PerspectiveCamera(34, 1, 0.03, 180);
  /**
   * Leaves "loading" once, for "ready" or "fallback", and stays there if the stage is disposed
   * before the picture arrives.
   */
  faceStatus: "loading" | "ready" | "fallback" = "loading";
  texture: Texture | undefined;
  disposed = false;
  /**
   * Must come after bike, because fields are initialised in order.
   */
  private readonly wheels: readonly Object3D[] = this.bike.getObjectsByProperty("name", "wheel");

  constructor() {
    const rider = this.bike.getObjectByName(riderName);
    // The rig takes the place of the model's own rider.
    if (rider) rider.visible = false;
    this.root.name = "Rovan-opening-stage";
    this.root.add(this.rig.root, this.bike, lamp(0xffede1, 1.1, -3, 4, 5), lamp(0xa8dad4, 1.7, 2, 3, -3));
    this.update(0, 1);
    // Can go unawaited because loadFace catches its own failures.
    void this.loadFace();
  }

  update(time: number, aspect: number): OpeningMoment {
    const moment = openingChoreography(this.rig, time);
    this.bike.position.z = moment.distance;
    // Rolling without slip: 2.94 m over a 0.45 m radius is about 6.53 rad.
    for (const wheel of this.wheels) wheel.rotation.x = moment.distance / wheelRadius;
    openingCamera(this.camera, time, aspect, moment.distance);
    return moment;
  }

  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    this.texture?.dispose();
    disposePartTree(this.rig.root);
    this.root.removeFromParent();
  }

  private async loadFace(): Promise<void> {
    try {
      const picture = await withLoadLimit(new TextureLoader().loadAsync(`.${heroPortraitPath}`), heroPortraitPath);
      // Inside the try, so a failure while building the head also ends in "fallback".
      this.wearFace(picture);
    } catch (error) {
      console.warn("The departing hero keeps his plain face", error);
      this.faceStatus = "fallback";
    }
  }

  private wearFace(picture: Texture): void {
    // A picture that arrives after dispose has to be freed here, since dispose has already run and
    // won't see it.
    if (this.disposed) {
      picture.dispose();
      return;
    }
    picture.colorSpace = SRGBColorSpace;
    picture.anisotropy = 4;
    this.texture = picture;
    const { head } = this.rig;
    // The old head's parts are disposed while still attached; after clear there would be no
    // children left to reach.
    disposePartTree(head);
    head.clear();
    head.add(buildLikenessHead(picture));
    this.faceStatus = "ready";
  }
}
