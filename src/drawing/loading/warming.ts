import {
  type Camera,
  InstancedMesh,
  Light,
  Material,
  type Object3D,
  type Scene,
  SkinnedMesh,
  Texture,
  type WebGLRenderer,
  WebGLRenderTarget,
} from "three";

const sliceLength = 4; // ms of work before the page gets a turn
const portion = 60; // programs
const targetSize = 32; // px

export function zeroDelay(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, 0));
}

/** Works through the items in slices, and stops when the context is lost. */
async function inSlices<Item>(
  renderer: WebGLRenderer,
  items: Iterable<Item>,
  work: (item: Item) => unknown,
): Promise<void> {
  let sliceStart = performance.now();
  for (const item of items) {
    if (renderer.getContext().isContextLost()) return;
    await work(item);
    if (performance.now() - sliceStart <= sliceLength) continue;
    await zeroDelay();
    sliceStart = performance.now();
  }
}

/** Waits until every program that was asked for, or all but the first ones, is compiled and linked. */
export async function warmShaders(renderer: WebGLRenderer, first = 0): Promise<void> {
  const gl = renderer.getContext();
  const parallel = gl.getExtension("KHR_parallel_shader_compile");
  const programs = (renderer.info.programs ?? []).slice(first);
  await inSlices(renderer, programs, async (entry) => {
    // A program that was freed meanwhile has no handle; a lost context answers null.
    const isCompiling = (): boolean =>
      parallel !== null &&
      entry.program instanceof WebGLProgram &&
      gl.getProgramParameter(entry.program, parallel.COMPLETION_STATUS_KHR) === false;
    while (isCompiling()) await zeroDelay();
  });
  await inSlices(renderer, programs, (entry) => {
    if (entry.program && !gl.isContextLost()) entry.getUniforms(); // completes the link
  });
}

/** All that is drawn under the roots, which are looked through one by one as the caller goes on. */
export function* drawables(roots: readonly Object3D[]): Generator<Object3D> {
  for (const root of roots) {
    const found: Object3D[] = [];
    root.traverse((object) => {
      if ("material" in object) found.push(object);
    });
    yield* found;
  }
}

/**
 * Compiles what is drawn under the roots, in the light of the scene. Chromium can tell of 128 programs whether they are
 * ready. With more on their way, asking holds the page up until all of them are. Firefox can't tell at all: asking for one
 * waits for all, on Windows a quarter of a second for each.
 */
export async function compileInPortions(
  renderer: WebGLRenderer,
  roots: readonly Object3D[],
  camera: Camera,
  scene: Scene,
): Promise<void> {
  const countPrograms = () => renderer.info.programs?.length ?? 0;
  const atOnce = renderer.getContext().getExtension("KHR_parallel_shader_compile") ? portion : 1;
  let warmed = countPrograms();
  // One by one: a root may need twenty programs, and if it held a light, that would count twice.
  await inSlices(renderer, drawables(roots), async (object) => {
    renderer.compile(object, camera, scene);
    if (countPrograms() - warmed < atOnce) return;
    await warmShaders(renderer, warmed);
    warmed = countPrograms();
  });
  await warmShaders(renderer, warmed);
}

/** Uploads every texture that anything under the root can draw with. */
export function warmTextures(renderer: WebGLRenderer, root: Object3D, extras: Iterable<Texture> = []): Promise<void> {
  const textures = new Set(extras);
  root.traverse((object) => {
    for (const value of textureSlots(object)) {
      if (value instanceof Texture && !value.isRenderTargetTexture) textures.add(value);
    }
  });
  return inSlices(renderer, textures, (texture) => renderer.initTexture(texture));
}

function textureSlots(object: Object3D): unknown[] {
  const materials = "material" in object ? [object.material].flat() : [];
  const slots = materials.flatMap((material): unknown[] =>
    material instanceof Material ? Object.values(material) : [],
  );
  if (object instanceof InstancedMesh) slots.push(object.morphTexture);
  if (object instanceof SkinnedMesh) slots.push(object.skeleton.boneTexture);
  return slots;
}

/** Shows all that is hidden and gives every empty pool one instance; answers the function that undoes it. */
export function revealAll(root: Object3D): () => void {
  const hidden: Object3D[] = [];
  const empty: InstancedMesh[] = [];
  root.traverse((object) => {
    if (!object.visible && !(object instanceof Light)) hidden.push(object);
    if (object instanceof InstancedMesh && object.count === 0) empty.push(object);
  });
  for (const object of hidden) object.visible = true;
  for (const pool of empty) pool.count = 1;
  return () => {
    for (const object of hidden) object.visible = false;
    for (const pool of empty) pool.count = 0;
  };
}

/** Runs the work with everything under the root drawn, in view or not. */
export function withoutCulling(root: Object3D, work: () => void): void {
  const culled: Object3D[] = [];
  root.traverse((object) => {
    if (object.frustumCulled) culled.push(object);
    object.frustumCulled = false;
  });
  try {
    work();
  } finally {
    for (const object of culled) object.frustumCulled = true;
  }
}

/**
 * Has the screen's form in all that a card builds its programs for; for any other it would build them once more, at the
 * first draw on the screen. Only a target marked as a headset's is drawn with the screen's shaders.
 */
export function screenLikeTarget({ outputColorSpace, capabilities }: WebGLRenderer): WebGLRenderTarget {
  const target = new WebGLRenderTarget(targetSize, targetSize, {
    samples: capabilities.samples,
    stencilBuffer: true, // the screen's depth lies in the same buffer as a stencil
    internalFormat: "RGBA8",
  });
  target.texture.colorSpace = outputColorSpace;
  return Object.assign(target, { isXRRenderTarget: true });
}

/** Draws everything in the scene once, off screen: only a first draw uploads a shape and finishes a program. */
export async function drawOnce(renderer: WebGLRenderer, scene: Scene, camera: Camera): Promise<void> {
  if (renderer.getContext().isContextLost()) return;
  const screen = renderer.getRenderTarget();
  const target = screenLikeTarget(renderer);
  const conceal = revealAll(scene);
  renderer.setRenderTarget(target);
  try {
    withoutCulling(scene, () => renderer.render(scene, camera));
  } finally {
    renderer.setRenderTarget(screen);
    conceal();
  }
  try {
    await renderer.readRenderTargetPixelsAsync(target, 0, 0, 1, 1, new Uint8Array(4)); // until it is drawn
  } catch (error) {
    if (error !== undefined) throw error; // without one the context was lost, and may be back by now
  } finally {
    target.dispose();
  }
}
