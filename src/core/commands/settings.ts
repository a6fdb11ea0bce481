import type { WrackfenGame } from "../game";
import { freshSupportClocks } from "../lifecycle";
import { isKeyOf, isOneOf } from "../saves/fields";
import { changeSetting, type GameSettings, settingChoices, settingRanges } from "../saves/settings";
import type { SettingAction } from "./actions";
import { type Command, parseNumber } from "./command";

/** Set elsewhere: on the start screen, and inside a building. */
const notInPanel: readonly (keyof GameSettings)[] = ["difficulty", "fpsSensitivity", "fpsFov", "fpsBob"];

/** What must follow at once when a setting was taken. */
const followUps: Partial<Record<string, Command>> = {
  quality: ({ graphics }) => graphics.resize(),
  cameraDistance: ({ graphics }) => graphics.resize(),
  dialogueCaptions: ({ ui }) => ui.combatCaption(null),
  haptics({ settings, haptics }) {
    if (!settings.haptics) haptics.stop();
  },
  controlMode(game) {
    Object.assign(game, freshSupportClocks);
    game.ui.showSettings(game.state.phase, "input");
  },
} satisfies Partial<Record<keyof GameSettings, Command>>;

/** A control's text in the form of its setting. */
function readValue(key: string, text: string): unknown {
  if (key === "quality") return text === "low" ? "low" : "high";
  if (isKeyOf(key, settingChoices)) return text;
  return isKeyOf(key, settingRanges) ? parseNumber(text) : text === "true";
}

function saveAndSound(game: WrackfenGame): void {
  if (!game.saves.saveSettings(game.settings)) game.ui.saveStatus(true);
  game.audio.update();
  game.ui.soundIcon();
}

function applySetting(game: WrackfenGame, keyAndText = ""): void {
  const [key, text = ""] = keyAndText.split(":");
  if (key === "controlMode" && game.practice) return;
  if (!isOneOf(key, notInPanel) && changeSetting(game.settings, key, readValue(key, text))) followUps[key]?.(game);
  game.input.reset();
  game.ui.controlLayout();
  saveAndSound(game);
}

function toggleSound(game: WrackfenGame): void {
  game.settings.sound = !game.settings.sound;
  saveAndSound(game);
}

function testAudio({ audio, ui }: WrackfenGame): void {
  audio
    .unlock()
    .then(() => audio.notify())
    .catch(() => ui.toast("AUDIO UNAVAILABLE"));
}

function toggleFullscreen({ page, ui }: WrackfenGame): void {
  const request = page.isFullscreen ? page.exitFullscreen() : page.requestFullscreen();
  request.catch(() => ui.toast("FULLSCREEN UNAVAILABLE"));
}

export const settingCommands: Record<SettingAction, Command> = {
  setting: applySetting,
  sound: toggleSound,
  "test-audio": testAudio,
  fullscreen: toggleFullscreen,
};
