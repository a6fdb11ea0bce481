import { Color, Matrix4, Quaternion, Vector3 } from "three";
import { expect, test } from "vitest";
import { stubCanvas } from "../../tests/blank-canvas";
import { enemyAt } from "../../tests/empty-street";
import { createHeadlessGame } from "../app/quiet/headless";
import type { Enemy } from "../combat/enemies/enemy";
import type { FuelDrum } from "../combat/hazards/fuel-drums";
import type { HazardSite } from "../combat/hazards/hazard-sites";
import type { ServiceAlleyLayout } from "../combat/hazards/service-alley";
import { type Blast, createRun } from "../core/run-state";
import type { EnemyKind } from "../core/tables";
import { upTo } from "../drawing/measures";
import type { InstancePool } from "../drawing/pools/instance-pool";
import { HolyChain } from "./divine/holy-chain";
import { TacticalFuelDrums } from "./hazards/fuel-drums";
import { ServiceAlleyGate } from "./hazards/service-alley-gate";
import { BreakableStockRack } from "./hazards/stock-rack";
import { StreetHazardVisuals } from "./hazards/street-hazards";
import { ThrownNoiseDecoy } from "./support/noise-decoy";
import { FinaleWarnings } from "./warnings/finale-warnings";
import { WardenFlankingOrders } from "./warnings/flanking-orders";
import { SpecialAttackResponse } from "./warnings/special-attacks";
import { GroundOrdnance, ordnanceFlight } from "./weapons/ordnance";
import { RocketProjectiles } from "./weapons/rockets";

stubCanvas();

const rounded = (vector: Vector3) => vector.toArray().map((value) => Math.round(value * 1000) / 1000 + 0);

function drawn({ mesh }: InstancePool, index = 0) {
  const [at, turn, size, color] = [new Vector3(), new Quaternion(), new Vector3(), new Color()];
  new Matrix4().fromArray(mesh.instanceMatrix.array, 16 * index).decompose(at, turn, size);
  if (mesh.instanceColor) mesh.getColorAt(index, color);
  const forward = rounded(new Vector3(0, 0, 1).applyQuaternion(turn));
  return { at: rounded(at), size: rounded(size), forward, color: color.getHex() };
}

function enemy(kind: EnemyKind, more: Partial<Enemy> = {}): Enemy {
  return enemyAt(kind, 0, 0, more);
}

function thrown(kind: Blast["kind"], time: number, duration: number): Blast {
  return { kind, x: 8, z: 0, fromX: 0, fromZ: 0, radius: 6, damage: 1, time, duration };
}

test("only a drum that burns, or a sealed one in a charger's way, shows its reach", () => {
  const layer = new TacticalFuelDrums();
  const phases = ["sealed", "sealed", "burning", "spent"] as const;
  const drums = upTo(11).map((id): FuelDrum => ({ id, x: id, z: 0, hp: 1, fuse: 0, phase: phases[id] ?? "sealed" }));
  layer.update(drums, new Set([1, 2, 3, 10]));
  expect(layer.diagnostics()).toMatchObject({ drums: 8, burning: 1, threatened: 1 });
  expect(drawn(layer.rings)).toMatchObject({ at: [1, 0.04, 0], size: [9, 9, 9], color: 0xffcc58 });
  expect(drawn(layer.bodies, 3)).toMatchObject({ size: [1, 0.3, 1], color: 0x655a4f });
  layer.update(drums);
  expect(layer.diagnostics().threatened).toBe(0);
});

test("hazards stand in their site's frame, warn while armed, and vanish without a scenery", () => {
  const layer = new StreetHazardVisuals();
  const { hazardSites, state } = createHeadlessGame();
  layer.update(hazardSites, state.scenery, 0, false);
  expect(layer.diagnostics()).toMatchObject({ parts: 40, warnings: 0 });

  const shutter: HazardSite = { id: 4, kind: "alarm", x: 10, z: 0, angle: Math.PI / 2, hp: 1, radius: 0 };
  const scenery = { props: [{ id: 4, hp: 0, fuse: 0.2, spent: false }] };
  layer.update([hazardSites[0], shutter], scenery, 1, true);
  expect(drawn(layer.parts, 9)).toMatchObject({ at: [10.42, 2.27, -0.62], color: 0xe29237 });
  expect(drawn(layer.warnings)).toMatchObject({ size: [2, 2, 2], color: 0xffac53 });
  layer.update([shutter], scenery, 1, false);
  expect(drawn(layer.warnings).color).toBeLessThan(0xff0000);
  layer.update([shutter], undefined, 1, false);
  expect(layer.diagnostics()).toMatchObject({ parts: 0, warnings: 0 });
});

