import type { CommunityReceipt, CommunityResult } from "../community/protocol";
import { consume, type Database, query, transaction } from "./database";
import type { TicketInput } from "./fields";
import { randomHex, sha256 } from "./identity";

const day = 86_400; // s
const hour = 3600; // s
const dailyLimits = { score: { guest: 10, ip: 30 }, ticket: { guest: 3, ip: 10 } } as const;
const hourlyWrites = 300;

/** Who submits: the guest over months, the peer for one day. */
export interface Visitor {
  guest: string;
  peer: string;
}

function countWrite(database: Database, kind: keyof typeof dailyLimits, { guest, peer }: Visitor, now: number): void {
  consume(database, `${kind}-guest:${guest}`, dailyLimits[kind].guest, day, now);
  consume(database, `${kind}-ip:${peer}`, dailyLimits[kind].ip, day, now);
  consume(database, "all-writes", hourlyWrites, hour, now);
}

/** The same result of the same guest is one score, however often it comes. */
export function saveScore(
  database: Database,
  visitor: Visitor,
  nickname: string,
  result: CommunityResult,
  now: number,
): Promise<CommunityReceipt> {
  const fingerprint = sha256(JSON.stringify(result));
  return transaction(database, () => {
    const [stored] = query<CommunityReceipt>(
      database,
      "SELECT id AS receipt, status FROM scores WHERE guest = ? AND fingerprint = ?",
      [visitor.guest, fingerprint],
    );
    if (stored) return stored;
    countWrite(database, "score", visitor, now);
    const receipt = randomHex(8);
    const { difficulty, district, score, kills, rescued, seconds, wave, won } = result;
    query(
      database,
      `INSERT INTO scores (id, guest, fingerprint, nickname, difficulty, district, score, kills, rescued, seconds, wave,
        won, created) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      // biome-ignore format: in the order of the columns
      [receipt, visitor.guest, fingerprint, nickname, difficulty, district, score, kills, rescued, seconds, wave, Number(won), now],
    );
    return { receipt, status: "pending" };
  });
}

/** The same request id is one message. Only its sender knows it, and his cookie may have been lost with the first reply. */
export function saveTicket(
  database: Database,
  visitor: Visitor,
  ticket: TicketInput,
  now: number,
): Promise<CommunityReceipt> {
  const { category, message, email, requestId } = ticket;
  return transaction(database, () => {
    const [stored] = query<{ id: string }>(database, "SELECT id FROM tickets WHERE request_id = ?", [requestId]);
    if (stored) return { receipt: stored.id, status: "received" };
    countWrite(database, "ticket", visitor, now);
    const receipt = randomHex(8);
    query(
      database,
      "INSERT INTO tickets (id, guest, request_id, category, message, email, created) VALUES (?, ?, ?, ?, ?, ?, ?)",
      [receipt, visitor.guest, requestId, category, message, email, now],
    );
    return { receipt, status: "received" };
  });
}
