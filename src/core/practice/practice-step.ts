import { gunshipConfig } from "../../combat/support/air-support";
import { vehicleArmor } from "../../combat/vehicles/vehicles";
import type { WrackfenGame } from "../game";
import { vehicleTable } from "../tables";
import type { LessonId } from "./practice-lessons";
import type { PracticeSession } from "./practice-session";

/** Seconds for which a lesson's goal must hold: long enough to watch what was set off. */
const lessonHolds: Partial<Record<LessonId, number>> = {
  grenade: 1.2,
  bomb: 2.8,
  helicopter: 3,
  plane: 2.4,
  transitioner: 1.2,
};
const usualHold = 0.5;
const flightConfig = { slack: 0.05, strikeHaste: 1.5 } as const; // s, factor

/** On foot, once the ride is gone, they can't be learnt: there he would dodge instead of boosting. */
const rideLessons: readonly LessonId[] = ["enter", "drive", "boost"];

/** What a lesson called leaves in time, or the next one would take it out of the sky before the player's eyes. */
function sendHome(game: WrackfenGame, lesson: LessonId, left: number): void {
  const flight = left + flightConfig.slack; // the lesson wants it there to the end
  if (lesson === "plane") game.planeTime = Math.min(game.planeTime, flight * flightConfig.strikeHaste);
  if (lesson !== "helicopter") return;
  const { departure, sway } = gunshipConfig;
  const circle = (2 * Math.PI) / sway; // s, skipped whole, so that the gunship doesn't leap
  game.heliTime = flight < departure ? Math.min(game.heliTime, flight) : Math.max(game.heliTime, departure + circle);
}

/** Keeps hero and ride whole, brings back a ride that was left too soon, and moves on when the lesson is learnt. */
export function stepPractice(game: WrackfenGame, practice: PracticeSession, dt: number): void {
  const { player, upgrades } = game.state;
  player.hp = upgrades.maxHp;
  player.shield = upgrades.shieldMax;
  if (player.vehicle) {
    player.vehicle.time = vehicleTable[player.vehicle.kind].duration;
    player.vehicle.armor = vehicleArmor(player.vehicle.kind, game.state.district);
  } else if (rideLessons.includes(practice.lesson.id) && game.state.pickups.length === 0) {
    game.prepareLesson();
    return;
  }
  if (!practice.update(game.state, dt, game.input.firing, game.heliTime, game.planeTime)) return;
  game.lessonSuccess += dt;
  const { id } = practice.lesson;
  const left = (lessonHolds[id] ?? usualHold) - game.lessonSuccess;
  if (left < 0) game.nextLesson();
  else sendHome(game, id, left);
}
