import type { WrackfenGame } from "../../core/game";
import { planarDistance } from "../../core/geometry";
import { amend, isFighting, type RunState, timerRounding } from "../../core/run-state";
import { aboveZero, isBoolean, isNumberIn, isRecord } from "../../core/saves/fields";
import type { ObjectiveCard } from "../framework";
import { findRingSite, firstOpenSpot, isSite } from "../kit/sites";
import { addProgress, canFollowCards, cardTo, isScanDue, isThreatened } from "../kit/work";
import { operationPoints } from "./operation";

/** A drone relay that links up while the hero holds its ring clear. */
export interface RelayMission {
  x: number;
  z: number;
  phase: "available" | "linking" | "complete" | "expired";
  progress: number; // seconds of clear link
  remaining: number; // seconds to the deadline
  jammed: boolean;
}

export const relayConfig = { radius: 3.8, seconds: 12, deadline: 45, shield: 35, health: 25 } as const;

export const relayScore = 350; // times the district's number
const relayScanPeriod = 2; // s
const linkedRing = { radius: 4, color: 0x8cebd1, life: 0.8 } as const;

type RelayEvent = "started" | "completed" | "expired" | "retrying";

export function createRelay(x: number, z: number): RelayMission {
  return { x, z, phase: "available", progress: 0, remaining: relayConfig.deadline, jammed: false };
}

export function isRelayActive(relay: RelayMission | undefined): boolean {
  return relay?.phase === "available" || relay?.phase === "linking";
}

function isHeroInside({ player }: RunState, relay: RelayMission): boolean {
  return planarDistance(player, relay) <= relayConfig.radius;
}

function rewardRelay(run: RunState): void {
  const { player, upgrades, district } = run;
  player.helicopters++;
  run.score += relayScore * (district + 1);
  player.shield = Math.min(upgrades.shieldMax, player.shield + relayConfig.shield);
  player.hp = Math.min(upgrades.maxHp, player.hp + relayConfig.health);
}

/** The deadline runs from the first entry on, also without the hero. It counts whole frames, and so does the link. */
export function advanceRelay(run: RunState, dt: number): RelayEvent | undefined {
  const { relay } = run;
  if (!relay || relay.phase === "complete" || !isFighting(run) || !Number.isFinite(dt) || dt <= 0) return;
  if (relay.phase === "expired") {
    amend(relay, { phase: "available", remaining: relayConfig.deadline });
    return "retrying";
  }
  const inside = isHeroInside(run, relay);
  const entered = relay.phase === "available";
  if (entered && !inside) return;
  relay.phase = "linking";
  relay.jammed = isThreatened(run, relay, relayConfig.radius);
  const linked = inside && !relay.jammed && addProgress(relay, Math.min(dt, relay.remaining), relayConfig.seconds);
  relay.remaining = Math.max(0, relay.remaining - dt);
  if (linked) {
    relay.phase = "complete";
    rewardRelay(run);
    return "completed";
  }
  if (relay.remaining > timerRounding) return entered ? "started" : undefined;
  amend(relay, { phase: "expired", remaining: 0, jammed: false });
  return "expired";
}

export function relayObjective(run: RunState): ObjectiveCard | null {
  const { relay } = run;
  if (!relay || !isRelayActive(relay) || !canFollowCards(run)) return null;
  const { seconds } = relayConfig;
  const inside = isHeroInside(run, relay);
  const jammed = inside && relay.jammed;
  const left = `${Math.ceil(relay.remaining)} seconds left.`;
  const order = inside ? "Keep infected outside the ring." : "Return to the gold ring to finish linking.";
  const idle = `Enter the gold ring. Finish ${relayConfig.seconds} clear seconds; work survives a lost connection.`;
  return cardTo(
    run,
    relay,
    {
      marker: "relay",
      step: jammed ? "cover" : inside ? "hold" : "meet",
      title: jammed ? "Clear the relay ring" : inside ? "Hold the relay ring" : "Restore the rescue relay",
      detail: relay.phase === "available" ? idle : `${left} ${order}`,
      seconds,
    },
    inside ? relay.progress / seconds : null,
  );
}

export function relayStatus({ relay, player }: RunState): string {
  if (!relay || !isRelayActive(relay)) return "";
  if (relay.phase === "available") return `RELAY / ${Math.round(planarDistance(player, relay))}m`;
  const state = relay.jammed ? "JAMMED" : `${Math.floor(relay.progress)}/${relayConfig.seconds}s`;
  return `${state} / ${Math.ceil(relay.remaining)}s`;
}

export function isValidRelay(value: unknown): value is RelayMission {
  if (!isRecord(value) || !isSite(value) || !isBoolean(value.jammed)) return false;
  const { seconds, deadline } = relayConfig;
  const { phase, progress, remaining, jammed } = value;
  if (!isNumberIn(progress, 0, seconds) || !isNumberIn(remaining, 0, deadline)) return false;
  if (phase === "complete") return progress === seconds && !jammed;
  if (progress === seconds) return false;
  if (phase === "linking") return isNumberIn(remaining, aboveZero);
  return !jammed && ((phase === "available" && remaining === deadline) || (phase === "expired" && remaining === 0));
}

function placeRelay(game: WrackfenGame): void {
  const { state: run, supplyAccess, graphics, dialogue, ui } = game;
  const avoid = operationPoints(run);
  const site = firstOpenSpot(run.player, (centre) => findRingSite(centre, supplyAccess, graphics.obstacles, avoid));
  if (!site) return;
  run.relay = createRelay(site.x, site.z);
  dialogue.relay("relay-available", run);
  ui.toast("SIDE QUEST / RELAY / EARN A GUNSHIP + FIELD AID", 1);
}

const relayReports: Record<RelayEvent, (game: WrackfenGame, relay: RelayMission) => void> = {
  started({ dialogue, state, ui }) {
    dialogue.relay("relay-started", state);
    ui.toast(`HOLD THE RING CLEAR / ${relayConfig.seconds} SECONDS`);
  },
  completed({ dialogue, state, audio, ui, graphics }, { x, z }) {
    dialogue.relay("relay-complete", state);
    audio.notify();
    ui.toast("SIGNAL RESTORED / +1 GUNSHIP / FIELD AID", 1, "reward");
    graphics.ring(x, z, linkedRing.radius, linkedRing.color, linkedRing.life);
  },
  expired({ ui }) {
    ui.toast("RELAY CONNECTION LOST / WORK SAVED / RECONNECT AT THE GOLD RING");
  },
  retrying() {},
};

export function updateRelay(this: WrackfenGame, dt: number): void {
  const run = this.state;
  if (this.practice || run.player.hp <= 0) return;
  if (!run.relay && run.wave >= 1 && isScanDue(this, "relay", relayScanPeriod, dt)) placeRelay(this);
  const event = advanceRelay(run, dt);
  if (!event || !run.relay) return;
  relayReports[event](this, run.relay);
  this.saveCheckpoint();
}
