import { expect, test, vi } from "vitest";
import { createEmptyStreet, layPickup, placeHero, standEnemy } from "../../../tests/empty-street";
import { completeMissions } from "../../../tests/finished-missions";
import { person, quietRun, relayIn } from "../../../tests/radio-fixtures";
import { advance } from "../../app/quiet/headless";
import { supplyClock } from "../../combat/supplies/supply-needs";
import { killQuota, type RunState } from "../../core/run-state";
import type { UiService } from "../../core/services/ui";
import { lastWave } from "../../core/tables";
import { createBreach } from "../../interior/record";
import { requiredMissions } from "../cards";
import { relayObjective } from "../field/relay";
import { salvageObjective } from "../field/salvage";
import type { MarkerId, ObjectiveCard } from "../framework";
import { survivorObjective } from "../rescues/survivor";
import { treatmentObjective } from "../warden/treatment";
import { isMarkerActive, MissionFocus, markerReward } from "./guidance";

vi.mock("../cards", { spy: true });
vi.mock("../field/relay", { spy: true });
vi.mock("../field/salvage", { spy: true });
vi.mock("../rescues/survivor", { spy: true });
vi.mock("../warden/treatment", { spy: true });

function card(marker: MarkerId, distance: number, progress: number | null = null): ObjectiveCard {
  return { marker, step: "meet", title: marker, detail: "", target: { x: 0, z: -distance }, distance, progress };
}

function street(district = 0) {
  for (const objective of [relayObjective, salvageObjective, survivorObjective, treatmentObjective]) {
    vi.mocked(objective).mockReturnValue(null);
  }
  const updateRescue = vi.fn<UiService["updateRescue"]>();
  const game = createEmptyStreet({ district, watch: { ui: { updateRescue } } });
  const guided = () => {
    game.updateRescueGuidance();
    return updateRescue.mock.lastCall?.[0];
  };
  return { game, run: game.state, updateRescue, guided };
}

test("in play the tracker and the camera are led to the nearest infected", () => {
  const { game, run, updateRescue } = street();
  const enemy = standEnemy(game, "cycler", { x: run.player.x, z: run.player.z - 20 });
  advance(game, 0.2);
  const [shown, direction, hero, route] = updateRescue.mock.lastCall ?? [];
  expect(shown).toMatchObject({ marker: "mission", distance: 20 });
  expect(game.graphics.cameraObjective).toBe(enemy);
  expect(route?.points.at(-1)).toEqual({ x: enemy.x, z: enemy.z });
  expect(direction?.y).toBeLessThan(hero?.y ?? 0);
});

test("each more urgent card takes the tracker over", () => {
  const { game, run, guided } = street();
  vi.mocked(relayObjective).mockReturnValue(card("relay", 30));
  vi.mocked(survivorObjective).mockReturnValue(card("survivor", 10));
  expect(guided()?.marker).toBe("survivor");
  run.bossSpawned = true;
  expect(guided()?.marker).toBe("mission");
  run.bossSpawned = false;
  run.pickups.push({ id: 900, kind: "health", x: run.player.x, z: run.player.z - 4, age: 0 });
  run.player.hp = 0.5 * run.upgrades.maxHp;
  expect(guided()?.title).toMatch(/^Field dressing/);
  game.tracked.relay = true;
  expect(guided()?.marker).toBe("relay");
  vi.mocked(salvageObjective).mockReturnValue(card("detour", 3));
  expect(guided()?.marker).toBe("detour");
  run.player.hp = 0.3 * run.upgrades.maxHp;
  expect(guided()?.title).toMatch(/^Field dressing/);
  run.rescue = person("escort");
  expect(guided()?.marker).toBe("survivor");
  layPickup(game, "machinegun", { x: run.player.x, z: run.player.z - 8 });
  expect(guided()?.marker).toBe("survivor");
  vi.mocked(survivorObjective).mockReturnValue({ ...card("survivor", 10), step: "cover" });
  expect(guided()?.marker).toBe("ammo");
  vi.mocked(survivorObjective).mockReturnValue(card("survivor", 10));
  expect(guided()?.marker).toBe("ammo"); // until he has some
  run.weaponRack = { machinegun: 200 };
  expect(guided()?.marker).toBe("survivor");
  Object.assign(run, { wardenFinale: { phase: "complete", reunion: 2 } });
  expect(guided()).toBeNull();
});

