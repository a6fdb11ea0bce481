import { Color, ConeGeometry, InstancedMesh, Matrix4, type Mesh, Quaternion, ShaderMaterial, Vector3 } from "three";
import { MeshSurfaceSampler } from "three/addons/math/MeshSurfaceSampler.js";
import { seededRandom } from "../../../../src/core/random";
import type { Triple } from "../../../../src/drawing/measures";
import { ice } from "./outline";

interface Cut {
  from: number; // m above the neck
  combed: Triple;
  lift: number; // how far its locks stand off, as a share of their way along the skin
  length: number; // m
  radius: number; // m
}

const lockCount = 12_000;
const cuts: readonly Cut[] = [
  { from: 0.285, combed: [0.25, 0.1, -1], lift: 0.25, length: 0.021, radius: 0.0026 },
  { from: 0.19, combed: [0, -1, -0.25], lift: 0.16, length: 0.017, radius: 0.002 },
  { from: -1, combed: [0, -1, 0.5], lift: 0.45, length: 0.017, radius: 0.0018 }, // beard and nape
];

/** Black, with the light from behind on the tips along the head's edge. */
const backlit = new ShaderMaterial({
  uniforms: { ice: { value: new Color(ice) } },
  vertexShader: /* glsl */ `
    varying float vLight;
    void main() {
      vec4 seen = modelViewMatrix * instanceMatrix * vec4(position, 1.0);
      vec3 outwards = normalize(normalMatrix * (instanceMatrix[3].xyz - vec3(0.0, 0.2, 0.0)));
      vLight = pow(1.0 - abs(dot(outwards, normalize(seen.xyz))), 8.0) * position.y * position.y;
      gl_Position = projectionMatrix * seen;
    }`,
  fragmentShader: /* glsl */ `
    uniform vec3 ice;
    varying float vLight;
    void main() {
      gl_FragColor = vec4(vec3(0.0012, 0.002, 0.003) + 0.5 * vLight * ice, 1.0);
      #include <tonemapping_fragment>
      #include <colorspace_fragment>
    }`,
});

/** The locks of a man's hair and beard: in outline, their surface alone is as smooth as a bald head. */
export function backlitLocks(groom: Mesh): InstancedMesh {
  const chance = seededRandom(3);
  const skin = new MeshSurfaceSampler(groom).setWeightAttribute("groomBlend").build();
  Object.assign(skin, { randomFunction: chance }); // the same locks each time
  const locks = new InstancedMesh(new ConeGeometry(1, 1, 5, 1, true).translate(0, 0.5, 0), backlit, lockCount);
  const upright = new Vector3(0, 1, 0);
  const root = new Vector3();
  const normal = new Vector3();
  const way = new Vector3();
  const size = new Vector3();
  const turn = new Quaternion();
  const place = new Matrix4();
  for (let lock = 0; lock < lockCount; lock++) {
    skin.sample(root, normal);
    const { combed, lift, length, radius } = cuts.find(({ from }) => root.y > from) ?? cuts[0];
    way.set(...combed);
    way.x += chance() - 0.5;
    way.z += chance() - 0.5;
    way.projectOnPlane(normal).normalize();
    way.addScaledVector(normal, 2 * lift * chance()).normalize();
    size.set(radius, length * (0.5 + chance()), radius);
    locks.setMatrixAt(lock, place.compose(root, turn.setFromUnitVectors(upright, way), size));
  }
  return locks;
}
