// All that the rules may use of their host beyond the language; only tsconfig.rules.json reads this.
declare var console: Record<"log" | "warn" | "error", (...values: unknown[]) => void>;
declare function structuredClone<T>(value: T): T;
