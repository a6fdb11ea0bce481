import { glow, mirrored } from "./svg";

// Silhouettes for the backdrop. Each stands with its feet at the origin; a grown man is 800 high.

const heroHead = `M-33 56C-40 40-40 24-32 14L-38 9L-24 6L-24-1L-9 0L-2-7L9-1L24-3L24 4C38 12 42 32 36 54C42 52 41 70 33 75
  C31 88 27 96 27 112H-25C-26 98-31 90-32 76C-40 70-40 52-33 56Z`;
const heroJacket = `M-36 92L-46 120C-62 130-90 134-104 146L-86 250C-78 290-68 320-68 346L-76 362L-72 372L-84 424L-50 432L-8 426
  L30 436L98 424L76 372L78 360L70 346C70 320 80 290 88 250L106 146C92 134 64 130 48 120L40 92Z`;
const heroArm = `M-92 138C-120 140-132 166-131 196L-128 208C-138 230-141 258-141 276L-148 290L-145 300C-150 326-143 360-139 380
  L-142 390L-137 394C-148 410-148 434-137 443C-124 450-108 442-107 428C-102 416-106 404-111 394L-107 384C-102 356-99 326-102 300
  C-94 276-86 248-78 220Z`;
const heroLeg = `M-74 400C-86 430-90 456-92 474L-102 478L-107 532L-98 540C-98 566-100 584-106 600L-104 612C-116 644-115 680-113 700
  L-118 712L-112 722L-112 756C-122 770-142 776-143 792V802H-68L-65 772L-69 756L-67 722L-58 708L-60 696C-50 668-44 636-47 606
  L-41 590C-30 556-12 500 2 458V400Z`;
// Its muzzle points along x.
const rifle = `M-128-22L-60-18L-52-24H10V-34H22V-46H84V-34H76V-24H196V-17H214L220-38H227L230-15H268V-19H296V-3H268V-6H196V6H104L98 14
  C100 40 108 62 120 80L90 92C76 68 68 42 66 16H24L6 22L-8 58L-30 52L-20 10L-62 4L-120 30H-130Z`;
const scarf = `M-40 96C-10 108 20 106 42 94C80 96 104 70 146 76C184 82 206 62 250 50L226 76L262 74C222 108 186 110 150 104
  C128 102 108 112 88 116C124 118 150 138 196 128L176 142L204 150C150 166 110 134 48 128C20 142-20 140-47 124Z`;

/** Rovan from behind, the de-transitioner's five cells alight on his back. */
export function hero(): string {
  const cells = [0, 1, 2, 3, 4].map((cell) => `<rect x="-11" y="${186 + cell * 21}" width="26" height="12" rx="2"/>`);
  return `<g transform="translate(0 -800)">
    <g filter="url(#hero-rim)" fill="#070b0c">
      <path d="${heroHead}" transform="translate(0 6) scale(1.1 1)"/><path d="${heroJacket}"/>${mirrored(`<path d="${heroLeg}"/>`)}
      <path d="${heroArm}"/><path d="${heroArm}" transform="scale(-1 1) rotate(4 -100 160)"/>
      <path d="${rifle}" transform="translate(150 424) rotate(60) scale(.95)"/>
          </g>
    <path d="${scarf}" transform="translate(0 -4)" fill="url(#scarf)" filter="url(#hero-rim)"/>
    <g fill="#0c1414" stroke="#223532" stroke-width="2.5">
      <path d="M-66 134L-48 128L-30 170H-48ZM68 134L50 128L34 170H52ZM-70 346Q0 360 72 346L75 366Q0 380-73 366Z"/>
      <path d="M-40 164H44L56 180V296L42 314H-38L-52 296V180Z"/><rect x="-19" y="177" width="42" height="114" rx="5" fill="#050909"/>
      <path d="M-42 196H-28M-42 208H-28M-42 220H-28M32 196H46M32 208H46M32 220H46M-60 358h30v38h-30ZM30 360h34v34h-34Z"/>
    </g>
    ${glow("mint", 2, 234, 110, 150, 0.42)}<g fill="#b4ffe4">${cells.join("")}</g>
  </g>`;
}

