import { BoxGeometry, CylinderGeometry, Group, Mesh, SphereGeometry, TorusGeometry, Vector3 } from "three";
import type { CompanionRecord } from "../../../combat/companion/companion";
import { clampNumber } from "../../../core/geometry";
import { quarterTurn, sides, upTo } from "../../../drawing/measures";
import { signMaterial } from "../../../drawing/shapes/ground-shapes";
import { partMaterial } from "../../../drawing/shapes/parts";
import { bentTube, box, mirrored, rod, solid } from "../../../drawing/shapes/pieces";
import { type ColoredBox, layBetween } from "../../../drawing/shapes/solids";
import { type EscortRecord, rescueConfig } from "../../../missions/kit/escort";
import { repairPoints } from "../../../missions/rescues/rescue-task";
import { colouredBoxMesh } from "../kit/coloured-mesh";
import { glowMaterial } from "../kit/links";
import { SetPiece } from "../kit/set-piece";
import { stationRing } from "../kit/signals";

const statusColors = { done: 0x91efc8, threat: 0xff8274, working: 0xffbf70 } as const;
const fanRates = { done: 5, working: 12 } as const; // rad/s
const doorConfig = { y: 1.03, z: -2.97, rise: 0.91, rolled: 0.96 } as const; // m, share
const onCrate = [1.9, 0.58, -2.5] as const; // m
const linkConfig = { from: 1.02, least: 0.01, most: 2, rate: 8, steady: 0.85, middle: 0.78, swing: 0.12 } as const; // m, rad/s
const tipSwing = 0.14;

const dark = 0x242e2e;
const steel = 0x8d9a98;
const pale = 0xe4ebe0;
const yellow = 0xd9a83c;
const casing = 0xb98a35;

function buildGenerator(): Group {
  const generator = new Group();
  generator.name = "evac-power-generator";
  generator.position.set(-1.3, 0, -0.9);
  const [tube, exhaust] = [partMaterial(dark), partMaterial(steel)];
  const cage = sides.map((side) =>
    bentTube(tube, 0.026, [
      [0.58 * side, 0.06, 0.42],
      [0.58 * side, 0.92, 0.42],
      [0.58 * side, 1.02, 0.3],
      [0.58 * side, 1.02, -0.3],
      [0.58 * side, 0.92, -0.42],
      [0.58 * side, 0.06, -0.42],
    ]),
  );
  generator.add(
    colouredBoxMesh(
      [
        [casing, [1.02, 0.52, 0.76], [0, 0.64, 0]],
        [dark, [1.06, 0.3, 0.72], [0, 0.26, 0]],
        [dark, [0.5, 0.5, 0.03], [0.1, 0.58, 0.385]],
        [steel, [0.3, 0.24, 0.02], [-0.33, 0.6, 0.385]],
        [yellow, [0.06, 0.06, 0.03], [-0.4, 0.64, 0.4]],
        [pale, [0.06, 0.06, 0.03], [-0.27, 0.64, 0.4]],
        ...sides.map((side): ColoredBox => [dark, [0.14, 0.07, 0.92], [0.5 * side, 0.035, 0]]),
        ...upTo(6).map((slat): ColoredBox => [dark, [0.02, 0.03, 0.5], [0.515, 0.46 + 0.07 * slat, 0]]),
      ],
      cage,
      rod(tube, 0.022, [-0.58, 1.02, 0], [0.58, 1.02, 0]),
      solid(tube, new TorusGeometry(0.23, 0.018, 6, 24), [0.1, 0.58, 0.44]),
      solid(tube, new TorusGeometry(0.12, 0.01, 6, 20), [0.1, 0.58, 0.47]),
      solid(exhaust, new CylinderGeometry(0.1, 0.1, 0.44, 16), [-0.15, 0.96, -0.2], [0, 0, quarterTurn]),
      rod(exhaust, 0.03, [-0.37, 0.96, -0.2], [-0.47, 1.16, -0.24]),
      solid(partMaterial(dark), new CylinderGeometry(0.06, 0.07, 0.05, 14), [0.3, 0.92, 0.12]),
      bentTube(tube, 0.018, [
        [-0.4, 0.52, 0.4],
        [-0.48, 0.2, 0.52],
        [-0.62, 0.03, 0.3],
        [-0.72, 0.02, -0.6],
        [-0.66, 0.02, -1.5],
      ]),
    ),
  );
  return generator;
}

