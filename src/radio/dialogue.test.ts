import { describe, expect, test } from "vitest";
import { addEnemy, person, quietRun, relayIn, seatIn } from "../../tests/radio-fixtures";
import type { Point } from "../core/geometry";
import type { RunState } from "../core/run-state";
import type { Sight } from "../core/street/sight";
import { chatterLines, type RadioLineId } from "./catalogue";
import { RadioDialogue, type RadioPlay } from "./dialogue";
import { voiceLineRelevant } from "./relevance";

/** A scheduler on a radio that takes every fitting line while it is on. */
class Channel {
  readonly run = quietRun();
  readonly dialogue = new RadioDialogue();
  on = true;
  sight: Sight | undefined;
  lastTest: (() => boolean) | undefined;
  private heard: RadioLineId[] = [];

  readonly play: RadioPlay = (id, allowed) => {
    if (!this.on || !voiceLineRelevant(id, this.run) || allowed?.() === false) return false;
    this.lastTest = allowed;
    this.heard.push(id);
    return true;
  };

  say(id: RadioLineId): boolean {
    return this.dialogue.say(id, this.run.time, (line) => this.on && voiceLineRelevant(line, this.run));
  }

  /** Plays on, and answers the lines heard since the last call. */
  listen(seconds: number): RadioLineId[] {
    for (let step = 0; step < seconds * 8; step++) {
      this.run.time += 1 / 8;
      this.dialogue.update(this.run, this.play, this.sight);
    }
    return this.heard.splice(0);
  }
}

function addCrowd(run: RunState, size: number): void {
  for (let i = 0; i < size; i++) addEnemy(run, "walker", 10);
}

describe("saying", () => {
  test("a line keeps its cooldown, which a refusal doesn't start and a new run forgets", () => {
    const channel = new Channel();
    channel.on = false;
    expect(channel.say("support")).toBe(false);
    channel.on = true;
    expect(channel.say("support")).toBe(true);
    channel.run.time += 49.9;
    expect(channel.say("support")).toBe(false);
    channel.run.time = 150;
    expect(channel.say("support")).toBe(true);
    channel.dialogue.scene("alley-quip", channel.run);
    channel.listen(1);
    channel.dialogue.reset();
    expect(channel.dialogue).toEqual(new RadioDialogue());
  });

  test.each<[RadioLineId, boolean, boolean]>([
    ["wobbin-chirp", false, false],
    ["maker-hidden", true, false],
    ["support", true, true],
    ["horde", true, true],
  ])("%s: quiets the channel %s, quiets Rovan %s", (id, channelQuiet, rovanQuiet) => {
    const channel = new Channel();
    channel.say(id);
    expect([channel.dialogue.last === 100, channel.dialogue.lastRovan === 100]).toEqual([channelQuiet, rovanQuiet]);
  });

  test("the rescue radio opens a run, but not a continued one", () => {
    const channel = new Channel();
    expect(channel.listen(10)).toEqual([]);
    channel.dialogue.reset();
    channel.run.time = 0;
    expect(channel.listen(0.8)).toEqual([]);
    expect(channel.listen(10)).toEqual(["rescue-ready"]);
  });

  test("a charger in the opening horde is warned of after the opening, not in its place", () => {
    const channel = new Channel();
    channel.run.time = 0;
    addEnemy(channel.run, "charger", 20);
    expect(channel.listen(6)).toEqual(["rescue-ready", "charge-warning"]);
  });

  test("a charger that falls during the opening leaves the warning to the next one", () => {
    const channel = new Channel();
    channel.run.time = 0;
    const first = addEnemy(channel.run, "charger", 20);
    expect(channel.listen(4)).toEqual(["rescue-ready"]);
    first.hp = 0;
    expect(channel.listen(20)).toEqual([]);
    addEnemy(channel.run, "charger", 20);
    expect(channel.listen(1)).toEqual(["charge-warning"]);
  });

  test("a pause closes the windows, except the relay's", () => {
    const channel = new Channel();
    const { run, dialogue } = channel;
    run.relay = relayIn("available");
    dialogue.relay("relay-available", run);
    dialogue.scene("alley-quip", run);
    dialogue.oskidArrived(run);
    dialogue.surprised(run);
    run.phase = "paused";
    channel.listen(0.25);
    run.phase = "playing";
    expect(channel.listen(40)).toEqual(["relay-available"]);
  });
});

