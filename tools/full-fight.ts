// The most that the street ever draws, staged after the preparation and played frame by frame.
import { createVehicle } from "../src/combat/vehicles/vehicles";
import { vehicleKinds, weaponKinds, weaponTable } from "../src/core/tables";
import type { Tab } from "./browser/tab";

const mostDrawCalls = 275; // on low quality

const fightPlan = {
  crowd: 299,
  specials: ["charger", "brute", "spitter", "howler", "armored", "cycler", "runner", "oskid", "founder"],
  weapons: weaponKinds.map((weapon) => ({ weapon, ammo: weaponTable[weapon].ammo })),
  rides: vehicleKinds.map((kind) => createVehicle(kind, 0)),
  // biome-ignore format: a list
  pickups: ["health", "health", "shield", "grenade", "bomb", "helicopter", "rocket", "plasma", "shotgun", "chainsaw", "flamethrower", "machinegun", "tank"],
  framesEach: 4,
  frameLength: 50, // ms
} as const;

/** In the page, where it sees nothing of this file but the plan: every weapon, then every ride, takes a turn. */
function playFight({ crowd, specials, weapons, rides, pickups, framesEach, frameLength }: typeof fightPlan) {
  const { game } = window;
  const { state: run, graphics } = game;
  const { player } = run;
  const around = (place: number, distance: number) => ({
    x: player.x + distance * Math.sin(place * 2.4),
    z: player.z + distance * Math.cos(place * 2.4),
  });
  const fillCrowd = () => {
    for (let place = 0; place < 2 * crowd && run.zombies.length < crowd; place++) {
      const enemy = game.spawnEnemy(specials[game.nextId % 100] ?? "walker", 18);
      if (!enemy) continue;
      const spot = around(enemy.id, 5 + (enemy.id % 8));
      Object.assign(enemy, { attack: 0 }, game.isFree(spot.x, spot.z) ? spot : {});
      game.enemyBodies.get(enemy.id)?.setPosition({ x: enemy.x, y: enemy.z });
    }
  };
  const callInEverything = (turn: number) => {
    const { x, z } = around(turn, 7);
    game.queueBlast(x, z, 0.5, 4, 40, turn % 2 ? "bomb" : "grenade", player);
    game.queueBlast(-x, z, 0.5, 4, 40, "air");
    const fire = { radius: 2.1, remaining: 5, dps: 1, source: "barrel" } as const;
    run.groundFire = { tick: 0, patches: [1, 2, 3, 4].map((place) => ({ ...around(place, 8), ...fire })) };
    Object.assign(game, { heliTime: 6, planeTime: 1.7, playerInvulnerable: 9 });
    run.waveKills = 0;
    if (run.companion) run.companion.remaining = 9;
    if (turn % 4 === 0) graphics.divineIntervention(player.x, player.z, 24, run.zombies.slice(0, 8));
  };

  const gl = document.querySelector<HTMLCanvasElement>("#game canvas")?.getContext("webgl2");
  const { programs } = graphics.diagnostics();
  const peak = { drawCalls: 0, with: "", enemies: 0, triangles: 0 };
  game.page.requestFrame = () => {};
  game.saves.save = () => true; // the rules would never deal such a run, and refuse to store it
  gl?.enable(gl.SCISSOR_TEST); // software drawing is slow: only the last frame gets its pixels
  gl?.scissor(0, 0, 1, 1);
  run.pickups = pickups.map((kind, place) => ({ id: game.nextId++, kind, ...around(place, 5 + place / 4), age: 0 }));
  [...weapons, ...rides].forEach((gear, turn) => {
    if ("weapon" in gear) Object.assign(player, gear);
    else player.vehicle = gear;
    game.updatePlayerFixture();
    callInEverything(turn);
    game.fire();
    for (let frame = 0; frame < framesEach; frame++) {
      fillCrowd();
      game.frame(game.previousFrame + frameLength);
      const { drawCalls, triangles } = graphics.diagnostics();
      peak.triangles = Math.max(peak.triangles, triangles);
      const name = "weapon" in gear ? gear.weapon : gear.kind;
      if (drawCalls > peak.drawCalls) Object.assign(peak, { drawCalls, with: name, enemies: run.zombies.length });
    }
  });
  gl?.disable(gl.SCISSOR_TEST);
  graphics.update(0, 0);
  return { ...peak, newPrograms: graphics.diagnostics().programs - programs, phase: run.phase };
}

/** Answers the most that any of the fight's frames drew. */
export async function fightFully(tab: Tab): Promise<ReturnType<typeof playFight>> {
  await tab.until(() => !window.game.graphics.preparing && !window.game.deploymentBusy);
  return tab.page.evaluate(playFight, fightPlan);
}

/** Leaves the tab on the fight's last frame. A fight that compiles a shader or draws too much is one of its errors. */
export async function showFullFight(tab: Tab): Promise<void> {
  const cost = await fightFully(tab);
  const summary = `at most ${cost.drawCalls} draw calls (${cost.with}, ${cost.enemies} enemies), ${cost.newPrograms} new shader programs`;
  console.log(`The full fight: ${summary}`);
  if (cost.phase !== "playing") tab.errors.push("The fight stopped while it was measured.");
  if (cost.drawCalls > mostDrawCalls || cost.newPrograms > 0) tab.errors.push(`Over the budget: ${summary}`);
}
