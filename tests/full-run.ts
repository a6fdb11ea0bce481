import { createRun, type RunState } from "../src/core/run-state";
import { relayConfig } from "../src/missions/field/relay";
import { rescueConfig } from "../src/missions/kit/escort";
import { enemyAt } from "./empty-street";

/** A sound run in the last wave, with a special of each sort among that many enemies and much else going on. */
export function fullRun(enemies = 8): RunState {
  const windup = { phase: "windup", time: 1, heading: 0, x: 0, z: 5, hit: false } as const;
  const specials = [
    enemyAt("founder", 3, -9),
    enemyAt("runner", 2, -9, {
      order: { commander: 1, x: 4, z: 4, time: 5.9 },
      suppression: { time: 0.5, cooldown: 1 },
    }),
    enemyAt("oskid", -3, -9, { intent: { ...windup, kind: "kick", time: 2.3 } }),
    enemyAt("charger", 0, -9, {
      intent: { ...windup, kind: "charge", phase: "recover", missed: true, wallStun: true },
    }),
    enemyAt("howler", 0, 12, {
      intent: { ...windup, kind: "summon", phase: "recover", disruption: 90, interrupted: true },
    }),
    enemyAt("boss", 0, -14, { aftershock: { x: 0, z: 0, time: 1.4 } }),
  ];
  const walkers = Array.from({ length: enemies - specials.length }, (_, index) =>
    enemyAt("walker", 5 * Math.sin(index), 40 * Math.cos(index * 0.7), { angle: Math.sin(index), seed: index / 7 }),
  );
  return {
    ...createRun(),
    phase: "playing",
    wave: 4,
    time: 100.9,
    kills: 500,
    waveKills: 420,
    score: 1234.5,
    zombies: [...specials, ...walkers].map((enemy, index) => ({ ...enemy, id: index + 1 })),
    pickups: [
      { id: enemies + 1, kind: "machinegun", x: 1, z: 8, age: 3, ammoSupply: true },
      { id: enemies + 2, kind: "rocket", x: -1, z: 8, age: 3, supplyAmmo: 24 },
    ],
    weaponRack: { rifle: -1, plasma: 240 },
    memories: ["quarro-receipt"],
    missionMemories: ["quarro-receipt"],
    fieldSupplies: { weaponAt: 90, medicalAt: 0, cellAt: 0, rotation: 2 },
    plasmaCombo: { target: 6, until: 104, readyAt: 112 },
    alleyEncounters: { count: 2, nextAt: 130 },
    bossArrival: { x: 0, z: 20, time: 3 },
    fuelDrums: [
      { id: 0, x: 9, z: 9, hp: 55, phase: "sealed", fuse: 0 },
      { id: 1, x: -9, z: 9, hp: 0, phase: "burning", fuse: 1.2 },
    ],
    divinePending: { x: 0, z: 5, radius: 24, targetIds: [7], angelIds: [[8], []], stage: 1, elapsed: 1 },
    relay: { x: 9, z: 0, phase: "available", progress: 3, remaining: relayConfig.deadline, jammed: false },
    rescue: {
      x: 4,
      z: 0,
      angle: 0,
      exit: { x: 4, z: 1 },
      phase: "escort",
      path: [{ x: 4, z: 0.5 }],
      progress: rescueConfig.seconds / 2,
      blocked: "",
      task: { kind: "power" },
      wobbinWork: 2,
    },
    runtime: {
      secondaryWeapon: "shotgun",
      secondaryAmmo: 12,
      heliTime: 5,
      planeTime: 1,
      airTarget: { x: 3, z: 4, angle: 1 },
      blasts: [
        { x: 1, z: 1, time: 0.2, radius: 5, damage: 840, kind: "rocket", fromX: 0, fromZ: 5, duration: 0.4 },
        { x: 2, z: 2, time: 0, radius: 2.5, damage: 24, kind: "acid" },
      ],
    },
  };
}
