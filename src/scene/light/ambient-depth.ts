import {
  type Camera,
  Color,
  DepthTexture,
  Group,
  HalfFloatType,
  InstancedMesh,
  Material,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  PlaneGeometry,
  RedFormat,
  RGFormat,
  type Scene,
  ShaderLib,
  ShaderMaterial,
  SkinnedMesh,
  type Texture,
  type WebGLRenderer,
  WebGLRenderTarget,
} from "three";
import { isMesh } from "../../drawing/shapes/meshes";
import { occlusionBlend, occlusionSearch, occlusionSlopes, occlusionSmoothing } from "./occlusion-shaders";

const resolution = 0.5; // of the screen's
const wholeTarget = new PlaneGeometry(2, 2);

/** Darkens corners and the ground under things: `prepare` before the frame is drawn, `composite` after it. */
export class AmbientDepth {
  private readonly depth = new WebGLRenderTarget(1, 1, {
    format: RGFormat,
    type: HalfFloatType,
    depthTexture: new DepthTexture(1, 1),
  });
  private readonly found = new WebGLRenderTarget(1, 1, { type: HalfFloatType, depthBuffer: false });
  private readonly openness = new WebGLRenderTarget(1, 1, { format: RedFormat, depthBuffer: false });
  private readonly search = overlay(occlusionSearch, this.depth.depthTexture);
  private readonly smoothing = overlay(occlusionSmoothing, this.found.texture);
  private readonly blend = overlay(occlusionBlend, this.openness.texture);
  private readonly depthMaterial = buildDepthMaterial();
  private readonly hidden: Object3D[] = [];
  private readonly depthMaterials = new Map<number, Material>();
  private shaders: Promise<void> | undefined;

  constructor(
    private readonly scene: Scene,
    private camera: Camera,
  ) {
    this.search.material.uniforms.slopes = { value: this.depth.texture };
    this.blend.material.transparent = true;
  }

  /** In device pixels. */
  resize(width: number, height: number): void {
    const scaled = (pixels: number): number => Math.max(1, Math.round(pixels * resolution));
    for (const target of [this.depth, this.found, this.openness]) target.setSize(scaled(width), scaled(height));
  }

  setCamera(camera: Camera): void {
    this.camera = camera;
  }

  prepareShaders(renderer: WebGLRenderer): Promise<void> {
    this.shaders ??= this.compile(renderer).catch((error: unknown) => {
      this.shaders = undefined;
      throw error;
    });
    return this.shaders;
  }

  prepare(renderer: WebGLRenderer): void {
    const target = renderer.getRenderTarget();
    const { autoUpdate } = renderer.shadowMap;
    const { renderBufferDirect } = renderer;
    this.scene.traverseVisible(this.hideIfDepthless);
    renderer.shadowMap.autoUpdate = false;
    renderer.renderBufferDirect = (camera, scene, geometry, material, object, group) =>
      renderBufferDirect(camera, scene, geometry, this.materialFor(object, material), object, group);
    try {
      this.scene.overrideMaterial = this.depthMaterial;
      renderer.setRenderTarget(this.depth);
      renderer.render(this.scene, this.camera);
      renderer.setRenderTarget(this.found);
      renderer.render(this.search, this.camera);
      renderer.setRenderTarget(this.openness);
      renderer.render(this.smoothing, this.camera);
    } finally {
      this.scene.overrideMaterial = null;
      renderer.shadowMap.autoUpdate = autoUpdate;
      renderer.renderBufferDirect = renderBufferDirect;
      for (const object of this.hidden) object.visible = true;
      this.hidden.length = 0;
      renderer.setRenderTarget(target);
    }
  }

  composite(renderer: WebGLRenderer): void {
    const { autoClear } = renderer;
    renderer.autoClear = false;
    try {
      renderer.render(this.blend, this.camera);
    } finally {
      renderer.autoClear = autoClear;
    }
  }

  dispose(): void {
    for (const target of [this.depth, this.found, this.openness]) target.dispose();
    for (const { material } of [this.search, this.smoothing, this.blend]) material.dispose();
    for (const material of this.depthMaterials.values()) material.dispose();
  }

