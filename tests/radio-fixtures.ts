import type { Enemy } from "../src/combat/enemies/enemy";
import { createRun, type RunState } from "../src/core/run-state";
import type { EnemyKind, VehicleKind } from "../src/core/tables";
import { type RelayMission, relayConfig } from "../src/missions/field/relay";
import type { EscortPhase, EscortRecord } from "../src/missions/kit/escort";

/** A run in play, past its opening words, with the hero alone at the origin. */
export function quietRun(): RunState {
  const run = createRun();
  run.phase = "playing";
  run.time = 100;
  run.player.z = 0;
  return run;
}

/** Adds an enemy so many metres east of the origin. */
export function addEnemy(run: RunState, kind: EnemyKind, x: number): Enemy {
  const enemy = { id: run.zombies.length + 1, kind, x, z: 0, angle: 0, hp: 50, maxHp: 50, hit: 0, attack: 0, seed: 0 };
  run.zombies.push(enemy);
  return enemy;
}

export function seatIn(run: RunState, kind: VehicleKind, armor = 1e4): void {
  run.player.vehicle = { kind, armor, time: 30 };
}

export function person(phase: EscortPhase, x = 1): EscortRecord {
  return { x, z: 0, angle: 0, exit: { x: 30, z: 0 }, phase, path: [], progress: 0, blocked: "" };
}

export function relayIn(phase: RelayMission["phase"]): RelayMission {
  return { x: 0, z: 0, phase, progress: 0, remaining: relayConfig.deadline, jammed: false };
}
