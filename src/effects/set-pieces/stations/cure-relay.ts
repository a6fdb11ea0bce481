/*
 * Builds a power unit and a dish terminal from simple solids and keeps them in step with a cure
 * record. Each update sets both models on the record's points, lays the rings and the beacon at
 * the point that cureTarget names, and fills the arc with the share of the phase's seconds. The
 * place of the phase in the stages list drives the three lamps, and a companion who is curing gets
 * a beam to the terminal. Without a record the root is hidden and the update ends before the clock
 * advances. When the phase is complete the models and lamps remain while the marks and the beam
 * go.
 */
import { Group, type Material, type Mesh, MeshStandardMaterial } from "three";
import type { CompanionRecord } from "../../../combat/companion/companion";
import { type Pair, quarterTurn, sides, upTo } from "../../../drawing/measures";
import {
  assemble,
  box,
  cylinder,
  dome,
  mirrored,
  rod,
  roundedBoxGeometry,
  solid,
} from "../../../drawing/shapes/pieces";
import { dishGeometry } from "../../../drawing/shapes/placing";
import { cureConfig, cureSeconds, cureTarget, type WardenCureMission } from "../../../missions/warden/cure";
import { applyBodyFinish } from "../../../models/vehicles/surface-patches";
import { StatusLamps } from "../kit/lamps";
import { glowMaterial, LinkBeam } from "../kit/links";
import { SetPiece } from "../kit/set-piece";
import { arcSegments, Beacon, fillArc, layAt, stationRing } from "../kit/signals";

const colors = { mark: 0xf7f3dd, threat: 0xffae83, green: 0x92efc8, amber: 0xf0ce6f, off: 0x455349 } as const;
/**
 * The bowl is a cap of a sphere: its rim lies 0.53 * sin(0.85), about 0.40 m, from the axis and
 * 0.53 * (1 - cos(0.85)), about 0.18 m, above its lowest point.
 */
const dishConfig = { radius: 0.53, span: 0.85, steps: 8, tilt: Math.PI / 4 } as const; // m, rad
/**
 * The order carries meaning: update compares a phase's index here with the lamp numbers, so moving
 * an entry changes which lamps light.
 */
const stages = ["power", "uplink", "confirm", "complete"] as const;
const beamHeights = { companion: 1.5, terminal: 1.3 } as const; // m

/**
 * These three materials are shared by the stations built here, including the one inside the final
 * operation, so a change to one at run time shows on them all.
 */
const pale = new MeshStandardMaterial({ name: "relay-shell", color: 0xc7d0c9, metalness: 0.3, roughness: 0.5 });
const dark = new MeshStandardMaterial({ name: "relay-frame", color: 0x27362f, metalness: 0.4, roughness: 0.65 });
const metal = new MeshStandardMaterial({ name: "relay-metal", color: 0x829397, metalness: 0.75, roughness: 0.38 });
for (const material of [pale, dark, metal]) applyBodyFinish(material);

/**
 * The model stands on y = 0, its base filling 0 to 0.2 m, so update can place it with a height of
 * zero. Door and slats face +z.
 */
function buildPowerUnit(): Group {
  const plate = glowMaterial(colors.mark);
  return assemble(
    new Group(),
    box(dark, [1.55, 0.2, 1], [0, 0.1, 0]),
    solid(pale, roundedBoxGeometry([1.4, 1.05, 0.82], 0.06, 3), [0, 0.73, 0]),
    upTo(6).map((slat) => box(dark, [0.5, 0.04, 0.03], [-0.36, 0.5 + 0.1 * slat, 0.41])),
    box(dark, [0.52, 0.74, 0.025], [0.34, 0.72, 0.41]),
    box(pale, [0.47, 0.69, 0.02], [0.34, 0.72, 0.42]),
    box(metal, [0.03, 0.16, 0.05], [0.16, 0.72, 0.44]),
    box(plate, [0.2, 0.11, 0.02], [0.38, 0.92, 0.432]),
    rod(metal, 0.035, [-0.62, 1.4, 0], [0.62, 1.4, 0]),
    mirrored([
      box(metal, [0.06, 0.18, 0.24], [0.5, 1.32, 0]),
      cylinder(dark, 0.07, 0.5, [0.72, 0.42, 0.1]),
      ...sides.map((end) => cylinder(metal, 0.03, 0.03, [0.7, 0.21, 0.42 * end]).rotateX(quarterTurn)),
    ]),
  );
}

/** A bowl that looks up at the sky over +z, with its feed on three struts. */
function buildDish(bowl: Material, frame: Material): Group {
  const { radius, span, steps, tilt } = dishConfig;
  // The nine points run from the rim inwards: step 0 gives about [0.40, 0.18], and step 8 has
  // angle 0 and gives [0, 0].
  const profile = upTo(steps + 1).map((step): Pair => {
    const angle = span * (1 - step / steps);
    return [radius * Math.sin(angle), radius * (1 - Math.cos(angle))];
  });
  const feed = 0.34;
  const struts = upTo(3).map((strut) => {
    // The struts stand a third of a turn apart, with their feet 0.36 m from the axis, just inside
    // the rim, and meet at the feed.
    const angle = (2 * Math.PI * strut) / 3;
    const [x, z] = [Math.sin(angle), Math.cos(angle)].map((share) => 0.36 * share);
    return rod(frame, 0.011, [x, 0.16, z], [0, feed, 0]);
  });
  const dish = assemble(
    new Group(),
    solid(bowl, dishGeometry(profile, 28)),
    struts,
    cylinder(frame, 0.045, 0.09, [0, feed, 0]).rotateX(quarterTurn),
    dome(frame, [0.09, 0.07, 0.09], [0, -0.04, 0]),
  );
  // This is 0.03 m above the top of the mast that buildTerminal draws, at the same x and z, so the
  // mast and this position must be changed together.
  dish.position.set(0.65, 2.23, -0.12);
  dish.rotation.x = tilt;
  return dish;
}

