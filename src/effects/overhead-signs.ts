import { type Camera, PlaneGeometry, Vector3 } from "three";
import { blastWarningColors } from "../combat/blasts";
import { type Enemy, enemyTitles } from "../combat/enemy";
import { menace } from "../combat/enemy-contact";
import { type Blast, type PlayerState, type Point, planarDistance } from "../core/run-state";
import type { SpacePoint } from "../core/services/graphics";
import { enemyKindTable } from "../core/tables";
import { pickupConfig } from "../scene/pickup-view";
import { effectMaterial } from "./kit/effect-shader";
import { HeroBox } from "./kit/hero-box";
import { drawOrder, InstancePool, poseAt } from "./kit/instance-pool";
import { ordnanceFlight } from "./ordnance";
import { trailConfig } from "./way-trail";

/** `width` is in metres; a sign grows where it would fill less than `leastShare` of the picture's height. */
const signLooks = {
  hero: { glyph: 0, color: 0x7affdf, width: 0.74, leastShare: 0.04 },
  attacker: { glyph: 1, color: 0xf5281e, width: 0.66, leastShare: 0.036 },
  arrival: { glyph: 1, color: 0xf5281e, width: 1.5, leastShare: 0.07 },
  friend: { glyph: 3, color: blastWarningColors.grenade, width: 0.66, leastShare: 0.036 },
  goal: { glyph: 2, color: trailConfig.color, width: 0.95, leastShare: 0.05 },
} as const;
type SignLook = (typeof signLooks)[keyof typeof signLooks];

/** What a sign has to stay clear of: a height as seen from the side, a radius as seen from above. In metres. */
const bodies = {
  onFoot: { height: 2.2, radius: 0.85 },
  riding: { height: 3.1, radius: 1.7 },
  enemy: { height: 1.75, radius: 0.45 }, // times the kind's size
  thrown: { height: 0.7, radius: 0.3 },
  gunship: { height: 0.2, radius: 0 },
  goal: { height: 1.1, radius: 0.8 },
} as const;
type Body = (typeof bodies)[keyof typeof bodies];

const mostSigns = { attackers: 3, thrown: 3, others: 4 } as const;
const pinBeyond = pickupConfig.labelWithin; // any nearer, a crate has its label there

const signShader = {
  glowing: true,
  varyings: "varying vec2 vSign;",
  vertex: /* glsl */ `
    attribute vec2 signData; // glyph, opacity
    vec4 place() {
      vSign = signData;
      return billboard();
    }`,
  fragment: /* glsl */ `
    const vec3 ink = vec3(0.004, 0.007, 0.006);
    float cover(float outside) {
      return fall(-0.5, 0.5, outside / fwidth(outside));
    }
    float triangle(vec2 p) {
      return max(0.866 * abs(p.x) + 0.5 * p.y - 0.43, -0.76 - p.y);
    }
    float pin(vec2 p) {
      return min(length(p - vec2(0.0, 0.3)) - 0.66, max(0.87 * abs(p.x) - 0.5 * p.y - 0.5, p.y));
    }
    float exclamation(vec2 p) {
      return min(length(vec2(p.x, p.y - clamp(p.y, -0.1, 0.26))) - 0.1, length(p + vec2(0.0, 0.41)) - 0.11);
    }
    float tick(vec2 p) {
      vec2 q = 0.7071 * vec2(p.x + p.y + 0.44, p.y - p.x + 0.2);
      return min(length(vec2(q.x - clamp(q.x, 0.0, 0.8), q.y)), length(vec2(q.x, q.y - clamp(q.y, 0.0, 0.4)))) - 0.13;
    }
    // How far outside its outline, and outside the figure on it.
    vec2 glyph(vec2 p) {
      if (vSign.x < 0.5) return vec2(triangle(-p), 1.0 + length(p));
      if (vSign.x < 1.5) return vec2(triangle(p), exclamation(p));
      if (vSign.x < 2.5) return vec2(pin(p), length(p - vec2(0.0, 0.3)) - 0.22);
      return vec2(length(p) - 0.95, tick(p));
    }
    vec4 shade() {
      vec2 outside = glyph(centred());
      vec3 paint = mix(vTint, vSign.x < 1.5 ? vec3(1.0) : ink, cover(outside.y));
      return vec4(mix(ink, paint, cover(outside.x + 0.13)), vSign.y * cover(outside.x));
    }`,
};

