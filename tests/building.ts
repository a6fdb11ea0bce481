import { quietGraphics } from "../src/app/quiet/graphics";
import { quietPage, quietScreen } from "../src/app/quiet/page";
import { quietAudio } from "../src/app/quiet/services";
import { createRun, type RunState } from "../src/core/run-state";
import { defaultSettings, type GameSettings } from "../src/core/saves/settings";
import type { BreachHost, BreachScreenMaker } from "../src/core/services/breach-view";
import type { EnemyKind } from "../src/core/tables";
import { BreachView } from "../src/interior/breach-view";
import { storey } from "../src/interior/plan";
import {
  createBreach,
  createInterior,
  createInteriorEnemy,
  enterBreach,
  type InteriorEnemy,
  type InteriorState,
} from "../src/interior/record";

export interface BuildingOptions {
  district?: number;
  /** Blackwater's lab, with Corrick and Dakko. */
  brothers?: boolean;
  /** Leaves those in who live there. */
  inhabited?: boolean;
  settings?: Partial<GameSettings>;
  host?: Partial<BreachHost>;
  screen?: BreachScreenMaker;
}

export interface Building {
  run: RunState;
  interior: InteriorState;
  view: BreachView;
}

/** A building without a street around it. Its hero has just come in, is alone and does nothing unasked. */
export async function openBuilding(options: BuildingOptions = {}): Promise<Building> {
  const { district = 0, brothers = false, inhabited = false } = options;
  const settings: GameSettings = { ...defaultSettings, controlMode: "advanced", ...options.settings };
  const run = createRun(district);
  run.phase = "playing";
  run.breachCampaign = true;
  run.breach = createBreach(district, run.player);
  const interior = createInterior(district, brothers);
  if (!inhabited) interior.enemies = [];
  run.breach.interior = interior;
  enterBreach(run);
  const page = quietPage(() => 0);
  const host: BreachHost = {
    run: () => run,
    settings,
    page,
    audio: quietAudio(),
    graphics: quietGraphics(settings, page),
    save: () => true,
    persistent: true,
    saveSettings() {},
    say() {},
    impact() {},
    leave() {},
    saveExit() {},
    isSecondPress: () => false,
    rememberPress() {},
    ...options.host,
  };
  const view = new BreachView(host, options.screen ?? quietScreen);
  await view.prepare();
  return { run, interior, view };
}

/** Frames of one step each. */
export function playBuilding({ view }: Building, seconds: number): void {
  for (let frames = Math.round(seconds * 60); frames > 0; frames--) view.tick(1 / 60);
}

export function standInside(
  { interior }: Building,
  kind: EnemyKind,
  x: number,
  z: number,
  upstairs = false,
): InteriorEnemy {
  const id = interior.enemies.length + 1;
  const enemy = createInteriorEnemy(id, kind, x, z, upstairs ? storey : 0);
  interior.enemies.push(enemy);
  return enemy;
}
