import type { RunState } from "../../core/run-state";
import type { Obstacle, Roof } from "../../core/street/district-layout";
import { isMissionOpen } from "../../missions/framework";
import type { GameUi } from "../ui";
import { type Brush, box, brushOf, mapSize, pixelsPerMetre, stamp } from "./map-figures";
import { drawMarks } from "./map-marks";

const colors = { ground: "#27362f", road: "#526158", grid: "#91ab9250", wall: "#192c33", edge: "#afc2b54a" } as const;
// In px.
const roadWidths = { down: 36, across: 28 } as const;
const gridStep = 22;

function paintBase(layer: HTMLCanvasElement, obstacles: readonly Obstacle[]): void {
  layer.width = layer.height = mapSize;
  const brush = brushOf(layer);
  brush.fillStyle = colors.ground;
  brush.fillRect(0, 0, mapSize, mapSize);
  brush.fillStyle = colors.road;
  brush.fillRect((mapSize - roadWidths.down) / 2, 0, roadWidths.down, mapSize);
  brush.fillRect(0, (mapSize - roadWidths.across) / 2, mapSize, roadWidths.across);
  paintGrid(brush);
  for (const obstacle of obstacles) {
    const shape = box(obstacle.w * pixelsPerMetre, obstacle.d * pixelsPerMetre);
    stamp(brush, obstacle, [{ shape, fill: colors.wall, outline: colors.edge, width: 1 }]);
  }
}

function paintGrid(brush: Brush): void {
  brush.fillStyle = colors.grid;
  for (let at = gridStep; at < mapSize; at += gridStep) {
    brush.fillRect(at, 0, 1, mapSize);
    brush.fillRect(0, at, mapSize, 1);
  }
}

/** Paints what never moves, once for a district. */
export function setMap(this: GameUi, obstacles: readonly Obstacle[], roofs: readonly Roof[] = this.mapRoofs): void {
  this.mapRoofs = roofs;
  this.rescueRoute = null;
  paintBase(this.mapLayer, obstacles);
  this.mapReady = true;
}

/** Three marks share a place in it. */
function showLegend(ui: GameUi, { convoy, wardenCure, rescue }: RunState): void {
  const convoyShown = ui.show("map-convoy", isMissionOpen(convoy));
  const cureShown = ui.show("map-cure", isMissionOpen(wardenCure) && !isMissionOpen(rescue));
  ui.show("map-survivor", !convoyShown && !cureShown);
}

export function drawMap(this: GameUi, run: RunState): void {
  showLegend(this, run);
  if (!this.mapReady) this.setMap([]);
  const brush = brushOf(this.el("minimap"));
  brush.drawImage(this.mapLayer, 0, 0);
  drawMarks(brush, run, this.mapRoofs, this.rescueRoute);
}
