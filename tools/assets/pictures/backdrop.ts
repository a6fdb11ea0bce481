import { seededRandom } from "../../../src/core/random";
import { hero, infected, robotDog } from "./figures";
import { blur, downGradient, glow, light, patches, picture, rimLight, times } from "./svg";

const size = { width: 1920, height: 1080 } as const;
const heroX = size.width * 0.74;
const view = { x: heroX - 40, horizon: 690, focal: 1000, eye: 1 } as const; // px, px, px, m
const kerbs = { left: -10, right: 8 } as const; // m
const wallColor = [7, 15, 16];
const hazeColor = [150, 92, 62];
const chance = seededRandom(11);
const between = (least: number, most: number) => least + chance() * (most - least);

/** Where a point of the street (metres: right, up, ahead) falls in the picture. */
function project(x: number, y: number, z: number): [number, number] {
  return [view.x + (x * view.focal) / z, view.horizon + ((view.eye - y) * view.focal) / z];
}

/** Puts a drawing made in `unitsPerMetre` on the ground. */
function standing(x: number, z: number, unitsPerMetre: number, drawing: string): string {
  return `<g transform="translate(${project(x, 0, z)}) scale(${view.focal / z / unitsPerMetre})">${drawing}</g>`;
}

function hazed(z: number, lift = 0): string {
  const haze = 1 - Math.exp(-((z / 95) ** 1.5));
  return `rgb(${wallColor.map((wall, channel) => Math.round(wall + lift * (channel ? 1.5 : 0.8) + (hazeColor[channel] - wall) * haze))})`;
}

/** A rectangle on a wall that runs along the street. */
function onWall(x: number, low: number, high: number, near: number, far: number, fill: string): string {
  const corners = [project(x, low, near), project(x, high, near), project(x, high, far), project(x, low, far)];
  return `<polygon points="${corners.join(" ")}" fill="${fill}"/>`;
}

function windowColor(z: number): string {
  const roll = chance();
  if (roll < 0.09) return `rgba(255,${Math.round(between(150, 205))},96,${between(0.45, 0.95)})`;
  return roll < 0.3 ? hazed(z, 24) : hazed(z, -5);
}

function facade(x: number, near: number, far: number, storeys: number): string {
  const bays = Math.round((far - near) / 1.9);
  const bayStart = (bay: number) => near + ((bay + 0.28) * (far - near)) / bays;
  const storey = (floor: number) => {
    const sill = 4.6 + floor * 3;
    const windows = times(bays, (bay) => {
      const z = bayStart(bay);
      return (
        onWall(x, sill, sill + 1.7, z, z + 0.9, windowColor(z)) +
        onWall(x, sill + 0.85, sill + 0.93, z, z + 0.9, hazed(z)) +
        onWall(x, sill, sill + 1.7, z + 0.42, z + 0.48, hazed(z)) +
        onWall(x, sill - 0.14, sill, z - 0.1, z + 1, hazed(z, 20))
      );
    });
    return windows + onWall(x, sill - 0.85, sill - 0.7, near, far, hazed(near, 15));
  };
  const shops = times(bays, (bay) => onWall(x, 0.5, 2.8, bayStart(bay) - 0.3, bayStart(bay) + 1.2, hazed(near, -5)));
  return times(storeys, storey) + shops;
}

const waterTank = "M-1.2 0L-1-1.4H-1.3V-3.6L0-4.5L1.3-3.6V-1.4H1L1.2 0H1L.8-1.4H-.8L-1 0Z";
const aerial = "M-.05 0V-3H-.9V-3.08H-.05V-3.7H-.6V-3.78H-.05V-4.6H.05V-3.78H.6V-3.7H.05V-3.08H.9V-3H.05V0Z";

function building(x: number, near: number, far: number): string {
  const storeys = Math.floor(between(2, 5.4));
  const height = 4.8 + storeys * 3;
  const side = Math.sign(x);
  const gable = `<path d="M0 0V${-height}h${-side * 0.35}v-.4H${side * 14}V0Z"/>
    <path transform="translate(${side * 1.8} ${-height})" d="${chance() < 0.45 ? waterTank : aerial}"/>`;
  return (
    onWall(x, 0, height, near, far, hazed(near, between(4, 11))) +
    facade(x, near, far, storeys) +
    onWall(x, height - 0.1, height + 0.4, near, far, hazed(near, 22)) +
    standing(x, near, 1, `<g fill="${hazed(near)}">${gable}</g>`)
  );
}

