import { allyConfig, wearSaved } from "../../../combat/allies/allies";
import { defenseConfig } from "../../../combat/allies/defense";
import { driverConfig } from "../../../combat/allies/driver";
import { lookoutConfig } from "../../../combat/allies/lookout";
import { shortcutConfig } from "../../../combat/hazards/service-alley";
import { difficulties, difficultyPresets } from "../../../core/waves/difficulty";
import { operationConfig, supplyPrize } from "../../../missions/field/operation";
import { relayConfig } from "../../../missions/field/relay";
import { detourConfig } from "../../../missions/field/salvage";
import { rescueConfig } from "../../../missions/kit/escort";
import { prizeLabel, questPrizeTable } from "../../../missions/prizes";
import { keeperReserve, stationConfig } from "../../../missions/rescues/brotherhood";
import { convoyConfig } from "../../../missions/rescues/convoy-road";
import { familyConfig } from "../../../missions/rescues/family";
import { rescueTaskConfig } from "../../../missions/rescues/rescue-task";
import { shopRescueConfig } from "../../../missions/rescues/shop-rescue";
import { afterlightConfig } from "../../../missions/warden/afterlight";
import { byDistrict } from "./numbers";
import type { ManualTopic } from "./topic";

const { workshop, power, shutter } = rescueTaskConfig;
const { name: storyName } = difficultyPresets.story;
const { shop, family, convoy } = questPrizeTable;
const resupplies = difficulties.map((level) => difficultyPresets[level].resupply).join(" / ");

export const nextStep: ManualTopic = {
  icon: "MapPin",
  name: "What should I do next?",
  text: [
    "Clear the wave, then choose an upgrade. Finish all five waves and every assigned mission, and the Cycler comes as your last opponent. Reaching a wave's target alone doesn't end the district: the horde keeps coming.",
    "MENU / Required Missions & Rewards lists the open work. TRACK & RESUME marks a route to it.",
    "Anyone following you comes first. If they fall behind, go back, clear the infected around them, and walk to the green EVAC together.",
    "The rifle never runs dry. When your other guns run low, a nearby weapon that you can reach gets a marker. One that is far off or blocked never replaces the mission's route. In the final fight a few machine-gun crates still arrive.",
  ],
};

/** Between the support guide and the missions, in the order in which a player meets them. */
export const earlyTopics: readonly ManualTopic[] = [
  {
    icon: "Bot",
    name: "Wobbin and the Warden",
    text: [
      "Wobbin drops in for short visits. Once a visit, Rovan asks him for a favor: cover, protection for Marrek, or a marker on supplies. It needs no button and costs none of his battery.",
      "Until he is home, the Warden commands the infected. He can't be shot: decoding Wobbin's signal is the way to help him.",
      "Wobbin greets you and tilts his head. Once he knows who made him, he reaches out a hand, and after the cure he raises both. None of it refills his battery.",
    ],
  },
  {
    icon: "Bike",
    name: "Vehicles and Emberwake",
    text: [
      "A ride is one of the choices after a wave, and it is good for one trip: once you exit, it is gone. Armor and fuel run out.",
      "On the blessed bike, running out of either while you ride brings the divine rescue. Exiting the bike doesn't.",
    ],
  },
  {
    icon: "Trophy",
    name: "Scores & private contact",
    text: [
      "SCORES & CONTACT opens from the start, pause and result screens. Each difficulty has a weekly and an all-time board, ranked by score or by people rescued.",
      "You may submit a finished mission of at least 30 s under a public nickname. Nothing is posted automatically, and every score needs approval.",
      "CONTACT goes to the owner's private inbox. A reply address is optional and is never shown to others. A spam check and daily limits apply.",
      "The game and its saves work without the community, and without a connection.",
    ],
  },
  {
    icon: "Shield",
    name: "Shelters & power",
    text: [
      `From wave 3 each new deployment has one district operation. Follow the amber diamond, hold the battery or fuse clear for ${operationConfig.supplySeconds} s, then take it to the work site.`,
      `A shelter needs ${operationConfig.defendSeconds} s of fighting inside its ${operationConfig.defendRadius} m ring; enemies don't stop that clock. For power, hold the panel clear for ${operationConfig.repairSeconds} s. If you leave, what is done stays done.`,
      `The reward comes once: ${operationConfig.score} score, plus ${supplyPrize.grenades} grenade for a shelter or ${supplyPrize.rockets} rockets for power, up to what you can carry.`,
      "Port Dover relights its lighthouse and Turkey Point protects the ranger refuge. Older saved missions stay as they were.",
    ],
  },
  {
    icon: "Target",
    name: "Heavy attack tells",
    text: [
      "Orange labels name the attack. Sidestep a Skarn's charge and Oskid's kick, step out of slam rings, keep moving when acid flies, and interrupt Zumbi's call.",
      "Cyan EXPOSED and STAGGERED mark a real opening after a miss.",
    ],
  },
  {
    icon: "Save",
    name: "Save, continue & new game",
    text: [
      "SAVE GAME saves your mission without leaving it. SAVE & RETURN saves it and takes you to base. RESUME SAVED RUN picks up where you left off.",
      "A save ends with its mission. If Rovan falls in the street, the district starts over at wave 1.",
      "DEPLOY starts a new mission in the chosen district. RESTART MISSION starts the current one again; discoveries and rescued people stay.",
      "NEW GAME starts the whole story over. Only your audio, control and accessibility settings survive it.",
      "Saves stay on this device. They are not synchronized.",
    ],
  },
];

