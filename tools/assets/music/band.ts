import type { CombatMood } from "../../../src/sound/combat-score";
import * as sounds from "./instruments";
import { arpeggist, chordPlayer, drummer, type Groove, type Player, rootPlayer, soloist } from "./players";

/** One player's part, recorded once: the moods share it, so fading between them loses nothing. */
export interface Stem {
  play: Player;
  effects: string; // for sox
  loudness: Partial<Record<CombatMood, number>>; // LUFS in each mood that it plays in
  pumps?: true; // dips on each beat, to leave room for the kick
}

const dry = "highpass 42";
const room = "highpass 60 reverb 35 60 45 0 8 -5";
const hall = "highpass 140 reverb 78 55 100 0 25 -1";
const echoes = `echo 0.8 0.9 375 0.3 750 0.14 1125 0.06 ${hall}`; // dotted eighths

function groove(form: string, patterns: Record<string, string>): Groove {
  return { form, patterns };
}

const grooves = {
  heartbeat: groove("aaab aaac abab abac", { a: "X.......X.......", b: "X.......X.....o.", c: "X.......X..o..x." }),
  drive: groove("abab abac abab dddc", {
    a: "......x...x.....",
    b: "...x..x.......o.",
    c: "...x..x.........",
    d: "....X.......X...",
  }),
  rim: groove("aaab aaac abab abac", { a: "....x.......X...", b: "....x......oX...", c: "....x..o....X.oo" }),
  snare: groove("abab abac abab bbbd", {
    a: "....X.......X...",
    b: "....X..o.o..X..o",
    c: "....X..o..x.XoxX",
    d: "....X..oxoxxXxXX",
  }),
  hat: groove("aaab aaab bbbc bbcc", { a: "o.x.o.x.o.x.o.x.", b: "o.x.o.xoo.x.o.xo", c: "o.xoo.xoo.xooxxo" }),
  openHat: groove("aaab aaa- bbbb ccc-", { a: "..............x.", b: "......x.......X.", c: "..x...X...x...X." }),
  lowTom: groove("abab abac abab aaac", { a: "X..x..X.....x...", b: "X..x..X.......xx", c: "X..x..X.....xxXX" }),
  highTom: groove("abab abac abab bbbc", { a: "..........x...o.", b: "........x.xo.x..", c: ".....o..XxXx...." }),
  crash: groove("a--- b--- a--- a-b-", { a: "X...............", b: "o..............." }),
  riser: groove("---- ---b ---b ---a", { a: "X...............", b: "x..............." }),
  bass: groove("aaab aaab acac cccb", { a: "X=====x=X===x=o=", b: "X=====x=X=.ox=x=", c: "X==x==x=X==ox=x=" }),
  gallop: groove("aaab aaab aaab bbbb", { a: "..Xo..xo..Xo..xo", b: ".oXo.oXo.oXo.oXx" }),
  arpeggio: groove("aaaa aaab bbbb bbbb", { a: "X.oX.ox.X.oX.oxo", b: "XooXooXoxooXooXo" }),
  guitar: groove("abab abac abab dddc", {
    a: "X==xx.X=x.xxX=x.",
    b: "X==xx.X=x.xxx.xx",
    c: "X==X==X=xxxx....",
    d: "X=====X=====X=xx",
  }),
};

const inAll = (travel: number, pressure: number, cycler: number) => ({ travel, pressure, cycler });
const inFights = (pressure: number, cycler: number) => ({ pressure, cycler });

export const band: Record<string, Stem> = {
  // Travel: a pulse, a bass, the chords and the motif
  heartbeat: { play: drummer(sounds.kick, grooves.heartbeat), effects: dry, loudness: inAll(-36.5, -35.5, -35.5) },
  rim: { play: drummer(sounds.rim, grooves.rim), effects: hall, loudness: inAll(-42, -45, -47) },
  hat: { play: drummer(sounds.hat(0.022), grooves.hat), effects: room, loudness: inAll(-44, -41, -41) },
  bass: {
    play: rootPlayer(sounds.bass, grooves.bass, (step) => (step === 14 ? 2 : 1)),
    effects: dry,
    loudness: inAll(-33, -34, -34),
    pumps: true,
  },
  pad: { play: chordPlayer(sounds.pad), effects: hall, loudness: inAll(-33, -36, -38), pumps: true },
  motif: { play: soloist(sounds.keys, "tune"), effects: echoes, loudness: inAll(-32, -35, -39) },
  answer: { play: soloist(sounds.keys, "answer"), effects: echoes, loudness: inAll(-41, -42, -44) },

  // Pressure: the whole kit, and sixteenths
  drive: { play: drummer(sounds.kick, grooves.drive), effects: dry, loudness: inFights(-38, -38) },
  snare: { play: drummer(sounds.snare, grooves.snare), effects: room, loudness: inFights(-35.5, -35) },
  openHat: { play: drummer(sounds.hat(0.08), grooves.openHat), effects: room, loudness: inFights(-43, -43) },
  crash: { play: drummer(sounds.crash, grooves.crash), effects: hall, loudness: inFights(-41, -38) },
  riser: { play: drummer(sounds.riser, grooves.riser), effects: hall, loudness: inFights(-42, -40) },
  gallop: { play: rootPlayer(sounds.bass, grooves.gallop, () => 2), effects: dry, loudness: inFights(-37, -40) },
  arpeggio: {
    play: arpeggist(sounds.pluck, grooves.arpeggio, "0120120130213121"),
    effects: echoes,
    loudness: inFights(-36, -38),
    pumps: true,
  },
  lead: { play: soloist(sounds.lead, "tune", 1, 8), effects: echoes, loudness: inFights(-35, -36) },

  // The Cycler: war drums, a guitar, and the motif in the horns
  lowTom: { play: drummer(sounds.tom(73.4), grooves.lowTom), effects: room, loudness: { cycler: -35 } },
  highTom: { play: drummer(sounds.tom(146.8), grooves.highTom), effects: room, loudness: { cycler: -37 } },
  guitar: { play: rootPlayer(sounds.guitar, grooves.guitar, () => 2), effects: room, loudness: { cycler: -33 } },
  horns: { play: soloist(sounds.horn, "tune", 0.5), effects: hall, loudness: { cycler: -32 } },
};
