// npm run bench: what a step and a whole frame cost with a full horde round the hero, against a step of the untouched
// physics engine with the same horde.
import { getHeapStatistics } from "node:v8";
import { MeshStandardMaterial, PerspectiveCamera } from "three";
import { createHeadlessGame } from "../src/app/quiet/headless";
import type { Enemy } from "../src/combat/enemies/enemy";
import type { WrackfenGame } from "../src/core/game";
import type { RunState } from "../src/core/run-state";
import { enemyKindTable } from "../src/core/tables";
import { createInteriorEnemy } from "../src/interior/record";
import { relayConfig } from "../src/missions/field/relay";
import { createShopRescue, shopRescueConfig } from "../src/missions/rescues/shop-rescue";
import { FieldCharacters } from "../src/models/crowd/characters";
import { absoluteMorphs, addRecoilFrame, addStrikeFrame } from "../src/models/crowd/frames";
import { openBuilding } from "../tests/building";
import { enterWave } from "../tests/empty-street";
import { completeMissions } from "../tests/finished-missions";
import { framedBox } from "../tests/framed-box";
import { scenes } from "../tests/scenes";
import { withholdDraws } from "./browser/tab";
import { measureFrames } from "./frame-cost";
import { fightFully } from "./full-fight";
import { desktop } from "./shot-table";
import { timeEngine, untouchedEngine } from "./untouched-engine";

const benchConfig = {
  walkers: 299,
  spacing: 0.45, // m
  dt: 1 / 60,
  warmUpSteps: 300,
  steps: 900,
  rounds: 5,
  health: 1e9,
} as const;
/** For a whole frame: its share of the yardstick, and the kB that it allocates. */
const frameGoals = { low: { share: 2.2, allocated: 250 }, high: { share: 3.2, allocated: 270 } } as const;
const goldenAngle = Math.PI * (3 - Math.sqrt(5));

/** Packs walkers that outlive the run round the hero, like the seeds of a sunflower. */
function gatherCrowd(game: WrackfenGame): void {
  const { player, zombies } = game.state;
  for (let place = 6; zombies.length < benchConfig.walkers; place++) {
    const radius = benchConfig.spacing * Math.sqrt(place);
    const x = player.x + radius * Math.cos(place * goldenAngle);
    const z = player.z + radius * Math.sin(place * goldenAngle);
    if (!game.isFree(x, z)) continue;
    const hp = benchConfig.health;
    const walker: Enemy = {
      id: game.nextId++,
      kind: "walker",
      x,
      z,
      angle: 0,
      hp,
      maxHp: hp,
      hit: 0,
      attack: 0,
      seed: 0,
    };
    zombies.push(walker);
    game.createEnemyBody(walker);
  }
}

/** Keeps the hero alive and in his place, and the crowd pressing in, so that no body falls asleep. */
function holdSiege(game: WrackfenGame): void {
  const { player, upgrades, zombies } = game.state;
  player.hp = upgrades.maxHp;
  game.playerBody.setPosition(post);
  for (const { id, x, z } of zombies) {
    const pace = enemyKindTable.walker.speed / Math.max(1, Math.hypot(post.x - x, post.y - z));
    game.enemyBodies.get(id)?.setLinearVelocity({ x: (post.x - x) * pace, y: (post.y - z) * pace });
  }
}

/** How far a meter moves over each whole step, and over the physics inside it. */
function measure(game: WrackfenGame, steps: number, meter: () => number): { whole: number[]; physics: number[] } {
  const whole: number[] = [];
  const physics: number[] = [];
  const engineStep = game.physics.step;
  game.physics.step = (...timing) => {
    const before = meter();
    engineStep.apply(game.physics, timing);
    physics.push(meter() - before);
  };
  for (let step = 0; step < steps; step++) {
    holdSiege(game);
    const before = meter();
    game.step(benchConfig.dt);
    whole.push(meter() - before);
  }
  game.physics.step = engineStep;
  if (physics.length !== steps || game.state.phase !== "playing") throw new Error("The fight stopped while measured.");
  return { whole, physics };
}

/** The least of several rounds, in ms: other work on the machine only adds to them. */
function quietest(round: (steps: number) => number): number {
  const { rounds, steps } = benchConfig;
  return Math.min(...Array.from({ length: rounds }, () => round(steps / rounds)));
}

function measureStep(game: WrackfenGame): number {
  return quietest((steps) => percentile(measure(game, steps, () => performance.now()).whole, 0.5));
}

/** The yardstick: what the untouched engine takes for a step of the same siege. */
function measureEngine(game: WrackfenGame): number {
  return quietest((steps) =>
    percentile(
      timeEngine(untouchedEngine, game.physics, () => measure(game, steps, () => 0)),
      0.5,
    ),
  );
}

/** What it costs to pose the crowd for each picture, without drawing it. */
function measureCrowdPoses(game: WrackfenGame, steps: number): number[] {
  const characters = new FieldCharacters();
  const geometry = addRecoilFrame(addStrikeFrame(absoluteMorphs(framedBox(10))));
  characters.addCrowd("zombie", { geometry, material: new MeshStandardMaterial() }, undefined, 2 * benchConfig.walkers);
  characters.ready = true;
  const camera = new PerspectiveCamera(60, 1, 0.1, 300);
  camera.position.set(post.x, 100, post.y);
  camera.lookAt(post.x, 0, post.y);
  const samples = Array.from({ length: steps }, () => {
    holdSiege(game);
    game.step(benchConfig.dt);
    const before = performance.now();
    characters.animate(benchConfig.dt, false, false, undefined);
    characters.render(game.state.zombies, camera, undefined, game.state.player);
    return performance.now() - before;
  });
  if (characters.visibleCount < 0.9 * benchConfig.walkers) throw new Error("The crowd was out of view.");
  return samples;
}

