import { BoxGeometry, Mesh, MeshStandardMaterial, SphereGeometry } from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { type Defense, defenseConfig } from "../../../combat/allies/defense";
import type { RunState } from "../../../core/run-state";
import { sides } from "../../../drawing/measures";
import { drawOrder, InstancePool, poseAt } from "../../../drawing/pools/instance-pool";
import { signMaterial } from "../../../drawing/shapes/ground-shapes";
import { bevelBox } from "../../../drawing/shapes/placing";
import { SetPiece } from "../kit/set-piece";
import { stationRing } from "../kit/signals";

const corner = 3.1; // m
const barConfig = { offsets: [-2.2, -1.1, 0, 1.1, 2.2], length: 7.8, thick: 0.035 } as const; // m
const bounce = { height: 0.25, rate: 8 } as const; // m, rad/s; only upwards, or the bars would sink into the road
const glows: Readonly<Record<Defense["phase"], { color: number; opacity: number }>> = {
  ready: { color: 0x8bdeff, opacity: 0.42 },
  warning: { color: 0xffc464, opacity: 0.8 },
  discharge: { color: 0x8bdeff, opacity: 0.9 },
  spent: { color: 0x64767c, opacity: 0.22 },
};
/** The first two show the charges that are left. */
const lampPlaces = sides.flatMap((x) => sides.map((z) => [corner * x, corner * z] as const));

function buildPosts(): Mesh {
  const posts = lampPlaces.map(([x, z]) => bevelBox(0.18, 0.65, 0.18).translate(x, 0.325, z));
  const generator = bevelBox(0.7, 0.7, 0.45).translate(-corner, 0.35, corner);
  const material = new MeshStandardMaterial({ color: 0x3e555d, metalness: 0.65, roughness: 0.5 });
  const mesh = new Mesh(mergeGeometries([...posts, generator].map((part) => part.toNonIndexed())), material);
  mesh.castShadow = true;
  return mesh;
}

/** The engineer's electric grid, which discharges under the infected. */
export class StreetGrid extends SetPiece {
  readonly glow = signMaterial(glows.ready.opacity, glows.ready.color);
  readonly ring = stationRing([defenseConfig.radius - 0.1, defenseConfig.radius], 0xffffff, 1, 0.035);
  readonly lamps = new InstancePool({
    name: "grid-lamps",
    geometry: new SphereGeometry(0.13, 12, 8),
    material: this.glow.clone(), // one for both would look for its program at each change between pool and mesh
    capacity: lampPlaces.length,
  });
  readonly grid = new Mesh(
    mergeGeometries(
      barConfig.offsets.flatMap((offset) => [
        new BoxGeometry(barConfig.thick, barConfig.thick, barConfig.length).translate(offset, 0.12, 0),
        new BoxGeometry(barConfig.length, barConfig.thick, barConfig.thick).translate(0, 0.13, offset),
      ]),
    ),
    this.glow,
  );
  private lampCount = -1;

  constructor() {
    super("engineer-street-grid");
    this.ring.material.dispose();
    this.ring.material = this.glow;
    this.grid.renderOrder = drawOrder.light;
    this.root.add(buildPosts(), this.lamps.mesh, this.ring, this.grid);
  }

  update(run: RunState | undefined, reduced: boolean): void {
    const defense = run?.defense;
    this.root.visible = defense !== undefined;
    if (!defense) return;
    const { x, z, phase, time, charges } = defense;
    this.root.position.set(x, 0, z);
    this.grid.visible = phase === "discharge";
    this.grid.position.y = reduced ? 0 : bounce.height * Math.abs(Math.sin(bounce.rate * time));
    for (const glow of [this.glow, this.lamps.mesh.material]) {
      glow.color.setHex(glows[phase].color);
      glow.opacity = glows[phase].opacity;
    }
    if (charges === this.lampCount) return;
    this.lampCount = charges;
    this.lamps.begin();
    lampPlaces.forEach(([lampX, lampZ], lamp) => {
      if (lamp >= defenseConfig.charges || lamp < charges) this.lamps.add(poseAt(lampX, 0.7, lampZ));
    });
    this.lamps.end();
  }
}
