import { DataTexture, LinearFilter, MathUtils, RedFormat, RepeatWrapping } from "three";

const cells = 64; // a side, before the noise repeats

/** A random shade for each corner of the cells. Worked out anew in every pixel, they would cost it much. */
function cornerTable(): DataTexture {
  const single = Math.fround; // as a card reckons: other corners gave a film an odd sky
  const corners = Uint8Array.from({ length: cells ** 2 }, (_, corner) => {
    const x = ((corner + cells / 2) % cells) - cells / 2;
    const y = Math.floor(corner / cells);
    const angle = single(single(x * single(127.1)) + single(y * single(311.7)));
    return 256 * MathUtils.euclideanModulo(single(single(Math.sin(angle)) * single(43758.5453)), 1);
  });
  const table = new DataTexture(corners, cells, cells, RedFormat);
  table.wrapS = table.wrapT = RepeatWrapping;
  table.magFilter = table.minFilter = LinearFilter;
  table.needsUpdate = true;
  return table;
}

/** For every shader that holds `fbmNoiseGlsl`. */
export const noiseUniforms = { noiseCorners: { value: cornerTable() } };

/** `noise` and three octaves of it, `fbm`: each of a 2D point, from 0 to 1. */
export const fbmNoiseGlsl = /* glsl */ `
  uniform sampler2D noiseCorners;
  float noise(vec2 point) {
    vec2 share = fract(point);
    vec2 place = floor(point) + share * share * (3.0 - 2.0 * share) + 0.5;
    return textureLod(noiseCorners, place / ${cells}.0, 0.0).r; // without the level, Windows would take every branch around it
  }
  float fbm(vec2 point) {
    return 0.57 * noise(point) + 0.28 * noise(2.03 * point + 7.1) + 0.15 * noise(4.07 * point + 19.2);
  }
`;
