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

/** They can't be learnt on foot once the ride is gone. */
const rideLessons: readonly LessonId[] = ["enter", "drive"];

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
  if (game.lessonSuccess > (lessonHolds[practice.lesson.id] ?? usualHold)) game.nextLesson();
}
