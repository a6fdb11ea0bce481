// npm run soak [seed]: the bot plays ten minutes in each district for each telling of the Warden's
// story, and every second of it must be storable.
import { districtTable } from "../src/core/tables";
import { canAppear, soak } from "../tests/soak";

const secondsEach = 600;
const seed = Number(process.argv[2] ?? 1);
const met = new Set<string>();

for (const [district, { name }] of districtTable.entries()) {
  for (const telling of ["campaign", "older"] as const) {
    const report = await soak(district, secondsEach, seed, telling);
    for (const record of report.met) met.add(record);
    console.log(`${name}, ${telling}: ${report.endings.join("; ") || "one run, still going"}`);
  }
}

const records = Object.entries(canAppear);
const missed = records.filter(([record, expected]) => expected && !met.has(record)).map(([record]) => record);
console.log(
  `Met: ${records
    .map(([record]) => record)
    .filter((record) => met.has(record))
    .join(", ")}`,
);
if (missed.length > 0) {
  console.error(`Never met: ${missed.join(", ")}`);
  process.exitCode = 1;
}
