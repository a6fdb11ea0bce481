import { groundFireConfig } from "../../combat/hazards/ground-fire";
import { holyChainTiers } from "../../combat/vehicles/holy-chain";
import { blessingTiers, vehicleArmor } from "../../combat/vehicles/vehicles";
import { plainRocket } from "../../combat/weapons/kits";
import { pelletTurns, weaponDps, weaponPatternLabel, weaponRankLine } from "../../combat/weapons/loadout";
import { type VehicleKind, vehicleTable, type WeaponKind, weaponTable } from "../../core/tables";
import { focusInPlace } from "../focus";
import { html, type Markup, type MarkupValue } from "../markup";
import { tiers } from "./manual/numbers";

type EquipmentKind = WeaponKind | VehicleKind;

/** In the order of the armoury. */
export const vehicleOrder: readonly VehicleKind[] = [
  "motorcycle",
  "caddy",
  "mustang",
  "darkhorse",
  "bullitt",
  "r8",
  "chevelle",
  "corvette",
  "car",
  "tank",
  "mech",
];

const newerPictures: readonly EquipmentKind[] = ["darkhorse", "bullitt", "saber"];
const { saber, rocket } = weaponTable;

interface WeaponNotes {
  strength: string;
  limit: string;
}

const weaponNotes: Readonly<Record<WeaponKind, WeaponNotes>> = {
  transitioner: {
    strength:
      "Most powerful overall. Five piercing stages finish in Full De-transition. Ready pickups auto-arm on foot.",
    limit:
      "One cell: 8s fire, then 5s recovery. Switching mid-charge spends the cell. Simple rotation alternates loaded guns after the pulse; disable it to favour the strongest gun.",
  },
  rifle: {
    strength: "Reliable reach. Unlimited ammunition.",
    limit: "Single-target fire; slower against dense hordes.",
  },
  shotgun: {
    strength: "Rank 2. Tight five-pellet bursts without needing contact range.",
    limit: "Damage falls with pellet spread. Slower than automatic weapons.",
  },
  machinegun: {
    strength: "Rank 3. Strong sustained fire from a safe distance.",
    limit: "Plasma and rockets outrank it. Front armor absorbs damage.",
  },
  plasma: {
    strength:
      "Rank 4. Rapid bolts pierce enemy lines and bypass front armor. An exhausted magazine ignites a Vobb light saber.",
    limit: "Finite energy. Rockets deal more damage per attack.",
  },
  saber: {
    strength: `${saber.damage} damage per sweeping cut. ${saber.range}m reach; slices through front armor and every infected in the swing.`,
    limit: `${saber.ammo} strikes. Close combat only. Cycle back to a loaded gun; plasma pickups recharge the repeater.`,
  },
  rocket: {
    strength: `Rank 5. Strongest regular projectile weapon. ${rocket.damage} damage to each target in a ${plainRocket.radius}m blast.`,
    limit: `${rocket.ammo} rockets. Travel time makes fast enemies harder to hit. Walls stop the blast.`,
  },
  axe: { strength: "Heavy sweeping hits bypass front armor.", limit: "Short reach and slow swings." },
  sword: {
    strength: "Fast sweeping strikes bypass front armor.",
    limit: "Close combat only; finite blade charge.",
  },
  mace: {
    strength: "Highest regular melee damage per swing. Bypasses front armor.",
    limit: "Slow recovery between strikes.",
  },
  chainsaw: {
    strength: "Highest regular close-range DPS. Sweeps through packed enemies.",
    limit: "Very short reach; fuel drains quickly.",
  },
  flamethrower: {
    strength: `Sweeps crowds with fire and leaves ${groundFireConfig.flameLife}s napalm patches (${groundFireConfig.flameDps} base damage/s). Overlapping pools do not stack.`,
    limit: "Shorter reach than guns. Walls block flame and burn damage. Fuel is finite; ground fire spares allies.",
  },
};
const meleeGuardNote = " Guard: 45% less contact damage; ordinary infected stagger. Heavy attacks still hurt.";

