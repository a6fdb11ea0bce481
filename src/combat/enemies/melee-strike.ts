export const meleeStrikeSeconds = 0.3; // from a strike's start to its blow
export const meleeStrikeInterval = 1.1; // s from one strike's start to the next

/** An enemy that fights at arm's length inside a building. */
export interface MeleeFighter {
  hp: number;
  attack: number; // seconds until it may strike again
  strike?: number; // seconds until the running strike's blow
  stagger?: number; // seconds left
}

/** True in the step in which a blow lands. `allowed`: the hero is within its reach and sight. */
export function advanceStrike(enemy: MeleeFighter, dt: number, allowed: boolean): boolean {
  enemy.attack = Math.max(0, enemy.attack - dt);
  if (enemy.hp <= 0 || (enemy.stagger ?? 0) > 0) {
    delete enemy.strike;
    return false;
  }
  if (enemy.strike) {
    enemy.strike = Math.max(0, enemy.strike - dt);
    return enemy.strike === 0 && allowed;
  }
  if (enemy.attack === 0 && allowed) {
    enemy.attack = meleeStrikeInterval;
    enemy.strike = meleeStrikeSeconds;
  }
  return false;
}
