import { type CompanionRecord, findCompanionSpot } from "../../combat/companion/companion";
import { reactionSeconds, signalStages } from "../../combat/companion/companion-reactions";
import type { Enemy } from "../../combat/enemies/enemy";
import type { WrackfenGame } from "../../core/game";
import { bearingTo, type Point, pointAlong } from "../../core/geometry";
import { amend } from "../../core/run-state";
import { companionView, dismissCompanion } from "../companion/companion-call";
import { allMissionsComplete } from "../framework";
import { reunionSeconds } from "./finale";

const reunionConfig = { beside: 1.25, margin: 0.6 } as const; // m
const pawBearings = [0.6, -0.6, 1.2, -1.2]; // rad from where the Warden faces
const leastPaw = 0.01; // s; the paw stays up until they part
const standstill = { x: 0, y: 0 };

function findPlaceBeside(game: WrackfenGame, warden: Enemy, companion: CompanionRecord): Point | undefined {
  const { beside, margin } = reunionConfig;
  const view = companionView(game, margin);
  const atHand = pawBearings.map((turn) => pointAlong(warden, warden.angle + turn, beside));
  return (
    atHand.find((spot) => view.free(spot) && view.clear(warden, spot)) ?? findCompanionSpot(warden, companion, view)
  );
}

/** The Warden is safe: the street stands still while Wobbin gives him his paw. */
export function beginReunion(game: WrackfenGame): void {
  const { wardenFinale: finale, companion, zombies } = game.state;
  if (!finale) return;
  finale.reunion = reunionSeconds;
  const warden = zombies.find(({ id }) => id === finale.commander);
  if (!companion || !warden) return;
  const spot = findPlaceBeside(game, warden, companion);
  const visits = Math.max(signalStages.rescue, companion.visits);
  dismissCompanion(companion);
  amend(companion, {
    ...spot,
    angle: bearingTo(spot ?? companion, warden),
    phase: "active",
    phaseTime: 0,
    remaining: reunionSeconds,
    decoded: signalStages.rescue,
    visits,
    personality: {
      scanIn: 0,
      greetedVisit: visits,
      makerSeen: true,
      curedSeen: true,
      pawVisit: visits,
      reaction: { kind: "paw", time: reactionSeconds.paw, x: warden.x, z: warden.z },
    },
  });
}

function endReunion(game: WrackfenGame): void {
  const { companion } = game.state;
  game.withdrawWarden();
  if (companion) dismissCompanion(companion);
  game.saveCheckpoint();
  // At once: the victory's screen covers how the Warden leaves.
  if (game.state.bossDefeated && allMissionsComplete(game.state)) game.end(true, 0);
}

/** True while the reunion holds the street still. */
export function advanceMakerReunion(this: WrackfenGame, dt: number): boolean {
  const { wardenFinale: finale, companion } = this.state;
  if (!finale?.reunion) return false;
  finale.reunion = Math.max(0, finale.reunion - dt);
  this.input.reset();
  this.playerBody.setLinearVelocity(standstill);
  const reaction = companion?.personality?.reaction;
  if (reaction?.kind === "paw") {
    reaction.time = Math.max(leastPaw, reactionSeconds.paw - (reunionSeconds - finale.reunion));
  }
  if (finale.reunion === 0) endReunion(this);
  return true;
}
