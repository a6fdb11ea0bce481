import type { ObjectiveCard } from "../../missions/framework";
import type { WrackfenGame } from "../game";
import { closestOnSegment, type Point, planarDistance } from "../geometry";
import { isFighting, type RunState, ruleStep, timerRounding } from "../run-state";
import { isOneOf, isSetOf } from "../saves/fields";
import type { AccessGrid } from "../street/access-grid";
import type { Obstacle } from "../street/district-layout";
import type { Sight } from "../street/sight";
import { districts, isHostile } from "../tables";

export const recordIds = [
  "velloran-work-order",
  "quarro-receipt",
  "velloran-delivery",
  "quarro-bench",
  "velloran-log",
  "quarro-backup",
] as const;
export type RecordId = (typeof recordIds)[number];

/** A paper from before the outbreak, pinned beside a shop front. */
export interface StreetRecord {
  id: RecordId;
  district: number;
  side: -1 | 1; // of the street, along x
  title: string;
  issuer: string;
  label: string;
  text: string;
}

export const streetRecords: readonly Readonly<StreetRecord>[] = [
  {
    id: "velloran-work-order",
    district: districts.riverside,
    side: -1,
    title: "The little helper",
    issuer: "VELLORAN AUTO",
    label: "WORK ORDER",
    text: 'The Warden had a little dog named Wobbin, who slept under this bench for eleven years. When the basket stayed empty, he began a robot to keep that spirit alive. Under "purpose," the first work order reads: "A friend. Not a weapon." Beside it is an old paw print in engine oil, taped over so that it will never smudge.',
  },
  {
    id: "quarro-receipt",
    district: districts.riverside,
    side: 1,
    title: "Keep the change",
    issuer: "QUARRO HARDWARE",
    label: "PARTS RECEIPT",
    text: 'Four small servos, two lenses, one spring for a tail. The total is crossed out twice: "No charge. A gift for the little helper. Bring him by when he can walk." Someone too short to see over the counter has signed it with a tiny handprint in blue paint.',
  },
  {
    id: "velloran-delivery",
    district: districts.ironworks,
    side: -1,
    title: "Handle with care",
    issuer: "VELLORAN FREIGHT",
    label: "DELIVERY NOTE",
    text: 'One crate, nine kilos, with air holes it does not need. Where the serial number belongs, the manifest says WOBBIN. His maker has added a line for the driver: "Open the lid and sit down on the floor. Let him come closer in his own time."',
  },
  {
    id: "quarro-bench",
    district: districts.ironworks,
    side: 1,
    title: "The unfinished lesson",
    issuer: "QUARRO TOOL & DIE",
    label: "BENCH NOTE",
    text: 'A test sheet with a coffee ring on it: sit, follow, fetch the small wrench, wait at the door. Every box is checked but the last, "stack hands." Next to it, in pencil: "Nearly. We are both tired. Tomorrow."',
  },
  {
    id: "velloran-log",
    district: districts.blackwater,
    side: -1,
    title: "Still transmitting",
    issuer: "VELLORAN RELAY",
    label: "RADIO LOG",
    text: '02:10, a man on the open channel, asking whether anyone has seen a small robot dog. 03:40, the same man, hoarse now. 04:55, he has stopped asking and speaks to the dog instead: "Last instruction, Wobbin. Find someone you can trust, and help them."',
  },
  {
    id: "quarro-backup",
    district: districts.blackwater,
    side: 1,
    title: "A familiar signal",
    issuer: "QUARRO / SIGNAL 03",
    label: "SERVICE RECORD",
    text: "Wobbin's memory was nearly full, yet there was one file he would not give up: his maker's voice signature. The technician laid it over last night's recording of the Warden's command channel, then checked it twice more. It is the same voice.",
  },
];

const shopFront = { x: 23, z: -22, leastWidth: 10, panelOffsets: [-0.4, 0.4, 0] } as const; // m; offsets in widths
const panelConfig = { standOff: 0.42, stand: 1.5, reach: 0.4, clearance: 0.1 } as const; // m
const recordConfig = {
  scan: 0.1, // s
  hold: 1.2, // s
  cooldown: 8, // s
  notice: 3.5, // m
  radius: 1.3, // m
  threat: 7, // m
  clearance: 0.25, // m
} as const;

export interface RecordView {
  clear: Sight;
  visible: (point: Point) => boolean;
}

/** Where a record hangs on its shop front, and where the hero stands to read it. */
export interface RecordSite {
  id: RecordId;
  panel: Point;
  stand: Point;
}

export function isRecordId(value: unknown): value is RecordId {
  return isOneOf(value, recordIds);
}

export function isValidRecordIds(value: unknown): value is RecordId[] {
  return isSetOf(value, recordIds.length, isRecordId);
}

export function mergeRecordIds(...lists: (readonly RecordId[] | undefined)[]): RecordId[] {
  return recordIds.filter((id) => lists.some((list) => list?.includes(id)));
}

