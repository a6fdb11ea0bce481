import { expect, test } from "vitest";
import { framedBox } from "../../../tests/framed-box";
import type { Enemy } from "../../combat/enemies/enemy";
import { type EnemyIntent, type IntentKind, recoverSeconds, windupSeconds } from "../../combat/enemies/intents";
import type { EnemyKind } from "../../core/tables";
import { absoluteMorphs, addRecoilFrame, addStrikeFrame } from "./frames";
import { blendRecoil, crowdPose, intentLean, intentWeight, kickMorphWeights, strikeMorphWeights } from "./pose";
import { shownFramesTable, writeShownFrames } from "./shown-frames";

const strikeFrame = 10;
const recoilFrame = 11;
const sum = (weights: number[]) => weights.reduce((total, weight) => total + weight, 0);

/** How much of a pose is drawn. */
function drawnShare(weights: number[]): number {
  const table = shownFramesTable(1);
  writeShownFrames(table, 0, weights);
  return sum([...(table.image.data ?? [])].map((frame) => frame % 2));
}

function intent(kind: IntentKind, phase: EnemyIntent["phase"], time: number): EnemyIntent {
  return { kind, phase, time, heading: 0, x: 0, z: 0, hit: false };
}

function enemy(kind: EnemyKind, attack?: EnemyIntent): Enemy {
  return { id: 1, kind, x: 0, z: 0, angle: 0, hp: 1, maxHp: 1, hit: 0, attack: 0, seed: 0.4, intent: attack };
}

function pose(kind: EnemyKind, attack?: EnemyIntent, phase = 0, stride = 0, recoil = 0): number[] {
  const weights = new Array<number>(12).fill(0);
  crowdPose(
    weights,
    enemy(kind, attack),
    phase,
    stride,
    strikeFrame,
    kind === "walker" ? recoilFrame : undefined,
    recoil,
  );
  return weights;
}

test("a body stands, or blends the two walk frames around its phase", () => {
  expect(pose("brute")[8]).toBe(1);
  expect(pose("brute", undefined, 2.3, 1).slice(2, 4)).toEqual([expect.closeTo(0.6), expect.closeTo(0.4)]);
  const backwards = pose("brute", undefined, -0.1, 1);
  expect(backwards[7] + backwards[0]).toBeCloseTo(1);
});

const attacks: [EnemyKind, IntentKind][] = [
  ["charger", "charge"],
  ["brute", "slam"],
  ["spitter", "acid"],
  ["howler", "summon"],
  ["oskid", "kick"],
];

test.each(attacks)("the %s's weights sum to 1 and never jump throughout its %s", (kind, attack) => {
  const frames: number[][] = [];
  const play = (phase: EnemyIntent["phase"], seconds: number) => {
    for (let time = seconds; time > 0; time -= 0.004) frames.push(pose(kind, intent(attack, phase, time), 0.3, 0.5));
  };
  play("windup", windupSeconds[attack]);
  if (attack === "charge") play("active", 0.72);
  play("recover", recoverSeconds[attack]);
  frames.forEach((weights, at) => {
    expect(sum(weights)).toBeCloseTo(1, 9);
    expect(drawnShare(weights)).toBeCloseTo(1, 5);
    expect(Math.min(...weights)).toBeGreaterThanOrEqual(0);
    if (at > 0)
      for (const [frame, weight] of weights.entries())
        expect(Math.abs(weight - frames[at - 1][frame])).toBeLessThan(0.2);
  });
  const struck = Math.max(...frames.map((weights) => weights[strikeFrame]));
  expect(struck).toBeCloseTo(attack === "summon" ? 0 : 1, 2);
});

test("the kick's pose follows its clock", () => {
  const kick = (phase: EnemyIntent["phase"], time: number) => {
    const weights = new Array<number>(11).fill(0.5);
    kickMorphWeights(weights, intent("kick", phase, time));
    return weights.slice(8);
  };
  expect(kick("windup", 2.3)).toEqual([1, 0, 0]);
  expect(kick("windup", 2.3 - 1.27)).toEqual([0, 1, 0]);
  expect(kick("windup", 0.05)[2]).toBeCloseTo(0.5);
  expect(kick("recover", 1.35 - 0.2)).toEqual([0, 0, 1]);
  expect(kick("recover", 1.35 - 0.9)).toEqual([1, 0, 0]);
  const others = [0.2, 0.8];
  kickMorphWeights(others, intent("slam", "windup", 1));
  expect(others).toEqual([0.2, 0.8]);
  expect(intentWeight(intent("charge", "windup", 0.575))).toBeCloseTo(0.5);
});

test("a hit throws at most 0.72 of the body back", () => {
  const strong = pose("walker", undefined, 0, 1, 1);
  expect(strong[recoilFrame]).toBeCloseTo(0.72);
  expect(pose("walker", undefined, 0, 1, 0.4)).toEqual(strong);
  const plain = [1, 0];
  blendRecoil(plain, 5, 1);
  expect(plain).toEqual([1, 0]);
});

test("a blow in a building raises the arms, swings them and lets the gait return", () => {
  const at = (strike: number, attack: number) => {
    const weights = pose("walker", undefined, 0, 1);
    strikeMorphWeights(weights, strike, attack, strikeFrame);
    expect(sum(weights)).toBeCloseTo(1, 9);
    expect(drawnShare(weights)).toBeCloseTo(1, 2);
    return weights;
  };
  expect(at(0.3, 1.1)[9]).toBe(0);
  expect(at(0.01, 0.81)[9]).toBeGreaterThan(0.95);
  expect(at(0, 1.1 - 0.3 - 0.12)[strikeFrame]).toBeGreaterThan(0.95);
  expect(at(0, 0)).toEqual(pose("walker", undefined, 0, 1));
});

test("with reduced motion an attack leans the body by 35 %, and a charger keeps its stoop", () => {
  const lean = (kind: EnemyKind, reduced: boolean, attack?: EnemyIntent) =>
    intentLean(enemy(kind, attack), { lean: 0, compression: 1 }, reduced);
  const slam = intent("slam", "recover", recoverSeconds.slam);
  expect(lean("brute", true, slam).lean).toBeCloseTo(0.35 * lean("brute", false, slam).lean);
  expect(1 - lean("brute", true, slam).compression).toBeCloseTo(0.35 * 0.11);
  expect(lean("charger", true)).toEqual({ lean: 0.15, compression: 1 });
});

test("the built frames swing away from the wind-up and throw the chest back", () => {
  const file = framedBox(10, (frame) => [frame === 9 ? 5 : 0, frame / 10, 0]);
  const geometry = addRecoilFrame(addStrikeFrame(addStrikeFrame(absoluteMorphs(absoluteMorphs(file)))));
  const { position = [], normal } = geometry.morphAttributes;
  expect(position).toHaveLength(12);
  expect(normal).toHaveLength(12);
  expect(geometry.userData).toMatchObject({ strikeFrame, recoilFrame });
  const stand = position[8];
  expect(stand.getY(0)).toBeCloseTo(file.attributes.position.getY(0) + 0.8);
  expect(position[strikeFrame].getX(0) - stand.getX(0)).toBeCloseTo(-0.26);
  expect(position[recoilFrame].getZ(0) - stand.getZ(0)).toBeCloseTo(-0.121);
  expect(position[recoilFrame].getX(0) - stand.getX(0)).toBeCloseTo(0.065);

  expect(addStrikeFrame(file).morphAttributes.position).toHaveLength(10);
  expect(() => addRecoilFrame(file)).toThrow("Recoil requires absolute crowd poses");
});
