import fs, {
  copyFileSync,
  linkSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { syncBuiltinESMExports } from "node:module";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import Sqlite from "better-sqlite3";
import express, { type Request } from "express";
import { afterAll, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { spamCheckPaths, spamCheckStandIn } from "../../tools/community/spam-check";
import { communityApp } from "./app";
import type { Configuration } from "./config";
import { whenFree } from "./database";
import { peer } from "./identity";
import { weekStart } from "./leaderboard";
import { hashPassphrase } from "./passphrase";

// Sessions run out after a hundred visitors instead of thousands.
vi.mock("lru-cache", async (original) => {
  const { LRUCache } = await original<typeof import("lru-cache")>();
  return { LRUCache: LRUCache.bind(undefined, { max: 100 }) };
});

const onWindows = process.platform === "win32"; // which lets nobody replace or remove an open database
const monday = Date.UTC(2026, 0, 5) / 1000;
const adminHash = await hashPassphrase("open sesame");
const result = {
  difficulty: "survival",
  district: 0,
  score: 1500,
  kills: 90,
  rescued: 2,
  seconds: 300,
  wave: 3,
  won: false,
};
const cleanUps: (() => void)[] = [];
let now: number; // Unix seconds
let host: Awaited<ReturnType<typeof startServer>>;

/** A browser: it keeps cookies, and knows the form token of its session. */
class Visitor {
  cookies = new Map<string, string>();
  csrf = "";

  async send(path: string, options: RequestInit = {}): Promise<Response> {
    const cookie = [...this.cookies].map(([name, value]) => `${name}=${value}`).join("; ");
    const headers = { Origin: host.origin, Cookie: cookie, ...options.headers };
    // Unless it omits its own credentials, Node 24.14's and 25.9's `fetch` fails at a 401 for a form sent in pieces.
    const reply = await fetch(host.origin + path, { redirect: "manual", credentials: "omit", ...options, headers });
    for (const line of reply.headers.getSetCookie()) {
      const [, name, value] = /^([^=]+)=([^;]*)/.exec(line) ?? [];
      this.cookies.set(name, value);
    }
    return reply;
  }

  async meet(): Promise<this> {
    this.csrf = (await (await this.send("/community-api/?route=meta")).json()).csrf;
    now += 3;
    return this;
  }

  async submit(route: string, fields: object, headers: Record<string, string> = {}): Promise<Response> {
    const token = await (await this.send(`${spamCheckPaths.token}?action=${route}`, { method: "POST" })).text();
    return this.post(route, JSON.stringify({ token, website: "", ...fields }), headers);
  }

  post(route: string, body: string | Uint8Array<ArrayBuffer>, headers: Record<string, string> = {}): Promise<Response> {
    const json = { "Content-Type": "application/json", "X-CSRF-Token": this.csrf };
    return this.send(`/community-api/?route=${route}`, { method: "POST", body, headers: { ...json, ...headers } });
  }

  /** What happens meanwhile happens between the first byte of the form and the others. */
  async act(action: string, fields: Record<string, string> = {}, meanwhile?: () => unknown): Promise<Response> {
    const page = await (await this.send("/community-api/admin")).text();
    const csrf = /name="csrf" value="(\w+)"/.exec(page)?.[1] ?? "";
    const form = new TextEncoder().encode(String(new URLSearchParams({ csrf, action, ...fields })));
    const body = new ReadableStream({
      async start(controller) {
        controller.enqueue(form.subarray(0, 1));
        await meanwhile?.();
        controller.enqueue(form.subarray(1));
        controller.close();
      },
    });
    return this.send("/community-api/admin", { method: "POST", body, duplex: "half" } as RequestInit);
  }
}

async function startServer() {
  const folder = mkdtempSync(join(tmpdir(), "community-"));
  const site = join(folder, "site");
  mkdirSync(site);
  writeFileSync(join(site, "index.html"), "<p>The game</p>");
  const app = express();
  const server = app.listen(0, "127.0.0.1");
  await new Promise((done) => server.once("listening", done));
  const { port } = server.address() as AddressInfo;
  const origin = `http://127.0.0.1:${port}`;
  const configuration = {
    enabled: true,
    origin,
    hmac_key: "k".repeat(64),
    storage: folder,
    site_key: "site",
    secret_key: "secret",
    admin_hash: adminHash,
  };
  const configure = (changes: object, file = join(folder, "config")) => {
    writeFileSync(file, JSON.stringify({ ...configuration, ...changes }));
    vi.stubEnv("WF_COMMUNITY_CONFIG", file);
  };
  configure({});
  vi.stubEnv("VITE_SPAM_VERIFY_URL", origin + spamCheckPaths.verify);
  app.use(spamCheckStandIn("secret")).use(communityApp(site, () => now * 1000));
  cleanUps.push(() => {
    server.close();
    if (!onWindows) rmSync(folder, { recursive: true });
  });
  const databaseFile = join(folder, "community.sqlite");
  return { origin, site, configure, databaseFile, database: () => new Sqlite(databaseFile) };
}

beforeEach(async () => {
  now = monday + 86_400;
  host = await startServer();
});
afterAll(() => {
  for (const cleanUp of cleanUps) cleanUp();
  vi.unstubAllEnvs();
});

/** Puts a published score straight into the database; its id is its nickname too. */
function storeScore(row: { id: string; guest: string; created?: number; status?: string; score?: number }): void {
  const usual = { score: 5, rescued: 0, seconds: 60, created: monday, status: "approved" };
  host
    .database()
    .prepare(
      `INSERT INTO scores VALUES
        (@id, @guest, @id, @id, 'survival', 0, @score, 1, @rescued, @seconds, 1, 0, @created, @status)`,
    )
    .run({ ...usual, ...row });
}

const rowsOf = async (query: string) => (await (await new Visitor().send(`/community-api/?${query}`)).json()).rows;

const statusAndError = async (reply: Response) => [reply.status, (await reply.json()).error];

test("a score waits for the owner, is published by him, and stays the same score", async () => {
  const player = await new Visitor().meet();
  const sent = await player.submit("score", { nickname: " Rovan ", result });
  const { receipt, status } = await sent.json();
  expect([sent.status, status, receipt]).toEqual([200, "pending", expect.stringMatching(/^[0-9a-f]{16}$/)]);
  expect((await (await player.send("/community-api/")).json()).rows).toEqual([]);

  const owner = new Visitor();
  expect((await owner.act("approve", { id: receipt })).status).toBe(401);
  const before = new Map(owner.cookies);
  expect((await owner.act("login", { password: "open sesame" })).status).toBe(303);
  expect(owner.cookies.get("wf_community_session")).not.toBe(before.get("wf_community_session"));
  expect((await owner.act("approve", { id: receipt })).headers.get("location")).toBe("/community-api/admin");
  expect(await (await player.submit("score", { nickname: "Other", result })).json()).toEqual({
    receipt,
    status: "approved",
  });
  const board = await (await player.send("/community-api/?difficulty=survival")).json();
  const { difficulty, won, ...row } = result;
  expect(board).toMatchObject({ rows: [{ nickname: "Rovan", ...row, won: 0 }], period: "week", metric: "score" });
  expect(board.updated).toMatch(/\+00:00$/);
});

test("ten equal submissions at once are one score, but another player's equal result is his own", async () => {
  const player = await new Visitor().meet();
  await player.submit("score", { nickname: "Rovan", result: { ...result, score: 7 } }); // brings the guest's cookie
  const replies = await Promise.all(
    Array.from({ length: 10 }, () => player.submit("score", { nickname: "Rovan", result })),
  );
  const receipts = await Promise.all(replies.map(async (reply) => (await reply.json()).receipt));
  await (await new Visitor().meet()).submit("score", { nickname: "Ann", result });
  expect([new Set(receipts).size, host.database().prepare("SELECT count(*) AS n FROM scores").get()]).toEqual([
    1,
    { n: 3 },
  ]);
});

test.each([
  [{ nickname: "  R " }, 422, "One of the fields is too short or too long."],
  [{ nickname: ".Rovan" }, 422, "Use letters, numbers, spaces or simple punctuation for your nickname."],
  [{ nickname: "Ro\ud800van" }, 422, "Please enter plain text."],
  [{ result: { ...result, won: true } }, 422, "That mission result is not valid."],
  [{ result: { ...result, district: 2 } }, 422, "That mission result is not valid."],
  [{ website: "x", nickname: "." }, 422, "Please wait a moment and try again."],
  [{ token: 5 }, 422, "Please complete the spam check."],
  [{ token: "forged" }, 422, "The spam check expired or failed. Please try it again."],
])("a score with %j is refused", async (fields, status, error) => {
  const player = await new Visitor().meet();
  expect(await statusAndError(await player.submit("score", { nickname: "Rovan", result, ...fields }))).toEqual([
    status,
    error,
  ]);
});

test("while the spam check gives no sound answer, nothing is sent", async () => {
  const player = await new Visitor().meet();
  for (const address of [`${host.origin}/missing`, "http://127.0.0.1:1/", "http://elsewhere.test/"]) {
    vi.stubEnv("VITE_SPAM_VERIFY_URL", address);
    expect(await statusAndError(await player.submit("score", { nickname: "Rovan", result }))).toEqual([
      503,
      "Spam protection is temporarily unavailable. Your message was not sent.",
    ]);
  }
});

test("the log has a line for a failed spam check, without its token, and none for a visitor who left", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const player = await new Visitor().meet();
  const viewer = host.database();
  viewer.exec("BEGIN IMMEDIATE"); // the desk reads a form only after its wait for the database
  for (const path of ["/community-api/?route=score", "/community-api/admin"]) {
    const leaving = new AbortController();
    const body = new ReadableStream({ start: (controller) => controller.enqueue(new Uint8Array(1)) });
    const headers = { "Content-Type": "application/json" };
    const request = { method: "POST", body, duplex: "half", headers, signal: leaving.signal } as RequestInit;
    const left = player.send(path, request).catch(() => "left");
    await player.send("/");
    leaving.abort();
    expect(await left).toBe("left");
  }
  await player.send("/");
  viewer.exec("ROLLBACK");
  await player.submit("score", { token: "forged", nickname: "Rovan", result });
  expect(log.mock.calls).toEqual([["Spam check failed:", '["invalid-input-response"]']]);
  log.mockRestore();
});

test("requests are checked in their order: origin, form, size, shape, session and pace", async () => {
  const player = await new Visitor().meet();
  const score = JSON.stringify({ token: "", nickname: "Rovan", result });
  const tooLarge = [413, "Message too large."];
  const unreadable = [400, "The form could not be read."];
  const padded = (bytes: number) => `{"nickname":"${"a".repeat(bytes - 15)}"}`;
  const stream = new Blob([padded(12_001)]).stream();
  expect(await statusAndError(await player.post("score", "x", { Origin: "http://elsewhere.test" }))).toEqual([
    403,
    "Please reopen Community from the game.",
  ]);
  expect(await statusAndError(await player.post("score", score, { "Content-Type": "text/plain" }))).toEqual([
    415,
    "Use the game form to submit.",
  ]);
  expect(await statusAndError(await player.post("score", padded(12_001)))).toEqual(tooLarge);
  const undeclared = { method: "POST", body: stream, duplex: "half", headers: { "Content-Type": "application/json" } };
  expect(await statusAndError(await player.send("/community-api/?route=score", undeclared as RequestInit))).toEqual(
    tooLarge,
  );
  expect((await player.post("score", padded(12_000))).status).toBe(422);
  for (const body of ["{", "7", "[".repeat(17) + "]".repeat(17), new Uint8Array([0x22, 0xff, 0x22])]) {
    expect(await statusAndError(await player.post("score", body))).toEqual(unreadable);
  }
  for (const number of ["1500.0", "1.5e3"]) {
    expect((await statusAndError(await player.post("score", score.replace("1500", number))))[1]).toBe(
      "That mission result is not valid.",
    );
  }
  expect((await player.post("score", score, { "X-CSRF-Token": "f".repeat(48) })).status).toBe(403);
  now -= 1;
  expect((await statusAndError(await player.post("score", score)))[1]).toBe("Please wait a moment and try again.");
});

test("however many forms come from other addresses, the log says once which one is right", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  for (const origin of ["https://www.game.test", "https://elsewhere.test"]) {
    expect((await new Visitor().post("score", "{}", { Origin: origin })).status).toBe(403);
  }
  expect(log.mock.calls).toEqual([[expect.stringContaining(`"${host.origin}"`)]]);
  log.mockRestore();
});

