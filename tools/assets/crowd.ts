// Builds the bodies and the gear of the infected: npm run tool tools/assets/crowd.ts [part of a name…]
import { authored, bodyModel, gearModel, type Load, loads, sculpts, walker } from "./crowd/families";
import { publishModel, publishPlain } from "./models/glb";

const lastResort = 1.8; // times as coarse

const jobs: Record<string, () => Promise<void>> = {
  "regular-crowd-v1": async () =>
    publishModel("regular-crowd-v1", await bodyModel("regular-crowd", walker, { regularCrowdVersion: 1 }, false)),
};
for (const [name, figure] of Object.entries(authored)) {
  jobs[`authored-${name}`] = async () => publishModel(`authored-${name}`, await bodyModel(name, figure, {}, false));
}
for (const [family, figure] of Object.entries(sculpts)) {
  const marks = (version: number) => ({ fieldSpecialVersion: version, fieldDetailVersion: version });
  jobs[`${family}-field`] = async () => {
    await publishModel(`${family}-field-v5`, await bodyModel(family, figure, marks(5), true));
    await publishPlain(`${family}-field-v3`, await bodyModel(family, figure, marks(3), true, lastResort));
  };
}
for (const load of Object.keys(loads) as Load[]) {
  const older = load === "charger" ? 2 : 1;
  jobs[`${load}-equipment`] = async () => {
    await publishModel(`${load}-equipment-v3`, await gearModel(load, 3));
    await publishPlain(`${load}-equipment-v${older}`, await gearModel(load, older));
  };
}

const wishes = process.argv.slice(2);
for (const [name, build] of Object.entries(jobs)) {
  if (wishes.length === 0 || wishes.some((wish) => name.includes(wish))) await build();
}
