// The props and marks of a fight side by side, each cut from the game's own picture with the hero beside it.
// Tiles carry only numbers, and the key goes to the console: ask somebody what each is before showing it.
import type { Enemy } from "../src/combat/enemies/enemy";
import type { WrackfenGame } from "../src/core/game";
import type { Point } from "../src/core/geometry";
import type { PickupKind, WeaponKind } from "../src/core/tables";
import type { Tab } from "./browser/tab";

/**
 * A tile marked wide cuts 922 by 720 px out of the game's picture instead of 384 by 300, and both
 * shrink or copy into the same slot.
 */
const sheetConfig = { columns: 5, width: 384, height: 300, wideCut: 2.4 } as const; // px of a tile; its multiple
const crateKinds: readonly PickupKind[] = ["health", "shield", "grenade", "bomb", "helicopter", "plane", "shotgun"];

interface Showing extends Point {
  angle?: number; // the way it faces, where the hero has to stand before it
  wide?: boolean; // shown smaller, so that its ring fits
}

/**
 * Puts something into a fresh, empty street and answers where it is; `spot` is open road.
 * It runs in the page, so it sees nothing of this file but its `detail`.
 */
export type Stage<Detail> = (game: WrackfenGame, spot: Point, detail: Detail) => Showing | undefined;

/** What a tile shows, and the source of the call that stages it. */
export type Exhibit = readonly [name: string, staging: string];

/** The source of a call that stages one tile. */
export function exhibit<Detail>(stage: Stage<Detail>, detail?: Detail): string {
  // The stage goes over as source text and its detail as JSON, so a stage may use nothing from its
  // surroundings and a detail must survive JSON. Without a detail the text reads "undefined", and
  // the stage gets just that. The names game and spot stay free here; the arrow functions that
  // showSheet writes around this source bind them.
  return `(${stage})(game, spot, ${JSON.stringify(detail)})`;
}

/**
 * "threatened" is no phase of a drum: it is a sealed one whose id is also in the game's
 * fuelThreats, so the id added there must be the drum's own.
 */
const drum: Stage<"sealed" | "threatened" | "burning" | "spent"> = (game, spot, look) => {
  game.state.fuelDrums = [{ id: 1, ...spot, hp: 1, phase: look === "threatened" ? "sealed" : look, fuse: 0.5 }];
  if (look === "threatened") game.fuelThreats.add(1);
  return { ...spot, wide: look === "threatened" || look === "burning" };
};

/**
 * Hazards stand where the district has them, so the spot goes unused and the second site of the
 * kind is taken; the district needs at least two. The look is written to the scenery prop with the
 * site's id, in a state that drawSheet clones anew for each tile.
 */
const hazard: Stage<[kind: string, state: string]> = ({ state, hazardSites }, _, [kind, look]) => {
  const site = hazardSites.filter((site) => site.kind === kind)[1];
  const prop = state.scenery?.props.find(({ id }) => id === site.id);
  if (prop) Object.assign(prop, { fuse: look === "armed" ? 0.2 : 0, spent: look === "spent" });
  // A wreck gives no angle, which makes drawSheet place the hero by its fixed offset instead of in
  // front of the thing.
  return { ...site, angle: kind === "wreck" ? undefined : site.angle, wide: look === "armed" && site.radius > 0 };
};

/**
 * The order names its commander by id, so the founder pushed beside the walker must carry that id,
 * 2, and the walker another one.
 */
const flankOrder: Stage<Enemy> = ({ state }, spot, walker) => {
  const order = { commander: 2, x: spot.x + 2, z: spot.z + 3, time: 5.5 };
  state.zombies.push(
    { ...walker, x: spot.x + 1.5, z: spot.z - 1.5, order },
    { ...walker, id: order.commander, kind: "founder", x: spot.x - 2, z: spot.z - 1.5 },
  );
  return spot;
};

const bossMark: Stage<void> = ({ state }, spot) => {
  state.bossArrival = { ...spot, time: 1 };
  return spot;
};

const decoy: Stage<void> = ({ state }, spot) => {
  state.distraction = { remaining: 1, age: 0.85, ...spot, fromX: 0, fromZ: 0, ids: [] };
  return spot;
};

/**
 * The chain's attack names its target by id and also holds the end point, so the brute keeps the
 * walker's id and stands exactly at that end.
 */
