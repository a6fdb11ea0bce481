import { CylinderGeometry, Mesh, MeshBasicMaterial, Vector3 } from "three";
import { layBetween } from "../../../drawing/shapes/solids";

const thread = new CylinderGeometry(0.018, 0.018, 1, 6);

/** The unlit material of what glows by itself: it looks the same by day and by night. */
export function glowMaterial(color: number): MeshBasicMaterial {
  return new MeshBasicMaterial({ color, toneMapped: false, fog: false });
}

/** A thin beam from somebody at work to his task. */
export class LinkBeam {
  readonly mesh: Mesh;
  readonly from = new Vector3();
  readonly to = new Vector3();

  constructor(color: number) {
    this.mesh = new Mesh(thread, glowMaterial(color));
    this.mesh.visible = false;
  }

  /** Shows the beam between `from` and `to`, or hides it. */
  show(visible: boolean): void {
    this.mesh.visible = visible;
    if (visible) this.mesh.scale.y = layBetween(this.mesh, this.from, this.to);
  }
}
