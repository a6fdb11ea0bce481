/** A record of a slot pool; it is free once its life has run out. */
export interface Slot {
  life: number; // s left
}

export function makeSlots<Kept>(capacity: number, blank: () => Kept): readonly Kept[] {
  return Array.from({ length: capacity }, blank);
}

/** The first free slot among the first `limit`. */
export function freeSlot<Kept extends Slot>(slots: readonly Kept[], limit = slots.length): Kept | undefined {
  for (let index = 0; index < limit; index++) if (slots[index].life <= 0) return slots[index];
}

/** Takes a step off a slot's life; true while some is left. */
export function ageSlot(slot: Slot, step: number): boolean {
  slot.life = Math.max(0, slot.life - step);
  return slot.life > 0;
}

export function freeAll(slots: readonly Slot[]): void {
  for (const slot of slots) slot.life = 0;
}

/** A bounded list whose records are made once. The first `count` of `records` are live, oldest first. */
export class LiveList<Kept> {
  readonly records: Kept[];
  count = 0;

  constructor(capacity: number, blank: () => Kept) {
    this.records = [...makeSlots(capacity, blank)];
  }

  /** A used record to fill in anew; none once `limit` are live. */
  take(limit = this.records.length): Kept | undefined {
    return this.count < limit ? this.records[this.count++] : undefined;
  }

  /** As `take`, but a full list gives up its oldest. */
  takeOrOldest(): Kept {
    const { records } = this;
    if (this.count < records.length) return records[this.count++];
    const oldest = records[0];
    records.copyWithin(0, 1);
    records[records.length - 1] = oldest;
    return oldest;
  }

  /** Hands every live record and the step to `lives`, and keeps in order those for which it answers true. */
  advance(step: number, lives: (record: Kept, step: number) => boolean): void {
    const { records } = this;
    let kept = 0;
    for (let index = 0; index < this.count; index++) {
      const record = records[index];
      if (!lives(record, step)) continue;
      records[index] = records[kept];
      records[kept++] = record;
    }
    this.count = kept;
  }

  clear(): void {
    this.count = 0;
  }
}
