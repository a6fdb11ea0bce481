import { Group } from "three";
import { notBuilt } from "../../core/not-built";

/** A set piece that shows nothing yet; `Frame` is what its `update` is handed. */
export class PlannedPiece<Frame extends unknown[]> {
  readonly root = Object.assign(new Group(), { visible: false });

  update(...frame: Frame): void {
    notBuilt(`${this.constructor.name}.update`);
  }
}
