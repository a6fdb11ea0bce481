import { advance, createHeadlessGame, type HeadlessOptions } from "../src/app/quiet/headless";
import { createVehicle } from "../src/combat/vehicles/vehicles";
import type { WrackfenGame } from "../src/core/game";
import { bearingTo, type Point, planarDistance, pointAlong } from "../src/core/geometry";
import type { PlayerProfile } from "../src/core/progress/profile";
import { equipWeapon, killQuota, type RunState } from "../src/core/run-state";
import { isHostile, lastWave, type VehicleKind } from "../src/core/tables";
import { createBreach, enterBreach } from "../src/interior/record";
import { rescueConfig } from "../src/missions/kit/escort";
import { convoyGate } from "../src/missions/rescues/convoy-road";
import { shopEntryPoints } from "../src/missions/rescues/shop-rescue";
import { createAfterlight } from "../src/missions/warden/afterlight";
import { type CampaignOperation, createCampaign } from "../src/missions/warden/campaign";
import { finaleCommander } from "../src/missions/warden/finale";
import { completeMissions } from "./finished-missions";

function scene(options: HeadlessOptions, play?: (game: WrackfenGame) => void): () => RunState {
  return () => {
    const game = createHeadlessGame(options);
    play?.(game);
    return game.state;
  };
}

function clearWave(game: WrackfenGame): void {
  const run = game.state;
  run.waveKills = killQuota(run.district, run.wave);
  run.kills += run.waveKills;
  advance(game, 0.1);
}

/** Lets the street close in on a hero who neither shoots nor gets hurt. */
function besiege(game: WrackfenGame, seconds: number): void {
  Object.assign(game.settings, { controlMode: "advanced", autoFire: false });
  game.playerInvulnerable = seconds;
  advance(game, seconds);
}

/** Wobbin drops in on a siege, and is caught in the wind-up of an attack. */
function meetCompanion(game: WrackfenGame): void {
  const { companion } = game.state;
  besiege(game, 5);
  if (companion) companion.nextAt = game.state.time;
  for (let tenths = 0; tenths < 100 && !companion?.action; tenths++) besiege(game, 0.1);
}

function meetBoss(game: WrackfenGame): void {
  const run = game.state;
  run.wave = lastWave;
  run.kills = run.waveKills = killQuota(run.district, lastWave);
  run.bossSpawned = game.spawnEnemy("boss", undefined, { x: 0, z: -6 }) !== null;
  besiege(game, 4);
}

const specialSpots = [
  ["charger", -7, 2],
  ["brute", 3.5, -3.5],
  ["spitter", 7, -1],
  ["howler", -5, -3],
  ["oskid", -1.5, 3],
  ["armored", 4, 3],
  ["cycler", 0, -7],
] as const;

/** Seven special enemies stand around the hero, and those in reach are winding up. */
function meetSpecials(game: WrackfenGame): void {
  const { player } = game.state;
  for (const [kind, x, z] of specialSpots) {
    const enemy = game.spawnEnemy(kind);
    if (enemy) Object.assign(enemy, { x: player.x + x, z: player.z + z, attack: 0 });
  }
  game.buildPhysics();
  besiege(game, 0.6);
}

/** The hero stands between two buildings with the saw, and one walker has come near. */
function enterAlley(game: WrackfenGame): void {
  const run = game.state;
  run.time = 30;
  run.zombies = [];
  equipWeapon(run.player, "chainsaw");
  Object.assign(run.player, alley);
  game.spawnEnemy("walker", undefined, { x: alley.x + 2, z: alley.z });
  game.buildPhysics();
}

/** A fresh ride amid the horde. */
function ride(game: WrackfenGame, kind: VehicleKind): void {
  besiege(game, 5);
  game.state.player.vehicle = createVehicle(kind, game.state.district);
  game.updatePlayerFixture();
}

/** The motorcycle has just given out: the strike falls 0.65 s later. */
function beRescued(game: WrackfenGame): void {
  besiege(game, 8);
  game.state.player.vehicle = { kind: "motorcycle", armor: 0, time: 0 };
  advance(game, 1 / 60);
}

function win(game: WrackfenGame): void {
  game.state.wave = lastWave;
  game.state.bossSpawned = game.state.bossDefeated = true;
  game.end(true);
}

