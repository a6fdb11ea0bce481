/** A line of speech, from so many seconds into its shot until the next one. */
export interface FilmCaption {
  at: number;
  speaker: string;
  line: string;
}

export interface FilmShot {
  id: string;
  title: string;
  duration: number; // s
  poster: string;
  video?: string;
  portraitPoster?: string;
  portraitVideo?: string;
  captions?: readonly FilmCaption[];
}

/** In a tall window a shot's portrait media stand in for the others, each on its own. */
export function shotMedia(shot: FilmShot, portrait: boolean): { poster: string; video?: string } {
  if (!portrait) return { poster: shot.poster, video: shot.video };
  return { poster: shot.portraitPoster ?? shot.poster, video: shot.portraitVideo ?? shot.video };
}

export function captionAt({ duration, captions }: FilmShot, seconds: number): FilmCaption | undefined {
  if (!(seconds >= 0 && seconds < duration)) return;
  return captions?.findLast(({ at }) => at <= seconds);
}
