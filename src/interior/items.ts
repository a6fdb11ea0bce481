import { syncWeaponRack } from "../combat/weapons/loadout";
import type { RunState } from "../core/run-state";
import { type WeaponKind, weaponTable } from "../core/tables";
import type { InteriorItem } from "./record";

const supplies = { health: 30, shield: 25, precisionRounds: 12 } as const;
const tools = { chainsaw: 90, sword: 20 } as const;
const explosives = { grenades: { more: 2, upTo: 5 }, bombs: { more: 1, upTo: 3 } } as const;
const usualRounds = 60;
const rounds: Partial<Record<WeaponKind, number>> = { rocket: 3, saber: 8, plasma: 24 };

/** Adds rounds to a carried weapon, in the hand as in the rack. */
function restock(run: RunState, kind: WeaponKind, more: number): void {
  const rack = syncWeaponRack(run);
  const stock = Math.min(weaponTable[kind].ammo, (rack[kind] ?? 0) + more);
  rack[kind] = stock;
  if (run.player.weapon === kind) run.player.ammo = stock;
}

/** More of a stock, but never less than there was. */
function topUp(stock: number, { more, upTo }: { more: number; upTo: number }): number {
  return Math.max(stock, Math.min(upTo, stock + more));
}

function useCase(run: RunState, kind: InteriorItem["kind"]): string {
  const { player, upgrades, breach } = run;
  switch (kind) {
    case "health":
      player.hp = Math.min(upgrades.maxHp, player.hp + supplies.health);
      break;
    case "shield":
      player.shield = Math.min(upgrades.shieldMax, player.shield + supplies.shield);
      break;
    case "ammo": {
      const weapon = player.weapon === "rifle" ? "machinegun" : player.weapon;
      restock(run, weapon, rounds[weapon] ?? usualRounds);
      break;
    }
    case "sniper":
      if (breach?.interior) breach.interior.sniperAmmo += supplies.precisionRounds;
      return `SCOPED RIFLE / ${supplies.precisionRounds} PRECISION ROUNDS`;
    case "tool":
      restock(run, "chainsaw", tools.chainsaw);
      restock(run, "sword", tools.sword);
      player.grenade = topUp(player.grenade, explosives.grenades);
      player.bombs = topUp(player.bombs, explosives.bombs);
      return "TOOLS SECURED / EXPLOSIVES RESTOCKED";
  }
  return `${kind.toUpperCase()} SECURED`;
}

/** False when the case is taken, or would be wasted on the hero as he is. */
export function takeInteriorItem(run: RunState, item: InteriorItem): boolean {
  const { player, upgrades, breach } = run;
  if (item.taken || !breach?.interior) return false;
  if (item.kind === "health" && player.hp >= upgrades.maxHp) return false;
  if (item.kind === "shield" && player.shield >= upgrades.shieldMax) return false;
  item.taken = true;
  breach.interior.hint = useCase(run, item.kind);
  return true;
}
