import { Color, DirectionalLight, Group, HemisphereLight, PointLight, Vector3 } from "three";

/** From the point that the shadows centre on to the sun. */
const sunOffset = new Vector3(-22, 36, 18);
const sunShadow = { mapSize: 2048, reach: 35, far: 110, normalBias: 0.045, bias: -0.0002 } as const; // px, m

const shadowTexel = (2 * sunShadow.reach) / sunShadow.mapSize;
const sunRight = new Vector3(sunOffset.z, 0, -sunOffset.x).normalize();
const sunUp = new Vector3().crossVectors(sunOffset, sunRight).normalize();
const sunUpOnGround = sunUp.clone().setY(0);

/** Moves a point on its level to whole texels of the shadow map, so that shadows don't shimmer as the camera glides. */
function snapShadowFocus(focus: Vector3): Vector3 {
  const toTexel = (along: number) => Math.round(along / shadowTexel) * shadowTexel - along;
  focus.addScaledVector(sunRight, toTexel(focus.dot(sunRight)));
  return focus.addScaledVector(sunUpOnGround, toTexel(focus.dot(sunUp)) / sunUpOnGround.lengthSq());
}

/** All the real lights of the street. Their number is part of every shader program, so none is ever added or hidden. */
export class StreetLights {
  readonly root = new Group();
  readonly skyLight = new HemisphereLight(0xd8e6ef, 0x3c423d, 0.65);
  readonly rimLight = new DirectionalLight(0xb9d3dc, 1.05);
  readonly sun = new DirectionalLight(0xffebd6, 3.15);
  readonly heroFill = new PointLight(0xd4eaf4, 3.5, 7, 2);
  readonly flash = new PointLight(0xffdba4, 0, 8, 2);
  /** The district's colours at noon, which the day cycle dims. */
  readonly daylightSky = new Color();
  readonly daylightSun = new Color();

  constructor() {
    const { mapSize, reach, far, normalBias, bias } = sunShadow;
    const { shadow } = this.sun;
    this.sun.castShadow = true;
    shadow.mapSize.setScalar(mapSize);
    shadow.normalBias = normalBias;
    shadow.bias = bias;
    Object.assign(shadow.camera, { left: -reach, right: reach, top: reach, bottom: -reach, far });
    this.rimLight.position.set(18, 14, -28);
    this.root.add(this.skyLight, this.rimLight, this.sun, this.sun.target, this.heroFill, this.flash);
  }

  setDaylight({ sky, sun }: { sky: number; sun: number }): void {
    this.daylightSky.set(sky);
    this.daylightSun.set(sun);
    this.sun.color.set(sun);
    this.centreShadows(this.sun.target.position);
  }

  centreShadows(focus: Vector3): void {
    this.sun.position.copy(snapShadowFocus(this.sun.target.position.copy(focus))).add(sunOffset);
  }
}
