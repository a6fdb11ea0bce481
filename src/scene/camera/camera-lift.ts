import { Box3, MathUtils, Ray, Vector3 } from "three";
import { type Point, planarDistance, pointAlong } from "../../core/geometry";
import { leaningMargin } from "../../core/street/access-grid";
import { isWithinAny } from "../../core/street/district-layout";
import { type CameraObstacle, isInAlley } from "../../core/street/street-view";
import { cameraOffset } from "./street-camera";

const liftConfig = {
  alley: 0.55,
  steps: [0, 0.35, 0.55, 0.8],
  highest: 0.94,
  foresight: 0.55, // it rises higher only for who is hidden already: the house before him has opened by then
  leastFall: 0.22, // for a smaller one the view doesn't sway
  probeEvery: 0.18, // s
  hold: 1.25, // s without such a high lift before a lower one is taken
  riseRate: 8, // 1/s
  fallRate: 2.5,
} as const;
const sightConfig = { heroHeight: 1.3, objectiveHeight: 0.8, margin: 0.12, from: 0.015, to: 0.985 } as const;

/** Houses may hide two of these places round the hero. Behind more, somebody could come upon him unseen. */
const nearbyConfig = { places: 8, reach: 5, mostHidden: 2, houseHeight: 3 } as const; // m
const nearbyPlaces = Array.from({ length: nearbyConfig.places }, (_, place) =>
  pointAlong({ x: 0, z: 0 }, (place / nearbyConfig.places) * 2 * Math.PI, nearbyConfig.reach),
);

/** Metres within which the camera and the cutaway keep the objective in view. */
export const objectiveReach = 12;

/** Hides whoever is behind it, as a wall does, but makes no alley. Whether it stops anybody is the obstacles' business. */
export interface CameraScreen extends CameraObstacle {
  /** The height at which it begins, so that one may be seen under it. */
  readonly base: number;
}

/** What may stand in the way. */
interface Hindrances {
  obstacles: readonly CameraObstacle[];
  screens?: readonly CameraScreen[];
}

/** What the camera has to see, and what may stand in the way. */
export interface Sightlines extends Hindrances {
  /** The camera shows what matters, and not only the hero. */
  automatic: boolean;
  objective?: Point;
}

const up = new Vector3(0, 1, 0);
const sight = new Ray();
const box = new Box3();
const entry = new Vector3();
const eye = new Vector3();
const seen = new Vector3();

/** The unit direction from the focus to a camera that is raised towards straight down by `lift`. */
export function liftedDirection(lift: number, out: Vector3): Vector3 {
  return out.copy(cameraOffset).normalize().lerp(up, lift).normalize();
}

function isSightBlocked({ x, z, w, d, height }: CameraObstacle, base: number, reach: number): boolean {
  const { margin } = sightConfig;
  box.min.set(x - w / 2 - margin, base, z - d / 2 - margin);
  box.max.set(x + w / 2 + margin, height, z + d / 2 + margin);
  if (box.containsPoint(sight.origin)) return true;
  return sight.intersectBox(box, entry) !== null && entry.distanceTo(sight.origin) <= reach;
}

/** The line's very ends don't count: the hero may lean on a wall. */
function isHiddenFrom(viewpoint: Vector3, point: Vector3, { obstacles, screens = [] }: Hindrances): boolean {
  const { from, to } = sightConfig;
  const reach = point.distanceTo(viewpoint) * (to - from);
  sight.origin.lerpVectors(point, viewpoint, from);
  sight.lookAt(viewpoint);
  return (
    obstacles.some((wall) => !wall.low && isSightBlocked(wall, 0, reach)) ||
    screens.some((screen) => isSightBlocked(screen, screen.base, reach))
  );
}

/** Whether houses hide so much of the ground round the hero that somebody could come upon him unseen. */
function couldBeSurprised(hero: Point, houses: Hindrances): boolean {
  const { margin, heroHeight } = sightConfig;
  let hidden = 0;
  for (const { x, z } of nearbyPlaces) {
    seen.set(hero.x + x, heroHeight, hero.z + z);
    if (isWithinAny(houses.obstacles, seen.x, seen.z, margin) || !isHiddenFrom(eye, seen, houses)) continue;
    if (++hidden > nearbyConfig.mostHidden) return true;
  }
  return false;
}

/** The least lift from which the hero and his objective are seen, and what matters next: who comes, and he a stride on. */
function requiredLift(
  hero: Point,
  stride: Point,
  focus: Vector3,
  distance: number,
  lines: Sightlines,
  inAlley: boolean,
): number {
  const { automatic, obstacles, objective } = lines;
  const isHidden = ({ x, z }: Point, height: number) => isHiddenFrom(eye, seen.set(x, height, z), lines);
  const houses = { obstacles: obstacles.filter(({ height }) => height >= nearbyConfig.houseHeight) };
  const goal = objective && planarDistance(objective, hero) <= objectiveReach ? objective : undefined;
  const next = { x: hero.x + stride.x, z: hero.z + stride.z };
  const clearLift = liftConfig.steps.find((lift) => {
    if (inAlley && lift < liftConfig.alley) return false;
    liftedDirection(lift, eye).multiplyScalar(distance).add(focus);
    if (isHidden(hero, sightConfig.heroHeight) || (goal && isHidden(goal, sightConfig.objectiveHeight))) return false;
    if (lift >= liftConfig.foresight) return true;
    if (automatic && couldBeSurprised(hero, houses)) return false;
    eye.x += stride.x;
    eye.z += stride.z;
    return !isHidden(next, sightConfig.heroHeight);
  });
  return clearLift ?? liftConfig.highest;
}

/** Raises the camera while something would hide the hero or the objective. */
export class VisibilityLift {
  lift = 0; // 1 is straight down
  alley = false;
  private requested = 0;
  private readonly probed: Point = { x: 0, z: 0 }; // where the hero was at the last probe
  private scan = 0; // seconds to the next probe
  private hold = 0;

  reset(): void {
    this.lift = this.requested = this.scan = this.hold = 0;
    this.alley = false;
  }

  update(
    hero: Point,
    focus: Vector3,
    distance: number,
    dt: number,
    lines: Sightlines,
    snap: boolean,
    reduced: boolean,
  ): number {
    if (!Number.isFinite(dt) || dt < 0 || (dt === 0 && !snap)) return this.lift;
    this.scan -= dt;
    if (snap || this.scan <= 0) {
      this.scan = liftConfig.probeEvery;
      this.alley = isInAlley(hero, lines.obstacles);
      const { probed } = this;
      // By the next probe he is as far again, if no wall stops him: a view that rose only then would show a roof first.
      const stride = { x: hero.x - probed.x, z: hero.z - probed.z };
      const isStopped = isWithinAny(lines.obstacles, hero.x + stride.x, hero.z + stride.z, leaningMargin);
      if (snap || isStopped) stride.x = stride.z = 0;
      const needed = requiredLift(hero, stride, focus, distance, lines, this.alley);
      probed.x = hero.x;
      probed.z = hero.z;
      const canSink = needed <= this.requested - liftConfig.leastFall;
      if (!canSink) this.hold = liftConfig.hold;
      if (needed >= this.requested || this.hold <= 0) this.requested = needed;
    }
    this.hold = Math.max(0, this.hold - dt);
    const rate = this.requested > this.lift ? liftConfig.riseRate : liftConfig.fallRate;
    this.lift = snap || reduced ? this.requested : MathUtils.damp(this.lift, this.requested, rate, dt);
    return this.lift;
  }
}
