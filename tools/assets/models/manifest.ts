import { createHash } from "node:crypto";
import { readdir, readFile, writeFile } from "node:fs/promises";
import type { ModelManifestEntry } from "../../../src/models/delivery";

export const modelFolder = "public/models";
export const compressedEnding = "-meshopt.glb";

/** Every compressed model that lies in the folder, by the name of its uncompressed file. */
export async function listCompressedModels(): Promise<Record<string, ModelManifestEntry>> {
  const manifest: Record<string, ModelManifestEntry> = {};
  for (const name of (await readdir(modelFolder)).filter((file) => file.endsWith(compressedEnding)).sort()) {
    const content = await readFile(`${modelFolder}/${name}`);
    const sha256 = createHash("sha256").update(content).digest("hex");
    manifest[name.replace(compressedEnding, ".glb")] = { file: `models/${name}`, bytes: content.length, sha256 };
  }
  return manifest;
}

export async function writeManifest(): Promise<void> {
  await writeFile("src/models/model-manifest.json", `${JSON.stringify(await listCompressedModels(), null, 2)}\n`);
}
