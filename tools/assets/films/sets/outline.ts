import { CircleGeometry, Color, Group, type IUniform, Mesh, type Object3D, PlaneGeometry, ShaderMaterial } from "three";
import { meshesOf } from "../../../../src/drawing/shapes/meshes";
import { glare } from "./lamps";

export const ice = 0x8fd4ff;
const brown = 0x8a5a38;

/** Black, with the light from behind along its edge. */
const outline = new ShaderMaterial({
  uniforms: { ice: { value: new Color(ice) } },
  vertexShader: /* glsl */ `
    #include <common>
    #include <morphtarget_pars_vertex>
    #include <skinning_pars_vertex>
    varying vec3 vNormalSeen, vSeen;
    void main() {
      #include <beginnormal_vertex>
      #include <morphnormal_vertex>
      #include <skinbase_vertex>
      #include <skinnormal_vertex>
      #include <defaultnormal_vertex>
      #include <begin_vertex>
      #include <morphtarget_vertex>
      #include <skinning_vertex>
      #include <project_vertex>
      vNormalSeen = transformedNormal;
      vSeen = mvPosition.xyz;
    }`,
  fragmentShader: /* glsl */ `
    uniform vec3 ice;
    varying vec3 vNormalSeen, vSeen;
    void main() {
      vec3 normal = normalize(vNormalSeen);
      float facing = abs(dot(normal, normalize(vSeen)));
      float depth = facing * facing;
      float inside = depth / max(fwidth(depth), 1e-5); // px from the outline
      float edge = exp(-inside / 3.5) * pow(1.0 - facing, 3.0) * smoothstep(-0.8, 0.3, normal.y);
      edge *= smoothstep(0.45, 0.15, fwidth(facing)); // no seams and buttons
      gl_FragColor = vec4(vec3(0.0012, 0.002, 0.003) + 1.8 * edge * ice, 1.0);
      #include <tonemapping_fragment>
      #include <colorspace_fragment>
    }`,
});

/** Lets a figure stand against the light, or in it again. */
export function outlineOf(figure: Object3D): (outlined: boolean) => void {
  const surfaces = meshesOf(figure).map((mesh) => ({ mesh, lit: mesh.material }));
  return (outlined) => {
    for (const { mesh, lit } of surfaces) mesh.material = outlined ? outline : lit;
  };
}

const eyeShader = {
  vertexShader: /* glsl */ `
    varying vec2 vPlace;
    void main() {
      vPlace = 2.0 * uv - 1.0;
      gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
    }`,
  fragmentShader: /* glsl */ `
    uniform vec3 ice, brown;
    uniform float awake, side;
    varying vec2 vPlace;
    void main() {
      vec2 place = vec2(vPlace.x, 0.5 * vPlace.y);
      float arch = 1.0 - place.x * place.x;
      float lid = min(0.35 * pow(arch, 0.8) - place.y + 0.06 * side * place.x, place.y - 0.06 * side * place.x + 0.23 * arch);
      float open = smoothstep(0.0, 0.05, lid);
      float reach = length(place - vec2(0.0, 0.04)) / 0.27;
      float angle = atan(place.y - 0.04, place.x);
      float fibres = 0.8 + 0.2 * sin(23.0 * angle + 3.0 * sin(7.0 * angle));
      vec3 iris = mix(1.1 * ice, 1.3 * brown, awake) * fibres * mix(1.25, 0.5, smoothstep(0.4, 1.0, reach));
      vec3 white = mix(0.1 * ice, vec3(0.4, 0.33, 0.27), awake) * arch;
      vec3 color = mix(iris, white, smoothstep(0.93, 1.05, reach));
      color *= smoothstep(0.3, 0.42, reach);
      color *= smoothstep(0.0, 0.16, 0.35 * arch - place.y); // the upper lid's shade
      color += 0.9 * smoothstep(0.09, 0.04, length(place - vec2(-0.1, 0.11)));
      gl_FragColor = vec4(color * open, open);
      #include <tonemapping_fragment>
      #include <colorspace_fragment>
    }`,
};

/** Lies over nose and mouth, whose own edges would shine in the dark face. */
function faceShade(): Mesh {
  const material = outline.clone();
  material.transparent = true;
  material.depthTest = material.depthWrite = false;
  const shade = new Mesh(new CircleGeometry(0.05, 24), material);
  shade.position.set(0, 0.126, 0.12);
  shade.renderOrder = -1; // the eyes' shine falls on it
  return shade;
}

/** Two eyes in a dark face, ice-blue until he knows himself. */
export class WatchfulEyes {
  readonly root = new Group();
  /** A lit face has its own. */
  readonly irises = new Group();
  private readonly awake: IUniform<number> = { value: 0 };
  private readonly glares = [-1, 1].map(() => glare(0.15));

  constructor() {
    this.root.add(this.irises);
    this.irises.add(faceShade());
    [-1, 1].forEach((side, index) => {
      const uniforms = {
        ice: { value: new Color(ice) },
        brown: { value: new Color(brown) },
        awake: this.awake,
        side: { value: side },
      };
      const eye = new Mesh(
        new PlaneGeometry(0.047, 0.0235),
        new ShaderMaterial({ ...eyeShader, uniforms, transparent: true, depthTest: false }),
      );
      const shine = this.glares[index];
      shine.material.color.set(0x58c8ff);
      eye.position.set(0.045 * side, 0.19, 0.12);
      shine.position.set(0.045 * side, 0.19, 0.13);
      this.irises.add(eye);
      this.root.add(shine);
    });
  }

  update(awake: number, shine: number): void {
    this.awake.value = awake;
    for (const { material } of this.glares) material.opacity = shine * (1 - awake);
  }
}
