import { applyUpgrade, type RunState, waveBonus } from "../../core/run-state";
import { type PowerUpChoice, type PowerUpId, powerUpChoices } from "../../core/tables";
import { districtStatusLine } from "../../missions/chapters";
import { type MarkerId, missionChecklist, nextMission } from "../../missions/framework";
import { knownMissions } from "../../missions/guidance/guidance";
import { isWardenSought } from "../../missions/warden/campaign";

const offerSteps = [0, 2, 5]; // along the table of choices, from twice the wave's index

interface Preview {
  readings: Record<string, (run: RunState) => string>;
  note: string;
  noteWhenUnchanged?: string;
}

const amount = (value: number) => String(Number(value.toFixed(2)));
const percent = (factor: number) => `${amount(factor * 100)}%`;

const previews: Record<PowerUpId, Preview> = {
  damage: {
    readings: { "Weapon damage": (run) => percent(run.upgrades.damage) },
    note: "Before armor and weapon effects; not a universal DPS rating.",
  },
  fireRate: {
    readings: { "Fire-rate scale": (run) => percent(run.upgrades.fireRate) },
    note: "Faster weapon intervals; fixed-rate vehicle guns are unchanged.",
  },
  shield: {
    readings: {
      "Shield capacity": (run) => amount(run.upgrades.shieldMax),
      "Shield now": (run) => amount(run.player.shield),
    },
    note: "Raises capacity and fully restores your shield.",
  },
  health: {
    readings: { "Health capacity": (run) => amount(run.upgrades.maxHp), "Health now": (run) => amount(run.player.hp) },
    note: "Raises capacity and fully restores your health.",
  },
  speed: {
    readings: { "Movement scale": (run) => percent(run.upgrades.speed) },
    note: "Street movement caps at 170%; building movement caps at 130%.",
    noteWhenUnchanged: "Already at the 170% street cap. Building movement caps at 130%.",
  },
  transitioner: {
    readings: { "5-speed cells": (run) => amount(run.player.cells) },
    note: "Two additional cells. Activation and cooldown rules stay the same.",
  },
  air: {
    readings: { Gunships: (run) => amount(run.player.helicopters), "Air strikes": (run) => amount(run.player.planes) },
    note: "Adds charges; does not deploy support.",
  },
  regen: {
    readings: { "Health / second": (run) => amount(run.upgrades.regen) },
    note: "Street regeneration, up to maximum health. Does not regenerate inside buildings.",
  },
};

/** The first escort under way is the one spoken of. */
const escortDispatches = [
  ["wardenRecovery", "The Warden is following Rovan. Bring him home."],
  ["family", "The siblings are following Rovan. Both need to reach shelter."],
  ["shopRescue", "The shopkeeper is following Rovan. The safehouse is still ahead."],
  ["rescue", "The district specialist is following Rovan. Stay with them."],
  ["convoy", "The convoy is moving. Its evacuation route still needs protection."],
] as const;

interface UpgradePreview {
  rows: { label: string; before: string; after: string }[];
  note: string;
}

export function offeredUpgrades(wave: number): PowerUpChoice[] {
  return offerSteps.map((step) => powerUpChoices[(2 * wave + step) % powerUpChoices.length]);
}

/** A run on which an upgrade can be tried. */
function trialCopy(run: RunState): RunState {
  return { ...run, player: { ...run.player }, upgrades: { ...run.upgrades } };
}

export function upgradePreview(run: RunState, id: PowerUpId): UpgradePreview {
  const upgraded = trialCopy(run);
  applyUpgrade(upgraded, id);
  const { readings, note, noteWhenUnchanged = note } = previews[id];
  const rows = Object.entries(readings).map(([label, read]) => ({ label, before: read(run), after: read(upgraded) }));
  return { rows, note: rows.every(({ before, after }) => before === after) ? noteWhenUnchanged : note };
}

export function waveBonusText(): string {
  return `Wave bonus: +${waveBonus.health} HP (capped) / +${waveBonus.grenades} grenade`;
}

/** A mission's title as the end of a sentence, in which names keep their capitals. */
function orderOf(title: string): string {
  const order = title.replace("Afterlight / ", "");
  return order[0].toLowerCase() + order.slice(1);
}

export function waveClearedDispatch(run: RunState, leadsTo?: MarkerId): string {
  const escort = escortDispatches.find(([key]) => run[key]?.phase === "escort");
  if (escort) return escort[1];
  const open = missionChecklist(run).filter(({ done }) => !done);
  const waiting = nextMission(run, knownMissions(run), leadsTo);
  if (waiting) return `Another wave cleared. Still on the rescue network: ${orderOf(waiting.title)}.`;
  if (open.length === 0) {
    return run.bossDefeated
      ? "The district is secured. Everyone assigned to Rovan is accounted for."
      : "The assigned rescue work is complete. The Cycler still stands between Rovan and a clear district.";
  }
  if (run.relay?.phase === "complete") {
    return "The relay is connected. The rescue network is checking for the next distress signal.";
  }
  return districtStatusLine(run.district, isWardenSought(run));
}
