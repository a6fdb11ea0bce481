/*
 * Checks the robot dog's model without a renderer: each test feeds companion records to a
 * `CompanionModel` and reads the resulting transforms, opacities and strike segments back. Small
 * builders supply the records, each a visiting companion with a few fields changed. The expected
 * numbers are worked out from the constants of the pose, gaze and strike code, so tuning any of
 * those means changing the tables here too.
 */
import { type Material, Matrix4, type Mesh, PerspectiveCamera, Scene, Vector3 } from "three";
import { expect, test, vi } from "vitest";
import { type CompanionAction, type CompanionRecord, createCompanion } from "../../combat/companion/companion";
import { type ReactionKind, reactionSeconds } from "../../combat/companion/companion-reactions";
import { isMesh, materialsOf } from "../../drawing/shapes/meshes";
import { GazeYaw } from "../motion/gaze-yaw";
import { CompanionModel } from "./companion-model";

const origin = { x: 0, z: 0 };
/**
 * Caught at 0.2 s of 0.28, while the shot is still under way.
 */
const laser: CompanionAction = { kind: "laser", time: 0.2, duration: 0.28, target: 1, x: 4, z: 0, fromX: 0, fromZ: 0 };
/**
 * Five targets in a row at x 4, with z from 1 to 5, so the z of a segment's end tells which target
 * it reached.
 */
const crowd = [1, 2, 3, 4, 5].map((z) => ({ x: 4, z }));
/**
 * Compares to two decimals, that is within 0.005, so the tables can hold rounded numbers.
 */
const near = (...values: number[]) => values.map((value) => expect.closeTo(value));

/**
 * `doing` is spread last, so a test can override the phase as well.
 */
function visiting(doing: Partial<CompanionRecord> = {}): CompanionRecord {
  return { ...createCompanion(0, 1), phase: "active", ...doing };
}

/** At the height of the gesture, towards +x. */
function reacting(kind: ReactionKind, doing: Partial<CompanionRecord> = {}): CompanionRecord {
  const reaction = { kind, time: reactionSeconds[kind] / 2, x: 3, z: 0 };
  return visiting({
    personality: { scanIn: 0, greetedVisit: 0, makerSeen: true, curedSeen: true, reaction },
    ...doing,
  });
}

/**
 * A new model has no heading yet, so this first update snaps to the wanted one whatever `dt` is.
 * That is why most tests can leave it at 0.
 */
function shown(companion: CompanionRecord, dt = 0, reduced = false): CompanionModel {
  const model = new CompanionModel();
  model.update(companion, dt, reduced);
  return model;
}

/**
 * Takes the point half a unit up the segment's own y axis through its instance matrix, which gives
 * the far end of the segment.
 */
function segmentEnd(model: CompanionModel, index: number): number[] {
  const matrix = new Matrix4();
  model.strikes.segments.mesh.getMatrixAt(index, matrix);
  return new Vector3(0, 0.5, 0).applyMatrix4(matrix).toArray();
}

// The seventeen are four for the body, five for the head, one each for eyes and tail, and three
// for each arm. The three lights are the strike segments, the halo and the pulse.
test("he is seventeen meshes and three lights, alike in every copy, and each is freed once", () => {
  const model = new CompanionModel();
  const meshes: Mesh[] = [];
  model.root.traverse((node) => isMesh(node) && meshes.push(node));
  expect(meshes).toHaveLength(20);
  expect(model.wear.image.data?.join()).toBe(new CompanionModel().wear.image.data?.join());
  // Meshes share materials, so the set keeps each resource from being spied on twice. The wear
  // texture is put in by hand because walking geometries and materials doesn't reach it.
  const owned = new Set([model.wear, ...meshes.flatMap((mesh) => [mesh.geometry, ...materialsOf(mesh)])]);
  const disposals = [...owned].map((resource: Pick<Material, "dispose">) => vi.spyOn(resource, "dispose"));
  model.dispose();
  for (const dispose of disposals) expect(dispose).toHaveBeenCalledOnce();
});