function lose(game: WrackfenGame): void {
  game.state.player.hp = game.state.player.shield = 0;
  game.end(false);
}

const streetReach = 39; // m
const alley = { x: -23, z: -30.5 }; // in Riverside

const arrivalRoom = 9; // m without an enemy

/** Puts the hero where a mission wants him, once the wave that brings it has begun. */
function joinMission(game: WrackfenGame, wave: number, place: (run: RunState) => Point | undefined): void {
  const run = game.state;
  Object.assign(run, { wave, pacing: undefined });
  besiege(game, 0.1);
  const spot = place(run);
  if (!spot) throw new Error(`Wave ${wave + 1} brought no mission`);
  Object.assign(run.player, { x: spot.x, z: spot.z });
  run.zombies = run.zombies.filter((enemy) => !isHostile(enemy) || planarDistance(enemy, spot) > arrivalRoom);
  game.buildPhysics();
}

function linkRelay(game: WrackfenGame): void {
  joinMission(game, 1, ({ relay }) => relay);
  besiege(game, 3);
}

/** The hero holds the exit with the specialist, amid the horde. */
function holdExit(game: WrackfenGame): void {
  const run = game.state;
  joinMission(game, 2, ({ rescue }) => rescue);
  besiege(game, 0.1);
  const { rescue } = run;
  if (rescue?.phase !== "escort") throw new Error("Nobody follows the hero");
  if (rescue.task?.kit) rescue.task.collected = true;
  Object.assign(rescue, { x: rescue.exit.x + 1, z: rescue.exit.z });
  joinMission(game, 2, () => rescue.exit);
  besiege(game, 1.5);
}

/** Riverside with a single rescue left. */
function leaveRescue(game: WrackfenGame, key: "family" | "shopRescue"): void {
  completeMissions(game.state)[key] = undefined;
}

/** One brother follows, and the other is still to be met. */
function meetBrother(game: WrackfenGame): void {
  leaveRescue(game, "family");
  joinMission(game, 3, ({ family }) => family?.members[0] && { x: family.members[0].x - 2, z: family.members[0].z });
  besiege(game, 1.5);
}

function openStockroom(game: WrackfenGame): void {
  leaveRescue(game, "shopRescue");
  joinMission(game, 3, ({ shopRescue }) => shopRescue && shopEntryPoints(shopRescue).quiet);
  besiege(game, 2);
}

/** The district's job has its supplies, and the hero is at work on the site. */
function workOnSite(game: WrackfenGame): void {
  joinMission(game, 2, ({ operation }) => operation?.site);
  if (game.state.operation) game.state.operation.phase = "work";
  besiege(game, 3);
}

/** The cache has just sounded its alarm. */
function openCache(game: WrackfenGame): void {
  joinMission(game, 3, ({ detour }) => detour);
  besiege(game, 2);
}

/** The boat crew boards while the hero holds the landing. */
function coverBoarding(game: WrackfenGame): void {
  const { coastal } = game.state;
  joinMission(game, 2, () => coastal?.shore);
  Object.assign(coastal ?? {}, { phase: "evacuate", memory: "decoded", voyage: "boarding" });
  besiege(game, 3);
}

/** The transport waits at its barrier, and the hero works on the controls. */
function openBarrier(game: WrackfenGame): void {
  const run = game.state;
  completeMissions(run).convoy = undefined;
  joinMission(game, 3, ({ convoy }) => convoy && { x: convoy.x + 2.5, z: convoy.z });
  besiege(game, 0.1);
  const { convoy } = run;
  if (convoy?.phase !== "escort") throw new Error("The convoy stays where it is");
  const [start, gate] = convoy.route;
  Object.assign(convoy, pointAlong(gate, bearingTo(gate, start), 6));
  const { console } = convoyGate(convoy);
  joinMission(game, 3, () => pointAlong(console, bearingTo(gate, console), 1)); // beside it, not inside
  besiege(game, 2);
}

/** How far the Warden's older story is before its scenes. */
const decoded = { unlocked: 2, wobbinDecoded: 3, wardenArchive: "decoded" } as const;
const prepared = { ...decoded, wardenTreatment: "prepared" } as const;
const evacuated = { ...prepared, wardenRecovery: "evacuated" } as const;