/** From the far end towards us. */
function terrace(x: number): string {
  const plots = [130, 108, 90, 74, 61, 50, 40, 31, 23, 16, 10.5, 6];
  return times(plots.length - 1, (plot) =>
    building(x + Math.sign(x) * between(0, 1), plots[plot + 1] + 0.9, plots[plot]),
  );
}

function sky(): string {
  const towers = times(22, (tower) => {
    const top = between(330, 560);
    return `<rect x="${1020 + tower * 34}" y="${top}" width="${between(22, 50)}" height="${view.horizon - top}"/>`;
  });
  return `
    <rect width="1920" height="700" fill="url(#sky)"/>
    ${glow("moon", 1400, 250, 620, 520, 0.55)}<circle cx="1410" cy="270" r="178" fill="#e9f3d9"/>
    <circle cx="1410" cy="270" r="178" fill="#86b3a2" filter="url(#seas)" opacity=".6"/>
    <rect x="600" width="1320" height="700" fill="#1d3b39" filter="url(#clouds)" opacity=".6"/>${glow("moon", 1420, 280, 260, 240, 0.8)}
    ${glow("fire", view.x, 660, 700, 480)}<g fill="#8a563f" opacity=".55">${towers}</g>${glow("flame", view.x, 680, 330, 280)}`;
}

function road(): string {
  const strip = (left: number, right: number, near: number, far: number) =>
    `<polygon points="${[project(left, 0, near), project(left, 0, far), project(right, 0, far), project(right, 0, near)].join(" ")}"/>`;
  return `
    <rect y="${view.horizon}" width="1920" height="400" fill="url(#road)"/>
    <g fill="#0a1313">${strip(-30, kerbs.left + 2, 2, 130)}${strip(kerbs.right - 2, 30, 2, 130)}</g>
    <g filter="url(#puddles)">
      ${glow("fire", view.x, 760, 760, 520)}${glow("flame", view.x + 20, 760, 260, 480)}${glow("mint", 760, 850, 190, 260, 0.4)}
    </g>
    <g filter="url(#worn)" fill="#e5c477" opacity=".5">${times(9, (dash) => strip(-1.75, -1.62, 2.4 + dash * 3.6, 4.4 + dash * 3.6))}</g>`;
}

function lamp(x: number, z: number): string {
  const arm = -Math.sign(x) * 1.7;
  return standing(
    x,
    z,
    1,
    `
    <path d="M${arm} -6.4L${arm - 2.6} 0H${arm + 2.6}Z" fill="url(#beam)"/>
    <path d="M0 0V-5.6Q0-6.7 ${arm} -6.55" fill="none" stroke="${hazed(z, -4)}" stroke-width=".14"/>
    ${glow("mint", arm, -6.4, 2.2, 2.2, 0.6)}<ellipse cx="${arm}" cy="-6.42" rx=".34" ry=".09" fill="#eafff4"/>
    ${glow("mint", arm, 0, 3.6, 0.35, 0.4)}`,
  );
}

function wires(z: number): string {
  const wire = () =>
    `<path d="M${kerbs.left} ${-between(8, 10)}Q0 ${-between(5.5, 7.5)} ${kerbs.right} ${-between(8, 10)}"/>`;
  return standing(0, z, 1, `<g fill="none" stroke="${hazed(z, -4)}" stroke-width=".04">${times(2, wire)}</g>`);
}

function wreck(x: number, z: number): string {
  return standing(
    x,
    z,
    100,
    `
    ${glow("fire", -130, -120, 330, 300, 0.8)}
    <g filter="url(#flicker)">${glow("fire", -140, -130, 90, 190)}${glow("flame", -140, -120, 70, 150)}${glow("flame", -140, -100, 60, 80)}</g>
    <g fill="#070c0d">
      <path fill-rule="evenodd" d="M-225-28V-66L-210-80L-100-90L-196-150L-190-156L-88-92L-44-136H84L140-94L216-86L226-60V-28Z
        M-66-92L-36-126H14V-92ZM24-92V-126H78L118-92Z"/>
      <circle cx="-142" cy="-32" r="34"/><circle cx="136" cy="-30" r="32"/><ellipse rx="260" ry="8"/>
    </g>
    ${glow("alarm", 220, -68, 60)}`,
  );
}

