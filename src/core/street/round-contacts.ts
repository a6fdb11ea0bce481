import { Circle, Contact, ManifoldType, Settings, type Vec2Value } from "planck";

interface SolvedBody {
  readonly c_position: { readonly c: Vec2Value };
  readonly c_velocity: { readonly v: Vec2Value };
}

/** What planck keeps in a contact while it solves it. Its published types leave these fields out. */
interface SolvedContact {
  readonly m_fixtureA: { readonly m_body: SolvedBody };
  readonly m_fixtureB: { readonly m_body: SolvedBody };
  readonly p_type: ManifoldType;
  readonly p_radiusA: number;
  readonly p_radiusB: number;
  readonly v_points: readonly { normalImpulse: number; normalMass: number }[];
  readonly v_normal: Vec2Value;
  readonly v_friction: number;
  readonly v_restitution: number;
  readonly v_invMassA: number;
  readonly v_invMassB: number;
  readonly v_invIA: number; // 0 for a body that never turns
  readonly v_invIB: number;
}

const sameSpot = 1e-9; // m; planck's own
const {
  update,
  initConstraint,
  initVelocityConstraint,
  warmStartConstraint,
  solveVelocityConstraint,
  solvePositionConstraint,
} = Contact.prototype;

/** Whether two circles touch or don't, just as in the last step: then all that planck knows of them stays true. */
function isSettled(contact: Contact): boolean {
  const a = contact.getFixtureA();
  const b = contact.getFixtureB();
  if (a.getType() !== Circle.TYPE || b.getType() !== Circle.TYPE) return false;
  const from = a.getBody().getPosition();
  const to = b.getBody().getPosition();
  const dx = to.x - from.x;
  const dy = to.y - from.y;
  const reach = a.getShape().m_radius + b.getShape().m_radius;
  const isTouching = dx * dx + dy * dy <= reach * reach;
  return isTouching === contact.isTouching();
}

/** Whether two circles meet that neither turn nor rub nor bounce; known once planck has begun their contact itself. */
function isRound(contact: SolvedContact): boolean {
  const { p_type, v_friction, v_restitution, v_invIA, v_invIB } = contact;
  return p_type === ManifoldType.e_circles && v_friction === 0 && v_restitution === 0 && v_invIA === 0 && v_invIB === 0;
}

/** From one step to the next only the push between two circles changes. */
function recallPush(contact: Contact & SolvedContact, share: number): void {
  contact.v_points[0].normalImpulse = share * contact.getManifold().points[0].normalImpulse;
}

function prepare(contact: SolvedContact): void {
  const a = contact.m_fixtureA.m_body.c_position.c;
  const b = contact.m_fixtureB.m_body.c_position.c;
  const { v_normal: normal } = contact;
  const x = b.x - a.x;
  const y = b.y - a.y;
  const square = x * x + y * y;
  const isApart = square > sameSpot * sameSpot;
  const perLength = 1 / Math.sqrt(square);
  normal.x = isApart ? perLength * x : 1;
  normal.y = isApart ? perLength * y : 0;
  contact.v_points[0].normalMass = 1 / (contact.v_invMassA + contact.v_invMassB);
}

/** Moves two bodies' velocities or positions apart, the lighter one's more. */
function part(contact: SolvedContact, a: Vec2Value, b: Vec2Value, x: number, y: number): void {
  a.x -= contact.v_invMassA * x;
  a.y -= contact.v_invMassA * y;
  b.x += contact.v_invMassB * x;
  b.y += contact.v_invMassB * y;
}

function repeatPush(contact: SolvedContact): void {
  const a = contact.m_fixtureA.m_body.c_velocity.v;
  const b = contact.m_fixtureB.m_body.c_velocity.v;
  const { v_normal: normal, v_points: points } = contact;
  const { normalImpulse } = points[0];
  part(contact, a, b, normalImpulse * normal.x, normalImpulse * normal.y);
}

function solveVelocities(contact: SolvedContact): void {
  const a = contact.m_fixtureA.m_body.c_velocity.v;
  const b = contact.m_fixtureB.m_body.c_velocity.v;
  const { v_normal: normal, v_points: points } = contact;
  const point = points[0];
  const parting = (b.x - a.x) * normal.x + (b.y - a.y) * normal.y;
  const before = point.normalImpulse;
  point.normalImpulse = Math.max(0, before - point.normalMass * parting);
  const impulse = point.normalImpulse - before;
  part(contact, a, b, impulse * normal.x, impulse * normal.y);
}

/** Answers the gap between the circles, negative where they overlap and otherwise 0. */
function solvePositions(contact: SolvedContact): number {
  const a = contact.m_fixtureA.m_body.c_position.c;
  const b = contact.m_fixtureB.m_body.c_position.c;
  const dx = b.x - a.x;
  const dy = b.y - a.y;
  const perLength = 1 / (Math.sqrt(dx * dx + dy * dy) || 1);
  const x = dx * perLength;
  const y = dy * perLength;
  const gap = b.x * x + b.y * y - (a.x * x + a.y * y) - contact.p_radiusA - contact.p_radiusB;
  const wanted = Settings.baumgarte * (gap + Settings.linearSlop);
  const step = Math.max(-Settings.maxLinearCorrection, Math.min(0, wanted));
  const push = -step / (contact.v_invMassA + contact.v_invMassB);
  part(contact, a, b, push * x, push * y);
  return Math.min(0, gap);
}

/**
 * Gives planck a short way through contacts between circles that neither turn nor rub nor bounce: a horde has hardly
 * any others. The results stay the same to the last bit as long as
 * - each circle sits at its body's centre,
 * - no wall is an `Edge` or a `Chain`, whose ends planck takes for circles,
 * - while a contact lasts, neither its friction, its bounce nor its bodies' masses change, and no circle in it becomes
 *   a sensor or ceases to be one.
 *
 * "pre-solve" is heard only when two circles meet.
 */
export function shortenRoundContacts(): void {
  Contact.prototype.update = function (listener) {
    if (isSettled(this)) this.setEnabled(true);
    else update.call(this, listener);
  };
  Contact.prototype.initConstraint = function (this: Contact & SolvedContact, step) {
    if (isRound(this)) recallPush(this, step.warmStarting ? step.dtRatio : 0);
    else initConstraint.call(this, step);
  };
  Contact.prototype.initVelocityConstraint = function (this: Contact & SolvedContact, step) {
    if (isRound(this)) prepare(this);
    else initVelocityConstraint.call(this, step);
  };
  Contact.prototype.warmStartConstraint = function (this: Contact & SolvedContact, step) {
    if (isRound(this)) repeatPush(this);
    else warmStartConstraint.call(this, step);
  };
  Contact.prototype.solveVelocityConstraint = function (this: Contact & SolvedContact, step) {
    if (isRound(this)) solveVelocities(this);
    else solveVelocityConstraint.call(this, step);
  };
  Contact.prototype.solvePositionConstraint = function (this: Contact & SolvedContact, step) {
    return isRound(this) ? solvePositions(this) : solvePositionConstraint.call(this, step);
  };
}
