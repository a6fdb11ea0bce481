import { Group, MeshBasicMaterial, MeshStandardMaterial } from "three";
import { sides } from "../../drawing/measures";
import { sharedClone } from "../../drawing/shapes/merging";
import { assemble, box, cylinder, rod } from "../../drawing/shapes/pieces";

const standHeight = 0.85; // m: on the bare floor the weapon in his hands would hide it

function buildTransmitter(): Group {
  const shell = new MeshStandardMaterial({ color: "#2c3a42", metalness: 0.3, roughness: 0.6 });
  const steel = new MeshStandardMaterial({ color: "#7f8c99", metalness: 0.5, roughness: 0.5 });
  const glow = new MeshBasicMaterial({ color: "#9b78ff" });
  const radio = assemble(
    new Group(),
    box(shell, [0.52, 0.3, 0.34], [0, 0.16, 0]),
    box(steel, [0.54, 0.03, 0.36], [0, 0.3, 0]),
    box(glow, [0.3, 0.012, 0.2], [-0.07, 0.32, 0]),
    sides.flatMap((side) => [
      box(glow, [0.24, 0.13, 0.012], [-0.1, 0.17, 0.172 * side]),
      ...[0.08, 0.18].map((x) => cylinder(steel, 0.032, 0.03, [x, 0.17, 0.18 * side])),
      box(shell, [0.03, 0.32, 0.36], [0.26 * side, 0.16, 0]),
    ]),
    rod(steel, 0.012, [0.2, 0.3, -0.12], [0.2, 0.86, -0.12]),
  );
  radio.position.y = standHeight;
  const legs = sides.flatMap((side) =>
    sides.map((end) => rod(steel, 0.018, [0.2 * side, standHeight, 0.12 * end], [0.32 * side, 0, 0.26 * end])),
  );
  return assemble(new Group(), legs).add(radio);
}

let built: Group | undefined;

/** What the hero comes for at Ironworks: a field radio, with the violet light of all that belongs to the research. */
export function transmitterModel(): Group {
  built ??= buildTransmitter();
  return sharedClone(built);
}
