import {
  AdditiveBlending,
  BackSide,
  BoxGeometry,
  FrontSide,
  Mesh,
  MeshBasicMaterial,
  SphereGeometry,
  Vector3,
} from "three";
import { InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { softEdged } from "../../drawing/shaders/soft-edge";
import type { InteriorPoint } from "../plan";
import { passingSize } from "./passing-size";

const burstConfig = { sparks: 20, lasts: 0.5, tumble: 12 } as const; // s, rad/s
const flashConfig = { lift: 1, lasts: 0.4, from: 0.2, growth: 8, opacity: 0.8, fading: 2, widest: 0.6 } as const; // m, s, 1/s; a share of the way to the eyes
const glowConfig = { within: 1 / 6, strength: 0.5 } as const; // of the blast's reach, so not for a bolt of plasma; of the flash
const burstColors = { blood: "#9c372b", energy: "#92f1ff", fire: "#ffbd71" } as const;

/**
 * Sparks where a shot lands, and the flash of a blast. There is one of each. A new event takes the sparks over, but no flash
 * begins before the last has faded: more than three a second can bring on a seizure.
 */
export class ImpactBursts {
  readonly burst = new InstancePool({
    name: "interior-hit-sparks",
    geometry: new BoxGeometry(0.04, 0.06, 0.035),
    material: new MeshBasicMaterial({ color: "#a13028", toneMapped: false }), // or blood would be a bright signal red
    capacity: burstConfig.sparks,
  });
  readonly flash = new Mesh(
    new SphereGeometry(1, 16, 10),
    softEdged(
      new MeshBasicMaterial({
        color: "#ffbb65",
        transparent: true,
        opacity: flashConfig.opacity,
        blending: AdditiveBlending,
        depthWrite: false,
      }),
      1,
    ),
  );
  private readonly burstAt = new Vector3();
  private burstAge = 10; // s
  private flashAge = 0; // s
  private reach = 0; // m
  private isUnderfoot = false;

  constructor() {
    this.flash.name = "interior-blast-flash";
    this.flash.visible = false;
  }

  hit(at: Readonly<InteriorPoint>, color: keyof typeof burstColors): void {
    this.burstAt.copy(at);
    this.burstAge = 0;
    this.burst.mesh.material.color.set(burstColors[color]);
  }

  /** `reach` is how far the blast hurts: its flash grows no wider. */
  explode({ x, y, z }: Readonly<InteriorPoint>, reach: number): void {
    const centre = { x, y: y + flashConfig.lift, z };
    this.hit(centre, "fire");
    if (this.flash.visible) return;
    this.flash.position.copy(centre);
    this.flash.scale.setScalar(flashConfig.from);
    this.flash.visible = true;
    this.flashAge = 0;
    this.reach = reach;
  }

  /**
   * No blast reaches the eyes: it would fill the view, and be gone as soon as they are in it. Whoever stands on a bomb would
   * see none, so there its light passes over him.
   */
  update(dt: number, eyes: Vector3): void {
    this.burstAge += dt;
    this.burst.begin();
    if (this.burstAge < burstConfig.lasts) this.scatter(this.burstAge, eyes);
    this.burst.end();
    const { visible, position, scale, material } = this.flash;
    if (!visible) return;
    const away = eyes.distanceTo(position);
    if (this.flashAge === 0) this.isUnderfoot = away < glowConfig.within * this.reach;
    this.flashAge += dt;
    const size = 1 + flashConfig.growth * this.flashAge;
    const opacity = Math.max(0, flashConfig.opacity - flashConfig.fading * this.flashAge);
    scale.setScalar(this.isUnderfoot ? size : Math.min(this.reach, flashConfig.widest * away, size));
    material.opacity = this.isUnderfoot ? glowConfig.strength * opacity : opacity;
    material.side = this.isUnderfoot ? BackSide : FrontSide;
    material.depthTest = !this.isUnderfoot; // or a wall beside him would cut a hole into the light
    this.flash.visible = this.flashAge <= flashConfig.lasts;
  }

  private scatter(age: number, eyes: Vector3): void {
    const { x, y, z } = this.burstAt;
    for (let spark = 0; spark < burstConfig.sparks; spark++) {
      const east = x + 3 * age * Math.sin(17 * spark);
      const height = y + 2 * age * Math.cos(13 * spark) - 3 * age * age;
      const south = z + 3 * age * Math.sin(7 * spark);
      const pose = poseAt(east, height, south, passingSize(eyes, east, height, south));
      pose.rotation.set(17 * spark, 7 * spark, burstConfig.tumble * age);
      this.burst.add(pose);
    }
  }
}
