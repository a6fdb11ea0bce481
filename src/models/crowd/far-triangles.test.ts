import { expect, test, vi } from "vitest";
import { framedBox } from "../../../tests/framed-box";
import { addFarTriangles, showTriangles } from "./far-triangles";

const warn = vi.hoisted(() => vi.spyOn(console, "warn").mockReturnValue());
vi.mock("meshoptimizer/simplifier", () => ({
  MeshoptSimplifier: { supported: true, ready: Promise.reject(new Error("Refused")) },
}));

test("where the simplifier can't run, a body is drawn whole", async () => {
  const body = framedBox(10);
  await addFarTriangles(body, 1);
  showTriangles(body, 1);
  expect(body.drawRange).toEqual({ start: 0, count: Infinity });
  expect(warn).toHaveBeenCalledOnce();
});
