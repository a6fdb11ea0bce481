import { CylinderGeometry, Group, MathUtils, Mesh, SphereGeometry } from "three";
import type { CompanionRecord } from "../../../combat/companion/companion";
import { angleDifference, bearingTo, type Point, planarDistance } from "../../../core/geometry";
import type { RunState } from "../../../core/run-state";
import type { Pair } from "../../../drawing/measures";
import { drawOrder } from "../../../drawing/pools/instance-pool";
import { signMaterial } from "../../../drawing/shapes/ground-shapes";
import { type Brush, fillLabel, fillRect } from "../../../drawing/surfaces/canvas";
import { type EscortRecord, rescueConfig } from "../../../missions/kit/escort";
import type { RescueTask } from "../../../missions/rescues/rescue-task";
import { survivorFor } from "../../../missions/rescues/survivor";
import { poseCharacterRig } from "../../../models/people/walk-pose";
import { glowMaterial } from "../kit/links";
import { createCivilian, greet, standOnStreet, swingArms } from "../kit/people";
import { HeadLabel, rowTexture } from "../kit/plates";
import { SetPiece } from "../kit/set-piece";
import { arcSegments, fillArc, stationRing } from "../kit/signals";
import { SavedClock, Walk, wayHome, wayHomeSeconds } from "../kit/walk";
import { EvacuationStation } from "./evacuation-station";
import { RescueTaskEquipment } from "./rescue-equipment";
import { ReunionMoment } from "./reunion";

const walkOut = { thanks: 3.4, facing: 0.35 } as const; // s, rad
const joining = { acknowledge: 1.1, ringSettle: 0.6 } as const; // s
const ringRadius = 0.59; // m, of a follower
const ringColors = { waiting: 0xf1c67a, escort: 0x91efc8, threat: 0xff967d } as const;
const ringHeight = 0.045; // m
const lookWithin = 12; // m
const farFromExit = 6; // m
const crouch = { depth: 0.15, lean: 0.22 } as const; // m, rad
const turnRate = 7; // 1/s
const flareConfig = { foot: 0.5, climb: 5, trail: 2.4, gap: 0.4, opacity: 0.55, least: 0.1 } as const; // m
const exitLabelAt = { task: [0, 2.9, -2.5], other: [0, 2.4, 0] } as const; // m
const easeSeconds = 0.2;
const labelHeight = 2.5; // m
const nameHeights = { usual: labelHeight, low: 1.75 } as const; // m
/** How much higher the name is written: up the screen, since seen from above it would sink into the words below it. */
const nameRise = 0.39; // m

/**
 * Where he stands at his station in the end, from the exit; what he works on there, and the way he faces.
 * His name hangs where it leaves the station's sign behind him free.
 */
const workplaces = {
  power: { at: [-0.65, -1.9], machine: [-1.3, -0.9], heading: Math.atan2(-0.65, 1), name: nameHeights.usual },
  shutter: { at: [0.75, -1.9], machine: [0, -2.7], heading: Math.atan2(0.9, 0.15), name: nameHeights.low },
  medical: { at: [1, -1.55], machine: undefined, heading: Math.atan2(0.9, -0.95), name: nameHeights.low },
  none: { at: [-0.65, -1.9], machine: undefined, heading: walkOut.facing, name: nameHeights.usual },
} as const satisfies Record<
  RescueTask["kind"] | "none",
  { at: Pair; machine: Pair | undefined; heading: number; name: number }
>;

const sheet = { width: 384, height: 64, ground: "#152326e8", call: "#f8d19a", text: "#c1f9df" } as const; // px
const callText = "MEET ON FOOT";
const texts: readonly string[] = [
  ...["MARREK", "CORRICK", "DAKKO", "EMRICK"],
  ...[callText, "FOLLOWING ROVAN", "TAKING COVER", "REGROUP", "EXIT YOUR VEHICLE", "WALK AROUND COVER"],
  ...["EVAC / SAFEHOUSE", "RESTORE POWER", "OPEN SHUTTER"],
];

function paintLabel(brush: Brush, row: number): void {
  const { width, height, ground, call, text } = sheet;
  fillRect(brush, ground, 0, 0, width, height);
  fillLabel(brush, texts[row], "bold 28px Arial", texts[row] === callText ? call : text, width / 2, 33);
}

function workplaceOf({ task }: EscortRecord) {
  return workplaces[task?.kind ?? "none"];
}

