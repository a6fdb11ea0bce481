import { statSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause, setImmediate as serveOthers } from "node:timers/promises";
import Sqlite, { type Database } from "better-sqlite3";
import { fieldOf } from "../core/saves/fields";
import type { Configuration } from "./config";
import { fail } from "./refusal";

export type { Database };

const busyConfig = { pause: 50, timeout: 4000 } as const; // ms
const retention = 30 * 86_400; // s

/** A table that exists stays as it is: a new column needs an `ALTER TABLE`, too, or every host's database lacks it. */
const tables = `
  CREATE TABLE IF NOT EXISTS scores (
    id TEXT PRIMARY KEY, guest TEXT NOT NULL, fingerprint TEXT NOT NULL, nickname TEXT NOT NULL,
    difficulty TEXT NOT NULL, district INTEGER NOT NULL, score INTEGER NOT NULL, kills INTEGER NOT NULL,
    rescued INTEGER NOT NULL, seconds INTEGER NOT NULL, wave INTEGER NOT NULL, won INTEGER NOT NULL,
    created INTEGER NOT NULL, status TEXT NOT NULL DEFAULT 'pending', UNIQUE (guest, fingerprint)
  );
  CREATE INDEX IF NOT EXISTS scores_board ON scores (status, difficulty, created);
  CREATE TABLE IF NOT EXISTS tickets (
    id TEXT PRIMARY KEY, guest TEXT NOT NULL, request_id TEXT NOT NULL, category TEXT NOT NULL,
    message TEXT NOT NULL, email TEXT NOT NULL, created INTEGER NOT NULL, status TEXT NOT NULL DEFAULT 'open',
    UNIQUE (guest, request_id)
  );
  CREATE TABLE IF NOT EXISTS limits (key TEXT PRIMARY KEY, count INTEGER NOT NULL, expires INTEGER NOT NULL);
`;

let open: { path: string; file: string; database: Database } | undefined;

/** Changes when another file lies there, or when its owner or rights are others. */
function fileAt(path: string): string {
  const { ino, uid, gid, mode } = statSync(path, { throwIfNoEntry: false }) ?? {};
  return [ino, uid, gid, mode].join(" ");
}

/** Opens anew when a backup was put in the file's place: the old connection would stay with the file that has gone. */
function connect(path: string): Database {
  if (open?.path === path && open.file === fileAt(path)) return open.database;
  open?.database.close();
  open = undefined;
  const database = new Sqlite(path, { timeout: 0 }); // its own wait would stop the whole site
  database.pragma("secure_delete = ON"); // a deleted message must not stay readable in the file
  open = { path, file: fileAt(path), database };
  return database;
}

function isLocked(error: unknown): boolean {
  return String(fieldOf(error, "code")).startsWith("SQLITE_BUSY");
}

/** Tries again while another program holds the database; everybody else is served in the pauses. */
async function retry<Result>(work: () => Result, end: number): Promise<Result> {
  for (;;) {
    try {
      return work();
    } catch (error) {
      if (!isLocked(error) || performance.now() >= end) throw error;
    }
    await pause(busyConfig.pause);
  }
}

let lastInLine: Promise<unknown> = Promise.resolve();

/** One after the other, and in a long line with everybody else between them: a waiting crowd must not stop the site. */
export function whenFree<Result>(work: () => Result): Promise<Result> {
  const joined = performance.now();
  const turn = lastInLine.then(async () => {
    if (performance.now() - joined > busyConfig.pause) await serveOthers();
    return retry(work, joined + busyConfig.timeout);
  });
  lastInLine = turn.catch(() => {});
  return turn;
}

/** The one connection, with everything gone that is past its time. `now` is in Unix seconds, as everywhere here. */
export function db({ storage }: Configuration, now: number): Promise<Database> {
  return whenFree(() => {
    const database = connect(join(storage, "community.sqlite"));
    database.exec(tables);
    query(database, "DELETE FROM limits WHERE expires < ?", [now]);
    query(database, "DELETE FROM tickets WHERE created < ?", [now - retention]);
    query(database, "DELETE FROM scores WHERE status = 'pending' AND created < ?", [now - retention]);
    return database;
  });
}

/** The only way to the tables: a visitor's values always travel as parameters. */
export function query<Row = never>(
  database: Database,
  statement: string,
  parameters: readonly (string | number)[] = [],
): Row[] {
  const prepared = database.prepare<(string | number)[], Row>(statement);
  if (prepared.reader) return prepared.all(...parameters);
  prepared.run(...parameters);
  return [];
}

/** All of the work's writes or none. Nothing may be awaited inside: every request shares the connection. */
export function transaction<Result>(database: Database, work: () => Result): Promise<Result> {
  return whenFree(() => database.transaction(work).immediate());
}

/** Counts one request in a window of the clock, inside a transaction: a refusal takes back its own count. */
export function consume(database: Database, key: string, limit: number, window: number, now: number): void {
  const end = (Math.floor(now / window) + 1) * window;
  const [row] = query<{ count: number }>(
    database,
    "INSERT INTO limits VALUES (?, 1, ?) ON CONFLICT (key) DO UPDATE SET count = count + 1 RETURNING count",
    [`${key}:${end}`, end],
  );
  if (row.count > limit) fail(429, "Submission limit reached. Please try again later.");
}

export function rate(database: Database, key: string, limit: number, window: number, now: number): Promise<void> {
  return transaction(database, () => consume(database, key, limit, window, now));
}
