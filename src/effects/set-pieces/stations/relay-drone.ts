import {
  BoxGeometry,
  CylinderGeometry,
  DoubleSide,
  Group,
  Mesh,
  MeshStandardMaterial,
  SphereGeometry,
  TorusGeometry,
  Vector3,
} from "three";
import { type Point, planarDistance } from "../../../core/geometry";
import { quarterTurn, sides, upTo } from "../../../drawing/measures";
import { drawOrder, InstancePool, poseAt } from "../../../drawing/pools/instance-pool";
import { thinBeforeHero } from "../../../drawing/shaders/hero-window";
import { flatQuad, signMaterial } from "../../../drawing/shapes/ground-shapes";
import { materialsOf, meshesOf } from "../../../drawing/shapes/meshes";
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
import { layBetween } from "../../../drawing/shapes/solids";
import { type Brush, fillLabel, fillRect, labelTexture } from "../../../drawing/surfaces/canvas";
import { isRelayActive, type RelayMission, relayConfig } from "../../../missions/field/relay";
import { applyVehicleFinish } from "../../../models/vehicles/finish";
import { glowMaterial } from "../kit/links";
import { RowLabel, rowTexture } from "../kit/plates";
import { SetPiece } from "../kit/set-piece";
import { fillArc, stationRing } from "../kit/signals";

const ringColors = { active: 0xf9d785, jammed: 0xff926e, complete: 0x8ae6bb, expired: 0x777f7d } as const;
const ringOpacity = { active: 0.85, ended: 0.3 } as const;
const progressColor = 0x86f1cc;
const beamConfig = { color: 0x9ff4de, wide: 1.15, narrow: 0.045, opacity: 0.07 } as const; // m
const hover = { x: 2.6, y: 3, bob: 0.07, rate: 1.6 } as const; // m, rad/s
const exit = { labelSeconds: 1.6, wait: 1, climb: 3, drift: 0.6, seconds: 4 } as const; // s, m/s, m per m
const rotorConfig = { x: 0.95, y: 0.09, z: 0.66, guard: 0.38, rate: 22 } as const; // m, rad/s
const sheet = { width: 448, height: 96, ground: "#152326e8", title: "#e2fff2", subtitle: "#eed697" } as const; // px
const padSize = 128; // px

const labels = [
  ["RESCUE DRONE", "GUNSHIP + FIELD AID"],
  ["LINKING", "SIGNAL ESTABLISHING"],
  ["SIGNAL BLOCKED", "INFECTED IN RANGE"],
  ["OUT OF RANGE", "LINK ON HOLD"],
  ["BACKUP SECURED", "GUNSHIP + FIELD AID"],
  ["SIGNAL LOST", "RETURNING TO BASE"],
] as const;

const origin = new Vector3();

function paintLabel(brush: Brush, row: number): void {
  const { width, height, ground } = sheet;
  const [title, subtitle] = labels[row];
  fillRect(brush, ground, 0, 0, width, height);
  fillLabel(brush, title, "bold 32px Arial", sheet.title, width / 2, 31);
  fillLabel(brush, subtitle, "bold 20px Arial", sheet.subtitle, width / 2, 71);
}

function paintPad(brush: Brush): void {
  const middle = padSize / 2;
  brush.strokeStyle = "#9df2da";
  brush.lineWidth = 5;
  brush.arc(middle, middle, 54, 0, 2 * Math.PI);
  brush.stroke();
  fillRect(brush, "#bff9e6", middle - 11, middle - 34, 22, 68);
  fillRect(brush, "#bff9e6", middle - 34, middle - 11, 68, 22);
}

/** The row of `labels`. */
function labelRow({ phase, jammed }: RelayMission, isOutOfRange: boolean): number {
  if (phase === "available") return 0;
  if (phase === "complete") return 4;
  if (phase === "expired") return 5;
  if (jammed) return 2;
  return isOutOfRange ? 3 : 1;
}

