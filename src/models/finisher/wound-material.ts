import { DoubleSide, type IUniform, MeshStandardMaterial } from "three";
import { patchShader } from "../../drawing/shaders/shader-patch";
import { passSurfacePoint, solidNoiseGlsl, surfacePoint } from "../vehicles/surface-patches";

/** The cut flesh of all pieces. */
export interface WoundMaterial {
  material: MeshStandardMaterial;
  cutEnergy: IUniform<number>; // 1 after a blade of light, whose rim is burnt
  cutHeat: IUniform<number>; // how much that rim still glows
}

export function woundMaterial(): WoundMaterial {
  const cutEnergy = { value: 0 };
  const cutHeat = { value: 0 };
  const material = new MeshStandardMaterial({ vertexColors: true, roughness: 0.58, metalness: 0, side: DoubleSide });
  patchShader(material, {
    key: "alley-wound-v3",
    uniforms: { cutEnergy, cutHeat },
    vertex: {
      head: `${passSurfacePoint.head}\nvarying vec2 vWound;`,
      begin_vertex: `${passSurfacePoint.begin_vertex} vWound = uv;`,
    },
    fragment: {
      head: `${surfacePoint}\nvarying vec2 vWound;\nuniform float cutEnergy, cutHeat;\n${solidNoiseGlsl("127.1, 311.7, 74.7")}`,
      color_fragment: `
        float tissue = mix(solidNoise(180.0 * vSurfacePoint), 0.5,
          smoothstep(0.4, 1.5, length(fwidth(180.0 * vSurfacePoint))));
        float fibrePhase = dot(vSurfacePoint, vec3(91.0, 127.0, 73.0)) + 1.2 * tissue;
        float fibres = mix(pow(abs(sin(fibrePhase)), 5.0), 0.31, smoothstep(0.4, 1.5, fwidth(fibrePhase)));
        float crevice = solidNoise(45.0 * vSurfacePoint);
        float burntRim = cutEnergy * smoothstep(0.55, 0.92, length(vWound));
        diffuseColor.rgb *= 0.54 + 0.3 * tissue + 0.23 * fibres;
        diffuseColor.rgb *= mix(vec3(1.0), vec3(0.35, 0.21, 0.18), 0.65 * smoothstep(0.64, 0.86, crevice));
        diffuseColor.rgb = mix(diffuseColor.rgb, vec3(0.028, 0.036, 0.038), 0.86 * burntRim);`,
      roughnessmap_fragment: "roughnessFactor = mix(mix(0.27, 0.61, crevice), 0.85, burntRim);",
      emissivemap_fragment: "totalEmissiveRadiance += vec3(0.08, 0.76, 1.0) * 1.8 * cutHeat * burntRim;",
      normal_fragment_maps: "normal = bumpedNormal(normal, -vViewPosition, 0.0012 * (0.55 * fibres + 0.45 * crevice));",
    },
  });
  return { material, cutEnergy, cutHeat };
}