function percentile(samples: number[], share: number): number {
  return samples.toSorted((a, b) => a - b)[Math.floor(share * (samples.length - 1))];
}

const game = createHeadlessGame({ district: 0, seed: 1, settings: { controlMode: "advanced", autoFire: false } });
const post = game.playerBody.getPosition().clone();
gatherCrowd(game);
measure(game, benchConfig.warmUpSteps, () => 0);
const time = measure(game, benchConfig.steps, () => performance.now());
const step = measureStep(game);
const engine = measureEngine(game);
const heap = measure(game, benchConfig.warmUpSteps, () => getHeapStatistics().used_heap_size / 1024);

measureCrowdPoses(game, benchConfig.warmUpSteps);
const poses = measureCrowdPoses(game, benchConfig.steps);

const summary = (part: "whole" | "physics") => ({
  "median ms": Number(percentile(time[part], 0.5).toFixed(2)),
  "99th percentile ms": Number(percentile(time[part], 0.99).toFixed(2)),
  "allocated kB": Math.round(percentile(heap[part], 0.5)),
});
console.log(`${game.state.zombies.length} enemies round the hero in Riverside, ${benchConfig.steps} steps`);
console.table({ "whole step": summary("whole"), "its physics": summary("physics") });
console.log(
  `The untouched physics engine takes ${engine.toFixed(2)} ms for the same crowd: the yardstick for what follows.`,
);
const ratio = step / engine;
console.log(`A whole step takes ${ratio.toFixed(2)} of it. The goal: at most 1, and a 99th percentile under 8 ms.`);

/** Ironworks with the relay linking, a person following the hero and the transport on its way, amid the same crowd. */
function measureMissions(): number {
  const busy = createHeadlessGame({ district: 1, seed: 1, settings: { controlMode: "advanced", autoFire: false } });
  const run = completeMissions(busy.state);
  run.convoy = undefined;
  enterWave(busy, 3);
  busy.step(benchConfig.dt);
  const { relay, convoy, player } = busy.state;
  if (!relay || !convoy) throw new Error("Ironworks has no relay or no convoy.");
  Object.assign(relay, { x: player.x, z: player.z, phase: "linking", progress: 0, remaining: relayConfig.deadline });
  const shop = createShopRescue({ x: 0, z: -20 }, { x: 0, z: 20 });
  const patient = { ...shop.patient, x: player.x, z: player.z, phase: "escort" } as const;
  run.shopRescue = { ...shop, phase: "escort", choice: "quiet", progress: shopRescueConfig.quiet, patient };
  convoy.phase = "escort";
  busy.saveTimer = -Infinity; // no stored run has both of them under way
  gatherCrowd(busy);
  measure(busy, benchConfig.warmUpSteps, () => 0);
  return measureStep(busy) / engine;
}

const missions = measureMissions().toFixed(2);
console.log(`With a relay, an escort and the convoy in Ironworks it takes ${missions}. The goal: at most 1.`);

/** Blackwater's lab with all who can ever be in it, awake and on their way to the hero. */
async function measureBuilding(): Promise<number[]> {
  const { interior, view } = await openBuilding({ district: 2, inhabited: true, settings: { controlMode: "simple" } });
  const { warmUpSteps, steps, dt, health } = benchConfig;
  for (let id = 60; interior.enemies.length < 23; id++)
    interior.enemies.push(createInteriorEnemy(id, "walker", 2, 6.6, 4.2));
  for (const enemy of interior.enemies) enemy.hp = enemy.maxHp = health;
  interior.shots = 1;
  return Array.from({ length: warmUpSteps + steps }, () => {
    interior.invulnerable = 1;
    const before = performance.now();
    view.step(dt);
    return performance.now() - before;
  }).slice(warmUpSteps);
}

const inside = percentile(await measureBuilding(), 0.5);
const share = inside / engine;
console.log(`A step with 23 enemies in a building: ${inside.toFixed(3)} ms, ${share.toFixed(2)} of the yardstick.`);
console.log("The goal: at most a third.");
const poseTime = percentile(poses, 0.5);
const poseRatio = poseTime / engine;
console.log(
  `The crowd's poses take ${poseTime.toFixed(2)} ms a picture, ${poseRatio.toFixed(2)} of it. The goal: at most 0.5.`,
);

/** The transport waits at its barrier amid the same crowd. */
function besiegedConvoy(): RunState {
  const game = createHeadlessGame({ district: 1, seed: 1 });
  game.restoreRun(scenes.convoy(), false);
  gatherCrowd(game);
  return game.state;
}

const { withBrowser } = await import("./browser/kit"); // its driver slows the physics engine down once it is loaded
await withBrowser(async (browser) => {
  for (const quality of ["low", "high"] as const) {
    const tab = await browser.open({ settings: { quality } });
    const { frame, engine, allocated } = await measureFrames(tab, besiegedConvoy());
    await tab.close();
    const share = (frame / engine).toFixed(2);
    const goal = frameGoals[quality];
    console.log(
      `A whole frame in the browser on ${quality}, with nothing drawn: ${frame.toFixed(1)} ms, ${share} of the untouched engine's ${engine.toFixed(1)} there, ${allocated.toFixed(0)} kB allocated.`,
    );
    console.log(`The goal: at most ${goal.share}, and under ${goal.allocated} kB.`);
    const street = await browser.open({ scene: "companion", size: desktop, settings: { quality } });
    await street.page.evaluate(withholdDraws);
    const { triangles, enemies } = await fightFully(street);
    await street.close();
    console.log(`The full fight with ${enemies} enemies draws up to ${triangles} triangles a frame on ${quality}.`);
  }
});