/** The hull and its four guarded rotors, without the blades. It faces +z. */
function buildHull(): Group {
  const shell = new MeshStandardMaterial({ name: "drone-shell", color: 0xd5dccf, metalness: 0.3, roughness: 0.45 });
  const frame = new MeshStandardMaterial({ name: "drone-frame", color: 0x28363a, metalness: 0.5, roughness: 0.5 });
  const steel = new MeshStandardMaterial({ name: "drone-steel", color: 0x8b989b, metalness: 0.8, roughness: 0.32 });
  const glass = new MeshStandardMaterial({ name: "drone-glass", color: 0x27424a, metalness: 0.2, roughness: 0.12 });
  const { x, z, guard } = rotorConfig;
  const hull = assemble(
    new Group(),
    solid(shell, roundedBoxGeometry([0.9, 0.3, 1.05], 0.1, 3)),
    solid(frame, roundedBoxGeometry([0.7, 0.06, 0.8], 0.02, 1), [0, 0.16, -0.04]),
    solid(glass, new SphereGeometry(0.24, 20, 8, 0, 2 * Math.PI, 0, 1.2).scale(1, 0.7, 1.2), [0, 0.05, 0.34]),
    upTo(7).map((slat) => box(steel, [0.46, 0.018, 0.03], [0, 0.2, -0.44 + 0.055 * slat])),
    rod(steel, 0.01, [0.28, 0.15, -0.38], [0.28, 0.62, -0.44]),
    dome(frame, [0.09, 0.09, 0.09], [0, -0.2, 0.36]),
    cylinder(glass, 0.05, 0.06, [0, -0.21, 0.43]),
    mirrored([
      ...sides.flatMap((end) => [
        rod(frame, 0.045, [0.36, 0.02, 0.3 * end], [x, 0.02, z * end]),
        solid(frame, new CylinderGeometry(0.075, 0.09, 0.15, 14), [x, 0.01, z * end]),
        solid(steel, new CylinderGeometry(0.03, 0.03, 0.05, 10), [x, 0.1, z * end]),
        solid(shell, new TorusGeometry(guard, 0.028, 8, 28), [x, 0.09, z * end], [quarterTurn, 0, 0]),
        rod(frame, 0.012, [x - guard, 0.03, z * end], [x + guard, 0.03, z * end]),
        rod(frame, 0.014, [0.3, -0.12, 0.28 * end], [0.42, -0.34, 0.28 * end]),
      ]),
      rod(frame, 0.018, [0.42, -0.34, -0.42], [0.42, -0.34, 0.42]),
    ]),
  );
  applyVehicleFinish(hull);
  for (const material of new Set(meshesOf(hull).flatMap(materialsOf))) thinBeforeHero(material);
  return hull;
}

/** A drone beside its landing pad, which links up while the hero holds the ring. */
export class RescueRelayDrone extends SetPiece {
  readonly drone = buildHull();
  readonly rotors = new InstancePool({
    name: "relay-rotors",
    geometry: new BoxGeometry(0.64, 0.025, 0.08),
    material: thinBeforeHero(new MeshStandardMaterial({ color: 0x1d2628, metalness: 0.3, roughness: 0.6 })),
    capacity: 4,
  });
  readonly ring = stationRing([relayConfig.radius - 0.09, relayConfig.radius], ringColors.active, 0.85, 0.06);
  readonly progress = stationRing([3.51, 3.64], progressColor, 0.94, 0.064);
  readonly pad: Mesh;
  readonly beam = new Mesh(
    new CylinderGeometry(beamConfig.narrow, beamConfig.wide, 1, 24, 1, true),
    signMaterial(beamConfig.opacity, beamConfig.color),
  );
  private readonly status = new RowLabel(
    "",
    [3.5, 0.75],
    rowTexture(labels.length, sheet.height, paintLabel, sheet.width),
    labels.length,
  );
  readonly label = this.status.sprite;
  private phase: RelayMission["phase"] | "" = "";
  private departure = 0; // s since the link ended

