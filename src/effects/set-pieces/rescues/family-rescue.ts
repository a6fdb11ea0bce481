import { CylinderGeometry, type Mesh, MeshStandardMaterial, type Texture } from "three";
import { angleDifference, bearingTo, type Point } from "../../../core/geometry";
import { meshesOf } from "../../../drawing/shapes/meshes";
import { roundedBoxGeometry, solid } from "../../../drawing/shapes/pieces";
import { fillLabel, fillRect } from "../../../drawing/surfaces/canvas";
import { type EscortRecord, rescueConfig } from "../../../missions/kit/escort";
import { type FamilyMission, familyConfig, membersAtExit } from "../../../missions/rescues/family";
import { bodyMaterial } from "../../../models/people/body-material";
import { type CharacterRig, civilianClothing, limbLengths } from "../../../models/people/character-rig";
import { poseCharacterRig } from "../../../models/people/walk-pose";
import { createCivilian, standOnStreet, swingArms } from "../kit/people";
import { HeadLabel, rowTexture } from "../kit/plates";
import { ReliefBanner } from "../kit/relief-banner";
import { SetPiece } from "../kit/set-piece";
import { arcSegments, Beacon, fillArc, layAt, type Ring, stationRing } from "../kit/signals";
import { SavedClock, Walk, type WayHome, wayHome } from "../kit/walk";

const ringColors = { waiting: 0xffc783, escort: 0x91efc8, threat: 0xff8065 } as const;
const ringRadius = 0.63; // m, of a follower
const crouch = { depth: 0.12, lean: 0.2 } as const; // m, rad
const reunited = { aside: 0.6, past: 1.25, turn: 0.5, head: 0.2, arm: [-0.15, 0, 0.62], elbow: -0.45 } as const; // m, rad
const markerHeight = 2.23; // m; clear of the hair
const bannerBehind = 2.76; // m
const turnRate = 7; // 1/s
const work = { lean: 0.16, arms: [-0.65, -0.4], elbows: [-1.1, -0.8] } as const; // rad
const cup = { arm: -0.28, elbow: -0.8 } as const; // rad
const sheet = { width: 192, height: 40, ground: "#14201eeb" } as const; // px

interface Look {
  clothing: number;
  ink: string;
  lean: number; // rad
  stride: number; // rad/s
  hasCup: boolean;
}

/** Corrick's, then Dakko's. */
const looks: readonly Look[] = [
  { clothing: 0xb56d45, ink: "#ffca9f", lean: 0, stride: 9, hasCup: false },
  { clothing: 0x5491a5, ink: "#a7e5f4", lean: 0.06, stride: 7, hasCup: true },
];

function carried(color: number): MeshStandardMaterial {
  return new MeshStandardMaterial({ color });
}

/** Stands upright in a hand whose arm is held out. */
function buildCup(): Mesh {
  const { arm, elbow } = cup;
  const mug = new CylinderGeometry(0.07, 0.06, 0.12, 14);
  return solid(carried(0xd8d7c4), mug, [0, -limbLengths.forearm - 0.02, 0.09], [-arm - elbow, 0, 0]);
}

function buildSibling({ clothing, hasCup }: Look, name: string): CharacterRig {
  return createCivilian(`family-${name.toLowerCase()}`, ({ root, torso, forearms }) => {
    const worn = bodyMaterial(civilianClothing);
    for (const mesh of meshesOf(root)) if (mesh.material === worn) mesh.material = bodyMaterial(clothing);
    torso.add(solid(carried(0x596355), roundedBoxGeometry([0.22, 0.26, 0.13], 0.03, 2), [0.24, 0.04, -0.08]));
    if (hasCup) forearms[0].add(buildCup());
  });
}

/** Whoever waits looks at the hero. */
function headingOf(member: EscortRecord, hero: Point | undefined): number {
  return member.phase === "waiting" && hero ? bearingTo(member, hero) : member.angle;
}

/** One of the two with his marks. */
class Sibling {
  readonly rig: CharacterRig;
  readonly ring: Ring;
  readonly marker: Beacon;
  readonly label: HeadLabel;
  private readonly walk = new Walk();
  private readonly saved = new SavedClock();
  private isNew = true; // nobody has seen him yet
  private readonly look: Look;
  private readonly side: number; // of the other, once they stand together

  constructor(
    private readonly index: number,
    names: Texture,
  ) {
    this.look = looks[index];
    this.side = index === 0 ? 1 : -1;
    this.rig = buildSibling(this.look, familyConfig.names[index]);
    this.ring = stationRing([0.595, ringRadius], ringColors.waiting, 0.85, 0.06, 32);
    this.ring.name = `family-contact-${index}`;
    this.marker = new Beacon(0.13, this.look.clothing, { height: markerHeight, bob: 0.05 });
    this.marker.mesh.name = `family-marker-${index}`;
    this.label = new HeadLabel(`family-name-${index}`, [1.7, 0.355], names, looks.length);
    this.label.show(index);
  }

  update(
    member: EscortRecord,
    family: FamilyMission,
    time: number,
    step: number,
    reduced: boolean,
    hero?: Point,
  ): void {
    const isDone = family.phase === "complete";
    this.saved.update(isDone, step, reduced);
    const isMoving = this.walk.update(member, step);
    const way = isDone ? this.wayToBrother(member) : undefined;
    this.pose(member, isDone, !reduced && (way ? way.moving : isMoving), time, reduced);
    standOnStreet(this.rig, way ?? member, !way && member.blocked === "threat" ? crouch.depth : 0);
    this.face(way ? this.headingHome(way) : headingOf(member, hero), step);
    if (!isDone && this.isAtWork(family)) this.work();
    if (way && !way.moving) this.embrace();
    this.mark(member, isDone, time, reduced);
  }

