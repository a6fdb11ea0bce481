/*
 * Checks the finished models in public/models, so those files must exist before the tests run.
 * `load` reads a file and hands over its single mesh, and `toes` follows one foot through the
 * morph frames to show that the walk stays on the ground. The names in `bodies` and `gear` locate
 * the files and also steer the checks: they decide how many frames are expected and which older
 * file a model is compared with.
 */
import { readFile } from "node:fs/promises";
import { type BufferGeometry, Mesh } from "three";
import { MeshoptDecoder } from "three/addons/libs/meshopt_decoder.module.js";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { expect, test } from "vitest";
import { countOpenEdges } from "./surface-nets";

const walkFrames = 8;
const bodies = {
  "regular-crowd-v1": 2400,
  "authored-patient": 2400,
  "authored-mutant": 3500,
  "authored-oskid": 4500,
  "bulwark-field-v5": 4500,
  "brute-field-v5": 4500,
  "charger-field-v5": 4500,
  "howler-field-v5": 4500,
  "oskid-field-v5": 4500,
  "cycler-field-v5": 4500,
};
const gear = ["bulwark", "charger", "brute", "howler", "colossus"].map((load) => `${load}-equipment-v3`);

async function load(file: string): Promise<Mesh> {
  const bytes = await readFile(`public/models/${file}.glb`);
  const loader = new GLTFLoader().setMeshoptDecoder(MeshoptDecoder);
  // A Node buffer can be a window on a larger shared pool. The copy gives the parser an
  // ArrayBuffer that holds this file alone.
  const { scene } = await loader.parseAsync(new Uint8Array(bytes).buffer, "");
  const meshes: Mesh[] = [];
  scene.traverse((node) => {
    if (node instanceof Mesh) meshes.push(node);
  });
  expect(meshes).toHaveLength(1);
  return meshes[0];
}

interface Foot {
  height: number;
  z: number;
}

/** The toes of one side in a frame: their lowest point, and where they are. */
function toes({ attributes, morphAttributes }: BufferGeometry, frame: number, side: 1 | -1): Foot {
  const { position } = attributes;
  const offsets = morphAttributes.position?.[frame];
  const places: Foot[] = [];
  for (let vertex = 0; vertex < position.count; vertex++) {
    // Toes are picked by their rest position, so the same vertices are followed in every frame and
    // their mean z can be compared between frames.
    const isToe = position.getY(vertex) < 0.09 && position.getZ(vertex) > 0.1 && position.getX(vertex) * side > 0;
    if (!isToe || !offsets) continue;
    places.push({
      height: position.getY(vertex) + offsets.getY(vertex),
      z: position.getZ(vertex) + offsets.getZ(vertex),
    });
  }
  // If no toes are found this is 0 / 0, so NaN, and the lowest height is Infinity; the checks on a
  // planted foot then fail instead of passing on nothing.
  const mean = places.reduce((sum, { z }) => sum + z, 0) / places.length;
  return { height: Math.min(...places.map(({ height }) => height)), z: mean };
}

test.each(Object.entries(bodies))("%s is closed, keeps its budget and walks on the ground", async (name, budget) => {
  for (const form of ["", "-meshopt"]) {
    const { geometry } = await load(name + form);
    expect(geometry.attributes.position.count).toBeLessThanOrEqual(budget);
    expect(countOpenEdges(geometry.index?.array ?? [0])).toBe(0);
    expect(geometry.morphAttributes.normal).toHaveLength(name.includes("oskid") ? 11 : 10);
    for (const side of [1, -1] as const) {
      const steps = Array.from({ length: walkFrames }, (_, frame) => toes(geometry, frame, side));
      const planted = side === 1 ? [0, 1, 2, 3] : [4, 5, 6, 7];
      for (const frame of planted) {
        expect(steps[frame].height, `${name} foot ${side} frame ${frame}`).toBeLessThan(0.03);
        // The figure walks on the spot, so a planted foot slides back. Going from z 0.30 to 0.12
        // gives 0.18, inside the limits of 0.15 and 0.2. The remainder joins frame 7 to frame 0.
        const back = steps[frame].z - steps[(frame + 1) % walkFrames].z;
        expect(back, `${name} foot ${side} frame ${frame}`).toBeGreaterThan(0.15);
        expect(back).toBeLessThan(0.2);
      }
    }
  }
});

test.each(gear)("%s keeps its budget and has every frame", async (name) => {
  for (const form of ["", "-meshopt"]) {
    const { geometry, userData } = await load(name + form);
    expect(geometry.attributes.position.count).toBeLessThanOrEqual(1200);
    expect(geometry.morphAttributes.position).toHaveLength(10);
    expect(userData.fieldGearVersion).toBe(3);
  }
});

test("each last resort is the same figure with fewer vertices", async () => {
  const sculpts = Object.keys(bodies).filter((name) => name.endsWith("-field-v5"));
  for (const name of sculpts) {
    const [older, newer] = [await load(name.replace("v5", "v3")), await load(name)];
    expect([older.userData.fieldSpecialVersion, newer.userData.fieldSpecialVersion]).toEqual([3, 5]);
    // The loader puts attribute names it does not know into lower case, so the mask is looked up
    // that way.
    expect(older.geometry.attributes).toHaveProperty("_sculptmask");
    expect(older.geometry.morphAttributes.position).toHaveLength(name.includes("oskid") ? 11 : 10);
    expect(older.geometry.attributes.position.count).toBeLessThan(newer.geometry.attributes.position.count / 2);
  }
  for (const name of gear) {
    // The charger's older gear is v2 and the others' is v1, so "charger-equipment-v3" becomes
    // "charger-equipment-v2".
    const { geometry } = await load(name.replace("v3", name.includes("charger") ? "v2" : "v1"));
    expect(geometry.morphAttributes.position).toHaveLength(10);
  }
});
