import type { Enemy } from "../combat/enemy";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { RadioLineId } from "./catalogue";

/** Offers a line to the radio and answers whether it was accepted; `allowed` is asked again before it sounds. */
export type RadioPlay = (id: RadioLineId, allowed?: () => boolean) => boolean;
export type RadioSight = (from: Point, to: Point) => boolean;
export type SceneLineId = "alley-quip" | "doorway-quip" | "warden-entourage";
export type RescueLineId = "survivor-found" | "survivor-following" | "survivor-safe";
export type RelayLineId = "relay-available" | "relay-started" | "relay-complete";

/** Decides which radio line is said, and when. */
export class RadioDialogue {
  say(id: RadioLineId, time: number, play: RadioPlay): boolean {
    return notBuilt("RadioDialogue.say", false);
  }
  update(run: RunState, play: RadioPlay, sight?: RadioSight): void {
    notBuilt("RadioDialogue.update");
  }
  ride(run: RunState, play: RadioPlay): boolean {
    return notBuilt("RadioDialogue.ride", false);
  }
  flushRide(run: RunState, play: RadioPlay): void {
    notBuilt("RadioDialogue.flushRide");
  }
  scene(id: SceneLineId, run: RunState): void {
    notBuilt("RadioDialogue.scene");
  }
  rescue(id: RescueLineId, run: RunState): void {
    notBuilt("RadioDialogue.rescue");
  }
  relay(id: RelayLineId, run: RunState): void {
    notBuilt("RadioDialogue.relay");
  }
  companionHelp(run: RunState): void {
    notBuilt("RadioDialogue.companionHelp");
  }
  defeated(enemy: Enemy, run: RunState): void {
    notBuilt("RadioDialogue.defeated");
  }
  snivelerEngaged(enemy: Enemy, run: RunState): void {
    notBuilt("RadioDialogue.snivelerEngaged");
  }
  queueQuip(enemy: Enemy, run: RunState): void {
    notBuilt("RadioDialogue.queueQuip");
  }
  oskidKicked(run: RunState): void {
    notBuilt("RadioDialogue.oskidKicked");
  }
  oskidArrived(run: RunState): void {
    notBuilt("RadioDialogue.oskidArrived");
  }
  surprised(run: RunState): void {
    notBuilt("RadioDialogue.surprised");
  }
  cancelChatter(): void {
    notBuilt("RadioDialogue.cancelChatter");
  }
  cancelRide(): void {
    notBuilt("RadioDialogue.cancelRide");
  }
  reset(): void {
    notBuilt("RadioDialogue.reset");
  }
}
