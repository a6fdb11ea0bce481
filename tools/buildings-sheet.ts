// Views inside one building side by side, without the HUD. Open a scene of tests/scenes.ts that is inside.
import type { WeaponKind } from "../src/core/tables";
import type { BreachView } from "../src/interior/breach-view";
import type { InteriorState } from "../src/interior/record";
import type { Tab } from "./browser/tab";
import { showPicture } from "./effects-sheet";

const sheetConfig = { columns: 2, width: 640, height: 360 } as const; // px of a tile

interface InteriorView {
  /** Where the hero stands and looks, and whatever else differs from a quiet moment. */
  state?: Partial<InteriorState>;
  weapon?: WeaponKind;
  /** What has just happened, and the seconds since. */
  event?: "shot" | "throw" | "finish" | "blast";
  after?: number;
}

/** The hero at a spot, looking at another; both are on the floor unless told otherwise. */
function looking(x: number, y: number, z: number, toX: number, toZ: number, pitch = -0.06): InteriorView {
  return { state: { x, y, z, yaw: Math.atan2(x - toX, z - toZ), pitch } };
}

const rooms: readonly InteriorView[] = [
  looking(-4, 0, 10.5, 0, 0),
  looking(4.5, 0, -2, -9, -11),
  looking(-9.5, 0, -10.5, 3, -1),
  looking(-2.5, 4.2, 0.5, -8, -10),
  looking(4.5, 4.2, -9, -3, 8),
  looking(0, 4.2, -20.5, 0, -40, -0.14),
  looking(7.8, 0, 11, 7.8, 0, 0.25),
  looking(7.8, 4.2, -11, 7.8, 0, -0.45),
];

const inCorner = looking(-4, 0, 10.5, 0, 0).state;
const hands: readonly InteriorView[] = [
  { state: inCorner, weapon: "rifle" },
  { state: inCorner, weapon: "chainsaw" },
  { state: inCorner, weapon: "saber" },
  { state: { ...inCorner, reload: 0.575 }, weapon: "machinegun" },
  { state: inCorner, weapon: "shotgun", event: "shot", after: 0.01 },
  { state: inCorner, weapon: "axe", event: "shot", after: 0.12 },
  { state: inCorner, weapon: "rifle", event: "throw", after: 0.2 },
  { state: { ...inCorner, scope: true }, weapon: "rifle" },
  { state: inCorner, weapon: "sword", event: "finish", after: 1 },
  { state: inCorner, weapon: "rocket" },
  { state: inCorner, weapon: "plasma", event: "blast", after: 0.1 },
  { state: inCorner, weapon: "plasma", event: "blast", after: 0.25 },
];

/** Runs in the page, and sees nothing of this file but its arguments. */
function drawViews(
  { run, interior, screen: { scene } }: BreachView,
  canvas: HTMLCanvasElement,
  views: readonly InteriorView[],
  [columns, width, height]: readonly [number, number, number],
): string {
  if (!interior) throw new Error("The hero is in no building");
  const sheet = document.createElement("canvas");
  sheet.width = columns * width;
  sheet.height = Math.ceil(views.length / columns) * height;
  const brush = sheet.getContext("2d");
  const before = structuredClone(interior);
  views.forEach(({ state, weapon = "rifle", event, after = 0 }, index) => {
    Object.assign(interior, structuredClone(before), state);
    run.player.weapon = weapon;
    scene.routeTarget = { x: interior.x, y: interior.y, z: interior.z };
    for (let frame = 0; frame < 20; frame++) scene.update(run, 0.05);
    const at = (distance: number) => ({
      x: interior.x - distance * Math.sin(interior.yaw),
      y: 1.3,
      z: interior.z - distance * Math.cos(interior.yaw),
    });
    const ahead = at(2);
    if (event === "shot") scene.shot(weapon, ahead, ahead, false);
    if (event === "throw") scene.throwGrenade();
    if (event === "blast") scene.explosion(at(4), 1.5);
    if (event === "finish") {
      const [victim] = interior.enemies;
      Object.assign(victim, { x: ahead.x, z: ahead.z, height: interior.y, hp: 0, angle: interior.yaw });
      scene.finish(victim, weapon);
    }
    for (let left = after; left > 0; left -= 0.05) scene.update(run, Math.min(left, 0.05));
    scene.draw();
    brush?.drawImage(canvas, (index % columns) * width, Math.floor(index / columns) * height, width, height);
  });
  return sheet.toDataURL();
}

/** Leaves the tab showing nothing but the sheet. */
async function showViews(tab: Tab, views: readonly InteriorView[]): Promise<void> {
  const { page } = tab;
  await tab.until(() => window.game.breachView && !window.game.breachOpening);
  const { columns, width, height } = sheetConfig;
  const size = JSON.stringify([columns, width, height]);
  const sheet = await page.evaluate(
    `(${drawViews})(game.breachView, game.graphics.renderer.domElement, ${JSON.stringify(views)}, ${size})`,
  );
  await showPicture(tab, sheet, [columns * width, Math.ceil(views.length / columns) * height]);
}

/** Both floors, the view from the roof, and the stairs from both ends. */
export const showRooms = (tab: Tab) => showViews(tab, rooms);
/** The hands on their weapons, at rest and at work. */
export const showHands = (tab: Tab) => showViews(tab, hands);