test("messages arrive as plain text, once, and the owner reads them as typed", async () => {
  const player = await new Visitor().meet();
  const ticket = { category: "idea", message: 'x <b &amp; "c" and more', email: "", requestId: crypto.randomUUID() };
  const first = await (await player.submit("ticket", ticket)).json();
  expect(first.status).toBe("received");
  player.cookies.delete("wf_community_player"); // as when the first reply was lost on its way
  expect(await (await player.submit("ticket", { ...ticket, message: "another text" })).json()).toEqual(first);
  for (const message of ["see WWW.example.test please", "a <b>bold</b> claim"]) {
    const [, error] = await statusAndError(await player.submit("ticket", { ...ticket, message }));
    expect(error).toBe("Please send plain text without links or attachments.");
  }
  expect((await player.submit("ticket", { ...ticket, email: "nobody" })).status).toBe(422);

  const owner = new Visitor();
  await owner.act("login", { password: "open sesame" });
  const inbox = async () => (await owner.send("/community-api/admin?tab=messages")).text();
  expect(await inbox()).toContain("x &lt;b &amp;amp; &quot;c&quot; and more");
  await owner.act("resolve", { id: first.receipt });
  expect(await inbox()).toContain("Idea / resolved");
  await owner.act("delete-ticket", { id: first.receipt });
  expect(await inbox()).toContain("No messages yet.");
  expect(readFileSync(host.databaseFile).includes("and more")).toBe(false);
  now += 899;
  expect(await inbox()).toContain("Sign out");
  now += 900;
  expect(await inbox()).toContain("Owner passphrase");
});

