// Builds the hand that holds the weapons in first person: npm run tool tools/assets/hands.ts
import { writeFile } from "node:fs/promises";
import { writeHand } from "./hands/file";
import { join, melt } from "./hands/sculpture";
import { fingerLumps, forearmLumps, gloveLumps, gloveSeams, nail, sleeveLumps, wholeHand } from "./hands/shapes";
import { boneOf, digits, thumb } from "./hands/skeleton";
import { modelFolder } from "./models/manifest";

const bar = [0, -0.012, 0.046] as const; // the middle of what the fist holds
const size = 1.28; // the weapons are larger than life, too
const wrist = [0, 0.074, 0] as const;

const around = wholeHand();
const bones = (digit: number) => (digit === thumb ? [1, 2] : [0, 1, 2]).map((joint) => boneOf(digit, joint));
const fingers = await Promise.all(digits.map((_, digit) => melt(fingerLumps(digit), 270, bones(digit), around)));
const gloved = [0, ...digits.map((_, digit) => boneOf(digit, 0)), boneOf(thumb, 1)];
const skin = { material: "Rovan / skin", color: 0xa37560, roughness: 0.74 };

const file = await writeHand(
  [
    {
      name: "fist",
      centre: bar,
      morphs: ["trigger", "open"],
      layers: [
        { shell: join([...fingers, ...digits.map((_, digit) => nail(digit))]), ...skin },
        {
          shell: join([await melt(gloveLumps(), 1650, gloved, around), ...gloveSeams(gloved)]),
          material: "Rovan / glove",
          color: 0x454d48,
          roughness: 0.84,
        },
      ],
    },
    {
      name: "forearm",
      centre: wrist,
      morphs: [],
      layers: [
        { shell: await melt(forearmLumps(), 380, [0], around, 0.0055), ...skin },
        {
          shell: await melt(sleeveLumps(), 420, [0], around, 0.0065),
          material: "Rovan / sleeve",
          color: 0x35423f,
          roughness: 0.94,
        },
      ],
    },
  ],
  size,
);
await writeFile(`${modelFolder}/fps-hands-v1.glb`, file);
console.log(`fps-hands-v1.glb  ${Math.round(file.length / 1000)} KB`);
