import { tryWardenVisit } from "../../combat/enemies/entourage";
import { oskidDue } from "../../combat/enemies/intents";
import { allMissionsComplete } from "../../missions/framework";
import { radioPlay } from "../../radio/speak";
import type { WrackfenGame } from "../game";
import { dailyRandom } from "../progress/daily";
import { isFighting, type RunState, ruleStep } from "../run-state";
import { heroSees } from "../street/physics";
import { isCommonKind } from "../tables";
import {
  advancePacing,
  isPacingRelief,
  type PacedSpawnParameters,
  pacedSpawnPlan,
  pacingConfig,
  pacingFor,
} from "./pacing";
import { pickSpawnKind } from "./spawn-plan";

const packDistance = { least: 22, spread: 8 } as const; // m from the hero

function useUpSpecial(run: RunState, plan: PacedSpawnParameters): void {
  if (!plan.paced) return;
  plan.specials = false;
  pacingFor(run).specialIn = pacingConfig.specialGap;
}

function tryOskid(game: WrackfenGame, plan: PacedSpawnParameters): void {
  const run = game.state;
  if (!plan.specials || run.zombies.length >= plan.cap || !oskidDue(run) || !game.spawnEnemy("oskid")) return;
  run.oskidSpawned = true;
  useUpSpecial(run, plan);
  game.ui.toast("HEAVY CONTACT / OSKID");
  radioPlay(game, () => !game.divineMoment)("shelf-kick");
  game.speak("oskid-warning");
  game.dialogue.oskidArrived(run);
}

function spawnPack(game: WrackfenGame, plan: PacedSpawnParameters): void {
  const run = game.state;
  for (let place = 0; place < plan.pack && run.zombies.length < plan.cap; place++) {
    const rolled = pickSpawnKind(run.zombies, run.wave, dailyRandom(run), run.district);
    const standIn = place % 3 === 0 ? "runner" : "walker";
    const kind = plan.specials || isCommonKind(rolled) ? rolled : standIn;
    const spawned = game.spawnEnemy(kind, packDistance.least + packDistance.spread * dailyRandom(run));
    if (spawned && !isCommonKind(kind)) useUpSpecial(run, plan);
  }
}

export function updateReinforcements(this: WrackfenGame, dt: number): void {
  const run = this.state;
  const seconds = ruleStep(dt);
  if (this.practice || !isFighting(run) || seconds === 0 || (run.bossDefeated && allMissionsComplete(run))) return;
  const recovering = advancePacing(run, dt, (enemy) => heroSees(this, enemy));
  if (recovering && isPacingRelief(run)) this.ui.toast("REINFORCEMENTS EASING / KEEP MOVING");
  this.spawnTimer -= seconds;
  if (this.spawnTimer > 0) return;
  const plan = pacedSpawnPlan(run);
  this.spawnTimer = plan.interval;
  tryOskid(this, plan);
  tryWardenVisit(this);
  spawnPack(this, plan);
}
