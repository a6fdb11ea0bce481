import {
  AnimationClip,
  BoxGeometry,
  Float32BufferAttribute,
  Group,
  Mesh,
  MeshStandardMaterial,
  NumberKeyframeTrack,
} from "three";
import { MeshoptDecoder } from "three/addons/libs/meshopt_decoder.module.js";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { expect, test } from "vitest";
import { encodeModel } from "./glb";

test("both files keep a figure's frames, clip, costume kind and plain attribute arrays", async () => {
  const geometry = new BoxGeometry(1, 2, 3);
  const { position } = geometry.attributes;
  const raised = Array.from(position.array, (value, index) => (index % 3 === 1 ? value + 5 : value));
  geometry.morphAttributes.position = [new Float32BufferAttribute(raised, 3)];
  const material = new MeshStandardMaterial({ vertexColors: false });
  material.userData = { fieldFinish: "leather", patched: true };
  const mesh = new Mesh(geometry, material);
  mesh.name = "coat";
  const figure = new Group().add(mesh);
  figure.animations = [
    new AnimationClip("idle", 1, [new NumberKeyframeTrack("coat.scale", [0, 1], [1, 1, 1, 2, 2, 2])]),
  ];

  const { plain, compressed } = await encodeModel(figure);
  for (const bytes of [plain, compressed]) {
    const loader = new GLTFLoader().setMeshoptDecoder(MeshoptDecoder);
    const { scene, animations } = await loader.parseAsync(new Uint8Array(bytes).buffer, "");
    const loaded = scene.getObjectByName("coat");
    if (!(loaded instanceof Mesh)) throw new Error("The coat is gone");
    expect(animations.map(({ name }) => name)).toEqual(["idle"]);
    expect(loaded.material.userData).toEqual({ fieldFinish: "leather" });
    const base = loaded.geometry.attributes.position;
    expect(base.array).toHaveLength(base.count * 3);
    const offsets = loaded.geometry.morphAttributes.position[0];
    for (let vertex = 0; vertex < base.count; vertex++) expect(offsets.getY(vertex)).toBeCloseTo(5, 6);
  }
});
