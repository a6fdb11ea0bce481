import { Group, MeshStandardMaterial } from "three";
import { seededRandom } from "../../../core/random";
import { ruinedSurfaceMaterial, scannedMasonryMaterial } from "../../../drawing/surfaces/surface-materials";
import type { TownBuild } from "../town-build";

const aftermathSeed = { first: 7401, step: 811 } as const;

/** What the aftermath needs of the town that it lies in. */
export type AftermathTown = Pick<TownBuild, "district" | "statics" | "thinMaterial">;

/** What everything that dresses the aftermath works with. */
export type AftermathBuild = ReturnType<typeof startAftermath>;

export function startAftermath(town: AftermathTown) {
  return {
    ...town,
    draw: seededRandom(aftermathSeed.first + aftermathSeed.step * town.district),
    /** For what is drawn as it is. */
    root: new Group(),
    lightConcrete: scannedMasonryMaterial(0xa5a49b, "concrete", 0.45),
    darkConcrete: scannedMasonryMaterial(0x6d706a, "concrete", 0.5),
    steel: ruinedSurfaceMaterial(0x878b84, "steel", 0.7, true),
    rusty: ruinedSurfaceMaterial(0x735b50, "steel", 0.75, true),
    redPaint: ruinedSurfaceMaterial(0x925652, "steel", 0.65, true),
    stripePaint: scannedMasonryMaterial(0xa99b60, "plaster", 1),
    dark: new MeshStandardMaterial({ color: 0x252c2b, roughness: 0.94 }),
    rubber: new MeshStandardMaterial({ color: 0x262929, roughness: 0.96 }),
    glass: new MeshStandardMaterial({ color: 0x20302f, roughness: 0.25, metalness: 0.6 }),
    paper: new MeshStandardMaterial({ color: 0xaaa99b, roughness: 0.97 }),
  };
}
