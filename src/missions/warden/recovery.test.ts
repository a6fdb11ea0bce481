import { expect, test } from "vitest";
import {
  createStillStreet,
  enterWave,
  placeHero,
  playStorable,
  playUntil,
  reopen,
  standEnemy,
  walkHero,
} from "../../../tests/empty-street";
import { completeMissions } from "../../../tests/finished-missions";
import type { WrackfenGame } from "../../core/game";
import { bearingTo, type Point } from "../../core/geometry";
import type { PlayerProfile } from "../../core/progress/profile";
import { killQuota } from "../../core/run-state";
import { memoryStorage } from "../../core/saves/storage";
import { lastWave } from "../../core/tables";
import { centralStreet, missionChecklist, missionObjective, readyForFinale } from "../framework";
import { wardenCureObjective } from "./cure";
import { wardenRecoveryObjective } from "./recovery";

const prepared = { unlocked: 2, wardenArchive: "decoded", wardenTreatment: "prepared" } as const;

function openBlackwater(profile: Partial<PlayerProfile>) {
  const storage = memoryStorage();
  const street = createStillStreet({ storage, district: 2, profile });
  const run = completeMissions(street.game.state);
  run.wardenRecovery = undefined;
  enterWave(street.game, 3);
  return { ...street, storage, run };
}

/** Wobbin is here, and a favour has his attention. */
function bringBusyWobbin({ state: run }: WrackfenGame, { x, z }: Point): void {
  Object.assign(run.companion ?? {}, {
    phase: "active",
    x,
    z,
    visits: 1,
    remaining: 20,
    attacks: 5,
    favourUsed: true,
    favour: { kind: "cover", remaining: 5 },
  });
}

test("Wobbin treats the Warden beside a wall, even from behind its corner, and the hero leads him to the medics", () => {
  const { game, run, toasts, storage } = openBlackwater(prepared);
  const wall =
    game.graphics.obstacles.find(({ x, w, d }) => Math.abs(x) < 30 && w > 8 && d > 6) ?? expect.unreachable();
  const side = -Math.sign(wall.x);
  const beside = { x: wall.x + side * (wall.w / 2 + 0.52), z: wall.z };
  standEnemy(game, "founder", beside);
  const street = game.supplyAccess.place(beside.x + 3 * side, beside.z) ?? expect.unreachable();
  placeHero(game, street);
  bringBusyWobbin(game, { x: 0, z: -30 });
  playUntil(game, () => run.wardenRecovery);
  const { patient } = run.wardenRecovery ?? expect.unreachable();
  expect(game.supplyAccess.contains(patient.x, patient.z)).toBe(true);

  walkHero(game, patient);
  const enemy = standEnemy(game, "walker", { x: patient.x, z: patient.z + 2 });
  playStorable(game, 3);
  expect(wardenRecoveryObjective(run)).toMatchObject({ step: "cover", title: "Protect the Warden" });
  run.zombies = run.zombies.filter((other) => other !== enemy);
  bringBusyWobbin(game, { x: wall.x, z: wall.z + wall.d / 2 + 1 });
  playUntil(game, () => run.wardenRecovery?.phase === "escort");

  game.saveCheckpoint();
  const later = reopen(storage);
  expect([later.tracked.recovery, later.state.wardenRecovery]).toMatchObject([true, { phase: "escort", contact: 2 }]);
  enterWave(later, lastWave);
  later.state.waveKills = killQuota(later.state.district, lastWave);
  walkHero(later, patient.exit);
  playUntil(later, () => later.state.wardenRecovery?.phase === "complete");
  expect([later.state.zombies, later.saves.profile().wardenRecovery]).toEqual([[], "evacuated"]);
  expect(toasts.slice(-2)).toEqual(["WOBBIN / REACH HIS MAKER ON FOOT", "WARDEN STABILIZED / ESCORT TO EVAC"]);
  playUntil(later, () => later.state.wardenCure, 4); // the Cycler, who is due, waits for it
});

test("Wobbin finds room beside the Warden even behind the outer houses, who goes on looking at the hero", () => {
  const { game, run } = openBlackwater(prepared);
  standEnemy(game, "founder", { x: 45, z: 22 });
  placeHero(game, { x: 45, z: 20.5 });
  playUntil(game, () => run.wardenRecovery?.phase === "escort");
  const { patient } = run.wardenRecovery ?? expect.unreachable();
  expect(patient.angle).toBeCloseTo(bearingTo(patient, run.player));
});

test("the Cycler stays away until the Warden's treatment has begun, and the tracker leads to him", () => {
  const { game, run, storage } = openBlackwater(prepared);
  run.waveKills = killQuota(run.district, run.wave);
  expect(missionObjective(run)?.step).toBe("wait"); // for the upgrade screen
  enterWave(game, lastWave);
  run.waveKills = killQuota(run.district, run.wave);
  playStorable(game, 2);
  expect(missionObjective(run)).toMatchObject({ step: "meet", target: centralStreet });
  game.saveCheckpoint();

  const later = reopen(storage);
  const warden = standEnemy(later, "founder", { x: 0, z: -20 });
  playStorable(later, 2);
  expect([run.bossArrival, later.state.bossArrival]).toEqual([undefined, undefined]);
  const orders = missionObjective(later.state);
  expect([orders?.target, orders?.detail]).toEqual([warden, expect.stringContaining("Next: Bring the Warden home.")]);

  Object.assign(later.state, { bossArrival: { x: 0, z: -10, time: 3 } });
  expect(readyForFinale(later.state)).toBe(true);

  later.state.bossArrival = undefined;
  later.saves.rememberWardenRecovery(); // as another tab does
  playStorable(later, 3.1);
  expect(missionChecklist(later.state).map(({ id }) => id)).not.toContain("wardenRecovery");
});

test("with the Warden among the medics, Wobbin sends his calibration from the antenna", () => {
  const { game, run, toasts } = openBlackwater({ ...prepared, wardenRecovery: "evacuated" });
  playUntil(game, () => run.wardenCure);
  const cure = run.wardenCure ?? expect.unreachable();
  const { score } = run;
  placeHero(game, cure.power);
  expect(playUntil(game, () => cure.phase === "uplink")).toBeCloseTo(6, 1);

  bringBusyWobbin(game, cure.power);
  placeHero(game, cure.terminal);
  playStorable(game, 0.5);
  expect([cure.blocked, wardenCureObjective(run)?.title]).toEqual(["signal", "Wobbin is connecting"]);
  playStorable(game, 4);
  expect(run.companion).toMatchObject({ curing: true, repairing: true });
  const { progress } = cure;
  placeHero(game, cure.power);
  playStorable(game, 1);
  expect([run.companion?.curing, cure.progress]).toEqual([undefined, progress]);
  placeHero(game, cure.terminal);
  playUntil(game, () => cure.phase === "complete", 12);
  expect([run.score - score, game.wardenCured, game.saves.profile().wardenCure]).toEqual([3000, true, "cured"]);
  expect(toasts.slice(-4)).toEqual([
    "WARDEN / ONE LAST SIGNAL / MEDICAL RELAY MARKED",
    "POWER RESTORED / REACH THE WHITE ANTENNA",
    "CALIBRATION RECEIVED / MEDICS CHECKING HIS RESPONSE",
    "BLACKWATER CONFIRMS / HIS INFECTION IS GONE / +3000",
  ]);
});
