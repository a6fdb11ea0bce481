/*
 * Draws the finale by feeding its state to three pieces made for other missions and adding rings
 * under the living guards. The pursuit record goes through as it is, while the relay and connect
 * phases are first rewritten into the record types that the cure station and the recovery marks
 * expect. Each of those two gets undefined outside its phase and so hides itself, which lets
 * update call all of them in each frame. The two views are single objects overwritten on each use,
 * so what they hold lasts only until the next update.
 */
import type { RunState } from "../../../core/run-state";
import { InstancePool, poseAt } from "../../../drawing/pools/instance-pool";
import { flatRing, signMaterial } from "../../../drawing/shapes/ground-shapes";
import { createFollower } from "../../../missions/kit/escort";
import { cureConfig, type WardenCureMission } from "../../../missions/warden/cure";
import { finaleCommander, finaleConfig, type WardenFinaleMission } from "../../../missions/warden/finale";
import { recoveryConfig, type WardenRecoveryMission } from "../../../missions/warden/recovery";
import { SetPiece } from "../kit/set-piece";
import { CureRelayStation } from "./cure-relay";
import { RecoveryEscortProps } from "./recovery-escort";
import { ResearchStation } from "./research-station";

/**
 * The armored value is a scale: it widens the ring's inner edge from 0.85 to about 1.15 m.
 */
const guardRing = { inner: 0.85, segments: 32, color: 0xa4dcff, opacity: 0.85, height: 0.09, armored: 1.35 } as const; // m

/** The Warden's last rescue, drawn by the pieces of earlier missions through views that are filled anew. */
export class FinalOperationSite extends SetPiece {
  readonly pursuit = new ResearchStation();
  readonly relays = new CureRelayStation();
  readonly connection = new RecoveryEscortProps();
  readonly guards = new InstancePool({
    geometry: flatRing(guardRing.inner, guardRing.segments),
    material: signMaterial(guardRing.opacity, guardRing.color),
    capacity: finaleConfig.guards,
  });
  private readonly relayView: WardenCureMission = {
    phase: "power",
    power: { x: 0, z: 0 },
    terminal: { x: 0, z: 0 },
    progress: 0,
    blocked: "",
  };
  /**
   * The phase stays "contact", since viewConnection does not write it, so the exit ring and the
   * cross remain hidden.
   */
  private readonly connectionView: WardenRecoveryMission = {
    phase: "contact",
    commander: 1,
    contact: 0,
    patient: createFollower(0, 0, { x: 0, z: 0 }),
  };

  constructor() {
    super("warden-final-operation");
    this.root.add(this.pursuit.root, this.relays.root, this.connection.root, this.guards.mesh);
  }

  update(run: RunState | undefined, dt: number, reduced = false): void {
    this.root.visible = run !== undefined;
    const finale = run?.wardenFinale;
    this.pursuit.update(run?.wardenPursuit, dt, reduced);
    // No companion is passed, so the station shows no beam during the relays.
    this.relays.update(finale?.phase === "relays" ? this.viewRelays(finale) : undefined, undefined, dt, reduced);
    this.connection.update(run && this.viewConnection(run), run?.companion, dt, reduced);
    this.markGuards(run);
  }

  /** A relay's seconds are put on the scale of the cure's phase that draws it. */
  private viewRelays({ relays, relay, progress, blocked }: WardenFinaleMission): WardenCureMission {
    const view = this.relayView;
    const { relaySeconds } = finaleConfig;
    const { powerSeconds, uplinkSeconds } = cureConfig;
    // The first relay lights the first lamp amber; the next turns that one green and the second
    // amber.
    view.phase = relay === 0 ? "power" : "uplink";
    view.power = relays[0];
    view.terminal = relays[1];
    // Half of relaySeconds becomes half of powerSeconds or uplinkSeconds, so the arc is half full
    // whatever the two settings are.
    view.progress = (progress / relaySeconds) * (relay === 0 ? powerSeconds : uplinkSeconds);
    view.blocked = blocked;
    return view;
  }

  private viewConnection(run: RunState): WardenRecoveryMission | undefined {
    const finale = run.wardenFinale;
    const warden = finale?.phase === "connect" ? finaleCommander(run) : undefined;
    if (!finale || !warden) return;
    const view = this.connectionView;
    view.commander = warden.id;
    // The recovery marks divide contact by recoveryConfig.seconds, which leaves progress /
    // connectSeconds as the filled share.
    view.contact = (finale.progress / finaleConfig.connectSeconds) * recoveryConfig.seconds;
    view.patient.x = warden.x;
    view.patient.z = warden.z;
    view.patient.angle = warden.angle;
    // A "signal" block is passed on as no block; the marks measure the distance to the companion
    // themselves and drop the beam beyond their range.
    view.patient.blocked = finale.blocked === "signal" ? "" : finale.blocked;
    return view;
  }

  private markGuards(run: RunState | undefined): void {
    const { guards } = this;
    // The pool is begun and ended outside the breach as well, so rings from an earlier frame do
    // not stay when the phase changes.
    guards.begin();
    const finale = run?.wardenFinale;
    if (run && finale?.phase === "breach") {
      for (const { id, hp, kind, x, z } of run.zombies) {
        if (hp <= 0 || !finale.guards.includes(id)) continue;
        guards.add(poseAt(x, guardRing.height, z, kind === "armored" ? guardRing.armored : 1));
      }
    }
    guards.end();
    guards.mesh.visible = guards.count > 0;
  }
}
