import { describe, expect, test } from "vitest";
import { enemyAt } from "../../../tests/empty-street";
import { angleDifference, bearingTo, offHeading, planarDistance, pointAlong } from "../../core/geometry";
import { createRun, type Pickup, type RunState } from "../../core/run-state";
import { AccessGrid } from "../../core/street/access-grid";
import { isWithinAny } from "../../core/street/district-layout";
import { createFollower } from "../../missions/kit/escort";
import type { Enemy } from "../enemies/enemy";
import {
  type CompanionEvent,
  type CompanionRecord,
  type CompanionView,
  createCompanion,
  focusCompanion,
} from "./companion";
import { pickFavour, supplyWanted } from "./companion-favours";
import { companionChatter, updateCompanionPersonality } from "./companion-reactions";
import { advanceCompanion } from "./companion-visit";
import { isValidCompanion } from "./valid-companion";

const open: CompanionView = { free: () => true, clear: () => true, visible: () => true };
const dt = 1 / 60;

interface Street {
  run: RunState;
  dog: CompanionRecord;
}

/** An open street with the hero at its centre, before the first visit. */
function street(decoded: number, zombies: Enemy[] = [], seed = 7): Street {
  const dog = createCompanion(0, seed, decoded);
  const run: RunState = { ...createRun(), phase: "playing", companion: dog, wardenCampaign: undefined };
  run.zombies = zombies.map((enemy, place) => ({ ...enemy, id: place + 1 }));
  Object.assign(run.player, { x: 0, z: 0, hp: 100, shield: 50 });
  run.upgrades.maxHp = 100;
  return { run, dog };
}

/** Fails at the first step after which he could not be stored. */
function play({ run, dog }: Street, seconds: number, view = open): CompanionEvent[] {
  const events: CompanionEvent[] = [];
  for (let steps = Math.round(seconds / dt); steps > 0; steps--) {
    run.time += dt;
    events.push(...advanceCompanion(run, dt, view));
    updateCompanionPersonality(run, dt, view);
    if (!isValidCompanion(dog)) expect.unreachable(JSON.stringify(dog));
  }
  return events;
}

function visited(decoded: number, zombies: Enemy[] = [], seed = 7): Street {
  const place = street(decoded, zombies, seed);
  place.dog.nextAt = 0;
  play(place, 0.85);
  return place;
}

function kinds(events: CompanionEvent[]): string[] {
  return events.map(({ kind }) => kind).filter((kind) => kind !== "chat");
}

function ring(count: number, radius: number, fields: Partial<Enemy> = {}): Enemy[] {
  return Array.from({ length: count }, (_, turn) =>
    enemyAt("walker", Math.sin(turn) * radius, Math.cos(turn) * radius, fields),
  );
}

