/** One figure of each district's row, as the manual writes them: "8 / 9 / 10". */
export function tiers<Row>(rows: readonly Row[], key: keyof Row): string {
  return rows.map((row) => String(row[key])).join(" / ");
}

/** An ally's damage in the first three districts. */
export function byDistrict({ damage, perDistrict }: { damage: number; perDistrict: number }): string {
  return [0, 1, 2].map((district) => damage + district * perDistrict).join(" / ");
}
