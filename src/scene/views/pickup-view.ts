import { Color, CylinderGeometry, FrontSide, Group, type Object3D } from "three";
import { type Point, planarDistance } from "../../core/geometry";
import type { Pickup } from "../../core/run-state";
import { isVehicleKind, isWeaponKind, type PickupKind, pickupDisplay, type WeaponKind } from "../../core/tables";
import { drawOrder, poseAt } from "../../drawing/pools/instance-pool";
import { openBeforeHero } from "../../drawing/shaders/hero-window";
import { flatRing, markPool } from "../../drawing/shapes/ground-shapes";
import { modelCache } from "../../drawing/shapes/merging";
import { makeLabelPlate } from "../../drawing/surfaces/canvas";
import { supplyCrateModel } from "../../models/props/supply-crates";
import { buildVehicleModel } from "../../models/vehicles/vehicle-model";
import { stillWeaponModel } from "../../models/weapons/weapon-model";
import type { BattlefieldGraphics } from "../graphics";

const pickupConfig = { labelWithin: 5.2, labels: 2, beaconWithin: 16, sway: 0.08, swayRate: 1.7 } as const; // m, rad
const markConfig = { capacity: 80, markerY: 0.035, markerRadius: 1.1, beaconY: 1.3 } as const; // m
const labelConfig = { background: "#1e3029", height: 0.55, tilt: -0.65 } as const;
const pickupSizes = {
  vehicle: { marker: 2, labelWidth: 3, labelY: 3.9 },
  crate: { marker: 1, labelWidth: 2.7, labelY: 1.85 },
} as const;

interface ShownPickup {
  group: Group;
  label: Object3D;
  color: Color;
}

function sizeOf(kind: PickupKind) {
  return pickupSizes[isVehicleKind(kind) ? "vehicle" : "crate"];
}

function weaponOnLid(kind: WeaponKind): Object3D {
  const weapon = stillWeaponModel(kind);
  weapon.position.set(-0.1, 0.68, -0.3);
  weapon.rotation.y = 0.35 * Math.PI;
  weapon.scale.setScalar(0.62);
  return weapon;
}

const pickupLabel = modelCache((kind: PickupKind) => {
  const { label: text, color } = pickupDisplay(kind);
  const { labelWidth, labelY } = sizeOf(kind);
  const label = makeLabelPlate(text, labelConfig.background, color, labelWidth, labelConfig.height);
  openBeforeHero(label.material);
  label.name = "pickup-label";
  label.position.y = labelY;
  label.rotation.x = labelConfig.tilt;
  label.renderOrder = drawOrder.labels;
  return label;
});

export function buildPickup(kind: PickupKind): ShownPickup {
  const { color } = pickupDisplay(kind);
  const label = pickupLabel(kind);
  const group = new Group().add(label, isVehicleKind(kind) ? buildVehicleModel(kind) : supplyCrateModel(kind, color));
  if (isWeaponKind(kind)) group.add(weaponOnLid(kind));
  return { group, label, color: new Color(color) };
}

function isLabelled(pickup: Pickup, pickups: readonly Pickup[], hero: Point): boolean {
  const distance = planarDistance(pickup, hero);
  if (distance > pickupConfig.labelWithin) return false;
  let nearer = 0;
  for (const other of pickups) {
    const lead = distance - planarDistance(other, hero);
    if (lead > 0 || (lead === 0 && other.id < pickup.id)) nearer++;
  }
  return nearer < pickupConfig.labels;
}

/** What lies in the street to be collected. The root is in the scene. */
export class PickupView {
  readonly root = new Group();
  readonly shown = new Map<number, ShownPickup>();
  private readonly markers = markPool(
    "pickup-markers",
    flatRing(1 / markConfig.markerRadius, 4),
    markConfig.capacity,
    0.85,
  );
  readonly beacons = markPool("supply-beacon", new CylinderGeometry(0.04, 0.09, 1.1, 6), markConfig.capacity, 0.42);

  constructor() {
    this.beacons.mesh.material.side = FrontSide;
    this.root.add(this.markers.mesh, this.beacons.mesh);
  }

  update(pickups: readonly Pickup[], hero: Point, time: number, reduced: boolean): void {
    const { markers, beacons } = this;
    const sway = reduced ? 0 : Math.sin(pickupConfig.swayRate * time) * pickupConfig.sway;
    markers.begin();
    beacons.begin();
    for (const pickup of pickups) {
      const { kind, x, z } = pickup;
      const { group, label, color } = this.shown.get(pickup.id) ?? this.add(pickup);
      group.position.set(x, 0, z);
      label.visible = isLabelled(pickup, pickups, hero);
      const square = poseAt(x, markConfig.markerY, z, markConfig.markerRadius * sizeOf(kind).marker);
      markers.add(square.rotateY(Math.PI / 4 + sway), color);
      if (isVehicleKind(kind) || planarDistance(pickup, hero) > pickupConfig.beaconWithin) continue;
      beacons.add(poseAt(x, markConfig.beaconY, z), color);
    }
    markers.end();
    beacons.end();
  }

  private add({ id, kind }: Pickup): ShownPickup {
    const shown = buildPickup(kind);
    this.shown.set(id, shown);
    this.root.add(shown.group);
    return shown;
  }
}

export function syncPickups(this: BattlefieldGraphics, pickups: readonly Pickup[]): void {
  const { shown } = this.pickups;
  this.pickups.update(pickups, this.hero.player.position, this.time, this.reduced);
  if (shown.size === pickups.length) return;
  for (const [id, { group }] of shown) {
    if (pickups.some((pickup) => pickup.id === id)) continue;
    shown.delete(id);
    this.preparation.release(group);
  }
}

export function clearPickups(this: BattlefieldGraphics): void {
  this.syncPickups([]);
}
