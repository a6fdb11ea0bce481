// The people who wait in the garage for the next mission. Lengths are metres.
import { BufferAttribute, Color } from "three";
import type { HomeRole } from "../../core/progress/home-contacts";
import { sides } from "../../drawing/measures";
import { meshesOf } from "../../drawing/shapes/meshes";
import type { HomeContact } from "../../missions/rescues/brotherhood";
import { type CharacterRig, civilianClothing, createCharacterRig } from "../../models/people/character-rig";
import { mergeRigMeshes } from "../../models/people/rig-merging";
import { poseCharacterRig, soleHeight } from "../../models/people/walk-pose";

export interface Resident {
  rig: CharacterRig;
  role: HomeRole;
  phase: number; // keeps them from moving as one
}

const mostResidents = 6;
/** The hero's brothers live here by their notes; the family is two of them. */
const brotherRoles: readonly HomeRole[] = ["mechanic", "engineer", "medic", "family", "ranger"];
const shirts = [0x52706c, 0x405364, 0xe5e1d5, 0x78605e, 0x666f7b, 0x817963, 0x587d82, 0x617351] as const;
const sameColor = 0.001;

/** The heading is in radians about the vertical. */
const places: Readonly<Partial<Record<HomeRole, readonly [x: number, z: number, heading: number]>>> = {
  mechanic: [-4.4, -1.05, 3.05],
  engineer: [-1.8, -1.9, -1.7],
  medic: [4.5, -1.35, -0.8],
  shopkeeper: [2.2, 0.95, 2.3],
  convoy: [4.75, 1.5, -1.4],
  "boat-crew": [-3.5, 1.8, 1.9],
  ranger: [3.8, -2.3, -2.1],
};

/** Who stands in the garage, brothers first. */
export function residentRoles(notes: readonly HomeContact[], contacts: readonly HomeRole[]): HomeRole[] {
  const others = contacts.filter((role) => !brotherRoles.includes(role));
  return [...notes.map(({ role }) => role), ...others].slice(0, mostResidents);
}

function changeShirt({ root }: CharacterRig, shirt: number): void {
  const usual = new Color(civilianClothing).toArray();
  const dyed = new Color(shirt);
  for (const { geometry } of meshesOf(root)) {
    const { color } = geometry.attributes;
    if (!(color instanceof BufferAttribute)) continue;
    for (let vertex = 0; vertex < color.count; vertex++) {
      const isShirt = usual.every((channel, at) => Math.abs(color.getComponent(vertex, at) - channel) < sameColor);
      if (isShirt) color.setXYZ(vertex, dyed.r, dyed.g, dyed.b);
    }
  }
}

export function createResident(role: HomeRole, phase: number): Resident {
  const rig = createCharacterRig("civilian", true);
  mergeRigMeshes(rig);
  changeShirt(rig, shirts[phase]);
  const [x, z, heading] = places[role] ?? [0, 0, 0];
  rig.root.position.set(x, -soleHeight, z);
  rig.root.rotation.y = heading;
  rig.root.name = `garage-${role}`;
  return { rig, role, phase };
}

/** The mechanic and the engineer have their hands at work; the others wait. */
export function poseResident({ rig, role, phase }: Resident, elapsed: number, reduced: boolean): void {
  const works = role === "mechanic" || role === "engineer";
  poseCharacterRig(rig, reduced ? 0 : 0.8 * elapsed + phase, false, true, true);
  sides.forEach((side, index) => {
    const stir = works && !reduced ? 0.07 * Math.sin(1.8 * elapsed + phase + index) : 0;
    rig.arms[index].rotation.x = works ? -0.55 : -0.08;
    rig.arms[index].rotation.z = 0.08 * side;
    rig.forearms[index].rotation.x = works ? stir - 0.95 : -0.15;
  });
  rig.head.rotation.y = reduced ? 0 : 0.1 * Math.sin(0.6 * elapsed + phase);
}
