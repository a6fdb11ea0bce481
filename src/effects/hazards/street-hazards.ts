import { BoxGeometry, Color, Group, MeshStandardMaterial } from "three";
import type { HazardKind, HazardSite } from "../../combat/hazards/hazard-sites";
import type { Scenery, SceneryProp } from "../../combat/hazards/hazards";
import { type Triple, upTo } from "../../drawing/measures";
import { InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { flatRing, markPool } from "../../drawing/shapes/ground-shapes";

type HazardState = "whole" | "armed" | "spent";

/** A box in its site's frame: across, up and forward. */
interface HazardPart {
  at: Triple;
  size: Triple;
  color: number;
  tilt?: number; // about its own x axis
}

const hazardCapacity = { parts: 96, warnings: 6 } as const;
const hazardColors = {
  wreck: { lamp: 0xdca558, ring: 0xffac53 },
  power: { lamp: 0x78cfdd, ring: 0x83ddfa },
  alarm: { lamp: 0xdca558, ring: 0xffac53 },
} as const satisfies Record<HazardKind, object>;
const standOut = { wreck: 0, power: 0.22, alarm: 0.22 } as const; // m; clear of a shop front's boards and signs
const lampColors = { armed: 0xe29237, spent: 0x292d2c } as const;
const warningConfig = { height: 0.12, alarmRadius: 2, opacity: 0.6, brightness: 0.75, swing: 0.15, rate: 9 } as const; // m, rad/s

function lamp(kind: HazardKind, state: HazardState, at: Triple, size: Triple): HazardPart {
  return { at, size, color: state === "whole" ? hazardColors[kind].lamp : lampColors[state] };
}

function fuelTank(state: HazardState): HazardPart[] {
  const tank: HazardPart = {
    at: [0, 0.85, 0.3],
    size: [0.8, 0.14, 0.65],
    color: state === "spent" ? 0x211d1b : 0xa65f32,
  };
  return state === "spent" ? [tank] : [tank, lamp("wreck", state, [0, 0.94, 0.3], [0.44, 0.035, 0.3])];
}

function powerCabinet(state: HazardState): HazardPart[] {
  const door: HazardPart =
    state === "spent"
      ? { at: [0.45, 0.3, 0.38], size: [1.1, 1.5, 0.07], color: 0x485957, tilt: 1.1 }
      : { at: [0, 1.13, 0.13], size: [1.2, 1.7, 0.1], color: state === "armed" ? 0x645d49 : 0x647573 };
  return [
    { at: [0, 1.12, -0.03], size: [1.4, 1.92, 0.18], color: 0x344447 },
    { at: [0, 1.14, 0.075], size: [1.15, 1.66, 0.04], color: 0x101d20 },
    door,
    ...upTo(4).map((bar) => lamp("power", state, [-0.3 + 0.2 * bar, 1.22, 0.2], [0.06, 0.62, 0.04])),
    lamp("power", state, [0, 1.82, 0.21], [0.58, 0.16, 0.03]),
  ];
}

function shopShutter(state: HazardState): HazardPart[] {
  const size = [1.78, 0.23, 0.05] as const;
  const slat = (index: number): HazardPart =>
    state === "spent"
      ? { at: [0, 0.08 + 0.025 * index, 0.35 + 0.05 * index], size, color: 0x363b3b, tilt: 1.2 }
      : { at: [0, 0.2 + 0.28 * index, 0.08], size, color: 0x8b8e84 };
  return [
    { at: [0, 1.25, -0.02], size: [1.95, 2.45, 0.13], color: 0x2d3436 },
    ...upTo(8).map(slat),
    lamp("alarm", state, [0.62, 2.27, 0.2], [0.28, 0.28, 0.18]),
  ];
}

function inEveryState(build: (state: HazardState) => HazardPart[]): Record<HazardState, HazardPart[]> {
  return { whole: build("whole"), armed: build("armed"), spent: build("spent") };
}

const hazardParts = {
  wreck: inEveryState(fuelTank),
  power: inEveryState(powerCabinet),
  alarm: inEveryState(shopShutter),
} as const;

const pulsed = new Color();

/** The fuel tanks, power cabinets and shop shutters that can be set off. */
export class StreetHazardVisuals {
  readonly root = new Group();
  readonly parts = new InstancePool({
    name: "hazard-cabinets-shutters",
    geometry: new BoxGeometry(),
    material: new MeshStandardMaterial({ roughness: 0.68, metalness: 0.5 }),
    capacity: hazardCapacity.parts,
    tinted: true,
  });
  readonly warnings = markPool(
    "street-hazard-warnings",
    flatRing(0.95, 40),
    hazardCapacity.warnings,
    warningConfig.opacity,
  );

  constructor() {
    this.root.name = "interactive-street-hazards";
    this.parts.mesh.castShadow = this.parts.mesh.receiveShadow = true;
    this.root.add(this.parts.mesh, this.warnings.mesh);
  }

  update(sites: readonly HazardSite[], scenery: Scenery | undefined, time: number, reduced: boolean): void {
    const { brightness, swing, rate } = warningConfig;
    const pulse = reduced ? 1 : brightness + swing * Math.sin(rate * time);
    this.root.visible = scenery !== undefined;
    this.parts.begin();
    this.warnings.begin();
    for (const site of sites) {
      const prop = scenery?.props.find(({ id }) => id === site.id);
      if (!prop) continue;
      const state = stateOf(prop);
      for (const part of hazardParts[site.kind][state]) this.addPart(site, part);
      if (state === "armed") this.addWarning(site, pulse);
    }
    this.parts.end();
    this.warnings.end();
  }

  diagnostics() {
    return { parts: this.parts.count, warnings: this.warnings.count, batches: 2 };
  }

  private addPart({ kind, x, z, angle }: HazardSite, { at, size, color, tilt = 0 }: HazardPart): void {
    const pose = poseAt(x, at[1], z, size[0], size[1], size[2]);
    pose
      .rotateY(angle)
      .translateX(at[0])
      .translateZ(at[2] + standOut[kind])
      .rotateX(tilt);
    this.parts.add(pose, color);
  }

  private addWarning({ kind, x, z, radius }: HazardSite, pulse: number): void {
    const ring = poseAt(x, warningConfig.height, z, radius || warningConfig.alarmRadius);
    this.warnings.add(ring, pulsed.set(hazardColors[kind].ring).multiplyScalar(pulse));
  }
}

function stateOf({ spent, fuse }: SceneryProp): HazardState {
  if (spent) return "spent";
  return fuse > 0 ? "armed" : "whole";
}
