import { signalTexts } from "../../combat/companion/companion-reactions";
import { campaignSummary, type WardenCampaign } from "../../missions/warden/campaign";
import type { RadioLineId } from "../../radio/catalogue";
import type { RunState } from "../run-state";
import { isOneOf, isSetOf } from "../saves/fields";
import { districtSpec, districts } from "../tables";
import { type HomeRole, mergeHomeContacts, rescuedRoles } from "./home-contacts";
import type { PlayerProfile } from "./profile";
import { mergeRecordIds, type RecordId, recordIds, streetRecords } from "./street-records";

export const storyTabs = ["films", "records", "signals", "mission"] as const;
export type StoryTab = (typeof storyTabs)[number];

export const storyIds = [
  "departure",
  "garage",
  "ride",
  "warden",
  "coastal",
  "warden-search",
  "brother-marrek",
  "brothers-corrick-dakko",
  "brothers-home",
  ...recordIds,
  "signal-1",
  "signal-2",
  "signal-3",
  "wobbin-1",
  "wobbin-2",
  "wobbin-3",
  "wobbin-4",
] as const;
export type StoryId = (typeof storyIds)[number];

export interface StoryEntry {
  id: StoryId;
  tab: Exclude<StoryTab, "mission">;
  title: string;
  image: string;
  label: string; // of its open button
  open: boolean;
  hint: string; // how to open it
  text?: string;
  issuer?: string;
  radio?: RadioLineId;
  fresh: boolean;
}

/** A card of the robot dog's log. */
export interface WobbinCard {
  title: string;
  open: boolean;
  text: string;
}

type Listing = Omit<StoryEntry, "fresh">;

const pictures = {
  departure: "cinematics/rovan-departure-keyframe-v2.png",
  ride: "cinematics/rovan-the-ride-messages-v5.png",
  coast: "cinematics/coastal-memory-likeness-v2.webp",
  workshop: "portraits/rovan-workshop-map-v3.png",
  warden: "portraits/warden-stack-hands-v3.png",
  wobbin: "portraits/wobbin-card-v1.png",
} as const;

const neverFresh: readonly StoryId[] = ["departure", "garage", "ride", "warden"];

const brotherNotes = [
  {
    id: "brother-marrek",
    title: "My Brother's Keeper",
    label: "Read Marrek's note",
    hint: "Bring Marrek safely to his workshop.",
    issuer: "MARREK",
    text: "Rovan, I bolted a small armor reserve under your seat. It is one reserve, not a miracle, so ride as if it weren't there. When it's spent, come home and I'll build you another. I'll be at the workshop with the light on.",
    isOpen: isMarrekHome,
  },
  {
    id: "brothers-corrick-dakko",
    title: "Not Without My Brother",
    label: "Read the brothers' record",
    hint: "Bring Corrick and Dakko home together.",
    issuer: "CORRICK + DAKKO",
    text: "Twice there was one seat left, and twice they gave it to someone else. Corrick kept the evacuation power running so that Dakko had light to work by. Dakko kept tending survivors because Corrick was still out there with the generator. Ask them now, and each says he was only waiting for the other.",
    isOpen: areBrothersHome,
  },
  {
    id: "brothers-home",
    title: "A Way Home",
    label: "Read the garage messages",
    hint: "Bring Marrek, Corrick and Dakko home.",
    issuer: "THE GARAGE",
    text: "It used to hold one bike and one mug. Now there are cots between the tool chests, Corrick's lamps in the rafters and Dakko's bandages in the spark plug drawer. Everyone here is someone Rovan refused to lose. On the door, in Marrek's chalk: \"Room for more.\"",
    isOpen: (home: HomeRole[]) => isMarrekHome(home) && areBrothersHome(home),
  },
] as const;

const signals = [
  { id: "signal-1", stage: 1, title: "Stack Hands", radio: "wobbin-radio-stack" },
  { id: "signal-2", stage: 2, title: "A Familiar Maker", radio: "wobbin-radio-maker" },
  { id: "signal-3", stage: 3, title: "Someone Still Inside", radio: "wobbin-radio-save" },
] as const;

const logPages = [
  {
    id: "wobbin-1",
    title: "A Little Dog Named Wobbin",
    lockedTitle: "The Little Helper",
    image: pictures.coast,
    hint: "Decode Wobbin's first signal.",
    text: "His maker built him to keep alive the spirit of a little dog named Wobbin, right down to the tilt of the head. Those chirps were never machine noise.",
    isOpen: ({ wobbinDecoded = 0 }: PlayerProfile) => wobbinDecoded >= 1,
  },
  {
    id: "wobbin-2",
    title: "Stack Hands",
    lockedTitle: "A Familiar Phrase",
    image: pictures.coast,
    hint: "Decode all three Wobbin signals.",
    text: "The radio found the pattern in his signals: trust, and a familiar hand laid over his paw. He has been saying it all along, to a maker he will not give up on.",
    isOpen: ({ wobbinDecoded = 0 }: PlayerProfile) => wobbinDecoded >= 3,
  },
  {
    id: "wobbin-3",
    title: "His Maker Comes Home",
    lockedTitle: "Unfinished Work",
    image: pictures.warden,
    hint: "Follow Wobbin's maker investigation.",
    text: "Rovan and the rescue network brought the Warden back. Wobbin has his old friend at the workbench again, and fetches the small wrench before he is asked.",
    isOpen: ({ wardenCure }: PlayerProfile) => wardenCure === "cured",
  },
  {
    id: "wobbin-4",
    title: "Across Lake Erie",
    lockedTitle: "The Shore Signal",
    image: pictures.coast,
    hint: "Bring his maker and the Port Dover crew home, and trace the surviving signal.",
    text: "The workshop's readings match the shore signal that the Port Dover crew kept alive. Then Turkey Point answers, and for once the radio carries a route forward.",
    isOpen: ({ afterlight, homeContacts = [] }: PlayerProfile) =>
      afterlight === "mapped" && homeContacts.includes("boat-crew"),
  },
] as const;

