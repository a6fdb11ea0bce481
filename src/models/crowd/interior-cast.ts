import { Color, Group, type Object3D, Quaternion } from "three";
import { finisherCutTime } from "../../combat/hero/finishers";
import { clampNumber } from "../../core/geometry";
import { crossesBox } from "../../core/street/access-grid";
import { enemyKindTable, type WeaponKind } from "../../core/tables";
import { uploadInstanceRange } from "../../drawing/shapes/meshes";
import { isOnStairs, isUpstairs, stairHeight, storey, streetCargo, wallsAndFurniture } from "../../interior/plan";
import type { InteriorEnemy } from "../../interior/record";
import { smoothHeading, smoothStride } from "../motion/easing";
import { type BatchMesh, bodyPool, type CrowdBatch, gearPool, showInstances, writeInstance } from "./batch";
import type { FieldCharacters } from "./characters";
import { type CrowdFamily, crowdFamily } from "./families";
import { showTriangles } from "./far-triangles";
import { type CrowdGait, dropGaits, gaitOf, gaitPhaseStep, wayWalked } from "./gait";
import { axes, placed, turnOwn } from "./placing";
import { crowdPose, strikeMorphWeights, strikePitch } from "./pose";

const interiorFamilies = ["zombie", "bulwark", "charger", "howler", "oskid"] as const satisfies readonly CrowdFamily[];

const castConfig = {
  capacity: 32,
  bodyLasts: 2,
  bodyGoes: 0.5,
  heavySize: 1.2,
  longestWay: 1,
  leastWay: 0.0001,
} as const; // s, m
const fallConfig = { rate: 3, roll: 0.25, rollRate: 0.4 } as const; // rad/s, rad, 1/s
/** Bodies lie on their backs' depth, and on stairs on the edges of the treads. */
const lying = { length: 1.8, back: 0.12, treads: 0.18 } as const; // m, for an enemy of size 1
const recoilTime = 0.22; // s
/** A building doesn't hold still for a finisher: for saw and saber too, the dead part as fast as by the sword. */
const cutAt = finisherCutTime("sword");
const tints = { usual: new Color(0xffffff), hit: new Color(0xffb3a4) } as const;

/** One family in the building: the street's geometry, material and pose, in a small pool. */
interface CastMember {
  mesh: BatchMesh;
  equipment: BatchMesh | undefined;
  batch: CrowdBatch;
  count: number;
}

/** The enemies of a building. The street isn't drawn meanwhile, so both share what is written for each instance. */
export interface InteriorCast {
  readonly root: Group;
  update(enemies: readonly InteriorEnemy[], dt: number): void;
  dispose(): void;
}

function castMember(batch: CrowdBatch): CastMember {
  const { capacity } = castConfig;
  const mesh = bodyPool(batch.mesh, capacity);
  const equipment = batch.equipment && gearPool(batch.equipment, mesh);
  return { mesh, equipment, batch, count: 0 };
}

function advanceGait(gait: CrowdGait, enemy: InteriorEnemy, dt: number, reduced: boolean): void {
  const { size } = enemyKindTable[enemy.kind];
  const way = Math.min(castConfig.longestWay, wayWalked(gait, enemy));
  if (dt > 0) {
    const moving = enemy.hp > 0 && way > castConfig.leastWay;
    gait.phase += gaitPhaseStep(way, size, true);
    gait.stride = smoothStride(gait.stride, moving, way / Math.max(0.001, dt), dt);
    const snap = reduced || (enemy.strike ?? 0) > 0;
    gait.heading = smoothHeading(gait.heading, enemy.angle, dt, size > castConfig.heavySize, snap);
  }
  gait.x = enemy.x;
  gait.z = enemy.z;
}

/** The height of what the dead lie on, on the floor of somebody at such a height. */
function bedHeight(x: number, z: number, height: number): number {
  const bed = stairHeight(x, z, height) + (isOnStairs({ x, z }) ? lying.treads : 0);
  return Math.abs(bed - height) < storey / 2 ? bed : height; // a wall hides the stairs' other end from a landing
}

/** All fall northwards, as the stairs rise, but not into a wall or a cabinet. */
function fallsNorth(enemy: InteriorEnemy, length: number, district: number): boolean {
  const walls = enemy.sector ? streetCargo : wallsAndFurniture(isUpstairs(enemy.height) ? 1 : 0, district);
  const feet = { x: enemy.x, z: enemy.z }; // of one shape with the end (ARCHITECTURE.md)
  const isFree = (way: number) => {
    const end = { x: feet.x, z: feet.z + way };
    return !walls.some((wall) => crossesBox(wall, feet, end, 0));
  };
  return isFree(-length) || !isFree(length);
}

/** How much is left of somebody: as in the street, the dead dwindle. */
export function bodyLeft({ fall }: InteriorEnemy): number {
  return clampNumber((castConfig.bodyLasts - fall) / castConfig.bodyGoes, 0, 1);
}

/** How far to the south of its feet a dead body on a floor reaches by now, in metres. */
export function bodyReach(enemy: InteriorEnemy, district: number): number {
  const length = lying.length * enemyKindTable[enemy.kind].size;
  const tipped = Math.min(Math.PI / 2, enemy.fall * fallConfig.rate);
  return (fallsNorth(enemy, length, district) ? -1 : 1) * length * Math.sin(tipped) * bodyLeft(enemy);
}