describe("warnings", () => {
  test("low health is called once, and again only after a recovery and the cooldown", () => {
    const channel = new Channel();
    const listenAt = (hp: number, seconds: number) => {
      channel.run.player.hp = hp;
      return channel.listen(seconds);
    };
    expect(listenAt(25, 100)).toEqual(["low-health"]);
    expect([...listenAt(50, 1), ...listenAt(25, 1)]).toEqual([]);
    expect([...listenAt(51, 1), ...listenAt(25, 1)]).toEqual(["low-health"]);
    expect([...listenAt(51, 1), ...listenAt(25, 60)]).toEqual([]);
    expect(listenAt(25, 5)).toEqual(["low-health"]);
  });

  test("low armour is called once a ride", () => {
    const channel = new Channel();
    seatIn(channel.run, "motorcycle", 106);
    expect(channel.listen(1)).toEqual([]);
    seatIn(channel.run, "motorcycle", 104);
    expect(channel.listen(100)).toEqual(["armor-low"]);
    channel.run.player.vehicle = null;
    channel.listen(1);
    seatIn(channel.run, "motorcycle", 104);
    expect(channel.listen(1)).toEqual(["armor-low"]);
  });

  test("first sightings cut into the quiet, gravest first; repeats wait for their cooldown", () => {
    const channel = new Channel();
    channel.sight = () => false;
    channel.say("horde");
    addEnemy(channel.run, "charger", 20);
    addEnemy(channel.run, "boss", 20);
    addEnemy(channel.run, "armored", 24);
    expect(channel.listen(1)).toEqual(["boss-warning", "charge-warning"]);
    expect(channel.listen(88)).toEqual([]);
    expect(channel.listen(12)).toEqual(["charge-warning", "boss-warning"]);
  });

  test("the Warden isn't announced again once Wobbin has reached him", () => {
    const channel = new Channel();
    const relays: [Point, Point] = [
      { x: -20, z: 0 },
      { x: 20, z: 0 },
    ];
    const commander = addEnemy(channel.run, "founder", 3).id;
    channel.run.wardenFinale = { phase: "breach", relays, relay: 2, progress: 0, guards: [], blocked: "", commander };
    expect(channel.listen(1)).toEqual(["warden-warning"]);
    channel.run.wardenFinale.phase = "cycler";
    expect(channel.listen(110)).toEqual([]);
  });

  test("nobody warns of the Warden under treatment, or of Oskid in mid-kick", () => {
    const channel = new Channel();
    const commander = addEnemy(channel.run, "founder", 3).id;
    channel.run.wardenRecovery = { commander, phase: "contact", contact: 0, patient: person("waiting") };
    const oskid = addEnemy(channel.run, "oskid", 9);
    oskid.intent = { kind: "kick", phase: "windup", time: 1, heading: 0, x: 0, z: 0, hit: false };
    expect(channel.listen(5)).toEqual([]);
    oskid.intent = undefined;
    expect(channel.listen(5)).toEqual(["oskid-warning"]);
  });

  test("Rovan calls out a Cycler that he can see, for as long as he can", () => {
    const channel = new Channel();
    let clear = false;
    channel.sight = () => clear;
    addEnemy(channel.run, "cycler", 12);
    expect(channel.listen(5)).toEqual([]);
    clear = true;
    expect(channel.listen(5)).toEqual(["cycler-call"]);
    channel.run.zombies = [];
    expect(channel.lastTest?.()).toBe(false);
  });
});

describe("rides", () => {
  test.each([
    ["motorcycle", "blessed-ride"],
    ["mech", "exo-entry"],
    ["caddy", "caddy-entry"],
    ["r8", "r8-entry"],
    ["darkhorse", "mustang-entry"],
    ["corvette", "vette-entry"],
    ["car", "car-entry"],
  ] as const)("mounting a %s says %s, once in its cooldown", (kind, id) => {
    const channel = new Channel();
    seatIn(channel.run, kind);
    expect([1, 2].map(() => channel.dialogue.ride(channel.run, channel.play))).toEqual([true, false]);
    expect(channel.listen(1)).toEqual([id]);
  });

  test("a tank has no line, and holds all chatter for 10 s", () => {
    const channel = new Channel();
    seatIn(channel.run, "tank");
    addEnemy(channel.run, "charger", 10);
    channel.dialogue.ride(channel.run, channel.play);
    expect(channel.listen(10)).toEqual([]);
    expect(channel.listen(1)).toEqual(["charge-warning"]);
  });
});

