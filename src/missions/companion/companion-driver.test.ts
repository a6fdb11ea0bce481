import { expect, test, vi } from "vitest";
import { createStillStreet, placeHero, playStorable, reopen, standEnemy } from "../../../tests/empty-street";
import { advance, type HeadlessOptions } from "../../app/quiet/headless";
import { shortcutPanel } from "../../combat/hazards/service-alley";
import { memoryStorage } from "../../core/saves/storage";
import { presentReaction } from "./companion-events";

/** A still street in which Wobbin is due at once, and what is said in it. */
function expectingWobbin(options: HeadlessOptions) {
  const { game, toasts } = createStillStreet(options);
  const dog = game.state.companion ?? expect.unreachable();
  const speak = vi.spyOn(game, "speak");
  dog.nextAt = 0;
  return { game, dog, toasts, said: () => speak.mock.calls.map(([line]) => line) };
}

test("the first visit is a meeting, and the stage that it decodes is kept in the profile", () => {
  const { game, toasts, said } = expectingWobbin({});
  playStorable(game, 14);
  expect(said().slice(0, 2)).toEqual(["wobbin-meeting", "wobbin-chirp"]);
  expect(said()).toContain("wobbin-radio-stack");
  expect(toasts).toEqual(expect.arrayContaining(["WOBBIN / FRIENDLY CONTACT", "WOBBIN / SIGNAL FRAGMENT 1 OF 3"]));
  expect(game.saves.profile().wobbinDecoded).toBe(1);
});

test("his greeting ends with his visit, but what he tells of his maker outlasts it", () => {
  const { game, dog } = expectingWobbin({ profile: { wobbinDecoded: 2 } });
  const radioCall = vi.spyOn(game.audio, "radioCall");
  const fitting = () => radioCall.mock.calls.flatMap(([line, , allowed]) => (allowed?.() ? [line] : []));
  dog.phase = "active";
  presentReaction(game, dog, "reunion");
  presentReaction(game, dog, "recognize");
  expect(fitting()).toEqual(["wobbin-stack", "wobbin-rovan-backup", "wobbin-maker"]);
  dog.phase = "away";
  expect(fitting()).toEqual(["wobbin-maker"]);
});

test("the last stage asks for no rescue of a Warden who is home, and a failed write is shown", () => {
  const { game, dog, said } = expectingWobbin({ district: 4, profile: { wobbinDecoded: 2 } });
  const saveStatus = vi.spyOn(game.ui, "saveStatus");
  vi.spyOn(game.saves, "rememberWobbin").mockReturnValue(false);
  game.wardenEvacuated = true;
  advance(game, 11);
  expect(dog.decoded).toBe(3);
  expect(said().slice(-2)).toEqual(["wobbin-stack", "wobbin-rovan-thanks"]);
  expect(saveStatus).toHaveBeenCalledWith(true);
});

test("in Turkey Point a linked shot takes 208 and a laser 130, and a reload refills nothing", () => {
  const storage = memoryStorage();
  const { game, dog } = expectingWobbin({ storage, district: 4, difficulty: "story", profile: { wobbinDecoded: 1 } });
  playStorable(game, 1);
  const enemy = standEnemy(game, "brute", { x: dog.x, z: dog.z + 1 });
  game.damageWithWeapon(enemy, 1);
  const damageEnemy = vi.spyOn(game, "damageEnemy");
  vi.spyOn(game, "moveEnemies").mockRestore();
  game.playerInvulnerable = 15;
  playStorable(game, 15);
  const dealt = damageEnemy.mock.calls.map(([, amount]) => amount);
  expect(dealt[0]).toBe(208);
  expect(dealt).toContain(130);
  game.saveCheckpoint();
  const { attacks, remaining, seed } = dog;
  expect(reopen(storage).state.companion).toMatchObject({ attacks, remaining, seed, linkedUsed: true });
});

test("he opens the service alley that the hero has found, and does nothing else meanwhile", () => {
  const { game, dog, toasts } = expectingWobbin({ profile: { wobbinDecoded: 1 } });
  const gate = game.shortcutLayout ?? expect.unreachable();
  const [inside, outside] = [-1, 1].map((side) => ({ x: gate.x + side, z: gate.z }));
  const isPassable = () => [game.supplyAccess.clearRoute(inside, outside, 0.35), game.fuelSight(inside, outside)];
  const { stand } = shortcutPanel(gate, outside);
  dog.nextAt = 3;
  placeHero(game, { x: stand.x + 1, z: stand.z });
  playStorable(game, 6);
  expect([game.shortcutWorking, dog.repairing, dog.signal]).toEqual([true, true, 0]);
  expect(isPassable()).toEqual([false, false]);
  playStorable(game, 3);
  expect(isPassable()).toEqual([true, true]);
  expect(dog.repairing).toBeUndefined();
  expect(toasts.filter((toast) => toast.includes("ALLEY"))).toEqual([
    "SERVICE ALLEY / WOBBIN CAN OPEN A SHORTCUT",
    "COVER WOBBIN / OPENING THE SERVICE ALLEY",
    "WOBBIN / ALLEY OPEN / STACK HANDS",
  ]);
});
