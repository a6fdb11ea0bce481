import {
  AdditiveBlending,
  CanvasTexture,
  CylinderGeometry,
  DoubleSide,
  Group,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  ShaderMaterial,
  SpotLight,
  Sprite,
  SpriteMaterial,
} from "three";

const warm = 0xffe0b0;
const beam = { length: 11, radius: 2.3 } as const; // m

function haloTexture(): CanvasTexture {
  const canvas = document.createElement("canvas");
  canvas.width = canvas.height = 128;
  const brush = canvas.getContext("2d");
  if (brush) {
    const light = brush.createRadialGradient(64, 64, 0, 64, 64, 64);
    light.addColorStop(0, "#fff");
    light.addColorStop(0.12, "#ffe9c4c0");
    light.addColorStop(0.4, "#ffb36a30");
    light.addColorStop(1, "#ff9a4a00");
    brush.fillStyle = light;
    brush.fillRect(0, 0, 128, 128);
  }
  return new CanvasTexture(canvas);
}

/** The dark under a machine, where no light gets. */
export function groundShade(width: number, length: number): Mesh {
  const material = new MeshBasicMaterial({
    color: 0,
    map: haloTexture(),
    transparent: true,
    depthWrite: false,
  });
  const shade = new Mesh(new PlaneGeometry(width, length).rotateX(-Math.PI / 2), material);
  shade.position.y = 0.02;
  return shade;
}

/** A light that dazzles whoever looks into it. */
export function glare(size: number): Sprite {
  const material = new SpriteMaterial({
    map: haloTexture(),
    color: warm,
    blending: AdditiveBlending,
    transparent: true,
    depthWrite: false,
    toneMapped: false,
    fog: false,
  });
  const sprite = new Sprite(material);
  sprite.scale.setScalar(size);
  return sprite;
}

/** The dust in the light, thinner with the distance. */
function dustyBeam(): Mesh {
  const material = new ShaderMaterial({
    blending: AdditiveBlending,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    vertexShader: /* glsl */ `
      varying float vAlong;
      varying vec3 vNormalSeen, vSeen;
      void main() {
        vAlong = uv.y;
        vec4 seen = modelViewMatrix * vec4(position, 1.0);
        vSeen = seen.xyz;
        vNormalSeen = normalMatrix * normal;
        gl_Position = projectionMatrix * seen;
      }`,
    fragmentShader: /* glsl */ `
      varying float vAlong;
      varying vec3 vNormalSeen, vSeen;
      void main() {
        float edge = pow(abs(dot(normalize(vNormalSeen), normalize(vSeen))), 1.6);
        gl_FragColor = vec4(vec3(1.0, 0.8, 0.55) * 0.11 * edge * pow(vAlong, 2.2), 1.0);
      }`,
  });
  const cone = new CylinderGeometry(0.1, beam.radius, beam.length, 32, 1, true).rotateX(-Math.PI / 2);
  return new Mesh(cone.translate(0, 0, beam.length / 2), material);
}

/** The motorcycle's, in its own space. */
export function headlamp(): Group {
  const root = new Group();
  const light = new SpotLight(warm, 190, 45, 0.42, 0.7, 1.7);
  const dazzle = glare(1.5);
  light.target.position.set(0, -0.16, 1);
  root.add(light, light.target, dustyBeam(), dazzle);
  root.position.set(0, 1.35, 0.98);
  return root;
}