/** How somebody who was saved `age` seconds ago goes to his workplace, gives thanks and begins. */
export function walkOutPose(rescue: EscortRecord, age: number) {
  const { at, heading } = workplaceOf(rescue);
  const way = wayHome(rescue, { x: rescue.exit.x + at[0], z: rescue.exit.z + at[1] }, age);
  const thanking = !way.moving && age < walkOut.thanks;
  if (!way.moving) way.angle = thanking ? walkOut.facing : heading;
  return { ...way, thanking };
}

type WalkOutPose = ReturnType<typeof walkOutPose>;

function statusText({ phase, blocked }: EscortRecord): string {
  if (blocked === "vehicle") return "EXIT YOUR VEHICLE";
  if (blocked === "threat") return "TAKING COVER";
  if (phase === "waiting") return blocked === "path" ? "WALK AROUND COVER" : callText;
  return blocked ? "REGROUP" : "FOLLOWING ROVAN";
}

function exitText({ task }: EscortRecord): string {
  if (task?.kind === "power") return "RESTORE POWER";
  return task?.kind === "shutter" ? "OPEN SHUTTER" : "EVAC / SAFEHOUSE";
}

function buildFlare() {
  const core = new Mesh(new SphereGeometry(0.13, 12, 8), glowMaterial(0xeaffc8));
  const trail = new Mesh(new CylinderGeometry(0.03, 0.2, 1, 12, 1, true), signMaterial(0.5, 0x83e9b3));
  trail.renderOrder = drawOrder.light;
  const flare = new Group().add(core, trail);
  flare.name = "rescue-success-flare";
  return { flare, core, trail };
}

/** The district's specialist, his exit with its station, and what he works on there. */
export class SurvivorRescueProps extends SetPiece {
  readonly rig = createCivilian("rescued-specialist");
  readonly exit = new Group();
  readonly equipment = new RescueTaskEquipment();
  readonly station = new EvacuationStation();
  readonly reunion = new ReunionMoment();
  private readonly sheet = rowTexture(texts.length, sheet.height, paintLabel, sheet.width);
  readonly label = new HeadLabel("", [2.7, 0.45], this.sheet, texts.length);
  readonly nameLabel = new HeadLabel("survivor-name", [1.8, 0.3], this.sheet, texts.length);
  readonly exitLabel = new HeadLabel("survivor-work-label", [3.3, 0.55], this.sheet, texts.length);
  readonly contactRing = stationRing([0.54, ringRadius], ringColors.waiting, 0.9, ringHeight, 32);
  readonly progress = stationRing([2.28, 2.43], 0xe7f9e3, 0.95, 0.047, arcSegments);
  readonly flare = buildFlare();
  private readonly walk = new Walk();
  private lastPhase: EscortRecord["phase"] | undefined;
  private joined: number = joining.acknowledge; // s since he joined
  private readonly saved = new SavedClock();
  private facing = 0; // rad

  constructor() {
    super("survivor-rescue");
    const { rig, exit, equipment, station, label, nameLabel, exitLabel, contactRing, progress, flare } = this;
    const { exitRadius } = rescueConfig;
    const ring = stationRing([exitRadius - 0.1, exitRadius], 0x8ae6c8, 0.9, 0.04, arcSegments);
    ring.name = "survivor-evacuation-ring";
    contactRing.name = "survivor-contact-ring";
    progress.name = "survivor-evacuation-progress";
    label.sprite.position.y = labelHeight;
    nameLabel.sprite.center.y = 0.5 - nameRise / nameLabel.sprite.scale.y;
    rig.root.add(label.sprite, nameLabel.sprite);
    exit.add(ring, progress, station.root, flare.flare, exitLabel.sprite);
    this.root.add(rig.root, contactRing, exit, equipment.root);
  }

