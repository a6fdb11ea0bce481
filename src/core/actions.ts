/** Commands in the street, from keys and HUD buttons. */
export type FieldAction =
  | "lure"
  | "cycle-weapon"
  | "context"
  | "transitioner"
  | "rifle"
  | "secondary"
  | "dodge"
  | "grenade"
  | "bomb"
  | "helicopter"
  | "plane"
  | "vehicle"
  | "breach-enter";

type RunAction =
  | "difficulty"
  | "select-district"
  | "new-game"
  | "deploy"
  | "continue"
  | "pause"
  | "resume"
  | "upgrade"
  | "restart"
  | "restart-confirm"
  | "cancel-restart"
  | "next-district"
  | "save-game"
  | "save-exit"
  | "home"
  | "exit-game";

/** Orders given while paused, which resume the run. */
type PauseAction = "track-objective" | "support-menu" | "dismount-menu" | "lure-menu" | "equip-reserve";

type PanelAction =
  | "settings"
  | "guide"
  | "field-tab"
  | "armory"
  | "story"
  | "story-tab"
  | "story-entry"
  | "garage"
  | "garage-room"
  | "garage-bench"
  | "garage-map"
  | "community"
  | "victory-card"
  | "close-panel";

type PracticeAction = "practice" | "counterplay" | "practice-next" | "practice-exit";
type FilmAction = "replay-intro" | "replay-departure" | "replay-coastal" | "replay-story";
type SettingAction = "setting" | "sound" | "test-audio" | "fullscreen";

/** Every command that the player can give the game. */
export type ActionName =
  FieldAction | RunAction | PauseAction | PanelAction | PracticeAction | FilmAction | SettingAction;

export type ActionCallback = (name: ActionName, value?: string) => void;
