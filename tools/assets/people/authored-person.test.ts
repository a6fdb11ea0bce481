import { readFile } from "node:fs/promises";
import { type Object3D, PerspectiveCamera, Texture } from "three";
import { MeshoptDecoder } from "three/addons/libs/meshopt_decoder.module.js";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { expect, test } from "vitest";
import { meshesOf } from "../../../src/drawing/shapes/meshes";
import { prepareFieldAsset } from "../../../src/models/people/field-assets";
import type { PersonIdentity } from "../../../src/models/people/heads/sculpted-head";
import { modelFolder } from "../models/manifest";

const budgets = { rovan: { vertices: 55_000, drawCalls: 12 }, warden: { vertices: 40_000, drawCalls: 13 } } as const;

async function load(identity: PersonIdentity, ending: string) {
  const loader = new GLTFLoader().setMeshoptDecoder(MeshoptDecoder);
  const file = new Uint8Array(await readFile(`${modelFolder}/${identity}-field-${ending}.glb`));
  return prepareFieldAsset(await loader.parseAsync(file.buffer, ""), identity, new Texture());
}

function trianglesFrom(distance: number, root: Object3D): number {
  const camera = new PerspectiveCamera();
  camera.matrixWorld.setPosition(0, 0, distance);
  return meshesOf(root).reduce((sum, mesh) => {
    Reflect.apply(mesh.onBeforeRender, mesh, [undefined, undefined, camera]);
    const { index, attributes, drawRange } = mesh.geometry;
    return sum + Math.min(drawRange.count, (index ?? attributes.position).count - drawRange.start) / 3;
  }, 0);
}

/** How far an expression moves the face at most, in metres downwards. */
function furthestFall(head: Object3D, expression: string): number {
  const face = meshesOf(head).find(({ name }) => name === "dimensional-identity");
  const offsets = face?.geometry.morphAttributes.position?.[face.morphTargetDictionary?.[expression] ?? -1];
  if (!offsets) throw new Error(`The face has no ${expression}`);
  return Math.max(...Array.from({ length: offsets.count }, (_, vertex) => -offsets.getY(vertex)));
}

test.each(["rovan", "warden"] as const)("every published file of %s makes a whole man", async (identity) => {
  for (const ending of ["v6", "v6-meshopt", "v3"]) {
    const { rig, head, skin } = await load(identity, ending);
    const clips = identity === "warden" ? ["idle", "travel", "command"] : ["idle", "travel"];
    const isNewest = ending !== "v3";
    expect(skin.diagnostics()).toMatchObject({ bones: 14, clips, assetVersion: `field-asset-${ending.slice(0, 2)}` });
    expect(rig.root.getObjectByName("field-equipment-v1") !== undefined).toBe(isNewest);
    if (isNewest) expect(trianglesFrom(12, rig.root)).toBeLessThan(trianglesFrom(3, rig.root) / 3);

    const meshes = meshesOf(rig.root);
    const vertices = meshes.reduce((sum, { geometry }) => sum + geometry.attributes.position.count, 0);
    expect(vertices).toBeLessThan(budgets[identity].vertices);
    expect(meshes.length).toBeLessThanOrEqual(budgets[identity].drawCalls);

    expect(head.userData.expressionMeshes).toHaveLength(5); // skin, hair and three parts of the eyes
    expect(furthestFall(head, "blink-left")).toBeGreaterThan(0.005);
    expect(furthestFall(head, "jaw-open")).toBeGreaterThan(0.01);
  }
});