  /** A single material would look for its program at each change of kind. Walls that can open bring their own. */
  private materialFor(object: Object3D, material: Material): Material {
    if (material !== this.depthMaterial || !isMesh(object)) return material;
    const { depthMaterial } = object.userData;
    if (depthMaterial instanceof Material) return depthMaterial;
    const kind = programKind(object);
    const own = this.depthMaterials.get(kind) ?? material.clone();
    this.depthMaterials.set(kind, own);
    return own;
  }

  private readonly hideIfDepthless = (object: Object3D): void => {
    if (!isDepthless(object)) return;
    object.visible = false;
    this.hidden.push(object);
  };

  /** Target and lights are part of a program, so each material is compiled as it will be drawn. */
  private async compile(renderer: WebGLRenderer): Promise<void> {
    const { camera } = this;
    const proxies = new Group();
    this.scene.traverse((object) => {
      if (isMesh(object)) proxies.add(depthProxy(object, this.materialFor(object, this.depthMaterial)));
    });
    const target = renderer.getRenderTarget();
    try {
      const compiling = [renderer.compileAsync(this.blend, camera)];
      renderer.setRenderTarget(this.depth);
      compiling.push(
        renderer.compileAsync(this.search, camera),
        renderer.compileAsync(this.smoothing, camera),
        renderer.compileAsync(proxies, camera, this.scene),
      );
      renderer.setRenderTarget(target);
      await Promise.all(compiling);
    } finally {
      renderer.setRenderTarget(target);
      for (const proxy of proxies.children) if (proxy instanceof InstancedMesh) proxy.dispose();
    }
  }
}

/** Draws depths and slopes: all that the search reads. */
export function buildDepthMaterial(): ShaderMaterial {
  return new ShaderMaterial({ vertexShader: ShaderLib.depth.vertexShader, fragmentShader: occlusionSlopes });
}

/** Covers the target it's drawn to. Its shader knows the projection of the camera that draws. */
function overlay(fragmentShader: string, source: Texture | null): Mesh<PlaneGeometry, ShaderMaterial> {
  const vertexShader = "varying vec2 vUv; void main() { vUv = uv; gl_Position = vec4(position, 1.0); }";
  const uniforms = { source: { value: source } };
  const material = new ShaderMaterial({ vertexShader, fragmentShader, uniforms, depthTest: false });
  const mesh = new Mesh(wholeTarget, material);
  mesh.frustumCulled = false;
  return mesh;
}

function isDepthless(object: Object3D): boolean {
  if (!isMesh(object)) return "material" in object; // sprites, lines and points
  if (object.userData.skipAmbientOcclusion) return true;
  return Array.isArray(object.material) ? object.material.some(isUnshaded) : isUnshaded(object.material);
}

function isUnshaded(material: Material): boolean {
  return material.transparent || material instanceof ShaderMaterial || material instanceof MeshBasicMaterial;
}

/** Meshes of one kind have the same program for their depth. */
function programKind(mesh: Mesh): number {
  const morphs = 4 * (mesh.geometry.morphAttributes.position?.length ?? 0);
  if (mesh instanceof SkinnedMesh) return morphs + 3;
  if (!(mesh instanceof InstancedMesh)) return morphs;
  return morphs + (mesh.instanceColor ? 2 : 1);
}

/** A throw-away mesh that needs the same program of the material as the source would. */
function depthProxy(source: Mesh, material: Material): Mesh {
  if (source instanceof SkinnedMesh) {
    const proxy = new SkinnedMesh(source.geometry, material);
    proxy.bind(source.skeleton, source.bindMatrix);
    return proxy;
  }
  if (!(source instanceof InstancedMesh)) return new Mesh(source.geometry, material);
  const proxy = new InstancedMesh(source.geometry, material, 1);
  if (source.instanceColor) proxy.setColorAt(0, new Color());
  if (source.morphTexture) proxy.setMorphAt(0, new Mesh(source.geometry, material));
  return proxy;
}