const holyChain: Stage<Enemy> = (game, spot, walker) => {
  const end = { x: spot.x + 2.5, z: spot.z - 1 };
  const attack = { target: walker.id, ...end, elapsed: 0.4, struck: true };
  game.state.zombies.push({ ...walker, ...end, kind: "brute" });
  game.state.player.vehicle = { kind: "motorcycle", armor: 100, time: 20, chain: { cooldown: 5, scan: 0, attack } };
  return spot;
};

/**
 * The throw starts 2.5 to the left and 1.5 along z from the spot, which is where drawSheet puts
 * the hero when a stage gives no angle. Change one and the other must follow.
 */
const ordnance: Stage<"grenade" | "bomb" | "rocket"> = (game, spot, kind) => {
  const thrower = { fromX: spot.x - 2.5, fromZ: spot.z + 1.5 };
  game.blasts.push({
    kind,
    ...spot,
    ...thrower,
    radius: kind === "bomb" ? 9 : 6,
    damage: 0,
    time: 0.2,
    duration: 0.75,
  });
  return spot;
};

/**
 * These effects go straight to the graphics and not into the state. The frame drawn later passes
 * no time, so the stage itself has to move them on, here by 0.3 s.
 */
const strike: Stage<"slam" | "acid" | "summon"> = ({ graphics }, spot, kind) => {
  graphics.enemyStrike(kind, spot.x, spot.z, 3);
  graphics.update(0.3, 0);
  return spot;
};

const airStrike: Stage<void> = (game, spot) => {
  game.blasts.push({ kind: "air", ...spot, radius: 5, damage: 0, time: 0.12 });
  return spot;
};

/**
 * A rocket gets its own explosion and the plain impact on top; fuel gets only its own, over two
 * points 3 apart; the other two kinds are an impact alone.
 */
const explosion: Stage<["blast" | "cleansing" | "rocket" | "fuel", number]> = ({ graphics }, spot, [kind, seconds]) => {
  const { x, z } = spot;
  if (kind === "rocket") graphics.rocketExplosion(x, z, 4);
  if (kind === "fuel") graphics.fuelExplosion(x, z, [spot, { x: x + 3, z }]);
  if (kind !== "fuel") graphics.impact(x, z, kind === "cleansing");
  graphics.update(seconds, 0);
  return { ...spot, wide: true };
};

/** From where the hero will stand. */
const shot: Stage<WeaponKind> = ({ state, graphics }, spot, weapon) => {
  const [fromX, fromZ] = [spot.x - 2.5, spot.z + 1.5];
  state.player.weapon = weapon;
  // The hero is drawn at his later place already here, since drawSheet moves him only after the
  // stage has returned and the muzzle flash is asked for before that.
  graphics.renderPlayer({ ...state.player, x: fromX, z: fromZ }, 0, false, false, [], 0);
  // The angle from the hero to the spot, with x as the sine's side: 2.5 across and -1.5 along z
  // give about 2.11 rad. The shot below runs on past the spot to the same distance behind it.
  graphics.muzzle(undefined, Math.atan2(2.5, -1.5));
  if (weapon === "plasma") graphics.plasmaBolt(fromX + 0.7, fromZ - 0.4, spot.x + 2.5, spot.z - 1.5);
  else graphics.bullet(fromX + 0.7, fromZ - 0.4, spot.x + 2.5, spot.z - 1.5, 0xffd58b);
  graphics.update(0.03, 0);
  return spot;
};

/**
 * The same object goes into the state and to hitEnemy, so the enemy drawn is the one that was
 * struck. "plain" sets neither of the two flags that "blunted" and "exposed" stand for.
 */
const hit: Stage<[Enemy, WeaponKind, "blunted" | "exposed" | "plain"]> = (game, spot, [walker, weapon, effect]) => {
  const { state, graphics } = game;
  const struck = { ...walker, ...spot };
  state.player.weapon = weapon;
  state.zombies.push(struck);
  graphics.renderPlayer(state.player, 0, false, false, [], 0);
  graphics.hitEnemy(struck, effect === "blunted", false, effect === "exposed");
  graphics.update(0.03, 0);
  return spot;
};

const crate: Stage<PickupKind> = ({ state, graphics }, spot, kind) => {
  graphics.syncPickups([]); // or the last tile's crate, which had the same id, would stay
  state.pickups = [{ id: 1, kind, ...spot, age: 0 }];
  return spot;
};