  update(
    rescue: EscortRecord | undefined,
    dt: number,
    reduced: boolean,
    hero?: Point,
    companion?: CompanionRecord,
    run?: RunState,
  ): void {
    this.equipment.update(rescue, dt, reduced, companion);
    this.station.update(rescue);
    if (!rescue) {
      this.reunion.update(undefined, false, dt, this.rig.root.position, hero, run);
      this.clear();
      return;
    }
    this.root.visible = true;
    const step = this.advance(dt);
    this.followPhase(rescue, step, reduced);
    this.showLabels(rescue, run);
    this.markGround(rescue);
    this.riseFlare(rescue, reduced);

    const pose = rescue.phase === "complete" ? walkOutPose(rescue, this.saved.seconds) : undefined;
    const isFree = pose !== undefined && !pose.moving && !pose.thanking;
    const wave = this.reunion.update(rescue, isFree, dt, pose ?? rescue, hero, run, reduced);
    const isMoving = this.walk.update(rescue, step);
    const isWalking = !reduced && (pose ? pose.moving : isMoving);
    const isWorking = !isWalking && this.isAtWork(rescue, hero);
    this.turn(rescue, pose, wave, isWorking, step, reduced, hero);
    this.place(rescue, pose, isWalking, reduced);
    if (rescue.phase === "waiting") this.call(rescue, reduced);
    if (isWorking) this.workAtExit(reduced);
    if (pose?.thanking && !reduced) this.thank();
    if (isFree && rescue.task) this.workAtStation(rescue.task, reduced);
    if (wave > 0) {
      greet(this.rig, wave);
      this.rig.forearms[1].rotation.x = -0.3;
    }
  }

  override clear(): void {
    super.clear();
    this.walk.forget();
    this.lastPhase = undefined;
  }

  /** A record that was not seen before is shown as it stands, without the moments that led to it. */
  private followPhase(rescue: EscortRecord, step: number, reduced: boolean): void {
    const { phase } = rescue;
    if (this.isNewRecord(rescue)) {
      this.walk.forget();
      this.lastPhase = phase;
      this.saved.forget();
      this.joined = joining.acknowledge;
      this.facing = phase === "complete" ? walkOutPose(rescue, this.saved.seconds).angle : rescue.angle;
    }
    if (phase === "escort" && this.lastPhase === "waiting") this.joined = 0;
    this.lastPhase = phase;
    if (phase === "escort") this.joined = Math.min(joining.acknowledge, this.joined + (reduced ? Infinity : step));
    this.saved.update(phase === "complete", step, reduced);
  }

  private showLabels(rescue: EscortRecord, run: RunState | undefined): void {
    const { label, nameLabel, exitLabel } = this;
    const { phase, progress, blocked, task, exit } = rescue;
    nameLabel.show(texts.indexOf(survivorFor(run?.district ?? 0).name.toUpperCase()));
    nameLabel.sprite.position.y = phase === "complete" ? workplaceOf(rescue).name : nameHeights.usual;
    label.show(texts.indexOf(statusText(rescue)));
    label.sprite.visible = phase !== "complete" && (progress === 0 || blocked !== "");
    exitLabel.show(texts.indexOf(exitText(rescue)));
    const hasMachine = task !== undefined && task.kind !== "medical";
    const [x, y, z] = hasMachine ? exitLabelAt.task : exitLabelAt.other;
    exitLabel.sprite.position.set(x, y, z);
    const isKitMissing = task?.kind === "medical" && !task.collected;
    const isDue = task !== undefined || planarDistance(rescue, exit) > farFromExit;
    exitLabel.sprite.visible = phase === "escort" && isDue && !isKitMissing;
  }

  private markGround({ phase, progress, blocked, exit }: EscortRecord): void {
    const { contactRing } = this;
    this.exit.visible = phase !== "waiting";
    this.exit.position.set(exit.x, 0, exit.z);
    this.progress.visible = phase !== "complete";
    fillArc(this.progress, progress / rescueConfig.seconds);
    contactRing.visible = phase !== "complete";
    const settled = phase === "waiting" ? 0 : Math.min(1, this.joined / joining.ringSettle);
    contactRing.scale.setScalar(MathUtils.lerp(rescueConfig.contact, ringRadius, settled) / ringRadius);
    const calm = phase === "waiting" ? ringColors.waiting : ringColors.escort;
    contactRing.material.color.setHex(blocked === "threat" ? ringColors.threat : calm);
  }

  private riseFlare({ phase }: EscortRecord, reduced: boolean): void {
    const { flare, core, trail } = this.flare;
    const { seconds } = this.saved;
    flare.visible = phase === "complete" && seconds < walkOut.thanks && !reduced;
    if (!flare.visible) return;
    const { foot, climb, trail: longest, gap, opacity, least } = flareConfig;
    const share = seconds / walkOut.thanks;
    const height = foot + climb * Math.sin((share * Math.PI) / 2);
    const length = Math.min(longest, height - gap);
    core.position.y = height;
    core.scale.setScalar(Math.max(least, 1 - share ** 2));
    trail.position.y = height - length / 2;
    trail.scale.y = length;
    trail.material.opacity = opacity * (1 - share);
  }

