import type { BattlefieldGraphics } from "./graphics";

/** Counts for tools and tests; draw calls and triangles are the last frame's, over all its passes. */
export function diagnostics(this: BattlefieldGraphics) {
  const { layers, support } = this;
  const { memory, render, programs } = this.renderer.info;
  return {
    district: this.district,
    obstacles: this.obstacles.length,
    effects: layers.rings.count,
    particles: layers.particles.count,
    particleStyle: layers.particles.diagnostics(),
    combat: layers.feedback.diagnostics(),
    enemyAttacks: layers.enemyEffects.diagnostics(),
    flames: layers.flames.diagnostics(),
    clouds: layers.blastClouds.count,
    marks: layers.battleMarks.count,
    pickups: this.pickups.shown.size,
    geometries: memory.geometries,
    textures: memory.textures,
    programs: programs?.length ?? 0,
    shadows: this.renderer.shadowMap.enabled,
    characters: this.characters.diagnostics(),
    threats: layers.threats.diagnostics(),
    support: [support.helicopter, support.plane].map((aircraft): unknown => aircraft.userData.model),
    divine: layers.divineStorm.diagnostics(),
    vehicleWear: this.vehicleWear.diagnostics(),
    drawCalls: render.calls,
    triangles: render.triangles,
    atmosphereClock: layers.atmosphere.clock,
    artVersion: "0.16.0",
  };
}

export function cameraDiagnostics(this: BattlefieldGraphics) {
  const { visibility, townReveal } = this.combatCamera;
  return {
    lift: visibility.lift,
    alley: visibility.alley,
    beat: this.combatBeats.active !== undefined,
    townReveal: townReveal.strength,
  };
}
