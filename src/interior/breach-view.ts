import { aheadAfter, BetweenSteps } from "../core/between-steps";
import type { Point } from "../core/geometry";
import { humWithSaber } from "../core/presentation/street-sound";
import { fixedStep, type RunState } from "../core/run-state";
import { isKeyOf } from "../core/saves/fields";
import type {
  BreachHost,
  BreachScreen,
  BreachScreenMaker,
  BreachViewService,
  HeroMove,
  InteriorAction,
  StandingOrder,
} from "../core/services/breach-view";
import { districts, isWeaponKind, type WeaponKind } from "../core/tables";
import { cycleInteriorWeapon, equipInteriorWeapon, fire, lowerScope, reload, targetEnemy, toggleScope } from "./combat";
import { advanceProjectiles, explode, placeOrDetonateBomb, throwGrenade } from "./explosives";
import { look, ray, Stance, scopeZooms, wallHit } from "./eye";
import { interiorObjective } from "./objective";
import { InteriorPhysics, MoveSmoothing } from "./physics";
import { distance3, type InteriorPoint, interiorExit, stairHeight, stairs } from "./plan";
import { PrecisionHitQuery, type Ray, WallCaster } from "./rays";
import { completeBuilding, type InteriorState, retryBreach } from "./record";
import { interiorSolids } from "./solids";
import { step } from "./step";

const viewConfig = {
  longest: 0.05, // what a slow frame takes beyond this is dropped
  hudEvery: 0.1,
  hint: 3,
  firstSupport: 8,
  doorOpens: 2, // so that an early tap doesn't end the visit
} as const; // s
const doorReach = 2.2; // m

function openPhysics(interior: InteriorState, district: number): InteriorPhysics {
  const physics = new InteriorPhysics(interior, district);
  physics.stepOutOfFurniture(interior, interior.y);
  physics.stepOutOfFurniture(interior.patient, interior.patient.y);
  for (const enemy of interior.enemies) physics.stepOutOfFurniture(enemy, enemy.height);
  return physics;
}

/** The building while the hero is inside, with or without a screen. What lasts is in the run. */
export class BreachView implements BreachViewService {
  readonly screen: BreachScreen;
  readonly walls: WallCaster;
  physics: InteriorPhysics; // replaced with a retry

  // Input, written by the page's listeners
  readonly keys = new Set<string>(); // codes held down
  readonly move = { x: 0, z: 0 }; // the stick: x right, z back, at most 1 long
  firing = false;
  triggerPulled = false; // since the last step: a click can be shorter than a frame
  lookPointer: number | undefined; // drags the view
  readonly previous = { x: 0, y: 0 };
  firePointer: number | undefined; // holds the fire button, and drags too
  readonly firePrevious = { x: 0, y: 0 };
  pointerLocked = false;
  scopeZoom: number = 4;
  readonly look = look;

  // The hero
  readonly motion = new MoveSmoothing();
  readonly stance = new Stance();
  lastWeapon: WeaponKind;
  laidAside: WeaponKind; // for the scoped rifle
  lastOrder: string | undefined;
  scopeRequested = false; // he looks for the rifle case
  shotIn = 0; // s; below 0 the next shot is overdue
  supportIn: number = viewConfig.firstSupport; // s until the next automatic explosive
  readonly aim: Ray = { origin: { x: 0, y: 0, z: 0 }, direction: { x: 0, y: 0, z: -1 } };
  readonly ray = ray;
  readonly wallHit = wallHit;
  readonly precision = new PrecisionHitQuery();
  readonly targetEnemy = targetEnemy;
  readonly fire = fire;
  readonly explode = explode;
  readonly advanceProjectiles = advanceProjectiles;

  // What the HUD shows
  attacker: Readonly<Point> | undefined; // who struck the hero last
  hitIn = 0; // s left of the hit marker
  hitText: "" | "HIT" | "HEADSHOT" | "ELIMINATED" = "";
  hintIn = 0; // the interior's clock until which the hint shows
  oldHint = "";
  routePoint: Readonly<InteriorPoint> = { ...interiorExit };

  // Time
  accumulator = 0; // steps by which the picture is ahead of the rules; below 0 it lies within the last one
  private readonly betweenSteps = new BetweenSteps();
  hudIn = 0; // s until the next refresh
  savedIn = 0; // s since the last periodic save
  warm = false;
  wasPaused = false;
  private disposed = false;
  readonly step = step;

