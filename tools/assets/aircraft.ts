// Builds the support aircraft's model files: npm run tool tools/assets/aircraft.ts
import { writeFile } from "node:fs/promises";
import { encodeModel, publishModel } from "./models/glb";
import { buildGunship } from "./models/gunship";
import { modelFolder } from "./models/manifest";
import { buildStriker } from "./models/striker";

for (const [name, build] of Object.entries({ "support-gunship": buildGunship, "support-striker": buildStriker })) {
  const detailed = build(3);
  detailed.userData.aircraftGraphicsVersion = 3;
  await publishModel(`${name}-v3`, detailed);
  // The last resort has no compressed copy, so that it loads whatever is wrong with delivery.
  await writeFile(`${modelFolder}/${name}-v2.glb`, (await encodeModel(build(2))).plain);
}
