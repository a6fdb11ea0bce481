import { homeRoles } from "../src/core/progress/home-contacts";
import { dayConditions, type WeatherConditions } from "../src/scene/light/day-cycle";
import { scenes } from "../tests/scenes";
import type { Tab, TabOptions } from "./browser/tab";
import { showHands, showRooms } from "./buildings-sheet";
import { showEffectsSheet } from "./effects-sheet";
import { filmSheets, showFilmSheet } from "./films-sheet";
import { showFullFight } from "./full-fight";
import { showLakePieces, showSetPieces } from "./set-pieces-sheet";

/** One picture: the page to open (on a desktop, at low quality, unless it says otherwise) and what to do there first. */
export interface Shot extends TabOptions {
  drive?: (tab: Tab) => Promise<unknown>;
}

export const desktop = { width: 1280, height: 720 };
const phone: Shot = { size: { width: 844, height: 390 }, touch: true };

/** A page that draws a sheet, cut to the sheet's size. */
const sheet = (path: string): Shot => ({
  path,
  async drive({ page }) {
    const size = await (await page.waitForSelector("body[data-drawn] canvas")).boundingBox();
    if (size) await page.setViewportSize({ width: size.width, height: size.height });
  },
});

const machineSheet = (query: string): Shot => sheet(`fixtures/machines.html?${query}`);

const districtScenes = {
  riverside: "play",
  ironworks: "ironworks",
  blackwater: "blackwater",
  "port-dover": "port-dover",
  "turkey-point": "turkey-point",
};
const isNoon = ({ daylight, rain }: WeatherConditions) => daylight > 0.95 && rain < 0.1;
const isDownpour = ({ rain }: WeatherConditions) => rain > 0.8;
const isDryNight = ({ daylight, rain }: WeatherConditions) => daylight < 0.15 && rain < 0.1;
const townViews = {
  day: { x: -21, z: -11.5, weather: isNoon },
  rain: { x: 21, z: -11.5, weather: isDownpour },
  night: { x: 8, z: 12, weather: isDryNight },
  crossing: { x: 0, z: 2, weather: isNoon },
  rim: { x: -44, z: 42, weather: isNoon },
  water: { x: 4, z: 47, weather: isNoon },
};

/** Each district from each of the views, at the first moment of its day with that weather. */
const townShots = Object.entries(districtScenes).flatMap(([name, scene], district) =>
  Object.entries(townViews).map(([view, { x, z, weather }]): [string, Shot] => {
    let time = 0;
    while (!weather(dayConditions(time, district))) time++;
    const drive = async (tab: Tab) => {
      await tab.page.evaluate(
        (moment) => {
          Object.assign(window.game.state.player, moment.at);
          window.game.state.time = moment.time;
          window.game.buildPhysics();
        },
        { at: { x, z }, time },
      );
      await tab.play(0.1);
    };
    return [`town-${name}-${view}`, { scene, drive }];
  }),
);

const buildingShots = ["riverside", "ironworks", "blackwater", "lab", "port-dover", "turkey-point"].map(
  (variant): [string, Shot] => [`buildings-${variant}`, { scene: `building-${variant}`, drive: showRooms }],
);

/** The tabs of the pause menu inside. */
const interiorMenuShots = ["mission", "loadout", "controls", "look", "audio"].map((name): [string, Shot] => [
  `buildings-menu-${name}`,
  {
    path: "fixtures/interior.html",
    size: desktop,
    async drive(tab) {
      await tab.until(() => window.interiorFixture);
      await tab.page.keyboard.press("KeyP");
      await tab.page.getByRole("tab", { name }).click();
    },
  },
]);

