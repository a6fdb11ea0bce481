import type { RecordId, RecordSite } from "../../core/street-records";
import { PlannedPiece } from "./planned-piece";

/** The district's street records on their walls. */
export class ArchiveRecordPanels extends PlannedPiece<
  [sites: readonly RecordSite[], collected: readonly RecordId[] | undefined, active: boolean]
> {}