  forget(): void {
    this.walk.forget();
    this.saved.forget();
    this.isNew = true;
  }

  /** Turns him round; who was not seen before, or not on his way home, stands so at once. */
  private face(heading: number, step: number): void {
    const { rotation } = this.rig.root;
    const isSeen = !this.isNew && this.saved.seconds < Infinity;
    rotation.y += angleDifference(heading, rotation.y) * (isSeen ? Math.min(1, turnRate * step) : 1);
    this.isNew = false;
  }

  private wayToBrother(member: EscortRecord): WayHome {
    const { exit } = member;
    const place = { x: exit.x - this.side * reunited.aside, z: exit.z + reunited.past };
    return wayHome(member, place, this.saved.seconds);
  }

  private headingHome({ moving, angle }: WayHome): number {
    return moving ? angle : this.side * reunited.turn;
  }

  private pose(
    { phase, blocked }: EscortRecord,
    isDone: boolean,
    isWalking: boolean,
    time: number,
    reduced: boolean,
  ): void {
    const { rig, look, index } = this;
    const { torso, head, arms, forearms } = rig;
    poseCharacterRig(rig, reduced ? 0 : look.stride * time + index, isWalking);
    const lean = blocked === "threat" ? crouch.lean : look.lean;
    torso.rotation.x = isDone ? 0 : lean;
    head.rotation.y = 0;
    swingArms(rig, isWalking ? 0.3 : 0, 8 * time, -0.25);
    if (phase === "waiting") {
      arms[1].rotation.z = 1.1;
      forearms[1].rotation.z = 1 + (reduced ? 0 : 0.18 * Math.sin(2 * time + index));
    }
    if (!look.hasCup) return;
    arms[0].rotation.x = cup.arm;
    forearms[0].rotation.x = cup.elbow;
  }

  /** As brothers, each works for half of the hold. */
  private isAtWork({ roles, progress }: FamilyMission): boolean {
    const worker = progress < familyConfig.seconds / 2 ? 0 : 1;
    return roles === true && progress > 0 && worker === this.index;
  }

  private work(): void {
    const { torso, arms, forearms } = this.rig;
    torso.rotation.x = work.lean;
    arms.forEach((arm, side) => {
      arm.rotation.x = work.arms[side];
      forearms[side].rotation.x = work.elbows[side];
    });
  }

  private embrace(): void {
    const { head, arms, forearms } = this.rig;
    const inner = this.side > 0 ? 1 : 0;
    const [x, y, z] = reunited.arm;
    arms[inner].rotation.set(x, y, z * this.side);
    forearms[inner].rotation.set(reunited.elbow, 0, 0);
    head.rotation.y = reunited.head * this.side;
  }

  private mark(member: EscortRecord, isDone: boolean, time: number, reduced: boolean): void {
    const { ring, marker, label, index } = this;
    const { x, z, phase, blocked } = member;
    ring.visible = marker.mesh.visible = !isDone;
    layAt(ring, member);
    ring.scale.setScalar(phase === "waiting" ? rescueConfig.contact / ringRadius : 1);
    const calm = phase === "waiting" ? ringColors.waiting : ringColors.escort;
    ring.material.color.setHex(blocked === "threat" ? ringColors.threat : calm);
    marker.update(x, z, time + index / 2, reduced);
    label.sprite.visible = !isDone && (phase === "waiting" || blocked !== "");
    label.sprite.position.set(x, 2.55, z);
  }
}

/** Corrick and Dakko on their way out, and together at the end of it. */
export class FamilyRescueProps extends SetPiece {
  private readonly names = rowTexture(
    looks.length,
    sheet.height,
    (brush, row) => {
      fillRect(brush, sheet.ground, 0, 0, sheet.width, sheet.height);
      const name = familyConfig.names[row].toUpperCase();
      fillLabel(brush, name, "bold 28px Arial", looks[row].ink, sheet.width / 2, sheet.height / 2);
    },
    sheet.width,
  );
  readonly siblings = looks.map((_, index) => new Sibling(index, this.names));
  readonly progress = stationRing([1.95, 2.1], 0xaaf0bd, 0.95, 0.082, arcSegments);
  readonly relief = new ReliefBanner("FAMILY REUNITED", "CORRICK + DAKKO", true);

  constructor() {
    super("family-rescue");
    this.progress.name = "family-evacuation-progress";
    for (const { rig, ring, marker, label } of this.siblings) {
      this.root.add(rig.root, ring, marker.mesh, label.sprite);
    }
    this.root.add(this.progress, this.relief.root);
  }

  update(family: FamilyMission | undefined, dt: number, reduced = false, hero?: Point): void {
    if (!family) {
      this.clear();
      return;
    }
    this.root.visible = true;
    const step = this.advance(dt);
    const { phase, members, progress } = family;
    const { exit } = members[0];
    if (this.isNewRecord(family)) for (const sibling of this.siblings) sibling.forget();
    this.siblings.forEach((sibling, index) => {
      sibling.update(members[index], family, this.time, step, reduced, hero);
    });
    this.relief.update(phase === "complete", exit.x, exit.z - bannerBehind);
    layAt(this.progress, exit);
    this.progress.visible = phase === "escort" && membersAtExit(family) > 0;
    fillArc(this.progress, progress / familyConfig.seconds);
  }
}
