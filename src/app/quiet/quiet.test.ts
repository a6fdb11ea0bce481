import { expect, test, vi } from "vitest";
import { quietUi } from "./services";

test("a quiet service answers questions, swallows events, and can be awaited", async () => {
  const ui = await Promise.resolve(quietUi());
  expect(ui.panelOpen()).toBe(false);
  expect(() => ui.toast("UNHEARD")).not.toThrow();
});

test("an event can be spied on, in one service alone", () => {
  const ui = quietUi();
  const toast = vi.spyOn(ui, "toast");
  ui.toast("HEARD");
  quietUi().toast("UNHEARD");
  expect(toast.mock.calls).toEqual([["HEARD"]]);
});