function transmitNotes(game: WrackfenGame): void {
  joinMission(game, 1, ({ research }) => research?.terminal);
  if (game.state.research) game.state.research.phase = "uplink";
  besiege(game, 1);
}

function prepareTreatment(game: WrackfenGame): void {
  completeMissions(game.state);
  joinMission(game, 2, ({ treatment }) => treatment);
  besiege(game, 1);
}

function besideWarden({ zombies }: RunState): Point | undefined {
  const warden = zombies.find(({ kind }) => kind === "founder");
  return warden && { x: warden.x, z: warden.z + 1.5 };
}

/** Wobbin has come to treat his maker. */
function treatWarden(game: WrackfenGame): void {
  completeMissions(game.state).wardenRecovery = undefined;
  game.spawnEnemy("founder");
  joinMission(game, 3, besideWarden);
  besiege(game, 2);
}

function sendCalibration(game: WrackfenGame): void {
  completeMissions(game.state);
  joinMission(game, 3, ({ wardenCure }) => wardenCure?.terminal);
  if (game.state.wardenCure) game.state.wardenCure.phase = "uplink";
  besiege(game, 1);
}

function takeReading(game: WrackfenGame): void {
  completeMissions(game.state).afterlight = createAfterlight();
  joinMission(game, 3, ({ afterlight }) => afterlight?.sites[0]);
  besiege(game, 1);
}

/** The campaign in its last districts, as far as its last rescue has come. */
function campaignProfile(operation?: CampaignOperation): Partial<PlayerProfile> {
  const wardenCampaign = { ...createCampaign(), signal: true, prototype: true };
  return { ...prepared, wardenCampaign: operation ? { ...wardenCampaign, located: true, operation } : wardenCampaign };
}

/** Only the campaign's mission is left, outdoors, as in runs that were saved before there were buildings. */
function leaveChapter(game: WrackfenGame, key: "wardenPursuit" | "wardenFinale"): void {
  Object.assign(completeMissions(game.state), { [key]: undefined, breach: undefined, breachCampaign: undefined });
}

function traceWarden(game: WrackfenGame): void {
  leaveChapter(game, "wardenPursuit");
  joinMission(game, 2, ({ wardenPursuit }) => wardenPursuit?.cache);
  besiege(game, 1);
}

function breakRelay(game: WrackfenGame): void {
  leaveChapter(game, "wardenFinale");
  joinMission(game, 3, ({ wardenFinale }) => wardenFinale?.relays[0]);
  besiege(game, 1);
}

/** The Warden has stepped into the street with his six guards. */
function meetGuards(game: WrackfenGame): void {
  leaveChapter(game, "wardenFinale");
  game.state.wave = 3;
  besiege(game, 1);
}

function coverConnection(game: WrackfenGame): void {
  leaveChapter(game, "wardenFinale");
  joinMission(game, 3, besideWarden);
  besiege(game, 1);
}

/** The Warden has just been brought to the medics, and Wobbin gives him his paw. */
function reunite(game: WrackfenGame): void {
  const run = game.state;
  leaveChapter(game, "wardenFinale");
  run.bossSpawned = run.bossDefeated = true;
  for (let seconds = 0; seconds < 4; seconds++) {
    joinMission(game, lastWave, besideWarden);
    besiege(game, 1);
  }
  const { patient } = run.wardenRecovery ?? {};
  if (patient?.phase !== "escort") throw new Error("The Warden doesn't follow");
  Object.assign(patient, { x: patient.exit.x + 1, z: patient.exit.z, progress: rescueConfig.seconds - 0.1 });
  joinMission(game, lastWave, () => patient.exit);
  besiege(game, 0.5);
  if (!finaleCommander(run)) throw new Error("The Warden has gone");
}

