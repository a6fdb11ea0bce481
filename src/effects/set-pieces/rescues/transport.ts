import {
  Box3,
  type BufferGeometry,
  CylinderGeometry,
  Group,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  PlaneGeometry,
  Ray,
  TorusGeometry,
  Vector3,
} from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { quarterTurn, sides, type Triple, upTo } from "../../../drawing/measures";
import { batchStatic } from "../../../drawing/shapes/batching";
import { addNamedGroup } from "../../../drawing/shapes/parts";
import {
  addPieces,
  box,
  mirrored,
  type Pieces,
  pin,
  rod,
  roundedBoxGeometry,
  solid,
} from "../../../drawing/shapes/pieces";
import { fillLabel, fillRect, labelTexture } from "../../../drawing/surfaces/canvas";
import { applyBodyFinish, applyRoadGlass } from "../../../models/vehicles/surface-patches";

export const wheelRadius = 0.46; // m
const wheelPlaces = { x: 1.06, z: [-1.42, 1.35] } as const; // m
const plateConfig = { width: 1.35, height: 0.338, x: 1.115, y: 1.22, z: -0.65 } as const; // m
const plateSheet = { width: 256, height: 64, ground: "#397f78", text: "#edf6e3" } as const; // px
const bulk = new Box3(new Vector3(-1.1, 0.4, -2.35), new Vector3(1.1, 2.6, 2.35)); // m
const wideBulk = bulk.clone().expandByScalar(0.25);

const white = new MeshStandardMaterial({ color: 0xcbd7ce, metalness: 0.35, roughness: 0.64 });
const teal = new MeshStandardMaterial({ color: 0x397f78, metalness: 0.28, roughness: 0.67 });
const metal = new MeshStandardMaterial({ color: 0x656f72, metalness: 0.7, roughness: 0.42 });
const rubber = new MeshStandardMaterial({ color: 0x1e2424, roughness: 0.98 });
const glass = new MeshStandardMaterial({ color: 0x233e46 });
for (const material of [white, teal, metal, rubber]) applyBodyFinish(material);
applyRoadGlass(glass);

/** What the barrier is painted with too. */
export const transportMaterials = { white, teal, metal, rubber } as const;

/** A panel of the body, its edges rounded by 0.04 m unless told otherwise. */
function panel(material: MeshStandardMaterial, size: Triple, at: Triple, turn?: Triple, rounding = 0.04): Mesh {
  return solid(material, roundedBoxGeometry(size, rounding, 2), at, turn);
}

function bodyPieces(): Pieces {
  return [
    panel(rubber, [2.2, 0.35, 4.5], [0, 0.58, 0]),
    panel(white, [2.15, 1.75, 3.05], [0, 1.63, -0.67], undefined, 0.12),
    panel(white, [2.12, 1.03, 1.36], [0, 1.13, 1.38], undefined, 0.13),
    panel(white, [1.99, 0.85, 1.26], [0, 1.94, 1.18], [0.04, 0, 0], 0.13),
    panel(glass, [1.75, 0.57, 0.05], [0, 1.94, 1.83], [-0.1, 0, 0]),
    // Nose: grille, bumper, number plate and wipers.
    panel(rubber, [0.98, 0.3, 0.05], [0, 1.12, 2.06]),
    upTo(4).map((bar) => box(metal, [0.9, 0.025, 0.03], [0, 1.01 + 0.07 * bar, 2.09])),
    panel(rubber, [2.16, 0.24, 0.16], [0, 0.6, 2.26]),
    box(white, [0.42, 0.12, 0.02], [0, 0.62, 2.35]),
    sides.map((side) => rod(rubber, 0.012, [0.12 + 0.36 * side, 1.65, 1.89], [0.42 + 0.36 * side, 2.02, 1.87])),
    // Tail: two doors with their bars, and a step.
    sides.map((side) => box(rubber, [0.02, 1.5, 0.05], [0.035 * side, 1.59, -2.22])),
    panel(metal, [2.1, 0.12, 0.22], [0, 0.5, -2.32]),
    // Roof: a rack with rails, and the boxes that it carries.
    upTo(4).map((bar) => rod(metal, 0.02, [-0.86, 2.58, -0.32 - 0.54 * bar], [0.86, 2.58, -0.32 - 0.54 * bar])),
    panel(teal, [0.82, 0.17, 0.62], [-0.3, 2.63, -1.62]),
    panel(rubber, [0.6, 0.15, 0.74], [0.36, 2.62, -0.8]),
    mirrored([
      panel(glass, [0.03, 0.42, 0.66], [0.985, 1.97, 1.2]),
      ...[-0.05, -1.35].map((z) => panel(glass, [0.03, 0.42, 0.82], [1.07, 2.02, z])),
      box(teal, [0.03, 0.34, 2.83], [1.09, 1.22, -0.67]),
      box(rubber, [0.015, 0.92, 0.016], [1.06, 1.2, 0.8]),
      box(rubber, [0.015, 0.92, 0.016], [1.06, 1.2, 1.78]),
      box(metal, [0.04, 0.04, 0.17], [1.075, 1.42, 0.98]),
      rod(metal, 0.018, [1, 2.02, 1.66], [1.24, 2.02, 1.74]),
      panel(rubber, [0.09, 0.34, 0.2], [1.25, 1.95, 1.75]),
      rod(metal, 0.022, [0.86, 2.7, -2.02], [0.86, 2.7, -0.26]),
      ...upTo(4).map((post) => rod(metal, 0.016, [0.86, 2.49, -0.32 - 0.54 * post], [0.86, 2.7, -0.32 - 0.54 * post])),
      rod(metal, 0.016, [0.3, 0.95, -2.215], [0.3, 2.3, -2.215]),
      box(metal, [0.12, 0.05, 0.05], [0.3, 1.35, -2.225]),
      ...wheelPlaces.z.flatMap((z) => [
        solid(rubber, archGeometry(0.52), [1.05, wheelRadius, z]),
        solid(metal, new TorusGeometry(0.53, 0.025, 6, 20, Math.PI).rotateY(quarterTurn), [1.1, wheelRadius, z]),
      ]),
    ]),
  ];
}

