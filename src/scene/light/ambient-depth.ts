import {
  type Camera,
  Color,
  Group,
  InstancedMesh,
  Material,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  PlaneGeometry,
  type Scene,
  ShaderMaterial,
  SkinnedMesh,
  type WebGLRenderer,
} from "three";
import { GTAOPass } from "three/addons/postprocessing/GTAOPass.js";
import { FullScreenQuad } from "three/addons/postprocessing/Pass.js";
import { isMesh } from "../../drawing/shapes/meshes";

const occlusionConfig = {
  search: { radius: 1.4, thickness: 1.6, distanceFallOff: 1, scale: 1, samples: 8 },
  denoise: { samples: 8, radius: 3, depthPhi: 3 },
  intensity: 0.7,
  resolution: 0.5, // of the screen's
} as const;

/** Darkens corners and the ground under things: `prepare` before the frame is drawn, `composite` after it. */
export class AmbientDepth {
  private readonly pass: GTAOPass;
  private readonly blend: FullScreenQuad;
  private readonly hidden: Object3D[] = [];
  private readonly normals = new Map<number, Material>();
  private shaders: Promise<void> | undefined;

  constructor(
    private readonly scene: Scene,
    camera: Camera,
  ) {
    this.pass = new GTAOPass(scene, camera);
    this.pass.output = GTAOPass.OUTPUT.Off;
    // It would look for lines through the whole scene, with all that is hidden; `hideIfDepthless` meets only what is shown.
    Object.assign(this.pass, { _overrideVisibility() {}, _restoreVisibility() {} });
    this.pass.updateGtaoMaterial(occlusionConfig.search);
    this.pass.updatePdMaterial(occlusionConfig.denoise);
    this.pass.blendMaterial.uniforms.intensity.value = occlusionConfig.intensity;
    this.pass.blendMaterial.uniforms.tDiffuse.value = this.pass.gtaoMap;
    this.blend = new FullScreenQuad(this.pass.blendMaterial);
  }

  /** In device pixels. */
  resize(width: number, height: number): void {
    const scaled = (pixels: number): number => Math.max(1, Math.round(pixels * occlusionConfig.resolution));
    this.pass.setSize(scaled(width), scaled(height));
  }

  setCamera(camera: Camera): void {
    this.pass.camera = camera;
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
      // With its output off, the pass touches neither of the two buffers.
      this.pass.render(renderer, this.pass.pdRenderTarget, this.pass.gtaoRenderTarget, 0, false);
    } finally {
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
      this.blend.render(renderer);
    } finally {
      renderer.autoClear = autoClear;
    }
  }

  dispose(): void {
    for (const material of this.normals.values()) material.dispose();
    this.pass.gtaoMaterial.dispose();
    this.pass.blendMaterial.dispose();
    this.pass.dispose();
    this.blend.dispose();
  }

  /**
   * The pass has one material for all normals, whose program would be looked for anew at each change of kind. Walls that
   * can open bring their own.
   */
  private materialFor(object: Object3D, material: Material): Material {
    if (material !== this.pass.normalMaterial || !isMesh(object)) return material;
    const { normalMaterial } = object.userData;
    if (normalMaterial instanceof Material) return normalMaterial;
    const kind = programKind(object);
    const own = this.normals.get(kind) ?? material.clone();
    this.normals.set(kind, own);
    return own;
  }

  private readonly hideIfDepthless = (object: Object3D): void => {
    if (!isDepthless(object)) return;
    object.visible = false;
    this.hidden.push(object);
  };

  /** Target and lights are part of a program, so each material is compiled as it will be drawn. */
  private async compile(renderer: WebGLRenderer): Promise<void> {
    const { camera, normalMaterial, gtaoMaterial, pdMaterial, blendMaterial, gtaoRenderTarget } = this.pass;
    const quad = new PlaneGeometry().deleteAttribute("normal");
    const proxies = new Group();
    this.scene.traverse((object) => {
      if (isMesh(object)) proxies.add(depthProxy(object, this.materialFor(object, normalMaterial)));
    });
    const target = renderer.getRenderTarget();
    try {
      const compiling = [renderer.compileAsync(new Mesh(quad, blendMaterial), camera)];
      renderer.setRenderTarget(gtaoRenderTarget);
      compiling.push(
        renderer.compileAsync(new Group().add(new Mesh(quad, gtaoMaterial), new Mesh(quad, pdMaterial)), camera),
        renderer.compileAsync(proxies, camera, this.scene),
      );
      renderer.setRenderTarget(target);
      await Promise.all(compiling);
    } finally {
      renderer.setRenderTarget(target);
      for (const proxy of proxies.children) if (proxy instanceof InstancedMesh) proxy.dispose();
      quad.dispose();
    }
  }
}

function isDepthless(object: Object3D): boolean {
  if (!isMesh(object)) return "material" in object; // sprites, lines and points
  if (object.userData.skipAmbientOcclusion) return true;
  return Array.isArray(object.material) ? object.material.some(isUnshaded) : isUnshaded(object.material);
}

function isUnshaded(material: Material): boolean {
  return material.transparent || material instanceof ShaderMaterial || material instanceof MeshBasicMaterial;
}

/** Meshes of one kind have the same program for their normals. */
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
