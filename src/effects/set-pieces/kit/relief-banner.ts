import { BoxGeometry, DoubleSide, Group, Mesh, MeshBasicMaterial, MeshStandardMaterial, PlaneGeometry } from "three";
import { sides } from "../../../drawing/measures";
import { openBeforeHero } from "../../../drawing/shaders/hero-window";
import { type ColoredBox, mergeBoxes } from "../../../drawing/shapes/solids";
import { type Brush, fillRect, labelTexture } from "../../../drawing/surfaces/canvas";
import { writeLine } from "./plates";

const plateConfig = { width: 2.24, height: 0.56, out: 0.04, y: 2.1, compactY: 2.75 } as const; // m
const sheet = { width: 512, height: 128, stripe: 10 } as const; // px
const paint = { ground: "#233c37", stripe: "#97d5b3", title: "#ecf1df", subtitle: "#b8ddc7" } as const;
const frameColor = 0x536960;

/** Two posts with a strapped crate between them. */
const standingBoxes: readonly ColoredBox[] = [
  ...sides.map((side): ColoredBox => [frameColor, [0.055, 2.44, 0.055], [1.12 * side, 1.22, 0]]),
  [frameColor, [0.72, 0.28, 0.45], [0, 0.14, 0]],
  ...sides.map((side): ColoredBox => [frameColor, [0.08, 0.025, 0.47], [0.22 * side, 0.3, 0]]),
];
const hangingBoxes = sides.map((side): ColoredBox => [frameColor, [0.045, 0.48, 0.045], [1.12 * side, 2.49, 0]]);

function paintBanner(brush: Brush, title: string, subtitle: string): void {
  const { width, height, stripe } = sheet;
  fillRect(brush, paint.ground, 0, 0, width, height);
  fillRect(brush, paint.stripe, 0, 0, stripe, height);
  fillRect(brush, paint.stripe, width - stripe, 0, stripe, height);
  writeLine(brush, title, "bold 34px Arial", paint.title, 52);
  writeLine(brush, subtitle, "25px Arial", paint.subtitle, 95);
}

/** A sign that stands where a rescue ended. The compact one hangs, and has no lamp. */
export class ReliefBanner {
  readonly root = new Group();

  constructor(title: string, subtitle: string, compact = false) {
    this.root.name = "rescue-aftermath";
    this.root.visible = false;
    const frame = new Mesh(
      mergeBoxes(compact ? hangingBoxes : standingBoxes),
      new MeshStandardMaterial({ vertexColors: true, roughness: 0.82, metalness: 0.2 }),
    );
    frame.castShadow = frame.receiveShadow = true;
    const map = labelTexture(sheet.width, sheet.height, (brush) => paintBanner(brush, title, subtitle));
    const plate = new Mesh(
      new PlaneGeometry(plateConfig.width, plateConfig.height),
      openBeforeHero(new MeshBasicMaterial({ map, side: DoubleSide })),
    );
    plate.name = "relief-banner";
    plate.position.set(0, compact ? plateConfig.compactY : plateConfig.y, plateConfig.out);
    this.root.add(frame, plate);
    if (compact) return;
    const lamp = new Mesh(
      new BoxGeometry(0.13, 0.16, 0.13).translate(-1.12, 2.49, 0),
      new MeshStandardMaterial({ color: 0xc1ead1, emissive: 0x7bc69b, emissiveIntensity: 0.65 }),
    );
    lamp.name = "steady-relief-lamp";
    this.root.add(lamp);
  }

  update(visible: boolean, x: number, z: number, angle = 0): void {
    this.root.visible = visible;
    this.root.position.set(x, 0, z);
    this.root.rotation.y = angle;
  }
}
