import { Vector3 } from "three";
import { expect, test } from "vitest";
import { StreetLights } from "./lights";

test("as the focus glides, a point of the street keeps its place within a texel of the shadow map", () => {
  const lights = new StreetLights();
  const { shadow } = lights.sun;
  shadow.camera.updateProjectionMatrix();
  for (const glide of [0, 0.013, 0.4, 7.77]) {
    const focus = new Vector3(glide, 0.65 + glide / 5, -2 * glide);
    lights.centreShadows(focus);
    lights.root.updateMatrixWorld();
    shadow.updateMatrices(lights.sun);
    const { x, y } = new Vector3().applyMatrix4(shadow.matrix).multiplyScalar(shadow.mapSize.x);
    expect(Math.hypot(x - Math.round(x), y - Math.round(y))).toBeCloseTo(0, 4);
    expect(lights.sun.target.position.distanceTo(focus)).toBeLessThan(0.04);
  }
});
