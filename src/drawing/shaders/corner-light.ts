import type { ShaderPatch } from "./shader-patch";

// Of all places with such bodies, only the street has just two directional lights, sun and rim. Elsewhere, and in a
// finisher, they come too near for it.
const shared = /* glsl */ `
  #if NUM_DIR_LIGHTS == 2 && defined(USE_ENVMAP) && !defined(SEEN_CLOSELY)
    #define LIT_AT_CORNERS
    varying vec3 vCornerLight;
    varying float vCornerPaleness;
  #endif
`;

/**
 * For rough bodies whose triangles are hardly larger than a pixel: only the sun is worked out for each pixel, and all other
 * light at the triangles' corners. What little gloss they have looks like a paler colour.
 */
export const cornerLight: ShaderPatch = {
  key: "corner-light-v1",
  vertex: {
    common: /* glsl */ `
      ${shared}
      #ifdef LIT_AT_CORNERS
        #include <lights_pars_begin>
        uniform samplerCube envMap;
        uniform float envMapIntensity;
      #endif
    `,
    fog_vertex: /* glsl */ `
      #ifdef LIT_AT_CORNERS
        vec3 outward = normalize(transformedNormal);
        vCornerPaleness = 0.015 / (0.3 + saturate(dot(outward, normalize(vViewPosition))));
        vCornerLight = PI * envMapIntensity * textureLod(envMap, outward * mat3(viewMatrix), 16.0).rgb; // all blurred
        vCornerLight += getHemisphereLightIrradiance(hemisphereLights[0], outward);
        IncidentLight light;
        #pragma unroll_loop_start
        for (int i = 0; i < NUM_POINT_LIGHTS; i++) {
          getPointLightInfo(pointLights[ i ], mvPosition.xyz, light);
          vCornerLight += saturate(dot(outward, light.direction)) * light.color;
        }
        #pragma unroll_loop_end
        getDirectionalLightInfo(directionalLights[1], light);
        vCornerLight += saturate(dot(outward, light.direction)) * light.color;
      #endif
    `,
  },
  fragment: {
    common: shared,
    lights_physical_fragment: /* glsl */ `
      #ifdef LIT_AT_CORNERS
        IncidentLight sun;
        getDirectionalLightInfo(directionalLights[0], sun);
        vec3 light = saturate(dot(normal, sun.direction)) * sun.color;
        #ifdef USE_SHADOWMAP
          DirectionalLightShadow caster = directionalLightShadows[0];
          light *= getShadow(directionalShadowMap[0], caster.shadowMapSize, caster.shadowIntensity, caster.shadowBias,
            caster.shadowRadius, vDirectionalShadowCoord[0]);
        #endif
        reflectedLight.directDiffuse = BRDF_Lambert(diffuseColor.rgb + vCornerPaleness) * (light + vCornerLight);
      #else // what the library does for each pixel
    `,
    lights_fragment_end: "#endif",
  },
};
