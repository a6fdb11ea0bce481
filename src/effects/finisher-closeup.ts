import { Group, PerspectiveCamera } from "three";
import type { CombatBeat } from "../combat/finishers";
import { notBuilt } from "../core/not-built";
import type { PlayerState } from "../core/run-state";

/** A finisher seen through the hero's eyes. The root hangs on the camera. */
export class FirstPersonBeat {
  readonly root = new Group();
  readonly camera = new PerspectiveCamera();
  /** Without a close-up no finisher starts: it would freeze the street with nothing to see. */
  readonly ready: boolean = notBuilt("FirstPersonBeat.ready", false);

  update(beat: CombatBeat | undefined, player: PlayerState, followCamera: PerspectiveCamera): PerspectiveCamera {
    return notBuilt("FirstPersonBeat.update", followCamera);
  }

  clear(): void {
    notBuilt("FirstPersonBeat.clear");
  }
}
