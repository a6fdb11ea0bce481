import type { CompanionEvent, CompanionHit, CompanionRecord, CompanionStrike } from "../../combat/companion/companion";
import { type FavourKind, favourPickup } from "../../combat/companion/companion-favours";
import {
  companionChatter,
  isReactionLineAllowed,
  type ReactionKind,
  reactionConfig,
  reactionLines,
  signalStages,
} from "../../combat/companion/companion-reactions";
import { isFirstMeeting } from "../../combat/companion/companion-visit";
import { type Enemy, isFlankKind, staggerEnemy } from "../../combat/enemies/enemy";
import { isLiveWarden } from "../../combat/enemies/entourage";
import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import type { AudioService } from "../../core/services/audio";
import type { RadioLineId } from "../../radio/catalogue";
import { isCompanionHere } from "../../radio/relevance";

const tones: Readonly<Record<CompanionStrike | "linked" | "jam", Parameters<AudioService["tone"]>>> = {
  laser: [1200, 0.13, 0.09, "triangle", 70],
  shock: [230, 0.13, 0.09, "triangle", 1400],
  ram: [100, 0.13, 0.09, "triangle", 70],
  linked: [740, 0.12, 0.08, "sine", 1120],
  jam: [940, 0.3, 0.07, "triangle", 160],
};

const favourCues: Readonly<Record<FavourKind, { line: RadioLineId; toast: string }>> = {
  cover: { line: "wobbin-rovan-ask-cover", toast: "WOBBIN / LITTLE BUDDY ON WATCH" },
  marrek: { line: "wobbin-rovan-ask-marrek", toast: "WOBBIN / COVERING MARREK" },
  supplies: { line: "wobbin-rovan-ask-supplies", toast: "WOBBIN / SUPPLIES MARKED" },
};

const reactionToasts: Readonly<Partial<Record<ReactionKind, string>>> = {
  recognize: "WOBBIN / THE WARDEN REMEMBERS HIM",
  celebrate: "WOBBIN / HIS MAKER IS SAFE / STACK HANDS",
  paw: "WOBBIN / A LITTLE FRIEND / STACK HANDS",
  memory: "WOBBIN / A LITTLE DOG. A LITTLE FRIEND. / STACK HANDS",
};

/** For the first, second and third stage of his signal. */
const decodeLines: readonly (readonly RadioLineId[])[] = [
  ["wobbin-radio-stack", "wobbin-stack"],
  ["wobbin-radio-maker", "wobbin-maker"],
  ["wobbin-radio-save", "wobbin-rovan-promise", "wobbin-save"],
];

const togetherLines: readonly RadioLineId[] = ["wobbin-chirp", "wobbin-stack", "wobbin-rovan-thanks"];

const supplyRing = { radius: 1.3, color: 0x91ffde, life: 1 } as const;
const shockStagger = 0.45; // s

/** The Warden may be home by the time the radio gets to a line. */
function sayLines(game: WrackfenGame, lines: readonly RadioLineId[], fits = (_line: RadioLineId) => true): void {
  for (const line of lines) game.speak(line, () => isReactionLineAllowed(line, game.wardenEvacuated) && fits(line));
}

/** Wobbin may have left, too; what he tells of his maker outlasts his visit. */
function sayTogether(game: WrackfenGame, lines: readonly RadioLineId[]): void {
  sayLines(game, lines, (line) => !togetherLines.includes(line) || isCompanionHere(game.state));
}

function listedEnemies(run: RunState, ids: readonly number[]): Enemy[] {
  return ids.flatMap((id) => run.zombies.filter((enemy) => enemy.id === id));
}

function welcome(game: WrackfenGame, companion: CompanionRecord): void {
  game.ui.toast("WOBBIN / FRIENDLY CONTACT");
  if (companion.decoded === 0) game.speak(isFirstMeeting(companion) ? "wobbin-meeting" : "wobbin-radio-signal");
  sayTogether(game, [companionChatter(companion, false, game.wardenEvacuated)]);
}

function chat(game: WrackfenGame, companion: CompanionRecord): void {
  const { zombies, player } = game.state;
  const wardenNear = zombies.some(
    (enemy) => isLiveWarden(enemy) && planarDistance(player, enemy) <= reactionConfig.makerToHero,
  );
  sayTogether(game, [companionChatter(companion, wardenNear, game.wardenEvacuated)]);
}

function announceFavour(game: WrackfenGame, kind: FavourKind): void {
  const run = game.state;
  const supply = favourPickup(run);
  game.speak(favourCues[kind].line, () => run.phase === "playing" && run.player.hp > 0);
  if (supply) game.graphics.ring(supply.x, supply.z, supplyRing.radius, supplyRing.color, supplyRing.life);
  game.ui.toast(favourCues[kind].toast, 0, "companion");
  game.saveCheckpoint();
}

function strike(game: WrackfenGame, { attack, from, to, targets, damage }: CompanionHit): void {
  const enemies = listedEnemies(game.state, targets);
  game.graphics.companionStrike(attack, from, enemies.length > 0 ? enemies : [to]);
  game.audio.tone(...tones[attack]);
  for (const enemy of enemies) {
    if (attack === "shock" && isFlankKind(enemy) && !enemy.intent) staggerEnemy(enemy, shockStagger);
    game.damageEnemy(enemy, damage, { knockback: true });
  }
  if (enemies.some((enemy) => enemy.hp <= 0)) game.dialogue.companionHelp(game.state);
}

function announceJam(game: WrackfenGame, from: Point, targets: readonly number[]): void {
  game.graphics.companionStrike("jam", from, listedEnemies(game.state, targets));
  game.audio.tone(...tones.jam);
  game.ui.toast(`WOBBIN / ${targets.length} FLANKING SIGNALS JAMMED`);
  game.speak("wobbin-cover");
  game.dialogue.companionHelp(game.state);
  game.saveCheckpoint();
}

function keepStage(game: WrackfenGame, stage: number): void {
  game.ui.toast(`WOBBIN / SIGNAL FRAGMENT ${stage} OF ${decodeLines.length}`);
  if (!game.saves.rememberWobbin(stage)) game.ui.saveStatus(true);
  const savedAlready = stage === signalStages.rescue && game.wardenEvacuated;
  sayLines(game, savedAlready ? reactionLines("celebrate", stage) : decodeLines[stage - 1]);
  game.saveCheckpoint();
}

/** Turns what Wobbin did into damage, sound, words and checkpoints. */
export function presentCompanionEvent(game: WrackfenGame, companion: CompanionRecord, event: CompanionEvent): void {
  switch (event.kind) {
    case "arrival":
      welcome(game, companion);
      break;
    case "chat":
      chat(game, companion);
      break;
    case "favour":
      announceFavour(game, event.favour);
      break;
    case "linked":
      game.ui.toast("WOBBIN / TARGET LINKED", 0, "companion");
      game.audio.tone(...tones.linked);
      break;
    case "hit":
      strike(game, event);
      break;
    case "jam":
      announceJam(game, event.from, event.targets);
      break;
    case "decode":
      keepStage(game, event.stage);
      break;
    case "departure":
      game.ui.toast("WOBBIN / SIGNAL FADING");
  }
}

export function presentReaction(game: WrackfenGame, companion: CompanionRecord, kind: ReactionKind): void {
  const toast = reactionToasts[kind];
  if (toast) game.ui.toast(toast, 0, "companion");
  sayTogether(game, reactionLines(kind, companion.decoded));
  game.saveCheckpoint();
}
