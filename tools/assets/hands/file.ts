// Writes the hand's model file: two jointed nodes, with the shapes that the game blends as morph targets.
import { Document, Logger, type Material, NodeIO, type Primitive, VertexLayout } from "@gltf-transform/core";
import { reorder } from "@gltf-transform/functions";
import { MeshoptEncoder } from "meshoptimizer";
import { Color } from "three";
import type { Triple } from "../crowd/skeleton";
import { poses } from "./poses";
import { carried, type Shell } from "./sculpture";
import { poseHand } from "./skeleton";

export interface Layer {
  shell: Shell;
  material: string;
  color: number;
  roughness: number;
}

interface Joint {
  name: string;
  /** What lies in the node's origin. */
  centre: Triple;
  layers: readonly Layer[];
  /** The base shape's pose; the named ones become morph targets. */
  morphs: readonly (keyof typeof poses)[];
}

const steps = { place: 32_768, normal: 128 } as const; // to a metre, to 1
const rounded = (values: Float32Array, step: number) => values.map((value) => Math.round(value * step) / step);
const difference = (values: Float32Array, from: Float32Array) => values.map((value, index) => value - from[index]);

/** Moves positions so that what the fist holds lies in the origin, and lets them grow. */
function fitted(positions: Float32Array, centre: Triple, size: number): Float32Array {
  return rounded(
    positions.map((value, index) => (value - centre[index % 3]) * size),
    steps.place,
  );
}

/** The first joint lies in the file's origin. */
export async function writeHand(joints: readonly Joint[], size: number): Promise<Uint8Array> {
  await MeshoptEncoder.ready;
  const document = new Document().setLogger(new Logger(Logger.Verbosity.WARN));
  const buffer = document.createBuffer();
  const scene = document.createScene("first-person-hand");
  const materials = new Map<string, Material>();
  const floats = (values: Float32Array, sparse = false) =>
    document.createAccessor().setType("VEC3").setArray(values).setBuffer(buffer).setSparse(sparse);

  const primitiveOf = ({ shell, material, color, roughness }: Layer, { centre, morphs }: Joint): Primitive => {
    const finish = materials.get(material) ?? document.createMaterial(material);
    materials.set(material, finish);
    const { r, g, b } = new Color(color);
    finish.setBaseColorFactor([r, g, b, 1]).setRoughnessFactor(roughness).setMetallicFactor(0);
    const base = carried(shell, poseHand(poses.fist));
    const places = fitted(base.positions, centre, size);
    const normals = rounded(base.normals, steps.normal);
    const paints = new Uint8Array((shell.paints.length / 3) * 4).fill(255);
    shell.paints.forEach((value, index) => {
      paints[4 * Math.floor(index / 3) + (index % 3)] = Math.round(255 * Math.min(1, value));
    });
    const primitive = document
      .createPrimitive()
      .setMaterial(finish)
      .setIndices(
        document.createAccessor().setType("SCALAR").setArray(Uint16Array.from(shell.triangles)).setBuffer(buffer),
      )
      .setAttribute("POSITION", floats(places))
      .setAttribute("NORMAL", floats(normals))
      .setAttribute(
        "COLOR_0",
        document.createAccessor().setType("VEC4").setArray(paints).setNormalized(true).setBuffer(buffer),
      );
    for (const name of morphs) {
      const posed = carried(shell, poseHand(poses[name]));
      const moved = difference(fitted(posed.positions, centre, size), places);
      const turned = difference(rounded(posed.normals, steps.normal), normals);
      primitive.addTarget(
        document
          .createPrimitiveTarget(name)
          .setAttribute("POSITION", floats(moved, name === "trigger"))
          .setAttribute("NORMAL", floats(turned, name === "trigger")),
      );
    }
    return primitive;
  };

  for (const joint of joints) {
    const { name, layers, morphs, centre } = joint;
    const mesh = document.createMesh(name);
    for (const layer of layers) mesh.addPrimitive(primitiveOf(layer, joint));
    if (morphs.length > 0) mesh.setExtras({ targetNames: [...morphs] }).setWeights(morphs.map(() => 0));
    const [x, y, z] = fitted(Float32Array.from(centre), joints[0].centre, size);
    scene.addChild(document.createNode(name).setMesh(mesh).setTranslation([x, y, z]));
  }
  await document.transform(reorder({ encoder: MeshoptEncoder }));
  return new NodeIO().setVertexLayout(VertexLayout.SEPARATE).writeBinary(document);
}
