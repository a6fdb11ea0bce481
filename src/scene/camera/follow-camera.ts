import { MathUtils, type PerspectiveCamera, Vector3 } from "three";
import { clampNumber, type Point, planarDistance } from "../../core/geometry";
import type { GameSettings } from "../../core/saves/settings";
import { projectToView } from "../../core/street/street-view";
import {
  baseZoom,
  beatSwell,
  type CameraContext,
  combatFraming,
  FramingPlan,
  frameBeat,
  isThreatened,
  type SubjectKind,
} from "./camera-framing";
import { liftedDirection, VisibilityLift } from "./camera-lift";
import { cameraDistanceFor, cameraLens, cameraOffset, cameraViewHeight, viewConfig } from "./street-camera";
import { longestCameraStep, TownReveal, teleportDistance } from "./town-reveal";

// Rates are per second; lengths are metres.
const followConfig = {
  lead: { seconds: 0.2, onFoot: 1.1, inVehicle: 2.2, rate: 4 },
  framingRate: 1.8,
  focusRate: 10,
  alleyZoom: 1.1,
  phoneSupportSeconds: 2.1,
  lowWithin: { gunship: 22, striker: 32 },
  gunshipSeenUpTo: 0.5, // of the lift, where it flies over a camera that hangs low
  reveal: { zoom: 0.3, lift: 0.16, belowLift: 0.12, objectiveBeyond: 9, enemiesBeyond: 14, windupsBeyond: 30 },
  beatDrop: { share: 0.22, belowLift: 0.18 },
  hold: { seconds: 1.15, phoneSeconds: 0.45, slack: 0.015 },
  zoomRate: { beat: 8, out: 2.6, in: 1.25, phoneIn: 2.4, manual: 4 },
  leastZoom: { usual: 0.58, gunship: 0.32, rescue: 0.4 },
} as const;

type WindowShape = "shortLandscape" | "portrait" | "landscape";
type BySubject<Row> = Readonly<Partial<Record<SubjectKind, Row>>>;

/** Tall subjects raise the focus. On a phone an aircraft raises it less. */
const focusHeights: BySubject<Record<WindowShape, number> & { phone?: number }> = {
  gunship: { phone: 2.4, shortLandscape: 8.2, portrait: 3.8, landscape: 2.4 },
  striker: { phone: 1.2, shortLandscape: 4.5, portrait: 2, landscape: 2 },
  giant: { shortLandscape: 3.5, portrait: 1.5, landscape: 0.7 },
};

/** How far from the picture's centre (1 is its border) things may reach; the HUD covers the top. */
const edges = { across: 0.8, heroAcross: 0.78, upright: 0.76 } as const;
const aircraftTopEdges = { shortLandscape: 0.43, portrait: 0.52, landscape: 0.76 } as const;
const topEdges: BySubject<Record<WindowShape, number>> = {
  gunship: aircraftTopEdges,
  striker: aircraftTopEdges,
  giant: { shortLandscape: 0.48, portrait: 0.3, landscape: 0.72 },
};

/** The box round a machine that has to fit; its heights count from the subject's, or from the ground. */
const aircraftHull = { x: 5.4, z: 5.4, heights: [-1.1, 1.9], airborne: true, across: 0.88, upright: 0.76 };
const hulls: BySubject<typeof aircraftHull> = {
  gunship: aircraftHull,
  striker: aircraftHull,
  rescue: { x: 1.4, z: 3.4, heights: [0, 2.7], airborne: false, across: 0.8, upright: 0.7 },
};
const heroChestHeight = 1.4;
const bothSides = [-1, 1] as const;

/** The picture's right on the ground. */
const viewRight = new Vector3(cameraOffset.z, 0, -cameraOffset.x).normalize();
const scratch = new Vector3();

/** Turns a direction on the screen (z is down) into one on the ground. */
export function movementVector(stickX: number, stickZ: number): Point {
  return { x: stickX * viewRight.x - stickZ * viewRight.z, z: stickZ * viewRight.x + stickX * viewRight.z };
}

/** The share of the way to a target that is covered in `dt`. */
function easing(rate: number, dt: number): number {
  return 1 - Math.exp(-rate * dt);
}

/** The greatest zoom at which a point stays inside the edges. */
function zoomToHold(camera: PerspectiveCamera, at: Vector3, across: number, top: number, bottom: number): number {
  const seen = projectToView(camera, at.x, at.z, at.y);
  const upright = seen.y > 0 ? top : bottom;
  return Math.min(across / Math.max(0.01, Math.abs(seen.x)), upright / Math.max(0.01, Math.abs(seen.y)));
}

