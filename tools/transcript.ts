// Prints what the radio says in a headless run: npm run tool tools/transcript.ts [district] [seed]
import { advance, createHeadlessGame, steer } from "../src/app/quiet/headless";
import { type RadioLineId, radioLines } from "../src/radio/catalogue";

const transcriptConfig = { seconds: 600, turn: 0.4 } as const; // radians a second
const [district = 0, seed = 1] = process.argv.slice(2).map(Number);

/** Takes every line that fits, at once: the gaps and priorities of the sound engine's queue aren't applied. */
function radioCall(id: RadioLineId, _delay?: number, allowed?: () => boolean): boolean {
  if (allowed?.() === false) return false;
  const { speaker, line, reply } = radioLines[id];
  const second = game.state.time.toFixed(1).padStart(6);
  console.log(`${second}  ${speaker}: ${line}${reply ? `  ROVAN: ${reply}` : ""}`);
  return true;
}

const game = createHeadlessGame({ district, seed, watch: { audio: { radioCall } } });
const run = game.state;

// The hero walks in circles, firing, and is patched up every second.
while (run.phase === "playing" && run.time < transcriptConfig.seconds) {
  const heading = run.time * transcriptConfig.turn;
  steer(game, { x: Math.sin(heading), z: Math.cos(heading) }, true);
  run.player.hp = run.upgrades.maxHp;
  advance(game, 1);
  if (game.state.phase === "upgrade") game.action("upgrade", "damage");
}
console.log(`Ended after ${run.time.toFixed(0)} s, in wave ${run.wave + 1}, in the phase "${run.phase}".`);
