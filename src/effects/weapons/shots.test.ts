import { describe, expect, test } from "vitest";
import { drawnBuffer, drawnColor, drawnPose } from "../../../tests/drawn";
import { CombatMotion } from "../../models/motion/combat-motion";
import { BallisticPresentation } from "./ballistics";
import { WeaponCasings } from "./casings";
import { CombatFeedback } from "./combat-feedback";
import { FlamethrowerStream } from "./flame-stream";
import { StreakParticles } from "./particles";

const muzzle = { x: 0, y: 1.4, z: 0 };
const far = { x: 20, y: 1.4, z: 0 };

describe("tracers", () => {
  test.each([
    { name: "at once", dt: 0, reduced: false, travel: true, length: 3.8, head: 4, alpha: 1 },
    { name: "on arrival", dt: 0.096, reduced: false, travel: true, length: 3.8, head: 20, alpha: 0.848 },
    { name: "with reduced motion", dt: 0, reduced: true, travel: true, length: 3.8, head: 20, alpha: 0.55 },
    { name: "as a beam", dt: Number.NaN, reduced: false, travel: false, length: 20, head: 20, alpha: 1 },
  ])("a shot over 20 m $name", ({ dt, reduced, travel, length, head, alpha }) => {
    const feedback = new CombatFeedback();
    feedback.trace(muzzle, far, 0xffffff, 0.14, 0.18, travel);
    feedback.update(dt, reduced);
    const { position, scale } = drawnPose(feedback.tracers.mesh);
    expect(scale.z).toBeCloseTo(length);
    expect(position.x + scale.z / 2).toBeCloseTo(head);
    expect(drawnBuffer(feedback.tracers.mesh, "traceAlpha")[0]).toBeCloseTo(alpha);
  });

  test("a degenerate one is refused, and so is the 97th until one has gone", () => {
    const feedback = new CombatFeedback();
    expect(feedback.trace(muzzle, { ...muzzle, x: 0.005 }, 0, 0.1, 1)).toBe(false);
    expect(feedback.trace(muzzle, { ...far, y: Number.NaN }, 0, 0.1, 1)).toBe(false);
    expect(feedback.trace(muzzle, far, 0, 0, 1)).toBe(false);
    const fire = (life: number) => feedback.trace(muzzle, far, 0, 0.1, life);
    for (let shot = 0; shot < 96; shot++) expect(fire(shot === 0 ? 0.1 : 5)).toBe(true);
    expect(fire(1)).toBe(false);
    feedback.update(0.1, false);
    expect([fire(1), fire(1)]).toEqual([true, false]);
    feedback.update(1.95, false);
    expect(feedback.diagnostics().tracers).toBe(0);
  });
});

describe("hit flashes", () => {
  test("an enemy flashes once in 0.075 s", () => {
    const feedback = new CombatFeedback();
    expect([7, 7, 8].map((id) => feedback.hit(id, far, 1, "round"))).toEqual([true, false, true]);
    feedback.update(0.08, false);
    expect(feedback.hit(7, far, 1, "round")).toBe(true);
  });

  test.each([
    ["round", 0.5, false, false, 0.55, 0, 0xf1d7aa],
    ["heavy", 4, false, false, 3, 2, 0xf1d7aa],
    ["energy", 1, true, false, 0.8, 1, 0xffd080],
    ["flame", 1, true, true, 0.52, 1, 0x8bf1df],
  ] as const)("%s on size %d, blunted %s, exposed %s", (kind, size, blunted, exposed, drawn, style, color) => {
    const feedback = new CombatFeedback();
    feedback.hit(1, far, size, kind, blunted, exposed);
    feedback.update(0, false);
    const { mesh } = feedback.flashes;
    expect(drawnPose(mesh).scale.x).toBeCloseTo(drawn);
    expect([drawnBuffer(mesh, "hitData")[0], drawnColor(mesh)]).toEqual([style, color]);
  });
});

