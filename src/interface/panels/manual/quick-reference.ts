import { explosives } from "../../../combat/support/blasts";

const { grenade, bomb } = explosives;

interface GuideRow {
  name: string;
  detail: string;
}

export const quickGuide: readonly GuideRow[] = [
  {
    name: "Move and survive",
    detail:
      "Move with the stick, WASD or the arrow keys. Rovan aims, fires and picks up useful supplies by himself. Your job is to keep him moving.",
  },
  {
    name: "Change weapons",
    detail:
      "Press the weapon icon to cycle through your loaded guns. Each keeps its own ammunition, and a pickup never swaps a better gun for a worse one.",
  },
  {
    name: "Use the large action button",
    detail:
      "5-SPEED spends a cell on your ultimate attack. Rovan also uses it by himself, but saves the last cell for the worst. RIDE enters a vehicle that you have earned; EXIT gives it up for good. On a keyboard, press Space or E.",
  },
  {
    name: "Automatic backup",
    detail:
      "Grenades, planted bombs and aircraft go in automatically when the threat is worth it, as long as supplies last. MENU shows what is left and can call a saved gunship or air strike.",
  },
  {
    name: "Save people",
    detail:
      "Go to an orange survivor marker on foot and read the objective: clear the danger or finish the repair. Then lead the survivor to the green EVAC and hold it clear.",
  },
  {
    name: "Finish the district",
    detail:
      "Clear five waves, complete the required missions, then defeat the Cycler. MENU holds the checklist, the Armory and the missions with their rewards; TRACK shows the route, next step and prize. Someone following you always comes first. Pausing stops mission time.",
  },
];

export const groundSupportGuide: readonly GuideRow[] = [
  {
    name: "Grenade / thrown",
    detail: `Kept for six or more visible enemies bunched inside one blast; a lone heavy enemy isn't worth one. Thrown up to ${grenade.reach} m, with a ${grenade.fuse} s fuse and a ${grenade.radius} m blast. Ground support then waits 5 s.`,
  },
  {
    name: "Bomb / planted",
    detail: `Planted at Rovan's feet when at least six visible enemies are within 5 m. It stays where he left it, with a ${bomb.fuse} s fuse and a ${bomb.radius} m blast. Ground support then waits 9 s.`,
  },
  {
    name: "Finite supplies",
    detail:
      "Each use spends one, and both need stock and a ready ground-support timer. When Rovan is surrounded the bomb goes first, and an aircraft may be called before a grenade. Neither explosive hurts him.",
  },
  {
    name: "Read the marks",
    detail:
      "A gold ring with a grenade or bomb is the blast area, not a shield; its small bar counts down. Red or green marks are enemy attacks: move away. An orange fuel-drum ring hurts Rovan too. Cyan STAGGERED is your opening to hit back.",
  },
];
