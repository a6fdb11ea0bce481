import { expect, test } from "vitest";
import { type HomeRole, homeRoles } from "../../core/progress/home-contacts";
import type { PlayerProfile } from "../../core/progress/profile";
import { homeContactMessages } from "../../missions/rescues/brotherhood";
import { garageMarkup } from "./dialog";
import { residentRoles } from "./residents";

const fresh: PlayerProfile = { best: 0, kills: 0, unlocked: 0 };

/** What the dialog says, line by line. */
function texts(profile: Partial<PlayerProfile>): string[] {
  const markup = garageMarkup({ ...fresh, ...profile }).toString();
  const lines = markup.replace(/<\/(p|span|h3|li|div)>|<br>/g, "\n").replace(/<[^>]*>/g, "");
  return lines
    .split("\n")
    .map((line) => line.trim())
    .filter(Boolean);
}

test("an empty garage says so", () => {
  const lines = texts({});
  for (const line of [
    "0 PEOPLE SAFE",
    "0 / 6 RECORDS",
    "WARDEN / SIGNAL UNKNOWN",
    "The spare seats are still empty.",
    "No completed mission yet.",
    "WOBBIN&#39;S LOG / 0 OF 4",
    "RESCUE RECORDS / 0",
  ]) {
    expect(lines).toContain(line);
  }
  expect(lines.filter((line) => line === "SIGNAL NOT DECODED")).toHaveLength(4);
  expect(lines).not.toContain("NEXT NEW MISSION");
  expect(garageMarkup(fresh).toString()).not.toContain('data-earned="true"');
});

test("the ledger tells who is home and what they give the next mission", () => {
  const convoy = texts({ homeContacts: ["convoy"], wardenRecovery: "evacuated" }).join("\n");
  expect(convoy).toContain("6 PEOPLE SAFE");
  expect(convoy).toContain("Six convoy passengers are safe. One checks in at the garage.");
  expect(convoy).toContain("Rescue driver / ");
  expect(convoy).toContain("WARDEN / IN TREATMENT");
  expect(convoy).not.toContain("AFTERLIGHT");

  const cured = texts({ homeContacts: [...homeRoles], wardenCure: "cured", badges: ["firstRescue"] }).join("\n");
  expect(cured).toMatch(
    /His maker is home[\s\S]*NEXT NEW MISSION[\s\S]*Marrek \/ Mechanic[\s\S]*Engineer grid \/ Two electrical/,
  );
  expect(cured).toContain("AFTERLIGHT / WORKSHOP REQUEST");
  expect(cured).toContain("RESCUE RECORDS / 1");
});

test.each<[contacts: HomeRole[], residents: HomeRole[]]>([
  [[], []],
  [["family"], ["engineer", "medic"]],
  [["ranger"], ["ranger"]],
  [
    ["mechanic", "family", "convoy"],
    ["mechanic", "engineer", "medic", "convoy"],
  ],
  [[...homeRoles], ["mechanic", "engineer", "medic", "shopkeeper", "convoy", "boat-crew"]],
])("with %j home, %j stand in the garage", (contacts, residents) => {
  expect(residentRoles(homeContactMessages(contacts), contacts)).toEqual(residents);
});
