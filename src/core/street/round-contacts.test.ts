import { createRequire } from "node:module";
import * as planck from "planck";
import { expect, test } from "vitest";
import { createEmptyStreet, standEnemy } from "../../../tests/empty-street";
import { advanceBodies } from "./physics";

/** The engine's other build: a second copy in this process, which nobody shortens. */
const untouched: typeof planck = createRequire(import.meta.url)("planck");

/** Where a crowd ends up that closes in on a hero who mounts; some of its bodies turn, rub, bounce or have corners. */
function pressCrowd({ World, Box, Circle }: typeof planck): number[] {
  const world = new World();
  for (const x of [-3, 3]) world.createBody({ x, y: 0 }).createFixture(new Box(1, 4), { friction: 0 });
  const hero = world.createDynamicBody({ fixedRotation: true, bullet: true });
  hero.createFixture(new Circle(0.48), { density: 12, friction: 0 });
  const crowd = Array.from({ length: 60 }, (_, place) => {
    const spot = place === 1 ? 0 : place; // two stand on one spot
    const position = { x: (spot % 6) * 0.6 - 1.5, y: Math.floor(spot / 6) * 0.9 - 4 };
    const kind = place % 20;
    const body = world.createDynamicBody({ position, fixedRotation: kind !== 3, linearDamping: 0.8 });
    const shape = kind === 5 ? new Box(0.3, 0.3) : new Circle(0.37);
    const friction = kind === 8 || kind === 9 ? 0.5 : 0;
    body.createFixture(shape, { density: 1, friction, restitution: kind === 7 ? 0.5 : 0 });
    return body;
  });
  for (let step = 0; step < 240; step++) {
    for (const body of crowd) body.setLinearVelocity({ x: -body.getPosition().x, y: -body.getPosition().y });
    if (step === 120) {
      const worn = hero.getFixtureList();
      if (worn) hero.destroyFixture(worn);
      hero.createFixture(new Box(0.5, 0.9), { density: 12, friction: 0 });
    }
    world.step(step % 8 ? 1 / 60 : 1 / 90, 6, 2);
  }
  return [hero, ...crowd].flatMap((body) => [body.getPosition().x, body.getPosition().y, body.getAngle()]);
}

test("enemies who push each other go the short way", () => {
  const game = createEmptyStreet();
  const [walker] = [0, 0.5].map((x) => standEnemy(game, "walker", { x, z: 9 }));
  let updates = 0;
  game.physics.on("pre-solve", () => updates++);
  advanceBodies(game, 1 / 60);
  const contact = game.enemyBodies.get(walker.id)?.getContactList()?.contact;
  contact?.setEnabled(false); // for one step
  advanceBodies(game, 1 / 60);
  expect(contact?.isTouching()).toBe(true);
  expect(contact?.isEnabled()).toBe(true);
  expect(updates).toBe(1);
  expect(contact).toHaveProperty("v_points.0.tangentMass", 0); // planck's own way also prepares the friction
});

test("a crowd ends up where the physics engine's own way takes it, to the last bit", () => {
  expect(untouched.Contact).not.toBe(planck.Contact);
  expect(pressCrowd(planck)).toEqual(pressCrowd(untouched));
});