const turned = new Quaternion();

/** Turns a body about its feet until it lies on the floor or the stairs. */
function placeDead(enemy: InteriorEnemy, heading: number, district: number): void {
  const { x, z, kind, height, fall, seed } = enemy;
  const { size } = enemyKindTable[kind];
  const length = lying.length * size;
  const side = fallsNorth(enemy, length, district) ? -1 : 1;
  const feet = bedHeight(x, z, height);
  const rest = Math.PI / 2 - Math.atan2(bedHeight(x, z + side * length, height) - feet, length);
  const share = Math.min(1, (fall * fallConfig.rate) / rest);
  placed.position.set(x, height + (feet + lying.back * size - height) * share, z);
  turned.setFromAxisAngle(axes.x, side * rest * share);
  turnOwn(turned, axes.z, Math.sin(seed * 6) * Math.min(fallConfig.roll, fall * fallConfig.rollRate));
  placed.quaternion.copy(turnOwn(turned, axes.y, heading));
}

function placeEnemy(enemy: InteriorEnemy, heading: number, district: number, reduced: boolean): void {
  const { x, z, height, kind, hp, strike = 0, attack } = enemy;
  if (hp <= 0) placeDead(enemy, heading, district);
  else {
    placed.position.set(x, height, z);
    turned.setFromAxisAngle(axes.x, strikePitch(strike, attack, reduced));
    placed.quaternion.copy(turnOwn(turned, axes.y, heading));
  }
  placed.scale.setScalar(enemyKindTable[kind].size * bodyLeft(enemy));
  placed.updateMatrix();
}

function poseEnemy(
  { pose, strikeFrame, recoilFrame }: CrowdBatch,
  enemy: InteriorEnemy,
  gait: CrowdGait,
  reduced: boolean,
): void {
  const alive = enemy.hp > 0;
  const recoil = enemy.hit / recoilTime;
  crowdPose(pose, enemy, gait.phase, alive ? gait.stride : 0, strikeFrame, recoilFrame, recoil, reduced);
  if (alive && enemy.hit <= 0) strikeMorphWeights(pose, enemy.strike ?? 0, enemy.attack, strikeFrame);
}

/** The bodies with which the street's crowd plays in a building. */
export function createInteriorCast(this: FieldCharacters, district: number): InteriorCast {
  const cast = new Map<CrowdFamily | "founder", CastMember>();
  const gaits = new Map<number, CrowdGait>();
  const root = new Group();
  let frame = 0;
  for (const family of interiorFamilies) {
    const batch = this.crowds.get(family);
    if (!batch) continue;
    const member = castMember(batch);
    cast.set(family, member);
    root.add(member.mesh, ...(member.equipment ? [member.equipment] : []));
  }

  const draw = (enemy: InteriorEnemy, dt: number): void => {
    const member = cast.get(crowdFamily(enemy.kind));
    if (!member || member.count >= castConfig.capacity) return;
    if (enemy.hp <= 0 && enemy.fall >= castConfig.bodyLasts) return;
    const { mesh, batch } = member;
    const gait = gaitOf(gaits, enemy, frame, enemy.angle);
    advanceGait(gait, enemy, dt, this.reducedMotion);
    placeEnemy(enemy, gait.heading, district, this.reducedMotion);
    poseEnemy(batch, enemy, gait, this.reducedMotion);
    const tint = enemy.hit > 0 ? tints.hit : tints.usual;
    writeInstance(batch, mesh, member.count++, placed.matrix, enemy, tint);
  };

  return {
    root,
    update: (enemies, dt) => {
      frame++;
      for (const member of cast.values()) member.count = 0;
      for (const enemy of enemies) draw(enemy, dt);
      dropGaits(gaits, frame);
      for (const { mesh, equipment, batch, count } of cast.values()) {
        showTriangles(mesh.geometry, Infinity);
        showInstances(mesh, equipment, count);
        uploadInstanceRange(batch.variants, count);
      }
    },
    dispose: () => {
      for (const { mesh, equipment } of cast.values()) {
        equipment?.dispose();
        mesh.dispose();
      }
      root.clear();
    },
  };
}

/** The street's finisher, lent to a building. */
export interface BorrowedFinisher {
  readonly root: Object3D;
  begin(enemy: InteriorEnemy, weapon: WeaponKind): boolean;
  update(dt: number, reducedMotion: boolean): void;
  clear(): void;
  release(): void;
}

/** Adding its root to another scene takes it out of the street; `release` brings it back. */
export function borrowInteriorFinisher(this: FieldCharacters): BorrowedFinisher {
  const { finishers, root: street } = this;
  const { root } = finishers;
  finishers.clear();
  return {
    root,
    begin: (enemy, weapon) => {
      if (!finishers.begin(crowdFamily(enemy.kind), enemy, weapon, enemy.angle, cutAt)) return false;
      const { height } = enemy; // only now: an earlier victim may still lie on another floor
      root.position.y = height;
      finishers.groundAt = (x, z) => bedHeight(x, z, height) - height;
      return true;
    },
    update: (dt, reducedMotion) => finishers.update(dt, reducedMotion),
    clear: () => finishers.clear(),
    release: () => {
      finishers.clear();
      root.position.y = 0;
      finishers.groundAt = () => 0;
      street.add(root);
    },
  };
}
