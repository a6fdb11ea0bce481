import { createServer, type Server } from "node:net";
import { availableParallelism } from "node:os";
import { setTimeout as sleep } from "node:timers/promises";

const turnConfig = {
  firstPort: 24650,
  retry: 500, // ms
  most: 4,
} as const;

/** How many browsers may draw on this machine at once: each keeps two cores busy and takes over a gigabyte. */
export const browserTurns = Math.max(
  1,
  Number(process.env.BROWSER_TURNS) || Math.min(turnConfig.most, Math.floor(availableParallelism() / 2)),
);

function hold(port: number): Promise<Server | undefined> {
  return new Promise((resolve, reject) => {
    const server = createServer((socket) => socket.destroy()).unref();
    server.once("error", (error: NodeJS.ErrnoException) =>
      error.code === "EADDRINUSE" ? resolve(undefined) : reject(error),
    );
    server.listen(port, "127.0.0.1", () => resolve(server));
  });
}

async function holdOne(ports: readonly number[]): Promise<Server> {
  for (let round = 0; ; round++) {
    for (const port of ports) {
      const server = await hold(port);
      if (server) return server;
    }
    if (round === 0) console.log("Waiting for another browser run to end…");
    await sleep(turnConfig.retry);
  }
}

/**
 * Waits until fewer than `browserTurns` browsers draw on this machine, or none if this one must be `alone`; answers the
 * way to give the turn back. A turn is a loopback port, so it frees itself when its process dies.
 */
export async function takeTurn(alone: boolean): Promise<() => void> {
  const ports = Array.from({ length: browserTurns }, (_, turn) => turnConfig.firstPort + turn);
  const held: Server[] = [];
  for (const choice of alone ? ports.map((port) => [port]) : [ports]) held.push(await holdOne(choice));
  return () => {
    for (const server of held) server.close();
  };
}