/** Told only to those who have cured the Warden. */
export const afterlightTopic: ManualTopic = {
  icon: "Radio",
  name: "Afterlight",
  text: [
    `After the cure the workshop has a request for your next new mission, from wave 2 on. On foot, hold each of three violet cases clear for ${afterlightConfig.scanSeconds} s, then the antenna for ${afterlightConfig.uplinkSeconds} s.`,
    `It pays ${afterlightConfig.score.toLocaleString("en-US")} score and one air strike. You can hold ${afterlightConfig.planeCap}; an extra one becomes ${afterlightConfig.overflow} score.`,
    "Wobbin and the Warden follow a new lead near Port Dover. The outbreak itself is not cured.",
  ],
};

export const lateTopics: readonly ManualTopic[] = [
  {
    icon: "Volume2",
    name: "Noise decoys",
    text: [
      "You have two throws in each district, from MENU or with N. Up to eight nearby walkers or runners go to investigate for eight seconds.",
      "Heavies, infected who are already attacking and those under the Warden's orders ignore it.",
    ],
  },
  {
    icon: "ClipboardList",
    name: "Required missions & rewards",
    text: [
      "MENU lists open missions first. TRACK shows the route, the next step and the prize. Anyone following you comes first.",
      `The shopkeeper brings ${prizeLabel("shop")} and ${shopRescueConfig.score} score, the family ${prizeLabel("family")} and ${familyConfig.score.toLocaleString("en-US")}, the convoy ${prizeLabel("convoy")} and ${convoyConfig.score.toLocaleString("en-US")}. Each pays once a run, automatically.`,
      `These prizes fill your stock up to ${shop.cap} grenades, ${family.cap} bombs or ${convoy.cap} gunships. An extra one becomes ${shop.score}, ${family.score} or ${convoy.score} score.`,
      "Rescues completed in an older save don't refill supplies. A green relief banner (the open stockroom, the family together, the parked evacuation truck) marks a finished rescue. It is neither a pickup nor a safe zone.",
    ],
  },
  {
    icon: "HeartHandshake",
    name: "Rescued allies",
    text: [
      `The mechanic reinforces your next earned ride: ${wearSaved}% less armor wear from everything. One ride a mission; no fuel, refill or free vehicle.`,
      `The medic has one dressing. If Rovan is on foot and a hit leaves him at ${100 * allyConfig.critical}% health or less, he gets ${allyConfig.heal} HP and ${allyConfig.grace} s of protection. It never revives him.`,
      "The engineer opens the convoy's route.",
      "Each is ready again when a new mission starts; resuming one refills nothing. FIELD ALLIES in MENU shows who is ready.",
    ],
  },
  {
    icon: "Shield",
    name: "Mission difficulty",
    text: [
      `Choose Story, Survival or Overrun before you deploy. Survival is the standard. ${storyName} eases the pressure and the hits that you take; Overrun raises both.`,
      `Supplies arrive every ${resupplies} s when you need them, with the same limit on how many can lie in the street.`,
      "Your guns' damage, the enemies' health, warnings, prizes and vehicle unlocks don't change. Both control modes work with every level, and a saved mission keeps its own.",
    ],
  },
  {
    icon: "Bot",
    name: "A familiar little friend",
    text: [
      "In a quiet moment the Warden may turn to Wobbin.",
      "After his cure you find them both at the garage's workbench.",
    ],
  },
  {
    icon: "Binoculars",
    name: "Rooftop lookout",
    text: [
      "Save the stockroom's owner, and from wave 3 on a lookout covers you from a roof in view when infected are near.",
      `Stay on foot within ${lookoutConfig.reach} m of him. He picks targets within ${lookoutConfig.near} m of you, large ones first: a mint diamond marks the next one, then his shot leaves a trail from the roof.`,
      `He has ${lookoutConfig.rounds} shots a mission. Each does ${byDistrict(lookoutConfig)} damage by district, before armor. Walls block them, and he never aims at the Warden.`,
      "He pauses while you ride and during a divine rescue. Continuing a mission never refills his shots.",
    ],
  },
  {
    icon: "CarFront",
    name: "Rescue driver",
    text: [
      "Escort the Ironworks convoy home, and a rescue driver sweeps the street for you once, in that mission and in each new one. Continuing a mission never brings him back.",
      "From wave 3 on, when you are on foot near a clear main street, he waits until several infected stand in his lane.",
      `A horn and mint arrows on the road warn ${driverConfig.warning} s before the car moves. It hits up to ${driverConfig.hits} infected, once each, for ${byDistrict(driverConfig)} damage by district, before armor.`,
      "He brakes for you, Wobbin, survivors, the Warden and anything in the way, and leaves after one pass. On the map the dashed mint line is his lane and the square is his car.",
    ],
  },
  {
    icon: "ClipboardList",
    name: "Finishing a district",
    text: [
      "Five waves, every assigned mission, then the Cycler.",
      "A wave's target is a milestone. It doesn't limit how many infected come.",
    ],
  },
  {
    icon: "Package",
    name: "Low ammunition",
    text: [
      "The rifle never runs out. Guns and medkits that you leave behind don't expire.",
      "When your heavy weapons run low, some ammunition is delivered, even while your machine gun is loaded. From Blackwater's wave 3 on it is mostly plasma and rockets.",
      "When you have no cells left, one for the 5-speed arrives every 3 minutes, or every 2 min 30 s from Ironworks' wave 2 on.",
      "In later stages, when your shield is low, a marked shield can arrive after 2 minutes, then every 80 / 96 / 112 s on Story / Survival / Overrun.",
      "When the Cycler arrives you get 8 rockets in hand, 180 machine-gun rounds and a marked medkit.",
    ],
  },
  {
    icon: "Zap",
    name: "Engineer street grid",
    text: [
      `Save the engineer in Ironworks and he wires up a street for you, in that mission and in each new one. The grid holds ${defenseConfig.charges} discharges.`,
      `From wave 3 on, lead a group into the blue circle on the map while you are near it on foot. After a ${defenseConfig.warning} s amber warning it hits up to ${defenseConfig.targets} infected within ${defenseConfig.radius} m for ${byDistrict(defenseConfig)} damage by district.`,
      `It recharges for ${defenseConfig.cooldown} s. Walls block it, and it harms neither your side nor the Warden.`,
    ],
  },
  {
    icon: "Package",
    name: "Salvage detour",
    text: [
      `Required from wave 4. Hold the cache clear for ${detourConfig.seconds} s on foot. Its alarm draws up to ${detourConfig.limit} nearby infected for ${detourConfig.alarm} s.`,
      `Each district has one cache: ${detourConfig.machinegun} machine-gun rounds, ${detourConfig.rocket} rockets and ${detourConfig.score} score.`,
    ],
  },
];

