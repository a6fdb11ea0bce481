// The two men seen and lit from the front, as their heads wear them.

import { clampNumber } from "../../../src/core/geometry";
import { seededRandom } from "../../../src/core/random";
import { bell } from "../../../src/models/people/heads/head-surface";
import {
  eyePlace,
  featureDepth,
  mouthHeight,
  type PersonIdentity,
} from "../../../src/models/people/heads/sculpted-head";
import { blur, type Chance, mix, noise, ramp, tileSize } from "../textures/fields";
import { FaceCanvas, type Spot } from "./face-canvas";
import {
  beardCover,
  creaseDepth,
  eyeShape,
  type FaceLook,
  faceLooks,
  finerDepth,
  lidDepth,
  lids,
  lipEdges,
} from "./face-features";

/**
 * Works from a mask of the opening between the lids, then lays white, iris, pupil, shade, glint,
 * lashes and lower rim over each other in that order, so a later coat covers an earlier one.
 */
function paintEyes(canvas: FaceCanvas, look: FaceLook): void {
  canvas.each((at, x, y) => {
    const aside = Math.abs(x);
    const along = (aside - eyePlace.aside) / eyeShape.halfWidth;
    const level = y - eyePlace.height;
    if (Math.abs(along) > 1.15 || Math.abs(level) > 0.011) return;
    const { upper, lower } = lids(clampNumber(along, -1, 1));
    // The smaller of the distances to the two lids decides, so the mask falls from 1 to 0 between
    // 0.3 mm inside and 0.3 mm outside the nearer edge, and also fades at the corners.
    const inside = ramp(-0.0003, 0.0003, Math.min(upper - level, level - lower)) * ramp(1.02, 0.97, Math.abs(along));
    const away = Math.hypot(aside - eyePlace.aside, level - 0.0006);
    // Distance can use the mirrored place, but this angle and the glint below keep the true
    // direction of x, so both eyes catch the light on the same side.
    const angle = Math.atan2(level - 0.0006, x - Math.sign(x) * eyePlace.aside);
    canvas.coat(at, 0xc4b8ac, inside);
    canvas.coat(at, 0xa86d62, 0.5 * inside * ramp(0.5, 1, Math.abs(along)));
    const iris = inside * ramp(eyeShape.iris + 0.0003, eyeShape.iris - 0.0003, away);
    const fibres = 0.5 + 0.25 * Math.sin(17 * angle) + 0.25 * Math.sin(29 * angle + 2);
    canvas.coat(at, look.iris, iris);
    canvas.coat(at, look.irisEdge, iris * (0.3 * fibres + 0.85 * ramp(0.0048, 0.0066, away)));
    canvas.coat(at, 0x070505, inside * ramp(eyeShape.pupil + 0.0003, eyeShape.pupil - 0.0003, away));
    // The upper lid's shadow comes before the glint, which would otherwise be dimmed with the
    // rest.
    canvas.light(at, 1 - inside * 0.55 * ramp(upper - 0.0042, upper, level));
    const glint = Math.hypot(x - Math.sign(x) * eyePlace.aside + 0.002, level - 0.0026);
    canvas.coat(at, 0xf4f1ec, 0.85 * inside * ramp(0.0015, 0.0007, glint));
    const lashes = ramp(0.0012, 0.0003, Math.abs(level - upper - 0.0002)) * ramp(1.12, 0.9, Math.abs(along));
    canvas.coat(at, 0x1a100c, 0.88 * lashes);
    const rim = ramp(0.001, 0.0002, Math.abs(level - lower + 0.0002)) * ramp(1.05, 0.8, Math.abs(along));
    canvas.coat(at, 0x5d3a2e, 0.55 * rim);
  });
}

function paintBrows(canvas: FaceCanvas, look: FaceLook, chance: Chance): void {
  for (const side of [-1, 1]) {
    for (let hair = 0; hair < 620; hair++) {
      const along = chance();
      const aside = mix(0.0165, 0.083, along);
      // The scowl pulls down the inner end alone and is gone by 0.55 along. At along 0 the arch
      // gives about 0.2129, which becomes 0.2111 with a scowl of 0.0018 and 0.2071 with 0.0058.
      const middle =
        0.2105 +
        0.0095 * Math.sin(Math.PI * (0.08 + 0.72 * along)) -
        0.004 * ramp(0.7, 1, along) -
        look.scowl * ramp(0.55, 0, along);
      const thickness = 0.0058 * look.brow * (1 - 0.75 * along ** 2.5) * ramp(-0.12, 0.15, along);
      const y = middle + (chance() * 2 - 1) * thickness;
      // Radians from the horizontal, pointing outwards: nearly upright at the inner end, dipping
      // slightly below level from 0.75 along, with up to 0.2 of scatter either way.
      const lean = mix(1.25, -0.28, ramp(0, 0.75, along)) + (chance() - 0.5) * 0.4;
      const length = mix(0.006, 0.0095, chance());
      const to: Spot = [side * (aside + length * Math.cos(lean)), y + length * Math.sin(lean)];
      const bend: Spot = [
        side * (aside + 0.6 * length * Math.cos(lean + 0.25)),
        y + 0.6 * length * Math.sin(lean + 0.25),
      ];
      canvas.hair([side * aside, y], bend, to, 1.5, look.hair[chance() < 0.75 ? 0 : 2], 0.62);
    }
  }
}

