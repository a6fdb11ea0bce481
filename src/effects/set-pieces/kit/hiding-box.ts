import { Box3, Matrix4, type Object3D, Ray, Vector3 } from "three";
import type { Triple } from "../../../drawing/measures";

const margin = 0.25; // m
const sight = new Ray();
const intoOwnFrame = new Matrix4();

/** Tells whether an object hides the hero from the camera. The box is in the object's own frame. */
export class HidingBox {
  private readonly box: Box3;
  private readonly wideBox: Box3;
  private isHiding = false;

  constructor(
    private readonly object: Object3D,
    least: Triple,
    most: Triple,
  ) {
    this.box = new Box3(new Vector3(...least), new Vector3(...most));
    this.wideBox = this.box.clone().expandByScalar(margin);
  }

  /** Whether it stands between the two, as last drawn. At its edge the answer stays, or what hangs on it would flicker. */
  hides(point: Vector3, eye: Vector3): boolean {
    sight.origin.copy(point);
    sight.lookAt(eye).applyMatrix4(intoOwnFrame.copy(this.object.matrixWorld).invert());
    this.isHiding = sight.intersectsBox(this.isHiding ? this.wideBox : this.box);
    return this.isHiding;
  }
}
