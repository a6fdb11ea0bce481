/** A small thing that flies freely. */
interface Flying {
  x: number;
  y: number;
  z: number;
  vx: number;
  vy: number;
  vz: number;
}

export function atRest(): Flying {
  return { x: 0, y: 0, z: 0, vx: 0, vy: 0, vz: 0 };
}

export function launch(thing: Flying, x: number, y: number, z: number, vx: number, vy: number, vz: number): void {
  thing.x = x;
  thing.y = y;
  thing.z = z;
  thing.vx = vx;
  thing.vy = vy;
  thing.vz = vz;
}

export function fly(thing: Flying, step: number): void {
  thing.x += thing.vx * step;
  thing.y += thing.vy * step;
  thing.z += thing.vz * step;
}

/** Keeps a share of the speed along the ground. */
export function brake(thing: Flying, kept: number): void {
  thing.vx *= kept;
  thing.vz *= kept;
}
