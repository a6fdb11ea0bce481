import type { GameUi } from "../src/interface/ui";

/** Shows tracker, caption and toast at once. Runs in the page, so it may use nothing from outside itself. */
export function crowdHud(ui: GameUi): void {
  const target = { x: 30, z: -20 };
  const points = [{ x: 0, z: 5 }, { x: 0, z: -20 }, target];
  const detail = "Stay inside the ring until the link holds. Infected nearby jam the signal.";
  ui.updateRescue(
    { marker: "relay", step: "meet", title: "Reach the radio relay", detail, target, distance: 39, progress: null },
    { x: 2000, y: 0 },
    undefined,
    { points, marker: "relay", distance: 55 },
    "1 gunship / up to 25 HP + 35 shield / 350 score",
  );
  ui.combatCaption(
    "rescue-ready",
    0,
    "Rovan, there are people alive in this district. Clear a way and bring them home.",
  );
  ui.toast("FINAL STAND / RESERVES LOADED / MEDKIT MARKED", 1, "reward");
}