/** The building operation is open, and the hero stands at its door. */
function standAtBuilding(game: WrackfenGame): void {
  const run = game.state;
  const fronts = game.graphics.obstacles
    .filter(({ w, d }) => w > 10 && d > 7)
    .map(({ x, z, d }) => ({ x, z: z + d / 2 + 0.9 }))
    .filter(({ x, z }) => Math.abs(z) < streetReach && game.supplyAccess.contains(x, z))
    .sort((a, b) => Math.abs(a.x) - Math.abs(b.x) || b.z - a.z);
  if (fronts.length === 0) throw new Error("No building has a door to the street");
  run.breachCampaign = true;
  run.breach = createBreach(run.district, fronts[0]);
  Object.assign(run.player, { x: fronts[0].x, z: fronts[0].z + 1.5 });
  game.buildPhysics();
}

/** Just inside the door. Without the brothers, as in older saves, Blackwater's lab is a plain one. */
function goInside(game: WrackfenGame, brothers = true): void {
  const run = game.state;
  standAtBuilding(game);
  if (!brothers) run.brotherhood = undefined;
  if (!enterBreach(run)) throw new Error("The building stays shut");
}

/** Named moments for tests, pictures and measurements: each plays a headless game there and answers its run. */
export const scenes: Record<string, () => RunState> = {
  start: scene({ started: false }),
  play: scene({}),
  ironworks: scene({ district: 1 }),
  blackwater: scene({ district: 2 }),
  "port-dover": scene({ district: 3 }),
  "turkey-point": scene({ district: 4 }),
  horde: scene({}, (game) => besiege(game, 8)),
  companion: scene({ profile: { wobbinDecoded: 1 } }, meetCompanion),
  boss: scene({}, meetBoss),
  specials: scene({}, meetSpecials),
  alley: scene({}, enterAlley),
  "ride-motorcycle": scene({}, (game) => ride(game, "motorcycle")),
  "ride-car": scene({}, (game) => ride(game, "car")),
  "ride-tank": scene({}, (game) => ride(game, "tank")),
  "ride-mech": scene({}, (game) => ride(game, "mech")),
  divine: scene({}, beRescued),
  relay: scene({}, linkRelay),
  "rescue-workshop": scene({}, holdExit),
  "rescue-shutter": scene({ district: 1 }, holdExit),
  "rescue-medic": scene({ district: 2 }, holdExit),
  brothers: scene({}, meetBrother),
  stockroom: scene({ profile: { unlocked: 1 } }, openStockroom),
  "operation-shelter": scene({}, workOnSite),
  "operation-lighthouse": scene({ district: 3 }, workOnSite),
  cache: scene({}, openCache),
  landing: scene({ district: 3 }, coverBoarding),
  "landing-refuge": scene({ district: 4 }, coverBoarding),
  convoy: scene({ district: 1 }, openBarrier),
  research: scene({ profile: { unlocked: 2, wobbinDecoded: 3 } }, transmitNotes),
  "treatment-lab": scene({ district: 2, profile: decoded }, prepareTreatment),
  recovery: scene({ district: 2, profile: prepared }, treatWarden),
  cure: scene({ district: 2, profile: evacuated }, sendCalibration),
  afterlight: scene({ profile: { ...evacuated, wardenCure: "cured" } }, takeReading),
  pursuit: scene({ district: 3, profile: campaignProfile() }, traceWarden),
  "finale-relay": scene(
    { district: 4, profile: campaignProfile({ relays: 0, guards: false, linked: false }) },
    breakRelay,
  ),
  "finale-guards": scene(
    { district: 4, profile: campaignProfile({ relays: 2, guards: false, linked: false }) },
    meetGuards,
  ),
  "finale-connection": scene(
    { district: 4, profile: campaignProfile({ relays: 2, guards: true, linked: false }) },
    coverConnection,
  ),
  reunion: scene({ district: 4, profile: campaignProfile({ relays: 2, guards: true, linked: true }) }, reunite),
  pause: scene({}, (game) => game.pause()),
  "building-door": scene({}, standAtBuilding),
  "building-riverside": scene({}, goInside),
  "building-ironworks": scene({ district: 1 }, goInside),
  "building-blackwater": scene({ district: 2 }, (game) => goInside(game, false)),
  "building-lab": scene({ district: 2 }, goInside),
  "building-port-dover": scene({ district: 3 }, goInside),
  "building-turkey-point": scene({ district: 4 }, goInside),
  upgrade: scene({}, clearWave),
  defeat: scene({}, lose),
  victory: scene({}, win),
};
