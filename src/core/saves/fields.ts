/** The lower bound for a stored number that must lie above zero. */
export const aboveZero = Number.EPSILON;

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

export function isNumberIn(value: unknown, min = -Infinity, max = Infinity): boolean {
  return typeof value === "number" && Number.isFinite(value) && value >= min && value <= max;
}

export function isIntegerIn(value: unknown, min = 0, max = Number.MAX_SAFE_INTEGER): boolean {
  return Number.isSafeInteger(value) && isNumberIn(value, min, max);
}

/** Own keys only, so "constructor" is never a kind. */
export function isKeyOf(value: unknown, table: object): boolean {
  return typeof value === "string" && Object.hasOwn(table, value);
}

export function isPointWithin(value: unknown, limit = 49): boolean {
  return isRecord(value) && isNumberIn(value.x, -limit, limit) && isNumberIn(value.z, -limit, limit);
}

export function isOneOf(value: unknown, choices: readonly unknown[]): boolean {
  return choices.includes(value);
}

/** A list of at most `limit` entries that all pass the test. */
export function isListOf(value: unknown, limit: number, test: (entry: unknown) => boolean): boolean {
  return Array.isArray(value) && value.length <= limit && value.every((entry) => test(entry));
}

/** As `isListOf`, with no entry twice. */
export function isSetOf(value: unknown, limit: number, test: (entry: unknown) => boolean): boolean {
  return Array.isArray(value) && new Set(value).size === value.length && isListOf(value, limit, test);
}

/** True when no two entries, of all the lists together, share an id. */
export function haveOwnIds(...lists: unknown[]): boolean {
  const ids = lists.flat().map((entry) => fieldOf(entry, "id"));
  return new Set(ids).size === ids.length;
}

/** A stored null is not absent. */
export function isAbsentOr(value: unknown, test: (value: unknown) => boolean): boolean {
  return value === undefined || test(value);
}

export function isBoolean(value: unknown): boolean {
  return typeof value === "boolean";
}

/** A field of what may be no record at all. */
export function fieldOf(value: unknown, name: string): unknown {
  return isRecord(value) ? value[name] : undefined;
}

/** The number of an enemy or a pickup. */
export function isId(value: unknown): boolean {
  return isIntegerIn(value, 1);
}