function paintBeard(canvas: FaceCanvas, look: FaceLook, chance: Chance): void {
  // An even coat goes under the hairs, so that gaps between them do not show bare skin.
  canvas.each((at, x, y) => {
    const cover = beardCover(x, y);
    if (cover > 0) canvas.coat(at, look.hair[1], 0.8 * cover);
    const aboveLip = bell(x, 0, 0.03) * bell(y, lipEdges(Math.abs(x), look).top + 0.002, 0.0035);
    canvas.coat(at, look.hair[1], 0.5 * aboveLip);
  });
  for (let hair = 0; hair < 15000; hair++) {
    const [x, y] = [(chance() * 2 - 1) * 0.125, chance() * 0.155];
    // Thins evenly scattered roots to the beard's density: a cover of 0.5 keeps about 55 in 100,
    // and above 0.91 all stay.
    if (chance() > beardCover(x, y) * 1.1) continue;
    const length = mix(0.006, 0.011, chance()) * (y > mouthHeight && Math.abs(x) < 0.03 ? 0.55 : 1);
    // Here the lean counts from straight down; it grows outwards until 0.06 m from the middle.
    const lean = clampNumber(x / 0.06, -1, 1) * 0.55 + (chance() - 0.5) * 0.7;
    const to: Spot = [x + length * Math.sin(lean), y - length * Math.cos(lean)];
    const bend: Spot = [x + 0.3 * length * Math.sin(lean), y - 0.6 * length * Math.cos(lean)];
    canvas.hair([x, y], bend, to, 1.3, look.hair[Math.floor(chance() * 3.4)], 0.5);
  }
}

function paintHair(canvas: FaceCanvas, look: FaceLook, chance: Chance): void {
  canvas.each((at, x, y) => {
    const line = look.hairline(Math.abs(x));
    canvas.coat(at, look.hair[1], ramp(line - 0.004, line + 0.012, y));
  });
  for (let hair = 0; hair < 9000; hair++) {
    const x = (chance() * 2 - 1) * 0.23;
    const line = look.hairline(Math.abs(x));
    // The power crowds the roots towards the hairline: a draw of 0.5 lands only 38% of the way up.
    const y = line - 0.002 + chance() ** 1.4 * (0.39 - line);
    const length = mix(0.018, 0.042, chance());
    const lean = clampNumber(x / 0.1, -1, 1) * 0.55 + 0.16 + (chance() - 0.5) * 0.3;
    const to: Spot = [x + length * Math.sin(lean), y + length * Math.cos(lean)];
    const bend: Spot = [x + 0.2 * length * Math.sin(lean), y + 0.6 * length * Math.cos(lean)];
    // The power favours the dark end of the four tones: draws below about 0.42 take the darkest,
    // those above about 0.84 the lightest.
    canvas.hair([x, y], bend, to, 1.7, look.hair[Math.floor(chance() ** 1.6 * 4)], 0.5);
  }
}

/**
 * Gathers the relief into a depth map in metres first, because the shading needs each texel's
 * neighbours, then colours and lights the skin, and lastly adds lips and nostrils over it.
 */
