import { Group, MeshStandardMaterial } from "three";
import { sides, upTo } from "../../../drawing/measures";
import { assemble, bentTube, box, cylinder, mirrored, rod } from "../../../drawing/shapes/pieces";
import { type ResearchMission, researchConfig, researchTarget } from "../../../missions/warden/research";
import { applyBodyFinish } from "../../../models/vehicles/surface-patches";
import { SetPiece } from "../kit/set-piece";
import { arcSegments, Beacon, fillArc, layAt, stationRing } from "../kit/signals";

const defaultTint = 0xc3b0ff;
const threatColor = 0xffbf7c;
const { radius: ownRadius, cacheSeconds, uplinkSeconds } = researchConfig;

const body = new MeshStandardMaterial({ name: "station-body", color: 0x35444d, metalness: 0.65, roughness: 0.5 });
const metal = new MeshStandardMaterial({ name: "station-metal", color: 0x9cacc1, metalness: 0.8, roughness: 0.32 });
for (const material of [body, metal]) applyBodyFinish(material);

function glowingPanel(tint: number): MeshStandardMaterial {
  return new MeshStandardMaterial({ color: tint, emissive: tint, emissiveIntensity: 0.45, roughness: 0.28 });
}

/** A document case: ribbed shell, latched lid, and a panel that glows on it. */
function buildCase(glow: MeshStandardMaterial): Group {
  return assemble(
    new Group(),
    box(body, [0.93, 0.3, 0.63], [0, 0.18, 0]),
    box(metal, [0.95, 0.03, 0.65], [0, 0.335, 0]),
    box(metal, [0.95, 0.1, 0.65], [0, 0.405, 0]),
    box(body, [0.62, 0.02, 0.4], [0, 0.458, -0.04]),
    box(glow, [0.54, 0.02, 0.32], [0, 0.47, -0.04]),
    bentTube(metal, 0.016, [
      [-0.15, 0.24, 0.31],
      [-0.14, 0.25, 0.38],
      [0.14, 0.25, 0.38],
      [0.15, 0.24, 0.31],
    ]),
    mirrored([
      box(metal, [0.09, 0.13, 0.035], [0.29, 0.34, 0.325]),
      box(body, [0.05, 0.04, 0.03], [0.29, 0.36, 0.345]),
      ...sides.map((end) => box(metal, [0.05, 0.36, 0.05], [0.455, 0.19, 0.305 * end])),
      ...sides.map((end) => box(body, [0.12, 0.04, 0.1], [0.36, 0.02, 0.24 * end])),
      box(body, [0.03, 0.2, 0.3], [0.475, 0.18, 0]),
    ]),
  );
}

/** The slanted head, around its own middle, with the screen on its front. */
function buildHead(glow: MeshStandardMaterial): Group {
  const head = assemble(
    new Group(),
    box(body, [0.86, 0.54, 0.15], [0, 0, 0]),
    box(metal, [0.78, 0.47, 0.03], [0, 0, 0.07]),
    box(glow, [0.7, 0.39, 0.02], [0, 0, 0.085]),
    upTo(4).map((line) => box(body, [0.3 + 0.09 * ((3 * line) % 4), 0.022, 0.01], [-0.09, 0.11 - 0.07 * line, 0.095])),
    upTo(5).map((slat) => box(metal, [0.5, 0.02, 0.02], [0, 0.16 - 0.08 * slat, -0.08])),
  );
  head.position.set(0, 1.39, -0.06);
  head.rotation.x = -0.24;
  return head;
}

function buildTerminal(glow: MeshStandardMaterial): Group {
  return assemble(
    new Group().add(buildHead(glow)),
    box(body, [0.9, 0.1, 0.85], [0, 0.05, 0]),
    box(metal, [0.74, 0.05, 0.68], [0, 0.12, 0]),
    box(body, [0.54, 0.92, 0.4], [0, 0.58, -0.08]),
    upTo(4).map((slat) => box(metal, [0.34, 0.025, 0.02], [0, 0.36 + 0.08 * slat, 0.125])),
    box(metal, [0.86, 0.045, 0.46], [0, 1.02, 0.14], [0.16, 0, 0]),
    box(glow, [0.46, 0.02, 0.17], [0, 1.03, 0.22], [0.16, 0, 0]),
    mirrored([
      box(metal, [0.05, 0.3, 0.34], [0.29, 0.88, 0.04]),
      ...sides.map((end) => cylinder(metal, 0.035, 0.03, [0.39, 0.11, 0.36 * end]).rotateX(Math.PI / 2)),
    ]),
    cylinder(metal, 0.04, 0.14, [-0.35, 1.02, -0.25]).rotateX(Math.PI / 2),
    rod(metal, 0.014, [-0.35, 0.12, -0.25], [-0.35, 2.05, -0.25]),
    upTo(3).map((bar) =>
      rod(metal, 0.008, [-0.47 + 0.03 * bar, 1.75 + 0.1 * bar, -0.25], [-0.23 - 0.03 * bar, 1.75 + 0.1 * bar, -0.25]),
    ),
  );
}

/** Other missions are drawn by a research station, through a record that is filled anew in each frame. */
export function emptyStationView(): ResearchMission {
  return { phase: "cache", cache: { x: 0, z: 0 }, terminal: { x: 0, z: 0 }, progress: 0, blocked: "" };
}

/** A case to recover, then a terminal to hold. Other missions borrow it through a view of the same shape. */
export class ResearchStation extends SetPiece {
  readonly case: Group;
  readonly terminal: Group;
  readonly ring = stationRing([ownRadius - 0.11, ownRadius], defaultTint, 0.62, 0.065);
  readonly progress = stationRing([2.12, 2.24], defaultTint, 0.85, 0.075, arcSegments);
  readonly beacon: Beacon;

  constructor(readonly tint = defaultTint) {
    super("warden-research");
    const glow = glowingPanel(tint);
    this.case = buildCase(glow);
    this.terminal = buildTerminal(glow);
    this.beacon = new Beacon(0.19, tint, { height: 2.65, bob: 0.12 });
    this.progress.material.color.setHex(tint);
    this.root.add(this.case, this.terminal, this.ring, this.progress, this.beacon.mesh);
  }

  /** `radius` is the outer edge of the ring, in metres. */
  update(view: ResearchMission | undefined, dt: number, reduced = false, radius: number = ownRadius): void {
    if (!view || view.phase === "complete") {
      this.clear();
      return;
    }
    this.root.visible = true;
    this.advance(dt);
    const { cache, terminal, progress, blocked } = view;
    const inCache = view.phase === "cache";
    this.case.visible = inCache;
    this.terminal.visible = !inCache;
    this.case.position.set(cache.x, 0, cache.z);
    this.terminal.position.set(terminal.x, 0, terminal.z);
    const target = researchTarget(view);
    for (const mark of [this.ring, this.progress]) {
      layAt(mark, target);
      mark.scale.setScalar(radius / ownRadius);
    }
    fillArc(this.progress, progress / (inCache ? cacheSeconds : uplinkSeconds));
    this.ring.material.color.setHex(blocked === "threat" ? threatColor : this.tint);
    this.beacon.update(target.x, target.z, this.time, reduced);
  }
}