test("a rocket flies level with its plume behind; blasts without a thrower aren't drawn", () => {
  const layer = new RocketProjectiles();
  const shell: Blast = { kind: "rocket", x: 1, z: 1, radius: 1, damage: 1, time: 1 };
  layer.update([shell, thrown("grenade", 0.5, 1), thrown("rocket", 0.05, 0.1)], true);
  expect(layer.count).toBe(1);
  expect(drawn(layer.bodies)).toMatchObject({ at: [4, 1.3, 0], forward: [1, 0, 0], size: [1, 1, 1] });
  expect(drawn(layer.plumes)).toMatchObject({ at: [3.2, 1.3, 0], size: [0.6, 0.6, 0.6] });
});

test.each([
  ["grenade", 0.45, [4, 3.745, 0]],
  ["grenade", 0.1, [8, 0.24, 0]],
  ["bomb", 0.7, [8, 0.2, 0]],
  ["grenade", 0, undefined],
  ["rocket", 0.45, undefined],
] as const)("a %s with %f s of 0.75 left is at %j", (kind, time, place) => {
  const flight = ordnanceFlight(thrown(kind, time, 0.75));
  expect(flight && rounded(flight)).toEqual(place);
});

test("grenades and bombs share 32 places, each with its reach and countdown", () => {
  const layer = new GroundOrdnance();
  layer.update(
    upTo(40).map((index) => thrown(index % 2 ? "bomb" : "grenade", 0.375, 0.75)),
    false,
  );
  expect(layer.diagnostics()).toMatchObject({ grenades: 16, bombs: 16 });
  expect(drawn(layer.pools.ring)).toMatchObject({ at: [8, 0.07, 0], size: [6, 6, 6] });
  expect(drawn(layer.pools.countdown).size[0]).toBe(0.5);
});

test.each([
  ["motorcycle", 0, 4],
  ["motorcycle", 0.16, 24],
  ["motorcycle", 0.4, 48],
  ["motorcycle", 0.86, 4],
  ["car", 0.4, 0],
] as const)("on a %s, %f s into the attack, the chain has %i links", (kind, elapsed, links) => {
  const layer = new HolyChain();
  const chain = { cooldown: 0, scan: 0, attack: { target: 1, x: 0.4, z: 8, elapsed, struck: false } };
  layer.update({ ...createRun().player, x: 0, z: 0, angle: 0, vehicle: { kind, armor: 1, time: 1, chain } }, false);
  expect(layer.diagnostics().links).toBe(links);
  expect(layer.links.mesh.instanceMatrix.array.every(Number.isFinite)).toBe(true);
});

test("attack waves are bounded, stand still without time, and run out by kind", () => {
  const layer = new SpecialAttackResponse();
  expect([layer.strike("slam", Number.NaN, 0, 1), layer.strike("slam", 0, 0, 0)]).toEqual([false, false]);
  layer.strike("summon", 0, 0, 3);
  expect(upTo(24).filter(() => layer.strike("slam", 0, 0, 12))).toHaveLength(23);
  layer.update(Number.NaN, false);
  expect(layer.diagnostics()).toMatchObject({ waves: 24, debris: 138, clock: 0 });
  expect([drawn(layer.waves).at[1], drawn(layer.waves, 1).size[0]]).toEqual([2.6, 8]);
  layer.update(0.8, true);
  expect(layer.diagnostics()).toMatchObject({ waves: 24, debris: 0 });
  layer.update(0.1, false);
  expect(layer.diagnostics().waves).toBe(1);
});

test("acid flies only at the end of the wind-up, 16 globs at most, and not into the next run", () => {
  const layer = new SpecialAttackResponse();
  const spitter = (time: number) =>
    enemy("spitter", { intent: { kind: "acid", phase: "windup", time, heading: 0, x: 0, z: 10, hit: false } });
  layer.telegraph([spitter(0.8), ...upTo(20).map(() => spitter(0.325))]);
  layer.update(0, true);
  expect([layer.diagnostics().globs, drawn(layer.bits).at[2]]).toEqual([16, 5]);
  layer.clear();
  layer.update(0, true);
  expect(layer.bits.count).toBe(0);
});

