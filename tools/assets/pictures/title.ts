import { blur, downGradient, patches, picture, times } from "./svg";

const size = { width: 2048, height: 768 } as const;
const letterGap = 5;
const bowl = "M22 19V44H39L44 39V24L39 19Z";

/** Letters 100 high, as their width and outline. The small ones are the blades that open and close a word. */
const letters: Record<string, [number, string]> = {
  A: [73, "M24 0H50L74 100H51L47 81H27L23 100H0Z M37 30L30.5 63H43.5Z"],
  C: [61, "M14 0H64L58 20H28L22 26V74L28 80H62L56 100H14L0 86V14Z"],
  E: [58, "M0 0H60L54 20H22V40H51L45 59H22V80H59L53 100H0Z"],
  F: [57, "M0 0H60L54 20H22V42H51L45 61H22V100H0Z"],
  K: [69, "M0 0H22V38L44 0H69L42 47L70 100H45L22 57V100H0Z"],
  L: [54, "M0 0H22V80H55L50 100H0Z"],
  P: [66, `M0 0H52L66 14V50L52 64H22V100H0Z ${bowl}`],
  R: [67, `M0 0H52L66 14V44L55 55L70 100H46L34 62H22V100H0Z ${bowl}`],
  S: [65, "M14 0H66L60 20H26L22 24V35L26 39H50L64 53V86L50 100H-2L4 80H38L42 76V63L38 59H14L0 45V14Z"],
  Y: [70, "M-1 0H23L35 38L47 0H71L46 62V100H24V62Z"],
  w: [103, "M-9 -22L22 0L30 58L43 14H61L74 58L82 0H104L87 100H65L52 54L39 100H17L2 14Z"],
  n: [70, "M0 0H22L48 56V0L70 -24V100H48L22 44V100H0Z"],
  h: [68, "M0 0H22V40H46V0H68V100H46V60H22V104L0 140Z"],
  H: [68, "M0 0H22V40H46V-4L68 -44V100H46V60H22V100H0Z"],
};

const words = [
  { text: "wRACKFEn", x: 150, y: 78, width: 1590, height: 262, fill: "url(#bone)", side: "#39423c" },
  { text: "hYPERLASH", x: 122, y: 368, width: 1880, height: 278, fill: "url(#blood)", side: "#4a100f" },
];

// The lash: a crack through the red word, and the tapering stroke under it.
const crack = "M0 566L760 520L742 508L2048 440L800 526L820 538Z";
const lash = "M150 706C640 664 1320 668 2030 672C1400 690 760 690 330 730L392 704Z";

function outline({ text, x, y, width, height }: (typeof words)[number]): string {
  let advance = 0;
  const paths = [...text].map((letter) => {
    const [letterWidth, shape] = letters[letter];
    const path = `<path transform="translate(${advance})" d="${shape}" fill-rule="evenodd"/>`;
    advance += letterWidth + letterGap;
    return path;
  });
  return `<g transform="translate(${x} ${y}) skewX(-13) scale(${width / advance} ${height / 100})">${paths.join("")}</g>`;
}

function raisedWord(word: (typeof words)[number]): string {
  const shape = outline(word);
  const sides = times(14, (depth) => `<g transform="translate(${depth * 0.6} ${depth})">${shape}</g>`);
  return `
    <g fill="${word.side}">${sides}</g>
    <g fill="#fff" opacity=".75" transform="translate(-1.5 -3)">${shape}</g>
    <g fill="${word.fill}">${shape}</g>
    <g filter="url(#stains)" fill="${word.side}" opacity=".2">${shape}</g>
    <g filter="url(#chips)" fill="${word.side}">${shape}</g>`;
}

export function title(): string {
  const { width, height } = size;
  return picture(
    width,
    height,
    `
    ${downGradient("bone", [0, "#fffef4"], [0.55, "#f1efde"], [1, "#bfc4ae"])}
    ${downGradient("blood", [0, "#ff8562"], [0.4, "#ed554b"], [1, "#b92a2c"])}
    ${patches("chips", ".035 .09", 40, 0.255, 4)}${patches("stains", ".006 .02", 6, 0.45, 9)}${blur("heat", 9)}
    <mask id="cracked"><rect width="${width}" height="${height}" fill="#fff"/><path d="${crack}"/></mask>
    <g mask="url(#cracked)">${words.map(raisedWord).join("")}</g>
    <path d="${lash}" fill="#ed554b" filter="url(#heat)" opacity=".7"/><path d="${lash}" fill="#f1efde"/>`,
  );
}
