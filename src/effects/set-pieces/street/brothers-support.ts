import { DoubleSide, Group, Mesh, MeshBasicMaterial, MeshStandardMaterial, PlaneGeometry } from "three";
import type { RunState } from "../../../core/run-state";
import { quarterTurn, sides } from "../../../drawing/measures";
import { openBeforeHero } from "../../../drawing/shaders/hero-window";
import { assemble, box, rod } from "../../../drawing/shapes/pieces";
import { fillLabel, fillRect, labelTexture } from "../../../drawing/surfaces/canvas";
import { createCharacterRig } from "../../../models/people/character-rig";
import { mergeRigMeshes } from "../../../models/people/rig-merging";
import { poseCharacterRig, soleHeight } from "../../../models/people/walk-pose";
import { animateClassicVehicle } from "../../../models/vehicles/animation";
import { applyBodyFinish } from "../../../models/vehicles/surface-patches";
import { buildVehicleModel } from "../../../models/vehicles/vehicle-model";
import { glowMaterial } from "../kit/links";
import { SetPiece } from "../kit/set-piece";

const signConfig = { width: 2.8, height: 0.525, y: 2.2, behindMedic: -1.4 } as const; // m; in front, it would hide his face
const sheet = { width: 512, height: 96, ground: "#172725" } as const; // px
const medicConfig = { at: [-0.9, -soleHeight, -1], turn: 0.6, breath: 0.7 } as const; // m, rad, rad/s
/** From the station's place, so that whoever steps up to Dakko or his table from any side is near enough to be treated. */
const stationOffset = { x: 0.3, z: 0.9 } as const; // m
const reachToTable = { arm: -0.65, forearm: -0.9 } as const; // rad

/** A framed sign of one line that stands over its group. */
export function signPlate(text: string, color: string): Mesh {
  const { width, height, ground } = sheet;
  const map = labelTexture(width, height, (brush) => {
    fillRect(brush, ground, 0, 0, width, height);
    brush.strokeStyle = color;
    brush.lineWidth = 5;
    brush.strokeRect(4, 4, width - 8, height - 8);
    fillLabel(brush, text, "bold 27px Arial", color, width / 2, 49, 490);
  });
  const plate = new Mesh(
    new PlaneGeometry(signConfig.width, signConfig.height),
    openBeforeHero(new MeshBasicMaterial({ map, side: DoubleSide, transparent: true, forceSinglePass: true })),
  );
  plate.position.y = signConfig.y;
  return plate;
}

function buildWorkshop(): Group {
  const bike = buildVehicleModel("motorcycle");
  bike.name = "marreks-workshop-bike";
  bike.scale.setScalar(0.7);
  bike.position.set(0.5, 0, -0.7);
  bike.rotation.y = quarterTurn;
  animateClassicVehicle(bike, 0, 0, 0, false); // nobody rides it
  return new Group().add(bike, signPlate("MARREK / BROTHER'S KEEPER", "#ead696"));
}

function buildTable(): Group {
  const paint = new MeshStandardMaterial({ color: 0x598579, roughness: 0.75, metalness: 0.15 });
  const cross = glowMaterial(0xc7f2df);
  applyBodyFinish(paint);
  return assemble(
    new Group(),
    box(paint, [1.2, 0.12, 0.6], [0, 0.65, -0.9]),
    sides.flatMap((side) => [
      box(paint, [0.07, 0.6, 0.5], [0.5 * side, 0.3, -0.9]),
      rod(paint, 0.02, [0.5 * side, 0.2, -0.9], [0, 0.6, -0.9]),
    ]),
    box(paint, [0.6, 0.2, 0.35], [0, 0.8, -0.9]),
    box(cross, [0.5, 0.12, 0.04], [0, 0.85, -0.69]),
    box(cross, [0.12, 0.5, 0.04], [0, 0.85, -0.69]),
  );
}

/** What the hero's brothers add to a run: a workshop bike at the power repair, and a medic's field station. */
export class BrothersSupportProps extends SetPiece {
  readonly workshop = buildWorkshop();
  readonly station = buildTable();
  readonly medic = createCharacterRig("civilian", true);
  readonly ready = signPlate("DAKKO / ONE FIELD DRESSING", "#a9ebd0");
  readonly spent = signPlate("DAKKO / DRESSING USED", "#94a8a2");

  constructor() {
    super("brothers-field-support");
    mergeRigMeshes(this.medic);
    this.medic.root.position.set(...medicConfig.at);
    this.medic.root.rotation.y = medicConfig.turn;
    for (const sign of [this.ready, this.spent]) sign.position.z = signConfig.behindMedic;
    this.station.add(this.medic.root, this.ready, this.spent);
    this.root.add(this.workshop, this.station);
  }

  update(run: RunState | undefined, reduced: boolean): void {
    this.root.visible = run?.brotherhood !== undefined;
    if (!run?.brotherhood) return;
    const { rescue, allies, time } = run;
    const task = rescue?.task;
    this.workshop.visible = task?.kind === "power" && Boolean(task.workshop) && rescue?.phase !== "waiting";
    if (rescue) this.workshop.position.set(rescue.exit.x, 0, rescue.exit.z);

    const at = run.brotherhood.station;
    this.station.visible = at !== undefined;
    if (!at) return;
    this.station.position.set(at.x + stationOffset.x, 0, at.z + stationOffset.z);
    this.ready.visible = allies?.medic === "ready";
    this.spent.visible = !this.ready.visible;
    poseCharacterRig(this.medic, reduced ? 0 : medicConfig.breath * time, false);
    this.medic.arms[0].rotation.x = reachToTable.arm;
    this.medic.forearms[0].rotation.x = reachToTable.forearm;
  }
}
