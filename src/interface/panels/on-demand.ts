import type { GameUi } from "../ui";

/** A panel that owns more than its markup: listeners, a picture, a request. */
export interface OwnedPanel {
  dispose(): void;
}

/**
 * Fetches a panel's code when it is first wanted. What arrives, or fails, after the player has left for
 * anything else is dropped: neither `open` nor `fail` is then called.
 */
export async function fetchPanel<Code>(
  ui: GameUi,
  load: () => Promise<Code>,
  open: (code: Code) => void,
  fail: () => void,
): Promise<void> {
  const epoch = ui.communityEpoch;
  const code = await load().catch((error: unknown) => console.warn("A panel did not load.", error));
  if (epoch !== ui.communityEpoch) return;
  if (code) open(code);
  else fail();
}

/** Ends whatever the dialog layer's panel still has going: a replay, a load on its way, the panel itself. */
export function disposeCommunity(this: GameUi): void {
  this.storyAudio?.pause();
  this.storyAudio = undefined;
  this.communityEpoch++;
  this.community?.dispose();
  this.community = undefined;
}
