import {
  Mesh,
  OrthographicCamera,
  PlaneGeometry,
  Scene,
  ShaderMaterial,
  SRGBColorSpace,
  type Texture,
  TextureLoader,
  type WebGLRenderer,
} from "three";
import { settledValue, withLoadLimit } from "../../drawing/loading/asset-queue";
import { coastalStillPhase } from "./staging";
import { coastalStills } from "./story";

const stillShader = {
  vertexShader: /* glsl */ `
    varying vec2 vPlace;
    void main() {
      vPlace = uv;
      gl_Position = vec4(position.xy, 0.0, 1.0);
    }`,
  fragmentShader: /* glsl */ `
    uniform sampler2D still;
    uniform float screenAspect, imageAspect, progress, fade;
    varying vec2 vPlace;

    // The still's place under a point of the screen, when it covers the screen or only spans its width.
    vec2 covering(vec2 place) {
      float wider = screenAspect / imageAspect;
      return 0.5 + (place - 0.5) * (wider > 1.0 ? vec2(1.0, 1.0 / wider) : vec2(wider, 1.0));
    }
    vec2 spanning(vec2 place) {
      return vec2(place.x, 0.5 + (place.y - 0.5) * imageAspect / screenAspect);
    }

    void main() {
      vec2 place = screenAspect >= 1.0 ? covering(vPlace) : spanning(vPlace);
      vec2 pushed = 0.5 + (place - 0.5) / (1.015 + 0.025 * progress) + vec2((progress - 0.5) * 0.006, 0.0);
      vec3 picture = texture2D(still, pushed).rgb;
      vec3 backdrop = 0.2 * texture2D(still, covering(vPlace)).rgb;
      float inside = step(abs(place.y - 0.5), 0.5);
      gl_FragColor = vec4(mix(backdrop, picture, inside) * (0.6 + 0.4 * fade), 1.0);
      #include <colorspace_fragment>
    }`,
};

function loadStill(path: string): Promise<Texture<HTMLImageElement>> {
  return withLoadLimit(new TextureLoader().loadAsync(path), path);
}

/** The film's three stills, each with a slow push; they show only when all of them have come. */
export class CoastalStillArt {
  loaded = false;
  readonly ready: Promise<void>;
  private disposed = false;
  private stills: Texture<HTMLImageElement>[] = [];
  private readonly uniforms = {
    still: { value: null as Texture | null },
    screenAspect: { value: 1 },
    imageAspect: { value: 1 },
    progress: { value: 0 },
    fade: { value: 1 },
  };
  private readonly quad = new Mesh(
    new PlaneGeometry(2, 2),
    new ShaderMaterial({
      ...stillShader,
      uniforms: this.uniforms,
      depthTest: false,
      depthWrite: false,
      toneMapped: false,
    }),
  );
  private readonly scene = new Scene().add(this.quad);
  private readonly camera = new OrthographicCamera(-1, 1, 1, -1, 0, 1);

  constructor() {
    this.quad.frustumCulled = false;
    this.ready = this.load();
  }

  /** Compiles and uploads, so that no still stalls the film. */
  async prepareGpu(renderer: WebGLRenderer): Promise<void> {
    for (const still of this.stills) renderer.initTexture(still);
    await renderer.compileAsync(this.scene, this.camera);
  }

  /** False when there are no stills to draw. */
  render(renderer: WebGLRenderer, seconds: number, aspect: number): boolean {
    if (!this.loaded) return false;
    const { uniforms } = this;
    const { index, progress, fade } = coastalStillPhase(seconds);
    const still = this.stills[index];
    uniforms.still.value = still;
    uniforms.screenAspect.value = aspect;
    uniforms.imageAspect.value = still.image.width / still.image.height;
    uniforms.progress.value = progress;
    uniforms.fade.value = index === 0 ? 1 : fade;
    renderer.render(this.scene, this.camera);
    return true;
  }

  dispose(): void {
    this.disposed = true;
    this.loaded = false;
    for (const still of this.stills) still.dispose();
    this.quad.geometry.dispose();
    this.quad.material.dispose();
  }

  private async load(): Promise<void> {
    try {
      const stills = (await Promise.allSettled(coastalStills.map(loadStill))).map(settledValue);
      if (this.disposed) return;
      for (const still of stills) still.colorSpace = SRGBColorSpace;
      this.stills = stills;
      this.loaded = true;
    } catch (error) {
      console.warn("The coastal film is drawn live, without its stills", error);
    }
  }
}