test("a sign-out holds for what is on its way, and a changed passphrase signs the owner out", async () => {
  const player = await new Visitor().meet();
  const { receipt: id } = await (await player.submit("score", { nickname: "Rovan", result })).json();
  const owner = new Visitor();
  const seesInbox = async () => (await (await owner.send("/community-api/admin")).text()).includes("Sign out");
  await owner.act("login", { password: "open sesame" });
  expect((await owner.act("approve", { id }, () => owner.act("logout"))).status).toBe(403);
  expect(host.database().prepare("SELECT status FROM scores").all()).toEqual([{ status: "pending" }]);

  await owner.act("login", { password: "open sesame" });
  expect(await seesInbox()).toBe(true);
  const admin_hash = await hashPassphrase("close sesame");
  const changePassphrase = async () => {
    await seesInbox();
    host.configure({ admin_hash });
  };
  expect((await owner.act("approve", { id }, changePassphrase)).status).toBe(401);
  expect(await seesInbox()).toBe(false);
});

test("no crowd of visitors signs the owner out", async () => {
  const owner = new Visitor();
  await owner.act("login", { password: "open sesame" });
  now += 60 - (now % 60);
  const look = () => new Visitor().send("/community-api/admin");
  for (let looks = 0; looks < 120; looks++) await look();
  const refused = await look();
  expect([refused.status, refused.headers.get("retry-after")]).toEqual([429, "3600"]);
  expect((await new Visitor().post("score", "{}")).headers.getSetCookie()).toEqual([]);
  expect(await (await owner.send("/community-api/admin")).text()).toContain("Sign out");
});

