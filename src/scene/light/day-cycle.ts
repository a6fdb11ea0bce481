import { MathUtils } from "three";
import { clampNumber } from "../../core/geometry";

/** Each from 0 to 1. */
export interface WeatherConditions {
  daylight: number;
  rain: number;
  wind: number;
  wet: number;
}

const keyframeGap = 60; // s
/** Long enough to spare most frames the news, which every shader must be told, and too short for a step to be seen. */
const daylightStep = 1 / 8; // s
const dayKeyframes = [
  { daylight: 0.12, rain: 0.7, wind: 0.7 },
  { daylight: 0.45, rain: 0.3, wind: 0.45 },
  { daylight: 1, rain: 0, wind: 0.25 },
  { daylight: 0.9, rain: 0.85, wind: 1 },
  { daylight: 0.38, rain: 0.45, wind: 0.8 },
  { daylight: 0.12, rain: 0.05, wind: 0.3 },
] as const;

/** The second of the day at which each district's run begins. */
const dayClockOffsets: readonly number[] = [110, 175, 0, 30, 75];

/** The weather at a run's time; the day repeats. */
export function dayConditions(
  time: number,
  district: number,
  out: WeatherConditions = { daylight: 1, rain: 0, wind: 0, wet: 0 },
): WeatherConditions {
  const elapsed = Number.isFinite(time) ? Math.max(0, time) : 0;
  const now = elapsed - (elapsed % daylightStep);
  const place = (now + (dayClockOffsets[district] ?? dayClockOffsets[0])) / keyframeGap;
  const from = dayKeyframes[Math.floor(place) % dayKeyframes.length];
  const to = dayKeyframes[Math.floor(place + 1) % dayKeyframes.length];
  const blend = MathUtils.smoothstep(place % 1, 0, 1);
  out.daylight = MathUtils.lerp(from.daylight, to.daylight, blend);
  out.rain = MathUtils.lerp(from.rain, to.rain, blend);
  out.wind = MathUtils.lerp(from.wind, to.wind, blend);
  out.wet = Math.min(1, out.rain * 1.2 + 0.12);
  return out;
}

const levels = { sun: 0, sky: 0, rim: 0, exposure: 0 };

/** The lights' intensities and the exposure; the answer holds until the next call. */
export function fieldLightLevels(daylight: number, rain: number): Readonly<typeof levels> {
  const day = Number.isFinite(daylight) ? clampNumber(daylight, 0, 1) : 1;
  const cloud = Number.isFinite(rain) ? clampNumber(rain, 0, 1) : 0;
  levels.sun = 1.45 + 2.05 * day - 0.2 * cloud;
  levels.sky = 0.78 - 0.04 * day + 0.025 * cloud;
  levels.rim = 1.22 - 0.02 * day;
  levels.exposure = 1.06 - 0.065 * day;
  return levels;
}
