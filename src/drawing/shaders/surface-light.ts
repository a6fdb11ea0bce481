import { ShaderChunk } from "three";
import type { StagePatch } from "./shader-patch";

// The library's own sums for lit surfaces, in fewer steps: every lit pixel pays for each. The light stays the same, and
// what is coated or woven (the library's physical materials) is lit as before.

ShaderChunk.envmap_physical_pars_fragment += /* glsl */ `
  #if defined(USE_ENVMAP) && defined(ENVMAP_TYPE_PMREM)
    // A cube answers to a direction of any length, and no surroundings are ever turned.
    vec3 surroundingIrradiance(vec3 normal) {
      return PI * envMapIntensity * textureLod(envMap, normal * mat3(viewMatrix), ENVMAP_MAX_LOD).rgb;
    }
    vec3 surroundingRadiance(vec3 toEye, vec3 normal, float roughness) {
      vec3 mirrored = mix(reflect(-toEye, normal), normal, pow4(roughness));
      return envMapIntensity * textureLod(envMap, mirrored * mat3(viewMatrix), roughnessToMip(roughness)).rgb;
    }
    #define getIBLIrradiance surroundingIrradiance
    #define getIBLRadiance surroundingRadiance
  #endif
`;

ShaderChunk.lights_pars_begin += /* glsl */ `
  #if NUM_POINT_LIGHTS > 0
    // Every lamp has a reach, and fades with the square of its distance.
    void lampLight(const in PointLight lamp, const in vec3 position, out IncidentLight light) {
      vec3 way = lamp.position - position;
      float squared = dot(way, way);
      float share = squared / pow2(lamp.distance);
      light.direction = way * inversesqrt(squared);
      light.color = lamp.color * (pow2(saturate(1.0 - pow2(share))) / max(squared, 0.01));
      light.visible = true;
    }
    #define getPointLightInfo lampLight
  #endif
`;

ShaderChunk.lights_physical_pars_fragment += /* glsl */ `
  #ifndef PHYSICAL
    // What all lights have in common is multiplied once, by the last of these three, instead of for each light.
    void addLight(
      const in IncidentLight light, const in vec3 position, const in vec3 normal, const in vec3 toEye, const in vec3 coat,
      const in PhysicalMaterial material, inout ReflectedLight sum
    ) {
      if (!light.visible) return; // a lamp, which waits for the others
      float facingLight = dot(normal, light.direction);
      float facingEye = dot(normal, toEye);
      float facingBoth = saturate(0.5 * (facingLight + facingEye)); // cut off one by one, they would sparkle against the sun
      facingLight = saturate(facingLight);
      facingEye = saturate(facingEye);
      // The squared cosine of half the angle between light and eye; never quite zero, which rounding could bring below it.
      float halfway = 0.500001 + 0.5 * dot(light.direction, toEye);
      float away = 1.0 - sqrt(halfway);
      float edge = away * pow4(away);
      float grain = pow4(material.roughness);
      float polish = 1.0 - grain;
      float spread = 1.0 - polish * pow2(facingBoth) / halfway;
      float masked = facingLight * sqrt(grain + polish * pow2(facingEye)) + facingEye * sqrt(grain + polish * pow2(facingLight));
      float gloss = 0.5 * RECIPROCAL_PI * grain * facingLight / (pow2(spread) * max(masked, EPSILON));
      sum.directSpecular += gloss * (material.specularColorBlended * (1.0 - edge) + edge) * light.color;
      sum.directDiffuse += facingLight * (1.0 - edge) * (1.0 - material.specularColor) * light.color;
    }
    // Most pixels are out of every lamp's reach, and one branch for all lamps costs them less than one for each.
    void addLamps(
      const in vec3 position, const in vec3 normal, const in vec3 toEye, const in vec3 coat,
      const in PhysicalMaterial material, inout ReflectedLight sum
    ) {
      #if NUM_POINT_LIGHTS > 0
        bool isReached = false;
        vec3 way;
        #pragma unroll_loop_start
        for (int i = 0; i < NUM_POINT_LIGHTS; i++) {
          way = pointLights[i].position - position;
          isReached = isReached || dot(way, way) < pow2(pointLights[i].distance);
        }
        #pragma unroll_loop_end
        if (!isReached) return;
        IncidentLight light;
        #pragma unroll_loop_start
        for (int i = 0; i < NUM_POINT_LIGHTS; i++) {
          lampLight(pointLights[i], position, light);
          addLight(light, position, normal, toEye, coat, material, sum);
        }
        #pragma unroll_loop_end
      #endif
    }
    void addSkyLight(
      const in vec3 irradiance, const in vec3 position, const in vec3 normal, const in vec3 toEye, const in vec3 coat,
      const in PhysicalMaterial material, inout ReflectedLight sum
    ) {
      sum.indirectDiffuse += irradiance;
    }
    void reflectAll(
      const in vec3 radiance, const in vec3 irradiance, const in vec3 coatRadiance, const in vec3 position,
      const in vec3 normal, const in vec3 toEye, const in vec3 coat, const in PhysicalMaterial material,
      inout ReflectedLight sum
    ) {
      vec3 albedo = BRDF_Lambert(material.diffuseContribution);
      vec3 once = vec3(0.0);
      vec3 again = vec3(0.0);
      computeMultiscattering(material.dfg, material.specularColor, material.specularF90, once, again);
      sum.indirectDiffuse = albedo * (1.0 - once - again) * (sum.indirectDiffuse + irradiance);
      addLamps(position, normal, toEye, coat, material, sum);
      sum.directDiffuse *= albedo;
      once = again = vec3(0.0);
      computeMultiscattering(material.dfg, material.specularColorBlended, material.specularF90, once, again);
      sum.directSpecular *= material.multiScatteringCompensation;
      sum.indirectSpecular = once * radiance + again * RECIPROCAL_PI * irradiance;
    }
    #undef getPointLightInfo
    #define getPointLightInfo(lamp, position, light) light.visible = false
    #undef RE_Direct
    #undef RE_IndirectDiffuse
    #undef RE_IndirectSpecular
    #define RE_Direct addLight
    #define RE_IndirectDiffuse addSkyLight
    #define RE_IndirectSpecular reflectAll
  #endif
`;

