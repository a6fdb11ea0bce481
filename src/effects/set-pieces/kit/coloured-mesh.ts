import { Group, type Mesh, MeshStandardMaterial } from "three";
import { sharedMesh } from "../../../drawing/shapes/merging";
import { partMaterial } from "../../../drawing/shapes/parts";
import { addPieces, box, type Pieces } from "../../../drawing/shapes/pieces";
import type { ColoredBox } from "../../../drawing/shapes/solids";
import { bakeRigGeometry } from "../../../models/people/rig-merging";
import { applyBodyFinish } from "../../../models/vehicles/surface-patches";

const finish = new MeshStandardMaterial({
  name: "field-equipment",
  vertexColors: true,
  roughness: 0.7,
  metalness: 0.28,
});
applyBodyFinish(finish);

/** One mesh of bevelled boxes, and of other pieces that are made of `partMaterial`; their colours are its vertices'. */
export function colouredBoxMesh(boxes: readonly ColoredBox[], ...others: Pieces[]): Mesh {
  const bevelled = boxes.map(([color, size, at]) => box(partMaterial(color), size, at));
  return sharedMesh(bakeRigGeometry({ root: addPieces(new Group(), bevelled, others) }), finish);
}
