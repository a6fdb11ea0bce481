import { Mesh } from "three";
import { notBuilt } from "../core/not-built";

/** The flamethrower's tongues. */
export class FlamethrowerStream {
  readonly mesh = new Mesh();

  emit(x: number, z: number, angle: number, reach: number, lowQuality = false): void {
    notBuilt("FlamethrowerStream.emit");
  }

  update(dt: number, reduced: boolean): void {
    notBuilt("FlamethrowerStream.update");
  }

  clear(): void {
    notBuilt("FlamethrowerStream.clear");
  }

  diagnostics(): object {
    return notBuilt("FlamethrowerStream.diagnostics", {});
  }
}
