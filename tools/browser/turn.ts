import { createServer, type Server } from "node:net";
import { availableParallelism, totalmem } from "node:os";
import { setTimeout as sleep } from "node:timers/promises";

const turnConfig = {
  firstPort: 24650,
  ports: 8,
  usual: 6, // turns, at most
  perCore: 0.75,
  memory: 1.8e9, // bytes for each, with the tests that drive it
  retry: 500, // ms
} as const;
const ports = Array.from({ length: turnConfig.ports }, (_, turn) => turnConfig.firstPort + turn);

/** How many browsers may draw on this machine at once: each keeps a core busy, at times two, and takes over a gigabyte. */
export const browserTurns = Math.max(
  1,
  Number(process.env.BROWSER_TURNS) ||
    Math.floor(Math.min(turnConfig.usual, availableParallelism() * turnConfig.perCore, totalmem() / turnConfig.memory)),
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

async function holdOne(choice: readonly number[]): Promise<Server> {
  for (let round = 0; ; round++) {
    for (const port of choice) {
      const server = await hold(port);
      if (server) return server;
    }
    if (round === 0) console.log("Waiting for another browser run to end…");
    await sleep(turnConfig.retry);
  }
}

/**
 * Waits until fewer than `browserTurns` browsers draw on this machine; answers the way to give the turn back. A turn is a
 * loopback port, so it frees itself when its process dies.
 */
export async function takeTurn(): Promise<() => void> {
  const turn = await holdOne(ports.slice(0, browserTurns));
  return () => turn.close();
}

/** For whatever may measure: waits until no other browser draws, which may be after the tests that run. */
export async function takeEveryTurn(): Promise<() => void> {
  const turns: Server[] = [];
  for (const port of ports) turns.push(await holdOne([port]));
  return () => {
    for (const turn of turns) turn.close();
  };
}