function buildFan(): Mesh {
  const fan = colouredBoxMesh([
    [steel, [0.4, 0.07, 0.02], [0, 0, 0]],
    [steel, [0.07, 0.4, 0.02], [0, 0, 0]],
  ]);
  fan.position.set(0.1, 0.58, 0.44);
  return fan;
}

/** The lintel lies behind the station's sign, or it would hide the text from the street's camera. */
function buildDoorway(): Group {
  const doorway = new Group();
  doorway.name = "evac-jammed-shutter";
  const stripes = upTo(8).map((stripe) =>
    box(partMaterial(stripe % 2 ? dark : yellow), [0.34, 0.024, 0.14], [0.345 * (stripe - 3.5), 0.012, -2.38]),
  );
  doorway.add(
    colouredBoxMesh(
      [
        ...sides.flatMap((side): ColoredBox[] => [
          [steel, [0.14, 2.2, 0.42], [1.45 * side, 1.1, -2.87]],
          [yellow, [0.15, 0.3, 0.43], [1.45 * side, 0.5, -2.87]],
          [yellow, [0.15, 0.3, 0.43], [1.45 * side, 1.2, -2.87]],
        ]),
        [steel, [3.04, 0.16, 0.22], [0, 2.15, -3.01]],
        [dark, [0.08, 0.6, 0.08], [1.65, 0.3, -1.78]],
        [dark, [0.3, 0.04, 0.28], [1.65, 0.02, -1.78]],
        [casing, [0.34, 0.36, 0.16], [1.65, 0.76, -1.8]],
        [dark, [0.24, 0.13, 0.02], [1.65, 0.84, -1.715]],
        [0x7fd4bd, [0.2, 0.09, 0.02], [1.65, 0.84, -1.71]],
      ],
      stripes,
      solid(
        partMaterial(0xc9402f),
        new CylinderGeometry(0.035, 0.035, 0.04, 12),
        [1.65, 0.68, -1.71],
        [quarterTurn, 0, 0],
      ),
    ),
  );
  return doorway;
}

function buildDoor(): Mesh {
  const slats = upTo(12).map(
    (slat): ColoredBox => [slat % 2 ? 0x6f7d7b : 0x7d8b88, [2.74, 0.15, 0.07], [0, 0.155 * (slat - 5.5), 0]],
  );
  const door = colouredBoxMesh([...slats, [yellow, [2.74, 0.07, 0.1], [0, -0.965, 0]]]);
  door.name = "evac-moving-shutter";
  return door;
}

function buildKit(): Group {
  const kit = new Group();
  kit.name = "rescue-trauma-kit";
  const red = 0xc4493a;
  kit.add(
    colouredBoxMesh(
      [
        [red, [0.58, 0.2, 0.36], [0, 0.11, 0]],
        [dark, [0.59, 0.025, 0.37], [0, 0.215, 0]],
        [red, [0.58, 0.11, 0.36], [0, 0.28, 0]],
        [pale, [0.22, 0.02, 0.07], [0, 0.34, 0]],
        [pale, [0.07, 0.02, 0.22], [0, 0.34, 0]],
        [pale, [0.14, 0.045, 0.02], [0, 0.11, 0.183]],
        [pale, [0.045, 0.14, 0.02], [0, 0.11, 0.183]],
      ],
      mirrored([box(partMaterial(steel), [0.06, 0.09, 0.03], [0.2, 0.22, 0.187])]),
      bentTube(partMaterial(dark), 0.014, [
        [-0.1, 0.26, 0.18],
        [-0.08, 0.3, 0.25],
        [0.08, 0.3, 0.25],
        [0.1, 0.26, 0.18],
      ]),
    ),
  );
  return kit;
}

