import type { ScreenPoint } from "../../core/services/graphics";
import type { MarkerId, ObjectiveCard } from "../../missions/framework";
import type { GuidanceRoute } from "../../missions/guidance/routes";
import type { GameUi } from "../ui";
import { setAttributeIfChanged, setDataIfChanged } from "../writers";
import { aimArrow, windowCentre } from "./pointers";

const usualHold = 4; // s
const arrowFrom = 3; // m; any nearer, it would only spin
const arrival = 10; // m; any farther, whoever drives is better off driving on
const shortestOrder = 1000; // ms

/** Their titles don't tell a driver to get off: once he is there, a phone shows the second line instead. */
const namedByPlace: readonly MarkerId[] = ["detour", "breach", "pursuit", "warden-finale"];

type Categories = Partial<Record<MarkerId, string>>;

const fixedCategories: Categories = {
  ammo: "RESUPPLY",
  mission: "DISTRICT OBJECTIVE",
  afterlight: "REQUIRED / AFTERLIGHT",
  coast: "REQUIRED / LAKESHORE EVAC",
  operation: "REQUIRED / DISTRICT SUPPORT",
  breach: "REQUIRED / BUILDING OPERATION",
};

const rewardedCategories: Categories = {
  relay: "RELAY",
  shop: "STOCKROOM",
  family: "FAMILY",
  convoy: "CONVOY",
  research: "RESEARCH",
  treatment: "TREATMENT",
  recovery: "WARDEN",
  cure: "CURE",
  detour: "SALVAGE",
  pursuit: "WARDEN SIGNAL",
  "warden-finale": "FINAL RESCUE",
};

const storyCategories: Categories = {
  shop: "STOCKROOM / REQUIRED RESCUE",
  memory: "BEFORE THE OUTBREAK / OPTIONAL RECORD",
  shortcut: "WOBBIN / SERVICE ALLEY",
  cure: "WARDEN / ONE LAST SIGNAL",
  convoy: "CONVOY / LAST TRANSPORT OUT",
  family: "FAMILY / NO ONE LEFT BEHIND",
  recovery: "WARDEN / BRING HIM HOME",
  treatment: "WARDEN / TREATMENT",
  research: "WARDEN / RESEARCH",
};

export function objectiveCategory(marker: MarkerId, reward: string): string {
  const category = reward ? `REQUIRED / ${rewardedCategories[marker] ?? "RESCUE"}` : storyCategories[marker];
  return fixedCategories[marker] ?? category ?? "REQUIRED RESCUE";
}

/** The seconds of a hold, otherwise the metres to walk. */
function distanceLine({ progress, seconds = usualHold }: ObjectiveCard, distance: number): string {
  return progress === null ? `${distance}m` : `${Math.floor(progress * seconds)}/${seconds}s`;
}

/** Infected who cross a ring, or a follower who just keeps up, would make two orders take turns faster than one can read. */
function returnsTooSoon(ui: GameUi, { marker, step }: ObjectiveCard): boolean {
  const { name, before, since } = ui.order;
  const next = `${marker} ${step}`;
  if (next === name) return false;
  const now = performance.now();
  if (next === before && now - since < shortestOrder) return true;
  ui.order = { name: next, before: name, since: now };
  return false;
}

export function updateRescue(
  this: GameUi,
  card: ObjectiveCard | null,
  direction?: ScreenPoint,
  hero?: ScreenPoint,
  route: GuidanceRoute | null = null,
  reward = "",
): void {
  this.rescueRoute = card && route;
  this.show("rescue-guide", card !== null);
  if (!card) return;
  if (reward) this.leadsTo = card.marker;
  if (returnsTooSoon(this, card)) return;
  const { distance } = route ?? card;
  setDataIfChanged(this.el("rescue-guide"), "step", card.step);
  setDataIfChanged(this.el("rescue-guide"), "marker", card.marker);
  const hasDrivenThere = card.step === "vehicle" && distance < arrival && namedByPlace.includes(card.marker);
  const tellsWhereTo = card.step === "escort" && card.detail.startsWith("Lead "); // whoever follows
  const phoneLine = hasDrivenThere || tellsWhereTo ? "detail" : "title";
  setDataIfChanged(this.el("rescue-guide"), "phoneLine", phoneLine);
  this.text("objective-category", objectiveCategory(card.marker, reward));
  this.text("rescue-title", card.title);
  this.text("rescue-detail", card.detail);
  this.text("rescue-distance", distanceLine(card, distance));
  if (this.show("rescue-reward", reward !== "")) this.text("rescue-reward", `REWARD / ${reward}`);
  if (this.show("rescue-progress", card.progress !== null)) {
    setAttributeIfChanged(this.el("rescue-progress"), "value", String(card.progress));
  }
  this.show("rescue-direction", direction !== undefined && distance >= arrowFrom);
  if (direction) aimArrow(this.el("rescue-direction"), hero ?? windowCentre(), direction);
}
