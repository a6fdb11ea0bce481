import { Group, type Material } from "three";
import { districts } from "../../../core/tables";
import type { Triple } from "../../../drawing/measures";
import { addBevelBox, addBox, addCylinder, addLink, type Piece } from "../../../drawing/shapes/placing";
import { darkGlass, type MaterialFactory } from "../district-materials";

const leastBevelledSide = 0.22; // m

/** A group to build into, with the materials and shapes that fronts and landmarks share. */
export interface FrontageKit {
  root: Group;
  material: MaterialFactory;
  rim: Material;
  steel: Material;
  dark: Material;
  panel: Material;
  glass: Material;
  /** Thick metal boxes get bevelled edges. */
  boxes(...pieces: Piece[]): void;
  tube(material: Material, radius: number, height: number, at: Triple, turn?: Triple): void;
  link(material: Material, from: Triple, to: Triple, radius: number): void;
}

export function frontageKit(material: MaterialFactory, name: string): FrontageKit {
  const root = new Group();
  root.name = name;
  const steel = material(0x455a60, true);
  const panel = material(0x9aa8a7, true);
  const isThickMetal = ([paint, size]: Piece) =>
    (paint === steel || paint === panel) && Math.min(...size) >= leastBevelledSide;
  return {
    root,
    material,
    steel,
    panel,
    rim: material(0xc1c3b6),
    dark: material(0x35464a),
    glass: material(darkGlass, true),
    boxes(...pieces) {
      for (const piece of pieces) (isThickMetal(piece) ? addBevelBox : addBox)(root, ...piece);
    },
    tube: (...tube) => addCylinder(root, ...tube),
    link: (...link) => addLink(root, ...link),
  };
}

/** Blackwater's trim is cyan, everybody else's safety yellow. */
export function accentMaterial({ material }: FrontageKit, district: number): Material {
  return material(district === districts.blackwater ? 0x67c6d3 : 0xdfac52);
}

export function frontageName(prefix: string, sign: string): string {
  return `${prefix}-${sign.toLowerCase().replaceAll(" ", "-")}`;
}