  private isAcknowledging({ phase, blocked }: EscortRecord): boolean {
    return phase === "escort" && this.joined < joining.acknowledge && blocked === "";
  }

  private isAtWork(rescue: EscortRecord, hero: Point | undefined): boolean {
    const { phase, progress, blocked, exit } = rescue;
    if (phase !== "escort" || progress <= 0 || blocked || !workplaceOf(rescue).machine) return false;
    return [rescue, hero].every((who) => who && planarDistance(who, exit) <= rescueConfig.exitRadius);
  }

  private turn(
    rescue: EscortRecord,
    pose: WalkOutPose | undefined,
    wave: number,
    isWorking: boolean,
    step: number,
    reduced: boolean,
    hero: Point | undefined,
  ): void {
    const { exit, phase, angle } = rescue;
    const { machine } = workplaceOf(rescue);
    const isLooking =
      (phase === "waiting" || this.isAcknowledging(rescue)) && hero && planarDistance(rescue, hero) < lookWithin;
    let wanted = pose?.angle ?? angle;
    if (pose && wave > 0 && hero) wanted = bearingTo(pose, hero);
    else if (isWorking && machine) wanted = bearingTo(rescue, { x: exit.x + machine[0], z: exit.z + machine[1] });
    else if (isLooking && hero) wanted = bearingTo(rescue, hero);
    if (pose && reduced) this.facing = wanted;
    else this.facing += angleDifference(wanted, this.facing) * Math.min(1, turnRate * step);
  }

  private place(rescue: EscortRecord, pose: WalkOutPose | undefined, isWalking: boolean, reduced: boolean): void {
    const { rig, time, contactRing } = this;
    const { x, z } = pose ?? rescue;
    const isHiding = rescue.blocked === "threat" && !pose;
    poseCharacterRig(rig, reduced ? 0 : 9 * time, isWalking);
    standOnStreet(rig, pose ?? rescue, isHiding ? crouch.depth : 0);
    rig.root.rotation.y = this.facing;
    contactRing.position.set(x, ringHeight, z);
    const isNodding = this.isAcknowledging(rescue) && !reduced;
    rig.head.rotation.x = isNodding ? 0.2 * Math.sin((Math.PI * this.joined) / joining.acknowledge) : 0;
    rig.torso.rotation.x = isHiding ? crouch.lean : 0;
    swingArms(rig, isWalking ? 0.4 : 0, 9 * time, -0.22);
  }

  private call({ blocked }: EscortRecord, reduced: boolean): void {
    if (blocked === "threat") return;
    const { arms, forearms } = this.rig;
    arms[1].rotation.z = 1.2;
    forearms[1].rotation.z = 1.18 + (reduced ? 0 : 0.15 * Math.sin(3 * this.time));
  }

  private thank(): void {
    const { arms, forearms } = this.rig;
    const { seconds } = this.saved;
    const ease = Math.min(1, (seconds - wayHomeSeconds) / easeSeconds, (walkOut.thanks - seconds) / easeSeconds);
    arms[1].rotation.z = MathUtils.lerp(0.17, 1.25, ease);
    forearms[1].rotation.z = (1.18 + 0.17 * Math.sin(9 * seconds)) * ease;
  }

  private workAtExit(reduced: boolean): void {
    const { torso, head, arms, forearms } = this.rig;
    torso.rotation.x = 0.18;
    head.rotation.x = 0.22;
    arms.forEach((arm, side) => {
      arm.rotation.x = -0.65;
      forearms[side].rotation.x = -0.7 + (reduced ? 0 : 0.1 * Math.sin(5 * this.time + side));
    });
  }

  private workAtStation({ kind }: RescueTask, reduced: boolean): void {
    const { torso, head, arms, forearms } = this.rig;
    const nod = reduced ? 0 : 0.045 * Math.sin(1.5 * this.time);
    head.rotation.x = 0.12 + nod;
    arms[1].rotation.x = -0.35;
    forearms[1].rotation.x = -0.8 + nod;
    if (kind !== "medical") return;
    torso.rotation.x = 0.1;
    arms[0].rotation.x = -0.3;
    forearms[0].rotation.x = -0.75 - nod;
  }
}
