import { wallStunSeconds } from "../../../combat/enemies/intents";
import { fuelDrumConfig } from "../../../combat/hazards/fuel-drums";
import { hazardTable } from "../../../combat/hazards/hazard-sites";
import { milestoneKills } from "../../../combat/supplies/milestones";
import { holyChainTiers } from "../../../combat/vehicles/holy-chain";
import { tiers } from "./numbers";

const { wreck, power: cabinet } = hazardTable;
const [power, rate, morePower, moreRate] = milestoneKills.map((count) => count.toLocaleString("en-US"));

/** What the street can throw at Rovan, and what it can throw back. */
export const fieldGuide = [
  {
    name: "Building operations",
    detail:
      "In new stories, enter the mint doorway on foot. Inside you fight in first person, climb the stairs and use a scoped rifle from the roof. The street waits for you. If Rovan falls, try again from the building's checkpoint.",
  },
  {
    name: "Elimination milestones",
    detail: `${power} and ${morePower} kills in one district give +12% damage each. ${rate} and ${moreRate} give +10% fire rate and a full shield each. POWER UP announces them, once per district, and a fresh game starts the count again.`,
  },
  {
    name: "Doorway counters",
    detail:
      "With simple controls and alley finishes on, up to two infected per district lunge from a doorway. Rovan counters while the street holds still for 2.8 to 3.4 s. He is safe, and keeps his gun and its rounds.",
  },
  {
    name: "Emberwake / holy chain",
    detail: `On the blessed bike a gold chain lashes nearby heavies. It reaches ${tiers(holyChainTiers, "range")} m, hits for ${tiers(holyChainTiers, "damage")} and returns every ${tiers(holyChainTiers, "cooldown")} s, by district. It spares your allies.`,
  },
  {
    name: "Fuel-bearing wrecks",
    detail: `Two marked wrecks still hold fuel. Shoot or blast one: after a ${wreck.fuse} s warning it bursts over ${wreck.radius} m and leaves fire on the ground. Each works once per district. Walls stop the blast. No ride or ammunition comes out.`,
  },
  {
    name: "Electrical cabinets",
    detail: `Shoot or blast the blue cabinet. After ${cabinet.fuse} s a ${cabinet.radius} m pulse hurts the infected and staggers the ordinary ones. It works once, stops at walls and is safe for you and your allies.`,
  },
  {
    name: "Shop alarm shutters",
    detail:
      "Break a marked shutter and its alarm rings for 6 s. Up to six nearby walkers or runners go to investigate; nobody new arrives. It works once. Heavies and infected under the Warden's orders ignore it.",
  },
  {
    name: "Wobbin / target link",
    detail:
      "Once Wobbin's first phrase is decoded, hit a nearby enemy while he visits. A gold mark shows his choice, and 0.65 s later a stronger laser tracks it. It works once per visit and costs him two attacks. Walls block it.",
  },
  {
    name: "Sustained reinforcements",
    detail:
      "The horde keeps coming after a wave's target is met. Finish the assigned missions, then face the Cycler. After heavy damage the pressure eases for a moment, and heavies never arrive all at once.",
  },
  {
    name: "Street fuel drums",
    detail: `Three hits light a drum while six infected are near it. Without a crowd the fuse goes out. Its orange ${fuelDrumConfig.radius} m blast hurts Rovan too, burns on for 5.6 s and dents the drums beside it. Eight drums, no refills.`,
  },
  {
    name: "Oskid / Shelf Kick",
    detail:
      "From wave 3 on. Sidestep the cone of his kick: a miss leaves him open to +25% weapon damage for 1.1 s. Let him kick the northern stock rack and he breaks open a footpath, marked amber. Once per district.",
  },
  {
    name: "Dorno Pretzel / The Cycler",
    detail:
      "A slam that misses exposes him to +25% damage for 0.8 s. Below a third of the Cycler's health an amber second wave follows each slam after 1.4 s. His final stand loads your rockets and marks a medkit.",
  },
  {
    name: "Mini Cycler",
    detail:
      "A heavy with one eye, never more than one at a time. While he winds up, the cyan arc behind him gives +25% weapon damage within 10 m. If his red slam misses, he is exposed for 0.8 s. The two bonuses never stack.",
  },
  {
    name: "Skarns",
    detail: `Sidestep these chargers. A miss exposes them for 0.95 s; running into a wall staggers them for ${wallStunSeconds} s. The cyan ring means +25% weapon damage. Vehicles, support and divine power get no bonus.`,
  },
  {
    name: "Plague Carrier",
    detail: "He spits a green glob into the circle that he marks. The splash hits once and leaves no pool.",
  },
  {
    name: "Zumbi",
    detail:
      "A pink circle fills while he calls for reinforcements. Concentrated weapon fire silences him: SILENCED means that nobody comes from that call. He may try again.",
  },
  {
    name: "Simcoe Grumbalo",
    detail:
      "The armored shield carrier. His amber arc halves what hits him from the front. He turns slowly, so get around him for full damage. Piercing shots ignore the shield.",
  },
  {
    name: "The Warden",
    detail:
      "Until he is home, he leads the horde. He never attacks, and no shot can touch him. In new stories he is sighted in Ironworks and Port Dover. Blackwater holds the prototype of a cure, and Turkey Point the way to bring him home.",
  },
] as const;
