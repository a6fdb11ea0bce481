/** Offset from 0 to 1, colour, opacity. */
type Stop = [number, string, number?];

export function picture(width: number, height: number, content: string): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" color-interpolation-filters="sRGB">${content}</svg>`;
}

export function times(count: number, draw: (index: number) => string): string {
  return Array.from({ length: count }, (_, index) => draw(index)).join("");
}

function stopList(stops: Stop[]): string {
  return stops
    .map(([at, color, opacity = 1]) => `<stop offset="${at}" stop-color="${color}" stop-opacity="${opacity}"/>`)
    .join("");
}

export function downGradient(id: string, ...stops: Stop[]): string {
  return `<linearGradient id="${id}" x2="0" y2="1">${stopList(stops)}</linearGradient>`;
}

export function roundGradient(id: string, ...stops: Stop[]): string {
  return `<radialGradient id="${id}">${stopList(stops)}</radialGradient>`;
}

/** A light that falls off softly; `glow` paints with it. */
export function light(id: string, color: string): string {
  return roundGradient(id, [0, color], [0.2, color, 0.58], [0.45, color, 0.22], [0.72, color, 0.055], [1, color, 0]);
}

export function glow(id: string, x: number, y: number, width: number, height = width, opacity = 1): string {
  return `<ellipse cx="${x}" cy="${y}" rx="${width}" ry="${height}" fill="url(#${id})" opacity="${opacity}"/>`;
}

export function blur(id: string, radius: number | string): string {
  return `<filter id="${id}" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="${radius}"/></filter>`;
}

/** Lets a shape show only in patches: the higher the `contrast` the harder their edges, the higher the `cover` the more. */
export function patches(id: string, frequency: string, contrast: number, cover: number, seed = 1): string {
  return `<filter id="${id}" x="0" y="0" width="1" height="1">
    <feTurbulence type="fractalNoise" baseFrequency="${frequency}" numOctaves="5" seed="${seed}"/>
    <feColorMatrix values="0 0 0 0 0  0 0 0 0 0  0 0 0 0 0  ${contrast} 0 0 0 ${0.5 - contrast * (1 - cover)}"/>
    <feComposite in="SourceGraphic" operator="in"/>
  </filter>`;
}

/** Lights the edges of a silhouette: each rim is a colour and the offset away from its lamp. */
export function rimLight(id: string, ...rims: [string, number, number][]): string {
  const passes = rims.map(
    ([color, dx, dy], index) => `
      <feOffset in="SourceAlpha" dx="${dx}" dy="${dy}"/><feGaussianBlur stdDeviation="${Math.hypot(dx, dy) * 0.55}" result="shade"/>
      <feFlood flood-color="${color}"/><feComposite in2="shade" operator="out"/>
      <feComposite in2="SourceAlpha" operator="in" result="rim${index}"/>`,
  );
  const layers = times(rims.length, (index) => `<feMergeNode in="rim${index}"/>`);
  return `<filter id="${id}">${passes.join("")}<feMerge><feMergeNode in="SourceGraphic"/>${layers}</feMerge></filter>`;
}

export function mirrored(shape: string): string {
  return `${shape}<g transform="scale(-1 1)">${shape}</g>`;
}