  constructor(
    readonly host: BreachHost,
    makeScreen: BreachScreenMaker,
  ) {
    const { interior } = this;
    if (!interior) throw new Error("The hero is in no building");
    this.physics = openPhysics(interior, this.run.district);
    this.walls = new WallCaster(interiorSolids(this.run.district));
    this.lastWeapon = this.run.player.weapon;
    this.laidAside = this.run.player.previousWeapon; // a run that was stored with the scope raised
    this.lastOrder = interiorObjective(this.run)?.title;
    this.oldHint = interior.hint; // told on the last visit, and perhaps no longer so
    this.screen = makeScreen(this);
    this.refresh();
  }

  get run(): RunState {
    return this.host.run();
  }

  get interior(): InteriorState | undefined {
    return this.run.breach?.interior;
  }

  get paused(): boolean {
    return this.run.phase !== "playing" || this.interior?.failed === true;
  }

  /** The rifle case, while the hero looks for it. */
  get soughtCase(): InteriorPoint | undefined {
    return this.interior?.items.find(({ kind, taken }) => this.scopeRequested && kind === "sniper" && !taken);
  }

  /** The hint, for as long as it shows. */
  get hint(): string {
    return this.interior && this.interior.clock < this.hintIn ? this.interior.hint : "";
  }

  async prepare(): Promise<void> {
    await this.screen.scene.prepare(this.run);
    if (this.disposed) return;
    this.warm = true;
  }

  show(): void {
    this.screen.hud.show();
    this.refresh();
  }

  /** One frame of the page. */
  tick(dt: number): void {
    if (!this.interior) return;
    if (this.warm && !this.paused) this.runSteps(dt);
    else this.standStill();
    this.wasPaused = this.paused;
    const { scene } = this.screen;
    scene.scopeZoom = this.scopeZoom;
    this.betweenSteps.show(-this.accumulator, () => scene.update(this.run, this.paused ? 0 : dt));
    scene.draw();
    humWithSaber(this.host.audio, this.run.player.weapon === "saber", !this.paused);
    this.hudIn -= dt;
    if (this.hudIn > 0) return;
    this.hudIn = viewConfig.hudEvery;
    this.refresh();
  }

  pause(): void {
    const wasRunning = this.run.phase === "playing"; // also as the hero falls: a closed page must not undo that
    this.run.phase = "paused";
    this.firing = false;
    this.firePointer = this.lookPointer = undefined;
    this.releaseControls();
    this.screen.hud.releasePointer();
    this.host.audio.stopBlade();
    this.host.audio.pauseRadio();
    const isSafe = !wasRunning || (this.host.save() && this.host.persistent);
    this.screen.hud.openMenu();
    if (!isSafe) this.screen.hud.report(saveFailure);
    this.refresh();
  }

  /** The one way in for every key and button inside. */
  action(name: InteriorAction): void {
    const { interior } = this;
    if (!interior || this.disposed) return;
    const [order, kind] = name.split(":");
    if (order === "equip" && kind) this.equip(interior, kind);
    standingOrders[name]?.(this, interior);
    const move = moves[name];
    if (!move || this.paused || !this.warm) return;
    const { hint } = interior;
    interior.hint = "";
    move(this, interior);
    // A press is answered each time, also with the same words.
    if (interior.hint) this.oldHint = "";
    else interior.hint = hint;
    this.refresh();
  }

  caption(text?: string, speaker?: string): void {
    if (this.host.settings.dialogueCaptions) this.screen.hud.caption(text, speaker);
    else this.screen.hud.caption();
  }

  dispose(): void {
    this.disposed = true;
    this.host.audio.stopBlade();
    this.lookPointer = undefined;
    this.screen.hud.releasePointer();
    this.screen.scene.dispose();
    this.screen.hud.dispose();
  }

  /** The next point of the hero's way. */
  waypoint(): InteriorPoint {
    const { interior, run } = this;
    if (!interior) return { ...interiorExit };
    const target = this.soughtCase ?? interiorObjective(run)?.point ?? interiorExit;
    const { x, z } = this.physics.guidance(interior, target);
    const onStairs = x > stairs.west && x < stairs.east;
    return { x, y: onStairs ? stairHeight(x, z, interior.y) : interior.y, z };
  }

  refresh(): void {
    const { interior } = this;
    if (!interior || this.disposed) return;
    this.routePoint = this.waypoint();
    this.screen.scene.routeTarget = this.routePoint;
    if (interior.hint !== this.oldHint) {
      this.oldHint = interior.hint;
      this.hintIn = interior.clock + viewConfig.hint;
    }
    this.screen.hud.refresh();
  }

  resume(): void {
    if (this.interior?.failed) this.retry();
    this.run.phase = "playing";
    this.keys.clear();
    this.firing = false;
    this.host.audio.resumeRadio();
    this.refresh();
  }

  private retry(): void {
    if (!retryBreach(this.run) || !this.interior) return;
    this.physics = openPhysics(this.interior, this.run.district);
    this.hintIn = 0; // the interior's clock went back
    this.oldHint = this.interior.hint; // told before the checkpoint, and perhaps no longer so
  }

