import { BoxGeometry, BufferGeometry, Float32BufferAttribute } from "three";

/** A box that stands on the ground in so many frames, as a crowd's model file has them. `shift` moves a frame, in metres. */
export function framedBox(
  frames: number,
  shift: (frame: number) => readonly [number, number, number] = () => [0, 0, 0],
): BufferGeometry {
  const geometry = new BufferGeometry().copy(new BoxGeometry(0.6, 2, 0.4, 1, 8, 1).translate(0, 1, 0));
  const { count } = geometry.attributes.position;
  const offsets = (frame: number) => {
    const [x, y, z] = shift(frame);
    return new Float32BufferAttribute(Array.from({ length: count }, () => [x, y, z]).flat(), 3);
  };
  const still = () => new Float32BufferAttribute(new Float32Array(3 * count), 3);
  const all = Array.from({ length: frames }, (_, frame) => frame);
  geometry.morphAttributes = { position: all.map(offsets), normal: all.map(still) };
  geometry.morphTargetsRelative = true;
  return geometry;
}
