// Builds the model files of Rovan and the Warden: npm run tool tools/assets/people/models.ts
import { publishModel, publishPlain } from "../models/glb";
import { buildAuthoredPerson } from "./authored-person";

const farError = 0.001; // m
const lastResort = 1.8; // times as coarse

for (const identity of ["rovan", "warden"] as const) {
  await publishModel(`${identity}-field-v6`, buildAuthoredPerson(identity, "field-asset-v6"), farError);
  await publishPlain(`${identity}-field-v3`, buildAuthoredPerson(identity, "field-asset-v3", lastResort));
}
