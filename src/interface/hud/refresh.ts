import { bossArrivalConfig, isBossLastStand } from "../../combat/enemies/boss";
import { planarDistance } from "../../core/geometry";
import { killQuota, type RunState } from "../../core/run-state";
import type { ScreenPoint } from "../../core/services/graphics";
import { districtSpec } from "../../core/tables";
import { relayConfig, relayStatus } from "../../missions/field/relay";
import { areWavesDone, missionStatus } from "../../missions/framework";
import { isMotionReduced } from "../../platform/window";
import type { GameUi } from "../ui";
import { setAttributeIfChanged, setDataIfChanged, setLabelIfChanged } from "../writers";
import { showActionButtons, showAirButtons } from "./action-buttons";
import { clockText, divineStatus, groupedCount, hudMeters, type MeterReading, secondsText, twoDigits } from "./meters";
import { aimArrow, windowCentre } from "./pointers";
import { fadeFlash } from "./red-edge";
import { stageLabel } from "./stage-label";
import { clearCrowdedToast } from "./toasts";
import { showWeaponPanel } from "./weapon-panel";

const bossTitles = { arrival: "CYCLER / INBOUND", battle: "THE CYCLER", "last-stand": "CYCLER / LAST STAND" } as const;
const swell = {
  scale: 1.3,
  time: 100, // ms
} as const;

interface BossReading {
  stage: keyof typeof bossTitles;
  fraction: number;
  value: string;
}

export function bossReading({ bossArrival, zombies }: RunState): BossReading | undefined {
  if (bossArrival) {
    const { time } = bossArrival;
    const value = time > 0 ? secondsText(time) : ""; // he may still wait for infected to walk off his mark
    return { stage: "arrival", fraction: 1 - time / bossArrivalConfig.arrival, value };
  }
  const boss = zombies.find((enemy) => enemy.kind === "boss");
  if (!boss) return;
  const hp = Math.max(0, boss.hp);
  const stage = isBossLastStand(boss) ? "last-stand" : "battle";
  return { stage, fraction: hp / boss.maxHp, value: groupedCount(Math.ceil(hp)) };
}

function showBossBar(ui: GameUi, reading: BossReading | undefined): void {
  ui.show("boss-hud", reading !== undefined);
  if (!reading) return;
  setDataIfChanged(ui.el("boss-hud"), "stage", reading.stage);
  ui.text("boss-title", bossTitles[reading.stage]);
  ui.fill("boss-fill", reading.fraction);
  ui.text("boss-value", reading.value);
}

/** The wave's count swells with every kill. */
function showWaveKills(ui: GameUi, count: string): void {
  if (!ui.text("wave-counter", count) || isMotionReduced(ui.settings)) return;
  ui.el("wave-counter").animate({ scale: [1, swell.scale, 1] }, swell.time);
}

function showWaveReadout(ui: GameUi, run: RunState): void {
  const { short, next, remaining } = missionStatus(run, ui.leadsTo);
  const quota = killQuota(run.district, run.wave);
  ui.text("wave-name", `WAVE ${run.wave + 1}/${districtSpec(run.district).quotas.length}`);
  // The last wave goes on until the missions are done.
  if (areWavesDone(run)) ui.text("wave-counter", short);
  else showWaveKills(ui, `${run.waveKills}/${quota}`);
  setAttributeIfChanged(ui.el("wave-counter"), "title", `${remaining} infected left in this wave`);
  ui.fill("wave-fill", run.waveKills / quota);
  ui.text("district-label", stageLabel(run));
  setAttributeIfChanged(ui.el("district-label"), "title", `${short} / ${next}`);
  ui.text("sector-number", twoDigits(run.district + 1));
  ui.text("clock", clockText(run.time));
  ui.text("total-kills", `${groupedCount(run.kills)} ELIMINATED`);
}

export function vital(this: GameUi, prefix: "hp" | "shield", reading: MeterReading): void {
  const meter = this.el(`${prefix}-meter`);
  this.text(`${prefix}-label`, reading.label);
  this.text(`${prefix}-value`, reading.value);
  this.fill(`${prefix}-fill`, reading.fraction);
  setDataIfChanged(this.el(`${prefix}-row`), "low", String(reading.low));
  setAttributeIfChanged(meter, "aria-valuenow", String(reading.current));
  setAttributeIfChanged(meter, "aria-valuemax", String(reading.maximum));
  setAttributeIfChanged(meter, "aria-valuetext", reading.value);
}

function showVitals(ui: GameUi, run: RunState): void {
  const { primary, secondary } = hudMeters(run);
  ui.vital("hp", primary);
  ui.vital("shield", secondary);
  const divine = divineStatus(run);
  ui.show("divine-status", divine !== null);
  if (!divine) return;
  setDataIfChanged(ui.el("divine-status"), "state", divine.state);
  setLabelIfChanged(ui.el("divine-status"), divine.label);
  ui.text("divine-count", divine.text);
}

/** The HUD's refresh, about twelve times a second. An unchanged run leaves the page untouched. */
export function update(this: GameUi, run: RunState, vehicleLabel: string | null, dt: number, holds = false): void {
  this.updateKillReward(run, dt);
  setDataIfChanged(document.body, "mounted", String(run.player.vehicle !== null));
  showWaveReadout(this, run);
  showVitals(this, run);
  showWeaponPanel(this, run);
  showActionButtons(this, run, vehicleLabel, holds);
  showBossBar(this, bossReading(run));
  clearCrowdedToast(this);
  this.drawMap(run);
  fadeFlash(this, dt);
  setDataIfChanged(document.body, "phase", run.phase);
}

function supportLine(heliTime: number, planeTime: number): string {
  if (heliTime > 0) return `GUNSHIP / ${secondsText(heliTime)}`;
  return planeTime > 0 ? `AIR STRIKE / ${secondsText(planeTime)}` : "";
}

/** The line under the wave count: air support while it flies, otherwise the relay. Called in every frame. */
export function updateSupport(
  this: GameUi,
  run: RunState,
  heliTime: number,
  planeTime: number,
  relayPoint?: ScreenPoint,
): void {
  const { relay, player } = run;
  const support = supportLine(heliTime, planeTime);
  const line = support || relayStatus(run);
  this.show("air-status", line !== "" && run.phase === "playing");
  setDataIfChanged(this.el("air-status"), "jammed", String(!support && relay?.jammed === true));
  this.text("field-status-text", line);
  showAirButtons(this, player, heliTime > 0, planeTime > 0);

  const leads = !support && line && relayPoint && relay && planarDistance(player, relay) > relayConfig.radius;
  this.show("relay-direction", Boolean(leads));
  if (leads) aimArrow(this.el("relay-direction"), windowCentre(), relayPoint);
}
