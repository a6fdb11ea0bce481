import { floorHeights, shelfSpots } from "./plan";
import type { SolidRow } from "./solids";

// What stands and hangs in the rooms and stops shots. Heights are the building's own: the upper floor is at 4.2 m.

function times(count: number, rows: (index: number) => readonly SolidRow[]): SolidRow[] {
  return Array.from({ length: count }, (_, index) => rows(index)).flat();
}

/** The stairs' rails climb in steps. The first and the last piece end at their posts, or people would walk through them. */
const rails: readonly SolidRow[] = [6.65, 9.12].flatMap((x) =>
  times(9, (post) => {
    const z = 8 - 2 * post;
    const south = post === 0 ? z : z + 1.06;
    const north = post === 8 ? z : z - 1.06;
    return [
      ["metal", x, 0.525 * post + 0.52, z, 0.055, 1.04, 0.055],
      ["white", x, 0.525 * post + 0.98, (south + north) / 2, 0.07, 0.055, south - north],
    ];
  }),
);

function floorProps(floor: number): SolidRow[] {
  return [
    ["rubber", -10.6, floor + 0.012, 0, 0.055, 0.012, 22],
    ["rubber", 5.95, floor + 0.012, 0, 0.055, 0.012, 22],
    ...times(18, (scrap) => [
      [
        scrap % 3 === 0 ? "white" : "wood",
        -9 + ((7 * scrap) % 14),
        floor + 0.024,
        -10 + ((11 * scrap) % 20),
        0.08 + 0.04 * (scrap % 3),
        0.018,
        0.17 + 0.05 * (scrap % 4),
      ],
    ]),
    ["metal", -10.72, floor + 2.7, 0, 0.07, 0.08, 22.5], // the conduit, with its boxes
    ...[-8, 0, 8].flatMap((z): SolidRow[] => [
      ["metal", -10.7, floor + 1.9, z, 0.08, 1.6, 0.07],
      ["rubber", -10.62, floor + 1.6, z, 0.16, 0.32, 0.27],
      ["white", -10.52, floor + 1.6, z, 0.02, 0.12, 0.14],
    ]),
    ["metal", -4, floor + 3.45, 0, 0.55, 0.07, 21], // the cable tray
    ...times(36, (slat) => [["metal", -4, floor + 3.52, -10 + 0.6 * slat, 0.55, 0.07, 0.035]]),
    ...shelfSpots.flatMap(({ x, z }) =>
      [0.43, 1.23, 2.03].map((y): SolidRow => ["metal", x, floor + y, z, 1.1, 0.035, 4.04]),
    ),
  ];
}

const hardwareStore: readonly SolidRow[] = [
  ["wood", -7, 5.7, -11.65, 4.3, 1.6, 0.09],
  ...times(9, (tool) => {
    const x = -8.7 + 0.42 * tool;
    const y = 5.5 + 0.35 * (tool % 2);
    return [
      ["metal", x, y, -11.52, 0.045, 0.55, 0.05],
      [tool % 2 === 1 ? "white" : "metal", x, y + 0.23, -11.49, 0.24, 0.1, 0.07],
      ["rubber", x, y - 0.23, -11.49, 0.08, 0.2, 0.08],
    ];
  }),
  ...times(5, (crate) => [["wood", -8.5 + 0.7 * crate, 0.65, -10.6, 0.5, 1.3, 0.65]]),
];

const serverRacks: readonly SolidRow[] = [-8, -6, -4].flatMap((x): SolidRow[] => [
  ["metal", x, 5.65, -11.55, 1.45, 2.25, 0.22],
  ...times(8, (unit) => {
    const at = x + (unit % 2 === 0 ? -0.325 : 0.325);
    const y = 4.85 + 0.43 * Math.floor(unit / 2);
    return [
      ["rubber", at, y, -11.4, 0.42, 0.27, 0.1],
      ["white", at, y, -11.32, 0.08, 0.16, 0.06],
      ["led", at + 0.13, y + 0.07, -11.26, 0.045, 0.04, 0.025],
    ];
  }),
]);

const fieldLab: readonly SolidRow[] = [
  ...[-7, -4].flatMap((x): SolidRow[] => [
    ["rubber", x, 5.65, -7, 1.25, 0.12, 2.8],
    ["white", x, 5.83, -7.9, 1.02, 0.2, 0.54],
    ["metal", x - 0.73, 5.9, -7, 0.035, 0.4, 2.7],
    ["metal", x + 0.73, 5.9, -7, 0.035, 0.4, 2.7],
  ]),
  ["rubber", 2, 2.13, -8, 1.65, 0.06, 0.65],
  ...times(8, (vial) => [
    ["white", 1.35 + 0.18 * vial, 2.31, -8, 0.09, 0.34, 0.1],
    ["led", 1.35 + 0.18 * vial, 2.49, -8, 0.1, 0.035, 0.11],
  ]),
  ["metal", 3.2, 2.4, -8, 0.9, 0.64, 0.12],
  ["led", 3.2, 2.4, -7.93, 0.72, 0.45, 0.015],
];

const listeningStation: readonly SolidRow[] = [
  ["wood", -7, 5.63, -7, 2.8, 0.08, 0.95],
  ["white", -7, 5.68, -7, 1.8, 0.015, 0.6],
  ...times(6, (knob) => [
    ["rubber", -8.1 + 0.4 * knob, 5.75, -7.35, 0.12, 0.12, 0.12],
    ["led", -8.1 + 0.4 * knob, 5.84, -7.35, 0.045, 0.03, 0.04],
  ]),
  ...times(4, (locker) => {
    const x = -8.5 + 0.9 * locker;
    return [
      ["wood", x, 1.7, -11.55, 0.63, 0.95, 0.2],
      ["rubber", x, 1.7, -11.43, 0.055, 0.95, 0.025],
      ["white", x, 1.8, -11.4, 0.64, 0.12, 0.03],
    ];
  }),
];

const lodge: readonly SolidRow[] = [
  ["wood", -7, 5.45, -10.3, 4.3, 0.14, 1.2],
  ["metal", -8.7, 4.8, -10.3, 0.08, 1.3, 0.8],
  ["metal", -5.3, 4.8, -10.3, 0.08, 1.3, 0.8],
  ...times(5, (console) => {
    const x = -8.3 + 0.65 * console;
    return [
      ["metal", x, 5.67, -10.3, 0.42, 0.3, 0.38],
      ["rubber", x, 5.83, -10.3, 0.19, 0.05, 0.24],
      ["led", x, 5.68, -10.09, 0.1, 0.08, 0.025],
    ];
  }),
  ["rubber", -7, 4.28, -10.3, 1.2, 0.12, 0.8],
  ["led", -7, 4.35, -10.3, 0.65, 0.015, 0.45],
];

const districtProps: readonly (readonly SolidRow[])[] = [hardwareStore, serverRacks, fieldLab, listeningStation, lodge];

/** The furnishings that stop shots; people walk through those that the plan doesn't know. */
export function interiorProps(district: number): SolidRow[] {
  return [...rails, ...floorHeights.flatMap(floorProps), ...districtProps[district]];
}