test("TRACK on the specialist's card leads to him, though the relay is nearer", () => {
  const { game, run, guided } = street();
  vi.mocked(relayObjective).mockReturnValue(card("relay", 10));
  vi.mocked(survivorObjective).mockReturnValue(card("survivor", 20));
  Object.assign(run, { relay: relayIn("available"), rescue: person("waiting") });
  game.pause();
  game.action("track-objective", "survivor");
  expect(guided()?.marker).toBe("survivor");
});

/** All that the Cycler waits for is done. */
function finishWaves(run: RunState): void {
  completeMissions(run);
  run.wave = lastWave;
  run.waveKills = killQuota(run.district, run.wave);
}

test("at the sealed alley the tracker calls to the Cycler as soon as nothing else is missing", () => {
  const { game, run, guided } = street();
  finishWaves(run);
  run.shortcut = { progress: 0, open: false, discovered: true };
  placeHero(game, { x: (game.shortcutLayout?.x ?? 0) + 2, z: game.shortcutLayout?.z ?? 0 });
  expect(guided()?.title).toBe("Rally on the central street");
  run.relay = relayIn("expired");
  expect(guided()?.title).toBe("Sealed service alley");
});

test("the call to the Cycler stands above supplies that can wait, but the older story's Warden leaves time for them", () => {
  const { game, run, guided } = street(2);
  const shownWith = (machinegun: number, health: number) => {
    run.weaponRack = { machinegun };
    run.player.hp = health * run.upgrades.maxHp;
    return guided()?.title;
  };
  finishWaves(run);
  run.time = supplyClock.first;
  for (const kind of ["plasma", "health"] as const) layPickup(game, kind, { x: run.player.x, z: run.player.z - 8 });
  expect(shownWith(100, 0.5)).toBe("Rally on the central street");
  expect(shownWith(0, 0.5)).toMatch(/^Ammunition/);
  expect(shownWith(100, 0.3)).toMatch(/^Field dressing/);
  run.wardenAwaited = true;
  expect(shownWith(100, 1)).toMatch(/^Ammunition/);
});

test("a badly hurt hero who leans on a house is led to the medkit that he sees", () => {
  const { game, run, updateRescue, guided } = street();
  const [house] = game.graphics.obstacles;
  placeHero(game, { x: house.x, z: house.z + house.d / 2 + 0.486 });
  const medkit = layPickup(game, "health", { x: run.player.x + 4, z: run.player.z + 3 });
  run.player.hp = 0.3 * run.upgrades.maxHp;
  expect(guided()?.title).toMatch(/^Field dressing/);
  expect(updateRescue.mock.lastCall?.[3]?.points.at(-1)).toEqual({ x: medkit.x, z: medkit.z });
});

test("whoever holds a ring is called away only when he is badly hurt or has no ammunition", () => {
  const { game, run, guided } = street();
  const shownAt = (step: ObjectiveCard["step"], progress: number | null = null) => {
    vi.mocked(relayObjective).mockReturnValue({ ...card("relay", step === "meet" ? 9 : 2, progress), step });
    return guided()?.marker;
  };
  layPickup(game, "plasma", { x: run.player.x, z: run.player.z - 8 });
  run.time = supplyClock.first;
  run.weaponRack = { machinegun: 100 };
  expect([shownAt("meet"), shownAt("hold", 0), shownAt("cover")]).toEqual(["ammo", "relay", "relay"]);
  layPickup(game, "health", { x: run.player.x, z: run.player.z - 8 });
  run.breach = createBreach(run.district, { x: 0, z: -40 });
  run.player.hp = 0.5 * run.upgrades.maxHp;
  expect(shownAt("hold", 0)).toBe("relay");
  run.weaponRack = {};
  expect(shownAt("hold", 0)).toBe("ammo");
  run.player.hp = 0.3 * run.upgrades.maxHp;
  expect(guided()?.title).toMatch(/^Field dressing/);
});

