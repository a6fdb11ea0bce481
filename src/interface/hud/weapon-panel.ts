import { isOutOfAmmo } from "../../combat/supplies/supply-needs";
import { blessingPulse } from "../../combat/vehicles/vehicles";
import { fieldKits, kitForWeapon, rocketBlast } from "../../combat/weapons/kits";
import { weaponPatternLabel } from "../../combat/weapons/loadout";
import { nextWeapon } from "../../combat/weapons/rotation";
import { type PlayerState, type RunState, transitionerStage } from "../../core/run-state";
import { isGarageVehicle, transitionerGearNames, vehicleTable, type WeaponKind, weaponTable } from "../../core/tables";
import { iconMarkup, vehicleIcon } from "../icons";
import { html } from "../markup";
import { isDivineLocked, isPractice } from "../page-state";
import type { GameUi } from "../ui";
import { findIn, setAttributeIfChanged, setDisabledIfChanged, setLabelIfChanged, setMarkup } from "../writers";
import { secondsText } from "./meters";

function rarityLine(run: RunState): string {
  const { vehicle, weapon } = run.player;
  if (isOutOfAmmo(run)) return "LOW AMMO / RIFLE IS UNLIMITED";
  if (vehicle) return isGarageVehicle(vehicle.kind) ? "SPECIAL VEHICLE" : "HEAVY SUPPORT";
  const kit = kitForWeapon(run, weapon);
  if (kit) return fieldKits[kit].title;
  if (weapon === "transitioner") return "LEGENDARY / DEM-T PURGE";
  return weapon === "rifle" ? "STANDARD ISSUE" : "FIELD ACQUIRED";
}

function nameLine({ vehicle, weapon }: PlayerState, brief: boolean): string {
  if (vehicle) return vehicleTable[vehicle.kind].name.toUpperCase();
  if (brief) return weaponTable[weapon].short;
  const name = weaponTable[weapon].name.toUpperCase();
  return weapon === "transitioner" ? name.replace(" ", "\n") : name;
}

function ammoLine({ vehicle, weapon, cells, ammo }: PlayerState): string {
  if (vehicle) return "FUEL POWERED";
  if (weapon === "transitioner") return `${cells} CELLS`;
  return ammo < 0 ? "UNLIMITED" : `${ammo} AMMO`;
}

function detailLine(run: RunState): string {
  const { vehicle, weapon, transition } = run.player;
  if (vehicle?.kind === "motorcycle") {
    return `LIGHT RAYS / PULSE ${secondsText(vehicle.blessingCooldown ?? blessingPulse.pulseCooldown)}`;
  }
  if (vehicle) return vehicleTable[vehicle.kind].detail;
  if (weapon !== "transitioner") {
    const pattern = weapon === "rocket" ? `${rocketBlast(run).radius}m BLAST` : weaponPatternLabel(weapon);
    return `${pattern} / ${weaponTable[weapon].range}m`;
  }
  const stage = transitionerStage(transition);
  return `${stage + 1} / ${transitionerGearNames[stage]}`;
}

/** What the panel says of the weapon or vehicle in use; `brief` for a phone. */
export function weaponLines(run: RunState, brief: boolean): Record<"name" | "rarity" | "ammo" | "detail", string> {
  const { player } = run;
  return { name: nameLine(player, brief), rarity: rarityLine(run), ammo: ammoLine(player), detail: detailLine(run) };
}

function showWeaponButton(ui: GameUi, run: RunState): void {
  const { player } = run;
  const button = ui.el("weapon-icon");
  const next = isPractice() || isDivineLocked() ? undefined : nextWeapon(run);
  setDisabledIfChanged(button, !next);
  setLabelIfChanged(button, next ? `Next weapon: ${weaponTable[next].name}` : "Weapon cycling unavailable");

  const inUse = player.vehicle?.kind ?? player.weapon;
  if (inUse === ui.lastWeapon) return;
  ui.lastWeapon = inUse;
  const icon = player.vehicle ? vehicleIcon(player.vehicle.kind) : weaponTable[player.weapon].icon;
  setMarkup(button, html`${iconMarkup(icon)}${iconMarkup("RotateCcw", "cycle-mark")}`);
}

export function showReserve(this: GameUi, weapon?: WeaponKind): void {
  const button = findIn(this.root, ".weapon-switch");
  setDisabledIfChanged(button, !weapon);
  if (!weapon) return;
  const { icon, short } = weaponTable[weapon];
  setLabelIfChanged(button, `Equip ${short.toLowerCase()}`);
  if (button.dataset.symbol === icon) return;
  button.dataset.symbol = icon;
  setMarkup(button, iconMarkup(icon));
}

function showGears(track: HTMLElement, { weapon, transition }: PlayerState): void {
  const gear = weapon === "transitioner" ? transitionerStage(transition) + 1 : 0;
  track.classList.toggle("active", gear > 0);
  for (const mark of track.children) mark.classList.toggle("charged", Number(mark.getAttribute("data-gear")) <= gear);
}

export function showWeaponPanel(ui: GameUi, run: RunState): void {
  const { vehicle, weapon } = run.player;
  const { name, rarity, ammo, detail } = weaponLines(run, ui.phoneFocus);
  showWeaponButton(ui, run);
  ui.text("weapon-name", name);
  setAttributeIfChanged(
    ui.el("weapon-name"),
    "title",
    (vehicle ? vehicleTable[vehicle.kind] : weaponTable[weapon]).name,
  );
  ui.text("weapon-rarity", rarity);
  ui.text("weapon-ammo", ammo);
  ui.text("weapon-detail", detail);
  showGears(ui.el("transition-track"), run.player);
}
