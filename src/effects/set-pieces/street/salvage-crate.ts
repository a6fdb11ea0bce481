import { Group, Mesh, MeshBasicMaterial, MeshStandardMaterial, PlaneGeometry } from "three";
import type { RunState } from "../../../core/run-state";
import { batchStatic } from "../../../drawing/shapes/batching";
import { addPieces, box, mirrored, rod, roundedBoxGeometry, solid } from "../../../drawing/shapes/pieces";
import { type Brush, fillRect, labelTexture } from "../../../drawing/surfaces/canvas";
import { detourConfig } from "../../../missions/field/salvage";
import { applyBodyFinish } from "../../../models/vehicles/surface-patches";
import { glowMaterial } from "../kit/links";
import { writeLine } from "../kit/plates";
import { SetPiece } from "../kit/set-piece";
import { arcSegments, stationRing } from "../kit/signals";

const signalColors = { complete: 0x95d7af, alarm: 0xff6f52, closed: 0xffc478 } as const;
const thrownBack = -1.4; // rad
const bandX = 0.6; // m
const sheet = { width: 512, height: 128, ground: "#142521", text: "#ffe0a0" } as const; // px

const paint = new MeshStandardMaterial({ color: 0x526257, metalness: 0.4, roughness: 0.68 });
const steel = new MeshStandardMaterial({ color: 0x263733, metalness: 0.65, roughness: 0.38 });
for (const material of [paint, steel]) applyBodyFinish(material);

function paintSign(brush: Brush): void {
  fillRect(brush, sheet.ground, 0, 0, sheet.width, sheet.height);
  writeLine(brush, "SALVAGE", "bold 42px sans-serif", sheet.text, 50);
  writeLine(
    brush,
    `${detourConfig.machinegun} MG + ${detourConfig.rocket} ROCKETS`,
    "bold 28px sans-serif",
    sheet.text,
    95,
  );
}

function buildBody(): Group {
  const pieces = addPieces(
    new Group(),
    solid(paint, roundedBoxGeometry([1.45, 0.7, 0.85], 0.03, 2), [0, 0.42, 0]),
    mirrored([
      box(steel, [0.09, 0.72, 0.88], [bandX, 0.42, 0]),
      box(steel, [0.2, 0.08, 0.8], [0.45, 0.04, 0]),
      rod(steel, 0.018, [0.78, 0.5, -0.16], [0.78, 0.5, 0.16]),
      box(steel, [0.08, 0.03, 0.03], [0.75, 0.5, 0.16]),
      box(steel, [0.08, 0.03, 0.03], [0.75, 0.5, -0.16]),
    ]),
  );
  return batchStatic(pieces, new Group());
}

/** Around its hinge, on the crate's top back edge. */
function buildLid(): Group {
  const pieces = addPieces(
    new Group(),
    solid(paint, roundedBoxGeometry([1.55, 0.12, 0.95], 0.03, 2), [0, 0.06, 0.43]),
    mirrored([box(steel, [0.09, 0.14, 0.97], [bandX, 0.06, 0.43])]),
  );
  const lid = batchStatic(pieces, new Group());
  lid.position.set(0, 0.78, -0.43);
  return lid;
}

/** The salvage cache. */
export class SalvageCrate extends SetPiece {
  readonly lid = buildLid();
  readonly signal = new Mesh(roundedBoxGeometry([0.22, 0.08, 0.04], 0.01, 1), glowMaterial(signalColors.closed));
  readonly ring = stationRing([detourConfig.radius - 0.08, detourConfig.radius], 0xffc478, 0.6, 0.04, arcSegments);

  constructor() {
    super("salvage-detour");
    const map = labelTexture(sheet.width, sheet.height, paintSign);
    const sign = new Mesh(new PlaneGeometry(1.2, 0.3), new MeshBasicMaterial({ map }));
    sign.position.set(0, 0.37, 0.433);
    this.signal.position.set(0, 0.57, 0.445);
    this.root.add(buildBody(), this.lid, this.signal, sign, this.ring);
  }

  update(run: RunState | undefined): void {
    const detour = run?.detour;
    this.root.visible = detour !== undefined && detour.phase !== "dormant";
    if (!detour) return;
    const isDone = detour.phase === "complete";
    this.root.position.set(detour.x, 0, detour.z);
    this.lid.rotation.x = isDone ? thrownBack : 0;
    this.ring.visible = !isDone;
    const closed = detour.alarm > 0 ? signalColors.alarm : signalColors.closed;
    this.signal.material.color.setHex(isDone ? signalColors.complete : closed);
  }
}
