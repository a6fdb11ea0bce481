import { airSupportConfig } from "../../../combat/support/air-support";
import { explosives } from "../../../combat/support/blasts";
import { divineRescueConfig, rescueReach } from "../../../combat/vehicles/divine-rescue";
import { blessingTiers } from "../../../combat/vehicles/vehicles";
import { vehicleTable } from "../../../core/tables";
import { rescueFigures, tiers } from "./numbers";

const { reaches, swept } = rescueFigures;
const { dangerHealth, outerReach } = divineRescueConfig;

export interface ControlTopic {
  icon: string;
  name: string;
  key: string;
  touch: string;
  detail: readonly string[]; // short paragraphs: a page never splits one
}

export const controlGuide: readonly ControlTopic[] = [
  {
    icon: "Footprints",
    name: "Move",
    key: "WASD / arrows",
    touch: "Drag the movement stick.",
    detail: [
      "Floating sticks come to your thumb anywhere in the lower corners of the screen.",
      "Left-handed mode swaps the two sides.",
    ],
  },
  {
    icon: "Crosshair",
    name: "Aim & fire",
    key: "Mouse + hold click",
    touch: "Drag the crosshair stick to aim and fire.",
    detail: [
      "Aim assist picks a nearby enemy that Rovan can see. Automatic fire shoots as soon as a target is in range.",
      "Both can be switched off on the Input tab.",
    ],
  },
  {
    icon: "ChevronsRight",
    name: "Dodge / boost",
    key: "Space",
    touch: "Tap the double-chevron icon.",
    detail: [
      "On foot, Rovan dodges. In a special vehicle, he boosts.",
      "A countdown on the button shows when it is ready again.",
    ],
  },
  {
    icon: "CarFront",
    name: "Earn / exit a vehicle",
    key: "E",
    touch: "Choose REQUISITION after a wave to take a ride instead of a regular upgrade. Tap EXIT to release it.",
    detail: [
      "Cars are offered after wave 2, the blessed motorcycle after wave 3 and heavy support after wave 4. You have one ride at a time, with a full wave between requisitions.",
      `With advanced controls, the ${vehicleTable.car.name}'s gun is fixed: it fires straight ahead. All other rides fire where you aim.`,
      "Attacks, ramming and crashes cost armor. When armor or fuel runs out, Rovan is ejected.",
      "Each ride is good for one use: once you exit, it is gone.",
    ],
  },
  {
    icon: "CircleDashed",
    name: "Grenade",
    key: "G",
    touch: "Tap the dashed-circle icon.",
    detail: [`Rovan throws it where he aims, up to ${explosives.grenade.reach} m. The fuse is short.`],
  },
  {
    icon: "Zap",
    name: "Divine Intervention",
    key: "Automatic on Rovan's bike",
    touch: "No extra button. Watch the lightning counter beside armor.",
    detail: [
      `The bike has ${tiers(blessingTiers, "armor")} armor in Riverside / Ironworks / Blackwater.`,
      `When its armor or fuel runs out, it bursts, and lightning cleanses every infected within ${reaches} m (${rescueReach.inDanger} m more at ${100 * dangerHealth}% health or less).`,
      `Two angels then cleanse up to ${swept} more within another ${outerReach} m.`,
      "The bike is not refilled. Only exiting in time avoids the burst.",
    ],
  },
  {
    icon: "Bomb",
    name: "Plant a bomb",
    key: "B",
    touch: "Tap the bomb icon.",
    detail: [
      `Rovan plants it at his feet. After ${explosives.bomb.fuse} s it goes off, with a larger blast than a grenade's.`,
    ],
  },
  {
    icon: "Radar",
    name: "Gunship",
    key: "H",
    touch: "Tap the radar icon.",
    detail: [
      `The helicopter attacks nearby enemies for ${airSupportConfig.gunshipDuration} s. Let it finish before you call another.`,
    ],
  },
  {
    icon: "Plane",
    name: "Air strike",
    key: "J",
    touch: "Aim, then tap the plane icon.",
    detail: [
      "Five blasts cross the point you aim at. With aim assist, that is usually the selected enemy.",
      "Aircraft cannot be piloted.",
    ],
  },
  {
    icon: "Zap",
    name: "5-speed de-transitioner",
    key: "F / 3",
    touch: "Tap the lightning icon, then keep firing.",
    detail: [
      "Keep firing for eight seconds to go through speeds 1 to 4 into fifth gear, Full De-transition.",
      "It uses a cell and then has to cool down. Leave your vehicle first.",
    ],
  },
  {
    icon: "Slice",
    name: "Switch weapon",
    key: "Q / 2; 1 for rifle",
    touch: "Tap the small weapon-switch icon beside the loadout.",
    detail: [
      "This swaps your current and secondary weapons. Walk over equipment to collect it.",
      "Press the icon of the weapon in your hands to go through your loaded heavy weapons.",
      "When a weapon is empty, Rovan takes another loaded one, and finally the rifle, which never runs out.",
    ],
  },
  {
    icon: "Pause",
    name: "Pause & menu",
    key: "Esc / P",
    touch: "Tap pause in the top corner.",
    detail: [
      "The menu leads to Controls & Settings, with the audio and touch settings, and to Save & Return.",
      "Mission time stops while it is open.",
    ],
  },
];