describe("windows", () => {
  test.each([
    [0, "oskid-reply"],
    [1, "oskid-return"],
  ] as const)("in district %i Oskid gets %s after 2 s, whatever its cooldown", (district, id) => {
    const channel = new Channel();
    channel.run.district = district;
    channel.say(id);
    channel.dialogue.oskidArrived(channel.run);
    expect(channel.listen(1.75)).toEqual([]);
    expect(channel.listen(0.5)).toEqual([id]);
    channel.listen(32);
    expect(channel.lastTest?.()).toBe(true);
    channel.listen(2);
    expect(channel.lastTest?.()).toBe(false);
  });

  test("the restored relay is reported after 3 s of quiet and answered after 6 more", () => {
    const channel = new Channel();
    channel.say("horde");
    channel.run.relay = relayIn("complete");
    channel.dialogue.relay("relay-complete", channel.run);
    expect([2.75, 0.5, 5.5, 1].map((seconds) => channel.listen(seconds))).toEqual([
      [],
      ["relay-complete"],
      [],
      ["keep-fighting"],
    ]);
  });

  test("a rescue's line is dropped when the rescue moves on; the safe survivor is thanked", () => {
    const channel = new Channel();
    channel.dialogue.rescue("survivor-found", channel.run);
    channel.run.rescue = person("complete");
    expect(channel.listen(1)).toEqual([]);
    expect(channel.dialogue.pendingRescue).toBeUndefined();
    channel.dialogue.rescue("survivor-safe", channel.run);
    expect(channel.listen(30)).toEqual(["survivor-safe", "survivor-thanks"]);
  });

  test.each([
    [4, ["caralho"]],
    [6, []],
  ])("a surprise that the radio refuses for %i s gives %j", (seconds, lines) => {
    const channel = new Channel();
    channel.dialogue.surprised(channel.run);
    channel.on = false;
    channel.listen(seconds);
    channel.on = true;
    expect(channel.listen(5)).toEqual(lines);
  });

  test.each<[RadioLineId, (channel: Channel) => void, (run: RunState) => void]>([
    ["dorno-quip", ({ run, dialogue }) => dialogue.defeated(addEnemy(run, "brute", 8), run), (run) => (run.time += 30)],
    [
      "survivor-wait",
      ({ run }) => (run.rescue = person("escort", 9)),
      ({ rescue }) => Object.assign(rescue ?? {}, rescue?.exit),
    ],
  ])("%s is dropped when its moment has passed before its turn", (id, bringAbout, pass) => {
    const channel = new Channel();
    bringAbout(channel);
    expect(channel.listen(1)).toEqual([id]);
    expect(channel.lastTest?.()).toBe(true);
    pass(channel.run);
    expect(channel.lastTest?.()).toBe(false);
  });

  test("an exclamation may wait for its turn: the radio's pauses are longer than its window", () => {
    const channel = new Channel();
    channel.dialogue.surprised(channel.run);
    expect(channel.listen(1)).toEqual(["caralho"]);
    channel.run.time += 10;
    expect(channel.lastTest?.()).not.toBe(false);
  });

  test("a quip waits until Rovan has room, and the next for 20 s", () => {
    const channel = new Channel();
    const { run, dialogue } = channel;
    const walker = addEnemy(run, "walker", 2);
    dialogue.defeated(addEnemy(run, "brute", 8), run);
    expect(channel.listen(10)).toEqual([]);
    walker.hp = 0;
    expect(channel.listen(1)).toEqual(["dorno-quip"]);
    const howler = addEnemy(run, "howler", 8);
    dialogue.snivelerEngaged(howler, run);
    expect(channel.listen(20)).toEqual([]);
    dialogue.snivelerEngaged(howler, run);
    expect(channel.listen(1)).toEqual(["sniveler-quip"]);
  });

  test("the doorway quip replaces a waiting scene and comes at once; other scenes wait 18 s", () => {
    const channel = new Channel();
    const { run, dialogue } = channel;
    channel.say("horde");
    dialogue.scene("alley-quip", run);
    dialogue.scene("doorway-quip", run);
    expect(channel.listen(0.25)).toEqual(["doorway-quip"]);
    dialogue.scene("alley-quip", run);
    dialogue.scene("warden-entourage", run);
    expect(channel.listen(17)).toEqual([]);
    expect(channel.listen(2)).toEqual(["alley-quip"]);
  });

  test("Wobbin is thanked in turns, a minute apart", () => {
    const channel = new Channel();
    Object.assign(channel.run, { companion: { phase: "active", x: 3, z: 0 } });
    const thanks = Array.from({ length: 7 }, () => {
      channel.dialogue.companionHelp(channel.run);
      return channel.listen(31);
    });
    expect(thanks.flat()).toEqual(["thanks", "spark", "backup", "thanks"].map((word) => `wobbin-rovan-${word}`));
  });
});

describe("chatter", () => {
  test("a crowd gets every line in turn, 50 s apart, and a refused one again", () => {
    const channel = new Channel();
    addCrowd(channel.run, 5);
    expect(channel.listen(60)).toEqual([]);
    addCrowd(channel.run, 1);
    channel.on = false;
    channel.listen(5);
    channel.on = true;
    expect(channel.listen(399)).toEqual([...chatterLines, "horde"]);
  });

  test("a crowd is spoken of soon after Rovan's other lines, and the next run takes the next turn", () => {
    const channel = new Channel();
    addCrowd(channel.run, 6);
    channel.say("support");
    expect(channel.listen(20)).toEqual(["horde"]);
    channel.dialogue.reset();
    expect(channel.listen(1)).toEqual(["horde-company"]);
  });

  test("Riverside's crowd hears of Simcoe once, without skipping a turn", () => {
    const channel = new Channel();
    channel.run.kills = 15;
    addCrowd(channel.run, 9);
    expect(channel.listen(120)).toEqual(["simcoe", "horde", "horde-company"]);
  });

  test("lulls are filled once the kills are earned, but not by a badly hurt hero", () => {
    const channel = new Channel();
    channel.run.kills = 35;
    channel.run.player.hp = 34;
    expect(channel.listen(30)).toEqual([]);
    channel.run.player.hp = 35;
    expect(channel.listen(30)).toEqual(["simcoe", "keep-fighting"]);
  });
});
