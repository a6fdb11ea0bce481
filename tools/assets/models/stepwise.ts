import { type Document, type JSONDocument, NodeIO } from "@gltf-transform/core";
import { MeshoptEncoder } from "meshoptimizer";

/** The steps that vertices are rounded to, as powers of two: 0.06 mm for places, a tenth of a degree for normals. */
const finestSteps = { POSITION: -14, NORMAL: -9, TEXCOORD_0: -13, COLOR_0: -10 } as const;

/** Changes nothing that anybody can see, parts no vertices that meet, and lets `StepwiseIO` pack the numbers. */
export function roundVertices(document: Document): void {
  const primitives = document
    .getRoot()
    .listMeshes()
    .flatMap((mesh) => mesh.listPrimitives());
  for (const shape of primitives.flatMap((primitive) => [primitive, ...primitive.listTargets()]))
    for (const [kind, power] of Object.entries(finestSteps)) {
      const attribute = shape.getAttribute(kind);
      const numbers = attribute?.getArray();
      if (numbers instanceof Float32Array)
        attribute?.setArray(numbers.map((number) => Math.round(number / 2 ** power) * 2 ** power));
    }
}

/** Each number as a whole one of three bytes and a power of two, which all share; nothing if that would lose any. */
function packWhole(bytes: Uint8Array): Uint8Array | undefined {
  const numbers = new Float32Array(new Uint8Array(bytes).buffer);
  for (let power = 0; power >= finestSteps.POSITION; power--) {
    const wholes = numbers.map((number) => number / 2 ** power);
    if (wholes.every((whole) => Number.isInteger(whole) && Math.abs(whole) < 2 ** 23))
      return new Uint8Array(Int32Array.from(wholes, (whole) => (power << 24) | (whole & 0xffffff)).buffer);
  }
}

/** Writes compressed models a third smaller where numbers share a step. The decoder gives back the same floats. */
export class StepwiseIO extends NodeIO {
  private readonly wholeViews: boolean[] = []; // in the order of the compressed buffer views

  constructor() {
    super();
    const encodeGltfBuffer: typeof MeshoptEncoder.encodeGltfBuffer = (source, count, size, mode) => {
      const wholes = mode === "ATTRIBUTES" ? packWhole(source) : undefined;
      this.wholeViews.push(wholes !== undefined);
      return MeshoptEncoder.encodeGltfBuffer(wholes ?? source, count, size, mode);
    };
    this.registerDependencies({ "meshopt.encoder": { ...MeshoptEncoder, encodeGltfBuffer } });
  }

  override async writeJSON(...request: Parameters<NodeIO["writeJSON"]>): Promise<JSONDocument> {
    this.wholeViews.length = 0;
    const file = await super.writeJSON(...request);
    const views = file.json.bufferViews?.flatMap(({ extensions }) => extensions?.EXT_meshopt_compression ?? []) ?? [];
    for (const [index, view] of views.entries())
      if (this.wholeViews[index]) Object.assign(view, { filter: "EXPONENTIAL" });
    return file;
  }
}
