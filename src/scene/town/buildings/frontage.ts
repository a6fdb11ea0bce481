import type { Building } from "../../../core/street/district-layout";
import { shopSignIndex } from "../../../core/street/shop-signs";
import { districts } from "../../../core/tables";
import { facilitySlot } from "./facility-signs";

/** A shop's or facility's front: on the street face, or on the side toward the other road. */
export interface Frontage {
  kind: "shop" | "facility";
  /** The shop's index, or the facility's slot. */
  index: number;
  onSide: boolean;
}

export function hasFacilities(district: number): boolean {
  return district === districts.ironworks || district === districts.blackwater;
}

export function frontageOf(district: number, { sx, sz, slot }: Building): Frontage | undefined {
  const onSide = slot === 2;
  if (hasFacilities(district)) return { kind: "facility", index: facilitySlot(sx, sz, slot), onSide };
  const index = district === districts.riverside ? shopSignIndex(sx, sz, slot) : undefined;
  return index === undefined ? undefined : { kind: "shop", index, onSide };
}
