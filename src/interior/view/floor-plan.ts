import type { Point } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import { interiorObjective } from "../objective";
import { type InteriorPoint, interiorExit, interiorWalls, isUpstairs } from "../plan";
import type { InteriorState } from "../record";

export const planSize = { width: 360, height: 300 } as const; // px
const planScale = { x: 10, z: 6 } as const; // px/m; north is up
const thinnestWall = 2; // px
const sameFloor = 1; // m
const planColors = {
  ground: "#10201e",
  wall: "#758e86",
  route: "#a0f8d5",
  exit: "#76c8ec",
  objective: "#f1d478",
  survivor: "#f2a66a",
  hero: "#f2fff8",
} as const;

const across = (x: number) => planSize.width / 2 + planScale.x * x;
const down = (z: number) => planSize.height / 2 + planScale.z * z;

function dot(brush: CanvasRenderingContext2D, { x, z }: Readonly<Point>, color: string, radius = 4): void {
  brush.fillStyle = color;
  brush.beginPath();
  brush.arc(across(x), down(z), radius, 0, 2 * Math.PI);
  brush.fill();
}

function drawWalls(brush: CanvasRenderingContext2D, floor: number): void {
  brush.fillStyle = planColors.wall;
  for (const { x, z, w, d } of interiorWalls(floor)) {
    const width = Math.max(thinnestWall, planScale.x * w);
    const depth = Math.max(thinnestWall, planScale.z * d);
    brush.fillRect(across(x) - width / 2, down(z) - depth / 2, width, depth);
  }
}

function drawHero(brush: CanvasRenderingContext2D, { x, z, yaw }: InteriorState): void {
  brush.save();
  brush.translate(across(x), down(z));
  brush.rotate(-yaw);
  brush.fillStyle = planColors.hero;
  brush.beginPath();
  brush.moveTo(0, -8);
  brush.lineTo(5, 6);
  brush.lineTo(-5, 6);
  brush.fill();
  brush.restore();
}

/** The hero's floor, with his way to the next point. */
export function drawFloorPlan(
  brush: CanvasRenderingContext2D,
  run: RunState,
  interior: InteriorState,
  next: Readonly<InteriorPoint>,
): void {
  const isOnFloor = ({ y }: Readonly<InteriorPoint>) => Math.abs(y - interior.y) <= sameFloor;
  const objective = interiorObjective(run)?.point;
  brush.fillStyle = planColors.ground;
  brush.fillRect(0, 0, planSize.width, planSize.height);
  drawWalls(brush, isUpstairs(interior.y) ? 1 : 0);

  brush.strokeStyle = planColors.route;
  brush.lineWidth = 3;
  brush.setLineDash([5, 4]);
  brush.beginPath();
  brush.moveTo(across(interior.x), down(interior.z));
  brush.lineTo(across(next.x), down(next.z));
  brush.stroke();

  dot(brush, interiorExit, planColors.exit);
  dot(brush, next, planColors.route);
  if (objective && isOnFloor(objective)) dot(brush, objective, planColors.objective, 5);
  if (interior.joined && isOnFloor(interior.patient)) dot(brush, interior.patient, planColors.survivor);
  drawHero(brush, interior);
}
