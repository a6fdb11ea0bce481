import { notBuilt } from "../core/not-built";

export interface Chapter {
  title: string;
  objective: string;
  briefing: string;
  ending: string;
}

export interface GuideRow {
  name: string;
  detail: string;
}

export const storyChapters: readonly Chapter[] = notBuilt("storyChapters", []);

export const districtStatusLines: readonly string[] = notBuilt("districtStatusLines", []);

export const quickGuide: readonly GuideRow[] = notBuilt("quickGuide", []);

export const groundSupportGuide: readonly GuideRow[] = notBuilt("groundSupportGuide", []);

export function chapterFor(district: number, campaign = false): Chapter {
  return notBuilt("chapterFor", { title: "", objective: "", briefing: "", ending: "" });
}
