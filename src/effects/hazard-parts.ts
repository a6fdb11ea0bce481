import { Euler, Object3D, Quaternion, Vector3 } from "three";
import type { HazardKind } from "../combat/hazard-sites";
import { sides, type Triple, upTo } from "../scene/town/pieces";
import { layBetween } from "./kit/solids";

/** Only an alarm is ever "ringing": spent, and still luring. */
export type HazardState = "whole" | "armed" | "ringing" | "spent";

/** What the shader puts on a part besides its colour. */
export const finishes = { plain: 0, lamp: 1, stripes: 2, bolt: 3, tank: 4, soot: 5, brass: 6 } as const;

/** A box in its site's frame: across, up and forward. */
export interface HazardPart {
  at: Triple;
  size: Triple;
  color: number;
  turn?: Quaternion;
  finish?: keyof typeof finishes;
}

const wholeLamps = { wreck: 0xdca558, power: 0x78cfdd, alarm: 0xdca558 } as const;
const lampColors = { armed: 0xe29237, ringing: 0xe29237, spent: 0x292d2c } as const;
const tankConfig = { height: 1.32, forward: 0.25, length: 1.6, width: 0.8, color: 0xa03126 } as const; // m
const arcConfig = { count: 5, kinks: 7, reach: 4.8, fan: 0.62, jag: 0.33, width: 0.08, color: 0x4fc3f7 } as const; // m, rad
const bellConfig = { top: 2.05, forward: 0.6, tier: 0.11, widths: [0.24, 0.42, 0.48, 0.52, 0.62, 0.8] } as const; // m
const soundConfig = { radii: [0.7, 1.05, 1.4], height: 1.65, pieces: 4, bend: 0.3, color: 0x77dedb } as const; // m, rad

function turned(x: number, y = 0, z = 0): Quaternion {
  return new Quaternion().setFromEuler(new Euler(x, y, z));
}

function lamp(kind: HazardKind, state: HazardState, at: Triple, size: Triple): HazardPart {
  const color = state === "whole" ? wholeLamps[kind] : lampColors[state];
  return { at, size, color, finish: state === "spent" ? "plain" : "lamp" };
}

/** Four crossed boxes make an eight-sided drum, which stands or lies across. */
function prism(part: Omit<HazardPart, "size">, width: number, length: number, lying = false): HazardPart[] {
  const face = width * Math.tan(Math.PI / 8);
  return upTo(4).map((index) => {
    const angle = (index * Math.PI) / 4;
    if (lying) return { ...part, size: [length, width, face], turn: turned(angle) };
    return { ...part, size: [width, length, face], turn: turned(0, angle) };
  });
}

function lineOfLight(points: readonly Triple[], width: number, color: number): HazardPart[] {
  return points.slice(1).map((end, index) => {
    const rod = new Object3D();
    const length = layBetween(rod, new Vector3(...points[index]), new Vector3(...end));
    return { at: rod.position.toArray(), size: [width, length, width], color, turn: rod.quaternion, finish: "lamp" };
  });
}

/** Painted like the drums. It stands taller than the wreck's roof, which lies between it and the camera. */
function fuelTank(state: HazardState): HazardPart[] {
  const { height, forward, length, width, color } = tankConfig;
  if (state === "spent") return [{ at: [0, 0.03, 1.6], size: [6.4, 0.01, 6.4], color: 0x1f1c1a, finish: "soot" }];
  return [
    ...prism({ at: [0, height, forward], color, finish: "tank" }, width, length, true),
    ...sides.flatMap((side): HazardPart[] => [
      { at: [0.55 * side, 0.75, forward], size: [0.12, 0.6, 0.7], color: 0x252e2c }, // cradle
      { at: [0.55 * side, 1.47, forward + 0.75], size: [0.1, 0.05, 1], color: 0x252e2c, turn: turned(0.1) }, // stay
    ]),
    lamp("wreck", state, [0, height + width / 2, forward], [0.2, 0.12, 0.2]),
  ];
}

/** Lightning from the cabinet's face to the edge of its reach. */
function arc(index: number): HazardPart[] {
  const { count, kinks, reach, fan, jag, width, color } = arcConfig;
  const points = upTo(kinks + 1).map((kink): Triple => {
    const share = kink / kinks;
    const aside = kink === 0 ? 0 : jag * (-1) ** kink * (1 + 0.6 * Math.sin(5 * kink + 3 * index));
    const point = new Vector3(aside, 1.4 - 1.25 * share + 0.4 * aside, 0.2 + (reach - 0.2) * share);
    return point.applyQuaternion(turned(0, fan * (index - (count - 1) / 2))).toArray();
  });
  return lineOfLight(points, width, color);
}

