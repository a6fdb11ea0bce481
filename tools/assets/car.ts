// Builds the Armored Interceptor's model files: npm run tool tools/assets/car.ts
import { publishModel } from "./models/glb";
import { buildInterceptor } from "./models/interceptor";

await publishModel("car", buildInterceptor());
