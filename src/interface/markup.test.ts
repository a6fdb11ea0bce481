import { expect, test } from "vitest";
import { actionButton } from "./buttons";
import { iconMarkup } from "./icons";
import { html } from "./markup";

test("values are escaped once, however deep they lie", () => {
  const hostile = `"'><img src=x onerror=go()>&`;
  const safe = "&quot;&#39;&gt;&lt;img src=x onerror=go()&gt;&amp;";
  expect(`${html`<ul>${[[html`<li>${hostile}</li>`], hostile]}</ul>`}`).toBe(`<ul><li>${safe}</li>${safe}</ul>`);
  expect(`${actionButton("upgrade", hostile, { value: hostile, label: hostile })}`).not.toContain("<img");
});

test("an absent value writes nothing, but zero is a value", () => {
  expect(`${html`${false}${null}${undefined}${0}`}`).toBe("0");
  expect(`${actionButton("select-district", "", { value: 0 })}`).toContain('data-value="0"');
  expect(`${actionButton("deploy", "")}`).not.toContain("data-value");
});

test.each([
  ["ChevronsRight", "chevrons-right"],
  ["VolumeX", "volume-x"],
  ["Gamepad2", "gamepad2"],
])("%s is asked for as %s", (name, placeholder) => {
  expect(`${iconMarkup(name)}`).toContain(`data-icon="${placeholder}"`);
});
