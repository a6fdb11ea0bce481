import type { Enemy } from "../combat/enemies/enemy";
import { planarDistance } from "../core/geometry";
import { isFighting, type RunState } from "../core/run-state";
import type { Sight } from "../core/street/sight";
import type { VehicleKind } from "../core/tables";
import { enemyQuips, isRovanLine, type RadioLineId, radioLines } from "./catalogue";
import { chatterConfig, examineStreet, healthShare } from "./chatter";

/** Offers a line to the radio and answers whether it was accepted; `allowed` is asked again before it sounds. */
export type RadioPlay = (id: RadioLineId, allowed?: () => boolean) => boolean;
type SceneLineId = "alley-quip" | "doorway-quip" | "warden-entourage";
export type RescueLineId = "survivor-found" | "survivor-following" | "survivor-safe";
type RelayLineId = "relay-available" | "relay-started" | "relay-complete";

/** The time in which an event's line may still be said. */
export interface ChatterWindow {
  until: number;
}

interface LineWindow<Id extends RadioLineId = RadioLineId> extends ChatterWindow {
  id: Id;
}

/** All in seconds. */
const dialogueConfig = {
  examineEvery: 0.25,
  rideWindow: 10,
  sceneWindow: 35,
  missionWindow: 14,
  quip: { gap: 20, window: 30 },
  companion: { gap: 60, window: 12 },
  oskidArrival: { delay: 2, window: 35 },
  oskidKick: { delay: 0.4, window: 8 },
  surprise: { delay: 0.3, window: 5 },
} as const;

/** Every other ride asks for "car-entry". */
const rideLines: Partial<Record<VehicleKind, RadioLineId>> = {
  motorcycle: "blessed-ride",
  mech: "exo-entry",
  caddy: "caddy-entry",
  r8: "r8-entry",
  mustang: "mustang-entry",
  darkhorse: "mustang-entry",
  bullitt: "mustang-entry",
  corvette: "vette-entry",
};

const never = Number.NEGATIVE_INFINITY;

function delayed(now: number, { delay, window }: { delay: number; window: number }): ChatterWindow & { at: number } {
  return { at: now + delay, until: now + window };
}

/** Remembers what the radio has said in this run and what it still has to say. Times are the run's seconds. */
export class RadioDialogue {
  readonly calls = new Map<RadioLineId, number>();
  readonly begun = new Set<RadioLineId>(); // lines that have sounded since they were last offered
  last = never; // Wobbin's lines don't count
  lastRovan = never;
  lastQuip = never;
  lastHorde = never;
  lastCompanion = never;
  lastAmbient: RadioLineId | undefined = undefined;
  lowHealth = false; // warned, and not recovered since
  lowArmor = false;
  hordeIndex = 0;
  companionIndex = 0;
  private examinedAt = never;

  pendingRide: (LineWindow & { kind: VehicleKind }) | undefined = undefined;
  pendingRelay: LineWindow<RelayLineId> | undefined = undefined;
  pendingRescue: LineWindow<RescueLineId> | undefined = undefined;
  pendingScene: LineWindow<SceneLineId> | undefined = undefined;
  pendingQuip: LineWindow | undefined = undefined;
  pendingOskid: (LineWindow & { at: number }) | undefined = undefined;
  pendingSurprise: (ChatterWindow & { at: number }) | undefined = undefined;
  pendingThanks: ChatterWindow | undefined = undefined;
  pendingCompanion: ChatterWindow | undefined = undefined;
  pendingRelayReply: ChatterWindow | undefined = undefined;

  /** Offers a line that is out of its cooldown. A refused line starts none. */
  say(id: RadioLineId, time: number, play: RadioPlay): boolean {
    return this.isRested(id, time) && this.sayRegardless(id, time, play);
  }

  /** A line may wait long for its turn, so its cooldown starts over when it is heard. */
  heard(id: RadioLineId, time: number): void {
    if (this.calls.has(id)) this.calls.set(id, time);
    this.begun.add(id);
  }

  /** Offers a line whatever its cooldown. */
  sayRegardless(id: RadioLineId, time: number, play: RadioPlay): boolean {
    this.begun.delete(id);
    if (!play(id)) return false;
    this.calls.set(id, time);
    if (radioLines[id].speaker !== "WOBBIN") this.last = time;
    if (isRovanLine(id)) this.lastRovan = time;
    return true;
  }

  update(run: RunState, play: RadioPlay, sight: Sight = () => true): void {
    if (!isFighting(run)) {
      this.cancelRide();
      this.cancelChatter();
      return;
    }
    if (!canBeSurprised(run)) this.pendingSurprise = undefined;
    if (this.pendingRide) {
      this.flushRide(run, play);
      return;
    }
    if (run.time - this.examinedAt < dialogueConfig.examineEvery) return;
    this.examinedAt = run.time;
    examineStreet(this, run, play, sight);
  }

