import type { ActionName } from "./actions";
import type { WrackfenGame } from "./game";
import { notBuilt } from "./not-built";

export function action(this: WrackfenGame, name: ActionName, value?: string): void {
  notBuilt("action");
}
