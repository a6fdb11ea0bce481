import { Group, type Texture } from "three";
import { notBuilt } from "../../core/not-built";

export type PersonIdentity = "rovan" | "warden";

/** A sculpted head that wears a portrait, or plain skin when there is none. */
export function buildFieldHead(identity: PersonIdentity, portrait?: Texture): Group {
  return notBuilt("buildFieldHead", new Group());
}
