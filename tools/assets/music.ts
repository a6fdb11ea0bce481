// Records the three arrangements of the combat music into public/audio/music.
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { combatMoods, combatScoreFile } from "../../src/sound/combat-score";
import { band, type Stem } from "./music/band";
import { meter } from "./music/bars";
import { loopSeconds } from "./music/players";
import { colour, level, loudnessOf, mix, type Sound, sampleRate, sequence, writeWave } from "./voices/studio";

const musicConfig = {
  rate: 22050,
  underVoices: 6, // dB
  headroom: 0.1, // sox clips at 1
  pump: { depth: 0.4, dip: 0.008, recovery: 0.09 }, // share, s, s
  header: 44, // bytes before the samples
  rounding: 8, // of a sample's 65,536 levels
} as const;

// Cut from both ends, since sox hangs up on input that it has no use for.
const middleRound = `trim ${loopSeconds} reverse trim ${loopSeconds} reverse`;

function pumpAt(index: number): number {
  const { depth, dip, recovery } = musicConfig.pump;
  const sinceBeat = (index / sampleRate) % (4 * meter.stepSeconds);
  return 1 - depth * (Math.exp(-sinceBeat / recovery) - Math.exp(-sinceBeat / dip));
}

/** Three rounds go through every effect and only the middle one is kept, so the loop's end leads into its start. */
function record({ play, effects, pumps }: Stem): Sound {
  const loop = play().map((sample) => sample * musicConfig.headroom);
  const rounds = colour(sequence([loop, loop, loop]), effects).subarray(0, 3 * loop.length);
  return pumps ? rounds.map((sample, index) => sample * pumpAt(index)) : rounds;
}

/** Nobody hears the difference, and the server sends a quarter less. */
function roundSamples(file: string): void {
  const { header, rounding } = musicConfig;
  const bytes = readFileSync(file);
  for (let at = header; at < bytes.length; at += 2) {
    bytes.writeInt16LE(Math.round(bytes.readInt16LE(at) / rounding) * rounding, at);
  }
  writeFileSync(file, bytes);
}

const takes = Object.values(band).map((stem) => {
  const sound = record(stem);
  return { sound, wanted: stem.loudness, recorded: loudnessOf(sound) };
});

mkdirSync("public/audio/music", { recursive: true });
for (const mood of combatMoods) {
  const tracks = takes.map(({ sound, wanted, recorded }) => {
    const gain = 10 ** (((wanted[mood] ?? -Infinity) - recorded) / 20);
    return [0, sound, gain] as const;
  });
  const { rate, underVoices } = musicConfig;
  const file = `public/${combatScoreFile(mood)}`;
  writeWave(level(mix(...tracks)), file, rate, `gain -${underVoices} rate -v ${rate} ${middleRound}`);
  roundSamples(file);
  console.log(file);
}
