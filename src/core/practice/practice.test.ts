import { expect, test } from "vitest";
import { advance, createHeadlessGame, steer } from "../../app/quiet/headless";
import { gunshipPose } from "../../combat/support/air-support";
import type { ActionName } from "../commands/actions";
import type { WrackfenGame } from "../game";
import { planarDistance } from "../geometry";
import type { LessonId } from "./practice-lessons";

const patience = 15; // s for a lesson

const presses: Partial<Record<LessonId, ActionName>> = {
  dodge: "dodge",
  enter: "vehicle",
  boost: "dodge",
  exit: "vehicle",
  grenade: "grenade",
  bomb: "bomb",
  helicopter: "helicopter",
  plane: "plane",
  transitioner: "transitioner",
};

/** Sidesteps an attack and answers while the enemy recovers; without one, walks and fires as the lesson wants. */
function takePart(game: WrackfenGame, lesson: LessonId): void {
  const [enemy] = game.state.zombies;
  const attack = game.practice?.counterplay ? enemy?.intent?.phase : undefined;
  if (attack) game.aimPoint = { x: enemy.x, z: enemy.z };
  const walks = lesson === "move" || lesson === "drive" || (attack !== undefined && attack !== "recover");
  steer(game, { x: walks ? 1 : 0, z: 0 }, lesson === "fire" || lesson === "transitioner" || attack === "recover");
  advance(game, 0.1);
}

test.each([
  ["advanced", "practice", 12],
  ["simple", "practice", 3],
  ["simple", "counterplay", 3],
] as const)("the %s %s course is learnt lesson by lesson", (controlMode, course, lessons) => {
  const game = createHeadlessGame({ settings: { controlMode } });
  game.action(course);
  for (let index = 0; index < lessons; index++) {
    const lesson = game.practice?.lesson.id ?? "complete";
    const press = presses[lesson];
    if (press) game.action(game.simple ? "context" : press);
    const end = game.state.time + patience;
    while (game.practice?.index === index && game.state.time < end) takePart(game, lesson);
    expect(game.practice?.index, lesson).toBe(index + 1);
  }
  expect(game.practice?.lesson.id).toBe("complete");
});

test("whoever leaves the ride at once gets it back, and learns to take, drive and boost it", () => {
  const game = createHeadlessGame({ settings: { controlMode: "advanced" } });
  game.action("practice");
  while (game.practice?.lesson.id !== "enter") game.nextLesson();
  for (const lesson of ["enter", "drive", "boost"] as const) {
    expect(game.practice.lesson.id).toBe(lesson);
    const press = presses[lesson];
    if (press) game.action(press);
    game.action("pause");
    advance(game, 0.6); // or it is a double press
    game.action("resume");
    game.action("vehicle"); // leaves it
    expect(game.state.player.vehicle).toBeNull();
    advance(game, 0.6);
    expect(game.practice.lesson.id).toBe(lesson);
    if (press) game.action(press);
    const end = game.state.time + patience;
    while (game.practice.lesson.id === lesson && game.state.time < end) takePart(game, lesson);
  }
  expect(game.practice.lesson.id).toBe("exit");
});

test("the one button mounts in the second lesson, also for whoever has tried it before or walked past the ride", () => {
  const game = createHeadlessGame({ settings: { controlMode: "simple" } });
  game.action("practice");
  game.action("context");
  advance(game, 1);
  game.nextLesson();
  for (const z of [1, -1]) {
    steer(game, { x: 0, z });
    advance(game, 1);
    game.action("context");
  }
  expect(game.state.player.vehicle).not.toBeNull();
});

test("a charge that is broken off does not pass for the full one", () => {
  const game = createHeadlessGame({ settings: { controlMode: "advanced" } });
  game.action("practice");
  while (game.practice?.lesson.id !== "transitioner") game.nextLesson();
  game.action("transitioner");
  steer(game, { x: 0, z: 0 }, true);
  advance(game, 1.5);
  game.action("rifle");
  advance(game, 1.5);
  expect(game.practice.lesson.id).toBe("transitioner");
});

test.each(["helicopter", "plane"] as const)(
  "what the %s lesson called has left when the next one clears the sky",
  (lesson) => {
    const game = createHeadlessGame({ settings: { controlMode: "advanced" } });
    game.action("practice");
    while (game.practice?.lesson.id !== lesson) game.nextLesson();
    game.action(lesson);
    let left = 0;
    while (game.practice.lesson.id === lesson) {
      left = Math.max(game.heliTime, game.planeTime);
      advance(game, 1 / 60);
    }
    expect(left).toBeLessThan(0.1);
  },
);

test("the gunship hovers beside the hero and turns for home without a leap", () => {
  const game = createHeadlessGame({ settings: { controlMode: "advanced" } });
  game.action("practice");
  while (game.practice?.lesson.id !== "helicopter") game.nextLesson();
  game.action("helicopter");
  advance(game, 1);
  const place = () => gunshipPose(game.state.player, game.heliTime, []);
  for (let before = place(); game.heliTime > 1; before = place()) {
    advance(game, 1 / 60);
    expect(planarDistance(place(), before)).toBeLessThan(0.2); // m
  }
});
