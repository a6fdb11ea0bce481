import { type Database, query } from "./database";
import { fail } from "./refusal";

export interface StoredScore {
  id: string;
  nickname: string;
  difficulty: string;
  district: number;
  score: number;
  kills: number;
  rescued: number;
  seconds: number;
  wave: number;
  created: number;
  status: string;
}

export interface StoredTicket {
  id: string;
  category: string;
  message: string;
  email: string;
  created: number;
  status: string;
}

const receiptForm = /^[0-9a-f]{16}$/;
const listed = 100;

const steps = new Map([
  ["approve", "UPDATE scores SET status = 'approved' WHERE id = ? AND status = 'pending'"],
  ["delete-score", "DELETE FROM scores WHERE id = ?"],
  ["resolve", "UPDATE tickets SET status = 'resolved' WHERE id = ?"],
  ["delete-ticket", "DELETE FROM tickets WHERE id = ?"],
]);

/** An item that has gone meanwhile is no error. */
export function moderate(database: Database, action: string, id: string): void {
  if (!receiptForm.test(id)) fail(422, "Choose an existing item.");
  query(database, steps.get(action) ?? fail(422, "Unknown moderation action."), [id]);
}

export function newestScores(database: Database, status: string): StoredScore[] {
  return query(
    database,
    `SELECT id, nickname, difficulty, district, score, kills, rescued, seconds, wave, created, status FROM scores
      WHERE status = ? ORDER BY created DESC LIMIT ${listed}`,
    [status],
  );
}

export function newestTickets(database: Database): StoredTicket[] {
  return query(
    database,
    `SELECT id, category, message, email, created, status FROM tickets ORDER BY created DESC LIMIT ${listed}`,
  );
}
