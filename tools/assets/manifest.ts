// Lists the compressed models for the game to verify, after any has changed: npm run tool tools/assets/manifest.ts
import { writeManifest } from "./models/manifest";

await writeManifest();
