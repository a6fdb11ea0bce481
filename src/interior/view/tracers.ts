import {
  BufferAttribute,
  BufferGeometry,
  Color,
  DynamicDrawUsage,
  LineBasicMaterial,
  LineSegments,
  Vector3,
} from "three";
import { LiveList } from "../../drawing/pools/slots";

const tracerConfig = { capacity: 64, opacity: 0.95 } as const;
const looks = {
  plasma: { color: new Color("#7ee9ff"), time: 0.22 },
  bullet: { color: new Color("#ffdda0"), time: 0.1 },
} as const; // s

const blankTracer = () => ({ a: new Vector3(), b: new Vector3(), time: 0, color: looks.bullet.color });
type Tracer = ReturnType<typeof blankTracer>;

function dynamicBuffer(): BufferAttribute {
  return new BufferAttribute(new Float32Array(tracerConfig.capacity * 2 * 3), 3).setUsage(DynamicDrawUsage);
}

/** The bright lines that shots leave for a moment. */
export class Tracers {
  private readonly tracers = new LiveList<Tracer>(tracerConfig.capacity, blankTracer);
  private readonly tracerPoints = dynamicBuffer();
  private readonly tracerColors = dynamicBuffer();
  private readonly tracerGeometry = new BufferGeometry()
    .setAttribute("position", this.tracerPoints)
    .setAttribute("color", this.tracerColors);
  private tracerDirty = false;
  readonly mesh = new LineSegments(
    this.tracerGeometry,
    new LineBasicMaterial({
      vertexColors: true,
      transparent: true,
      opacity: tracerConfig.opacity,
      depthWrite: false,
    }),
  );

  constructor() {
    this.mesh.name = "interior-tracers";
    this.mesh.frustumCulled = false;
    this.tracerGeometry.setDrawRange(0, 0);
  }

  /** Takes the place of the oldest when there are too many. */
  add(from: Vector3, to: Vector3, look: keyof typeof looks): void {
    const tracer = this.tracers.takeOrOldest();
    tracer.a.copy(from);
    tracer.b.copy(to);
    tracer.time = looks[look].time;
    tracer.color = looks[look].color;
    this.tracerDirty = true;
  }

  update(dt: number): void {
    const before = this.tracers.count;
    this.tracers.advance(dt, fade);
    if (this.tracers.count !== before) this.tracerDirty = true;
    if (this.tracerDirty) this.upload();
  }

  dispose(): void {
    this.tracerGeometry.dispose();
    this.mesh.material.dispose();
  }

  private upload(): void {
    const { tracers, tracerPoints, tracerColors } = this;
    for (let index = 0; index < tracers.count; index++) {
      const { a, b, color } = tracers.records[index];
      tracerPoints.setXYZ(2 * index, a.x, a.y, a.z);
      tracerPoints.setXYZ(2 * index + 1, b.x, b.y, b.z);
      for (const end of [2 * index, 2 * index + 1]) tracerColors.setXYZ(end, color.r, color.g, color.b);
    }
    this.tracerGeometry.setDrawRange(0, 2 * tracers.count);
    tracerPoints.needsUpdate = tracerColors.needsUpdate = true;
    this.tracerDirty = false;
  }
}

function fade(tracer: Tracer, dt: number): boolean {
  tracer.time -= dt;
  return tracer.time > 0;
}