/** Wobbin, hovering; he has turned round to us, head on one side. */
export function robotDog(): string {
  const arm =
    '<circle cx="-50" cy="-4" r="12"/><ellipse cx="-56" cy="22" rx="12" ry="19"/><rect x="-67" y="31" width="23" height="13" rx="5"/>';
  const pad = `${glow("mint", 30, 66, 30, 46, 0.75)}<ellipse cx="30" cy="51" rx="12" ry="3" fill="#b4ffe4"/>`;
  const eye = `<circle cx="27" cy="-2" r="19" fill="none" stroke="#a8672e" stroke-width="2"/>
    ${glow("mint", 27, -2, 40, 44, 0.7)}<ellipse cx="27" cy="-2" rx="11" ry="14" fill="#c9ffee"/>`;
  return `
    <g transform="translate(0 -205) scale(1.5) rotate(-3)">
      ${mirrored(pad)}
      <g filter="url(#dog-rim)" fill="url(#shell)">
        <path d="M-36 14C-72 14-92-4-98-34C-84-22-70-6-36 0Z" fill="#101819"/><rect x="-14" y="-46" width="28" height="20" fill="#070b0c"/>
        ${mirrored(`<ellipse cx="30" cy="37" rx="20" ry="13"/>${arm}`)}<ellipse rx="44" ry="36"/>
      </g>
      <rect x="-32" y="22" width="64" height="10" rx="4" fill="#070b0c"/>
      <path d="M-19 2H-10M10 2H19M-10-2a10 10 0 1 0 20 0a10 10 0 1 0-20 0" fill="none" stroke="#a8672e" stroke-width="3"/>
      ${glow("mint", 0, -2, 22, 22, 0.7)}<circle cy="-2" r="5.5" fill="#b4ffe4"/>
      <g transform="translate(0 -72) rotate(10)">
        <g filter="url(#dog-rim)">
          <path d="M-44-30V-68h4V-30Z" fill="#101819"/><ellipse rx="66" ry="42" fill="url(#shell)"/>
          ${mirrored('<path d="M36-36C52-46 74-42 82-26C92-8 98 22 90 34C78 38 68 14 64-6C62-22 50-28 36-36Z" fill="url(#ear)"/>')}
        </g>
        <rect x="-53" y="-25" width="106" height="51" rx="9" fill="#04090b"/>${mirrored(eye)}
        <ellipse cy="38" rx="7" ry="8" fill="#a8672e"/>${mirrored('<ellipse cx="9.5" cy="26" rx="16.5" ry="12.5" fill="url(#shell)"/>')}
        <ellipse cy="19" rx="9.5" ry="7" fill="#04090b"/><ellipse cx="-2" cy="16" rx="3.5" ry="1.5" fill="#b4ffe4" opacity=".7"/>
        ${glow("mint", -42, -70, 24, 24, 0.8)}<circle cx="-42" cy="-70" r="4.7" fill="#c9ffee"/>
      </g>
    </g>`;
}

/** One of the horde, facing us; no two lurch alike. */
export function infected(chance: () => number, color: string): string {
  const sway = (reach: number) => (chance() * 2 - 1) * reach;
  const lean = sway(60);
  const drop = sway(28);
  const head = { x: lean * 1.6 + sway(16), y: -690 + sway(20) };
  const limb = (path: string, width: number) => `<path d="${path}" stroke-width="${width}" fill="none"/>`;
  const limbs = [-1, 1].map((side) => {
    const shoulder = `${lean + side * 70} ${-590 + side * drop}`;
    const reaching = chance() < 0.1;
    const elbow = { x: lean + side * (reaching ? 160 : 108) + sway(16), y: reaching ? -520 : -450 + side * drop };
    const hand = `${elbow.x + side * 14 + sway(40)} ${elbow.y + (reaching ? -130 : 150)}`;
    const knee = `${side * 40 + sway(26)} -200`;
    return [
      limb(`M${shoulder}L${elbow.x} ${elbow.y}`, 44),
      limb(`M${elbow.x} ${elbow.y}L${hand}`, 31),
      limb(
        `M${hand}l-16 ${reaching ? -44 : 44}M${hand}l2 ${reaching ? -54 : 54}M${hand}l20 ${reaching ? -40 : 40}`,
        11,
      ),
      limb(`M${side * 30} -380L${knee}`, 64),
      limb(`M${knee}L${side * 66 + sway(30)} ${-24 + sway(14)}`, 46),
    ].join("");
  });
  const rags = "L70-320L44-350L26-290L0-340L-34-304L-46-346L-72-326";
  return `
    <g fill="${color}" stroke="${color}" stroke-linecap="round" stroke-linejoin="round">
      ${limbs.join("")}${limb(`M${lean} -600L${head.x} ${head.y}`, 42)}
      <path d="M${lean - 80} ${-610 - drop}Q${lean} -670 ${lean + 80} ${-610 + drop}L58-430${rags}L-58-430Z"/>
      <ellipse rx="40" ry="52" transform="translate(${head.x} ${head.y}) rotate(${lean * 0.5})"/>
    </g>
    <g fill="#ffe9a8" transform="translate(${head.x} ${head.y}) rotate(${lean * 0.5})">${mirrored('<ellipse cx="16" rx="9" ry="6"/>')}</g>`;
}
