import { notBuilt } from "../../core/not-built";

export function loadStreetCar(): Promise<void> {
  return notBuilt("loadStreetCar", Promise.resolve());
}
