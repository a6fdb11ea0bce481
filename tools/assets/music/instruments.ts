import { seededRandom } from "../../../src/core/random";
import { type Sound, sampleRate, silence } from "../voices/studio";

/** Plays a pitch, held for so many seconds; `force` in (0, 1] makes it brighter, not only louder. */
export type Instrument = (hertz: number, seconds: number, force: number) => Sound;
export type Drum = (force: number) => Sound;

const turn = 2 * Math.PI;
const chance = seededRandom(120);
const noise = () => chance() * 2 - 1;
const decay = (time: number, lag: number) => Math.exp(-time / lag);

/** Renders a note under an envelope that starts and ends at zero, so that it can't click. */
function render(attack: number, held: number, release: number, sampleAt: (time: number) => number): Sound {
  return silence(held + release).map((_, index) => {
    const time = index / sampleRate;
    const fading = Math.max(0, time - held) / release;
    return sampleAt(time) * Math.min(1, time / attack) * (1 - fading) ** 2;
  });
}

function sine(): (hertz: number) => number {
  let phase = 0;
  return (hertz) => {
    phase += hertz / sampleRate;
    return Math.sin(turn * phase);
  };
}

/** Its jump is rounded off over two samples, which keeps most aliasing out. */
function saw(phase: number): (hertz: number) => number {
  return (hertz) => {
    const step = hertz / sampleRate;
    phase = (phase + step) % 1;
    const after = Math.max(0, 1 - phase / step);
    const before = Math.max(0, 1 - (1 - phase) / step);
    return 2 * phase - 1 + after ** 2 - before ** 2;
  };
}

/** Saws that are detuned by so many cents each. */
function choir(...cents: number[]): (hertz: number) => number {
  const voices = cents.map((cent) => ({ next: saw(chance()), ratio: 2 ** (cent / 1200) }));
  return (hertz) => voices.reduce((sum, { next, ratio }) => sum + next(hertz * ratio), 0) / cents.length;
}

/** A two-pole state-variable filter, stable under any sweep of its cut-off. */
function filter(pass: "low" | "band" | "high", resonance: number): (sample: number, cutoff: number) => number {
  let bandState = 0;
  let lowState = 0;
  return (sample, cutoff) => {
    const slope = Math.tan(Math.PI * Math.min(0.45, cutoff / sampleRate));
    const band = (bandState + slope * (sample - lowState)) / (1 + slope * (slope + 1 / resonance));
    const low = lowState + slope * band;
    bandState = 2 * band - bandState;
    lowState = 2 * low - lowState;
    return pass === "low" ? low : pass === "band" ? band : sample - band / resonance - low;
  };
}

/** Sets in once a note has been held for a while. */
function vibrato(time: number): number {
  return 1 + 0.006 * Math.min(1, Math.max(0, time - 0.2) / 0.4) * Math.sin(turn * 5.2 * time);
}

export const pad: Instrument = (hertz, seconds, force) => {
  const [strings, lowpass] = [choir(-11, -3, 4, 12), filter("low", 0.9)];
  const swell = (time: number) => Math.sin((Math.PI * time) / (seconds + 0.5));
  return render(0.3, seconds, 0.5, (time) => lowpass(strings(hertz), 600 + 2400 * force * swell(time)));
};

/** A sine for weight, under a plucked saw that a phone's speaker can still play. */
export const bass: Instrument = (hertz, seconds, force) => {
  const [weight, edge, lowpass] = [sine(), saw(0.5), filter("low", 1.6)];
  return render(0.004, seconds * 0.8, 0.04, (time) => {
    const plucked = lowpass(edge(hertz), 260 + 1700 * force ** 2 * decay(time, 0.08));
    return Math.tanh(1.6 * plucked + 0.35 * weight(hertz)) * (0.6 + 0.4 * decay(time, 0.12));
  });
};

/** An electric piano: one sine bends another, less and less. */
export const keys: Instrument = (hertz, seconds, force) =>
  render(0.003, seconds, 0.35, (time) => {
    const phase = turn * hertz * time;
    const bend = (0.5 + 1.8 * force * decay(time, 0.25)) * Math.sin(phase);
    const tine = 0.1 * force * decay(time, 0.05) * Math.sin(7 * phase);
    return (Math.sin(phase + bend) + tine) * decay(time, 0.9);
  });

