import { Group } from "three";
import type { CompanionRecord } from "../combat/companion";
import type { ServiceAlleyLayout, Shortcut } from "../combat/service-alley";
import { notBuilt } from "../core/not-built";

/** The gate that Wobbin opens. */
export class ServiceAlleyGate {
  readonly root = new Group();

  update(
    shortcut: Shortcut | undefined,
    layout: ServiceAlleyLayout | undefined,
    companion: CompanionRecord | undefined,
    working: boolean,
  ): void {
    notBuilt("ServiceAlleyGate.update");
  }
}
