import { Group, MeshBasicMaterial, MeshStandardMaterial } from "three";
import { districts } from "../../core/tables";
import { sides, upTo } from "../../drawing/measures";
import { sharedClone } from "../../drawing/shapes/merging";
import { assemble, box, cylinder, rod } from "../../drawing/shapes/pieces";
import { type InteriorPoint, storey, upstairsObjective } from "../plan";

const standHeight = 0.85; // m: on the bare floor the weapon in his hands would hide it

const shell = new MeshStandardMaterial({ color: "#2c3a42", metalness: 0.3, roughness: 0.6 });
const steel = new MeshStandardMaterial({ color: "#7f8c99", metalness: 0.5, roughness: 0.5 });

/** A field radio, with the violet light of all that belongs to the research. */
function buildTransmitter(): Group {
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

/** Dakko's prototype: a sealed tube with what fills the vials of his bench in the street. */
function buildStabilizer(): Group {
  const liquid = new MeshBasicMaterial({ color: "#65d9ca" });
  return assemble(
    new Group(),
    rod(liquid, 0.075, [0, 0.06, 0], [0, 0.38, 0]),
    [0, 0.36].map((y) => rod(steel, 0.105, [0, y, 0], [0, y + 0.07, 0])),
    upTo(4).map((bar) => {
      const [x, z] = [0.09 * Math.cos((bar + 0.5) * (Math.PI / 2)), 0.09 * Math.sin((bar + 0.5) * (Math.PI / 2))];
      return rod(shell, 0.011, [x, 0.05, z], [x, 0.38, z]);
    }),
    rod(shell, 0.04, [0, 0.43, 0], [0, 0.48, 0]),
  );
}

interface Errand {
  build(): Group;
  at: Readonly<InteriorPoint>;
  built?: Group;
}

const errands: Partial<Record<number, Errand>> = {
  [districts.ironworks]: { build: buildTransmitter, at: upstairsObjective },
  [districts.blackwater]: { build: buildStabilizer, at: { x: -6.8, y: storey + 1.51, z: -5.9 } }, // on the bench
};

/** What the hero comes for and takes along, in its place; nothing where he has other work. */
export function errandModel(district: number): Group | undefined {
  const errand = errands[district];
  if (!errand) return;
  errand.built ??= errand.build();
  const model = sharedClone(errand.built);
  model.name = "interior-errand";
  const { x, y, z } = errand.at;
  model.position.set(x, y, z);
  return model;
}