function horde(): string {
  const count = 96;
  return times(count, (index) => {
    const z = 11 + 42 * (1 - index / count) ** 1.7;
    return standing(between(kerbs.left + 3, kerbs.right - 2), z, between(400, 460), infected(chance, hazed(z * 1.5)));
  });
}

function embers(): string {
  return times(150, () => {
    const place = `translate(${1920 - 1300 * chance() ** 1.4} ${between(120, 1060)}) rotate(${between(-50, -20)})`;
    const radius = 0.7 + 2 * chance() ** 3;
    return `<g transform="${place}" opacity="${between(0.4, 1)}">${glow("fire", 0, 0, radius * 8, radius * 5, 0.6)}
      <ellipse rx="${radius * 2.6}" ry="${radius * 0.7}" fill="#ffd796"/></g>`;
  });
}

const paints = [
  downGradient("sky", [0, "#071516"], [0.5, "#16403d"], [1, "#58604a"]),
  downGradient("road", [0, "#5b4230"], [0.14, "#1b2420"], [1, "#060b0c"]),
  downGradient("beam", [0, "#8af0cb", 0.26], [1, "#8af0cb", 0]),
  downGradient("scarf", [0, "#ed554b"], [1, "#701b1c"]),
  downGradient("shadow", [0, "#030607", 0.95], [1, "#030607", 0.6]),
  downGradient("shell", [0, "#647d76"], [1, "#162322"]),
  downGradient("ear", [0, "#a8672e"], [1, "#42240f"]),
  light("moon", "#b5f0d8"),
  light("fire", "#ff7433"),
  light("flame", "#ffdc96"),
  light("mint", "#8af0cb"),
  light("alarm", "#ff3b30"),
  patches("seas", ".011", 5, 0.48, 8),
  patches("clouds", ".0018 .011", 4.5, 0.45, 5),
  patches("puddles", ".006 .075", 5, 0.53, 3),
  patches("worn", ".03 .1", 8, 0.56),
  patches("mist", ".003 .012", 2.4, 0.52, 7),
  patches("grime", ".02 .006", 2.5, 0.45, 2),
  blur("soft", 4),
  blur("far", 0.8),
  rimLight("hero-rim", ["#86dcbd", 2.2, 1.8], ["#ffab5e", -3, 1]),
  rimLight("dog-rim", ["#86dcbd", 1.3, 1.1], ["#ffab5e", -1.8, 0.6]),
  `<filter id="flicker"><feTurbulence baseFrequency=".03 .012" numOctaves="3"/>
    <feDisplacementMap in="SourceGraphic" scale="70" xChannelSelector="R" yChannelSelector="G"/></filter>`,
];

/** A burning street at night, the horde coming up it, and Rovan in their way. */
export function backdrop(): string {
  return picture(
    size.width,
    size.height,
    `
    ${paints.join("")}${sky()}${road()}${terrace(kerbs.left)}${terrace(kerbs.right)}
    <rect width="1920" height="1080" fill="#030809" filter="url(#grime)" opacity=".22"/>
    ${wires(30)}${wires(22)}${[46, 30, 19, 11.5].map((z) => lamp(kerbs.left + 2, z) + lamp(kerbs.right - 1.6, z + 4)).join("")}
    ${glow("fire", view.x, 660, 620, 260, 0.75)}${glow("flame", view.x, 670, 340, 130, 0.7)}
    <g filter="url(#far)">${horde()}</g>
    <g filter="url(#mist)">${glow("fire", view.x, 770, 800, 80, 0.6)}${glow("moon", 640, 780, 700, 110, 0.25)}</g>
    ${wreck(-5.9, 10.4)}
    <path d="M${heroX - 136} 1000h74L${heroX - 70} 1100h-130ZM${heroX + 62} 1000h74L${heroX + 230} 1100h-130Z" fill="url(#shadow)" filter="url(#soft)"/>
    <g transform="translate(${heroX} 1006) scale(.96)">${hero()}</g>
    ${embers()}`,
  );
}

/** Wobbin at his side, over the same street, where the start screen's texts and buttons leave him free. */
export function hoveringDog(): string {
  const dog = `<g transform="translate(${heroX - 218} 567) scale(.5)">${robotDog()}</g>`;
  return picture(size.width, size.height, paints.join("") + dog);
}
