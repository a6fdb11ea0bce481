import { AdditiveBlending, CapsuleGeometry, Group, MeshBasicMaterial, ShaderMaterial, SphereGeometry } from "three";
import { quarterTurn } from "../../drawing/measures";
import { cylinder, ring, solid } from "../../drawing/shapes/pieces";
import {
  brassMaterial as brass,
  energyCellMaterial as glow,
  gripMaterial as grip,
  gunMetalMaterial as metal,
  brightSteelMaterial as steel,
} from "./materials";
import { around, block, row, type WeaponDesign } from "./weapon-pieces";

const bladeConfig = { root: 0.45, length: 1.8, radius: 0.047, halo: { radius: 0.125, straight: 1.55 } } as const; // m

const haloShader = {
  vertexShader: /* glsl */ `
    varying vec3 vNormal;
    varying vec3 vView;
    varying float vAlong;
    void main() {
      vec4 seen = modelViewMatrix * vec4(position, 1.0);
      vNormal = normalMatrix * normal;
      vView = -seen.xyz;
      vAlong = position.z / ${bladeConfig.length} + 0.5;
      gl_Position = projectionMatrix * seen;
    }
  `,
  fragmentShader: /* glsl */ `
    varying vec3 vNormal;
    varying vec3 vView;
    varying float vAlong;
    void main() {
      float facing = abs(dot(normalize(vNormal), normalize(vView)));
      float ends = smoothstep(0.0, 0.06, vAlong) * (1.0 - smoothstep(0.93, 1.0, vAlong));
      gl_FragColor = vec4(0.16, 0.78, 1.0, 0.6 * pow(facing, 2.4) * ends);
    }
  `,
};

/** Grows out of the hilt with its scale along z. It is light, and has no part in shadows. */
function saberBlade(): Group {
  const { root, length, radius, halo } = bladeConfig;
  const core = new MeshBasicMaterial({ color: 0xe9ffff, toneMapped: false });
  const haze = new ShaderMaterial({
    ...haloShader,
    blending: AdditiveBlending,
    transparent: true,
    depthWrite: false,
    toneMapped: false,
  });
  const blade = new Group().add(
    cylinder(core, radius, length, [0, 0, length / 2]),
    solid(haze, new CapsuleGeometry(halo.radius, halo.straight, 4, 16).rotateX(quarterTurn), [0, 0, length / 2]),
    solid(core, new SphereGeometry(0.048, 12, 8), [0, 0, length]),
  );
  for (const light of blade.children) light.castShadow = light.receiveShadow = false;
  blade.name = "saber-blade";
  blade.position.z = root;
  return blade;
}

export function saber(): WeaponDesign {
  return {
    named: [saberBlade()],
    fixed: [
      cylinder(steel, 0.09, 0.48, [0, 0, 0.13]),
      cylinder(metal, 0.11, 0.09, [0, 0, -0.1]),
      row(5, -0.015, 0.048, (z) => cylinder(grip, 0.099, 0.026, [0, 0, z])),
      block(brass, [0.05, 0.04, 0.08], [0, 0.1, 0.25]),
      cylinder(metal, 0.13, 0.12, [0, 0, 0.39]),
      around(7, (x, y) => block(metal, [0.04, 0.018, 0.16], [0.083 * x, 0.083 * y, 0.45]).rotateZ(Math.atan2(y, x))),
      ring(steel, 0.12, 0.018, [0, 0, 0.33]),
      ring(glow, 0.118, 0.016, [0, 0, 0.445]),
    ],
  };
}
