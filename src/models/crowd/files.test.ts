import { readFile } from "node:fs/promises";
import { MeshoptDecoder } from "three/addons/libs/meshopt_decoder.module.js";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { expect, test, vi } from "vitest";
import { loadCrowdSet, loadEquipmentSet } from "./assets";

let compressed: boolean;

async function readModel(path: string) {
  const file = path.replace("./", "public/").replace(".glb", compressed ? "-meshopt.glb" : ".glb");
  const bytes = await readFile(file);
  const loader = new GLTFLoader().setMeshoptDecoder(MeshoptDecoder);
  return loader.parseAsync(new Uint8Array(bytes).buffer, "");
}

vi.mock("../delivery", () => ({ loadDeliveredModel: (_: unknown, path: string) => readModel(path) }));

test.each([true, false])("every body and all gear can be used as published; compressed: %s", async (form) => {
  compressed = form;
  const warn = vi.spyOn(console, "warn");
  const crowd = await loadCrowdSet();
  const gear = await loadEquipmentSet();
  expect(warn).not.toHaveBeenCalled();
  const detailed = (version: string) => [...crowd.values()].filter(({ geometry }) => geometry.userData[version]).length;
  expect([crowd.size, gear.size]).toEqual([9, 5]);
  expect([detailed("anatomicalVersion"), detailed("regularCrowdVersion")]).toEqual([6, 1]);
  for (const { geometry } of crowd.values()) {
    const [, own, far] = geometry.userData.setStarts;
    expect(far / own).toBeCloseTo(1.35, 2);
  }
});
