import { chatterLines, type RadioLineId, radioLines } from "../radio/catalogue";

type LineTest = (id: RadioLineId) => boolean;

function oneOf(...ids: RadioLineId[]): LineTest {
  return (id) => ids.includes(id);
}

function family(...prefixes: string[]): LineTest {
  return (id) => prefixes.some((prefix) => id.startsWith(prefix));
}

const priorities = { urgent: 70, remark: 40, chatter: 20 } as const;

/** The first row that matches gives a line its priority. */
const priorityRules: readonly (readonly [priority: number, matches: LineTest])[] = [
  [priorities.urgent, oneOf("brother-marrek-return")], // his car is there for seconds only
  [50, family("brother-")],
  [100, oneOf("divine-rescue")],
  [90, oneOf("low-health", "armor-low")],
  [85, oneOf("oskid-warning")],
  [80, oneOf("shelf-kick")],
  [55, oneOf("wobbin-meeting")],
  [60, oneOf("warden-jacked")],
  [priorities.remark, oneOf("doorway-quip", "vobb-blade")],
  [50, oneOf("family-together", "family-safe", "convoy-moving", "convoy-safe")],
  [50, oneOf("treatment-ready", "warden-safe", "cure-ready", "cure-confirmed")],
  [priorities.chatter, oneOf("wobbin-rovan-spark", "wobbin-rovan-backup")],
  [50, family("wobbin-rovan-", "archive-", "maker-", "wobbin-radio-")],
  [10, family("wobbin-")],
  [priorities.urgent, (id) => radioLines[id].urgent],
  [50, family("survivor-", "relay-", "coast-")],
  [priorities.remark, (id) => id.endsWith("-entry")],
  [priorities.remark, oneOf("blessed-ride", "oskid-reply", "oskid-return", "cycler-call")],
];

const gapsMs = { urgent: 800, wobbin: 1500, remark: 4000, chatter: 8000 } as const;

const isImmediate = oneOf("divine-rescue", "shelf-kick");

/** Crowd chatter, which is kept far apart. */
export const isAmbientLine = oneOf(...chatterLines, "simcoe", "keep-fighting");

export function radioPriority(id: RadioLineId): number {
  return priorityRules.find(([, matches]) => matches(id))?.[0] ?? priorities.chatter;
}

/** The quiet that a line needs after the end of the last one heard. */
export function lineGapMs(id: RadioLineId): number {
  if (isImmediate(id)) return 0;
  const priority = radioPriority(id);
  if (priority >= priorities.urgent) return gapsMs.urgent;
  if (radioLines[id].speaker === "WOBBIN") return gapsMs.wobbin;
  return priority >= priorities.remark ? gapsMs.remark : gapsMs.chatter;
}

/** Whether a line goes stale when it has to wait. */
export function isDroppableLine(id: RadioLineId): boolean {
  return radioPriority(id) <= priorities.chatter && radioLines[id].speaker !== "WOBBIN" && id !== "rescue-ready";
}