test("he is compiled as if shown, and stays hidden", async () => {
  const model = new CompanionModel();
  // Clones the root without its children at the moment of the call, and so records whether it was
  // visible just then.
  const compileAsync = vi.fn(async () => model.root.clone(false));
  const compiled = model.prepareGpu({ compileAsync }, new PerspectiveCamera(), new Scene());
  // Checked before the promise is awaited: he has to be hidden again at once, not when compiling
  // ends.
  expect(model.root.visible).toBe(false);
  expect(await compiled).toMatchObject({ visible: true });
});

// The columns are phase, seconds left, reduced motion, height and opacity. In the first row he has
// barely appeared, so the opacity is the floor of 0.08 and not 0.
test.each([
  ["arriving", 0.8, false, 3.5, 0.08],
  ["arriving", 0.4, true, 1.1, 0.5],
  ["active", 0, false, 1.1, 1],
  ["leaving", 0.35, false, 3.1, 0.5],
] as const)(
  "%s with %f s left (reduced: %s) he is at height %f and opacity %f",
  (phase, phaseTime, reduced, y, opacity) => {
    // The step is NaN on purpose: one bad frame time must not spoil the position or the opacity.
    const model = shown(visiting({ phase, phaseTime, x: 2, z: 3 }), Number.NaN, reduced);
    expect(model.diagnostics().position).toEqual(near(2, y, 3));
    for (const material of model.materials) expect(material).toMatchObject({ opacity, transparent: opacity < 1 });
  },
);

test("he turns the short way and looks at the hero, but at his work while repairing; a new visit starts afresh", () => {
  const model = shown(visiting({ angle: 3 }));
  const hero = { x: 5, z: 0 };
  // From 3 to -3 the short way is +0.283 across the half turn. In 0.05 s he covers 1 - exp(-0.6),
  // or 45% of it: 3 + 0.128 = 3.128.
  model.update(visiting({ angle: -3 }), 0.05);
  expect(model.body.rotation.y).toBeCloseTo(3.128);
  model.strike("jam", origin, crowd);
  // Going away has to drop the heading, the gaze and the jam just struck; the next lines see that
  // none of them returns.
  model.update(visiting({ phase: "away" }), 0.1);
  expect(model.root.visible).toBe(false);
  // The body snaps to 0 with nothing left of the old heading. The head has gone half way to its
  // limit of 0.6 in 0.1 s.
  model.update(visiting(), 0.1, false, hero);
  expect([model.body.rotation.y, model.figure.head.rotation.y, model.diagnostics().segments]).toEqual(near(0, 0.3, 0));
  // While he repairs, the hero is ignored and the head swings back, from 0.3 to 0.15 in the same
  // 0.1 s.
  model.update(visiting({ repairing: true }), 0.1, false, hero);
  const { head, arms } = model.figure;
  expect([head.rotation.x, head.rotation.y, arms[0].rotation.x]).toEqual(near(0.12, 0.15, -1.1));
});

// In order: a target within reach, where atan2(1, 5) is 0.197; one to the side, held at the limit
// of 0.6; one behind; one too near; one too far. The last three leave the head straight.
test.each([
  [{ x: 1, z: 5 }, 0.197],
  [{ x: -5, z: -1 }, -0.6],
  [{ x: 1, z: -5 }, 0],
  [{ x: 0.1, z: 0 }, 0],
  [{ x: 19, z: 0 }, 0],
])("a gaze at %j settles at %f", (target, yaw) => {
  const gaze = new GazeYaw();
  for (let frame = 0; frame < 20; frame++) gaze.update(origin, 0, target, 0.1);
  // With no target the head would drift back to 0, but a NaN step moves nothing, so this reads the
  // settled yaw.
  expect(gaze.update(origin, 0, undefined, Number.NaN)).toBeCloseTo(yaw);
  // The last argument switches the gaze off, and the yaw drops to 0 at once instead of easing.
  expect(gaze.update(origin, 0, target, 0.1, false)).toBe(0);
});