test("an order is linked to its Warden at first, fades at last, and dies with him", () => {
  const layer = new WardenFlankingOrders();
  const warden = enemy("founder", { id: 7, z: -6 });
  const sent = (time: number, commander = 7) => enemy("walker", { order: { commander, x: 8, z: 0, time } });
  layer.update([sent(5.4), sent(0.5), sent(4.9), sent(3, 8), warden], true);
  expect(layer.diagnostics()).toMatchObject({ links: 1, ordered: 3, arrows: 9 });
  expect(drawn(layer.links)).toMatchObject({ at: [0, 1.4, -3], size: [0.035, 6, 0.035] });
  expect(drawn(layer.arrows, 5)).toMatchObject({ at: [6, 0.105, 0], forward: [1, 0, 0], size: [0.35, 1, 0.4] });
  layer.update([sent(3), { ...warden, hp: 0 }]);
  expect(layer.diagnostics().ordered).toBe(0);
});

test("the boss's marks fill as their countdowns run, two at most", () => {
  const layer = new FinaleWarnings();
  const boss = enemy("boss", { aftershock: { x: 1, z: 1, time: 1.4 } });
  layer.update({ x: 0, z: 0, time: 1.5 }, [boss, boss]);
  expect(layer.diagnostics()).toMatchObject({ warnings: 2, marks: 16 });
  expect([drawn(layer.fills).size[0], drawn(layer.fills, 1).size[0]]).toEqual([1.495, 0.825]);
  layer.update(undefined, [{ ...boss, hp: 0 }]);
  expect(layer.diagnostics().warnings).toBe(0);
});

test("the decoy flies in silence, rings where it lands, and is gone in the end", () => {
  const layer = new ThrownNoiseDecoy();
  const show = (age: number) => layer.update({ remaining: 0, age, x: 8, z: 0, fromX: 0, fromZ: 0, ids: [] }, false);
  show(0.325);
  expect([rounded(layer.can.position), layer.rings[0].visible]).toEqual([[4, 2.445, 0], false]);
  show(1);
  expect(layer.rings.map(({ scale }) => ((scale.x - 0.4) / 4.5).toFixed(2))).toEqual(["0.23", "0.56", "0.89"]);
  show(8.7);
  expect(layer.root.visible).toBe(false);
});

test("the alley's gate rolls up at the end of the repair, and is rebuilt only for another alley", () => {
  const gate = new ServiceAlleyGate();
  const layout: ServiceAlleyLayout = { x: 20, z: 5, width: 5, backs: [17, 16] };
  const wobbin = createHeadlessGame().state.companion;
  if (wobbin) Object.assign(wobbin, { x: 22.28, z: 3.5 });
  gate.update({ progress: 3, open: false, discovered: true }, layout, wobbin, true);
  expect([gate.leaf.scale.y, gate.meter.scale.x]).toEqual([1, 1.35]);
  expect(rounded(gate.link.getWorldPosition(new Vector3()))).toEqual([21.28, 0.94, 3.5]);

  const { geometry } = gate.frame;
  gate.update({ progress: 3.675, open: false, discovered: true }, { ...layout }, wobbin, false);
  expect(gate.leaf.position.y).toBeCloseTo(1.056);
  expect(gate.frame.geometry).toBe(geometry);
  layout.backs[0] = 15;
  gate.update({ progress: 0, open: true, discovered: true }, layout, wobbin, true);
  expect([gate.link.visible, gate.signTexture.offset.y, gate.frame.geometry === geometry]).toEqual([false, 0, false]);
});

test("the rack falls when it is seen to break, and lies at once in a restored run", () => {
  const layer = new BreakableStockRack();
  const layout = { x: 0, z: 0, w: 3.3, d: 0.8 };
  const rack = { broken: false };
  layer.update(rack, layout, true, 0.1);
  expect([layer.diagnostics().warned, layer.pieces.count, drawn(layer.pieces).at]).toEqual([
    true,
    21,
    [-1.57, 0.88, -0.3],
  ]);
  rack.broken = true;
  layer.update(rack, layout, true, 0.55);
  layer.update(rack, layout, true, 0);
  expect([layer.diagnostics().warned, drawn(layer.pieces).at[1]]).toEqual([false, 0.78]);
  layer.update({ broken: true }, layout, false, 0);
  expect(drawn(layer.pieces).at[1]).toBe(0.08);
});
