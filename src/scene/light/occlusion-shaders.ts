/** By which share a surface's distance grows from one pixel to the next. Its depth is written beside it. */
export const occlusionSlopes = /* glsl */ `
  void main() {
    // Comes first: a pixel that is cut away leaves its neighbours nothing to compare with.
    vec2 slope = -vec2(dFdx(gl_FragCoord.w), dFdy(gl_FragCoord.w)) / gl_FragCoord.w;
    #include <clipping_planes_fragment>
    gl_FragColor.rg = clamp(slope, -9.0, 9.0); // seen edge-on, it could pass what the target holds
  }
`;

/**
 * How open the view is around each pixel: along three lines through it, the search looks both ways for what rises highest.
 * It compares slopes over the view ray, which follow from the depths alone, and so needs no place in space. It writes the
 * openness, the distance and the normal's way aside: all that the smoothing reads.
 */
export const occlusionSearch = /* glsl */ `
  const float radius = 1.4; // m
  const float thickness = 1.6; // m
  const int samples = 8;
  const int steps = (samples + 2) / 3; // either way along each line

  varying vec2 vUv;
  uniform sampler2D source;
  uniform sampler2D slopes;
  uniform mat4 projectionMatrix;

  #define depthAt(place) textureLod(source, place, 0.0).r

  void main() {
    float depth = depthAt(vUv);
    if (depth >= 1.0) {
      gl_FragColor = vec4(1.0, 60000.0, 0.0, 0.0);
      return;
    }
    vec2 resolution = vec2(textureSize(source, 0));
    vec2 lens = vec2(projectionMatrix[0][0], projectionMatrix[1][1]);
    vec2 ray = (2.0 * vUv - 1.0) / lens;
    float slant = 1.0 + dot(ray, ray);
    // Times a difference in depth: how much farther a place lies, as a share of its distance.
    float scale = 2.0 / (1.0 - projectionMatrix[2][2] - 2.0 * depth);
    float range = -0.5 * projectionMatrix[3][2] * scale;
    vec2 limit = thickness / (range * vec2(scale, 1.0));
    vec2 rise = 0.5 * resolution * lens * textureLod(slopes, vUv, 0.0).rg;

    float reach = radius / (float(steps) * range);
    float steepness = slant * scale / reach;
    // Neighbours turn their lines by sixths of the way from one to the next. The smoothing reads all six about alike.
    float turn = 1.0472 * fract(dot(gl_FragCoord.xy, vec2(1.0, 3.0) / 6.0));
    vec2 direction = vec2(cos(turn), sin(turn));
    float open = 0.0;
    for (int line = 0; line < 3; line++) {
      float along = dot(ray, direction);
      float across = slant - along * along;
      // The surface's normal within the plane of line and ray.
      float lean = -(along + slant * dot(rise, direction)) * inversesqrt(across);
      float upright = inversesqrt(1.0 + lean * lean);
      vec2 horizon = vec2(lean, -lean) * upright;
      vec2 stride = 0.5 * reach * lens * direction;
      for (int i = 1; i <= steps; i++) {
        vec2 way = float(i) * stride;
        vec2 gap = vec2(depthAt(vUv + way), depthAt(vUv - way)) - depth;
        vec2 fall = gap * steepness / float(i) + vec2(along, -along);
        vec2 near = step(abs(gap), limit.x - limit.y * gap);
        horizon += near * max(vec2(0.0), -fall * inversesqrt(fall * fall + across) - horizon) * 2.0 / float(i + 1);
      }
      horizon = clamp(horizon, -1.0, 1.0); // rounding may leave it beyond
      vec2 angle = acos(horizon);
      vec2 area = sqrt(1.0 - horizon * horizon) * horizon - angle;
      open += upright * (lean * (area.x - area.y) + 2.0 - dot(horizon, horizon));
      direction = mat2(0.5, 0.8660254, -0.8660254, 0.5) * direction;
    }
    float facing = 1.0 + dot(rise, ray);
    vec2 aside = rise * inversesqrt(dot(rise, rise) + facing * facing);
    gl_FragColor = vec4(clamp(open / 6.0, 0.0, 1.0), range, aside);
  }
`;

/** Averages the openness over what lies about as far away and faces about the same way. */
export const occlusionSmoothing = /* glsl */ `
  const float radius = 3.0; // pixels
  const float farthest = 3.0; // m, nearer or farther away
  const float widest = 0.67; // the square of how far two normals part
  const int samples = 8;

  varying vec2 vUv;
  uniform sampler2D source;

  void main() {
    vec2 resolution = vec2(textureSize(source, 0));
    vec4 centre = textureLod(source, vUv, 0.0);
    vec2 sum = vec2(centre.r, 1.0);
    for (int i = 0; i < samples; i++) {
      float turn = 2.4 * float(i); // along a spiral
      float way = mix(1.0, radius, float(i * i) / float((samples - 1) * (samples - 1)));
      vec4 found = textureLod(source, vUv + way * vec2(cos(turn), sin(turn)) / resolution, 0.0);
      vec2 bend = found.ba - centre.ba;
      vec2 likeness = max(vec2(0.0), 1.0 - vec2(abs(found.g - centre.g) / farthest, dot(bend, bend) / widest));
      sum += likeness.x * likeness.y * vec2(found.r, 1.0);
    }
    gl_FragColor.r = sum.x / sum.y;
  }
`;

/** What is drawn already keeps the light that its openness lets through. */
export const occlusionBlend = /* glsl */ `
  const float intensity = 0.7;

  varying vec2 vUv;
  uniform sampler2D source;

  void main() {
    gl_FragColor = vec4(0.0, 0.0, 0.0, intensity * (1.0 - texture2D(source, vUv).r));
  }
`;
