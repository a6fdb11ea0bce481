import { Group, type MeshBasicMaterial } from "three";
import { planarDistance } from "../../../core/geometry";
import { sides, upTo } from "../../../drawing/measures";
import { batchStatic } from "../../../drawing/shapes/batching";
import { addPieces, box, roundedBoxGeometry, solid } from "../../../drawing/shapes/pieces";
import { type ConvoyGate, type ConvoyMission, convoyConfig, convoyGate } from "../../../missions/rescues/convoy-road";
import { glowMaterial } from "../kit/links";
import { ReliefBanner } from "../kit/relief-banner";
import { SetPiece } from "../kit/set-piece";
import { arcSegments, fillArc, layAt, type Ring, stationRing } from "../kit/signals";
import { Walk } from "../kit/walk";
import { CivilianTransport, transportMaterials, wheelRadius } from "./transport";

const ringColors = { contact: 0xffc46f, threat: 0xff8871, exit: 0x91efc8, progress: 0xf0ffe9 } as const;
const exitRadius = { ring: 3.2, progress: 2.95 } as const; // m
const panelRadius = 2.3; // m
const underWay = 0.73; // share of the contact ring
const brakeGlow = { done: 0.2, moving: 0.1, standing: 1.25 } as const;
const roofLamps = {
  warning: { color: 0xe9b956, emissive: 0xffc45e, least: 0.45, swing: 0.65, rate: 3, steady: 0.6 }, // rad/s
  done: { color: 0xaeddbd, emissive: 0x8bcbaa, intensity: 0.65 },
} as const;
const barrierTurn = { open: 0.48 * Math.PI, worked: 0.38 * Math.PI } as const; // rad
const panelColors = { open: 0x91efc8, closed: 0xffbc62 } as const;
const bannerAside = 2.3; // m

function convoyRing(name: string, radius: number, color: number, height: number): Ring {
  const ring = stationRing([radius - 0.045, radius], color, 0.8, height, arcSegments);
  ring.name = name;
  return ring;
}

/** The road barrier in its own frame: x across the road, the console beyond +x. */
class BarrierGate {
  readonly root = new Group();
  /** Lies over the road from its hinge on -x. */
  readonly barrier: Group;
  readonly panelLamp: MeshBasicMaterial = glowMaterial(panelColors.closed);

  constructor() {
    const { white, teal, metal, rubber } = transportMaterials;
    this.root.name = "convoy-barrier";
    const frame = addPieces(
      new Group(),
      [-3.45, 3.45].flatMap((x) => [
        solid(teal, roundedBoxGeometry([0.36, 1.45, 0.5], 0.04, 2), [x, 0.725, 0]),
        box(metal, [0.62, 0.08, 0.78], [x, 0.04, 0]),
        box(metal, [0.4, 0.05, 0.54], [x, 1.46, 0]),
      ]),
      solid(teal, roundedBoxGeometry([0.6, 1.05, 0.45], 0.04, 2), [4.1, 0.525, 0]),
      box(metal, [0.72, 0.06, 0.57], [4.1, 0.03, 0]),
      // Lit on both sides: half of all convoys come towards the street's camera, the others drive away from it.
      box(rubber, [0.57, 0.4, 0.42], [4.1, 1.1, 0]),
      sides.map((side) => box(this.panelLamp, [0.51, 0.31, 0.09], [4.1, 1.1, 0.23 * side])),
    );
    batchStatic(frame, this.root);
    const boom = addPieces(
      new Group(),
      box(white, [6.8, 0.19, 0.2], [3.4, 0, 0]),
      upTo(11).map((stripe) => box(rubber, [0.27, 0.2, 0.21], [0.34 + 0.6 * stripe, 0, 0])),
    );
    this.barrier = batchStatic(boom, new Group());
    this.barrier.position.set(-3.4, 1.28, 0);
    this.root.add(this.barrier);
  }

  update({ x, z, angle }: ConvoyGate, isOpen: boolean, progress: number): void {
    this.root.position.set(x, 0, z);
    this.root.rotation.y = angle;
    this.barrier.rotation.z = isOpen ? barrierTurn.open : (barrierTurn.worked * progress) / convoyConfig.gateSeconds;
    this.panelLamp.color.setHex(isOpen ? panelColors.open : panelColors.closed);
  }
}