  private runSteps(dt: number): void {
    const step = () => this.step(fixedStep);
    this.accumulator = aheadAfter(this.accumulator, Math.min(viewConfig.longest, Math.max(0, dt)));
    while (this.accumulator > 0 && this.interior && !this.interior.failed) {
      const { interior, screen } = this;
      const { patient, projectiles, enemies } = interior;
      this.accumulator--;
      if (this.accumulator < 0) {
        this.betweenSteps.follow(step, [interior, screen.scene, patient, ...projectiles, ...enemies]);
      } else step();
    }
  }

  private standStill(): void {
    this.accumulator = 0;
    if (this.wasPaused) return;
    this.releaseControls();
    this.firing = false;
  }

  private releaseControls(): void {
    this.keys.clear();
    this.triggerPulled = false;
    this.move.x = this.move.z = 0;
    this.motion.reset();
  }

  private equip(interior: InteriorState, kind: string): void {
    if (!this.paused || interior.failed) return;
    if (kind === "sniper" && interior.sniperAmmo > 0) {
      this.laidAside = this.run.player.weapon;
      equipInteriorWeapon(this.run, "rifle");
      this.lastWeapon = "rifle";
      interior.scope = true;
    } else if (isWeaponKind(kind)) equipInteriorWeapon(this.run, kind);
    this.host.audio.stopBlade();
    this.refresh();
  }
}

type Order = (view: BreachView, interior: InteriorState) => void;

const saveFailure = "COULD NOT SAVE / TRY AGAIN";

function save({ host, screen }: BreachView): boolean {
  const saved = host.save();
  screen.hud.report(saved && host.persistent ? "CHECKPOINT SAVED" : saveFailure);
  return saved; // with a storage that forgets, too, the run goes on from the start screen
}

/** Leaves with the reward; false while the building can't be completed. */
function leaveSecured(view: BreachView, interior: InteriorState): boolean {
  if (!interior.secured || !completeBuilding(view.run)) return false;
  lowerScope(view, interior);
  view.host.leave(true);
  return true;
}

function walkOut(view: BreachView, interior: InteriorState): void {
  const { run, host } = view;
  lowerScope(view, interior);
  if (run.breach) run.breach.phase = "available";
  host.leave(false);
}

function retreat(view: BreachView, interior: InteriorState): void {
  if (!interior.failed && !leaveSecured(view, interior)) walkOut(view, interior);
}

function useDoor(view: BreachView, interior: InteriorState): void {
  if (leaveSecured(view, interior)) return;
  const { secured, clock } = interior;
  if (!secured && distance3(interior, interiorExit) <= doorReach && clock > viewConfig.doorOpens) {
    walkOut(view, interior);
    return;
  }
  view.scopeRequested = false; // the way that is marked leads to the objective again
  const waiting = secured && view.run.district === districts.riverside;
  interior.hint = waiting ? "EMRICK IS STILL COMING / WAIT AT THE EXIT" : "OBJECTIVE ROUTE MARKED";
}

function changeZoom(view: BreachView): void {
  view.scopeZoom = scopeZooms[(scopeZooms.indexOf(view.scopeZoom) + 1) % scopeZooms.length];
}

function changeStance({ stance }: BreachView, interior: InteriorState): void {
  stance.toggle();
  interior.hint = stance.crouched ? "LOW STANCE" : "STANDING";
}

function switchWeapon(view: BreachView, melee: boolean): void {
  cycleInteriorWeapon(view.run, melee);
  view.host.audio.stopBlade();
}

type Orders = Partial<Record<InteriorAction, Order>>;

const standingOrders: Orders = {
  pause(view, { failed }) {
    if (view.host.isSecondPress()) return;
    if (view.run.phase !== "paused" || failed) view.pause();
    else view.resume();
    view.host.rememberPress();
  },
  resume: (view) => view.resume(),
  save,
  "save-exit"(view) {
    if (save(view)) view.host.saveExit();
  },
  retreat,
} satisfies Record<StandingOrder, Order>;

const moves: Orders = {
  use: useDoor,
  zoom: changeZoom,
  crouch: changeStance,
  weapon: (view) => switchWeapon(view, false),
  melee: (view) => switchWeapon(view, true),
  scope: toggleScope,
  reload,
  grenade: throwGrenade,
  bomb: placeOrDetonateBomb,
} satisfies Record<HeroMove, Order>;

/** Whether a control's name is a command of its own; "equip:" comes from the menu. */
export function isInteriorAction(name: unknown): name is InteriorAction {
  return isKeyOf(name, standingOrders) || isKeyOf(name, moves);
}
