import { Mesh, Texture } from "three";
import { notBuilt } from "../../core/not-built";

export function decalAtlas(): Texture {
  return notBuilt("decalAtlas", new Texture());
}

export function buildStreetDecals(atlas: Texture): Mesh {
  return notBuilt("buildStreetDecals", new Mesh());
}
