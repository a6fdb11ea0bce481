import { homeRoleLabels, mergeHomeContacts, rescuedRoles } from "../../core/progress/home-contacts";
import type { PlayerProfile } from "../../core/progress/profile";
import { mergeRecordIds } from "../../core/progress/street-records";
import type { RunState } from "../../core/run-state";
import { missionChecklist } from "../../missions/framework";
import { knownMissions } from "../../missions/guidance/guidance";
import { campaignSummary, type WardenCampaign } from "../../missions/warden/campaign";

export const callSign = "EMBERWAKE";

/** Where one thread of the story stands, with the run's progress counted before the profile knows of it. */
export interface StoryStatusCard {
  id: "home" | "wobbin" | "warden" | "afterlight" | "mission";
  title: string;
  status: string;
  detail: string;
}

type Line = Pick<StoryStatusCard, "status" | "detail">;

const wobbinDetails = [
  "Wobbin is trying to communicate. The rescue radio has not decoded his message yet.",
  "One fragment is clear: Stack hands. The rest of Wobbin's message is still breaking through.",
  "Wobbin was built by the Warden before the infection. His unfinished signals are personal.",
] as const;
const workOrderDetail =
  "Before Dem-T, the Warden had a little dog named Wobbin. He built his AI friend to keep that kindness alive. Stack hands.";

type Progress = (profile: PlayerProfile, run?: RunState) => boolean;

const isCured: Progress = (profile, run) => profile.wardenCure === "cured" || run?.wardenCure?.phase === "complete";

/** The Warden's older story, from its end: the first step that has been taken tells where it stands. */
const wardenSteps: readonly (Line & { reached: Progress })[] = [
  {
    reached: isCured,
    status: "CURE CONFIRMED",
    detail:
      "His treatment worked. His command over the infected does not define who he is anymore. Wobbin has his maker back.",
  },
  {
    reached: (profile, run) => profile.wardenRecovery === "evacuated" || run?.wardenRecovery?.phase === "complete",
    status: "HOME / NOT YET CURED",
    detail: "Rovan brought him home alive. The treatment still has to be completed; rescue alone is not a cure.",
  },
  {
    reached: (profile, run) => profile.wardenTreatment === "prepared" || run?.treatment?.phase === "complete",
    status: "TREATMENT PREPARED",
    detail: "The treatment is ready. Rovan and Wobbin still have to bring the Warden home alive.",
  },
  {
    reached: (profile, run) => profile.wardenArchive === "decoded" || run?.research?.phase === "complete",
    status: "ARCHIVE DECODED",
    detail: "The archive reached the rescue network. The Blackwater medic still needs to prepare the treatment.",
  },
  {
    reached: (profile, run) => profile.wardenArchive === "carrying" || run?.research?.phase === "uplink",
    status: "ARCHIVE RECOVERED",
    detail: "Rovan has the archive. Its contents still need to reach the rescue network.",
  },
];
const unresolved: Line = {
  status: "UNRESOLVED",
  detail: "The Warden commands the infected. His recovery is a story lead, not a completed rescue.",
};

function campaignStatus({ cured, located, prototype, signal }: WardenCampaign): string {
  if (cured) return "CURE CONFIRMED";
  if (located) return "TURKEY POINT / FINAL RESCUE";
  if (prototype) return "PROTOTYPE / WARDEN STILL MISSING";
  return signal ? "MAKER SIGNAL RECOGNIZED" : "THE HIDDEN COMMAND";
}

function homeCard({ homeContacts }: PlayerProfile, run?: RunState): StoryStatusCard {
  const home = mergeHomeContacts(homeContacts, run && rescuedRoles(run));
  const title = "The people back home";
  if (home.length === 0) {
    return {
      id: "home",
      title,
      status: "STILL OUT THERE",
      detail: "No one has checked in at shelter yet. The rescue network is still listening.",
    };
  }
  const names = home.map((role) => homeRoleLabels[role]).join(", ");
  return {
    id: "home",
    title,
    status: "CONFIRMED SAFE",
    detail: `${names}. Back at shelter, helping keep the rescue network alive.`,
  };
}

function wobbinCard({ wobbinDecoded = 0, memories }: PlayerProfile, run?: RunState): StoryStatusCard {
  const decoded = Math.max(wobbinDecoded, run?.companion?.decoded ?? 0);
  const knowsWorkOrder = mergeRecordIds(memories, run?.memories).includes("velloran-work-order");
  return {
    id: "wobbin",
    title: "Wobbin / A little friend",
    status: `${decoded}/3 SIGNAL FRAGMENTS`,
    detail: knowsWorkOrder ? workOrderDetail : wobbinDetails[Math.min(decoded, 2)],
  };
}

function wardenCard(profile: PlayerProfile, run?: RunState): StoryStatusCard {
  const campaign = run?.wardenCampaign ?? profile.wardenCampaign;
  const { status, detail } = campaign
    ? { status: campaignStatus(campaign), detail: campaignSummary(campaign) }
    : (wardenSteps.find(({ reached }) => reached(profile, run)) ?? unresolved);
  return { id: "warden", title: "The Warden", status, detail };
}

function afterlightCard(profile: PlayerProfile, run?: RunState): StoryStatusCard {
  const mapped = profile.afterlight === "mapped" || run?.afterlight?.phase === "complete";
  const line = mapped
    ? {
        status: "PORT DOVER LEAD",
        detail: "Three readings point toward Port Dover. This is a lead, not proof that the wider outbreak is cured.",
      }
    : {
        status: "SIGNAL UNTRACED",
        detail: "His maker is home, but Dem-T is still spreading. The next signal may explain why.",
      };
  return { id: "afterlight", title: "Afterlight", ...line };
}

function districtDetail(run: RunState, next?: string): string {
  if (next) return `Unfinished: ${next}. Clearing waves does not finish this rescue work.`;
  return run.bossDefeated
    ? "The assigned work and the Cycler are finished. This district is secured."
    : "All assigned work is finished. The Cycler is still the final threat.";
}

function districtCard(run: RunState): StoryStatusCard {
  const tasks = missionChecklist(run);
  const open = tasks.filter(({ done }) => !done);
  const next = knownMissions(run).at(0) ?? open.at(0);
  return {
    id: "mission",
    title: "This district",
    status: `${tasks.length - open.length}/${tasks.length} ASSIGNED TASKS`,
    detail: districtDetail(run, next?.title),
  };
}

export function storyStatusCards(profile: PlayerProfile, run?: RunState): StoryStatusCard[] {
  return [
    homeCard(profile, run),
    wobbinCard(profile, run),
    wardenCard(profile, run),
    ...(isCured(profile, run) ? [afterlightCard(profile, run)] : []),
    ...(run && run.phase !== "ready" ? [districtCard(run)] : []),
  ];
}
