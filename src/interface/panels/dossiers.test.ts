import { expect, test } from "vitest";
import type { Markup } from "../markup";
import { vehicleDossier, weaponDossier } from "./dossiers";

/** What a dossier says, without its tags. */
function words(markup: Markup): string {
  return `${markup}`.replace(/(<[^>]+>|\s)+/g, " ");
}

test.each([
  [
    weaponDossier("rifle"),
    "SINGLE TARGET Attack 36 / hit Range 24 m Fire rate 6.7 / sec Reserve Unlimited 240 DPS Best",
  ],
  [weaponDossier("shotgun"), "Attack 32 x 5 pellets Range 20 m Fire rate 2.2 / sec Reserve 60 rounds 356 max DPS"],
  [weaponDossier("rocket"), "Reserve 24 rounds 1200 DPS / target"],
  [weaponDossier("chainsaw"), "Attack 50 / strike Range 3.6 m Fire rate 14.3 / sec Reserve 300 fuel 714 DPS / target"],
  [weaponDossier("saber"), "Reserve 48 strikes 2500 DPS / target"],
  [weaponDossier("transitioner"), "Attack 5 evolving stages Range 28 m Fire rate Stage dependent Reserve Cell powered"],
  [vehicleDossier("motorcycle", 0), "DIVINE RIDE Overview Handling Upgrades Armor 420 Fuel / power 55 seconds"],
  [vehicleDossier("motorcycle", 4), "Armor 960"],
  [vehicleDossier("tank", 4), "Armor 900 Fuel / power 35 seconds Upgrade available After wave 4"],
])("dossier %#", (dossier, expected) => {
  expect(words(dossier)).toContain(expected);
});
