import { expect, test } from "vitest";
import type { Blast } from "../../core/run-state";
import { upTo } from "../../drawing/measures";
import { AirstrikeMarkers } from "./airstrike-markers";

test("the first five air blasts are marked, and a bomb falls in the last moments", () => {
  const blast = (kind: Blast["kind"], x: number, time: number): Blast => ({
    kind,
    x,
    z: 0,
    time,
    radius: 5,
    damage: 1,
  });
  const blasts = [blast("bomb", -1, 1), blast("air", -2, 0), ...upTo(6).map((x) => blast("air", x, 0.55 + x))];
  const markers = new AirstrikeMarkers();
  const shown = () => markers.slots.filter(({ group }) => group.visible).map(({ group }) => group.position.x);
  const falling = () => markers.slots.filter(({ bomb }) => bomb.visible).map(({ bomb }) => bomb.position.y);
  markers.update(blasts, false);
  expect([shown(), falling()]).toEqual([upTo(5), [expect.closeTo(7.8)]]);
  markers.update(blasts.slice(0, 3), true);
  expect([shown(), falling(), markers.slots[0].material.opacity]).toEqual([[0], [], 0.65]);
});
