export type HapticKind = "blast" | "hyperlash" | "divine";

/** The device's vibration. */
export interface HapticsService {
  /** True when a pulse was started. */
  pulse(kind: HapticKind): boolean;
  stop(): void;
}
