import { type Camera, Color, Vector3 } from "three";
import type { Enemy } from "../../combat/enemies/enemy";
import { bearingTo, clampNumber, type Point } from "../../core/geometry";
import { type EnemyKind, enemyKindTable } from "../../core/tables";
import { uploadInstanceRange } from "../../drawing/shapes/meshes";
import { smoothHeading } from "../motion/easing";
import { poseWarden } from "../people/warden";
import { showInstances, writeBody } from "./batch";
import type { FieldCharacters } from "./characters";
import { crowdFamily, isCrowdFamily } from "./families";
import { showTriangles } from "./far-triangles";
import { backsOff, type CrowdGait, dropGaits, gaitOf, gaitPhaseStep, wayWalked } from "./gait";
import { placed, reaction } from "./placing";
import { crowdPose } from "./pose";
import { recoilAmount } from "./reactions";
import { drawRemains } from "./remains";

/** The Warden turns to the robot dog and knows it again. */
export interface Recognition extends Point {
  id: number; // of the Warden
  time: number; // seconds left
}

const jump = 3; // m between two frames that no gait explains
const strideConfig = { fullSpeed: 0.7, rate: 12 } as const; // m/s, 1/s
const heavySize = 1.2;
const flashConfig = { time: 0.18, gain: 0.4, reducedGain: 0.15 } as const; // s
const greetingConfig = { length: 2.2, rate: 4 } as const; // s, 1/s
const wardenMoves = 0.03; // of a full stride

const plainTint = 0xd3d4c6;
const kindTints: Readonly<Record<EnemyKind, Color>> = {
  walker: new Color(plainTint),
  runner: new Color(0xc1b1a4),
  armored: new Color(0x869aaa),
  spitter: new Color(0x99b998),
  brute: new Color(plainTint),
  cycler: new Color(0xbac4b2),
  charger: new Color(0xcbb3a2),
  oskid: new Color(0xe1bdb0),
  howler: new Color(0xc8bcc7),
  founder: new Color(plainTint),
  boss: new Color(0x9daead),
};

const tint = new Color();
const eye = new Vector3();

function advanceGait(
  { elapsed, reducedMotion }: FieldCharacters,
  gait: CrowdGait,
  enemy: Enemy,
  heading: number,
): void {
  if (elapsed > 0) {
    const distance = wayWalked(gait, enemy);
    const jumped = distance >= jump;
    const { size } = enemyKindTable[enemy.kind];
    const pace = jumped ? 0 : Math.min(1, distance / elapsed / strideConfig.fullSpeed);
    const step = gaitPhaseStep(distance, size, isCrowdFamily(crowdFamily(enemy.kind)));
    if (!jumped) gait.phase += backsOff(gait, enemy) ? -step : step;
    gait.stride += (pace - gait.stride) * (1 - Math.exp(-strideConfig.rate * elapsed));
    const snap = reducedMotion || jumped || enemy.kind === "armored" || enemy.intent !== undefined;
    gait.heading = smoothHeading(gait.heading, heading, elapsed, size > heavySize, snap);
  }
  gait.x = enemy.x;
  gait.z = enemy.z;
}

function greeting(recognition: Recognition | undefined, reduced: boolean): number {
  if (!recognition) return 0;
  const { length, rate } = greetingConfig;
  return reduced ? 1 : clampNumber(Math.min(length - recognition.time, recognition.time) * rate, 0, 1);
}

function drawWarden(
  characters: FieldCharacters,
  enemy: Enemy,
  gait: CrowdGait,
  held: boolean,
  target: Point,
  recognition: Recognition | undefined,
): void {
  const { warden, wardenGaze, reducedMotion, elapsed } = characters;
  if (!warden) return;
  if (characters.wardenSeen !== enemy.id) wardenGaze.reset();
  characters.wardenSeen = enemy.id;
  const { phase, stride, heading } = gait;
  const gaze = wardenGaze.update(enemy, heading, recognition ?? target, elapsed, !reducedMotion);
  warden.root.visible = true;
  warden.root.position.set(enemy.x, 0, enemy.z);
  warden.root.rotation.set(0, heading, 0);
  warden.root.scale.setScalar(enemyKindTable[enemy.kind].size);
  poseWarden(warden, characters.clock, phase, stride, {
    intent: enemy.intent,
    recovering: held,
    gazeYaw: gaze,
    reducedMotion,
    recognition: greeting(recognition, reducedMotion),
  });
  characters.wardenSkin?.update(elapsed, stride > wardenMoves, reducedMotion, enemy.intent !== undefined);
  characters.visibleCount++;
}

