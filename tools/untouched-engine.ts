// The bench's yardstick on any machine: the physics engine's other build, a second copy which the game doesn't shorten.
import { createRequire } from "node:module";
import type * as planck from "planck";

const require = createRequire(import.meta.url);
export const untouchedEngine: typeof planck = require("planck");
export const untouchedScript = require.resolve("planck");

/**
 * While something is played, the untouched engine takes each of the street's steps first, with a copy of all bodies.
 * Answers its times in ms. Runs in the page, too, and so sees only its arguments.
 */
export function timeEngine({ Serializer }: typeof planck, street: planck.World, play: () => void): number[] {
  const copy = Serializer.fromJson(Serializer.toJson(street));
  const times: number[] = [];
  const ownStep = street.step;
  street.step = (...timing) => {
    let twin = copy.getBodyList();
    for (let body = street.getBodyList(); body && twin; body = body.getNext(), twin = twin.getNext()) {
      if (body.isStatic()) continue;
      const { x, y } = body.getPosition();
      const { x: vx, y: vy } = body.getLinearVelocity();
      twin.setTransform({ x, y }, body.getAngle());
      twin.setLinearVelocity({ x: vx, y: vy });
    }
    const before = performance.now();
    copy.step(...timing);
    times.push(performance.now() - before);
    ownStep.apply(street, timing);
  };
  play();
  street.step = ownStep;
  if (copy.getBodyCount() !== street.getBodyCount()) throw new Error("Somebody came or went while measured.");
  return times;
}
