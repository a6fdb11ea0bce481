// npm run plan <scene>: a moment of tests/scenes.ts from above (x to the right, z down), as shots/plan-<scene>.png.
import { mkdirSync } from "node:fs";
import sharp from "sharp";
import { createHeadlessGame } from "../src/app/quiet/headless";
import type { Point } from "../src/core/geometry";
import type { RunState } from "../src/core/run-state";
import { type Obstacle, townEdge } from "../src/core/street/district-layout";
import { enemyKindTable, isHostile } from "../src/core/tables";
import { scenes } from "../tests/scenes";

const planConfig = { reach: 53, edge: townEdge, gridStep: 10, pixels: 1272 } as const; // m, but for the pixels
const ink = {
  ground: "#161c1f",
  grid: "#283236",
  wall: "#66757c",
  hero: "#ffffff",
  enemy: "#f0604f",
  harmless: "#c792ea",
  pickup: "#6fe08f",
  text: "#c5d0d4",
} as const;

const box = ({ x, z, w, d }: Obstacle) =>
  `<rect x="${x - w / 2}" y="${z - d / 2}" width="${w}" height="${d}" fill="${ink.wall}"/>`;
const dot = ({ x, z }: Point, radius: number, color: string) =>
  `<circle cx="${x}" cy="${z}" r="${radius}" fill="${color}"/>`;
const label = ({ x, z }: Point, text: string, color: string = ink.text) =>
  `<text x="${x}" y="${z}" fill="${color}" font-size="1.2" text-anchor="middle">${text}</text>`;
const nameTag = ({ x, z }: Point, text: string, color: string) => label({ x, z: z - 1.1 }, text, color);

function groundMarks(): string[] {
  const { edge, gridStep } = planConfig;
  const marks = [
    `<rect x="${-edge}" y="${-edge}" width="${2 * edge}" height="${2 * edge}" fill="none" stroke="${ink.wall}" stroke-width="0.3"/>`,
  ];
  for (let at = -Math.floor(edge / gridStep) * gridStep; at < edge; at += gridStep) {
    marks.push(`<path d="M${at} ${-edge}V${edge}M${-edge} ${at}H${edge}" stroke="${ink.grid}" stroke-width="0.1"/>`);
    marks.push(label({ x: at, z: edge + 2 }, `x ${at}`), label({ x: -edge - 2.2, z: at + 0.4 }, `z ${at}`));
  }
  return marks;
}

function runMarks({ player, zombies, pickups }: RunState): string[] {
  return [
    ...pickups.flatMap((pickup) => [dot(pickup, 0.4, ink.pickup), nameTag(pickup, pickup.kind, ink.pickup)]),
    ...zombies.map((enemy) =>
      dot(enemy, 0.37 * enemyKindTable[enemy.kind].size, isHostile(enemy) ? ink.enemy : ink.harmless),
    ),
    ...zombies.filter(({ kind }) => kind !== "walker").map((enemy) => nameTag(enemy, enemy.kind, ink.enemy)),
    dot(player, 0.6, ink.hero),
    nameTag(player, "Rovan", ink.hero),
  ];
}

/** Gates, racks and drums stand or not by the run, so a game has to take it up. */
function wallsOf(run: RunState): Obstacle[] {
  const game = createHeadlessGame({ district: run.district });
  game.state = run;
  game.buildPhysics();
  return game.navigationObstacles;
}

function drawPlan(name: string, run: RunState): string {
  const { reach, pixels } = planConfig;
  const title = `${name}: ${run.phase}, wave ${run.wave + 1}, ${run.time.toFixed(1)} s, ${run.zombies.length} enemies`;
  const marks = [...groundMarks(), ...wallsOf(run).map(box), ...runMarks(run), label({ x: 0, z: 2.5 - reach }, title)];
  const view = `${-reach} ${-reach} ${2 * reach} ${2 * reach}`;
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${pixels}" height="${pixels}" viewBox="${view}" font-family="sans-serif">${marks.join("")}</svg>`;
}

const scene = Object.entries(scenes).find(([name]) => name === process.argv[2]);
if (scene) {
  const [name, play] = scene;
  const path = `shots/plan-${name}.png`;
  mkdirSync("shots", { recursive: true });
  await sharp(Buffer.from(drawPlan(name, play())))
    .flatten({ background: ink.ground })
    .toFile(path);
  console.log(path);
} else {
  console.error(`Name a scene: ${Object.keys(scenes).join(", ")}`);
  process.exitCode = 1;
}
