/*
 * Marks the patient and the exit of a recovery, in two phases that share the same meshes. During
 * contact the rings are blue, the arc shows the treatment time and a beam may join the companion
 * to the patient. During the escort the ring turns green, the arc shows the patient's own
 * progress, and the exit ring and the cross appear. A missing or closed recovery clears the piece
 * before the clock advances. The final operation feeds it a view that stays in the contact phase.
 */
import { CapsuleGeometry, Mesh } from "three";
import type { CompanionRecord } from "../../../combat/companion/companion";
import { planarDistance } from "../../../core/geometry";
import { mergeBoxes } from "../../../drawing/shapes/solids";
import { rescueConfig } from "../../../missions/kit/escort";
import { isRecoveryOpen, recoveryConfig, type WardenRecoveryMission } from "../../../missions/warden/recovery";
import { glowMaterial, LinkBeam } from "../kit/links";
import { SetPiece } from "../kit/set-piece";
import { arcSegments, fillArc, layAt, stationRing } from "../kit/signals";

const colors = { treated: 0x9adaff, escort: 0x92efc8, threat: 0xffb680, progress: 0xffffff } as const;
const crossConfig = { height: 2.5, bob: 0.08 } as const; // m
const vialConfig = { aside: 0.3, height: 1.6 } as const; // m
const beamHeights = { companion: 1.6, patient: 1.65 } as const; // m

/** The marks around the Warden while Wobbin treats him, and at the exit that he is led to. */
export class RecoveryEscortProps extends SetPiece {
  readonly ring = stationRing([2.48, 2.6], colors.treated, 0.8, 0.09);
  /**
   * The arc ends at 2.4 m and the ring starts at 2.48 m, so the two never overlap around the
   * patient.
   */
  readonly progress = stationRing([2.28, 2.4], colors.progress, 0.8, 0.1, arcSegments);
  readonly exit = stationRing([2.48, 2.6], colors.escort, 0.8, 0.095);
  readonly cross = new Mesh(
    mergeBoxes([
      [colors.escort, [0.12, 0.48, 0.1], [0, 0, 0]],
      [colors.escort, [0.43, 0.12, 0.1], [0, 0, 0]],
    ]),
    glowMaterial(colors.escort),
  );
  readonly beam = new LinkBeam(colors.treated);
  readonly vial = new Mesh(new CapsuleGeometry(0.055, 0.16, 4, 10), glowMaterial(colors.treated));

  constructor() {
    super("warden-recovery");
    this.root.add(this.ring, this.progress, this.exit, this.cross, this.beam.mesh, this.vial);
  }

  update(
    recovery: WardenRecoveryMission | undefined,
    companion: CompanionRecord | undefined,
    dt: number,
    reduced = false,
  ): void {
    if (!recovery || !isRecoveryOpen(recovery)) {
      this.clear();
      return;
    }
    this.root.visible = true;
    this.advance(dt);
    const { patient, contact } = recovery;
    const inEscort = recovery.phase === "escort";
    layAt(this.ring, patient);
    layAt(this.progress, patient);
    layAt(this.exit, patient.exit);
    // The cross swings between 2.42 and 2.58 m, once in about 3.1 s; with reduced motion it rests
    // at 2.5 m.
    const bob = reduced ? 0 : crossConfig.bob * Math.sin(2 * this.time);
    this.cross.position.set(patient.exit.x, crossConfig.height + bob, patient.exit.z);
    // The exit marks are placed in both phases but shown in the escort alone.
    this.exit.visible = this.cross.visible = inEscort;
    const calm = inEscort ? colors.escort : colors.treated;
    this.ring.material.color.setHex(patient.blocked === "threat" ? colors.threat : calm);
    // The phases count in different fields with different lengths, so each must be divided by its
    // own seconds to give a share from the same scale.
    fillArc(this.progress, inEscort ? patient.progress / rescueConfig.seconds : contact / recoveryConfig.seconds);
    this.showTreatment(recovery, companion);
  }

  private showTreatment({ phase, patient }: WardenRecoveryMission, companion: CompanionRecord | undefined): void {
    // The vial follows any companion who is not away, in both phases, even while no beam is shown.
    this.vial.visible = companion !== undefined && companion.phase !== "away";
    if (!companion) {
      this.beam.show(false);
      return;
    }
    // The offset is along the world's x axis, so the vial does not swing round when the companion
    // turns.
    this.vial.position.set(companion.x + vialConfig.aside, vialConfig.height, companion.z);
    this.beam.from.set(companion.x, beamHeights.companion, companion.z);
    this.beam.to.set(patient.x, beamHeights.patient, patient.z);
    // A block, the escort phase or a companion who is not active ends the beam at once; the
    // distance counts as well, with the exact limit still in range.
    const isTreating = phase === "contact" && patient.blocked === "" && companion.phase === "active";
    this.beam.show(isTreating && planarDistance(companion, patient) <= recoveryConfig.signal);
  }
}
