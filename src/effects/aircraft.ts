import { type BufferGeometry, type Group, Mesh, type Object3D, ShaderMaterial } from "three";
import { notBuilt } from "../core/not-built";

export function loadSupportAircraft(aircraft: Group, isPlane: boolean): Promise<void> {
  return notBuilt("loadSupportAircraft", Promise.resolve());
}

export function spinAircraftRotors(aircraft: Object3D, time: number, isPlane: boolean, reduced = false): void {
  notBuilt("spinAircraftRotors");
}

export function rotorDownwash(): Mesh<BufferGeometry, ShaderMaterial> {
  return notBuilt(
    "rotorDownwash",
    new Mesh(undefined, new ShaderMaterial({ uniforms: { time: { value: 0 } }, visible: false })),
  );
}