export const rescueTopics: readonly ManualTopic[] = [
  {
    icon: "Truck",
    name: "Last transport out",
    text: [
      "In Ironworks, from wave 4 on, once the engineer has opened the shutter.",
      `Stay within ${convoyConfig.tether} m of the amber transport. At the barrier, hold the panel clear for ${convoyConfig.gateSeconds} s; with Wobbin beside you it takes half as long. Then secure the green exit for ${convoyConfig.seconds} s.`,
      `It brings ${convoyConfig.score.toLocaleString("en-US")} score, one gunship, and six people to safety.`,
    ],
  },
  {
    icon: "Users",
    name: "Brothers / A way home",
    text: [
      `Marrek is Rovan's brother. Bring him to the field workshop and cover his ${workshop} s repair. His reserve gives an earned bike ${keeperReserve.armor} armor back, once, when it is about to break. It never refuels, and never replaces the divine rescue.`,
      `Corrick and Dakko won't leave without each other. Meet both orange markers and reach the green EVAC, then cover Corrick as he restores the power and Dakko as he treats survivors, ${familyConfig.seconds} s each.`,
      `Corrick's blue street grid holds two discharges. In Port Dover and Turkey Point, Dakko's station, marked with a mint cross, heals up to ${allyConfig.heal} HP if you are on foot below ${100 * stationConfig.need}% health. It uses the same single dressing as his automatic aid.`,
      "In Blackwater's building, restore Corrick's power panel and run Dakko's three lab cycles. From the roof, clear the four marked threats while the brothers cross below. Then collect the sealed stabilizer and go back down. The scoped rifle's case holds 12 rounds.",
      "The people you have rescued, and their notes, are in the garage; their records are in the story library.",
    ],
  },
  {
    icon: "HeartHandshake",
    name: "Survivor rescue",
    text: [
      "From wave 3 on. Enter the orange ring on foot, clear the infected around it and follow the objective on the map. When someone stops, go back for them.",
      `Riverside: cover Marrek for ${workshop} s at the green field workshop (an older save keeps its ${power} s power repair). Ironworks: cover Corrick's shutter repair for ${shutter} s.`,
      "Blackwater: carry the blue trauma case with Dakko, then hold the green EVAC together for 4 s. Port Dover: cover the 5 s harbor gate repair. Turkey Point: cover the refuge's 6 s power repair.",
      "Wobbin can briefly help. Work pauses while infected are near, and what is done stays done.",
      `Required once in each district, without a deadline. It pays ${rescueConfig.score} score times the district's number, and up to ${rescueConfig.health} health.`,
    ],
  },
];

