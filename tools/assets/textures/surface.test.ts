import { expect, test } from "vitest";
import { texelAt } from "./fields";
import { renderSurface } from "./surface";

test("a bump in the corner leans its normals outward, green up, across both seams", () => {
  const { nor_gl } = renderSurface((texel, at) => {
    texel.height = at === 0 ? 2 : 0;
  });
  const lean = (x: number, y: number) => [0, 1].map((channel) => Math.sign(nor_gl[texelAt(x, y) * 3 + channel] - 128));
  expect({ left: lean(-1, 0), right: lean(1, 0), above: lean(0, -1), below: lean(0, 1) }).toEqual({
    left: [-1, 0],
    right: [1, 0],
    above: [0, 1],
    below: [0, -1],
  });
});