ShaderChunk.shadowmap_pars_fragment += /* glsl */ `
  #if defined(USE_SHADOWMAP) && defined(SHADOWMAP_TYPE_PCF)
    // Turns the whole disk of samples at once, where the library works out an angle for each.
    float softShadow(sampler2DShadow map, vec2 size, float intensity, float bias, float radius, vec4 coord) {
      vec3 spot = coord.xyz / coord.w;
      spot.z += bias;
      bool isMapped = receiveShadow && all(lessThanEqual(abs(spot.xy - 0.5), vec2(0.5))) && spot.z <= 1.0;
      float angle = PI2 * interleavedGradientNoise(gl_FragCoord.xy);
      vec2 turn = radius / size * vec2(cos(angle), sin(angle));
      mat2 disk = mat2(turn, -turn.y, turn.x);
      float lit = texture(map, vec3(spot.xy + disk * vogelDiskSample(0, 5, 0.0), spot.z))
        + texture(map, vec3(spot.xy + disk * vogelDiskSample(1, 5, 0.0), spot.z))
        + texture(map, vec3(spot.xy + disk * vogelDiskSample(2, 5, 0.0), spot.z))
        + texture(map, vec3(spot.xy + disk * vogelDiskSample(3, 5, 0.0), spot.z))
        + texture(map, vec3(spot.xy + disk * vogelDiskSample(4, 5, 0.0), spot.z));
      return isMapped ? mix(1.0, 0.2 * lit, intensity) : 1.0;
    }
    #define getShadow softShadow
    #ifndef PHYSICAL
      #define receiveShadow true // asked above: a branch around the samples costs more than they do
    #endif
  #endif
`;

/**
 * For surfaces with so little metal that it only dims their colour: it is dimmed, and the metal is then none at all, which
 * spares each pixel what only metals reflect.
 */
export const hardlyMetal: StagePatch = {
  metalnessmap_fragment: "diffuseColor.rgb *= 1.0 - 0.8 * metalnessFactor; metalnessFactor = 0.0;",
};