function buildTerminal(): Group {
  const cross = glowMaterial(colors.green);
  // The two bars get depths 0.001 m apart because they overlap in the middle; faces in one plane
  // would flicker there.
  const bar = (size: Pair, z: number): Mesh => box(cross, [...size, 0.02], [-0.08, 1.52, z]);
  return assemble(
    new Group().add(buildDish(pale, metal)),
    box(dark, [1.34, 0.08, 0.86], [0, 0.04, 0]),
    sides.map((side) => box(dark, [0.14, 0.56, 0.6], [0.44 * side, 0.34, 0])),
    solid(pale, roundedBoxGeometry([1.22, 0.52, 0.75], 0.06, 3), [0, 0.86, 0]),
    box(dark, [0.94, 0.2, 0.02], [0, 0.9, 0.375]),
    upTo(8).map((key) => box(metal, [0.07, 0.06, 0.02], [-0.38 + 0.11 * key, 0.9, 0.388])),
    box(dark, [0.98, 0.66, 0.14], [-0.08, 1.47, -0.14]),
    box(metal, [1.02, 0.04, 0.17], [-0.08, 1.82, -0.14]),
    bar([0.34, 0.11], -0.066),
    bar([0.11, 0.34], -0.065),
    rod(metal, 0.035, [0.65, 0.08, -0.12], [0.65, 2.2, -0.12]),
    box(metal, [0.12, 0.08, 0.14], [0.62, 0.9, -0.12]),
  );
}

/** The power unit and the uplink terminal of the cure; they stay when it is done. */
export class CureRelayStation extends SetPiece {
  readonly power = buildPowerUnit();
  readonly terminal = buildTerminal();
  readonly lamps = new StatusLamps(
    0.065,
    [-0.36, 0, 0.36].map((x) => [x, 1.15, 0.19]),
  );
  /**
   * The band is 0.12 m wide and ends at the cure's own radius, so it follows a change of that
   * setting; the progress arc has fixed radii.
   */
  readonly ring = stationRing([cureConfig.radius - 0.12, cureConfig.radius], colors.mark, 0.8, 0.08);
  readonly progress = stationRing([2.27, 2.4], colors.mark, 0.9, 0.09, arcSegments);
  readonly beam = new LinkBeam(colors.green);
  readonly beacon = new Beacon(0.16, colors.mark, { height: 2.9, bob: 0.06, spin: 0.7 });

  constructor() {
    super("warden-cure-relay");
    // As children of the terminal the lamps keep local positions and move with it.
    this.terminal.add(this.lamps.mesh);
    this.root.add(this.power, this.terminal, this.ring, this.progress, this.beam.mesh, this.beacon.mesh);
  }

  update(
    cure: WardenCureMission | undefined,
    companion: CompanionRecord | undefined,
    dt: number,
    reduced = false,
  ): void {
    this.root.visible = cure !== undefined;
    if (!cure) return;
    this.advance(dt);
    const { phase, power, terminal, progress, blocked } = cure;
    this.power.position.set(power.x, 0, power.z);
    this.terminal.position.set(terminal.x, 0, terminal.z);
    const isDone = phase === "complete";
    const target = cureTarget(cure);
    for (const mark of [this.ring, this.progress]) {
      mark.visible = !isDone;
      layAt(mark, target);
    }
    this.beacon.mesh.visible = !isDone;
    this.beacon.update(target.x, target.z, this.time, reduced);
    // The arc takes a share of the current phase, so progress must be in the same seconds as
    // cureSeconds; the final operation rescales its relay seconds for this.
    fillArc(this.progress, progress / cureSeconds(cure));
    // Other reasons for being blocked leave the ring pale, though they still cut the beam below.
    this.ring.material.color.setHex(blocked === "threat" ? colors.threat : colors.mark);
    // In "confirm" the stage is 2, so lamps 0 and 1 are green and lamp 2 is amber. In "complete"
    // it is 3, past the last lamp, so all three are green.
    const stage = stages.indexOf(phase);
    for (let lamp = 0; lamp < 3; lamp++) {
      this.lamps.show(lamp, lamp < stage ? colors.green : lamp === stage ? colors.amber : colors.off);
    }
    const isLinked = companion?.phase === "active" && companion.curing === true;
    // Without a companion the start of the beam keeps its last value, which does not show, because
    // isLinked is then false.
    if (companion) this.beam.from.set(companion.x, beamHeights.companion, companion.z);
    this.beam.to.set(terminal.x, beamHeights.terminal, terminal.z);
    this.beam.show(isLinked && !isDone && phase !== "power" && blocked === "");
  }
}
