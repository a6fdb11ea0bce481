import type { RunState } from "../../core/run-state";
import { districtSpec, districtTable } from "../../core/tables";

export function stageLabel({ district }: RunState): string {
  return `STAGE ${district + 1}/${districtTable.length} / ${districtSpec(district).name.toUpperCase()}`;
}