export const alleyTopic: ManualTopic = {
  icon: "Bot",
  name: "Wobbin / Service alleys",
  text: [
    `Once his first phrase is translated, a visiting Wobbin can repair a sealed alley's panel. Cover him on foot for ${shortcutConfig.seconds} s.`,
    "The repair costs him battery. Danger pauses the work, but progress is kept. An open alley stays open for the run.",
  ],
};

export const relayTopic: ManualTopic = {
  icon: "Radio",
  name: "Friendly drone / Rescue relay",
  text: [
    "This little drone belongs to the rescue network. It is neither a weapon nor a ride.",
    `From wave 2 on, hold its ring clear for ${relayConfig.seconds} s. Your first step inside opens the connection for ${relayConfig.deadline} s.`,
    "Infected pause the link, and you may leave to regroup. If it fails, try again: what is done stays done.",
    `Once in each district it brings one gunship, up to ${relayConfig.health} health and ${relayConfig.shield} shield.`,
  ],
};

export const loadoutTopic: ManualTopic = {
  icon: "Backpack",
  name: "Weapon loadout",
  text: [
    "Press the weapon icon to cycle through your loaded guns. Each keeps its own ammunition. While a heavier one is loaded, the shotgun and a rifle without a kit are left out.",
    "With simple controls, loaded guns take turns. When the Cycler is in view, plasma and rockets come first; flames are for what is close.",
    "A weapon that you choose yourself stays for 12 s. Stopping a charged 5-speed costs its cell.",
    "With simple controls the 5-speed takes its turn, too. Only the last cell is saved: for the Cycler, for danger up close at critical health, and for when you are surrounded without a shield.",
  ],
};