/** The transport on its way through the barrier to the exit. */
export class EvacuationConvoy extends SetPiece {
  readonly transport = new CivilianTransport();
  readonly gate = new BarrierGate();
  readonly ring = convoyRing("convoy-contact", convoyConfig.contact, ringColors.contact, 0.055);
  readonly exit = convoyRing("convoy-exit", exitRadius.ring, ringColors.exit, 0.055);
  readonly progress = convoyRing("", exitRadius.progress, ringColors.progress, 0.07);
  readonly gateProgress = convoyRing("convoy-panel-ring", panelRadius, ringColors.contact, 0.06);
  readonly relief = new ReliefBanner("EVACUATION COMPLETE", "SIX SURVIVORS SAFE");
  private readonly drive = new Walk();
  private readonly previous = { x: 0, z: 0 };

  constructor() {
    super("evacuation-convoy");
    const { transport, gate, relief } = this;
    this.root.add(transport.root, gate.root, relief.root, this.ring, this.exit, this.progress, this.gateProgress);
  }

  update(convoy: ConvoyMission | undefined, dt: number, reduced = false): void {
    if (!convoy) {
      this.clear();
      return;
    }
    this.root.visible = true;
    const { x, z, angle } = convoy;
    if (this.isNewRecord(convoy)) {
      this.drive.forget();
      Object.assign(this.previous, { x, z });
    }
    const isDriving = this.drive.update(convoy, this.advance(dt));
    const rolled = planarDistance(this.previous, convoy) / wheelRadius;
    Object.assign(this.previous, { x, z });
    const { root, wheels } = this.transport;
    root.position.set(x, 0, z);
    root.rotation.y = angle;
    if (!reduced) for (const { rotation } of wheels) rotation.x += rolled;

    const isDone = convoy.phase === "complete";
    this.light(isDone, isDriving, reduced);
    this.markGround(convoy, isDone);
    this.standBanner(convoy, isDone);
    this.gate.root.visible = convoy.gate !== undefined;
    this.gateProgress.visible = convoy.gate?.open === false;
    if (!convoy.gate) return;
    const place = convoyGate(convoy);
    this.gate.update(place, convoy.gate.open, convoy.gate.progress);
    layAt(this.gateProgress, place.console);
  }

  private light(isDone: boolean, isDriving: boolean, reduced: boolean): void {
    const { brakes, lamps } = this.transport;
    const standing = isDriving ? brakeGlow.moving : brakeGlow.standing;
    brakes.emissiveIntensity = isDone ? brakeGlow.done : standing;
    const { warning, done } = roofLamps;
    const { color, emissive } = isDone ? done : warning;
    lamps.color.setHex(color);
    lamps.emissive.setHex(emissive);
    const flash = reduced ? warning.steady : warning.least + warning.swing * Math.sin(warning.rate * this.time) ** 2;
    lamps.emissiveIntensity = isDone ? done.intensity : flash;
  }

  private markGround(convoy: ConvoyMission, isDone: boolean): void {
    const { phase, route, next, progress, blocked } = convoy;
    const last = route[route.length - 1];
    layAt(this.ring, convoy);
    this.ring.scale.setScalar(phase === "waiting" ? 1 : underWay);
    this.ring.material.color.setHex(blocked === "threat" ? ringColors.threat : ringColors.contact);
    layAt(this.exit, last);
    layAt(this.progress, last);
    this.ring.visible = this.exit.visible = !isDone;
    this.progress.visible = phase === "escort" && next === route.length;
    fillArc(this.progress, progress / convoyConfig.seconds);
  }

  /** Beside the transport, with its text towards the street's camera, which looks from +z and a little from +x. */
  private standBanner({ x, z, angle }: ConvoyMission, isDone: boolean): void {
    const isTurnedAway = Math.cos(angle - 0.5) < 0;
    this.relief.update(
      isDone,
      x - bannerAside * Math.cos(angle),
      z + bannerAside * Math.sin(angle),
      isTurnedAway ? angle + Math.PI : angle,
    );
  }
}