  constructor() {
    super("rescue-relay");
    const padMaterial = Object.assign(signMaterial(0.8), { map: labelTexture(padSize, padSize, paintPad) });
    this.pad = new Mesh(flatQuad(1.5, 1.5), padMaterial);
    this.pad.position.y = 0.07;
    this.pad.renderOrder = drawOrder.signs;
    const emblem = new Mesh(flatQuad(0.46, 0.46), thinBeforeHero(padMaterial.clone()));
    emblem.position.set(0, 0.2, 0.12);
    const lightBar = new Mesh(
      new BoxGeometry(0.78, 0.08, 0.06).scale(0.75, 1, 1),
      thinBeforeHero(glowMaterial(0x9af0e1)),
    );
    lightBar.position.set(0, -0.04, 0.53);
    this.drone.add(this.rotors.mesh, emblem, lightBar);
    this.beam.name = "friendly-signal-beam";
    this.beam.material.side = DoubleSide;
    this.beam.renderOrder = drawOrder.light;
    this.label.position.set(hover.x, 0.85, 0);
    this.root.add(this.drone, this.ring, this.progress, this.pad, this.beam, this.label);
  }

  update(relay: RelayMission | undefined, dt: number, reduced: boolean, hero?: Point): void {
    if (!relay) {
      this.clear();
      return;
    }
    const isActive = isRelayActive(relay);
    if (this.isNewRecord(relay)) this.phase = ""; // a link that had ended before is not shown
    const step = this.advance(dt);
    if (isActive) this.departure = 0;
    else this.departure = this.phase === "" ? exit.seconds : this.departure + step;
    this.phase = relay.phase;
    this.root.visible = this.departure < exit.seconds;
    if (!this.root.visible) return;
    this.root.position.set(relay.x, 0, relay.z);
    this.markGround(relay, isActive);
    this.label.visible = isActive || this.departure < exit.labelSeconds;
    const isOutOfRange = hero !== undefined && planarDistance(hero, relay) > relayConfig.radius;
    this.status.show(labelRow(relay, isOutOfRange));
    this.fly(reduced);
  }

  override clear(): void {
    super.clear();
    this.phase = "";
    this.departure = 0;
  }

  diagnostics() {
    return {
      visible: this.root.visible,
      phase: this.phase,
      progressIndices: this.progress.visible ? this.progress.geometry.drawRange.count : 0,
      time: this.time,
      departure: this.departure,
      beam: this.root.visible && this.beam.visible,
      droneY: this.drone.position.y,
    };
  }

  private markGround({ phase, jammed, progress }: RelayMission, isActive: boolean): void {
    const { ring, beam } = this;
    const ended = phase === "complete" || phase === "expired" ? ringColors[phase] : ringColors.active;
    ring.material.color.setHex(jammed ? ringColors.jammed : ended);
    ring.material.opacity = isActive ? ringOpacity.active : ringOpacity.ended;
    fillArc(this.progress, progress / relayConfig.seconds);
    this.progress.visible = isActive && progress > 0;
    ring.visible = this.pad.visible = beam.visible = isActive;
    beam.material.color.setHex(jammed ? ringColors.jammed : beamConfig.color);
  }

  private fly(reduced: boolean): void {
    const { drone, beam, rotors, time } = this;
    const climbed = reduced ? 0 : exit.climb * Math.max(0, this.departure - exit.wait);
    const bob = reduced ? 0 : hover.bob * Math.sin(hover.rate * time);
    drone.position.set(hover.x + exit.drift * climbed, hover.y + bob + climbed, 0);
    beam.scale.y = layBetween(beam, origin, drone.position);
    rotors.begin();
    for (let blade = 0; blade < rotors.capacity; blade++) {
      const { x, y, z, rate } = rotorConfig;
      const pose = poseAt(blade < 2 ? -x : x, y, blade % 2 === 0 ? z : -z);
      pose.rotation.y = reduced ? Math.PI / 4 : rate * time + (blade % 2) * quarterTurn;
      rotors.add(pose);
    }
    rotors.end();
  }
}
