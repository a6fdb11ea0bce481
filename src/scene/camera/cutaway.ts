import {
  type Camera,
  InstancedMesh,
  type Material,
  MathUtils,
  MeshDepthMaterial,
  type Object3D,
  ShaderMaterial,
  Texture,
  Vector3,
} from "three";
import { clampNumber, type Point, planarDistance } from "../../core/geometry";
import { patchShader, type StagePatch } from "../../drawing/shaders/shader-patch";
import { isMesh } from "../../drawing/shapes/meshes";
import { buildDepthMaterial } from "../light/ambient-depth";
import { objectiveReach } from "./camera-lift";
import { longestCameraStep } from "./town-reveal";

const cutawayConfig = { strength: 0.92, rate: 8, heroHeight: 1.35, goalHeight: 0.85 } as const;

const vertex: StagePatch = {
  head: "varying vec3 vCutPosition;",
  project_vertex: "vCutPosition = (mvPosition.xyz - viewMatrix[3].xyz) * mat3(viewMatrix);",
};

const fragment: StagePatch = {
  head: /* glsl */ `
    varying vec3 vCutPosition;
    uniform float cutStrength;
    uniform float cutGoalActive;
    uniform vec3 cutEye;
    uniform vec3 cutPlayer;
    uniform vec3 cutGoal;

    // 1 inside the tube from a focus to the eye; the ground, and what is far from the focus, stay whole.
    float cutTube(vec3 focus) {
      vec3 ray = cutEye - focus;
      float along = dot(vCutPosition - focus, ray) / max(0.001, dot(ray, ray));
      float gap = distance(vCutPosition, focus + ray * clamp(along, 0.0, 1.0));
      float between = step(0.025, along) * (1.0 - step(0.98, along));
      float nearby = 1.0 - smoothstep(10.0, 12.0, distance(vCutPosition.xz, focus.xz));
      return (1.0 - smoothstep(0.95, 1.85, gap)) * between * nearby * smoothstep(0.55, 0.9, vCutPosition.y);
    }
  `,
  clipping_planes_fragment: /* glsl */ `
    if (cutStrength > 0.001) {
      float opening = max(cutTube(cutPlayer), cutTube(cutGoal) * cutGoalActive) * cutStrength;
      if (fract(dot(floor(gl_FragCoord.xy), vec2(0.754877666, 0.569840296))) < opening) discard;
    }
  `,
};

function depthMaterialFor(source: Material): MeshDepthMaterial {
  const map = "map" in source && source.map instanceof Texture ? source.map : null;
  return new MeshDepthMaterial({ map, alphaTest: source.alphaTest, side: source.side });
}

/** Cuts a dithered tube through the buildings, and their shadows, from the camera to the hero and to his goal. */
export class LocalCutaway {
  readonly uniforms = {
    cutStrength: { value: 0 },
    cutGoalActive: { value: 0 },
    cutEye: { value: new Vector3() },
    cutPlayer: { value: new Vector3() },
    cutGoal: { value: new Vector3() },
  };
  private readonly patched = new WeakSet<Material>();
  private readonly depth = buildDepthMaterial();

  attach(root: Object3D): void {
    const depthMaterials = new Map<Material, Material>();
    this.patch(this.depth);
    root.traverse((mesh) => {
      if (!isMesh(mesh) || mesh instanceof InstancedMesh || Array.isArray(mesh.material)) return;
      if (mesh.userData.staysWhole) return;
      // A shader written from scratch, such as the lake's, has none of the chunks that a patch hangs on.
      if (mesh.material instanceof ShaderMaterial) return;
      if (!mesh.customDepthMaterial) {
        mesh.customDepthMaterial = depthMaterials.get(mesh.material) ?? depthMaterialFor(mesh.material);
        depthMaterials.set(mesh.material, mesh.customDepthMaterial);
      }
      mesh.userData.depthMaterial = this.depth; // or the ground would be dark under walls that are open
      this.patch(mesh.material);
      this.patch(mesh.customDepthMaterial);
    });
  }

  update(
    camera: Camera,
    hero: Point,
    objective: Point | undefined,
    enabled: boolean,
    dt: number,
    reduced = false,
  ): void {
    const { cutStrength, cutGoalActive, cutEye, cutPlayer, cutGoal } = this.uniforms;
    cutEye.value.copy(camera.position);
    cutPlayer.value.set(hero.x, cutawayConfig.heroHeight, hero.z);
    cutGoalActive.value = objective && planarDistance(objective, hero) <= objectiveReach ? 1 : 0;
    if (objective) cutGoal.value.set(objective.x, cutawayConfig.goalHeight, objective.z);
    const wanted = enabled ? cutawayConfig.strength : 0;
    const step = clampNumber(dt, 0, longestCameraStep);
    cutStrength.value = reduced ? wanted : MathUtils.damp(cutStrength.value, wanted, cutawayConfig.rate, step);
  }

  clear(): void {
    this.uniforms.cutStrength.value = 0;
    this.uniforms.cutGoalActive.value = 0;
  }

  /** Cuts through what is made of it, and leaves the shadow whole. */
  patch(material: Material): void {
    if (this.patched.has(material)) return;
    this.patched.add(material);
    patchShader(material, { key: "local-cutaway-v1", uniforms: this.uniforms, vertex, fragment });
  }
}