describe("a visit", () => {
  test("comes after 28 to 48 s, decodes one stage, ends, and comes again 55 to 95 s later", () => {
    const place = street(0);
    expect(play(place, 27.9)).toEqual([]);
    expect(kinds(play(place, 52))).toEqual(["arrival", "decode", "departure"]);
    expect(place.dog).toMatchObject({ phase: "away", visits: 1, decoded: 1 });
    expect(play(place, 21)).toEqual([]);
    expect(play(place, 105)).toContainEqual({ kind: "decode", stage: 2 });
  });

  test("goes on after a reload as it would have", () => {
    const place = visited(1, ring(3, 4));
    play(place, 3);
    const run: RunState = JSON.parse(JSON.stringify(place.run));
    const later = play({ run, dog: run.companion ?? place.dog }, 20);
    expect(kinds(later)).toContain("hit");
    expect(later).toEqual(play(place, 20));
  });

  test("the first begins with a greeting, which an infected cuts short", () => {
    const [quiet, beset] = [visited(0, ring(1, 6)), visited(0, ring(1, 3))];
    play(quiet, 2);
    play(beset, 2);
    expect([quiet.dog.signal, beset.dog.greeting]).toEqual([0, 0]);
    expect(quiet.dog.cooldown).toBe(1);
    expect(beset.dog.signal).toBeGreaterThan(1);
  });

  test("the campaign holds his signal back to a stage a district", () => {
    const decodedIn = (district: number) => {
      const place = visited(1);
      Object.assign(place.run, { district, wardenCampaign: {} });
      play(place, 12);
      return place.dog.decoded;
    };
    expect([0, 1].map(decodedIn)).toEqual([1, 2]);
  });

  test("he jumps after a hero who ran off, drops his favour, and leaves when there is no room", () => {
    const place = visited(1, ring(5, 5));
    expect(place.dog.favour?.kind).toBe("cover");
    place.run.player.x = 30;
    play(place, 0.45);
    expect(place.dog).toMatchObject({ phase: "arriving", visits: 2, favour: undefined, favourUsed: true });
    expect(kinds(play(place, 2, { ...open, free: () => false }))).toEqual(["departure"]);
  });

  describe("in a phone's small picture", () => {
    const house = { x: 0, z: 0, w: 24, d: 24 };
    const grid = new AccessGrid([house]);
    const phone = ({ run }: Street): CompanionView => ({
      free: ({ x, z }) => !isWithinAny([house], x, z, 0.6),
      clear: (from, to) => grid.clearRoute(from, to, 0.35),
      visible: (point) => planarDistance(run.player, point) < 5,
    });

    test.each([
      ["runs", 5.6, null],
      ["rides", 16.5, { kind: "motorcycle", armor: 100, time: 30 } as const],
    ])("he lands once, and follows a hero who %s round a house", (_, speed, vehicle) => {
      const place = street(1);
      const { run, dog } = place;
      const { player } = run;
      const corner = house.w / 2 + 1;
      Object.assign(player, { x: -corner, z: -corner, vehicle });
      dog.nextAt = 0;
      play(place, 0.85, phone(place));
      for (const to of [
        { x: corner, z: -corner },
        { x: corner, z: corner },
        { x: -corner, z: corner },
      ]) {
        while (planarDistance(player, to) > 0.01) {
          const left = planarDistance(player, to);
          Object.assign(player, pointAlong(player, bearingTo(player, to), Math.min(left, speed * dt)));
          play(place, dt, phone(place));
          expect(dog.phase).toBe("active");
        }
      }
      play(place, 0.5, phone(place));
      expect(planarDistance(player, dog)).toBeLessThan(5);
    });

    test("he lands anew beside a hero who is out of sight and out of reach", () => {
      const place = visited(1);
      Object.assign(place.run.player, { x: 13, z: 5 });
      Object.assign(place.dog, { x: 0, z: 13, goal: { x: 0, z: 13 } });
      play(place, 0.45, phone(place));
      expect(place.dog.phase).toBe("arriving");
    });
  });

  test("he stays on one side of the hero while the other is in the picture by turns", () => {
    const place = visited(1);
    const { dog } = place;
    dog.orbit = Math.PI / 2;
    let turns = 0;
    for (let step = 0; step < 120; step++) {
      const { angle } = dog;
      play(place, dt, { ...open, visible: ({ x }) => x < 0 || step % 2 === 0 });
      if (Math.abs(angleDifference(dog.angle, angle)) > 2) turns++;
    }
    expect(turns).toBeLessThan(5);
  });

  test("beside a hero who stands he mostly stands too", () => {
    const place = visited(1);
    const { dog } = place;
    let standing = 0;
    for (let step = 0; step < 900; step++) {
      const { x, z } = dog;
      play(place, dt);
      if (planarDistance(dog, { x, z }) === 0) standing++;
    }
    expect(standing).toBeGreaterThan(600);
  });

  test("he steps out of a car's way", () => {
    const place = visited(1);
    const { player } = place.run;
    Object.assign(player, { vehicle: { kind: "car", armor: 100, time: 30 }, angle: bearingTo(player, place.dog) });
    play(place, 1);
    expect(offHeading(player, place.dog)).toBeGreaterThan(0.9);
  });

  test("he follows into a lane behind the outer houses", () => {
    const place = visited(1);
    Object.assign(place.dog, { x: 45, z: 0, goal: { x: 45, z: 0 } });
    Object.assign(place.run.player, { x: 45, z: 8 });
    play(place, 1, { ...open, free: ({ x }) => x > 44 });
    expect(planarDistance(place.run.player, place.dog)).toBeLessThan(5);
  });

  test("at the town's edge he aims and looks beyond where he may stand, and can still be stored", () => {
    const place = street(1);
    place.run.player.x = 47.5;
    place.dog.nextAt = 0;
    const view = { ...open, free: ({ x }: { x: number }) => x < 46 };
    play(place, 1, view);
    expect(place.dog.personality?.reaction?.x).toBe(47.5);
    place.run.zombies = [enemyAt("walker", 48.4, 0)];
    expect(play(place, 6, view)).toContainEqual(expect.objectContaining({ to: { x: 48.4, z: 0 }, targets: [1] }));
  });
});