function findSite(
  { id, side }: StreetRecord,
  obstacles: readonly Obstacle[],
  access: AccessGrid,
): RecordSite | undefined {
  const shop = obstacles.find(
    ({ x, z, w }) => x === side * shopFront.x && z === shopFront.z && w > shopFront.leastWidth,
  );
  if (!shop) return;
  const { standOff, reach, clearance } = panelConfig;
  for (const offset of shopFront.panelOffsets) {
    const panel = { x: shop.x + shop.w * offset, z: shop.z + shop.d / 2 + standOff };
    const stand = { x: panel.x, z: panel.z + panelConfig.stand };
    const front = { x: panel.x, z: panel.z + reach };
    if (access.contains(stand.x, stand.z) && access.clearRoute(stand, front, clearance)) return { id, panel, stand };
  }
}

export function recordSites(district: number, obstacles: readonly Obstacle[], access: AccessGrid): RecordSite[] {
  return streetRecords
    .filter((record) => record.district === district)
    .flatMap((record) => findSite(record, obstacles, access) ?? []);
}

function streetRecord(id: RecordId): Readonly<StreetRecord> {
  return streetRecords[recordIds.indexOf(id)];
}

function canRead(run: RunState, site: RecordSite): boolean {
  return isFighting(run) && !run.player.vehicle && !run.memories?.includes(site.id);
}

function isDisturbed({ player, zombies }: RunState, clear: Sight): boolean {
  return zombies.some(
    (enemy) => isHostile(enemy) && planarDistance(enemy, player) <= recordConfig.threat && clear(enemy, player),
  );
}

/** Whoever walks up to the wall itself has passed the stand, and reads all the same. */
function isBeforeRecord(hero: Point, { panel, stand }: RecordSite): boolean {
  return planarDistance(hero, closestOnSegment(panel, stand, hero)) <= recordConfig.radius;
}

/** The hold at a record's stand; not saved. All clocks are in seconds. */
export class RecordPickup {
  candidate: RecordSite | undefined;
  progress = 0;
  cooldown = 0;
  scan = 0;

  reset(): void {
    this.candidate = undefined;
    this.progress = this.cooldown = this.scan = 0;
  }

  /** Answers the record in the step in which it is recovered. */
  advance(run: RunState, sites: readonly RecordSite[], dt: number, view: RecordView): RecordId | undefined {
    const seconds = ruleStep(dt);
    if (!isFighting(run) || seconds === 0) return;
    this.cooldown = Math.max(0, this.cooldown - seconds);
    this.scan += seconds;
    if (this.scan < recordConfig.scan - timerRounding) return;
    const elapsed = this.scan;
    this.scan = 0;

    const site = this.cooldown === 0 ? noticedSite(run, sites, view) : undefined;
    if (site?.id !== this.candidate?.id) this.progress = 0;
    this.candidate = site;
    if (!site) return;
    const reading = isBeforeRecord(run.player, site) && !isDisturbed(run, view.clear);
    this.progress = reading ? Math.min(recordConfig.hold, this.progress + elapsed) : 0;
    if (this.progress < recordConfig.hold - timerRounding) return;

    run.memories = mergeRecordIds(run.memories, [site.id]);
    run.missionMemories = mergeRecordIds(run.missionMemories, [site.id]);
    this.reset();
    this.cooldown = recordConfig.cooldown;
    return site.id;
  }

  guidance(run: RunState): ObjectiveCard | null {
    const site = this.candidate;
    if (!site || !canRead(run, site)) return null;
    const { issuer, label } = streetRecord(site.id);
    const reading = this.progress > 0;
    return {
      marker: "memory",
      step: "hold",
      title: `${issuer} / ${label}`,
      detail: reading ? "Recovering an old record." : "An old record. Walk up to it when the street is clear.",
      target: site.stand,
      distance: Math.round(planarDistance(run.player, site.stand)),
      progress: reading ? this.progress / recordConfig.hold : null,
      seconds: recordConfig.hold,
    };
  }
}

function noticedSite(run: RunState, sites: readonly RecordSite[], view: RecordView): RecordSite | undefined {
  return sites.find(
    (site) =>
      canRead(run, site) &&
      planarDistance(run.player, site.stand) < recordConfig.notice &&
      view.visible(site.stand) &&
      view.clear(run.player, site.stand),
  );
}

export function updateMemories(this: WrackfenGame, dt: number): void {
  if (this.practice || this.divineMoment) return;
  const found = this.memoryDiscovery.advance(this.state, this.memoryLocations, dt, {
    clear: (from, to) => this.supplyAccess.clearRoute(from, to, recordConfig.clearance),
    visible: (point) => this.graphics.companionVisible(point),
  });
  if (!found) return;
  this.memorySavePending = true;
  this.saveCheckpoint();
  this.ui.rememberMemories(this.state.memories ?? []);
  this.ui.toast(`RECORD FOUND / ${streetRecord(found).title.toUpperCase()} / JOURNAL`, -1);
  this.audio.pickup();
}