/** What the specialist works on at his exit: a generator, a jammed shutter, or a kit to fetch. */
export class RescueTaskEquipment extends SetPiece {
  readonly power = buildGenerator();
  readonly fan = buildFan();
  readonly signal = new Mesh(new BoxGeometry(0.28, 0.09, 0.08), glowMaterial(statusColors.working));
  readonly shutter = buildDoorway();
  readonly door = buildDoor();
  readonly kit = buildKit();
  readonly kitRing = stationRing([0.68, 0.75], 0x96dfff, 0.85, 0.035);
  readonly link = new Mesh(new CylinderGeometry(0.024, 0.024, 1, 8), signMaterial(linkConfig.steady, 0x9bf6e7));
  readonly tip = new Mesh(new SphereGeometry(0.065, 12, 8), glowMaterial(0xe4fff1));
  private readonly from = new Vector3();
  private readonly panel = new Vector3();

  constructor() {
    super("rescue-task-equipment");
    this.signal.name = "evac-work-status";
    this.signal.position.set(-0.25, 0.83, 0.405);
    this.power.add(this.fan, this.signal);
    this.shutter.add(this.door);
    this.kitRing.name = "rescue-trauma-kit-marker";
    this.kit.add(this.kitRing);
    this.link.name = "wobbin-repair-link";
    this.tip.name = "wobbin-repair-contact";
    this.root.add(this.power, this.shutter, this.kit, this.link, this.tip);
  }

  update(rescue: EscortRecord | undefined, dt: number, reduced = false, companion?: CompanionRecord): void {
    this.link.visible = this.tip.visible = false;
    this.root.visible = rescue?.task !== undefined;
    if (!rescue?.task) return;
    const { exit, phase, progress, blocked, task } = rescue;
    const isDone = phase === "complete";
    const isWorking = phase === "escort" && progress > 0 && blocked === "";
    const share = clampNumber(progress / rescueConfig.seconds, 0, 1);
    this.root.position.set(exit.x, 0, exit.z);
    this.power.visible = task.kind === "power" && phase !== "waiting";
    this.shutter.visible = task.kind === "shutter" && phase !== "waiting";
    this.layKit(rescue);

    const { y, z, rise, rolled } = doorConfig;
    this.door.scale.y = 1 - rolled * share;
    this.door.position.set(0, y + rise * rolled * share, z);
    const held = blocked === "threat" ? statusColors.threat : statusColors.working;
    this.signal.material.color.setHex(isDone ? statusColors.done : held);

    const step = reduced ? 0 : this.advance(dt);
    if (this.power.visible && (isDone || isWorking)) {
      this.fan.rotation.z += step * (isDone ? fanRates.done : fanRates.working);
    }
    if (companion && phase === "escort" && blocked === "" && task.kind !== "medical") {
      this.linkUp(rescue, companion, reduced);
    }
  }

  /** In the street until it is fetched, then on the station's crate. */
  private layKit({ exit, phase, task }: EscortRecord): void {
    const { kit, kitRing } = this;
    const isDone = phase === "complete";
    const isLying = phase === "escort" && !task?.collected;
    kit.visible = task?.kind === "medical" && (isDone || isLying);
    kitRing.visible = !isDone;
    if (isDone) kit.position.set(...onCrate);
    else if (task?.kit) kit.position.set(task.kit.x - exit.x, 0, task.kit.z - exit.z);
  }

  private linkUp(rescue: EscortRecord, companion: CompanionRecord, reduced: boolean): void {
    const { link, tip, from, panel, time } = this;
    const { exit } = rescue;
    const at = repairPoints(rescue).panel;
    from.set(companion.x - exit.x, linkConfig.from, companion.z - exit.z);
    panel.set(at.x - exit.x, at.y, at.z - exit.z);
    const distance = from.distanceTo(panel);
    link.visible = tip.visible = distance > linkConfig.least && distance < linkConfig.most;
    if (!link.visible) return;
    link.scale.y = layBetween(link, from, panel);
    tip.position.copy(panel);
    const pulse = reduced ? 0 : Math.sin(linkConfig.rate * time);
    link.material.opacity = reduced ? linkConfig.steady : linkConfig.middle + linkConfig.swing * pulse;
    tip.scale.setScalar(1 + tipSwing * pulse);
  }
}
