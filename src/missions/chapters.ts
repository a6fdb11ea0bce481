import { districts, rowAt } from "../core/tables";

export interface Chapter {
  title: string;
  objective: string;
  briefing: string;
  ending: string;
}

export const storyChapters: readonly Chapter[] = [
  {
    title: "THE ROAD HOME",
    objective: "OPEN THE EVACUATION ROUTE",
    briefing:
      "Families are trapped beyond Riverside, bags packed, listening for engines. The rescue convoy can't move until the streets are clear, and the infected are closing in. Rovan goes first.",
    ending:
      "The convoy rolls through Riverside with every seat taken. One survivor holds it up just long enough to pass Rovan a lead: Ironworks has the amplifier that could stop the infection from spreading.",
  },
  {
    title: "BUILD THE CURE",
    objective: "RECOVER THE AMPLIFIER",
    briefing:
      "The five-speed de-transitioner can neutralize the infection in what the horde leaves behind, but it only reaches as far as Rovan can aim. Somewhere inside Ironworks sits an experimental amplifier. With that, one man's weapon becomes a rescue plan.",
    ending:
      "The amplifier leaves Ironworks wrapped in a welder's coat, dented and still humming. All it needs now is height. Blackwater has the last working broadcast tower, and from there the de-transition protocol can reach every shelter.",
  },
  {
    title: "A SIGNAL FOR EVERYONE",
    objective: "SECURE THE BROADCAST TOWER",
    briefing:
      "The last broadcast tower still blinks over Blackwater, and the Cycler stands between it and Rovan. In every shelter someone is sitting up beside a radio. One clear signal could let them all halt the outbreak.",
    ending:
      "The Cycler falls and the protocol goes out. One by one the shelters answer, and the network begins to bring the world back. Rovan promised that nobody gets left behind. The promise holds.",
  },
  {
    title: "THE HARBOR SIGNAL",
    objective: "REOPEN THE PORT DOVER EVAC ROUTE",
    briefing:
      "The cure protocol went out, but Port Dover never answered. Its rescue boats lie dark on the water with their crew still aboard. They need the harbor relay back, and a safe street to come ashore on.",
    ending:
      "Deck lights come on across the harbor, and the boats carry the first families to safety. Rovan has barely sat down when the radio crackles again. A second distress signal, from Turkey Point.",
  },
  {
    title: "THE LAST SHORE",
    objective: "SECURE THE TURKEY POINT REFUGE",
    briefing:
      "The shelter at Turkey Point is surrounded. The people inside can hear the water from their beds. Clear one more road, and the lake can carry everyone home.",
    ending:
      "The refuge holds. Its doors open, and the children are first down to the sand. All along the lake the boats are coming back for everyone who is still waiting.",
  },
];

/** The same districts, as the search for the Warden tells them. */
const campaignChapters: readonly Chapter[] = [
  {
    title: "THE HIDDEN COMMAND",
    objective: "SAVE RIVERSIDE / FOLLOW THE SIGNAL",
    briefing:
      "Bring Rovan's brother Marrek to the field workshop, then get Corrick and Dakko home together. Someone is directing the infected. Wobbin keeps tilting his head at the interference, but he recognizes only fragments.",
    ending:
      "Marrek finished the repair, and Corrick and Dakko came home side by side. Wobbin won't settle: there is a pattern in the static, and he has heard it before. Ironworks may reveal who is directing the infected.",
  },
  {
    title: "HIS MAKER'S SIGNAL",
    objective: "RECOVER THE RESEARCH TRANSMITTER",
    briefing:
      "Get Corrick and the convoy out of Ironworks. Then recover the Warden's transmitter and send its notes through the uplink. Wobbin knows this work: it comes from the hand that built him.",
    ending:
      "The transmitter's notes point to a treatment trial at Blackwater. Wobbin plays the last entry twice, just to hear his maker's voice. The Warden is still infected, and still out of reach.",
  },
  {
    title: "A CHANCE, NOT A CURE",
    objective: "RESCUE DAKKO / PREPARE THE PROTOTYPE",
    briefing:
      "Rescue Dakko, then secure the field lab with both brothers. Corrick restores the power, Dakko prepares the stabilizer, and Rovan covers their crossing from the roof. It is not a cure, and the hidden commander is still out of reach, but it is a chance.",
    ending:
      "Both brothers are across, and Dakko carries the trial stabilizer inside his jacket. The man it was made for is still missing. To trace the Warden, Wobbin needs the shore memory from Port Dover.",
  },
  {
    title: "THE SHORE TRANSMISSION",
    objective: "OPEN THE HARBOR / LOCATE THE WARDEN",
    briefing:
      "Open the harbor evacuation route and recover Wobbin's shore memory. Take its frequency to the listening station. If his maker is still calling, that is where Wobbin will hear him.",
    ending:
      "The boats are clear. The shore memory unlocks one personal transmission, sent from Turkey Point and meant for Wobbin. Rovan has no cure yet, but at last he knows where the Warden is.",
  },
  {
    title: "BRING HIM HOME",
    objective: "BREAK THE COMMAND NETWORK / SAVE HIS MAKER",
    briefing:
      "Secure the refuge, disable the command relays and separate the Warden from his guards. Cover Wobbin while he reaches his maker. Defeat the Cycler, then get the Warden to Dakko's medical evacuation.",
    ending:
      "The Cycler falls. The Warden comes out alive, and Dakko stays with him until the treatment is done. Wobbin reaches for his maker's hand: “Stack hands.” The outbreak is not over, but one life is home.",
  },
];

const storyStatusLines: readonly string[] = [
  "The rescue network is listening for families still trapped in Riverside.",
  "The amplifier is still the priority. Keep the Ironworks rescue route open.",
  "The broadcast tower is the objective. The rescue network is still counting on Rovan.",
  "The Port Dover boats still need a clear evacuation route.",
  "The Turkey Point refuge still needs a clear road to the lake.",
];

/** The search for the Warden has neither amplifier nor tower. */
const campaignStatusLines: Partial<Record<number, string>> = {
  [districts.ironworks]: "Keep the Ironworks rescue route open.",
  [districts.blackwater]: "The rescue network is still counting on Rovan.",
};

export function chapterFor(district: number, campaign = false): Chapter {
  return rowAt(campaign ? campaignChapters : storyChapters, Math.floor(district));
}

export function districtStatusLine(district: number, campaign: boolean): string {
  return (campaign && campaignStatusLines[district]) || rowAt(storyStatusLines, district);
}
