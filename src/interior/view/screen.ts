import type { BreachHost, BreachScreen } from "../../core/services/breach-view";
import { BattlefieldGraphics } from "../../scene/graphics";
import { BreachView } from "../breach-view";
import { buildingName } from "../entrance";
import { InteriorHud } from "./hud";
import { InteriorScene } from "./scene";

function createScreen(view: BreachView): BreachScreen {
  const { run, host } = view;
  const { graphics } = host;
  if (!(graphics instanceof BattlefieldGraphics) || !run.breach) throw new Error("There is nothing to draw with");
  const { ready, error } = graphics.interiorCharacters;
  if (!ready) throw new Error(error || "Building characters are not ready");
  const scene = new InteriorScene(graphics, run.district, buildingName(run.breach));
  return { scene, hud: new InteriorHud(view) };
}

/** Opens a building in the page. */
export function openBuilding(host: BreachHost): BreachView {
  return new BreachView(host, createScreen);
}