/** The garage with everybody home, some seconds after it opened. */
const garageShot = (size: Shot["size"], view: "room" | "bench" | "map" = "room"): Shot => ({
  path: "fixtures/interface.html?show=garage",
  size,
  profile: {
    unlocked: 4,
    homeContacts: [...homeRoles],
    memories: ["velloran-work-order", "quarro-receipt"],
    wobbinDecoded: 3,
    wardenArchive: "decoded",
    wardenTreatment: "prepared",
    wardenRecovery: "evacuated",
    wardenCure: "cured",
  },
  async drive({ page }) {
    await page.evaluate((focus) => window.interfaceFixture.ui.garageFocus(focus), view);
    await page.waitForFunction(() => {
      const room = window.interfaceFixture?.ui.garage?.diagnostics();
      return room?.figures.includes("garage-warden-reunited") && room.elapsed > 1.5;
    });
  },
});

/** Every scene is a picture by its name; rows below add others, or replace one. */
export const shotTable: Record<string, Shot> = {
  ...Object.fromEntries(Object.keys(scenes).map((scene) => [scene, { scene }])),
  victory: { scene: "victory", drive: ({ page }) => page.waitForSelector(".result-menu") },
  ...Object.fromEntries(townShots),
  ...Object.fromEntries(buildingShots),
  ...Object.fromEntries(interiorMenuShots),
  "building-riverside": {
    scene: "building-riverside",
    async drive(tab) {
      await tab.until(() => window.game.breachView && !window.game.breachOpening);
      await tab.page.locator('.breach-pause [data-breach-action="resume"]').last().click();
      await tab.until(() => (window.game.state.breach?.interior?.clock ?? 0) > 0.5); // the street's time stands still
    },
  },
  "buildings-hands": { scene: "building-riverside", drive: showHands },
  "high-quality": { scene: "horde", settings: { quality: "high" } },
  effects: { scene: "play", drive: showEffectsSheet },
  "set-pieces": { scene: "play", drive: showSetPieces },
  "set-pieces-lake": { scene: "port-dover", drive: showLakePieces },
  "full-fight": { scene: "companion", drive: showFullFight },
  "finisher-saw": sheet("fixtures/finisher.html?weapon=chainsaw"),
  "finisher-saber": sheet("fixtures/finisher.html?weapon=saber"),
  ...Object.fromEntries(
    Object.entries(filmSheets).map(([name, media]): [string, Shot] => [
      `films-${name}`,
      { path: "fixtures/films.html", drive: (tab) => showFilmSheet(tab, media) },
    ]),
  ),
  "machines-cars": machineSheet("group=cars"),
  "machines-heavy": machineSheet("group=heavy"),
  "machines-weapons": machineSheet("group=weapons"),
  "machines-aircraft": machineSheet("group=aircraft&views=quarter,street,top,rear"),
  "machines-boats": machineSheet("group=boats&views=all"),
  "machines-companion": machineSheet("group=companion&views=all"),
  "machines-gestures": machineSheet("group=gestures"),
  "people-infected": machineSheet("group=infected&views=street,quarter,near&tile=640"),
  "people-shapes": machineSheet("group=shapes&views=whole&tile=300&names=0"),
  "people-shirts": machineSheet("group=shirts&views=street"),
  "people-windups": machineSheet("group=windups&views=quarter&tile=300"),
  "people-frames": machineSheet("group=frames&views=side&tile=170"),
  "people-men": machineSheet("group=men&views=front,quarter,rear,street"),
  "people-faces": machineSheet("group=faces&views=face,half,side,top"),
  "people-armed": machineSheet("group=armed&views=quarter&tile=480"),
  "people-costumes": machineSheet("group=costumes&views=front,quarter,rear,street"),
  "story-library": { path: "fixtures/interface.html?show=story", size: desktop },
  armoury: { path: "fixtures/interface.html?show=armoury", size: desktop },
  garage: garageShot(desktop),
  "garage-wide": garageShot(phone.size),
  "garage-tall": garageShot({ width: 390, height: 844 }),
  "garage-bench": garageShot(desktop, "bench"),
  "garage-map": garageShot(desktop, "map"),
  "phone-start": { ...phone, scene: "start" },
  "phone-play": { ...phone, scene: "play", drive: (tab) => tab.play(0.25) },
};