function paintSkin(canvas: FaceCanvas, identity: PersonIdentity, look: FaceLook, chance: Chance): void {
  const depth = new Float32Array(tileSize * tileSize);
  canvas.each((at, x, y) => {
    const aside = Math.abs(x);
    const plain = ramp(0.118, 0.084, aside);
    depth[at] =
      plain === 0
        ? 0
        : plain *
          (0.55 * featureDepth(identity, x, y) +
            finerDepth(x, y, look) +
            look.age * creaseDepth(x, y) +
            lidDepth(x, y, look.age));
  });
  const [near, wide] = [blur(depth, 5), blur(depth, 22)];
  const [mottle, pores] = [noise(chance, 10, 0.6), noise(chance, 256, 0.7)];
  // Metres per texel across; the 0.46 has to stay equal to the picture width in the face canvas,
  // or the slopes come out wrong.
  const texel = 0.46 / tileSize;
  canvas.each((at, x, y) => {
    const aside = Math.abs(x);
    const plain = ramp(0.105, 0.08, aside);
    // Full cover wipes whatever the texel held, so the skin has to be painted before everything
    // else.
    canvas.coat(at, look.skin);
    const flush =
      0.26 * bell(aside, 0.062, 0.026) * bell(y, 0.153, 0.022) +
      0.34 * bell(x, 0, 0.02) * bell(y, 0.146, 0.016) +
      0.16 * bell(y, 0.255, 0.03) * bell(x, 0, 0.06);
    canvas.coat(at, look.flush, plain * (flush + 0.04 * mottle[at]));
    const socket = bell(aside, 0.045, 0.024) * bell(y, 0.192, 0.015) + bell(aside, 0.022, 0.01) * bell(y, 0.199, 0.013);
    canvas.coat(at, 0x6b4136, look.socket * socket);
    const hollow = bell(aside, 0.078 - 0.2 * (0.11 - y), 0.018) * bell(y, 0.112, 0.028);
    canvas.coat(at, 0x6d4c42, 26 * look.gaunt * hollow);
    if (!look.bearded) canvas.coat(at, 0x7c6d66, 0.3 * ramp(0.128, 0.095, y) * plain);
    const up = (depth[Math.max(0, at - tileSize)] - depth[Math.min(depth.length - 1, at + tileSize)]) / (2 * texel);
    // Past either end of the array the read is undefined and the slope NaN, which the fallback
    // turns into 0. At row ends the index wraps to another row, where the depth is 0 as well.
    const across = (depth[at + 1] - depth[at - 1]) / (2 * texel) || 0;
    // Light falls from above: flat skin gives 1, a slope of 0.5 that overhangs gives about 0.66,
    // and one of -0.5 that faces up about 1.1.
    const lit = (1 - 0.5 * up) / Math.hypot(1, 1.1 * up, 0.8 * across);
    // Darkens what lies deeper than its blurred surroundings: 2 mm below the near blur and 4 mm
    // below the wide one gives -0.154, so about 15% less light.
    const shade = clampNumber(55 * (depth[at] - near[at]) + 11 * (depth[at] - wide[at]), -0.4, 0.1);
    canvas.light(at, mix(1, clampNumber(lit, 0.45, 1.14), 0.62) * (1 + shade) * (1 + 0.012 * pores[at] * plain));
  });
  canvas.each((at, x, y) => {
    const aside = Math.abs(x);
    if (aside > 0.04 || Math.abs(y - mouthHeight) > 0.02) return;
    const { top, line, bottom } = lipEdges(aside, look);
    const ends = ramp(0.0345, 0.03, aside);
    const red = ramp(top + 0.0007, top - 0.0012, y) * ramp(bottom - 0.001, bottom + 0.0016, y) * ends;
    canvas.coat(at, look.lips, 0.68 * red);
    canvas.light(
      at,
      1 + 0.1 * red * bell(y, (line + bottom) / 2 + 0.0008, 0.0026) - 0.12 * red * ramp(line, line + 0.002, y),
    );
    canvas.coat(at, 0x351712, 0.8 * ramp(0.0011, 0.0002, Math.abs(y - line)) * ramp(0.036, 0.03, aside));
  });
  canvas.each((at, x, y) => {
    // An ellipse around each nostril, tilted to rise outwards; 1 is its rim.
    const nostril = Math.hypot((Math.abs(x) - 0.0108) / 0.0048, (y - 0.1372 - 0.12 * (Math.abs(x) - 0.0108)) / 0.0021);
    canvas.coat(at, 0x2b1510, 0.85 * ramp(1.15, 0.55, nostril));
  });
}

/** The picture that both the built and the delivered head wear: three bytes for each texel of a 1024 x 1024 square. */
export function paintFace(identity: PersonIdentity): Uint8ClampedArray {
  const look = faceLooks[identity];
  const chance = seededRandom(look.seed);
  const canvas = new FaceCanvas(identity);
  // All painters but the eyes draw from one random sequence, so an added draw or a changed order
  // alters every hair painted afterwards.
  paintSkin(canvas, identity, look, chance);
  paintEyes(canvas, look);
  paintHair(canvas, look, chance);
  if (look.bearded) paintBeard(canvas, look, chance);
  paintBrows(canvas, look, chance);
  return canvas.bytes();
}
