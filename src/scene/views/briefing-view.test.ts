import { PerspectiveCamera, Scene } from "three";
import { expect, test, vi } from "vitest";
import { StreetLights } from "../light/lights";
import { endBriefing, renderBriefing } from "./briefing-view";

test("a briefing stands in the street once that is prepared, and leaves it as it was", () => {
  vi.spyOn(console, "warn").mockImplementation(() => {}); // no portrait loads here
  const lights = new StreetLights();
  let preparing = true;
  const street: ThisParameterType<typeof renderBriefing> = {
    scene: new Scene(),
    camera: new PerspectiveCamera(),
    lights,
    opening: undefined,
    restoreKeyLight: undefined,
    get preparing() {
      return preparing;
    },
  };
  const { intensity } = lights.sun;
  const sunPlace = lights.sun.position.clone();

  renderBriefing.call(street, 1);
  expect(street.scene.children).toEqual([]);
  preparing = false;
  expect(renderBriefing.call(street, 10)).toMatchObject({ beat: "ride" });
  expect(street.scene.children).toEqual([street.opening?.root]);
  expect(lights.sun.target.position.z).toBeCloseTo(2.94, 1); // the shadows ride along

  endBriefing.call(street);
  expect(street.scene.children).toEqual([]);
  expect([lights.sun.intensity, lights.sun.position]).toEqual([intensity, sunPlace]);
});
