import { InstancedMesh, type Material, type Object3D } from "three";
import { expect, test } from "vitest";
import { createRun } from "../../core/run-state";
import { createFollower } from "../../missions/escort";
import { materialsOf, meshesOf } from "../../scene/kit/meshes";
import { CureRelayStation } from "./cure-relay";
import { FieldOperationSite } from "./field-operation";
import { FinalOperationSite } from "./final-operation";
import { RecoveryEscortProps } from "./recovery-escort";
import { RescueRelayDrone } from "./relay-drone";
import { ResearchStation } from "./research-station";
import { TreatmentLab } from "./treatment-lab";

interface Exhibit {
  root: Object3D;
  /** Mirrors a record that stays as it is; without one, no record. */
  update: (isGiven: boolean, dt: number, reduced: boolean) => void;
}

const here = { x: 3, z: 4 };
const there = { x: -3, z: 9 };

/** A row is a piece at work. */
const exhibits: Readonly<Record<string, () => Exhibit>> = {
  research() {
    const piece = new ResearchStation();
    const research = { phase: "uplink", cache: here, terminal: there, progress: 2, blocked: "" } as const;
    return {
      root: piece.root,
      update: (given, dt, reduced) => piece.update(given ? research : undefined, dt, reduced),
    };
  },
  operation() {
    const piece = new FieldOperationSite();
    const run = createRun();
    run.wave = 2;
    run.operation = { kind: "shelter", phase: "work", supplies: here, site: there, progress: 3, blocked: "" };
    return { root: piece.root, update: (given, dt, reduced) => piece.update(given ? run : undefined, dt, reduced) };
  },
  treatment() {
    const piece = new TreatmentLab();
    const treatment = { phase: "active", ...here, stage: 1, progress: 2, blocked: "" } as const;
    return {
      root: piece.root,
      update: (given, dt, reduced) => piece.update(given ? treatment : undefined, dt, reduced),
    };
  },
  recovery() {
    const piece = new RecoveryEscortProps();
    const recovery = { commander: 1, phase: "escort", contact: 2, patient: createFollower(3, 4, there) } as const;
    return {
      root: piece.root,
      update: (given, dt, reduced) => piece.update(given ? recovery : undefined, undefined, dt, reduced),
    };
  },
  cure() {
    const piece = new CureRelayStation();
    const cure = { phase: "power", power: here, terminal: there, progress: 2, blocked: "" } as const;
    return {
      root: piece.root,
      update: (given, dt, reduced) => piece.update(given ? cure : undefined, undefined, dt, reduced),
    };
  },
  finale() {
    const piece = new FinalOperationSite();
    const run = createRun();
    run.wardenFinale = { phase: "relays", relays: [here, there], relay: 0, progress: 1, guards: [], blocked: "" };
    return { root: piece.root, update: (given, dt, reduced) => piece.update(given ? run : undefined, dt, reduced) };
  },
  relay() {
    const piece = new RescueRelayDrone();
    const relay = { phase: "linking", ...here, progress: 4, remaining: 20, jammed: false } as const;
    return {
      root: piece.root,
      update: (given, dt, reduced) => piece.update(given ? relay : undefined, dt, reduced, here),
    };
  },
};

function surface(material: Material): unknown[] {
  return [
    material.opacity,
    "color" in material && material.color,
    "emissiveIntensity" in material && material.emissiveIntensity,
  ];
}

/** All that a frame may change. */
function lookOf(root: Object3D): string {
  const looks: unknown[] = [];
  root.traverseVisible((object) => looks.push(object.position, object.quaternion.toArray(), object.scale));
  for (const mesh of meshesOf(root)) {
    looks.push(mesh.visible, mesh.geometry.drawRange, ...materialsOf(mesh).flatMap(surface));
    if (mesh instanceof InstancedMesh) looks.push(mesh.count, ...mesh.instanceMatrix.array);
  }
  return JSON.stringify(looks);
}

test.each(Object.entries(exhibits))(
  "%s hides without a record, and moves only with time and leave to",
  (_, exhibit) => {
    const { root, update } = exhibit();
    expect(root.visible).toBe(false);
    update(true, 0.05, false);
    expect(root.visible).toBe(true);
    const look = lookOf(root);
    for (const dt of [0, Number.NaN, -1]) {
      update(true, dt, false);
      expect(lookOf(root)).toBe(look);
    }
    update(true, 0.05, false);
    expect(lookOf(root)).not.toBe(look);
    update(true, 0.05, true);
    const still = lookOf(root);
    update(true, 0.05, true);
    expect(lookOf(root)).toBe(still);
    update(false, 0.05, false);
    expect(root.visible).toBe(false);
  },
);