/** The picture of a weapon or a vehicle, relative to the page. */
export function arsenalImage(kind: EquipmentKind): string {
  return `./arsenal/${kind}-${newerPictures.includes(kind) ? "v3" : "v2"}.webp`;
}

function stats(values: Record<string, string | number>): Markup {
  const rows = Object.entries(values).map(([label, value]) => html`<div><dt>${label}</dt><dd>${value}</dd></div>`);
  return html`<dl class="equipment-stats">${rows}</dl>`;
}

export function equipmentNote(title: string, text: string, className = ""): Markup {
  return html`<section class="equipment-note ${className}"><h3>${title}</h3><p>${text}</p></section>`;
}

/** The pages are Overview, Handling and Upgrades. */
function dossier(id: EquipmentKind, name: string, caption: string, pages: readonly MarkupValue[]): Markup {
  const tabs = ["Overview", "Handling", "Upgrades"].map(
    (title, index) => html`
      <button type="button" role="tab" id="equipment-${id}-${index}" aria-controls="equipment-${id}-page-${index}" data-equipment-tab="${index}">${title}</button>`,
  );
  return html`
    <figure class="equipment-picture">
      <span><img src="${arsenalImage(id)}" alt="${name}" width="960" height="600" decoding="async"></span>
      <figcaption>${caption}</figcaption>
    </figure>
    <div class="equipment-tabs" role="tablist" aria-label="${name} information">${tabs}</div>
    ${pages.map((page, index) => html`<div role="tabpanel" id="equipment-${id}-page-${index}" aria-labelledby="equipment-${id}-${index}" data-equipment-page="${index}"${index > 0 && html` hidden`}>${page}</div>`)}`;
}

function reserve(kind: WeaponKind): string {
  const { ammo, melee } = weaponTable[kind];
  if (ammo < 0) return "Unlimited";
  if (kind === "flamethrower" || kind === "chainsaw") return `${ammo} fuel`;
  return `${ammo} ${melee ? "strikes" : "rounds"}`;
}

function weaponFigures(kind: WeaponKind): { attack: string; rate: string; stock: string; output: string } {
  if (kind === "transitioner") {
    return {
      attack: "5 evolving stages",
      rate: "Stage dependent",
      stock: "Cell powered",
      output: "Five evolving stages",
    };
  }
  const { damage, interval, melee } = weaponTable[kind];
  const dps = Math.round(weaponDps(kind));
  const isShotgun = kind === "shotgun";
  const hitsEach = melee || kind === "flamethrower" || kind === "rocket";
  return {
    attack: isShotgun ? `${damage} x ${pelletTurns.length} pellets` : `${damage} / ${melee ? "strike" : "hit"}`,
    rate: `${(1 / interval).toFixed(1)} / sec`,
    stock: reserve(kind),
    output: isShotgun ? `${dps} max DPS` : `${dps} DPS${hitsEach ? " / target" : ""}`,
  };
}

export function weaponDossier(kind: WeaponKind): Markup {
  const { name, range, melee } = weaponTable[kind];
  const { attack, rate, stock, output } = weaponFigures(kind);
  const { strength, limit } = weaponNotes[kind];
  const kitsNote =
    kind === "transitioner"
      ? "Cells power this weapon. Later-stage deliveries offer one cell when your reserve is empty; saved cooldowns prevent repeat rewards."
      : "Wave-clear kits improve selected guns for this district. An installed kit is shown below. No kit changes the pickup rank.";
  return dossier(kind, name, weaponRankLine(kind), [
    html`
      <p class="equipment-role">${weaponPatternLabel(kind)}</p>
      ${stats({ Attack: attack, Range: `${range} m`, "Fire rate": rate, Reserve: stock })}
      <strong class="equipment-output">${output}</strong>`,
    [
      equipmentNote("Best For", strength),
      equipmentNote("Trade-Off", melee ? limit + meleeGuardNote : limit, "equipment-caution"),
    ],
    equipmentNote("Field Kits", kitsNote),
  ]);
}

