export const framesPerSecond = 24;
/** The ride's last frames, which the hero's intro shows alone. */
export const rideCut = 121;
/** Seconds of the studio film at which the Warden's eyes flare, for its picture and its sound. */
export const studioFlareAt = 3.1;
/** When the departure's hero walks, sits down, starts his machine and rides off. */
export const departureMoments = { walk: 2.6, mount: 6, ignition: 7.5, ride: 8.6 } as const;
