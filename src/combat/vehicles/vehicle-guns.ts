import type { WrackfenGame } from "../../core/game";
import { bearingTo } from "../../core/geometry";
import { type VehicleKind, vehicleTable } from "../../core/tables";
import { awaitNextShot } from "../weapons/cadence";
import { fireVolley, type Volley } from "../weapons/shot-ray";
import { blessingTier } from "./vehicles";

interface VehicleGun extends Volley {
  interval: number; // s; the fire-rate upgrade leaves it alone
  heavy?: boolean; // its sound
  fixed?: boolean; // with advanced controls it fires along the vehicle's heading
}

// biome-ignore format: one row a line
const breachCannons: VehicleGun = { interval: 0.48, damage: 75, range: 18, width: 0.3, color: 0xffb86b, heavy: true, sides: [-0.56, 0.56], turns: [-0.11, 0, 0.11] };

// biome-ignore format: one row a line
const vehicleGuns: Readonly<Record<Exclude<VehicleKind, "motorcycle" | "tank">, VehicleGun>> = {
  car: { interval: 0.13, damage: 50, range: 26, width: 0.2, color: 0xffd58b, fixed: true },
  mech: { interval: 0.065, damage: 50, range: 26, width: 0.2, color: 0x80e2d4, fixed: true },
  caddy: { interval: 0.28, damage: 85, range: 24, width: 0.28, color: 0xffe2a0, heavy: true, sides: [-0.27, 0.27] },
  chevelle: { interval: 0.56, damage: 70, range: 20, width: 0.32, color: 0xffa37a, heavy: true, sides: [-0.52, 0.52], turns: [-0.15, -0.05, 0.05, 0.15] },
  corvette: { interval: 0.24, damage: 175, range: 30, width: 0.46, color: 0xffe07a, heavy: true, pierce: true },
  r8: { interval: 0.13, damage: 65, range: 29, width: 0.34, color: 0x8fe6ff, pierce: true, sides: [-0.56, 0.56] },
  mustang: breachCannons,
  darkhorse: breachCannons,
  bullitt: breachCannons,
};

const lightRays = {
  range: vehicleTable.motorcycle.range,
  width: 0.35,
  color: 0xfff1bc,
  pierce: true,
  noProps: true,
  sides: [-0.32, 0.32],
} as const;

/** The damage upgrade is applied when it bursts. */
const tankShell = { interval: 0.75, fuse: 0.1, radius: 5, damage: 350, color: 0xffc46b } as const;
const muzzleColors = { usual: 0xffd58b, blessed: lightRays.color } as const;

/** One shot of a ride's gun; it spends no ammunition. */
export function fireVehicleGun(game: WrackfenGame, kind: VehicleKind): void {
  const { player } = game.state;
  const bearing = bearingTo(player, game.aimPoint);
  game.graphics.muzzle(muzzleColors[kind === "motorcycle" ? "blessed" : "usual"], bearing, true);
  if (kind === "motorcycle") {
    fireLightRays(game, bearing);
  } else if (kind === "tank") {
    fireTankShell(game);
  } else {
    const gun = vehicleGuns[kind];
    game.shotTimer = gun.interval;
    fireVolley(game, gun, gun.fixed && !game.simple ? player.angle : bearing);
    game.audio.shot(gun.heavy);
  }
}

function fireLightRays(game: WrackfenGame, bearing: number): void {
  const { rayDamage, rayInterval } = blessingTier(game.state.district);
  awaitNextShot(game, rayInterval);
  fireVolley(game, { ...lightRays, damage: rayDamage }, bearing);
  game.audio.blessing();
}

function fireTankShell(game: WrackfenGame): void {
  const { player } = game.state;
  const { x, z } = game.aimPoint;
  game.shotTimer = tankShell.interval;
  game.queueBlast(x, z, tankShell.fuse, tankShell.radius, tankShell.damage, "grenade");
  game.graphics.beam(player.x, player.z, x, z, tankShell.color);
  game.audio.shot(true);
}
