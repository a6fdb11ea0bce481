import { PCFShadowMap, type PerspectiveCamera, type Scene, type ToneMapping, WebGLRenderer } from "three";
import { filmCurve } from "../../../../src/drawing/shaders/film-curve";
import { framesPerSecond } from "../timings";

/** A lit scene. Its moments come in order and a frame apart, so that it can keep something from one to the next. */
export interface FilmSet {
  scene: Scene;
  camera: PerspectiveCamera;
  exposure?: number;
  toneMapping?: ToneMapping; // the game's own film curve, unless told
  pose?(seconds: number, aspect: number, dt: number): void;
}

export type FilmSets = Readonly<Record<string, (renderer: WebGLRenderer) => FilmSet | Promise<FilmSet>>>;

interface FrameWish {
  seconds: number;
  width: number;
  height: number;
  type: "image/png" | "image/jpeg";
}

/** Draws one set at a time. Its renderer sees through where a set has no background. */
export class FilmStage {
  private readonly renderer = new WebGLRenderer({ antialias: true, alpha: true });
  private set: FilmSet | undefined;
  private frame = -1; // the last one posed

  constructor(
    host: HTMLElement,
    private readonly sets: FilmSets,
  ) {
    const { renderer } = this;
    renderer.setClearColor(0, 0);
    renderer.capabilities.getMaxAnisotropy = () => 1; // drawn in software, it can take minutes for a frame near the ground
    renderer.shadowMap.enabled = true;
    renderer.shadowMap.type = PCFShadowMap;
    host.append(renderer.domElement);
  }

  async open(name: string): Promise<void> {
    this.set = await this.sets[name](this.renderer);
    this.frame = -1;
  }

  /** The set at that moment, as a data URL. */
  draw({ seconds, width, height, type }: FrameWish): string {
    const { renderer, set } = this;
    if (!set) throw new Error("No set is open.");
    set.camera.aspect = width / height;
    const wanted = Math.round(seconds * framesPerSecond);
    while (this.frame < wanted) {
      this.frame++;
      set.pose?.(this.frame / framesPerSecond, width / height, this.frame === 0 ? 0 : 1 / framesPerSecond);
    }
    set.camera.updateProjectionMatrix();
    renderer.toneMapping = set.toneMapping ?? filmCurve;
    renderer.toneMappingExposure = set.exposure ?? 1;
    renderer.setSize(width, height, false);
    renderer.render(set.scene, set.camera);
    return renderer.domElement.toDataURL(type, 0.95);
  }
}