function powerCabinet(state: HazardState): HazardPart[] {
  const door: HazardPart =
    state === "spent"
      ? { at: [0.45, 0.3, 0.38], size: [1.1, 1.5, 0.07], color: 0x485957, turn: turned(1.1) }
      : { at: [0, 1.13, 0.13], size: [1.2, 1.7, 0.1], color: state === "armed" ? 0x645d49 : 0x647573, finish: "bolt" };
  return [
    { at: [0, 1.12, -0.03], size: [1.4, 1.92, 0.18], color: 0x344447, finish: state === "spent" ? "plain" : "stripes" },
    { at: [0, 1.14, 0.075], size: [1.15, 1.66, 0.04], color: 0x101d20 },
    door,
    ...upTo(4).map((bar) => lamp("power", state, [-0.3 + 0.2 * bar, 1.22, 0.2], [0.06, 0.62, 0.04])),
    lamp("power", state, [0, 1.82, 0.21], [0.58, 0.16, 0.03]),
    ...(state === "armed" ? upTo(arcConfig.count).flatMap(arc) : []),
  ];
}

/** It hangs clear of the wall, so that it shows from the side too. */
function bell(silenced: boolean): HazardPart[] {
  const { top, forward, tier, widths } = bellConfig;
  const metal = silenced ? ({ color: 0x6b5a38 } as const) : ({ color: 0xe0ac3c, finish: "brass" } as const);
  return [
    { at: [0, top + tier, forward / 2], size: [0.08, 0.12, forward + 0.1], color: 0x252e2c }, // bracket
    { at: [0, top - tier * (widths.length + 1), forward], size: [0.16, 0.4, 0.16], ...metal }, // clapper
    ...widths.flatMap((width, index) => prism({ at: [0, top - tier * index, forward], ...metal }, width, tier)),
  ];
}

/** To either side of the bell, in the colour of the decoy's noise. */
function soundWaves(): HazardPart[] {
  const { radii, height, pieces, bend, color } = soundConfig;
  const wave = (side: number, radius: number) =>
    upTo(pieces + 1).map((joint): Triple => {
      const angle = bend * (joint - pieces / 2);
      return [side * radius * Math.cos(angle), height + radius * Math.sin(angle), bellConfig.forward];
    });
  return sides.flatMap((side) => radii.flatMap((radius) => lineOfLight(wave(side, radius), 0.05, color)));
}

/** Behind the slats the shop is boarded up: a fallen shutter opens no way in. */
function shopShutter(state: HazardState): HazardPart[] {
  const fallen = state === "ringing" || state === "spent";
  const size = [1.78, 0.23, 0.05] as const;
  const slat = (index: number): HazardPart =>
    fallen
      ? { at: [0, 0.08 + 0.025 * index, 0.35 + 0.05 * index], size, color: 0x363b3b, turn: turned(1.2) }
      : { at: [0, 0.2 + 0.28 * index, 0.08], size, color: 0x8b8e84 };
  const board = (index: number): HazardPart => ({
    at: [0, 0.3 + 0.38 * index, 0.07],
    size: [1.85, 0.3, 0.05],
    color: index % 2 ? 0xb08d62 : 0x977650,
    turn: turned(0, 0, 0.06 * Math.sin(2.4 * index)),
  });
  return [
    { at: [0, 1.25, -0.02], size: [1.95, 2.45, 0.13], color: 0x2d3436 },
    ...upTo(8).map(slat),
    lamp("alarm", state, [0.62, 2.27, 0.2], [0.28, 0.28, 0.18]),
    ...bell(state === "spent"),
    ...(fallen ? upTo(6).map(board) : []),
    ...(state === "armed" || state === "ringing" ? soundWaves() : []),
  ];
}

function inEveryState(build: (state: HazardState) => HazardPart[]): Record<HazardState, HazardPart[]> {
  return { whole: build("whole"), armed: build("armed"), ringing: build("ringing"), spent: build("spent") };
}

export const hazardParts = {
  wreck: inEveryState(fuelTank),
  power: inEveryState(powerCabinet),
  alarm: inEveryState(shopShutter),
} as const;
