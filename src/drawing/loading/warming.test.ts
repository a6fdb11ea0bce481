import { Group, Mesh, type Object3D, PerspectiveCamera, Scene, type WebGLRenderer } from "three";
import { expect, test, vi } from "vitest";
import { compileInPortions, drawOnce } from "./warming";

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
  const roots = Array.from({ length: 12 }, () => new Mesh());
  await compileInPortions(renderer, roots, new PerspectiveCamera(), new Scene());
  expect([asked.size, heldUp]).toEqual([240, 0]);
  vi.unstubAllGlobals();
});

test("where a browser can't tell what is ready, the page waits for one program at a time", async () => {
  const programs: { program: object; getUniforms(): void }[] = [];
  let queued = 0;
  let longest = 0;
  const getUniforms = () => {
    longest = Math.max(longest, queued);
    queued = 0;
  };
  const renderer = {
    info: { programs },
    getContext: () => ({ isContextLost: () => false, getExtension: () => null }),
    compile: (root: Object3D) =>
      root.traverse((object) => {
        if (!(object instanceof Mesh)) return;
        queued++;
        programs.push({ program: {}, getUniforms });
      }),
  } as unknown as WebGLRenderer;
  const town = new Group().add(...Array.from({ length: 20 }, () => new Mesh()));
  await compileInPortions(renderer, [town, new Mesh()], new PerspectiveCamera(), new Scene());
  expect([programs.length, queued, longest]).toEqual([21, 0, 1]);
});

test.each([
  ["a picture card that was lost and is back", undefined, undefined],
  ["a fault", new Error("Out of bounds"), "Error: Out of bounds"],
])("while all is drawn ahead, %s is told apart", async (_, reason, outcome) => {
  const renderer = {
    capabilities: { samples: 0 },
    getContext: () => ({ isContextLost: () => false }),
    getRenderTarget: () => null,
    setRenderTarget: () => {},
    render: () => {},
    readRenderTargetPixelsAsync: () => Promise.reject(reason),
  } as unknown as WebGLRenderer;
  const hidden = new Mesh();
  hidden.visible = false;
  const drawing = drawOnce(renderer, new Scene().add(hidden), new PerspectiveCamera());
  expect(await drawing.catch(String)).toBe(outcome);
  expect([hidden.visible, hidden.frustumCulled]).toEqual([false, true]);
});
