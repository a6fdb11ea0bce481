import { CapsuleGeometry, CylinderGeometry, Group, Mesh, MeshStandardMaterial, TorusGeometry } from "three";
import { quarterTurn, sides, upTo } from "../../../drawing/measures";
import { assemble, box, rod, roundedBoxGeometry, solid } from "../../../drawing/shapes/pieces";
import { type TreatmentMission, treatmentConfig } from "../../../missions/warden/treatment";
import { applyBodyFinish } from "../../../models/vehicles/surface-patches";
import { StatusLamps } from "../kit/lamps";
import { glowMaterial } from "../kit/links";
import { SetPiece } from "../kit/set-piece";
import { arcSegments, Beacon, fillArc, stationRing } from "../kit/signals";

const mint = 0x92f2e0;
const threatColor = 0xffb680;
const lampColors = { done: mint, current: 0xf4d781, blocked: 0xff977c, off: 0x364846 } as const;
const tubeX = [-0.08, 0.37, 0.82] as const;
const vialConfig = { foot: 1.17, height: 0.48, least: 0.015 } as const; // m, share
const glowConfig = { steady: 0.35, middle: 0.48, swing: 0.13, rate: 3 } as const; // rad/s

const pale = new MeshStandardMaterial({ name: "lab-shell", color: 0xc5d1cb, metalness: 0.2, roughness: 0.55 });
const dark = new MeshStandardMaterial({ name: "lab-frame", color: 0x233839, metalness: 0.45, roughness: 0.6 });
const rack = new MeshStandardMaterial({ name: "lab-rack", color: 0x849d9a, metalness: 0.75, roughness: 0.35 });
for (const material of [pale, dark, rack]) applyBodyFinish(material);

/** The bench, off the middle so that it carries the three tubes; a cabinet stands at its other end. */
function buildBench(): Group {
  const glow = glowMaterial(mint);
  return assemble(
    new Group(),
    solid(pale, roundedBoxGeometry([1.65, 0.38, 0.9], 0.06, 3), [0.2, 0.89, 0]),
    solid(pale, roundedBoxGeometry([0.5, 0.62, 0.78], 0.05, 2), [-0.88, 0.34, 0]),
    sides.flatMap((side) => sides.map((end) => box(dark, [0.09, 0.74, 0.09], [0.2 + 0.74 * side, 0.37, 0.37 * end]))),
    sides.map((end) => box(dark, [1.48, 0.06, 0.05], [0.2, 0.22, 0.37 * end])),
    box(dark, [0.72, 0.44, 0.66], [0.5, 0.47, 0]),
    upTo(3).map((drawer) => box(rack, [0.3, 0.025, 0.03], [0.5, 0.34 + 0.13 * drawer, 0.345])),
    box(dark, [1.6, 0.86, 0.06], [0.2, 1.5, -0.4]),
    box(rack, [1.64, 0.04, 0.1], [0.2, 1.94, -0.4]),
    // The rack: a foot, a back rail at each collar and a post beside the tubes.
    box(rack, [1.28, 0.05, 0.36], [0.37, 1.1, 0]),
    [1.12, 1.72].map((y) => box(rack, [1.22, 0.04, 0.05], [0.37, y, -0.17])),
    sides.map((side) => rod(rack, 0.022, [0.37 + 0.6 * side, 1.1, -0.17], [0.37 + 0.6 * side, 1.78, -0.17])),
    tubeX.flatMap((x) =>
      [1.12, 1.72].map((y) => solid(rack, new TorusGeometry(0.142, 0.02, 6, 20), [x, y, 0], [quarterTurn, 0, 0])),
    ),
    tubeX.map((x) => solid(rack, new CylinderGeometry(0.12, 0.14, 0.05, 20), [x, 1.72, 0])),
    // Instruments at the free end: a small screen, and the cross on the panel behind it.
    box(dark, [0.34, 0.26, 0.09], [-0.4, 1.24, 0.12], [-0.3, 0.2, 0]),
    box(glow, [0.27, 0.18, 0.02], [-0.39, 1.255, 0.163], [-0.3, 0.2, 0]),
    box(glow, [0.26, 0.085, 0.02], [-0.36, 1.68, -0.365]),
    box(glow, [0.085, 0.26, 0.02], [-0.36, 1.68, -0.364]),
    solid(glow, new CapsuleGeometry(0.02, 0.16, 2, 6), [-0.88, 0.5, 0.4], [0, 0, quarterTurn]),
  );
}