/** Follows the hero from the fixed diagonal and keeps in the picture what matters to him. */
export class CombatCamera {
  readonly focus = new Vector3();
  readonly visibility = new VisibilityLift();
  readonly townReveal = new TownReveal();
  private readonly plan = new FramingPlan();
  private readonly hero: Point = { x: 0, z: 0 };
  private readonly placed = new Vector3();
  private readonly lead = new Vector3();
  private readonly framing = new Vector3(); // the plan's offset, eased
  private initialized = false;
  private cameraDistance = cameraOffset.length();
  private shape: WindowShape = "landscape";
  private phone = false;
  private currentZoom = 1;
  private heldZoom = 1;
  private wideHold = 0; // seconds until the view may narrow again
  private supportActive = false;
  private supportReveal = 0; // seconds for which a phone still frames the aircraft

  reset(): void {
    this.initialized = this.supportActive = false;
    this.wideHold = this.supportReveal = 0;
    this.currentZoom = 1;
    this.framing.set(0, 0, 0);
    this.visibility.reset();
    this.townReveal.reset();
  }

  resize(
    camera: PerspectiveCamera,
    width: number,
    height: number,
    distance: GameSettings["cameraDistance"],
    phone = false,
  ): void {
    if (phone !== this.phone) this.townReveal.reset();
    this.phone = phone;
    this.shape = height > width ? "portrait" : "landscape";
    if (height < viewConfig.shortWindow && width > height) this.shape = "shortLandscape";
    this.cameraDistance = cameraDistanceFor(cameraViewHeight(width, height, distance, phone));
    camera.fov = cameraLens.fov;
    camera.near = cameraLens.near;
    camera.far = cameraLens.far;
    camera.aspect = width / Math.max(1, height);
    camera.updateProjectionMatrix();
  }

  /** Unless it is automatic, it only follows and rises over what hides the hero; with reduced motion it never glides. */
  update(
    camera: PerspectiveCamera,
    x: number,
    z: number,
    dt: number,
    inVehicle: boolean,
    moving: boolean,
    reduced: boolean,
    context: CameraContext,
  ): void {
    const { hero, plan, visibility } = this;
    const step = clampNumber(dt, 0, longestCameraStep);
    const snap = !this.initialized || Math.hypot(x - hero.x, z - hero.z) > teleportDistance;
    const auto = context.automatic && !reduced ? context : undefined;
    if (snap || reduced) this.lead.set(0, 0, 0);
    else this.easeLead(x - hero.x, z - hero.z, step, inVehicle, moving);
    hero.x = x;
    hero.z = z;
    this.initialized = true;

    const swell = this.planFraming(step, inVehicle, auto);
    this.easeFocus(step, snap || reduced);
    visibility.update(hero, this.focus, this.cameraDistance, step, context, snap, reduced);
    const quiet = this.phone && !snap && auto !== undefined && this.isQuiet(auto);
    const reveal = this.townReveal.update(step, x, z, this.phone && !!auto, quiet, context.health, moving);
    this.place(camera, Math.max(visibility.lift, followConfig.reveal.lift * reveal), swell ?? 0);

    let zoom = plan.zoom;
    if (auto && visibility.alley && !inVehicle && !plan.subject) zoom = Math.max(zoom, followConfig.alleyZoom);
    if (reveal > 0) zoom = Math.min(zoom, baseZoom(inVehicle) * (1 - followConfig.reveal.zoom * reveal));
    if (plan.subject)
      zoom = Math.max(this.leastZoom(plan.subject), Math.min(zoom, this.zoomToFit(camera, plan.subject)));
    if (auto) zoom = this.holdWide(zoom, step, snap);
    else this.wideHold = 0;
    const rate = swell === undefined ? this.zoomRate(zoom, auto !== undefined) : followConfig.zoomRate.beat;
    camera.zoom = this.currentZoom = snap || reduced ? zoom : MathUtils.damp(this.currentZoom, zoom, rate, step);
    camera.updateProjectionMatrix();
  }

  /** The camera's place, without a blast's shake, when it hangs so low that this aircraft beneath would fill the picture. */
  lowPlace(aircraft: keyof typeof followConfig.lowWithin): Vector3 | undefined {
    const isSideways = this.phone && this.shape !== "portrait";
    if (aircraft === "gunship" && !isSideways) return; // it stays in the picture, and would come nearer
    return this.cameraDistance < followConfig.lowWithin[aircraft] ? this.placed : undefined;
  }

  private easeLead(movedX: number, movedZ: number, dt: number, inVehicle: boolean, moving: boolean): void {
    const { seconds, rate, onFoot, inVehicle: riding } = followConfig.lead;
    scratch.set(movedX, 0, movedZ).multiplyScalar(moving && dt > 0 ? seconds / dt : 0);
    this.lead.lerp(scratch.clampLength(0, inVehicle ? riding : onFoot), easing(rate, dt));
  }

