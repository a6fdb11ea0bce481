import { Color, Group, type Object3D, Quaternion } from "three";
import { finisherCutTime } from "../../combat/hero/finishers";
import { enemyKindTable, type WeaponKind } from "../../core/tables";
import { uploadInstanceRange } from "../../drawing/shapes/meshes";
import type { InteriorEnemy } from "../../interior/record";
import { smoothHeading, smoothStride } from "../motion/easing";
import { type BatchMesh, type CrowdBatch, gearPool, posedPool, showInstances, writeInstance } from "./batch";
import type { FieldCharacters } from "./characters";
import { type CrowdFamily, crowdFamily } from "./families";
import { showTriangles } from "./far-triangles";
import { type CrowdGait, dropGaits, gaitOf, gaitPhaseStep, wayWalked } from "./gait";
import { axes, placed, turnOwn } from "./placing";
import { crowdPose, strikeMorphWeights, strikePitch } from "./pose";

const interiorFamilies = ["zombie", "bulwark", "charger", "howler", "oskid"] as const satisfies readonly CrowdFamily[];

const castConfig = { capacity: 32, bodyLasts: 2, heavySize: 1.2, longestWay: 1, leastWay: 0.0001 } as const; // s, m
const fallConfig = { rate: 3, roll: 0.25, rollRate: 0.4 } as const; // rad/s, rad, 1/s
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
  const mesh = posedPool(batch.mesh, capacity, batch.pose, true);
  const equipment = batch.equipment && gearPool(batch.equipment, mesh, capacity, batch.pose);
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

const turned = new Quaternion();

function placeEnemy(enemy: InteriorEnemy, heading: number, reduced: boolean): void {
  const { x, z, height, kind, hp, fall, strike = 0, attack, seed } = enemy;
  const dead = hp <= 0;
  const pitch = dead ? -Math.min(Math.PI / 2, fall * fallConfig.rate) : strikePitch(strike, attack, reduced);
  const roll = dead ? Math.sin(seed * 6) * Math.min(fallConfig.roll, fall * fallConfig.rollRate) : 0;
  placed.position.set(x, height, z);
  turned.setFromAxisAngle(axes.x, pitch);
  placed.quaternion.copy(turnOwn(turnOwn(turned, axes.y, heading), axes.z, roll));
  placed.scale.setScalar(enemyKindTable[kind].size);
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
export function createInteriorCast(this: FieldCharacters): InteriorCast {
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
    if (enemy.hp <= 0 && enemy.fall > castConfig.bodyLasts) return;
    const { mesh, equipment, batch } = member;
    const gait = gaitOf(gaits, enemy, frame, enemy.angle);
    advanceGait(gait, enemy, dt, this.reducedMotion);
    placeEnemy(enemy, gait.heading, this.reducedMotion);
    poseEnemy(batch, enemy, gait, this.reducedMotion);
    const tint = enemy.hit > 0 ? tints.hit : tints.usual;
    writeInstance(batch, mesh, equipment, member.count++, placed.matrix, enemy, tint);
  };

  return {
    root,
    update: (enemies, dt) => {
      frame++;
      for (const member of cast.values()) member.count = 0;
      for (const enemy of enemies) draw(enemy, dt);
      dropGaits(gaits, frame);
      for (const { mesh, equipment, batch, count } of cast.values()) {
        showTriangles(mesh.geometry, "own");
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
      const began = finishers.begin(crowdFamily(enemy.kind), enemy, weapon, enemy.angle, cutAt);
      if (began) root.position.y = enemy.height; // else an earlier victim may still lie on another floor
      return began;
    },
    update: (dt, reducedMotion) => finishers.update(dt, reducedMotion),
    clear: () => finishers.clear(),
    release: () => {
      finishers.clear();
      root.position.y = 0;
      street.add(root);
    },
  };
}