test("limits count in windows of the clock, whoever claims to ask, and a refusal takes its count back", async () => {
  const player = await new Visitor().meet();
  now += 60 - (now % 60);
  for (let attempt = 0; attempt < 12; attempt++) await player.post("score", "{}");
  const refused = await player.post("score", "{}", { "X-Forwarded-For": "1.2.3.4" });
  expect([refused.status, refused.headers.get("retry-after")]).toEqual([429, "3600"]);
  now += 60;
  expect((await player.post("score", "{}")).status).toBe(422);

  const database = host.database();
  const submitScore = (score: number) => player.submit("score", { nickname: "Rovan", result: { ...result, score } });
  expect((await submitScore(1)).status).toBe(200);
  database.prepare("UPDATE limits SET count = 30 WHERE key LIKE 'score-ip:%'").run();
  expect((await submitScore(2)).status).toBe(429);
  expect(database.prepare("SELECT count FROM limits WHERE key LIKE 'score-guest:%'").get()).toEqual({ count: 1 });

  const stranger = new Visitor();
  const attempts = [];
  for (let attempt = 0; attempt < 6; attempt++)
    attempts.push((await stranger.act("login", { password: "guess" })).status);
  expect(attempts).toEqual([403, 403, 403, 403, 403, 429]);
});

