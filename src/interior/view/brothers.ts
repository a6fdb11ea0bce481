import { BoxGeometry, Group, Mesh, MeshBasicMaterial, MeshStandardMaterial, Sprite, SpriteMaterial } from "three";
import { districts } from "../../core/tables";
import type { Triple } from "../../drawing/measures";
import { fillRect, labelTexture } from "../../drawing/surfaces/canvas";
import { type CharacterRig, createCharacterRig } from "../../models/people/character-rig";
import { mergeRigMeshes } from "../../models/people/rig-merging";
import { poseCharacterRig, soleHeight } from "../../models/people/walk-pose";
import { haveBrothersSetOut } from "../crossing";
import { crossingWay, distance3 } from "../plan";
import type { InteriorState } from "../record";

interface Brother {
  name: string;
  ink: string;
  pack: number;
  post: Triple;
  heading: number;
}

const brothers: readonly Brother[] = [
  { name: "Corrick", ink: "#f3cc90", pack: 0x476578, post: [3, 0, 7], heading: Math.PI },
  { name: "Dakko", ink: "#a7e7d1", pack: 0xd3e6db, post: [-7, 4.2, -4.7], heading: Math.PI / 2 },
];

const workingArms = { arms: [-0.65, -0.4], forearms: [-0.9, -1] } as const; // rad about x
const label = { width: 256, height: 48, y: 2.5, scale: [1.5, 0.28], shrinksFrom: 4 } as const; // px, m

function nameLabel(name: string, ink: string): Sprite {
  const map = labelTexture(label.width, label.height, (brush) => {
    fillRect(brush, "#142823dd", 0, 0, label.width, label.height);
    brush.font = "bold 32px Arial, sans-serif";
    brush.fillStyle = ink;
    brush.textAlign = "center";
    brush.fillText(name.toUpperCase(), 128, 36);
  });
  const sprite = new Sprite(new SpriteMaterial({ map, depthWrite: false }));
  sprite.position.y = label.y;
  sprite.scale.set(...label.scale, 1);
  return sprite;
}

function block(size: Triple, at: Triple, material: MeshStandardMaterial | MeshBasicMaterial): Mesh {
  const mesh = new Mesh(new BoxGeometry(...size), material);
  mesh.position.set(...at);
  return mesh;
}

function powerPanel(): Mesh[] {
  const body = new MeshStandardMaterial({ color: 0x405c65, metalness: 0.55, roughness: 0.45 });
  const panel = block([0.7, 1.05, 0.35], [3, 0.6, 6.5], body);
  panel.name = "corrick-lab-power-panel";
  return [panel, block([0.42, 0.22, 0.035], [3, 0.85, 6.7], new MeshBasicMaterial({ color: 0x94e3ce }))];
}

/** Corrick and Dakko in Blackwater's lab, and on their way across the street below its roof. */
export class BrothersTeam {
  readonly root = new Group();
  readonly people: readonly { rig: CharacterRig; name: string }[];
  private readonly labels: Sprite[] = [];

  constructor(district: number) {
    this.root.name = "brothers-blackwater-team";
    this.root.visible = false;
    if (district === districts.blackwater) this.root.add(...powerPanel());
    this.people = district === districts.blackwater ? brothers.map((brother) => this.addBrother(brother)) : [];
  }

  update(interior: InteriorState, clock: number, reduced: boolean): void {
    const { personal, crossing: progress = 0 } = interior;
    this.root.visible = personal === true;
    if (!personal) return;
    const underWay = haveBrothersSetOut(interior);
    this.people.forEach(({ rig }, index) => {
      const { post, heading } = brothers[index];
      if (underWay) {
        const { from, width, z, gap } = crossingWay;
        rig.root.position.set(from + width * progress, 0, z - gap * index);
        rig.root.rotation.y = Math.PI / 2;
      } else {
        rig.root.position.set(...post);
        rig.root.rotation.y = heading;
      }
      // From near by, a name would hang over half of the view.
      const size = Math.min(1, distance3(interior, rig.root.position) / label.shrinksFrom);
      this.labels[index].scale.set(...label.scale, 1).multiplyScalar(size);
      rig.root.position.y -= soleHeight;
      poseCharacterRig(rig, reduced ? 0 : 6 * clock + index, underWay && progress < 1);
      if (underWay) return;
      for (const side of [0, 1]) {
        rig.arms[side].rotation.set(workingArms.arms[side], 0, 0);
        rig.forearms[side].rotation.set(workingArms.forearms[side], 0, 0);
      }
    });
  }

  /** The rigs and the panel go with the scene that holds them. */
  dispose(): void {
    for (const { material } of this.labels) {
      material.map?.dispose();
      material.dispose();
    }
  }

  private addBrother({ name, ink, pack }: Brother): { rig: CharacterRig; name: string } {
    const rig = createCharacterRig("civilian", true);
    mergeRigMeshes(rig);
    rig.root.name = `interior-${name.toLowerCase()}`;
    const sprite = nameLabel(name, ink);
    this.labels.push(sprite);
    rig.root.add(sprite);
    const bag = new MeshStandardMaterial({ color: pack, roughness: 0.8 });
    rig.torso.add(block([0.28, 0.32, 0.13], [0.25, 0.1, -0.12], bag));
    this.root.add(rig.root);
    return { rig, name };
  }
}