describe("at the gun and on the wall", () => {
  test("only powder flashes, twelve at a time, and less with reduced motion", () => {
    const ballistics = new BallisticPresentation();
    expect(ballistics.muzzle("plasma", 0, 0, 0, 0, false)).toBe(false);
    const placed = Array.from({ length: 13 }, () => ballistics.muzzle("shotgun", 0, 0, 0, 0, true));
    expect(placed.indexOf(false)).toBe(12);
    ballistics.update(0, true);
    const { position, scale } = drawnPose(ballistics.flashPool.mesh);
    expect([position.z, scale.x, scale.z]).toEqual([0.92, 0.52, 0.6].map((value) => expect.closeTo(value)));
  });

  test("machine-gun fire on one spot leaves a mark with every third shot", () => {
    const ballistics = new BallisticPresentation();
    const marked = Array.from({ length: 7 }, () => {
      ballistics.update(0.065, false);
      return Number(ballistics.wall(3, 4, 0, 2, false, false));
    });
    expect(marked).toEqual([1, 0, 0, 1, 0, 0, 1]);
  });

  test("on low quality the 13th mark takes the first one's place; reduced motion ends the chips", () => {
    const ballistics = new BallisticPresentation();
    for (let x = 0; x < 13; x++) ballistics.wall(x, 0, 0, 1, true, false);
    ballistics.update(0, false);
    expect(ballistics.diagnostics()).toMatchObject({ marks: 12, chips: 26 });
    expect(drawnPose(ballistics.markPool.mesh).position.x).toBe(12);
    ballistics.update(0, true);
    expect(ballistics.diagnostics().chips).toBe(0);
  });

  test("a casing bounces once and comes to rest; low quality holds 16", () => {
    const casings = new WeaponCasings();
    expect(casings.emit("rocket", 0, 0, 0, false, false)).toBe(false);
    const placed = Array.from({ length: 17 }, () => casings.emit("rifle", 0, 0, 0, true, false));
    expect(placed.indexOf(false)).toBe(16);
    const heights = Array.from({ length: 68 }, () => {
      casings.update(1 / 60, false);
      return drawnPose(casings.mesh).position.y;
    });
    expect(Math.max(...heights.slice(heights.findIndex((height) => height < 0.036)))).toBeCloseTo(0.065);
    expect(heights.at(-1)).toBeCloseTo(0.035, 4);
  });
});

describe("the held weapon", () => {
  test("rapid fire settles a little above one kick, and a change of weapon ends it", () => {
    const motion = new CombatMotion();
    for (let shot = 0; shot < 10; shot++) {
      motion.update(0.065, "machinegun");
      motion.fire("machinegun");
    }
    expect(motion.update(0, "machinegun").recoil).toBeCloseTo(0.106, 3);
    expect(motion.update(0, "machinegun", true).recoil).toBeCloseTo(0.032, 3);
    expect(motion.update(0, "axe")).toEqual({ recoil: 0, pitch: -0.48, yaw: 0, roll: 0, swing: 0, twist: 0, reach: 0 });
  });

  test.each(["axe", "sword", "saber"] as const)("the %s swings to either side in turn", (weapon) => {
    const motion = new CombatMotion();
    const sides = [1, 2, 3].map(() => {
      motion.fire(weapon);
      return Math.sign(motion.update(0.08, weapon).roll);
    });
    expect(sides).toEqual([-1, 1, -1]);
  });
});

test.each([
  { reach: 9, low: false, tongues: 5, end: 8.75 },
  { reach: 1, low: true, tongues: 3, end: 0.8 },
])("a jet of $reach m has $tongues tongues that stop at $end m", ({ reach, low, tongues, end }) => {
  const stream = new FlamethrowerStream();
  stream.emit(0, 0, 0, 0.8);
  stream.emit(0, 0, 0, reach, low);
  stream.update(0.335);
  expect(stream.mesh.count).toBe(tongues);
  expect(drawnPose(stream.mesh).position.z).toBeCloseTo(end);
  stream.update(0.1);
  expect(stream.mesh.count).toBe(0);
});

test("sparks stay above the street, motes rise, and the surplus is dropped", () => {
  const particles = new StreakParticles(2);
  particles.emit(0, 0, 0, 1, 0.1, 0);
  particles.emit(0, 0, 0, 20, 1, 0, "purge");
  for (let frame = 0; frame < 14; frame++) particles.update(1 / 60);
  expect(particles.count).toBe(2);
  expect(drawnPose(particles.glows.mesh, 0).position.y).toBeCloseTo(0.04);
  expect(drawnPose(particles.glows.mesh, 1).position.y).toBeGreaterThan(1.04);
});