describe("his attacks", () => {
  test("in Turkey Point deal 130, 90 to at most three, and 200, and never touch the Warden", () => {
    const dealt = [1, 2, 3].flatMap((seed) => {
      const place = visited(1, [enemyAt("founder", 1, 1), ...ring(4, 2)], seed * 977);
      place.run.district = 4;
      return play(place, 30).flatMap((event) => (event.kind === "hit" ? [event] : []));
    });
    expect(new Set(dealt.map(({ attack, damage }) => `${attack} ${damage}`))).toEqual(
      new Set(["laser 130", "shock 90", "ram 200"]),
    );
    expect(Math.max(...dealt.map(({ targets }) => targets.length))).toBe(3);
    expect(dealt.flatMap(({ targets }) => targets)).not.toContain(1);
  });

  test("the linked shot follows its target, costs two attacks and comes once", () => {
    const place = visited(1, ring(2, 4));
    const { run, dog } = place;
    const { attacks } = dog;
    focusCompanion(run, run.zombies[1]);
    expect(kinds(play(place, 1.4))).toEqual(["linked"]);
    run.zombies[1].x -= 3;
    expect(play(place, 0.7)).toMatchObject([{ attack: "laser", targets: [2], damage: 104 }]);
    focusCompanion(run, run.zombies[0]);
    expect(dog).toMatchObject({ attacks: attacks - 2, focus: undefined });
  });

  test("a blocked ram is called off for nothing", () => {
    const place = visited(1, ring(1, 3));
    const { x, z, attacks } = place.dog;
    place.dog.action = { kind: "ram", time: 0.6, duration: 0.6, target: 1, x: 0, z: 3, fromX: x, fromZ: z };
    expect(play(place, dt, { ...open, free: () => false })).toEqual([]);
    expect(place.dog).toMatchObject({ action: undefined, cooldown: 1, attacks });
  });

  test.each([
    [2, 4, 1],
    [2, 1, 4],
    [1, 4, 4],
  ])("at stage %d, of four infected with %d under orders, %d are left unjammed", (decoded, ordered, left) => {
    const order = { commander: 1, x: 0, z: 0, time: 99 };
    const place = visited(decoded, [
      enemyAt("founder", 15, 0),
      ...ring(ordered, 4, { order }),
      ...ring(4 - ordered, 4),
    ]);
    place.dog.signal = -1;
    const jammed = play(place, 30).flatMap((event) => (event.kind === "jam" ? event.targets : []));
    expect(4 - jammed.length).toBe(left);
    expect(place.run.zombies.filter((enemy) => enemy.order)).toHaveLength(ordered - jammed.length);
  });
});

