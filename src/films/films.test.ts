import { expect, test } from "vitest";
import { departureFilm, heroIntroShots, storyFilmShot, studioShots } from "./catalogue";
import { captionAt, shotMedia } from "./film";
import { hauntingFade, hauntingFrame } from "./haunting";

const lengthOf = (shots: readonly { duration: number }[]) => shots.reduce((sum, { duration }) => sum + duration, 0);

test("the films last as long as their recordings", () => {
  expect([studioShots, heroIntroShots, departureFilm].map(lengthOf)).toEqual([6.4, 21.3, expect.closeTo(19.0417, 4)]);
});

test("a caption shows from its own second to the shot's end, and never before the first", () => {
  const call = heroIntroShots[1];
  const lines = [-1, 0, 3.29, 3.3, 6.29, 6.3, Number.NaN].map((seconds) => captionAt(call, seconds)?.speaker);
  expect(lines).toEqual([undefined, "RESCUE RADIO", "RESCUE RADIO", "ROVAN", "ROVAN", undefined, undefined]);
  expect(captionAt(storyFilmShot("ride"), 0.6)).toBeUndefined();
});

test("a tall window gets the portrait media that a shot has", () => {
  const [ride, garage] = (["ride", "garage"] as const).map((key) => shotMedia(storyFilmShot(key), true));
  expect(ride.video).toBe("./cinematics/ride-film-v3.mp4");
  expect(garage.video).toBe("./cinematics/garage-film-v1-portrait.mp4");
});

test("the Warden looks out of the photo twice, and holds still under reduced motion", () => {
  const at = (share: number, reduced = false) => hauntingFade(share * 13, 13, reduced);
  expect([0.11, 0.5, 1, Number.NaN].map((share) => at(share).opacity)).toEqual([0, 0, 0, 0]);
  expect([at(0.12 + 0.3 * 0.4).opacity, at(0.57 + 0.3 * 0.4).opacity]).toEqual([0.64, 0.85]);
  expect(at(0.69, true)).toEqual({ opacity: expect.closeTo(0.68), echo: 0, offset: 0 });
});

test("the photo keeps its place in the film, and hides where the window cuts it off", () => {
  const film = hauntingFrame(1280, 720, 1280, 720, "landscape-film", 0, true);
  expect([film.x, film.y, film.width, film.height].map(Math.round)).toEqual([1165, 115, 64, 98]);
  expect(film.visible).toBe(true);
  expect(hauntingFrame(300, 720, 1280, 720, "landscape-film", 0, true).visible).toBe(false);
});
