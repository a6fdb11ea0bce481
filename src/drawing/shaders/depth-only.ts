import { ShaderLib } from "three";

// Nobody reads the colour that the library makes of the depth, for which a card places every vertex twice. Here all is
// white, as the cleared map is.
const { depth } = ShaderLib;
const colouring = /.*vHighPrecisionZW.*/g;
depth.vertexShader = depth.vertexShader.replace(colouring, "");
depth.fragmentShader = `#define fragCoordZ 0.0\n${depth.fragmentShader.replace(colouring, "")}`;
