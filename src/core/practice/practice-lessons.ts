export interface LessonText {
  id: string;
  title: string;
  text: string;
  /** The words for a window without sticks, where the usual ones speak of them alone. */
  desk?: string;
  /** The controls that are outlined, as a selector. */
  target: string;
}

// biome-ignore format: a lesson a line
export const advancedLessons = [
  { id: "move", title: "Stay moving", text: "Move a few steps. Use the movement stick or WASD.", target: "#move-stick" },
  { id: "fire", title: "Make every shot count", text: "Aim and fire with the crosshair stick, or hold the mouse button.", target: "#aim-stick, #fire-button" },
  { id: "dodge", title: "Make some room", text: "Tap the double chevrons or press Space to dodge.", target: '[data-action="dodge"]' },
  { id: "enter", title: "Your ride is ready", text: "The bike is beside you. Tap ENTER or press E to mount.", target: "#vehicle-action" },
  { id: "drive", title: "Open the throttle", text: "Ride a few meters using the movement stick or WASD.", target: "#move-stick" },
  { id: "boost", title: "Break through", text: "Tap the double chevrons or press Space to boost.", target: '[data-action="dodge"]' },
  { id: "exit", title: "Back on your feet", text: "Tap the exit-door icon or press E to dismount.", target: "#vehicle-action" },
  { id: "grenade", title: "Clear a path", text: "Aim, then tap the dashed circle or press G to throw a grenade.", target: '[data-action="grenade"]' },
  { id: "bomb", title: "Leave a surprise", text: "Tap the bomb or press B. It detonates where you plant it.", target: '[data-action="bomb"]' },
  { id: "helicopter", title: "You are not alone", text: "Tap the radar icon or press H to call a friendly gunship.", target: '[data-action="helicopter"]' },
  { id: "plane", title: "Bring the thunder", text: "Aim, then tap the plane or press J to call an air strike.", target: '[data-action="plane"]' },
  { id: "transitioner", title: "End the infection", text: "Tap lightning or press F. Fire for 8 seconds to reach Full De-transition.", target: '[data-action="transitioner"], #aim-stick, #fire-button' },
  { id: "complete", title: "Ready for Riverside", text: "You have the basics. Stay moving, watch your fuel, and keep the rescue signal alive.", target: "" },
] as const satisfies readonly LessonText[];

// biome-ignore format: a lesson a line
export const simpleLessons = [
  { id: "move", title: "Keep moving", text: "Drag the movement stick. I will handle the shooting.", desk: "Use WASD or the arrow keys. I will handle the shooting.", target: "#move-stick" },
  { id: "enter", title: "Take the bike", text: "Tap RIDE. The same stick steers every vehicle.", desk: "Tap RIDE. The same keys steer every vehicle.", target: "#simple-action" },
  { id: "transitioner", title: "Unleash the cure", text: "Tap 5-SPEED once. I will take it all the way to Full De-transition.", target: "#simple-action" },
  { id: "complete", title: "You are ready", text: "Keep moving. I handle weapons, pickups and air support.", target: "" },
] as const satisfies readonly LessonText[];

/** The first three are named after the enemy to beat. */
// biome-ignore format: a lesson a line
export const counterplayLessons = [
  { id: "cycler", title: "Mini Cycler / the slam", text: "Leave the red slam ring. Fire during the cyan recovery after he misses. You cannot be hurt here.", target: "#move-stick" },
  { id: "oskid", title: "Oskid / Shelf Kick", text: "Sidestep his kick cone, then hit him during cyan recovery. Move sideways, not straight back.", target: "#move-stick" },
  { id: "charger", title: "Skarn / committed charge", text: "Let him line up, step out of the charge lane, then shoot during recovery. A wall crash gives a longer opening.", target: "#move-stick" },
  { id: "complete", title: "Read the opening", text: "You escaped three real attacks and returned fire. Your saved mission and supplies are unchanged.", target: "" },
] as const satisfies readonly LessonText[];

export type PracticeLesson = (typeof advancedLessons | typeof simpleLessons | typeof counterplayLessons)[number];
export type LessonId = PracticeLesson["id"];

export function lessonsOf(simple: boolean, counterplay: boolean): readonly PracticeLesson[] {
  if (counterplay) return counterplayLessons;
  return simple ? simpleLessons : advancedLessons;
}