export const pluck: Instrument = (hertz, seconds, force) => {
  const [string, lowpass] = [choir(-5, 5), filter("low", 2.4)];
  return render(0.002, seconds, 0.1, (time) => {
    const cutoff = hertz * 1.3 + 3600 * force ** 2 * decay(time, 0.055);
    return lowpass(string(hertz), cutoff) * decay(time, 0.12);
  });
};

export const lead: Instrument = (hertz, seconds, force) => {
  const [reed, lowpass] = [choir(-6, 0, 7), filter("low", 1.2)];
  return render(0.025, seconds * 0.92, 0.16, (time) =>
    lowpass(reed(hertz * vibrato(time)), hertz * (2.2 + 3 * force * decay(time, 0.35))),
  );
};

/** Scoops up to its pitch and opens as it is blown. */
export const horn: Instrument = (hertz, seconds, force) => {
  const [section, lowpass] = [choir(-9, 0, 8), filter("low", 1.1)];
  return render(0.04, seconds * 0.95, 0.14, (time) => {
    const pitch = hertz * (1 - 0.03 * decay(time, 0.03)) * vibrato(time);
    const breath = (1 - decay(time, 0.06)) * (0.6 + 0.4 * decay(time, 0.4));
    return Math.tanh(1.8 * lowpass(section(pitch), 350 + 2600 * force * breath));
  });
};

/** An overdriven fifth, damped unless it is struck hard. */
export const guitar: Instrument = (hertz, seconds, force) => {
  const [root, fifth] = [choir(-4, 4), choir(0)];
  const [palm, cabinet] = [filter("low", 0.7), filter("low", 1.1)];
  return render(0.003, seconds * 0.85, 0.04, (time) => {
    const strings = palm(root(hertz) + 0.7 * fifth(hertz * 1.5), 1500) * decay(time, 0.03 + 0.4 * force ** 4);
    return cabinet(Math.tanh(7 * strings), 1100 + 2000 * force ** 2);
  });
};

export const kick: Drum = (force) => {
  const [skin, beater] = [sine(), filter("band", 1)];
  return render(0.001, 0.14, 0.14, (time) => {
    const body = skin(49 + 130 * decay(time, 0.025)) * decay(time, 0.12);
    return Math.tanh(2 * body) + 0.6 * force * beater(noise(), 2600) * decay(time, 0.006);
  });
};

export const snare: Drum = (force) => {
  const [skin, wires] = [sine(), filter("band", 0.6)];
  return render(0.001, 0.16, 0.12, (time) => {
    const body = skin(175 + 70 * decay(time, 0.012)) * decay(time, 0.045);
    return 0.7 * body + 1.5 * wires(noise(), 1800 + 1400 * force) * decay(time, 0.03 + 0.05 * force);
  });
};

export const rim: Drum = () => {
  const [wood, knock] = [sine(), filter("band", 4)];
  return render(0.0005, 0.04, 0.04, (time) => (wood(440) + 0.8 * knock(noise(), 1750)) * decay(time, 0.014));
};

export function hat(ring: number): Drum {
  return (force) => {
    const highpass = filter("high", 1.2);
    return render(0.002, 2 * ring, 2 * ring, (time) => highpass(noise(), 7400 - 1200 * force) * decay(time, ring));
  };
}

export function tom(hertz: number): Drum {
  return (force) => {
    const [skin, overtone, stick] = [sine(), sine(), filter("low", 0.8)];
    return render(0.001, 0.25, 0.25, (time) => {
      const pitch = hertz * (1 + 0.6 * force * decay(time, 0.035));
      const body = skin(pitch) * decay(time, 0.16) + 0.4 * overtone(pitch * 1.59) * decay(time, 0.07);
      return Math.tanh(1.5 * body) + 0.7 * stick(noise(), 1600) * decay(time, 0.015);
    });
  };
}

export const crash: Drum = () => {
  const shimmer = filter("band", 0.8);
  return render(0.002, 1.2, 1, (time) => shimmer(noise(), 4200 + 2800 * decay(time, 0.5)) * decay(time, 0.6));
};

/** Wind that rises for two seconds, into the next downbeat. */
export const riser: Drum = () => {
  const wind = filter("band", 2.5);
  return render(0.5, 1.97, 0.03, (time) => wind(noise(), 400 * 3.4 ** time) * (time / 2) ** 2);
};
