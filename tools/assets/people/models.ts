// Builds the model files of Rovan and the Warden: npm run tool tools/assets/people/models.ts
import { writeFile } from "node:fs/promises";
import { encodeModel, publishModel } from "../models/glb";
import { modelFolder } from "../models/manifest";
import { buildAuthoredPerson } from "./authored-person";

const lastResort = 1.8; // times as coarse

for (const identity of ["rovan", "warden"] as const) {
  await publishModel(`${identity}-field-v6`, buildAuthoredPerson(identity, "field-asset-v6"));
  // Has no compressed copy, so that it loads whatever is wrong with delivery.
  const { plain } = await encodeModel(buildAuthoredPerson(identity, "field-asset-v3", lastResort));
  await writeFile(`${modelFolder}/${identity}-field-v3.glb`, plain);
}
