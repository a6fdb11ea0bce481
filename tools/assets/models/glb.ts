import { mkdir, writeFile } from "node:fs/promises";
import { type Document, Logger, type Primitive, VertexLayout } from "@gltf-transform/core";
import { ALL_EXTENSIONS, EXTMeshoptCompression } from "@gltf-transform/extensions";
import { reorder, weld } from "@gltf-transform/functions";
import { MeshoptEncoder, MeshoptSimplifier } from "meshoptimizer";
import type { Object3D } from "three";
import { GLTFExporter } from "three/addons/exporters/GLTFExporter.js";
import { compressedEnding, modelFolder, writeManifest } from "./manifest";
import { roundVertices, StepwiseIO } from "./stepwise";

/** As much of the page's `FileReader` as the exporter needs. */
class BlobReader {
  result: ArrayBuffer | undefined;
  onloadend: (() => void) | undefined;

  async readAsArrayBuffer(blob: Blob): Promise<void> {
    this.result = await blob.arrayBuffer();
    this.onloadend?.();
  }
}

async function exportBinary(model: Object3D): Promise<Uint8Array> {
  Object.assign(globalThis, { FileReader: BlobReader });
  const binary = await new GLTFExporter().parseAsync(model, {
    binary: true,
    onlyVisible: false,
    animations: model.animations,
  });
  if (!(binary instanceof ArrayBuffer)) throw new Error(`${model.name} was not exported as a binary file`);
  return new Uint8Array(binary);
}

/** A costume part's kind. Other flags of a material tell of shader patches, which no file can hold. */
function lastingExtras({ fieldFinish }: Record<string, unknown>): Record<string, unknown> {
  return typeof fieldFinish === "string" ? { fieldFinish } : {};
}

/** What a vertex shows besides its place, and what a lost unit of it counts beside a place lost by the mesh's size. */
const lookWeights = { NORMAL: 0.2, TEXCOORD_0: 1, _GROOMBLEND: 0.2 } as const;

/** The look of all vertices, one after the other, and what each of a vertex's numbers counts. */
function looksOf(primitive: Primitive): { numbers: Float32Array; weights: number[] } {
  const numbers: number[] = [];
  const weights: number[] = [];
  const attributes = Object.entries(lookWeights).flatMap(([name, weight]) => {
    const attribute = primitive.getAttribute(name);
    if (attribute) weights.push(...Array<number>(attribute.getElementSize()).fill(weight));
    return attribute ?? [];
  });
  const count = primitive.getAttribute("POSITION")?.getCount() ?? 0;
  for (let vertex = 0; vertex < count; vertex++) {
    for (const attribute of attributes) numbers.push(...attribute.getElement(vertex, []));
  }
  return { numbers: Float32Array.from(numbers), weights };
}

const seamGap = 1e-5; // m; sines and cosines of a full turn leave less

/** Puts a coarser set of triangles behind each mesh's own, on the same vertices. `ownCorners` says where it begins. */
async function addFarTriangles(document: Document, farError: number): Promise<void> {
  await MeshoptSimplifier.ready;
  for (const mesh of document.getRoot().listMeshes()) {
    for (const primitive of mesh.listPrimitives()) {
      const corners = primitive.getIndices();
      const own = corners?.getArray();
      const places = primitive.getAttribute("POSITION")?.getArray();
      if (!corners || !own || !(places instanceof Float32Array))
        throw new Error(`${mesh.getName()} has no welded vertices`);
      const fine = Uint32Array.from(own);
      // Both sides of a seam are put at one place, or they would part.
      const joined = places.map((metres) => Math.round(metres / seamGap) * seamGap);
      const [{ length }] = MeshoptSimplifier.simplify(fine, joined, 3, 0, farError, ["ErrorAbsolute"]);
      // So many, but those that also keep the look: without its bevels a box would catch the light like a pillow.
      const { numbers, weights } = looksOf(primitive);
      const looks = [numbers, weights.length, weights] as const;
      const [far] = MeshoptSimplifier.simplifyWithAttributes(fine, joined, 3, ...looks, null, length, 1);
      corners.setArray((own instanceof Uint16Array ? Uint16Array : Uint32Array).from([...own, ...far]));
      primitive.setExtras({ ownCorners: own.length });
    }
  }
}

/**
 * Both files of an untextured model with its clips, all in floats: the game's shaders read positions as metres. With a
 * `farError`, also in metres, they hold a coarser surface besides.
 */
export async function encodeModel(
  model: Object3D,
  farError?: number,
): Promise<{ plain: Uint8Array; compressed: Uint8Array }> {
  await MeshoptEncoder.ready;
  const io = new StepwiseIO()
    .setLogger(new Logger(Logger.Verbosity.WARN))
    .setVertexLayout(VertexLayout.SEPARATE) // the game reads each attribute's array as a whole
    .registerExtensions(ALL_EXTENSIONS);
  const document = await io.readBinary(await exportBinary(model));
  for (const material of document.getRoot().listMaterials()) material.setExtras(lastingExtras(material.getExtras()));
  await document.transform(weld(), reorder({ encoder: MeshoptEncoder }));
  if (farError) await addFarTriangles(document, farError);
  const plain = await io.writeBinary(document);
  roundVertices(document);
  document.createExtension(EXTMeshoptCompression).setRequired(true);
  return { plain, compressed: await io.writeBinary(document) };
}

/** For a last resort, which has no compressed copy, so that it loads whatever is wrong with delivery. */
export async function publishPlain(name: string, model: Object3D): Promise<void> {
  await writeFile(`${modelFolder}/${name}.glb`, (await encodeModel(model)).plain);
}

/** Writes <name>.glb and its compressed copy, and brings the manifest up to date. */
export async function publishModel(name: string, model: Object3D, farError?: number): Promise<void> {
  const { plain, compressed } = await encodeModel(model, farError);
  await mkdir(modelFolder, { recursive: true });
  await writeFile(`${modelFolder}/${name}.glb`, plain);
  await writeFile(`${modelFolder}/${name}${compressedEnding}`, compressed);
  await writeManifest();
  console.log(
    `${name}.glb  ${Math.round(plain.length / 1000)} KB, compressed ${Math.round(compressed.length / 1000)} KB`,
  );
}