/**
 * A district without a shortcut answers undefined here, and drawSheet then stops with an error
 * that names the tile.
 */
const alleyGate: Stage<boolean> = ({ state, shortcutLayout }, _, open) => {
  state.shortcut = { progress: open ? 4 : 2, open, discovered: true };
  return shortcutLayout && { ...shortcutLayout, angle: Math.PI / 2 };
};

/**
 * The warning flag lies on the game itself, and drawSheet does not put it back between tiles; the
 * racks are the last in the list.
 */
const stockRack: Stage<boolean> = (game, _, broken) => {
  game.state.kickRack = { broken };
  game.kickRackWarned = true;
  return game.kickRackLayout;
};

const hazardRows = (name: string, kind: string) =>
  ["whole", "armed", "spent"].map((look): [string, string] => [`${name}, ${look}`, exhibit(hazard, [kind, look])]);

/**
 * Stages spread this and override what they need. Its id is 1, which leaves 2 for the flank
 * order's commander.
 */
const bystander: Enemy = { id: 1, kind: "walker", x: 0, z: 0, angle: 0, hp: 1, maxHp: 1, hit: 0, attack: 9, seed: 0 };

const explosions = [
  ["blast", 0.1],
  ["blast", 0.3],
  ["blast", 0.7],
  ["cleansing", 0.2],
  ["rocket", 0.1],
  ["rocket", 0.4],
  ["rocket", 0.7],
  ["fuel", 0.3],
] as const;
const shots = ["rifle", "shotgun", "plasma"] as const;
const hits = [
  ["rifle", "plain"],
  ["shotgun", "plain"],
  ["plasma", "plain"],
  ["flamethrower", "plain"],
  ["axe", "plain"],
  ["rifle", "blunted"],
  ["rifle", "exposed"],
] as const;

/** A row is a tile. */
const exhibits: readonly Exhibit[] = [
  ["drum, sealed", exhibit(drum, "sealed")],
  ["drum, threatened", exhibit(drum, "threatened")],
  ["drum, burning", exhibit(drum, "burning")],
  ["drum, spent", exhibit(drum, "spent")],
  ...hazardRows("wreck", "wreck"),
  ...hazardRows("cabinet", "power"),
  ...hazardRows("shutter", "alarm"),
  ["flank order", exhibit(flankOrder, bystander)],
  ["boss's mark", exhibit(bossMark)],
  ["decoy", exhibit(decoy)],
  ["holy chain", exhibit(holyChain, bystander)],
  ["grenade", exhibit(ordnance, "grenade")],
  ["bomb", exhibit(ordnance, "bomb")],
  ["rocket", exhibit(ordnance, "rocket")],
  ["slam", exhibit(strike, "slam")],
  ["acid", exhibit(strike, "acid")],
  ["summons", exhibit(strike, "summon")],
  ["strike marker", exhibit(airStrike)],
  ...explosions.map(([kind, seconds]): Exhibit => [`${kind} after ${seconds} s`, exhibit(explosion, [kind, seconds])]),
  ...shots.map((weapon): Exhibit => [`shot, ${weapon}`, exhibit(shot, weapon)]),
  ...hits.map(([weapon, effect]): Exhibit => [`hit, ${weapon}, ${effect}`, exhibit(hit, [bystander, weapon, effect])]),
  ...crateKinds.map((kind): [string, string] => [`crate, ${kind}`, exhibit(crate, kind)]),
  ["alley gate, under repair", exhibit(alleyGate, false)],
  ["alley gate, open", exhibit(alleyGate, true)],
  ["stock rack, aimed at", exhibit(stockRack, false)],
  ["stock rack, broken", exhibit(stockRack, true)],
];