const isHeavySupport = (kind: VehicleKind) => kind === "tank" || kind === "mech";

function vehicleCaption(kind: VehicleKind): string {
  if (kind === "motorcycle") return "DIVINE RIDE";
  return isHeavySupport(kind) ? "HEAVY SUPPORT" : "FIELD VEHICLE";
}

function firstOffer(kind: VehicleKind): number {
  if (kind === "motorcycle") return 3;
  return isHeavySupport(kind) ? 4 : 2;
}

const blessingNotes = [
  equipmentNote(
    "The Blessing",
    "Piercing light rays, a cleansing pulse, and a holy chain against nearby heavy infected. Walls block the chain; allies and the Warden are safe.",
  ),
  equipmentNote(
    "Divine Rescue",
    "Once per ride: exhausting fuel or armor while mounted triggers divine intervention. Leaving voluntarily does not trigger it.",
  ),
];
const serviceNote = equipmentNote(
  "Limited Service",
  "Armor absorbs damage until destroyed. Fuel and power are finite. Getting out returns Rovan to his on-foot loadout.",
);
const requisitionNote = equipmentNote(
  "Requisition",
  "Earned wave-clear upgrade, not a starting loadout. Leave a full wave between vehicle requisitions.",
);
const growthNote = equipmentNote(
  "Growing Blessing",
  `Armor: ${tiers(blessingTiers, "armor")} as the campaign advances. Holy chain: ${tiers(holyChainTiers, "range")} m; ${tiers(holyChainTiers, "damage")} base damage; ${tiers(holyChainTiers, "cooldown")} seconds between lashes.`,
);

export function vehicleDossier(kind: VehicleKind, district: number): Markup {
  const { name, duration, detail } = vehicleTable[kind];
  const isBlessed = kind === "motorcycle";
  const figures = {
    Armor: vehicleArmor(kind, district),
    "Fuel / power": `${duration} seconds`,
    "Upgrade available": `After wave ${firstOffer(kind)}`,
    "Active rides": "One at a time",
  };
  return dossier(kind, name, vehicleCaption(kind), [
    [stats(figures), equipmentNote("Field Role", detail)],
    isBlessed ? blessingNotes : serviceNote,
    [requisitionNote, isBlessed && growthNote],
  ]);
}

/** Makes the tabs of the dossier inside the element work, and shows its first page. */
export function wireDossierTabs(element: HTMLElement): void {
  const tabs = [...element.querySelectorAll<HTMLElement>("[data-equipment-tab]")];
  const pages = [...element.querySelectorAll<HTMLElement>("[data-equipment-page]")];
  const select = (chosen: HTMLElement) => {
    element.dataset.tab = chosen.dataset.equipmentTab;
    for (const tab of tabs) {
      tab.setAttribute("aria-selected", String(tab === chosen));
      tab.tabIndex = tab === chosen ? 0 : -1;
    }
    for (const page of pages) page.hidden = page.dataset.equipmentPage !== chosen.dataset.equipmentTab;
  };
  for (const [index, tab] of tabs.entries()) {
    const targets: Partial<Record<string, HTMLElement>> = {
      ArrowRight: tabs[(index + 1) % tabs.length],
      ArrowLeft: tabs.at(index - 1),
      Home: tabs[0],
      End: tabs.at(-1),
    };
    tab.addEventListener("click", () => select(tab));
    tab.addEventListener("keydown", (event) => {
      const target = targets[event.key];
      if (!target) return;
      event.preventDefault();
      event.stopPropagation();
      select(target);
      focusInPlace(target);
    });
  }
  if (tabs[0]) select(tabs[0]);
}
