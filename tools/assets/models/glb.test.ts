import {
  AnimationClip,
  BoxGeometry,
  Float32BufferAttribute,
  Group,
  Mesh,
  MeshStandardMaterial,
  NumberKeyframeTrack,
  SphereGeometry,
  Vector3,
} from "three";
import { MeshoptDecoder } from "three/addons/libs/meshopt_decoder.module.js";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { expect, test } from "vitest";
import { encodeModel } from "./glb";

async function load(bytes: Uint8Array, name: string) {
  const loader = new GLTFLoader().setMeshoptDecoder(MeshoptDecoder);
  const { scene, animations } = await loader.parseAsync(new Uint8Array(bytes).buffer, "");
  const mesh = scene.getObjectByName(name);
  if (!(mesh instanceof Mesh)) throw new Error(`The ${name} is gone`);
  return { mesh, animations };
}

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
    const { mesh: loaded, animations } = await load(bytes, "coat");
    expect(animations.map(({ name }) => name)).toEqual(["idle"]);
    expect(loaded.material.userData).toEqual({ fieldFinish: "leather" });
    const base = loaded.geometry.attributes.position;
    expect(base.array).toHaveLength(base.count * 3);
    const offsets = loaded.geometry.morphAttributes.position[0];
    for (let vertex = 0; vertex < base.count; vertex++) expect(offsets.getY(vertex)).toBeCloseTo(5, 6);
  }
});

test("the compressed file rounds no vertex by more than anybody sees, and other numbers not at all", async () => {
  const geometry = new SphereGeometry(0.7, 12, 8);
  const wear = Array.from({ length: geometry.attributes.position.count }, (_, vertex) => vertex / 7);
  geometry.setAttribute("_wear", new Float32BufferAttribute(wear, 1));
  const ball = new Mesh(geometry);
  ball.name = "ball";

  const { plain, compressed } = await encodeModel(ball);
  const [exact, packed] = [await load(plain, "ball"), await load(compressed, "ball")];
  for (const [name, tolerance] of Object.entries({ position: 1e-4, normal: 2e-3, uv: 1e-4, _wear: 0 })) {
    const [before, after] = [exact, packed].map(({ mesh }) => Array.from<number>(mesh.geometry.attributes[name].array));
    expect(after).toHaveLength(before.length);
    const errors = before.map((number, index) => Math.abs(number - after[index]));
    expect(Math.max(...errors), name).toBeLessThanOrEqual(tolerance);
  }
});

test("the coarser surface is closed where the own one is, also along the seam of a texture", async () => {
  const ball = new Mesh(new SphereGeometry(0.7, 48, 32));
  ball.name = "ball";
  const { geometry } = (await load((await encodeModel(ball, 0.005)).plain, "ball")).mesh;
  const { index, attributes, userData } = geometry;
  const corner = (at: number) => new Vector3().fromBufferAttribute(attributes.position, index.getX(at));
  const facing = new Vector3(); // the triangles of a closed surface face all ways equally
  for (let at = userData.ownCorners; at < index.count; at += 3) {
    const side = corner(at + 1).sub(corner(at));
    facing.add(side.cross(corner(at + 2).sub(corner(at))));
  }
  expect(facing.length()).toBeLessThan(1e-5);
});
