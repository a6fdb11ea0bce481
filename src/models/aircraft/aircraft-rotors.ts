import {
  type BufferGeometry,
  DoubleSide,
  type IUniform,
  Mesh,
  type Object3D,
  PlaneGeometry,
  Quaternion,
  ShaderMaterial,
  Vector3,
} from "three";
import { drawOrder } from "../../drawing/pools/instance-pool";
import { flatQuad } from "../../drawing/shapes/ground-shapes";
import { isMesh } from "../../drawing/shapes/meshes";

type ShadedDisc = Mesh<BufferGeometry, ShaderMaterial>;

interface RotorParts {
  isPlane: boolean;
  parts: { part: Object3D; rest: Quaternion; axis: Vector3; speed: number }[];
  discs: ShadedDisc[];
}

const forward = new Vector3(0, 0, 1);
const rotorTable = [
  { name: "prop-left", onPlane: true, axis: forward, speed: 60, blades: 3 },
  { name: "prop-right", onPlane: true, axis: forward, speed: 60, blades: 3 },
  { name: "rotor", onPlane: false, axis: new Vector3(0, 1, 0), speed: 45, blades: 4 },
  { name: "tail-rotor", onPlane: false, axis: new Vector3(1, 0, 0), speed: 65, blades: 2 },
] as const; // rad/s
const discConfig = { name: "rotor-motion-disc", smearRate: 6 } as const; // rad/s
const downwashConfig = { size: 9, height: 0.055 } as const; // m

const rotorCache = new WeakMap<Object3D, RotorParts>();

/** `shade` sets `gl_FragColor` from `reach`, which is 1 at the square's inscribed circle, and `angle`. */
function discMaterial(uniforms: Record<string, IUniform<number>>, shade: string): ShaderMaterial {
  return new ShaderMaterial({
    uniforms,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    vertexShader: /* glsl */ `
      varying vec2 vPoint;
      void main() {
        vPoint = 2.0 * uv - 1.0;
        gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
      }`,
    fragmentShader: /* glsl */ `
      varying vec2 vPoint;
      uniform float ${Object.keys(uniforms).join(", ")};
      void main() {
        float reach = length(vPoint);
        float angle = atan(vPoint.y, vPoint.x);
        ${shade}
        #include <tonemapping_fragment>
        #include <colorspace_fragment>
      }`,
  });
}

/** The blur of a turning rotor. It faces +z. */
export function rotorMotionDisc(radius: number, blades = 4): ShadedDisc {
  const material = discMaterial(
    { phase: { value: 0 }, blades: { value: blades } },
    /* glsl */ `
      float edge = smoothstep(0.13, 0.34, reach) * (1.0 - smoothstep(0.88, 1.0, reach));
      float smear = pow(max(0.0, 0.5 + 0.5 * cos(blades * angle - phase)), 5.0);
      gl_FragColor = vec4(0.53, 0.57, 0.56, edge * (0.028 + 0.085 * smear));`,
  );
  const disc = new Mesh(new PlaneGeometry(2 * radius, 2 * radius), material);
  disc.name = discConfig.name;
  disc.frustumCulled = false;
  disc.renderOrder = drawOrder.light;
  return disc;
}

/** The dust that swirls outward under the gunship, by its `time` uniform. */
export function rotorDownwash(): ShadedDisc {
  const material = discMaterial(
    { time: { value: 0 } },
    /* glsl */ `
      float edge = smoothstep(0.12, 0.46, reach) * (1.0 - smoothstep(0.57, 1.0, reach));
      float dust = 0.5 + 0.5 * sin(7.0 * angle + 13.0 * reach - 2.6 * time) * sin(4.0 * angle - 9.0 * reach - 1.8 * time);
      gl_FragColor = vec4(0.58, 0.57, 0.53, edge * smoothstep(0.18, 0.8, dust) * 0.12);`,
  );
  const downwash = new Mesh(flatQuad(downwashConfig.size, downwashConfig.size), material);
  downwash.position.y = downwashConfig.height;
  downwash.renderOrder = drawOrder.haze;
  downwash.visible = false;
  return downwash;
}

function isMotionDisc(node: Object3D): node is ShadedDisc {
  return isMesh(node) && node.name === discConfig.name;
}

function rotorsOf(aircraft: Object3D, isPlane: boolean) {
  return rotorTable.flatMap((row) => {
    const part = row.onPlane === isPlane ? aircraft.getObjectByName(row.name) : undefined;
    return part ? [{ ...row, part }] : [];
  });
}

/** How far the part's farthest vertex lies from an axis through its origin. */
function sweptRadius(part: Object3D, axis: Vector3): number {
  const point = new Vector3();
  let radius = 0;
  part.updateWorldMatrix(true, true);
  part.traverse((node) => {
    if (!isMesh(node)) return;
    const intoPart = part.matrixWorld.clone().invert().multiply(node.matrixWorld);
    const { position } = node.geometry.attributes;
    for (let vertex = 0; vertex < position.count; vertex++) {
      point.fromBufferAttribute(position, vertex).applyMatrix4(intoPart);
      radius = Math.max(radius, point.cross(axis).length());
    }
  });
  return radius;
}

export function addRotorDiscs(model: Object3D, isPlane: boolean): void {
  for (const { part, axis, blades } of rotorsOf(model, isPlane)) {
    if (part.getObjectByName(discConfig.name)) continue;
    const ownAxis = axis.clone().applyQuaternion(part.quaternion.clone().invert());
    const disc = rotorMotionDisc(sweptRadius(part, ownAxis), blades);
    disc.quaternion.setFromUnitVectors(forward, ownAxis);
    part.add(disc);
  }
  forgetRotorParts(model);
}

/** For an aircraft whose nodes have changed. */
export function forgetRotorParts(aircraft: Object3D): void {
  rotorCache.delete(aircraft);
}

function restRotation({ userData, quaternion }: Object3D): Quaternion {
  const stored: unknown = userData.restQuaternion;
  const rest = stored instanceof Quaternion ? stored : quaternion.clone();
  userData.restQuaternion = rest;
  return rest;
}

export function aircraftRotorParts(aircraft: Object3D, isPlane: boolean): RotorParts {
  const known = rotorCache.get(aircraft);
  if (known?.isPlane === isPlane) return known;
  const parts = rotorsOf(aircraft, isPlane).map((rotor) => ({ ...rotor, rest: restRotation(rotor.part) }));
  const discs = aircraft.getObjectsByProperty("name", discConfig.name).filter(isMotionDisc);
  const found = { isPlane, parts, discs };
  rotorCache.set(aircraft, found);
  return found;
}

export function spinAircraftRotors(aircraft: Object3D, time: number, isPlane: boolean, reduced = false): void {
  const { parts, discs } = aircraftRotorParts(aircraft, isPlane);
  const clock = reduced ? 0 : time;
  for (const { part, rest, axis, speed } of parts) part.quaternion.setFromAxisAngle(axis, clock * speed).multiply(rest);
  for (const disc of discs) {
    disc.visible = !reduced;
    disc.material.uniforms.phase.value = clock * discConfig.smearRate;
  }
}
