import { Mesh } from "three";
import type { RunState } from "../../../core/run-state";
import type { Pair } from "../../../drawing/measures";
import { drawOrder } from "../../../drawing/pools/instance-pool";
import { flatPolygon, signMaterial } from "../../../drawing/shapes/ground-shapes";
import { operationConfig, operationGuidance, operationRadius } from "../../../missions/field/operation";
import { SetPiece } from "../kit/set-piece";
import { emptyStationView, ResearchStation } from "./research-station";

const operationTint = 0xffd080;
const outlineHeight = 0.08; // m

/** A house with an open door, its gable towards -z. */
// biome-ignore format: x and z of the corners
const shelterOutline: readonly Pair[] = [
  [-0.65, 0.55], [-0.2, 0.55], [-0.2, -0.15], [0.2, -0.15], [0.2, 0.55], [0.65, 0.55],
  [0.65, -0.35], [0, -0.8], [-0.65, -0.35],
];

/** The district's own job: supplies to fetch, then a shelter to defend or a power panel to repair. */
export class FieldOperationSite extends SetPiece {
  readonly station = new ResearchStation(operationTint);
  readonly shelter = new Mesh(flatPolygon(shelterOutline), signMaterial(0.55, operationTint));
  private readonly view = emptyStationView();

  constructor() {
    super("district-field-operation");
    this.shelter.renderOrder = drawOrder.signs;
    this.root.add(this.station.root, this.shelter);
  }

  update(run: RunState | undefined, dt: number, reduced = false): void {
    const operation = run?.operation;
    if (!run || !operation || run.wave < operationConfig.unlock || operation.phase === "complete") {
      this.clear();
      this.station.clear();
      return;
    }
    this.root.visible = true;
    const { site, kind, phase } = operation;
    this.station.update(operationGuidance(operation, this.view), dt, reduced, operationRadius(operation, run.district));
    this.shelter.visible = kind === "shelter" && phase === "work";
    this.shelter.position.set(site.x, outlineHeight, site.z);
  }
}
