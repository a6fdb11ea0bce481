import { Group } from "three";
import { notBuilt } from "../../core/not-built";

export class StreetTrees extends Group {
  update(time: number, reducedMotion: boolean): void {
    notBuilt("StreetTrees.update");
  }
}