function isInView({ frustum, bounds }: FieldCharacters, { x, z, kind }: Enemy): boolean {
  const { size } = enemyKindTable[kind];
  bounds.center.set(x, size, z);
  bounds.radius = 2.5 * size;
  return frustum.intersectsSphere(bounds);
}

function drawEnemy(characters: FieldCharacters, enemy: Enemy, gait: CrowdGait): void {
  const { crowds, reactions, reducedMotion } = characters;
  const family = crowdFamily(enemy.kind);
  const batch = isCrowdFamily(family) ? crowds.get(family) : undefined;
  if (!batch || batch.count >= batch.capacity) return;
  characters.visibleCount++;
  characters.enemyTransform(enemy, gait.heading, placed);
  const flinches = batch.recoilFrame !== undefined && !reducedMotion;
  const recoil = flinches ? recoilAmount(reactions.sample(enemy.id, reaction)) : 0;
  crowdPose(batch.pose, enemy, gait.phase, gait.stride, batch.strikeFrame, batch.recoilFrame, recoil, reducedMotion);
  const { time, gain, reducedGain } = flashConfig;
  const flash = enemy.hit > 0 ? (reducedMotion ? reducedGain : gain) * Math.min(1, enemy.hit / time) : 0;
  tint.copy(kindTints[enemy.kind]).multiplyScalar((0.9 + (enemy.seed % 1) * 0.2) * (1 + flash));
  writeBody(batch, placed.matrix, enemy, tint);
}

const nearestFirst: Enemy[] = [];

/** Whoever stands nearer to the camera is drawn first, so that a card needn't paint what he hides. */
function sortByNearness(enemies: readonly Enemy[], { matrixWorld }: Camera): readonly Enemy[] {
  const [x, z] = [matrixWorld.elements[8], matrixWorld.elements[10]]; // the way back to the camera
  nearestFirst.length = enemies.length;
  for (let place = 0; place < enemies.length; place++) nearestFirst[place] = enemies[place];
  return nearestFirst.sort((one, other) => Math.sign((other.x - one.x) * x + (other.z - one.z) * z)); // fractions would be garbage
}

/** Draws the whole horde and its dead as the camera sees them. */
export function render(
  this: FieldCharacters,
  enemies: readonly Enemy[],
  camera: Camera,
  heldWarden: number | undefined,
  hero: Point,
  recognition?: Recognition,
): void {
  if (!this.ready) return;
  camera.updateMatrixWorld();
  this.frustum.setFromProjectionMatrix(
    this.projection.multiplyMatrices(camera.projectionMatrix, camera.matrixWorldInverse),
    camera.coordinateSystem,
  );
  this.elapsed = this.clock - this.previousRender;
  this.previousRender = this.clock;
  this.visibleCount = 0;
  this.frame++;
  if (this.warden) this.warden.root.visible = false;
  for (const batch of this.crowds.values()) batch.count = 0;
  for (const enemy of sortByNearness(enemies, camera)) {
    const heading = enemy.angle || bearingTo(enemy, hero); // who has just come has yet to turn to him
    const gait = gaitOf(this.gait, enemy, this.frame, heading);
    advanceGait(this, gait, enemy, heading);
    if (!isInView(this, enemy)) continue;
    if (enemy.kind === "founder") {
      const known = recognition?.id === enemy.id ? recognition : undefined;
      drawWarden(this, enemy, gait, enemy.id === heldWarden, hero, known);
    } else drawEnemy(this, enemy, gait);
  }
  if (this.gait.size > enemies.length) dropGaits(this.gait, this.frame);
  for (const body of this.remains) {
    const family = crowdFamily(body.zombie.kind);
    const batch = isCrowdFamily(family) ? this.crowds.get(family) : undefined;
    if (batch && batch.count < batch.capacity) drawRemains(batch, body, this.reducedMotion);
  }
  eye.setFromMatrixPosition(camera.matrixWorld);
  const distance = Math.hypot(eye.x - hero.x, eye.y, eye.z - hero.z);
  const height = (this.pictureHeight * camera.projectionMatrix.elements[5]) / distance; // of a man of 2 m beside the hero
  for (const { mesh, equipment, count, variants } of this.crowds.values()) {
    showTriangles(mesh.geometry, height);
    showInstances(mesh, equipment, count);
    uploadInstanceRange(variants, count);
  }
}
