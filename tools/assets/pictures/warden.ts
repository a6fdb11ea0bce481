import { blur, downGradient, glow, light, mirrored, patches, picture, rimLight, roundGradient } from "./svg";

const size = { width: 1536, height: 1024 } as const;

// The figure is drawn about the line x = 0.
const body = `M0 30C-120 30-196 110-200 250C-222 250-216 340-190 360C-184 420-160 470-140 500L-200 470L-250 560C-380 590-520 620-580 720
  C-620 800-640 920-650 1060H650C640 920 620 800 580 720C520 620 380 590 250 560L200 470L140 500C160 470 184 420 190 360
  C216 340 222 250 200 250C196 110 120 30 0 30Z`;
const eye = "M36 292C56 262 104 254 142 274C122 304 72 312 36 292Z";
const cheek = "M44 330C90 340 140 322 172 296C170 360 140 396 104 420C92 380 70 356 44 330Z";
const brow = "M14 244C60 214 130 204 176 232C160 150 100 120 14 130Z";

/** The back of a hand that points along x, its wrist at the origin. */
const hand = `M-150-52C-80-46-30-44 0-50C30-62 56-100 96-124C124-140 160-160 186-164C208-166 212-142 196-130C170-112 146-96 140-76
  L216-80C270-84 330-78 372-70C396-64 392-38 370-38L240-38V-34C300-36 360-30 402-22C426-16 422 12 398 12L242 8V12
  C296 14 346 22 382 30C404 36 400 62 376 60L232 50V54C270 60 300 70 326 80C346 88 338 110 318 106C280 100 240 90 200 86
  C130 86 60 76 0 54C-40 52-90 60-150 68Z`;
const handLines = `M20-18L196-54M24-2L206-12M24 14L202 30M20 30L186 66M292-74q8 16 0 30M306-28q8 16 0 32M298 22q6 14-2 28M270 66q4 12-4 24
  M346-68q5 12 0 24M370-20q5 12 0 26M352 32q4 10-1 22`;

function litHand(placement: string): string {
  return `<g transform="${placement}">
    <path d="${hand}" transform="translate(10 22)" fill="#010305" filter="url(#soft)"/>
    <path d="${hand}" fill="#9fc0d2" filter="url(#flesh)"/>
    <path d="${handLines}" fill="none" stroke="#142a3a" stroke-width="3" opacity=".4" filter="url(#fine)"/>
    <path d="M-60-66L-44-60Q-28 4-48 70L-66 78L-420 150V-120Z" fill="#07101a" filter="url(#rim)"/>
  </g>`;
}

const paints = [
  light("ice", "#6fcdff"),
  light("night", "#235078"),
  blur("soft", 16),
  blur("fine", 1.5),
  blur("lid", 4),
  blur("planes", 15),
  roundGradient("iris", [0, "#ffffff"], [0.55, "#b9ecff"], [1, "#2b9be8"]),
  roundGradient("dusk", [0.42, "#04080a", 0], [0.66, "#04080a", 0.55], [0.84, "#04080a"]),
  patches("smoke", ".004 .006", 3, 0.5, 6),
  rimLight("rim", ["#4f9bd0", 4, 5], ["#23496a", -4, 3]),
  `<filter id="flesh"><feGaussianBlur in="SourceAlpha" stdDeviation="11"/>
    <feDiffuseLighting surfaceScale="17" lighting-color="#d5eeff"><feDistantLight azimuth="265" elevation="38"/></feDiffuseLighting>
    <feGaussianBlur stdDeviation="2"/><feComposite in2="SourceGraphic" operator="arithmetic" k1="1.1"/></filter>`,
];

/** Ice-blue eyes in the dark, over one hand laid on the other. */
export function warden(): string {
  const litEye = `${glow("ice", 88, 290, 150, 90, 0.42)}<path d="${eye}" fill="#17405f"/>
    <circle cx="88" cy="281" r="24" fill="url(#iris)"/><circle cx="88" cy="281" r="7" fill="#06223a"/>
    <path d="M24 290C56 268 106 262 156 276L170 240L90 222L18 256Z" fill="#040a11" filter="url(#lid)"/>${glow("ice", 88, 286, 260, 12, 0.8)}`;
  return picture(
    size.width,
    size.height,
    `
    ${paints.join("")}<rect width="1536" height="1024" fill="#04080a"/>
    <g transform="translate(768)">
      ${glow("night", 0, 380, 800, 640)}<g filter="url(#smoke)">${glow("ice", 0, 380, 760, 520, 0.5)}</g>
      <path d="${body}" fill="#04090f" filter="url(#rim)"/>
      <g fill="#16324a" opacity=".7" filter="url(#planes)">
        ${mirrored(`<path d="${cheek}"/><path d="${brow}" opacity=".55"/>`)}
        <path d="M-7 270H7L24 392L0 404L-24 392Z" fill="#285273"/><path d="M-58 462Q0 444 58 462Q0 454-58 462ZM-40 478H40L26 492H-26ZM-44 524H44L24 548H-24Z"/>
      </g>
      ${mirrored(litEye)}${glow("ice", 0, 800, 480, 240, 0.25)}
      ${litHand("translate(-262 872) rotate(-12) scale(1.2)")}${litHand("translate(262 772) scale(-1.2 1.2) rotate(-6)")}
    </g>
    <rect y="-260" width="1536" height="1600" fill="url(#dusk)"/>`,
  );
}

/** The same face, larger and paler, so that it can be told in a photo on a wall. */
export function iceBlueWarden(): string {
  const pale = [1.75, 1.85, 1.95].map((slope, channel) => `<feFunc${"RGB"[channel]} type="linear" slope="${slope}"/>`);
  return picture(
    1024,
    1024,
    `<defs><filter id="pale" x="0" y="0" width="1" height="1"><feComponentTransfer>${pale.join("")}</feComponentTransfer></filter>
      ${downGradient("top", [0, "#04080a"], [1, "#04080a", 0])}</defs>
    <rect width="1024" height="1024" fill="#04080a"/>
    <g transform="translate(-72 52) scale(.8)" filter="url(#pale)">${warden()}</g><rect y="48" width="1024" height="24" fill="url(#top)"/><rect y="860" width="1024" height="164" fill="#04080a"/>`,
  );
}
