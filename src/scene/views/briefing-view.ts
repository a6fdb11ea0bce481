import { Vector3 } from "three";
import { type OpeningMoment, OpeningStage, tightenOpeningLight } from "../../effects/opening-stage";
import type { BattlefieldGraphics } from "../graphics";

/** What a briefing takes over of the street. */
type BriefedStreet = Pick<
  BattlefieldGraphics,
  "scene" | "camera" | "lights" | "preparing" | "opening" | "restoreKeyLight"
>;

const shadowFocus = new Vector3();

/** Shows the staged departure at a second of it, in the middle of the street; `endBriefing` gives the street back. */
export function renderBriefing(this: BriefedStreet, time: number): OpeningMoment {
  this.opening ??= new OpeningStage();
  this.restoreKeyLight ??= tightenOpeningLight(this.lights.sun);
  const { root } = this.opening;
  // The stage's lights would change every program that a preparation compiles.
  if (!root.parent && !this.preparing) this.scene.add(root);
  const moment = this.opening.update(time, this.camera.aspect);
  this.lights.centreShadows(shadowFocus.set(0, 0, moment.distance));
  return moment;
}

export function endBriefing(this: BriefedStreet): void {
  this.opening?.dispose();
  this.opening = undefined;
  this.restoreKeyLight?.();
  this.restoreKeyLight = undefined;
}