test("an IPv6 line is one visitor, whichever of its addresses it uses", () => {
  const configuration = { hmac_key: "key" } as Configuration;
  const visitors = (...addresses: string[]) =>
    new Set(addresses.map((remoteAddress) => peer(configuration, { socket: { remoteAddress } } as Request, now))).size;
  expect(visitors("2001:db8::1", "2001:db8::2:0:0:1", "2001:db8:0:0:3::")).toBe(1);
  expect(visitors("2001:db8::1", "2001:db8:0:1::1", "::1", "::ffff:192.0.2.1", "::ffff:192.0.2.2")).toBe(5);
});

test("equal scores are ranked by who was rescued, then by the time taken, then by who came first", async () => {
  await new Visitor().meet();
  const ranked = [
    { id: "g", score: 9, rescued: 2, seconds: 90 },
    { id: "f", score: 9, rescued: 1, seconds: 60, created: monday + 2 },
    { id: "e", score: 9, rescued: 1, seconds: 61, created: monday },
    { id: "b", score: 9, rescued: 1, seconds: 61, created: monday + 1 },
    { id: "c", score: 9, rescued: 1, seconds: 61, created: monday + 1 },
    { id: "d", score: 8, rescued: 4 },
    { id: "a", score: 7, rescued: 1, seconds: 30 },
  ];
  for (const row of ranked.toReversed()) storeScore({ ...row, guest: row.id });
  const order = async (metric: string) =>
    (await rowsOf(`metric=${metric}`)).map(({ nickname }: { nickname: string }) => nickname).join("");
  expect([await order("score"), await order("rescued")]).toEqual(["gfebcda", "dgfebca"]);
});

test("old things go, and the week begins on Monday", async () => {
  await new Visitor().meet();
  const database = host.database();
  now = monday + 7 * 86_400 - 1; // Sunday night
  storeScore({ id: "a", guest: "1" });
  storeScore({ id: "b", guest: "1", score: 9 });
  storeScore({ id: "c", guest: "2", created: monday - 1 });
  storeScore({ id: "d", guest: "3", created: now - 31 * 86_400 });
  storeScore({ id: "e", guest: "3", created: now - 31 * 86_400, status: "pending" });
  expect(await rowsOf("route=board")).toMatchObject([{ score: 9 }]);
  expect(await rowsOf("period=all")).toHaveLength(3);
  expect(database.prepare("SELECT id FROM scores WHERE status = 'pending'").all()).toEqual([]);
  expect([weekStart(monday), weekStart(monday - 1)]).toEqual([monday, monday - 7 * 86_400]);
  expect((await new Visitor().send("/community-api/?difficulty=hard")).status).toBe(422);
});

test("while another program holds the database, requests wait and the game's files come", async () => {
  const viewer = host.database();
  viewer.exec("BEGIN IMMEDIATE");
  const visitor = new Visitor();
  const board = visitor.send("/community-api/");
  for (const path of ["/", "/index.html"]) expect((await visitor.send(path)).status).toBe(200);
  viewer.exec("ROLLBACK");
  expect((await board).status).toBe(200);
});