function buildGlass(): Group {
  const glass = new MeshStandardMaterial({
    name: "lab-glass",
    color: 0x91cbbf,
    metalness: 0.1,
    roughness: 0.12,
    opacity: 0.22,
    transparent: true,
    depthWrite: false,
  });
  const tubes = tubeX.map((x) => solid(glass, new CylinderGeometry(0.135, 0.135, 0.52, 24), [x, 1.42, 0]));
  const group = assemble(new Group(), tubes);
  for (const mesh of group.children) mesh.castShadow = false;
  return group;
}

function buildLiquid(x: number): Mesh<CylinderGeometry, MeshStandardMaterial> {
  const liquid = new Mesh(
    new CylinderGeometry(0.107, 0.107, vialConfig.height, 20),
    new MeshStandardMaterial({ color: 0x65d9ca, emissive: 0x3a9d88, roughness: 0.3 }),
  );
  liquid.position.x = x;
  return liquid;
}

/** The bench on which the prototype is prepared, a vial for each stage. */
export class TreatmentLab extends SetPiece {
  readonly vials = tubeX.map(buildLiquid);
  readonly lamps = new StatusLamps(
    0.042,
    tubeX.map((x) => [x, 1.14, 0.18]),
  );
  readonly ring = stationRing([treatmentConfig.radius - 0.11, treatmentConfig.radius], mint, 0.65, 0.065);
  readonly progress = stationRing([2.27, 2.4], mint, 0.9, 0.075, arcSegments);
  readonly beacon = new Beacon(0.17, mint, { height: 2.5, bob: 0.08 });

  constructor() {
    super("warden-treatment-lab");
    const { ring, progress, beacon, lamps } = this;
    this.root.add(buildBench(), ...this.vials, buildGlass(), lamps.mesh, ring, progress, beacon.mesh);
  }

  update(treatment: TreatmentMission | undefined, dt: number, reduced = false): void {
    if (!treatment || treatment.phase === "complete") {
      this.clear();
      return;
    }
    const { x, z, stage, progress, blocked } = treatment;
    this.root.visible = true;
    this.root.position.set(x, 0, z);
    this.advance(dt);
    const isClear = blocked === "";
    const part = progress / treatmentConfig.seconds;
    const { steady, middle, swing, rate } = glowConfig;
    const pulse = isClear && !reduced ? middle + swing * Math.sin(rate * this.time) : steady;
    this.vials.forEach(({ scale, position, material }, vial) => {
      const level = Math.max(vialConfig.least, vialLevel(vial, stage, part));
      scale.y = level;
      position.y = vialConfig.foot + (vialConfig.height / 2) * level;
      material.emissiveIntensity = vial === stage ? pulse : steady;
      this.lamps.show(vial, lampColor(vial, stage, isClear));
    });
    fillArc(this.progress, (stage + part) / treatmentConfig.stages);
    this.ring.material.color.setHex(blocked === "threat" ? threatColor : mint);
    this.beacon.update(0, 0, this.time, reduced);
  }
}

function vialLevel(vial: number, stage: number, part: number): number {
  if (vial < stage) return 1;
  return vial === stage ? Math.min(1, part) : 0;
}

function lampColor(vial: number, stage: number, isClear: boolean): number {
  if (vial < stage) return lampColors.done;
  if (vial > stage) return lampColors.off;
  return isClear ? lampColors.current : lampColors.blocked;
}
