const entities: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;", "'": "&#39;" };

/** Text that is safe to put into the page; only `html` makes it. */
class Markup {
  readonly #source: string;

  constructor(source: string) {
    this.#source = source;
  }

  toString(): string {
    return this.#source;
  }
}

export type { Markup };

/** `false`, `null` and `undefined` write nothing, so `${shown && html`…`}` works; a true/false attribute takes `String(flag)`. */
export type MarkupValue = Markup | string | number | false | null | undefined | readonly MarkupValue[];

function sourceOf(value: MarkupValue): string {
  if (value === false || value === null || value === undefined) return "";
  if (value instanceof Markup) return value.toString();
  if (typeof value === "object") return value.map(sourceOf).join("");
  return String(value).replace(/[&<>"']/g, (character) => entities[character]);
}

/** The one way to write markup: every value is escaped unless it is markup itself. Keep attribute values in quotes. */
export function html(pieces: TemplateStringsArray, ...values: MarkupValue[]): Markup {
  return new Markup(pieces.reduce((source, piece, index) => source + sourceOf(values[index - 1]) + piece));
}
