import { BoxGeometry, Color, Group, MeshStandardMaterial } from "three";
import type { HazardKind, HazardSite } from "../combat/hazard-sites";
import type { Scenery, SceneryProp } from "../combat/hazards";
import { patchShader } from "../scene/kit/shader-patch";
import { finishes, type HazardPart, type HazardState, hazardParts } from "./hazard-parts";
import { flatRing, markPool } from "./kit/ground-shapes";
import { InstancePool, poseAt } from "./kit/instance-pool";

const hazardCapacity = { parts: 288, warnings: 6 } as const;
const ringColors: Readonly<Record<HazardKind, number>> = { wreck: 0xffac53, power: 0x83ddfa, alarm: 0xffac53 };
const standOut = { wreck: 0, power: 0.22, alarm: 0.22 } as const; // m; clear of a shop front's boards and signs
const warningConfig = { height: 0.12, alarmRadius: 2, opacity: 0.85, brightness: 0.75, swing: 0.15, rate: 9 } as const; // m, rad/s

const pulsed = new Color();

/** The fuel tanks, power cabinets and shop shutters that can be set off. */
export class StreetHazardVisuals {
  readonly root = new Group();
  readonly parts = new InstancePool({
    name: "hazard-cabinets-shutters",
    geometry: new BoxGeometry(),
    material: hazardMaterial(),
    capacity: hazardCapacity.parts,
    tinted: true,
    buffers: { finish: 1 },
  });
  readonly warnings = markPool(
    "street-hazard-warnings",
    flatRing(0.95, 40),
    hazardCapacity.warnings,
    warningConfig.opacity,
  );

  constructor() {
    this.root.name = "interactive-street-hazards";
    this.parts.mesh.castShadow = this.parts.mesh.receiveShadow = true;
    this.root.add(this.parts.mesh, this.warnings.mesh);
  }

  update(sites: readonly HazardSite[], scenery: Scenery | undefined, time: number, reduced: boolean): void {
    const { brightness, swing, rate } = warningConfig;
    const pulse = reduced ? 1 : brightness + swing * Math.sin(rate * time);
    this.root.visible = scenery !== undefined;
    this.parts.begin();
    this.warnings.begin();
    for (const site of sites) {
      const prop = scenery?.props.find(({ id }) => id === site.id);
      if (!prop) continue;
      const state = stateOf(prop, scenery?.alarm?.id);
      for (const part of hazardParts[site.kind][state]) this.addPart(site, part);
      if (state === "armed") this.addWarning(site, pulse);
    }
    this.parts.end();
    this.warnings.end();
  }

  diagnostics() {
    return { parts: this.parts.count, warnings: this.warnings.count, batches: 2 };
  }

  private addPart({ kind, x, z, angle }: HazardSite, { at, size, color, turn, finish = "plain" }: HazardPart): void {
    const pose = poseAt(x, at[1], z, size[0], size[1], size[2]);
    pose
      .rotateY(angle)
      .translateX(at[0])
      .translateZ(at[2] + standOut[kind]);
    if (turn) pose.quaternion.multiply(turn);
    if (this.parts.add(pose, color)) this.parts.write("finish", finishes[finish]);
  }

  private addWarning({ kind, x, z, radius }: HazardSite, pulse: number): void {
    const ring = poseAt(x, warningConfig.height, z, radius || warningConfig.alarmRadius);
    this.warnings.add(ring, pulsed.set(ringColors[kind]).multiplyScalar(pulse));
  }
}

function stateOf({ id, spent, fuse }: SceneryProp, ringingId?: number): HazardState {
  if (spent) return id === ringingId ? "ringing" : "spent";
  return fuse > 0 ? "armed" : "whole";
}

/** Lamps shine, and what can blow up wears warning paint. `vOnPart` is in metres from the part's centre. */
function hazardMaterial(): MeshStandardMaterial {
  const varyings = "flat varying int vFinish; varying vec3 vOnPart;";
  return patchShader(new MeshStandardMaterial({ roughness: 0.68, metalness: 0.5 }), {
    key: "street-hazard-v2",
    vertex: {
      head: `attribute float finish; ${varyings}`,
      begin_vertex: /* glsl */ `
        vFinish = int(finish);
        vOnPart = position * vec3(length(instanceMatrix[0]), length(instanceMatrix[1]), length(instanceMatrix[2]));
      `,
    },
    fragment: {
      head: /* glsl */ `${varyings}
        const vec3 warningYellow = vec3(0.9, 0.58, 0.04);
        const vec3 warningBlack = vec3(0.012);
        vec3 withBoltSign(vec3 paint, vec2 p) {
          float inside = min(p.y + 0.24, (0.42 - p.y) * 0.5 - 0.866 * abs(p.x));
          vec2 arm = p.y > 0.0 ? p : -p;
          bool bolt = arm.y < 0.2 && abs(arm.x + 0.045 - 0.5 * arm.y) < 0.075 - 0.33 * arm.y;
          return inside < 0.0 ? paint : bolt || inside < 0.025 ? warningBlack : warningYellow;
        }
      `,
      color_fragment: /* glsl */ `
        float stripe = smoothstep(-0.3, 0.3, sin(17.0 * (vOnPart.x + vOnPart.y + vOnPart.z)));
        if (vFinish == ${finishes.stripes}) diffuseColor.rgb = mix(0.35 * diffuseColor.rgb, warningYellow, stripe);
        if (vFinish == ${finishes.bolt}) diffuseColor.rgb = withBoltSign(diffuseColor.rgb, 1.1 * (vOnPart.xy + vec2(0.0, 0.6)));
        if (vFinish == ${finishes.tank}) {
          float along = abs(vOnPart.x);
          if (along < 0.24) diffuseColor.rgb = mix(warningBlack, warningYellow, stripe);
          if (abs(along - 0.55) < 0.05) diffuseColor.rgb = warningBlack;
        }
        if (vFinish == ${finishes.soot}) {
          float bearing = atan(vOnPart.x, vOnPart.z);
          float edge = 2.4 + 0.35 * sin(9.0 * bearing) + 0.25 * sin(23.0 * bearing) + 0.15 * sin(4.0 * bearing);
          float grain = fract(sin(dot(floor(22.0 * vOnPart.xz), vec2(12.9, 78.2))) * 437.5);
          if (length(vOnPart.xz) > edge - 0.7 * grain) discard;
        }
      `,
      emissivemap_fragment: /* glsl */ `
        if (vFinish != ${finishes.plain}) totalEmissiveRadiance += diffuseColor.rgb * (vFinish == ${finishes.lamp} ? 1.6 : 0.2);
      `,
    },
  });
}
