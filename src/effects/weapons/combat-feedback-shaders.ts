import type { IUniform, ShaderMaterial } from "three";
import { effectMaterial } from "../../drawing/shaders/effect-shader";

/** A ribbon along the instance's z axis that faces the camera and is never thinner than 2.5 px (plasma: 4). */
export function tracerMaterial(viewportHeight: IUniform<number>): ShaderMaterial {
  return effectMaterial({
    glowing: true,
    uniforms: { viewportHeight },
    varyings: "varying float vAlpha; varying vec2 vData;",
    vertex: /* glsl */ `
      uniform float viewportHeight;
      attribute float traceAlpha;
      attribute vec2 traceData;
      vec4 place() {
        vAlpha = traceAlpha;
        vData = traceData;
        vec3 along = (modelViewMatrix * instanceMatrix[2]).xyz;
        vec3 spine = viewCentre().xyz + along * position.y;
        vec3 across = cross(along, spine);
        across = length(across) > 1e-5 ? normalize(across) : vec3(1.0, 0.0, 0.0);
        float pixel = 2.0 * max(0.0, -spine.z) / (projectionMatrix[1][1] * viewportHeight);
        float width = max(instanceSize().x, pixel * (traceData.x > 1.5 ? 4.0 : 2.5));
        return vec4(spine + across * width * position.x, 1.0);
      }`,
    fragment: /* glsl */ `
      vec4 shade() {
        float across = abs(centred().x);
        float along = vUv.y;
        float edge = fall(0.55, 1.0, across);
        float core = fall(0.0, 0.6, across);
        if (vData.x > 1.5) {
          float head = fall(0.0, 0.2, abs(along - 0.8));
          float ripple = 0.76 + 0.24 * sin(30.0 * along - 22.0 * vData.y);
          edge *= max(head, ripple);
          core = max(head * fall(0.2, 0.9, across), 0.7 * ripple * fall(0.0, 0.35, across));
        } else if (vData.x > 0.5) {
          float strength = mix(0.45, 1.0, smoothstep(0.0, 0.8, along));
          edge *= strength;
          core *= strength;
        }
        float ends = smoothstep(0.0, 0.12, along) * fall(0.88, 1.0, along);
        return vec4(mix(vTint, vec3(1.0, 0.99, 0.95), 0.9 * core), vAlpha * edge * ends);
      }`,
  });
}

/** A square that faces the camera, with the shape of its kind of hit. */
export function hitFlashMaterial(calm: IUniform<number>): ShaderMaterial {
  return effectMaterial({
    glowing: true,
    opensBeforeHero: "true",
    uniforms: { calm },
    varyings: "varying vec2 vData;",
    vertex: /* glsl */ `
      attribute vec2 hitData;
      vec4 place() {
        vData = hitData;
        return nearer(billboard(), 0.3 + 0.6 * instanceSize().x); // its centre lies inside the body
      }`,
    fragment: /* glsl */ `
      uniform float calm;
      float streak(vec2 p, float reach, float width) {
        float taper = max(0.0, 1.0 - abs(p.x) / reach);
        return fall(0.3, 1.0, abs(p.y) / (width * taper + 0.03)) * smoothstep(0.0, 0.3, taper);
      }
      float star(vec2 p, float width) {
        return max(streak(p, 1.0, width), streak(p.yx, 1.0, width));
      }
      float glance(vec2 p) {
        return max(streak(0.7071 * vec2(p.x + p.y, p.y - p.x), 1.3, 0.2), streak(p, 0.7, 0.12));
      }
      float brokenRing(vec2 p, float age) {
        float radius = mix(mix(0.25, 0.8, age), 0.48, calm);
        float arcs = mix(0.35, 1.0, smoothstep(-0.6, -0.3, sin(3.0 * atan(p.y, p.x + 1e-5))));
        return max(arcs * fall(0.06, 0.17, abs(length(p) - radius)), fall(0.12, 0.4, length(p)));
      }
      float tongue(vec2 p) {
        float rise = (p.y + 0.35) / 1.3;
        float width = max(0.01, 0.5 * (1.0 - rise));
        return fall(0.4, 1.0, abs(p.x - 0.14 * rise * sin(5.0 * rise)) / width) * smoothstep(0.0, 0.2, rise) * fall(0.5, 1.0, rise);
      }
      float crescent(vec2 p) {
        float side = smoothstep(-0.25, 0.75, p.x + p.y);
        return max(side * fall(0.4, 1.0, abs(length(p) - 0.58) / (0.03 + 0.17 * side)), 0.35 * fall(0.0, 0.3, length(p)));
      }
      float shape(vec2 p, float style, float age) {
        if (style < 0.5) return star(p, 0.17);
        if (style < 1.5) return glance(p);
        if (style < 2.5) return max(0.6 * fall(0.15, 0.8, length(p)), star(p, 0.27));
        if (style < 3.5) return brokenRing(p, age);
        return style < 4.5 ? tongue(p) : crescent(p);
      }
      vec4 shade() {
        vec2 p = centred();
        float core = fall(0.08, 0.32, length(p));
        float cover = max(shape(p, vData.x, vData.y), vData.x > 4.5 ? 0.0 : core);
        return vec4(mix(vTint, vec3(1.0), 0.6 * core), cover * fall(0.08, 1.0, vData.y) * mix(0.9, 0.35, calm));
      }`,
  });
}
