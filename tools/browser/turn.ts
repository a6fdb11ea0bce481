import { createServer, type Server } from "node:net";
import { setTimeout as sleep } from "node:timers/promises";

const turnConfig = { firstPort: 24650, retry: 500 } as const; // ms

function hold(port: number): Promise<Server | undefined> {
  return new Promise((resolve, reject) => {
    const server = createServer((socket) => socket.destroy()).unref();
    server.once("error", (error: NodeJS.ErrnoException) =>
      error.code === "EADDRINUSE" ? resolve(undefined) : reject(error),
    );
    server.listen(port, "127.0.0.1", () => resolve(server));
  });
}

/**
 * Waits until fewer than BROWSER_TURNS (default 1) browsers draw on this machine; answers the way to give the turn back.
 * A turn is a loopback port, so it frees itself when its process dies.
 */
export async function takeTurn(): Promise<() => void> {
  const turns = Math.max(1, Number(process.env.BROWSER_TURNS) || 1);
  for (let round = 0; ; round++) {
    for (let turn = 0; turn < turns; turn++) {
      const server = await hold(turnConfig.firstPort + turn);
      if (server) return () => server.close();
    }
    if (round === 0) console.log("Waiting for another browser run to end…");
    await sleep(turnConfig.retry);
  }
}