// The reaction lies towards +x, hence a heading of a quarter turn. In the last two rows a shot or
// a cure takes precedence over the gesture, and the heading falls back to his own angle of 0.
test.each([
  ["recognize", {}, [Math.PI / 2, -0.12, 0.22, -1.2]],
  ["celebrate", {}, [Math.PI / 2, -0.08, -0.1, -0.85]],
  ["paw", {}, [Math.PI / 2, 0.14, 0.31, -1.3]],
  ["paw", { action: laser }, [0, -0.035, 0, -0.5]],
  ["paw", { curing: true }, [0, 0, 0, 0]],
] as const)("the gesture %s with %j sets heading, nod, tilt and right arm", (kind, doing, angles) => {
  const { body, head, arms } = shown(reacting(kind, doing)).figure;
  expect([body.rotation.y, head.rotation.x, head.rotation.z, arms[1].rotation.x]).toEqual(near(...angles));
});

test("he waves and cheers with his paws outside his body", () => {
  for (const companion of [visiting({ greeting: 1 }), reacting("celebrate")]) {
    const [left] = shown(companion).figure.arms;
    // The point is the centre of the left hand's shell block in `armPieces`, so it must move with
    // that block. It is turned about the shoulder first and then shifted by it.
    const paw = new Vector3(-0.05, -0.36, 0.07).applyEuler(left.rotation).add(left.position);
    expect(paw.x).toBeLessThan(-0.6);
  }
});

test("he blinks and sways, but not with reduced motion", () => {
  // 0.07 s on a fresh clock falls within a blink.
  expect(shown(visiting(), 0.07).figure.eyes.scale.y).toBeCloseTo(0.12);
  const { body, head, eyes, tail, arms } = shown(visiting({ greeting: 1 }), 0.07, true).figure;
  expect([body.position.y, eyes.scale.y]).toEqual([1.1, 1]);
  for (const { rotation } of [head, tail, ...arms]) expect([rotation.x, rotation.y, rotation.z]).toEqual(near(0, 0, 0));
});

// The columns are mode, step, reduced motion, segments, ring size and the z of the first segment's
// end. Of the five targets only three are struck: with one segment each for a laser, with four for
// a shock or a jam. A straight first quarter would end at z 0.25, as it does with reduced motion;
// otherwise the bolt is bent to -0.018.
test.each([
  ["laser", 0.15, false, 3, 0, 1],
  ["shock", 0.15, false, 12, 2.4, -0.018],
  ["shock", 0.15, true, 12, 4.8, 0.25],
  ["jam", 2, false, 12, 5.625, -0.018],
] as const)(
  "a %s on five after %f s (reduced: %s) is %i segments and a ring of %f m",
  (mode, dt, reduced, segments, ring, kink) => {
    const model = new CompanionModel();
    const { pulse } = model.strikes;
    model.strike(mode, origin, crowd);
    // The jam row passes 2 s and still shows its ring, although 0.5 s more puts it out: the model
    // shortens long steps.
    model.update(visiting(), dt, reduced);
    expect([model.diagnostics().segments, pulse.visible ? pulse.scale.x : 0]).toEqual(near(segments, ring));
    expect(segmentEnd(model, 0)[2]).toBeCloseTo(kink);
    // The last segment ends at z 3, on the third target.
    expect(segmentEnd(model, segments - 1)).toEqual(near(4, 1.35, 3));
    model.update(visiting(), 0.5);
    expect([model.diagnostics().segments, pulse.visible]).toEqual([0, false]);
  },
);

test("a linked shot is aimed in gold", () => {
  // No `strike` is called here: the action in the record is enough for the aimed shot to be drawn.
  const model = shown(visiting({ action: { ...laser, linked: true } }));
  const { pulse, segments } = model.strikes;
  expect(segmentEnd(model, 0)).toEqual(near(4, 1.1, 0));
  expect([pulse.position.x, pulse.scale.x, segments.mesh.material.color.getHex()]).toEqual([4, 1.15, 0xffda7c]);
});
