import type { Enemy } from "../../combat/enemies/enemy";
import { type Point, planarDistance } from "../geometry";
import type { PlayerState, RunState } from "../run-state";
import { type LessonId, lessonsOf, type PracticeLesson } from "./practice-lessons";

export const practiceStock = 10; // of each support weapon, at the start of a lesson

interface Attempt {
  hero: PlayerState;
  moved: number; // m from where the lesson began
  firing: number; // seconds
  returnedFire: boolean;
  heliTime: number;
  planeTime: number;
}

const lessonGoals: Record<LessonId, (attempt: Attempt) => boolean> = {
  move: ({ moved }) => moved > 2.5,
  fire: ({ firing }) => firing > 0.7,
  dodge: ({ hero }) => hero.dodge > 0,
  enter: ({ hero }) => hero.vehicle !== null,
  drive: ({ hero, moved }) => hero.vehicle !== null && moved > 4,
  boost: ({ hero }) => hero.dodge > 0,
  exit: ({ hero }) => hero.vehicle === null,
  grenade: ({ hero }) => hero.grenade < practiceStock,
  bomb: ({ hero }) => hero.bombs < practiceStock,
  helicopter: ({ heliTime }) => heliTime > 0,
  plane: ({ planeTime }) => planeTime > 0,
  transitioner: ({ hero }) => hero.transitionCooldown > 0,
  cycler: ({ returnedFire }) => returnedFire,
  oskid: ({ returnedFire }) => returnedFire,
  charger: ({ returnedFire }) => returnedFire,
  complete: () => false,
};

/** Follows the player through a course and keeps the run that he left for it. */
export class PracticeSession {
  index = 0;
  readonly lessons: readonly PracticeLesson[];
  private origin: Point = { x: 0, z: 0 };
  private firing = 0;
  private returnedFire = false;

  constructor(
    readonly returnRun: RunState,
    run: RunState,
    readonly simple = false,
    readonly counterplay = false,
  ) {
    this.lessons = lessonsOf(simple, counterplay);
    this.begin(run);
  }

  get lesson(): PracticeLesson {
    return this.lessons[this.index];
  }

  begin({ player }: RunState): void {
    this.origin = { x: player.x, z: player.z };
    this.firing = 0;
    this.returnedFire = false;
  }

  /** The last lesson is never left. */
  advance(run: RunState): void {
    this.index = Math.min(this.index + 1, this.lessons.length - 1);
    this.begin(run);
  }

  /** True for a hit on the lesson's enemy while it recovers from an attack that missed. */
  counterattack({ kind, intent }: Enemy, exposed: boolean): boolean {
    if (kind !== this.lesson.id || !exposed || intent?.phase !== "recover" || !intent.missed || intent.hit)
      return false;
    this.returnedFire = true;
    return true;
  }

  /** True while the lesson's task is done. */
  update({ player: hero }: RunState, dt: number, firing: boolean, heliTime: number, planeTime: number): boolean {
    if (firing) this.firing += dt;
    const moved = planarDistance(hero, this.origin);
    return lessonGoals[this.lesson.id]({
      hero,
      moved,
      firing: this.firing,
      returnedFire: this.returnedFire,
      heliTime,
      planeTime,
    });
  }
}
