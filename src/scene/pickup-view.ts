import { CylinderGeometry, Group, Mesh, MeshBasicMaterial, type Object3D } from "three";
import { type Pickup, type Point, planarDistance } from "../core/run-state";
import { isVehicleKind, isWeaponKind, type PickupKind, pickupDisplay } from "../core/tables";
import { supplyCrateModel } from "../effects/supply-crates";
import { buildVehicleModel } from "../models/vehicles/vehicle-model";
import { fieldWeaponModel } from "../models/weapons/weapon-model";
import type { BattlefieldGraphics } from "./graphics";
import { groundRing } from "./ground-ring";
import { makeLabelPlate } from "./label-plate";
import { cameraOffset } from "./street-camera";

const pickupConfig = { labelWithin: 5.2, labels: 2, beaconWithin: 16, sway: 0.08, swayRate: 1.7 } as const; // m, rad
const labelConfig = { background: "#1e3029", height: 0.55, tilt: -0.65 } as const;
const pickupSizes = {
  vehicle: { marker: 2, labelWidth: 3, labelY: 3.9 },
  crate: { marker: 1, labelWidth: 2.7, labelY: 1.85 },
} as const;

interface ShownPickup {
  group: Group;
  marker: Object3D;
  label: Object3D;
  beacon: Object3D | undefined; // a vehicle has none
}

function addCrate(group: Group, kind: PickupKind, color: string): Object3D {
  const beacon = new Mesh(
    new CylinderGeometry(0.04, 0.09, 1.1, 6),
    new MeshBasicMaterial({ color, opacity: 0.42, transparent: true, depthWrite: false }),
  );
  beacon.name = "supply-beacon";
  beacon.position.y = 1.3;
  group.add(supplyCrateModel(kind, color), beacon);
  if (isWeaponKind(kind)) {
    const weapon = fieldWeaponModel(kind);
    weapon.position.set(-0.1, 0.68, -0.3);
    weapon.rotation.y = 0.35 * Math.PI;
    weapon.scale.setScalar(0.62);
    group.add(weapon);
  }
  return beacon;
}

function buildPickup(kind: PickupKind): ShownPickup {
  const { label: text, color } = pickupDisplay(kind);
  const size = pickupSizes[isVehicleKind(kind) ? "vehicle" : "crate"];
  const marker = groundRing(1, 1.1, 4, color, 0.85);
  marker.scale.setScalar(size.marker);
  const label = makeLabelPlate(text, labelConfig.background, color, size.labelWidth, labelConfig.height);
  label.name = "pickup-label";
  label.position.y = size.labelY;
  label.rotation.set(labelConfig.tilt, Math.atan2(cameraOffset.x, cameraOffset.z), 0, "YXZ");
  const group = new Group().add(marker, label);
  if (isVehicleKind(kind)) group.add(buildVehicleModel(kind));
  return { group, marker, label, beacon: isVehicleKind(kind) ? undefined : addCrate(group, kind, color) };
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

  constructor() {
    // Never seen: it has the warm-up compile a pickup's programs, and keeps them when the last pickup is gone.
    const specimen = buildPickup("health").group;
    specimen.visible = false;
    this.root.add(specimen);
  }

  update(pickups: readonly Pickup[], hero: Point, time: number, reduced: boolean): void {
    const sway = reduced ? 0 : Math.sin(pickupConfig.swayRate * time) * pickupConfig.sway;
    for (const pickup of pickups) {
      const { group, marker, label, beacon } = this.shown.get(pickup.id) ?? this.add(pickup);
      group.position.set(pickup.x, 0, pickup.z);
      marker.rotation.y = Math.PI / 4 + sway;
      label.visible = isLabelled(pickup, pickups, hero);
      if (beacon) beacon.visible = planarDistance(pickup, hero) <= pickupConfig.beaconWithin;
    }
  }

  private add({ id, kind }: Pickup): ShownPickup {
    const shown = buildPickup(kind);
    this.shown.set(id, shown);
    this.root.add(shown.group);
    return shown;
  }
}

function dropPickupsBut(kept: readonly Pickup[], { pickups, preparation }: BattlefieldGraphics): void {
  pickups.shown.forEach(({ group }, id) => {
    if (kept.some((pickup) => pickup.id === id)) return;
    pickups.shown.delete(id);
    preparation.release(group);
  });
}

export function syncPickups(this: BattlefieldGraphics, pickups: readonly Pickup[]): void {
  dropPickupsBut(pickups, this);
  this.pickups.update(pickups, this.hero.player.position, this.time, this.reduced);
}

export function clearPickups(this: BattlefieldGraphics): void {
  dropPickupsBut([], this);
}