/** In the page: stops the frame loop, and draws one frame in which no time passes for each tile; answers a data URL. */
function drawSheet(stages: Stage<void>[], { columns, width, height, wideCut }: typeof sheetConfig): string {
  const { game } = window;
  const picture = document.querySelector<HTMLCanvasElement>("#game canvas");
  const sheet = document.createElement("canvas");
  const brush = sheet.getContext("2d", { willReadFrequently: true });
  // A canvas has one context for life, so this answers the one the game draws with, and the
  // scissor set on it holds for the game's own frames.
  const gl = picture?.getContext("webgl2");
  if (!picture || !gl || !brush) throw new Error("The page has no picture to cut from.");
  // Setting a canvas's size resets its brush, so font and colour come afterwards. The 53 tiles of
  // the full list make 11 rows, 3300 px high.
  sheet.width = columns * width;
  sheet.height = Math.ceil(stages.length / columns) * height;
  brush.font = "bold 20px Arial";
  brush.fillStyle = "#fff";
  game.page.requestFrame = () => {};
  // The bare street is cloned again for each tile, so whatever a stage changes in the state is
  // gone by the next one.
  const street = structuredClone({ ...game.state, zombies: [], pickups: [], fuelDrums: [] });
  gl.enable(gl.SCISSOR_TEST); // only the tile is drawn: software drawing is slow

  stages.forEach((stage, index) => {
    // Blasts and fuel threats are kept beside the state, so a new state alone would leave the last
    // tile's there.
    Object.assign(game, { state: structuredClone(street), blasts: [], fuelThreats: new Set() });
    game.graphics.clearEffects();
    const at = stage(game, { x: 2, z: 4.5 });
    if (!at) throw new Error(`The district has no place for tile ${index + 1}.`);
    const facing = at.angle;
    // With an angle, the hero stands 3.5 away in front of the thing but 0.5 rad off its axis, so
    // as not to be in line with it: angle 0 puts him 1.68 along x and 3.07 along z.
    const aside = facing === undefined ? [-2.5, 1.5] : [3.5 * Math.sin(facing + 0.5), 3.5 * Math.cos(facing + 0.5)];
    Object.assign(game.state.player, { x: at.x + aside[0], z: at.z + aside[1] });
    game.graphics.resetCamera();
    game.graphics.renderPlayer(game.state.player, 0, false, false, game.state.zombies, 0);
    // Asked only once the hero is placed and the camera reset, because the cut is centred on where
    // the thing appears in that view.
    const seen = game.graphics.screenPoint(at.x, at.z);
    const [across, down] = [width, height].map((side) => Math.round(at.wide ? side * wideCut : side));
    const x = Math.round(seen.x - across / 2);
    const y = Math.round(seen.y - down / 2);
    // WebGL counts y from the bottom, the 2D canvas from the top: in a picture 800 high, a cut of
    // 300 from y 200 starts at 300.
    gl.scissor(x, picture.height - y - down, across, down);
    game.frame(game.previousFrame);

    const left = (index % columns) * width;
    const top = Math.floor(index / columns) * height;
    // The copy follows the frame without a pause, since a WebGL canvas may lose its picture once
    // the browser has shown it; an await in between could leave tiles empty. The 3 px left over
    // separate the tiles.
    brush.drawImage(picture, x, y, across, down, left, top, width - 3, height - 3);
    brush.fillText(String(index + 1), left + 8, top + 24);
  });
  return sheet.toDataURL();
}

export function showEffectsSheet(tab: Tab): Promise<void> {
  return showSheet(tab, exhibits);
}

/** Leaves the tab showing nothing but one picture, given as a data URL. */
export async function showPicture({ page }: Tab, picture: unknown, [width, height]: [number, number]): Promise<void> {
  await page.goto("about:blank");
  await page.setViewportSize({ width, height });
  await page.setContent(`<body style="margin: 0; background: #000"><img style="display: block" src="${picture}">`);
}

/** Leaves the tab showing nothing but the sheet. */
export async function showSheet(tab: Tab, exhibits: readonly Exhibit[]): Promise<void> {
  const { page } = tab;
  const { columns, width, height } = sheetConfig;
  // Staging takes over the game's state and frames, so it waits until the graphics are prepared
  // and no deployment is under way.
  await tab.until(() => !window.game.graphics.preparing && !window.game.deploymentBusy);
  const stages = exhibits.map(([, staging]) => `(game, spot) => ${staging}`);
  // Inside the template the array of sources joins with commas, which makes the text an array of
  // functions for drawSheet.
  const sheet = await page.evaluate(`(${drawSheet})([${stages}], ${JSON.stringify(sheetConfig)})`);
  await showPicture(tab, sheet, [columns * width, Math.ceil(exhibits.length / columns) * height]);
  console.log(exhibits.map(([name], index) => `${index + 1} ${name}`).join("; "));
}
