import type { BreachGameHost, BreachScreen } from "../../core/services/breach-view";
import { BattlefieldGraphics } from "../../scene/graphics";
import { BreachView } from "../breach-view";
import { buildingName } from "../entrance";
import { InteriorHud } from "./hud";
import { InteriorScene } from "./scene";

function createScreen(view: BreachView): BreachScreen {
  const { run, host } = view;
  const { graphics } = host;
  if (!(graphics instanceof BattlefieldGraphics) || !run.breach) throw new Error("There is nothing to draw with");
  if (!graphics.interiorCharacters.ready) throw new Error(`The characters are not ready ${graphics.characters.error}`);
  const scene = new InteriorScene(graphics, run.district, buildingName(run.breach));
  return { scene, hud: new InteriorHud(view) };
}

/** Opens a building in the page. */
export function openBuilding(host: BreachGameHost): BreachView {
  return new BreachView(host, createScreen);
}
