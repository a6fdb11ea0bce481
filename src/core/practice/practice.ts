import { createVehicle } from "../../combat/vehicles/vehicles";
import { nearbyVehicleLabel } from "../commands/context-action";
import type { WrackfenGame } from "../game";
import { type Point, planarDistance } from "../geometry";
import { pauseFirst, showPhaseScreen } from "../lifecycle";
import { equipWeapon, type PlayerState } from "../run-state";
import { runtimeOf } from "../saves/checkpoints";
import type { EnemyKind } from "../tables";
import type { LessonId } from "./practice-lessons";
import { PracticeSession, practiceStock } from "./practice-session";

const practiceGround = { hero: { x: 0, z: 5 }, bike: { x: 1.5, z: 5 }, dummies: { x: 0, z: -6 } } as const;
const dummyPlaces: readonly Point[] = [-4, -6].flatMap((z) => [-1.8, 0, 1.8].map((x) => ({ x, z })));
const longestGlide = 3; // m that the camera follows to the start
const neverStrikes = 999; // s on the attack timer
const sparring = { health: 10000, firstAttack: 0.8, z: { cycler: 1, oskid: 2.2, charger: -2 } } as const;

/** Sets the run aside and opens a bare first district for the lessons. */
export function startPractice(this: WrackfenGame, counterplay = false): void {
  pauseFirst(this);
  const kept = structuredClone({ ...this.state, runtime: runtimeOf(this) });
  this.reset(0, false);
  if (kept.phase === "paused" && !this.saves.runStored) this.ui.saveStatus(true); // the reset took it back
  const run = this.state;
  this.practice = new PracticeSession(kept, run, this.simple, counterplay);
  run.zombies = [];
  run.pickups = [];
  this.buildPhysics();
  run.phase = "playing";
  this.prepareLesson(); // first, so that the screen is known for practice
  showPhaseScreen(this, false);
}

export function prepareLesson(this: WrackfenGame): void {
  const { practice, state: run } = this;
  if (!practice) return;
  clearGround(this);
  if (practice.counterplay) stageSparring(this, practice.lesson.id);
  else stageLesson(this, practice.lesson.id, practice.simple);
  practice.begin(run);
  this.ui.update(run, nearbyVehicleLabel(this), 0);
  this.ui.showLesson(practice.index, practice.counterplay);
}

export function nextLesson(this: WrackfenGame): void {
  this.practice?.advance(this.state);
  this.prepareLesson();
}

/** Gives the kept run back, paused if it was being played. */
export function exitPractice(this: WrackfenGame): void {
  if (!this.practice) return;
  const run = this.practice.returnRun;
  const { phase } = run;
  this.practice = null;
  this.ui.showLesson(null);
  this.restoreRun(run, false);
  run.phase = phase === "playing" ? "paused" : phase;
  showPhaseScreen(this);
  this.ui.clearTransient();
}

function setStock(hero: PlayerState, count: number): void {
  hero.grenade = hero.bombs = hero.helicopters = hero.planes = hero.cells = count;
}

function clearGround(game: WrackfenGame): void {
  game.lessonSuccess = 0;
  game.input.reset();
  game.ui.clearTransient();
  game.state.player.dodge = 0;
  setStock(game.state.player, practiceStock);
  game.heliTime = 0;
  game.planeTime = 0;
  game.blasts = [];
  game.graphics.clearEffects();
  for (const body of game.enemyBodies.values()) game.physics.destroyBody(body);
  game.enemyBodies.clear();
  game.state.zombies = [];
}

function stageLesson(game: WrackfenGame, lesson: LessonId, simple: boolean): void {
  switch (lesson) {
    case "enter":
      standAtStart(game);
      if (simple) {
        holdRifle(game.state.player);
        game.state.player.cells = 0; // a charging 5-speed would lock the one button, which mounts
      }
      game.addPickup("motorcycle", practiceGround.bike.x, practiceGround.bike.z);
      game.nearbyVehicle = game.state.pickups[0];
      break;
    case "drive":
    case "boost":
    case "exit":
      mountBike(game);
      break;
    case "grenade":
    case "bomb":
    case "helicopter":
    case "plane":
    case "transitioner":
      standAtStart(game);
      faceNorth(game, practiceGround.dummies);
      if (lesson === "transitioner") holdRifle(game.state.player);
      raiseDummies(game);
      break;
    default:
      if (lesson === "fire" || (lesson === "move" && simple)) raiseDummies(game);
  }
}

function stageSparring(game: WrackfenGame, lesson: LessonId): void {
  standAtStart(game);
  faceNorth(game, { x: 0, z: 0 });
  holdRifle(game.state.player);
  setStock(game.state.player, 0);
  if (lesson !== "cycler" && lesson !== "oskid" && lesson !== "charger") return;
  placeEnemy(game, lesson, { x: 0, z: sparring.z[lesson] }, sparring.firstAttack, sparring.health);
}

function standAtStart(game: WrackfenGame): void {
  const { player } = game.state;
  if (player.vehicle) game.exitVehicle();
  // From farther off it cuts, or he would be out of an upright phone's picture until it has come.
  if (planarDistance(player, practiceGround.hero) > longestGlide) game.graphics.resetCamera();
  Object.assign(player, practiceGround.hero);
  game.playerBody.setPosition({ x: player.x, y: player.z });
  game.state.pickups = [];
  game.nearbyVehicle = null;
}

function faceNorth(game: WrackfenGame, aim: Point): void {
  game.state.player.angle = Math.PI;
  game.aimPoint = { ...aim };
}

function holdRifle(hero: PlayerState): void {
  equipWeapon(hero, "rifle");
  hero.transitionCooldown = 0;
}

function mountBike(game: WrackfenGame): void {
  const run = game.state;
  run.player.vehicle ??= createVehicle("motorcycle", run.district);
  run.pickups = [];
  game.updatePlayerFixture();
}

function raiseDummies(game: WrackfenGame): void {
  for (const place of dummyPlaces) placeEnemy(game, "walker", place, neverStrikes);
}

function placeEnemy(game: WrackfenGame, kind: EnemyKind, place: Point, attackIn: number, health?: number): void {
  const enemy = game.spawnEnemy(kind);
  if (!enemy) return;
  Object.assign(enemy, place);
  enemy.attack = attackIn;
  if (health) enemy.hp = enemy.maxHp = health;
  game.enemyBodies.get(enemy.id)?.setPosition({ x: place.x, y: place.z });
}