/** The dark half-disc behind a wheel; it hides the body there. */
function archGeometry(radius: number): BufferGeometry {
  return new CylinderGeometry(radius, radius, 0.12, 20, 1, false, 0, Math.PI).rotateZ(quarterTurn);
}

function buildWheel(): Group {
  const tyre = new CylinderGeometry(wheelRadius, wheelRadius, 0.23, 28).rotateZ(quarterTurn);
  const spokes = upTo(5).map((spoke) => {
    const angle = (2 * Math.PI * spoke) / 5;
    const at: Triple = [0, 0.15 * Math.cos(angle), 0.15 * Math.sin(angle)];
    return box(rubber, [0.27, 0.13, 0.045], at, [angle, 0, 0]);
  });
  const pieces = addPieces(new Group(), solid(rubber, tyre), pin(metal, 0.245, 0.25, [0, 0, 0]), spokes);
  return batchStatic(pieces, new Group());
}

/** One name plate on each side. */
function buildNamePlates(): Mesh {
  const { width, height, ground, text } = plateSheet;
  const map = labelTexture(width, height, (brush) => {
    fillRect(brush, ground, 0, 0, width, height);
    fillLabel(brush, "EVAC / 06", "bold 28px Arial", text, width / 2, 34);
  });
  const { x, y, z } = plateConfig;
  const plates = sides.map((side) =>
    new PlaneGeometry(plateConfig.width, plateConfig.height).rotateY(quarterTurn * side).translate(x * side, y, z),
  );
  return new Mesh(mergeGeometries(plates), new MeshBasicMaterial({ map }));
}

const sight = new Ray();
const intoOwnFrame = new Matrix4();

/** The truck that takes the survivors out. It faces +z; its wheels turn about their x. */
export class CivilianTransport {
  readonly root = new Group();
  readonly wheels: readonly Group[];
  readonly brakes = new MeshStandardMaterial({ color: 0x761e19, emissive: 0xff3921 });
  readonly lamps = new MeshStandardMaterial({ color: 0xe9b956, emissive: 0xffc45e });
  private isHiding = false;

  constructor() {
    const headlights = new MeshStandardMaterial({ color: 0xece8c8, emissive: 0xffedc6, emissiveIntensity: 0.55 });
    const pieces = addPieces(
      new Group(),
      bodyPieces(),
      mirrored([
        box(this.brakes, [0.17, 0.35, 0.065], [0.91, 1.02, -2.21]),
        box(this.lamps, [0.14, 0.13, 0.27], [0.65, 2.56, 0.28]),
        box(headlights, [0.38, 0.2, 0.07], [0.74, 1.13, 2.11]),
      ]),
    );
    const wheel = buildWheel();
    this.wheels = wheelPlaces.z.flatMap((z) =>
      sides.map((side) => addNamedGroup(this.root, "convoy-wheel", wheelPlaces.x * side, wheelRadius, z)),
    );
    for (const each of this.wheels) each.add(...wheel.clone().children);
    this.root.name = "civilian-transport";
    this.root.add(batchStatic(pieces, new Group()), buildNamePlates());
  }

  /** Whether it stands between the two, as last drawn. At its edge the answer stays, or what hangs on it would flicker. */
  hides(point: Vector3, eye: Vector3): boolean {
    sight.origin.copy(point);
    sight.lookAt(eye).applyMatrix4(intoOwnFrame.copy(this.root.matrixWorld).invert());
    this.isHiding = sight.intersectsBox(this.isHiding ? wideBulk : bulk);
    return this.isHiding;
  }
}
