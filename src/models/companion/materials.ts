/*
 * Makes the five materials of the dog and the grain texture that three of them share. Each call
 * returns new objects, so one copy of him can fade or glow without changing another. The order of
 * the returned array is what `finish` indexes, and the figure and the model both rely on it.
 */
import {
  CustomBlending,
  DataTexture,
  LinearFilter,
  MeshPhysicalMaterial,
  MeshStandardMaterial,
  OneFactor,
  OneMinusSrcAlphaFactor,
  RepeatWrapping,
  type Texture,
} from "three";
import { nextSeed } from "../../core/random";

const wearConfig = { size: 128, seed: 71, darkest: 190 } as const;

/**
 * The model switches between these while he has an action; a new glow material starts calm.
 */
export const glowIntensity = { calm: 1.2, attacking: 2 } as const;

/** Ordinary blending, spelt out: by its usual name, every switch of `transparent` would need another shader program. */
const fadeable = {
  blending: CustomBlending,
  blendSrcAlpha: OneFactor,
  blendDstAlpha: OneMinusSrcAlphaFactor,
} as const;

/** Indices into his materials. */
export const finish = { shell: 0, metal: 1, trim: 2, glow: 3, visor: 4 } as const;

/** A fine grain for the roughness, the same on every copy of him. */
export function wearTexture(): DataTexture {
  const { size, seed, darkest } = wearConfig;
  // Starting at 255 sets alpha once; the loop overwrites only the three colour bytes.
  const texels = new Uint8Array(size * size * 4).fill(255);
  let state: number = seed;
  for (let red = 0; red < texels.length; red += 4) {
    // The top six bits of the 32-bit state give 0 to 63, so a texel lies between 190 and 253 and
    // can't overflow its byte. The map multiplies the roughness: 0.48 becomes about 0.36 to 0.48.
    state = nextSeed(state);
    texels.fill(darkest + (state >>> 26), red, red + 3);
  }
  const texture = new DataTexture(texels, size, size);
  // Coordinates beyond 0 to 1 repeat the grain; the default would smear the edge texels.
  texture.wrapS = texture.wrapT = RepeatWrapping;
  texture.magFilter = texture.minFilter = LinearFilter;
  // Without this three.js wouldn't upload the texels.
  texture.needsUpdate = true;
  return texture;
}

export function companionMaterials(wear: Texture): MeshStandardMaterial[] {
  // For shell, metal and trim only; glow and visor stay even.
  const worn = { ...fadeable, roughnessMap: wear };
  return [
    new MeshPhysicalMaterial({
      ...worn,
      color: 0xd7dfdb,
      metalness: 0.25,
      roughness: 0.48,
      clearcoat: 0.4,
      clearcoatRoughness: 0.3,
    }),
    new MeshStandardMaterial({ ...worn, color: 0x334046, metalness: 0.8, roughness: 0.48 }),
    new MeshStandardMaterial({ ...worn, color: 0xd88d40, metalness: 0.65, roughness: 0.42 }),
    new MeshStandardMaterial({
      ...fadeable,
      color: 0xb7fff1,
      emissive: 0x62e0bf,
      emissiveIntensity: glowIntensity.calm,
      metalness: 0.15,
      roughness: 0.2,
    }),
    new MeshPhysicalMaterial({
      ...fadeable,
      color: 0x07151c,
      metalness: 0.38,
      roughness: 0.13,
      clearcoat: 1,
      clearcoatRoughness: 0.12,
    }),
  ];
}
