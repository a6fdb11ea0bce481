import { Group, PerspectiveCamera, Scene, type WebGLRenderer } from "three";
import { expect, test, vi } from "vitest";
import { compileInPortions } from "./warming";

const tracked = 128; // programs of which Chromium can tell without waiting for them

test("however much there is to compile, the page is never held up by asking for it", async () => {
  class Program {}
  vi.stubGlobal("WebGLProgram", Program);
  const programs: { program: Program; getUniforms(): void }[] = [];
  const asked = new Map<Program, number>();
  let heldUp = 0;
  const getProgramParameter = (program: Program): boolean => {
    const place = programs.findIndex((entry) => entry.program === program);
    if (programs.length - place > tracked) heldUp++;
    asked.set(program, (asked.get(program) ?? 0) + 1);
    return asked.get(program) === 2;
  };
  const renderer = {
    info: { programs },
    getContext: () => ({ isContextLost: () => false, getExtension: () => ({}), getProgramParameter }),
    compile: () => {
      for (let count = 0; count < 20; count++) programs.push({ program: new Program(), getUniforms: () => {} });
    },
  } as unknown as WebGLRenderer;
  const parts = Array.from({ length: 12 }, () => new Group());
  await compileInPortions(renderer, parts, new PerspectiveCamera(), new Scene());
  expect([asked.size, heldUp]).toEqual([240, 0]);
  vi.unstubAllGlobals();
});
