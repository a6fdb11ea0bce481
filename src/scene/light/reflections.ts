import {
  BoxGeometry,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  PMREMGenerator,
  Scene,
  Vector3,
  type WebGLRenderer,
  type WebGLRenderTarget,
} from "three";
import { Sky } from "three/addons/objects/Sky.js";
import { patchShader } from "../../drawing/shaders/shader-patch";
import { disposePartTree } from "../../drawing/shapes/parts";

const skyUniforms = {
  turbidity: 4,
  rayleigh: 1.15,
  mieCoefficient: 0.008,
  mieDirectionalG: 0.72,
  sunPosition: new Vector3(-22, 36, 18).setLength(1000),
  showSunDisc: 0, // it would be a bright spot on everything that shines
  cloudCoverage: 0,
} as const;
// As it comes, the sky outshines the sun and dyes the whole street blue.
const skyHaze =
  "gl_FragColor.rgb = 0.38 * mix(vec3(dot(gl_FragColor.rgb, vec3(0.2126, 0.7152, 0.0722))), gl_FragColor.rgb, 0.3);";
const blockConfig = { count: 10, distance: 25, width: 8, depth: 7, height: 7, storey: 2.4 } as const; // m
const radianceColors = { ground: 0x454b43, litBlock: 0x90928a, shadedBlock: 0x515d5e } as const;
const prefilter = { sigma: 0.045, near: 0.1, far: 100, size: 128 } as const;

/** What a shiny thing in the street sees: sky, ground and a ring of houses. */
function daylightRadianceScene(): Scene {
  const sky = new Sky();
  sky.name = "field-daylight-radiance";
  sky.scale.setScalar(60);
  for (const [name, value] of Object.entries(skyUniforms)) sky.material.uniforms[name].value = value;
  patchShader(sky.material, { key: "hazy-sky-v1", fragment: { tonemapping_fragment: skyHaze } });

  const ground = new Mesh(new PlaneGeometry(150, 150), new MeshBasicMaterial({ color: radianceColors.ground }));
  ground.name = "field-ground-radiance";
  ground.rotation.x = -Math.PI / 2;
  ground.position.y = -0.05;

  const scene = new Scene();
  scene.userData.reflectionDetail = 2;
  return scene.add(sky, ground, ...Array.from({ length: blockConfig.count }, (_, index) => streetBlock(index)));
}

function streetBlock(index: number): Mesh {
  const angle = (2 * Math.PI * index) / blockConfig.count;
  const height = blockConfig.height + (index % 3) * blockConfig.storey;
  const color = index % 3 === 0 ? radianceColors.litBlock : radianceColors.shadedBlock;
  const block = new Mesh(new BoxGeometry(), new MeshBasicMaterial({ color }));
  block.name = "reflection-street-block";
  block.position.set(blockConfig.distance * Math.cos(angle), height / 2, blockConfig.distance * Math.sin(angle));
  block.scale.set(blockConfig.width, height, blockConfig.depth);
  return block;
}

/** The target's texture is a scene's environment; it does not outlive a lost context. */
export function buildReflections(renderer: WebGLRenderer): WebGLRenderTarget {
  const generator = new PMREMGenerator(renderer);
  const scene = daylightRadianceScene();
  try {
    return generator.fromScene(scene, prefilter.sigma, prefilter.near, prefilter.far, { size: prefilter.size });
  } finally {
    generator.dispose();
    disposePartTree(scene);
  }
}
