import { mkdir, writeFile } from "node:fs/promises";
import { Logger, VertexLayout } from "@gltf-transform/core";
import { ALL_EXTENSIONS, EXTMeshoptCompression } from "@gltf-transform/extensions";
import { reorder, weld } from "@gltf-transform/functions";
import { MeshoptEncoder } from "meshoptimizer";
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

/** Both files of an untextured model with its clips, all in floats: the game's shaders read positions as metres. */
export async function encodeModel(model: Object3D): Promise<{ plain: Uint8Array; compressed: Uint8Array }> {
  await MeshoptEncoder.ready;
  const io = new StepwiseIO()
    .setLogger(new Logger(Logger.Verbosity.WARN))
    .setVertexLayout(VertexLayout.SEPARATE) // the game reads each attribute's array as a whole
    .registerExtensions(ALL_EXTENSIONS);
  const document = await io.readBinary(await exportBinary(model));
  for (const material of document.getRoot().listMaterials()) material.setExtras(lastingExtras(material.getExtras()));
  await document.transform(weld(), reorder({ encoder: MeshoptEncoder }));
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
export async function publishModel(name: string, model: Object3D): Promise<void> {
  const { plain, compressed } = await encodeModel(model);
  await mkdir(modelFolder, { recursive: true });
  await writeFile(`${modelFolder}/${name}.glb`, plain);
  await writeFile(`${modelFolder}/${name}${compressedEnding}`, compressed);
  await writeManifest();
  console.log(
    `${name}.glb  ${Math.round(plain.length / 1000)} KB, compressed ${Math.round(compressed.length / 1000)} KB`,
  );
}
