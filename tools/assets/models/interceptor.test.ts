import { readFile } from "node:fs/promises";
import { Box3 } from "three";
import { MeshoptDecoder } from "three/addons/libs/meshopt_decoder.module.js";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { expect, test } from "vitest";
import { applyVehicleFinish } from "../../../src/models/vehicles/finish";
import { encodeModel } from "./glb";
import { buildInterceptor } from "./interceptor";

const parse = (bytes: Uint8Array) =>
  new GLTFLoader().setMeshoptDecoder(MeshoptDecoder).parseAsync(new Uint8Array(bytes).buffer, "");

test("both published files hold the car as it is built, to a tenth of a millimetre", async () => {
  const built = new Box3().setFromObject(buildInterceptor(), true);
  for (const name of ["car.glb", "car-meshopt.glb"]) {
    const { scene } = await parse(await readFile(`public/models/${name}`));
    const { min, max } = new Box3().setFromObject(scene, true);
    expect(min.distanceTo(built.min) + max.distanceTo(built.max)).toBeLessThan(1e-4);
  }
});

test("a model is written the same each time, and never as finished", async () => {
  const [first, second] = [await encodeModel(buildInterceptor()), await encodeModel(buildInterceptor())];
  expect(Buffer.compare(first.compressed, second.compressed)).toBe(0);
  const { plain } = await encodeModel(applyVehicleFinish(buildInterceptor()));
  expect(new TextDecoder().decode(plain)).not.toContain("fieldFinish");
});
