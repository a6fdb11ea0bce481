import { BoxGeometry, type BufferGeometry, CylinderGeometry, Group, MeshStandardMaterial, TorusGeometry } from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { type FuelDrum, fuelDrumConfig } from "../../combat/hazards/fuel-drums";
import { quarterTurn, upTo } from "../../drawing/measures";
import { InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { flatRing, markPool } from "../../drawing/shapes/ground-shapes";
import { painted } from "../../drawing/shapes/solids";

const drumShape = { foot: 0.44, top: 0.4, base: 0.03, height: 1.05, sides: 18, marks: 6 } as const; // m
const hoopHeights = [0.08, 0.35, 0.77, 1.08] as const;
const drumPaint = {
  steel: 0xa03126,
  hoop: 0x515755,
  band: 0xe1bc67,
  chevron: 0x222b29,
  tally: 0x6c594b,
  cap: 0x252e2c,
} as const;
const drumPose = { turnPerId: 0.9, spentTilt: 0.14, spentHeight: 0.3 } as const;
const ringHeight = 0.04; // m

type DrumLook = FuelDrum["phase"] | "threatened";

const drumLooks: Readonly<Record<DrumLook, { tint: number; ring?: number }>> = {
  sealed: { tint: 0xffffff },
  threatened: { tint: 0xffe0a0, ring: 0xffcc58 },
  burning: { tint: 0xffc591, ring: 0xff6d45 },
  spent: { tint: 0x655a4f },
};

/** The fuel drums, and the reach of each one that burns or is about to be rammed. */
export class TacticalFuelDrums {
  readonly root = new Group();
  readonly bodies = new InstancePool({
    geometry: drumGeometry(),
    material: new MeshStandardMaterial({ vertexColors: true, roughness: 0.8, metalness: 0.35 }),
    capacity: fuelDrumConfig.capacity,
    tinted: true,
  });
  readonly rings = markPool("fuel-drum-warnings", flatRing(0.965, 48), fuelDrumConfig.capacity, 0.8);
  private burning = 0;

  constructor() {
    this.root.name = "tactical-fuel-drums";
    this.bodies.mesh.castShadow = this.bodies.mesh.receiveShadow = true;
    this.root.add(this.bodies.mesh, this.rings.mesh);
  }

  update(drums: readonly FuelDrum[], threats?: ReadonlySet<number>): void {
    this.bodies.begin();
    this.rings.begin();
    this.burning = 0;
    for (const { id, x, z, phase } of drums) {
      const { tint, ring } = drumLooks[phase === "sealed" && threats?.has(id) ? "threatened" : phase];
      const spent = phase === "spent";
      const body = poseAt(x, 0, z, 1, spent ? drumPose.spentHeight : 1);
      body.rotation.set(0, drumPose.turnPerId * id, spent ? drumPose.spentTilt : 0);
      if (!this.bodies.add(body, tint)) break;
      if (ring) this.rings.add(poseAt(x, ringHeight, z, fuelDrumConfig.radius), ring);
      if (phase === "burning") this.burning++;
    }
    this.bodies.end();
    this.rings.end();
  }

  diagnostics() {
    const { bodies, rings, burning } = this;
    return { drums: bodies.count, burning, threatened: rings.count - burning, batches: 2, capacity: bodies.capacity };
  }
}

function radiusAt(height: number): number {
  const { foot, top, base } = drumShape;
  return foot + ((top - foot) * (height - base)) / drumShape.height;
}

/** A stroke of paint on the drum's side. */
function stroke(width: number, length: number, slant: number, height: number, bearing: number): BufferGeometry {
  return new BoxGeometry(width, length, 0.024).rotateZ(slant).translate(0, height, radiusAt(height)).rotateY(bearing);
}

function drumGeometry(): BufferGeometry {
  const { foot, top, base, height, sides, marks } = drumShape;
  const middle = base + height / 2;
  const band = radiusAt(middle) + 0.006;
  const hoop = (at: number) =>
    new TorusGeometry(radiusAt(at), 0.028, 5, sides).rotateX(quarterTurn).translate(0, at, 0);
  return mergeGeometries([
    painted(new CylinderGeometry(top, foot, height, sides).translate(0, middle, 0), drumPaint.steel),
    painted(new CylinderGeometry(band, band, 0.17, sides, 1, true).translate(0, middle, 0), drumPaint.band),
    painted(new CylinderGeometry(0.075, 0.075, 0.05, 8).translate(0.2, base + height + 0.02, 0.08), drumPaint.cap),
    ...hoopHeights.map((at) => painted(hoop(at), drumPaint.hoop)),
    ...upTo(marks).flatMap((mark) => [
      painted(stroke(0.11, 0.17, -0.55, middle, (2 * Math.PI * mark) / marks), drumPaint.chevron),
      painted(stroke(0.018, 0.06 + 0.022 * mark, 0, 0.92, 0.13 * mark), drumPaint.tally),
    ]),
  ]);
}
