/*
 * Fits a model into the picture by measuring and correcting in rounds. Sampled vertices are
 * gathered once in world space; each round projects them, takes their box on the screen and shifts
 * the camera by the error. Perspective makes a single step inexact, hence the repeats. The
 * camera's direction stays as the caller set it.
 */
import { Mesh, type Object3D, type PerspectiveCamera, Vector2, Vector3 } from "three";

const rounds = 12;

/** Every few of the visible corners, in the world. */
function cornersOf(model: Object3D): Vector3[] {
  const corners: Vector3[] = [];
  model.updateMatrixWorld(true);
  model.traverseVisible((node) => {
    if (!(node instanceof Mesh)) return;
    const { position } = node.geometry.attributes;
    // Below 800 vertices all are taken; 2000 give a step of 5.
    const step = Math.max(1, Math.floor(position.count / 400));
    for (let index = 0; index < position.count; index += step) {
      corners.push(node.getVertexPosition(index, new Vector3()).applyMatrix4(node.matrixWorld));
    }
  });
  return corners;
}

/** Moves the camera, which looks along its own direction, until the model fills that share of the picture's middle. */
export function fillPicture(camera: PerspectiveCamera, model: Object3D, share: number, raise = 0): void {
  const corners = cornersOf(model);
  const seen = new Vector3();
  for (let round = 0; round < rounds; round++) {
    camera.updateMatrixWorld(true);
    camera.updateProjectionMatrix();
    const least = new Vector2(Infinity, Infinity);
    const most = new Vector2(-Infinity, -Infinity);
    let depth = 0;
    for (const corner of corners) {
      seen.copy(corner).applyMatrix4(camera.matrixWorldInverse);
      depth -= seen.z / corners.length;
      seen.applyMatrix4(camera.projectionMatrix);
      least.min(seen as unknown as Vector2);
      most.max(seen as unknown as Vector2);
    }
    // The tangent of half the field of view; times the depth it is half the picture's height
    // there, about 1.94 at depth 10 and 22 degrees.
    const slope = 1 / camera.projectionMatrix.elements[5];
    const size = Math.max(most.x - least.x, most.y - least.y) / 2;
    camera.translateX((depth * slope * camera.aspect * (most.x + least.x)) / 2);
    camera.translateY((depth * slope * (most.y + least.y - 2 * raise)) / 2);
    // Negative is forwards: at depth 10, a size of 0.4 with a share of 0.8 moves the camera 5
    // closer.
    camera.translateZ(depth * (size / share - 1));
  }
}