test("of a crowd that waits for the database only the first one tries, and all are served", async () => {
  let isHeld = true;
  const work = vi.fn(() => {
    if (isHeld) throw Object.assign(new Error("held"), { code: "SQLITE_BUSY" });
  });
  const crowd = Array.from({ length: 1000 }, () => whenFree(work));
  await new Promise(setImmediate);
  expect(work.mock.calls.length).toBeLessThan(10);
  isHeld = false;
  await Promise.all(crowd);
});

test("the log names what is wrong with the database, and a backup in its place is served without a restart", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const visitor = await new Visitor().meet();
  copyFileSync(host.databaseFile, `${host.databaseFile}.backup`);
  writeFileSync(host.databaseFile, "no database ".repeat(100));
  expect((await visitor.send("/community-api/")).status).toBe(503);
  expect(log.mock.calls).toEqual([[expect.stringContaining("SQLITE_NOTADB")]]);
  log.mockRestore();
  if (onWindows) return;
  renameSync(`${host.databaseFile}.backup`, host.databaseFile);
  expect((await visitor.send("/community-api/")).status).toBe(200);
});

test("only the two doors answer, and the site stands beside them", async () => {
  const visitor = new Visitor();
  for (const method of ["DELETE", "HEAD", "PUT"]) {
    const reply = await visitor.send("/community-api/", { method });
    expect([reply.status, reply.headers.get("allow")]).toEqual([405, "GET, POST"]);
  }
  for (const path of ["config", "community.sqlite", "ADMIN/x", "app.ts"]) {
    const reply = await visitor.send(`/community-api/${path}`);
    expect([reply.status, await reply.text()]).toEqual([404, ""]);
  }
  expect(await (await visitor.send("/")).text()).toBe("<p>The game</p>");
  const range = (bytes: string) => visitor.send("/index.html", { headers: { Range: `bytes=${bytes}` } });
  expect([(await range("0-3")).status, (await range("99-")).status]).toEqual([206, 416]);
  expect(await (await range("99-")).text()).not.toContain("/");
});

test("a browser may keep the files with a hash in their names, and nothing else", async () => {
  mkdirSync(join(host.site, "assets"));
  writeFileSync(join(host.site, "assets", "game-a1b2c3.js"), "");
  const keeping = async (path: string) => {
    const { status, headers } = await new Visitor().send(path);
    return [status, headers.get("cache-control")];
  };
  expect(await keeping("/assets/game-a1b2c3.js")).toEqual([200, "public, max-age=31536000, immutable"]);
  expect(await keeping("/assets/game-older.js")).toEqual([404, null]);
  expect(await keeping("/")).toEqual([200, "public, max-age=0"]);
});

test("the music travels packed, other sounds as they are", async () => {
  const packing = async (file: string) => {
    writeFileSync(join(host.site, file), new Uint8Array(9000));
    const reply = await new Visitor().send(`/${file}`, { headers: { "Accept-Encoding": "gzip" } });
    return reply.headers.get("content-encoding");
  };
  expect([await packing("combat.wav"), await packing("voice.mp3")]).toEqual(["gzip", null]);
});

test("a file is fetched again only when its content is another, whatever its date", async () => {
  const page = join(host.site, "index.html");
  const visit = (tag = "") => {
    // Without its own word on caching, the client asks for everything anew.
    return new Visitor().send("/", { headers: { "If-None-Match": tag, "Cache-Control": "max-age=0" } });
  };
  const tag = (await visit()).headers.get("etag") ?? "";
  writeFileSync(page, "<p>The game</p>");
  utimesSync(page, monday, monday);
  expect((await visit(tag)).status).toBe(304);
  await pause(20); // a file system's clock may tick only every 16 ms
  writeFileSync(page, "<p>The gate</p>");
  utimesSync(page, monday, monday);
  expect(await (await visit(tag)).text()).toBe("<p>The gate</p>");
});

