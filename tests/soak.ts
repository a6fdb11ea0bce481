import { createHeadlessGame } from "../src/app/quiet/headless";
import type { WrackfenGame } from "../src/core/game";
import type { Point } from "../src/core/geometry";
import { homeRoles } from "../src/core/progress/home-contacts";
import type { PlayerProfile } from "../src/core/progress/profile";
import type { RunState } from "../src/core/run-state";
import { lastWave } from "../src/core/tables";
import type { Difficulty } from "../src/core/waves/difficulty";
import { createCampaign } from "../src/missions/warden/campaign";
import { Bot, type BotStyle } from "./bot";
import { storedCopy } from "./storable";

type OptionalRecord = { [Key in keyof RunState]-?: undefined extends RunState[Key] ? Key : never }[keyof RunState];

/** Whether play can bring a record about today; a full soak must meet all that can. A new field needs its row. */
export const canAppear: Record<OptionalRecord, boolean> = {
  difficulty: true,
  wardenSingleVisit: true,
  lastVehicleWave: true,
  runtime: true,
  pacing: true,
  memories: true,
  missionMemories: true,
  weaponRack: true,
  plasmaCoreSpent: true,
  plasmaCombo: true,
  killMilestones: true,
  weaponKits: true,
  distraction: true,
  fieldSupplies: true,
  ammoResupplyAt: true,
  alleyEncounters: true,
  oskidSpawned: true,
  bossArrival: true,
  bossReservesGranted: true,
  finaleAidStaged: true,
  founderSpawned: true,
  wardenLeaveAt: true,
  fuelDrums: true,
  divinePending: true,
  groundFire: true,
  scenery: true,
  shortcut: true,
  kickRack: true,
  companion: true,
  lookout: true,
  driver: true,
  defense: true,
  allies: true,
  brotherhood: true,
  relay: true,
  rescue: true,
  family: true,
  shopRescue: true,
  operation: true,
  detour: true,
  coastal: true,
  convoy: true,

  questPrizes: true,
  wardenCampaign: true,
  wardenCampaignNotice: true,
  research: true,
  wardenPursuit: true,
  treatment: true,
  wardenAwaited: true,
  wardenRecovery: true,
  wardenCure: true,
  afterlight: true,
  wardenFinale: true,
  breach: true,
  breachCampaign: true,

  daily: false, // no run is given a field order
  wardenNextAt: false, // only in older saves
};

const soakConfig = { secondsAtPost: 20, reloadEvery: 45, rideLeft: 45 } as const; // s
const crossing = { x: 0, z: 5 };
const lookoutCorner = { x: -21, z: -10 };
const alley = { x: -23, z: -30.5 };
const streetEnds = [38, -38].map((z) => ({ x: 0, z }));

function nextRecord({ memoryLocations, state }: WrackfenGame): Point {
  return memoryLocations.find(({ id }) => !state.memories?.includes(id))?.stand ?? crossing;
}

/** One after the other, each with its round of posts: each meets rules that the others don't. */
const deployments: readonly { difficulty: Difficulty; style: BotStyle; round: (game: WrackfenGame) => Point[] }[] = [
  {
    difficulty: "survival",
    style: { busy: true, tended: true },
    round: (game) => [nextRecord(game), alley, lookoutCorner, crossing],
  },
  { difficulty: "overrun", style: { frugal: true }, round: () => streetEnds },
  // The boss can't come to an alley, so the kills pile up there.
  { difficulty: "story", style: { tended: true }, round: ({ state }) => [state.wave === lastWave ? alley : crossing] },
];

const preparedChain = { wobbinDecoded: 3, wardenArchive: "decoded", wardenTreatment: "prepared" } as const;
const curedChain = { ...preparedChain, wardenRecovery: "evacuated", wardenCure: "cured" } as const;
const olderSteps: readonly Partial<PlayerProfile>[] = [
  { wobbinDecoded: 3 },
  curedChain,
  preparedChain,
  curedChain,
  { wobbinDecoded: 3 },
];

export interface SoakReport {
  met: Set<string>;
  endings: string[];
}

/** The campaign as it stands before each district, and the older story as far as it fits there. */
const tellings = {
  campaign: (district: number): Partial<PlayerProfile> => ({
    wardenCampaign: { ...createCampaign(), signal: district > 1, prototype: district > 2, located: district > 3 },
    ...(district > 2 && preparedChain),
  }),
  older: (district: number): Partial<PlayerProfile> => olderSteps[district],
};

/** The bot plays one district over and over, with everyone home. Throws at the first run that could not be stored. */
export async function soak(
  district: number,
  seconds: number,
  seed: number,
  telling: keyof typeof tellings = "campaign",
): Promise<SoakReport> {
  const profile = { homeContacts: [...homeRoles], ...tellings[telling](district) };
  const game = createHeadlessGame({ district, seed, started: false, profile });
  const report: SoakReport = { met: new Set(), endings: [] };
  const bot = new Bot(game);
  for (let second = 1; second <= seconds; second++) {
    const { difficulty, style, round } = deployments[report.endings.length % deployments.length];
    if (game.state.phase === "ready" || game.completed) {
      game.reset(district, true, difficulty);
      if (style.frugal) game.state.pickups = []; // ammunition is brought only to where none lies
    }
    const run = game.state;
    const posts = round(game);
    bot.style = { ...style, post: posts[Math.floor(run.time / soakConfig.secondsAtPost) % posts.length] };
    const { vehicle } = run.player;
    // The bot gets off long before his motorcycle gives out, and so would never meet the divine rescue.
    if (vehicle?.kind === "motorcycle" && vehicle.time < soakConfig.rideLeft) vehicle.time = 0;
    await bot.play(1);
    if (game.completed) {
      report.endings.push(`${run.phase} in wave ${run.wave + 1} after ${run.time.toFixed(0)} s and ${run.kills} kills`);
      continue;
    }
    for (const key of Object.keys(storedCopy(run))) report.met.add(key);
    if (second % soakConfig.reloadEvery === 0) saveAndContinue(game);
  }
  return report;
}

function saveAndContinue(game: WrackfenGame): void {
  const { time } = game.state;
  game.action("save-exit");
  game.action("continue");
  if (game.state.time !== time) throw new Error(`The run saved at ${time} s came back at ${game.state.time} s`);
}