  /** Answers the swell of the finisher that is framed, if one is. */
  private planFraming(dt: number, inVehicle: boolean, context: CameraContext | undefined): number | undefined {
    const { plan } = this;
    const support = Boolean(context?.helicopter ?? context?.plane);
    if (support && !this.supportActive) this.supportReveal = followConfig.phoneSupportSeconds;
    this.supportActive = support;
    const hasRisen = this.visibility.lift > followConfig.gunshipSeenUpTo;
    if (context?.helicopter && hasRisen && this.lowPlace("gunship")) this.supportReveal = 0; // it flies overhead, unseen
    this.supportReveal = Math.max(0, this.supportReveal - dt);
    combatFraming(plan, this.hero, inVehicle, context, !this.phone || this.supportReveal > 0);

    const heights = plan.subject && focusHeights[plan.subject];
    if (heights) plan.offset.y = (this.phone ? heights.phone : undefined) ?? heights[this.shape];
    if (!context?.beat || context.divine || support) return;
    frameBeat(plan, this.hero, context.beat);
    this.wideHold = 0;
    this.heldZoom = plan.zoom;
    return beatSwell(context.beat);
  }

  private easeFocus(dt: number, atOnce: boolean): void {
    this.framing.lerp(this.plan.offset, atOnce ? 1 : easing(followConfig.framingRate, dt));
    scratch.set(this.hero.x, cameraLens.focusHeight, this.hero.z).add(this.lead).add(this.framing);
    this.focus.lerp(scratch, atOnce ? 1 : easing(followConfig.focusRate, dt));
  }

  /** Nothing asks for the player's eyes. */
  private isQuiet({ divine, rescueCraft, vehicleStable, objective, zombies }: CameraContext): boolean {
    const { belowLift, objectiveBeyond, enemiesBeyond, windupsBeyond } = followConfig.reveal;
    if (this.visibility.alley || this.visibility.lift >= belowLift || this.plan.subject) return false;
    if (divine || this.supportActive || rescueCraft || !vehicleStable) return false;
    if (objective && planarDistance(objective, this.hero) <= objectiveBeyond) return false;
    return !isThreatened(this.hero, zombies, enemiesBeyond, windupsBeyond);
  }

  /** Leaves the camera at zoom 1, where the fit measures. */
  private place(camera: PerspectiveCamera, lift: number, swell: number): void {
    const { share, belowLift } = followConfig.beatDrop;
    const direction = liftedDirection(lift, camera.position);
    if (this.visibility.lift < belowLift) direction.y *= 1 - share * swell;
    this.placed.copy(direction.setLength(this.cameraDistance).add(this.focus));
    camera.lookAt(this.focus);
    camera.zoom = 1;
    camera.updateProjectionMatrix();
    camera.updateMatrixWorld();
  }

  /** The greatest zoom that shows the whole subject and the hero. */
  private zoomToFit(camera: PerspectiveCamera, subject: SubjectKind): number {
    const { subjectTop, subjectRadius } = this.plan;
    const { across, heroAcross, upright } = edges;
    const top = topEdges[subject]?.[this.shape];
    scratch.set(this.hero.x, heroChestHeight, this.hero.z);
    let zoom = zoomToHold(camera, scratch, heroAcross, upright, upright);
    for (const side of bothSides) {
      scratch.copy(subjectTop).addScaledVector(viewRight, side * subjectRadius);
      scratch.y += subjectRadius / 4;
      zoom = Math.min(zoom, zoomToHold(camera, scratch, across, top ?? upright, upright));
      zoom = Math.min(zoom, zoomToHold(camera, scratch.setY(0), across, top ?? upright, upright));
    }
    const hull = hulls[subject];
    if (!hull) return zoom;
    for (const height of hull.heights) {
      const y = height + (hull.airborne ? subjectTop.y : 0);
      for (let corner = 0; corner < 4; corner++) {
        scratch.set(subjectTop.x + bothSides[corner % 2] * hull.x, y, subjectTop.z + bothSides[corner >> 1] * hull.z);
        zoom = Math.min(zoom, zoomToHold(camera, scratch, hull.across, top ?? hull.upright, hull.upright));
      }
    }
    return zoom;
  }

  private leastZoom(subject: SubjectKind): number {
    const { usual, gunship, rescue } = followConfig.leastZoom;
    if (this.phone) return usual;
    if (subject === "gunship") return gunship;
    return subject === "rescue" ? rescue : usual;
  }

  /** The view widens at once and narrows only after a wait, so it doesn't pump with the fight. */
  private holdWide(zoom: number, dt: number, snap: boolean): number {
    const { seconds, phoneSeconds, slack } = followConfig.hold;
    if (snap || zoom < this.heldZoom - slack) this.heldZoom = zoom;
    if (zoom <= this.heldZoom + slack) this.wideHold = this.phone ? phoneSeconds : seconds;
    else this.wideHold = Math.max(0, this.wideHold - dt);
    if (this.wideHold <= 0) this.heldZoom = zoom;
    return Math.min(zoom, this.heldZoom);
  }

  private zoomRate(zoom: number, auto: boolean): number {
    const rates = followConfig.zoomRate;
    if (!auto) return rates.manual;
    if (zoom < this.currentZoom) return rates.out;
    return this.phone ? rates.phoneIn : rates.in;
  }
}
