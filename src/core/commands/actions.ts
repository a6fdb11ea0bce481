import { isOneOf } from "../saves/fields";

/** Commands in the street, from keys and HUD buttons. */
const fieldActions = [
  "lure",
  "cycle-weapon",
  "context",
  "transitioner",
  "rifle",
  "secondary",
  "dodge",
  "grenade",
  "bomb",
  "helicopter",
  "plane",
  "vehicle",
  "breach-enter",
] as const;
export type FieldAction = (typeof fieldActions)[number];

const runActions = [
  "difficulty",
  "select-district",
  "new-game",
  "deploy",
  "continue",
  "pause",
  "resume",
  "upgrade",
  "restart",
  "restart-confirm",
  "cancel-restart",
  "next-district",
  "save-game",
  "save-exit",
  "home",
  "exit-game",
] as const;

/** Orders given while paused, which resume the run. */
const pauseActions = ["track-objective", "support-menu", "dismount-menu", "lure-menu", "equip-reserve"] as const;

const panelActions = [
  "settings",
  "guide",
  "field-tab",
  "armory",
  "story",
  "story-tab",
  "story-entry",
  "garage",
  "garage-room",
  "garage-bench",
  "garage-map",
  "community",
  "victory-card",
  "close-panel",
] as const;

const practiceActions = ["practice", "counterplay", "practice-next", "practice-exit"] as const;
const filmActions = ["replay-intro", "replay-departure", "replay-coastal", "replay-story"] as const;
const settingActions = ["setting", "sound", "test-audio", "fullscreen"] as const;

export type RunAction = (typeof runActions)[number];
export type DeployAction = Extract<RunAction, "deploy" | "restart" | "next-district">;
export type PauseAction = (typeof pauseActions)[number];
export type PanelAction = (typeof panelActions)[number];
export type PracticeAction = (typeof practiceActions)[number];
export type FilmAction = (typeof filmActions)[number];
export type SettingAction = (typeof settingActions)[number];

const actionNames = [
  ...fieldActions,
  ...runActions,
  ...pauseActions,
  ...panelActions,
  ...practiceActions,
  ...filmActions,
  ...settingActions,
];

/** Every command that the player can give the game. */
export type ActionName = (typeof actionNames)[number];

export type ActionCallback = (name: ActionName, value?: string) => void;

export function isActionName(value: unknown): value is ActionName {
  return isOneOf(value, actionNames);
}