  /** On mounting; true when the ride's line is said or waits to be. */
  ride(run: RunState, play: RadioPlay): boolean {
    this.cancelRide();
    const kind = run.player.vehicle?.kind;
    if (!kind || run.phase !== "playing" || run.player.hp <= 0) return false;
    const id = rideLines[kind] ?? "car-entry";
    if (!this.isRested(id, run.time)) return false;
    this.pendingRide = { kind, id, until: run.time + dialogueConfig.rideWindow };
    this.flushRide(run, play);
    return true;
  }

  flushRide(run: RunState, play: RadioPlay): void {
    const ride = this.pendingRide;
    if (!ride) return;
    const stillRiding = run.phase === "playing" && run.player.hp > 0 && run.player.vehicle?.kind === ride.kind;
    if (!stillRiding || run.time > ride.until || this.sayRegardless(ride.id, run.time, play)) this.cancelRide();
  }

  scene(id: SceneLineId, run: RunState): void {
    if (!isFighting(run) || !this.isRested(id, run.time)) return;
    if (this.pendingScene && id !== "doorway-quip") return;
    this.pendingScene = { id, until: run.time + dialogueConfig.sceneWindow };
  }

  rescue(id: RescueLineId, run: RunState): void {
    this.pendingRescue = { id, until: run.time + dialogueConfig.missionWindow };
  }

  relay(id: RelayLineId, run: RunState): void {
    this.pendingRelay = { id, until: run.time + dialogueConfig.missionWindow };
  }

  companionHelp(run: RunState): void {
    const { gap, window } = dialogueConfig.companion;
    if (this.pendingCompanion || !isFighting(run) || healthShare(run) <= chatterConfig.talkative) return;
    if (run.time - this.lastCompanion < gap || run.companion?.phase !== "active" || run.companion.curing) return;
    this.pendingCompanion = { until: run.time + window };
  }

  defeated(enemy: Enemy, run: RunState): void {
    this.queueQuip(enemy, run);
  }

  snivelerEngaged(enemy: Enemy, run: RunState): void {
    if (enemy.kind === "howler" && enemy.hp > 0 && run.zombies.includes(enemy)) this.queueQuip(enemy, run);
  }

  queueQuip(enemy: Enemy, run: RunState): void {
    const { gap, window } = dialogueConfig.quip;
    const id = enemyQuips[enemy.kind];
    if (!id || this.pendingQuip || !isFighting(run) || planarDistance(enemy, run.player) > chatterConfig.nearby) return;
    if (run.time - this.lastQuip < gap || !this.isRested(id, run.time)) return;
    this.pendingQuip = { id, until: run.time + window };
  }

  oskidKicked(run: RunState): void {
    if (run.phase !== "playing" || run.divinePending || !this.isRested("oskid-reply", run.time)) return;
    this.pendingOskid = { id: "oskid-reply", ...delayed(run.time, dialogueConfig.oskidKick) };
  }

  oskidArrived(run: RunState): void {
    if (run.phase !== "playing") return;
    const id = run.district > 0 ? "oskid-return" : "oskid-reply";
    this.pendingOskid = { id, ...delayed(run.time, dialogueConfig.oskidArrival) };
  }

  surprised(run: RunState): void {
    if (this.pendingSurprise || !isFighting(run) || !canBeSurprised(run) || !this.isRested("caralho", run.time)) return;
    this.pendingSurprise = delayed(run.time, dialogueConfig.surprise);
  }

  /** Closes every window but the ride's and the relay's. */
  cancelChatter(): void {
    this.pendingQuip = undefined;
    this.pendingRescue = undefined;
    this.pendingOskid = undefined;
    this.pendingSurprise = undefined;
    this.pendingThanks = undefined;
    this.pendingCompanion = undefined;
    this.pendingRelayReply = undefined;
    this.pendingScene = undefined;
  }

  cancelRide(): void {
    this.pendingRide = undefined;
  }

  /** For a new run. Both rotations go on where they were: few runs are long enough for a whole round. */
  reset(): void {
    const { hordeIndex, companionIndex } = this;
    Object.assign(this, new RadioDialogue(), { hordeIndex, companionIndex });
  }

  private isRested(id: RadioLineId, time: number): boolean {
    return time - (this.calls.get(id) ?? never) >= radioLines[id].cooldown;
  }
}

function canBeSurprised(run: RunState): boolean {
  return !run.player.vehicle && healthShare(run) >= chatterConfig.critical;
}
