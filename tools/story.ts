// npm run tool tools/story.ts [seed]: the bot plays both tellings of the Warden's story to the end, on Story.
import assert from "node:assert/strict";
import { createHeadlessGame, type HeadlessOptions } from "../src/app/quiet/headless";
import type { WrackfenGame } from "../src/core/game";
import { homeRoles } from "../src/core/progress/home-contacts";
import { districtTable } from "../src/core/tables";
import { missionChecklist } from "../src/missions/framework";
import { olderPlayer, olderStory, winDistrict } from "../tests/story";

const seed = Number(process.argv[2] ?? 1);

async function play(game: WrackfenGame, district: number): Promise<void> {
  const done = new Map<string, string>();
  const seconds = await winDistrict(game, district, () => {
    const { state: run } = game;
    for (const { id } of missionChecklist(run).filter((entry) => entry.done && !done.has(entry.id))) {
      done.set(id, `${id} ${run.time.toFixed(0)} s`);
    }
  });
  console.log(`${districtTable[district].name}: won after ${seconds.toFixed(0)} s (${[...done.values()].join(", ")})`);
}

function start(options: HeadlessOptions, banners: string[] = []): WrackfenGame {
  return createHeadlessGame({
    ...options,
    seed,
    started: false,
    watch: { ui: { banner: (text) => banners.push(text) } },
  });
}

const banners: string[] = [];
const game = start({}, banners);
for (const district of districtTable.keys()) await play(game, district);
assert(banners.some((text) => text.includes("HIS MAKER IS HOME")));
assert.deepEqual(new Set(game.saves.profile().homeContacts), new Set(homeRoles));
console.log("His maker is home, and so are all eight contacts.");

let profile = olderPlayer;
for (const { district, makes } of olderStory) {
  const older = start({ profile });
  await play(older, district);
  profile = { ...profile, ...makes };
  assert.deepEqual({ ...older.saves.profile(), ...makes }, older.saves.profile());
  console.log(`  made ${JSON.stringify(makes)}`);
}