describe("favours", () => {
  const lying = (id: number, kind: Pickup["kind"], x: number): Pickup => ({ id, kind, x, z: 0, age: 0 });
  const supplies = [lying(20, "shield", 4), lying(21, "health", 10)];

  test.each([
    ["hurt, with one at his throat", 30, ring(1, 2), [], { kind: "cover" }],
    ["among five", 100, ring(5, 6), [], { kind: "cover" }],
    ["among four", 100, ring(4, 6), [], undefined],
    ["scratched", 60, [], supplies, { kind: "supplies", pickup: 20 }],
    ["bleeding", 35, [], supplies, { kind: "supplies", pickup: 21 }],
  ])("what the hero asks for when %s", (_, hp, zombies, pickups, favour) => {
    const { run, dog } = visited(1);
    Object.assign(run, { zombies, pickups });
    Object.assign(run.player, { hp, shield: 0 });
    expect(pickFavour(run, open)).toBe(favour?.kind);
    expect(dog.favour?.pickup).toBe(favour && "pickup" in favour ? favour.pickup : undefined);
  });

  test("ammunition is only wanted when every heavy weapon runs dry", () => {
    const { run } = street(1);
    run.player.cells = 0;
    const wantedWith = (rocket: number) => supplyWanted({ ...run, weaponRack: { rocket } }, "plasma");
    expect([1, 2].map(wantedWith)).toEqual([true, false]);
  });

  test("cover gives three free attacks, once a visit", () => {
    const place = visited(1, ring(5, 5));
    const { attacks } = place.dog;
    const events: CompanionEvent[] = [];
    while (place.dog.favour) events.push(...play(place, dt));
    expect(kinds(events)).toEqual(["hit", "hit", "hit"]);
    expect(place.dog.attacks).toBe(attacks);
    expect(kinds(play(place, 8))).not.toContain("favour");
  });

  test("he goes for the one who threatens Marrek, until Marrek falls behind", () => {
    const place = visited(1);
    const marrek = { ...createFollower(6, 0, { x: 30, z: 0 }), phase: "escort" } as const;
    place.run.rescue = marrek;
    place.run.zombies = [enemyAt("walker", 0, 3), enemyAt("walker", 8, 0, { id: 2 })];
    expect(play(place, 1.4)).toEqual([{ kind: "favour", favour: "marrek" }]);
    expect(place.dog.action).toMatchObject({ target: 2, favourFree: true });
    place.run.rescue.x = 12.5;
    play(place, dt);
    expect(place.dog.favour).toBeUndefined();
  });
});

describe("gestures", () => {
  function shown({ run, dog }: Street, cured = false): string[] {
    dog.personality = undefined;
    return Array.from({ length: 120 }, () => {
      const kind = updateCompanionPersonality(run, 0.1, open, cured);
      expect(isValidCompanion(dog)).toBe(true);
      return kind ?? [];
    }).flat();
  }

  test("each comes once, the weightiest first", () => {
    const place = visited(3, [enemyAt("founder", 5, 0)]);
    place.run.player.hp = 40;
    expect(shown(place)).toEqual(["recognize", "paw"]);
    place.run.missionMemories = ["velloran-work-order"];
    expect(shown(place, true)).toEqual(["celebrate", "memory"]);
  });

  test("none comes in danger, on a ride or at work", () => {
    const [calm, beset, riding, working] = [visited(1), visited(1, ring(1, 6.9)), visited(1), visited(1)];
    riding.run.player.vehicle = { kind: "motorcycle", armor: 1, time: 1 };
    working.dog.repairing = true;
    expect([calm, beset, riding, working].flatMap((place) => shown(place))).toEqual(["reunion"]);
  });

  test("once the Warden is home he no longer pines for him", () => {
    const { dog } = street(3);
    const said = new Set(Array.from({ length: 50 }, () => companionChatter(dog, true, true)));
    expect(said).toEqual(new Set(["wobbin-chirp", "wobbin-stack", "wobbin-cover"]));
    expect(companionChatter(dog, true)).toBe("wobbin-save");
  });
});

const laser = { kind: "laser", time: 0.1, duration: 0.28, target: 1, x: 0, z: 0, fromX: 0, fromZ: 0 };

test.each([
  { x: 46.5 },
  { seed: 0 },
  { visits: 0 },
  { phase: "away" },
  { jamUsed: true },
  { curing: true },
  { action: laser, repairing: true },
  { action: laser, phase: "leaving" },
  { action: { ...laser, x: 49.5 } },
  { action: { ...laser, linked: true, duration: 0.65 } },
  { action: { ...laser, favourFree: true } },
  { favour: { kind: "cover", remaining: 3 } },
  { favour: { kind: "supplies", remaining: 3 }, favourUsed: true },
  { personality: { scanIn: 0, greetedVisit: 0, makerSeen: true, curedSeen: false } },
  { personality: null },
])("a stored Wobbin with %j is refused", (spoiler) => {
  const sound = { ...visited(1).dog, personality: undefined, action: laser };
  expect(isValidCompanion(sound)).toBe(true);
  expect(isValidCompanion({ ...sound, action: undefined, ...spoiler })).toBe(false);
});