/** What there is to mark beside the hero. */
interface Sights {
  enemies: readonly Enemy[];
  blasts: readonly Blast[];
  goal?: Point;
  bossArrival?: Point;
  gunship?: SpacePoint;
}

const screenUp = new Vector3();

/** Signs that nothing covers: an arrowhead for the hero, a tick for what is on his side, warnings, and a pin for his goal. */
export class OverheadSigns {
  readonly signs = new InstancePool({
    name: "overhead-signs",
    geometry: new PlaneGeometry(),
    material: Object.assign(effectMaterial(signShader), { depthTest: false }),
    capacity: mostSigns.attackers + mostSigns.thrown + mostSigns.others,
    tinted: true,
    order: drawOrder.overheadSigns,
    buffers: { signData: 2 },
  });
  readonly mesh = this.signs.mesh;
  private readonly heroBox = new HeroBox();

  update(camera: Camera, hero: PlayerState, ringScale: number, sights: Sights): void {
    const { enemies, blasts, goal, bossArrival, gunship } = sights;
    this.heroBox.measure(camera, hero, ringScale);
    this.signs.begin();
    // Those who are upon him come first; sorting by distance would make the signs hop about in a throng.
    this.warn(camera, hero, enemies, true);
    this.warn(camera, hero, enemies, false);
    for (const blast of blasts) {
      const thrown = this.signs.count < mostSigns.attackers + mostSigns.thrown && ordnanceFlight(blast);
      if (thrown) this.raise(camera, signLooks.friend, thrown, bodies.thrown);
    }
    if (gunship) this.raise(camera, signLooks.friend, gunship, bodies.gunship);
    if (bossArrival) this.raise(camera, signLooks.arrival, bossArrival, bodies.goal);
    if (goal && planarDistance(goal, hero) > pinBeyond) this.raise(camera, signLooks.goal, goal, bodies.goal);
    this.raise(camera, signLooks.hero, hero, hero.vehicle ? bodies.riding : bodies.onFoot);
    this.signs.end();
  }

  /** Over a special enemy there is his label already. */
  private warn(camera: Camera, hero: PlayerState, enemies: readonly Enemy[], upon: boolean): void {
    for (const enemy of enemies) {
      if (this.signs.count === mostSigns.attackers) return;
      const opacity = enemyTitles[enemy.kind] ? 0 : menace(enemy, hero, hero.vehicle !== null);
      if (opacity === 0 || (opacity === 1) !== upon) continue;
      this.raise(camera, signLooks.attacker, enemy, bodies.enemy, enemyKindTable[enemy.kind].size, Math.sqrt(opacity));
    }
  }

  /** Up the screen from the top of the body, so that a lifted camera doesn't lay the sign on it. */
  private raise(
    camera: Camera,
    look: SignLook,
    { x, y = 0, z }: Point & { y?: number },
    body: Body,
    size = 1,
    opacity = 1,
  ): void {
    const pose = poseAt(x, y + size * body.height, z);
    const viewHeight = (2 * pose.position.distanceTo(camera.position)) / camera.projectionMatrix.elements[5];
    const width = Math.max(look.width, look.leastShare * viewHeight);
    const fromAbove = 1 - screenUp.setFromMatrixColumn(camera.matrixWorld, 1).y ** 2;
    pose.position.addScaledVector(screenUp, size * body.radius * fromAbove + width / 2);
    if (look !== signLooks.hero) this.heroBox.moveClear(pose.position, width, width, camera);
    pose.scale.setScalar(width);
    this.signs.add(pose, look.color);
    this.signs.write("signData", look.glyph, opacity);
  }
}
