import type { WrackfenGame } from "../src/core/game";
import type { PlayerProfile } from "../src/core/progress/profile";
import { missionStatus } from "../src/missions/framework";
import { Bot } from "./bot";
import { storedCopy } from "./storable";

const longestRun = 20 * 60; // s

/** Plays a district on Story from its start to the victory, his health topped up; answers the seconds that took. */
export async function winDistrict(game: WrackfenGame, district: number, watch = () => {}): Promise<number> {
  game.reset(district, true, "story");
  const bot = new Bot(game, { tended: true });
  const run = game.state;
  while (!game.completed) {
    storedCopy(run);
    await bot.play(1);
    watch();
    if (run.time > longestRun) throw new Error(`District ${district} is still not won: ${missionStatus(run).next}`);
  }
  if (run.phase !== "victory") throw new Error(`District ${district} is lost`);
  return run.time;
}

/** The Warden's older story: where each of its steps can be made, and the profile that it leaves. */
export const olderStory: readonly { district: number; makes: Partial<PlayerProfile> }[] = [
  { district: 0, makes: { wardenArchive: "decoded" } },
  { district: 2, makes: { wardenTreatment: "prepared" } },
  { district: 2, makes: { wardenRecovery: "evacuated" } },
  { district: 2, makes: { wardenCure: "cured" } },
  { district: 1, makes: { afterlight: "mapped" } },
];

/** A player from before the campaign, who has just understood all of Wobbin's signal. */
export const olderPlayer: Partial<PlayerProfile> = { unlocked: 4, wobbinDecoded: 3 };
