import { MeshStandardMaterial, type MeshStandardMaterialParameters } from "three";
import { districts } from "../../core/tables";
import { thinBeforeHero } from "../../drawing/shaders/hero-window";
import { ruinedSurfaceMaterial } from "../../drawing/surfaces/surface-materials";
import { districtTheme } from "./theme";

/** The one material of a colour within a build: steel, a wall's masonry, glass, or else concrete. */
export type MaterialFactory = (color: number, steel?: boolean) => MeshStandardMaterial;

/** The two colours that stand for glass. */
export const darkGlass = 0x29414c;
export const litGlass = 0xd4b775;

const glassFinishes: Partial<Record<number, MeshStandardMaterialParameters>> = {
  [darkGlass]: { name: "smoked-window-glass", color: 0x1b3037, roughness: 0.24, metalness: 0.38 },
  [litGlass]: {
    name: "remaining-window-light",
    color: 0x7c7766,
    roughness: 0.48,
    metalness: 0.05,
    emissive: 0xdcc38c,
    emissiveIntensity: 0.35,
  },
};

function createMaterial(district: number, color: number, steel: boolean): MeshStandardMaterial {
  const glass = glassFinishes[color];
  if (glass) return new MeshStandardMaterial({ ...glass, envMapIntensity: 0.7 });
  if (steel) return ruinedSurfaceMaterial(color, "steel", 0.6, true);
  const wall = districtTheme(district).walls.indexOf(color);
  if (wall < 0) return ruinedSurfaceMaterial(color, "concrete", 0.45);
  if (district !== districts.riverside) return ruinedSurfaceMaterial(color, "plaster", 0.24);
  return ruinedSurfaceMaterial(color, wall === 0 ? "brick" : "plaster", 0.32);
}

/** Fresh materials for one build of a district. What is thin turns to dots where it hides the hero. */
export function districtMaterials(district: number, thin = false): MaterialFactory {
  const made = new Map<string, MeshStandardMaterial>();
  return (color, steel = false) => {
    const key = `${color}/${steel && !glassFinishes[color]}`;
    const known = made.get(key);
    if (known) return known;
    const material = createMaterial(district, color, steel);
    made.set(key, thin ? thinBeforeHero(material) : material);
    return material;
  };
}