test("whoever has only a few steps left is not sent off for what can wait", () => {
  const { game, run, guided } = street();
  const shownAt = (distance: number) => {
    vi.mocked(relayObjective).mockReturnValue(card("relay", distance));
    return guided()?.marker;
  };
  run.weaponRack = { machinegun: 100 };
  expect(shownAt(8)).toBe("relay");
  run.time = supplyClock.first;
  run.player.hp = 0.5 * run.upgrades.maxHp;
  for (const kind of ["plasma", "health"] as const) layPickup(game, kind, { x: run.player.x, z: run.player.z - 8 });
  expect([8, 9, 8, 3].map(shownAt)).toEqual(["relay", "ammo", "ammo", "relay"]);
  run.breach = createBreach(run.district, { x: 0, z: -40 });
  expect(shownAt(3)).toBe("ammo"); // he only passes it: the building comes next
  run.weaponRack = {};
  expect(shownAt(8)).toBe("ammo");
});

test("in the finale, too, ammunition that runs short is shown however near the Cycler is", () => {
  const { game, run, guided } = street(4);
  Object.assign(run, { wardenFinale: { phase: "cycler" }, bossSpawned: true, breachCampaign: undefined });
  run.time = supplyClock.first;
  run.weaponRack = { machinegun: 300 };
  game.tracked["warden-finale"] = true;
  standEnemy(game, "boss", { x: run.player.x, z: run.player.z - 3 });
  expect(guided()?.marker).toBe("warden-finale");
  layPickup(game, "plasma", { x: run.player.x, z: run.player.z + 8 });
  expect(guided()?.marker).toBe("ammo");
});

test("the story leads to the medic, and to the building before the lab", () => {
  const { game, run, guided } = street(2);
  vi.mocked(treatmentObjective).mockReturnValue(card("treatment", 5));
  vi.mocked(survivorObjective).mockReturnValue(card("survivor", 10));
  Object.assign(run, { rescue: person("waiting"), wardenCampaign: {}, breachCampaign: true });
  Object.assign(game, { treatmentLead: true, tracked: { treatment: true } });
  expect(guided()?.title).toBe("Find the medic / Warden treatment");
  Object.assign(run, { breach: { district: 2, phase: "complete" } });
  expect(guided()?.marker).toBe("treatment");
});

test("the focus yields only late and to a much nearer card, or at once to work at hand", () => {
  const focus = new MissionFocus();
  const held = card("relay", 20);
  const choose = (time: number, other: ObjectiveCard) => focus.choose(time, [null, held, other])?.marker;
  expect(choose(0, card("shop", 20))).toBe("relay");
  expect(choose(11.9, card("shop", 2))).toBe("relay");
  expect(choose(12, card("shop", 15))).toBe("relay");
  expect(focus.choose(12, [null])).toBeNull(); // a pause
  expect(choose(12, card("shop", 15))).toBe("relay");
  expect(choose(12, card("shop", 10))).toBe("shop");
  expect(choose(13, card("shop", 90))).toBe("shop");
  expect(focus.choose(13, [card("shop", 1), card("cure", 2, 0)])?.marker).toBe("cure");
});

test.each<[string, object, boolean]>([
  ["relay", { relay: relayIn("expired") }, true],
  ["relay", { relay: relayIn("complete") }, false],
  ["survivor", { rescue: person("waiting") }, true],
  ["rescue", { rescue: person("waiting") }, false],
  ["detour", { detour: { phase: "dormant" } }, false],
  ["afterlight", { afterlight: { phase: "pending" } }, false],
  ["coast", { coastal: { phase: "beacon" }, wave: 1 }, false],
  ["operation", { operation: { phase: "supplies" }, wave: 2 }, true],
  ["research", { research: { phase: "cache" }, district: 1, breachCampaign: true }, false],
  ["research", { research: { phase: "cache" }, district: 1, breachCampaign: true, breach: {} }, true],
  ["constructor", {}, false],
])("%s with %j can be tracked: %s", (marker, records, active) => {
  expect(isMarkerActive(Object.assign(quietRun(), records), marker)).toBe(active);
});

test("the specialist's reward is shown on the way to his exit too", () => {
  vi.mocked(requiredMissions).mockReturnValue([
    { id: "survivor", title: "", state: "active", status: "", detail: "", reward: "500 score", progress: 0 },
  ]);
  expect([markerReward(quietRun(), "evac"), markerReward(quietRun(), "memory")]).toEqual(["500 score", ""]);
});