function isMarrekHome(home: HomeRole[]): boolean {
  return home.includes("mechanic") || home.includes("ranger");
}

function areBrothersHome(home: HomeRole[]): boolean {
  return home.includes("family") || (home.includes("engineer") && home.includes("medic"));
}

export function wobbinLog(profile: PlayerProfile): WobbinCard[] {
  return logPages.map(({ title, text, isOpen }) => ({ title, open: isOpen(profile), text }));
}

export function coastalFilmOpen(profile: PlayerProfile, run?: RunState): boolean {
  return profile.unlocked >= districts.portDover || run?.coastal?.phase === "complete";
}

function film(id: StoryId, title: string, image: string, open = true, hint = ""): Listing {
  return { id, tab: "films", title, image, label: "Watch scene", open, hint };
}

function brotherListings(home: HomeRole[]): Listing[] {
  return brotherNotes.map(({ isOpen, ...note }) => ({
    ...note,
    tab: "records",
    image: pictures.workshop,
    open: isOpen(home),
  }));
}

function searchListing(campaign: WardenCampaign): Listing {
  return {
    id: "warden-search",
    tab: "signals",
    title: "Finding His Maker",
    image: pictures.wobbin,
    label: "Read field record",
    open: true,
    hint: "",
    issuer: "RESCUE NETWORK",
    text: campaignSummary(campaign),
  };
}

function recordListings(found: RecordId[]): Listing[] {
  return streetRecords.map(({ id, district, title, issuer, text }) => ({
    id,
    tab: "records",
    title,
    image: pictures.workshop,
    label: "Read record",
    open: found.includes(id),
    hint: `Recover the ${issuer} record in ${districtSpec(district).name}.`,
    issuer,
    text,
  }));
}

function signalListings(decoded: number): Listing[] {
  return signals.map(({ stage, ...signal }) => ({
    ...signal,
    tab: "signals",
    image: pictures.coast,
    label: "Radio transmission",
    open: decoded >= stage,
    hint: `Stay near Wobbin until rescue radio decodes signal ${stage} of ${signals.length}.`,
    text: signalTexts[stage],
  }));
}

function logListings(profile: PlayerProfile): Listing[] {
  return logPages.map(({ isOpen, title, lockedTitle, ...page }) => ({
    ...page,
    tab: "signals",
    title: isOpen(profile) ? title : lockedTitle,
    label: "Read record",
    open: isOpen(profile),
    issuer: "WOBBIN'S LOG",
  }));
}

/** The whole library; with the run, what it has found shows before the profile knows of it. */
export function storyEntries(profile: PlayerProfile, run?: RunState): StoryEntry[] {
  const campaign = run?.wardenCampaign ?? profile.wardenCampaign;
  const decoded = Math.max(profile.wobbinDecoded ?? 0, run?.companion?.decoded ?? 0);
  const listings = [
    film("departure", "Rovan's Departure", pictures.departure),
    film("garage", "Before the Ride", pictures.workshop),
    ...brotherListings(mergeHomeContacts(profile.homeContacts, run && rescuedRoles(run))),
    film("ride", "The Road to Riverside", pictures.ride),
    film("warden", "The Warden", pictures.warden, !campaign || campaign.located, "Trace his signal at Port Dover."),
    ...(campaign ? [searchListing(campaign)] : []),
    film("coastal", "Wobbin's Way Home", pictures.coast, coastalFilmOpen(profile, run), "Reach Port Dover."),
    ...recordListings(mergeRecordIds(profile.memories, run?.memories)),
    ...signalListings(decoded),
    ...logListings({ ...profile, wobbinDecoded: decoded }),
  ];
  const known = [...neverFresh, ...(profile.storySeen ?? [])];
  return listings.map((listing) => ({ ...listing, fresh: listing.open && !known.includes(listing.id) }));
}

export function freshStoryCount(profile: PlayerProfile, run?: RunState): number {
  return storyEntries(profile, run).filter((entry) => entry.fresh).length;
}

export function isValidStorySeen(value: unknown): value is StoryId[] {
  return isSetOf(value, storyIds.length, (id) => isOneOf(id, storyIds));
}
