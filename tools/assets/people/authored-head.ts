import { type BufferGeometry, Float32BufferAttribute, Group, Mesh, MeshStandardMaterial, Vector3 } from "three";
import { sides, upTo } from "../../../src/drawing/measures";
import { expressionNames } from "../../../src/models/people/heads/face-life";
import { gridSurface } from "../../../src/models/people/heads/head-surface";
import { eyePlace, mouthHeight, type PersonIdentity } from "../../../src/models/people/heads/sculpted-head";
import { mix, ramp } from "../textures/fields";
import { authoredGroom } from "./authored-groom";
import { addExpressions, atRest, authoredFace, eyeDepth, lidEdges, mergeExpressive } from "./authored-skin";
import { eyeShape, faceLooks } from "./face-features";

const eyeParts = ["sclera", "iris", "pupil"] as const;
type EyePart = (typeof eyeParts)[number];

const eyeConfig = { segments: 28, white: [0.0185, 0.0088], lidShadow: 0.62, sinksBy: 0.0015 } as const; // m
const eyeRings: Readonly<Record<EyePart, readonly number[]>> = {
  pupil: [0, eyeShape.pupil],
  iris: [eyeShape.pupil, 0.0047, eyeShape.iris],
  sclera: [eyeShape.iris, 0.011, 0.0145, eyeConfig.white[0]],
};

/** One part of one eye, as rings around its middle. The white's grow wider than they are high. */
function eyePart(identity: PersonIdentity, part: EyePart, side: -1 | 1): BufferGeometry {
  const radii = eyeRings[part];
  const { segments, white } = eyeConfig;
  const geometry = gridSurface(radii.length - 1, segments, (row, column) => {
    const angle = (-2 * Math.PI * column) / segments;
    const [radius, wider] = [radii[row], Math.max(0, radii[row] - eyeShape.iris)];
    const height = radius - wider + (wider * (white[1] - eyeShape.iris)) / (white[0] - eyeShape.iris);
    const x = side * eyePlace.aside + radius * Math.sin(angle);
    const y = eyePlace.height + height * Math.cos(angle);
    return [x, y, eyeDepth(identity, x, y), 0.5, 0.5];
  });
  const { position } = geometry.attributes;
  const shades = upTo(position.count).flatMap((vertex) => {
    const { upper } = lidEdges(position.getX(vertex), atRest);
    const inShadow = ramp(upper - 0.0052, upper + 0.0004, position.getY(vertex) - eyePlace.height);
    return Array(3).fill(mix(1, 1 - eyeConfig.lidShadow, inShadow));
  });
  geometry.setAttribute("color", new Float32BufferAttribute(shades, 3));
  // A shut eye sinks a little, so that no lid is too thin for it.
  return addExpressions(
    geometry,
    (_, { blinkLeft, blinkRight }) => new Vector3(0, 0, -eyeConfig.sinksBy * (side < 0 ? blinkLeft : blinkRight)),
  );
}

function expressiveMesh(name: string, geometry: BufferGeometry, color = 0xffffff): Mesh {
  const vertexColors = geometry.hasAttribute("color");
  const mesh = new Mesh(geometry, new MeshStandardMaterial({ name, color, vertexColors }));
  mesh.name = name;
  mesh.morphTargetDictionary = Object.fromEntries(expressionNames.map((target, index) => [target, index]));
  return mesh;
}

/** A head as the model files hold it: its picture and its skin are put on when the game loads it. */
export function buildAuthoredHead(identity: PersonIdentity, coarseness = 1): Group {
  const head = new Group();
  head.name = `${identity}-field-head-v3`;
  const face = expressiveMesh(`${identity}-sculpted-face`, authoredFace(identity, coarseness));
  face.userData = { eyeHeight: eyePlace.height, mouthHeight };
  const groom = expressiveMesh(`${identity}-sculpted-groom`, authoredGroom(identity, coarseness));
  groom.userData = { fieldHeadVersion: 4 };
  const eyes = new Group();
  eyes.name = `${identity}-anatomical-eyes`;
  const colors = { sclera: 0xcfc5ba, iris: faceLooks[identity].iris, pupil: 0x050505 };
  for (const part of eyeParts) {
    const pair = mergeExpressive(sides.map((side) => eyePart(identity, part, side)));
    eyes.add(expressiveMesh(`${identity}-${part}`, pair, colors[part]));
  }
  return head.add(face, groom, eyes);
}
