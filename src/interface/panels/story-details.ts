import type { StoryId } from "../../core/progress/story-library";

/** The middle of a detail, as shares of its picture, and how many times larger it is shown. */
interface Detail {
  x: number;
  y: number;
  zoom: number;
}

/** The library's entries have few pictures between them: each shows a corner of its own. */
// biome-ignore format: an entry a line
export const storyDetails: Partial<Record<StoryId, Detail>> = {
  // The workshop
  "brother-marrek": { x: 0.45, y: 0.77, zoom: 2.2 }, // the bike
  "brothers-corrick-dakko": { x: 0.55, y: 0.17, zoom: 3 }, // the lamp
  "brothers-home": { x: 0.17, y: 0.4, zoom: 3 }, // the tools
  "velloran-work-order": { x: 0.9, y: 0.19, zoom: 5 }, // the photograph
  "quarro-receipt": { x: 0.875, y: 0.43, zoom: 4 }, // the papers on the wall
  "velloran-delivery": { x: 0.87, y: 0.66, zoom: 4 }, // the boxes on the bench
  "quarro-bench": { x: 0.17, y: 0.69, zoom: 3 }, // the other end of the bench
  "velloran-log": { x: 0.4, y: 0.49, zoom: 3 }, // Rovan at the radio
  "quarro-backup": { x: 0.64, y: 0.5, zoom: 3 }, // the map

  // The harbor
  "signal-1": { x: 0.45, y: 0.46, zoom: 2.2 }, // Rovan at the radio
  "signal-2": { x: 0.6, y: 0.59, zoom: 3 }, // Wobbin
  "signal-3": { x: 0.66, y: 0.19, zoom: 3.2 }, // the house
  "wobbin-1": { x: 0.6, y: 0.56, zoom: 6 }, // Wobbin's face
  "wobbin-2": { x: 0.55, y: 0.605, zoom: 5 }, // Rovan's hand and Wobbin's paw
  "wobbin-4": { x: 0.83, y: 0.5, zoom: 3 }, // the lake
};