test.each([
  [{ enabled: false }, "Community features are not open yet. Your game is unaffected."],
  [{ origin: "https://kkk.test" }, "Community configuration is incomplete."],
  [{ hmac_key: "k".repeat(63) }, "Community configuration is incomplete."],
  [{ storage: "" }, "Community configuration is incomplete."],
  [{ secret_key: "" }, "Community spam protection is not configured."],
  [{ admin_hash: "" }, "The private inbox is not configured."],
])("with %j the community is closed, the game plays, and the log names the key once", async (changes, error) => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  host.configure(changes);
  for (let visit = 0; visit < 2; visit++) {
    expect(await statusAndError(await new Visitor().send("/community-api/"))).toEqual([503, error]);
  }
  expect((await new Visitor().send("/")).status).toBe(200);
  expect(log.mock.calls).toEqual([[expect.anything(), expect.stringContaining(`"${Object.keys(changes)[0]}"`)]]);
  expect(log.mock.calls.join()).not.toContain("kkk"); // no key, in whichever line it lies
  log.mockRestore();
});

test("a configuration that can't be read closes the community, and the log says why without its keys", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const file = join(host.site, "..", "config");
  truncateSync(file, 90);
  const [outOfReach, missing] = [join(file, "out-of-reach"), join(host.site, "..", "missing")];
  for (const path of [file, outOfReach, missing]) {
    vi.stubEnv("WF_COMMUNITY_CONFIG", path);
    expect((await new Visitor().send("/community-api/")).status).toBe(503);
  }
  expect(log.mock.calls.map(([, fault]) => fault)).toEqual([
    `${file} can't be read: not valid JSON`,
    onWindows ? `there is no ${outOfReach}` : `${outOfReach} can't be read: ENOTDIR`,
    `there is no ${missing}`,
  ]);
  log.mockRestore();
});

test("a configuration inside the site keeps the community closed, and its keys to itself", async () => {
  host.configure({}, join(host.site, "config"));
  expect((await new Visitor().send("/community-api/")).status).toBe(503);
  linkSync(join(host.site, "config"), join(host.site, "CONFIG~1")); // another name for it, as some file systems have
  for (const path of ["/config", "//%63onfig", "/assets/..%2fconfig", "/CONFIG~1"]) {
    expect((await new Visitor().send(path)).status).toBe(404);
  }

  mkdirSync(join(host.site, "wrackfen-community"));
  host.configure({}, join(host.site, "wrackfen-community", "config"));
  vi.stubEnv("WF_COMMUNITY_CONFIG", ""); // so it's looked for beside the site
  expect((await new Visitor().send("/wrackfen-community/config")).status).toBe(404);
});

test.each([
  ["all files alike", () => 0n, "/", 200],
  ["a file anew at each look", process.hrtime.bigint, "/config", 404],
])("a network drive that numbers %s serves the site, not its configuration", async (_, number, path, status) => {
  host.configure({}, join(host.site, "config"));
  const original = fs.statSync;
  const drive = vi.spyOn(fs, "statSync");
  drive.mockImplementation((file) => Object.assign(original(file, { bigint: true }), { ino: number() }));
  syncBuiltinESMExports();
  onTestFinished(() => {
    drive.mockRestore();
    syncBuiltinESMExports();
  });
  expect((await new Visitor().send(path)).status).toBe(status);
});

test("a site that was unpacked with one date for all files is served, also where a size is the configuration's", async () => {
  const [file, configuration] = [join(host.site, "data.json"), join(host.site, "..", "config")];
  writeFileSync(file, " ".repeat(statSync(configuration).size));
  for (const path of [file, configuration]) utimesSync(path, monday, monday);
  expect((await new Visitor().send("/data.json")).status).toBe(200);
});

test("an address that leads out of the site doesn't tell where the configuration lies", async () => {
  const answerTo = async (path: string) => (await new Visitor().send(path)).text();
  expect(await answerTo("/..%2fconfig")).toBe(await answerTo("/missing"));
});
