import { expect, test } from "vitest";
import { isValidHomeContacts, mergeHomeContacts, peopleRescued } from "./home-contacts";

test("people are counted once, however often they came home", () => {
  expect(mergeHomeContacts(["ranger", "mechanic"], ["family", "ranger"])).toEqual(["mechanic", "family", "ranger"]);
  expect(peopleRescued(["mechanic", "ranger"])).toBe(1);
  expect(peopleRescued(["engineer", "medic", "family", "convoy"])).toBe(8);
});

test.each([[null], [["medic", "medic"]], [["mayor"]]])("refuses the stored list %j", (value) => {
  expect(isValidHomeContacts(value)).toBe(false);
});
