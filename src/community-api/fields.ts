import isEmail from "validator/lib/isEmail.js";
import {
  communityLimits,
  isLengthIn,
  isNicknameForm,
  isPlausibleResult,
  type ScoreSubmission,
  type TicketSubmission,
  ticketCategories,
  trimmed,
} from "../community/protocol";
import { fail } from "./refusal";

/** Control characters, and halves of characters. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is looked for
const forbidden = /[\u0000-\u0008\u000b\u000c\u000e-\u001f\u007f\p{Surrogate}]/u;
const linkOrTag = /https?:\/\/|www\.|<[^>]*>/i;
const requestForm = /^[0-9a-f-]{36}$/;

function textField(value: unknown, bounds: readonly [number, number]): string {
  if (typeof value !== "string" || forbidden.test(value)) fail(422, "Please enter plain text.");
  const text = trimmed(value);
  if (!isLengthIn(text, bounds)) fail(422, "One of the fields is too short or too long.");
  return text;
}

/** What a form says, without the two fields that only tell people from programs. */
type Content<Form extends ScoreSubmission | TicketSubmission> = Omit<Form, "token" | "website">;
export type TicketInput = Content<TicketSubmission>;

/** Exactly the result's own fields, in the order in which its fingerprint is taken. */
export function scoreInput(body: Record<string, unknown>): Content<ScoreSubmission> {
  const nickname = textField(body.nickname, communityLimits.nickname);
  if (!isNicknameForm(nickname)) fail(422, "Use letters, numbers, spaces or simple punctuation for your nickname.");
  if (!isPlausibleResult(body.result)) fail(422, "That mission result is not valid.");
  const { difficulty, district, score, kills, rescued, seconds, wave, won } = body.result;
  return { nickname, result: { difficulty, district, score, kills, rescued, seconds, wave, won } };
}

export function ticketInput(body: Record<string, unknown>): TicketInput {
  const category =
    ticketCategories.find((choice) => choice === body.category) ?? fail(422, "Choose a message category.");
  const message = textField(body.message, communityLimits.message);
  const email = textField(body.email ?? "", communityLimits.email);
  if (email && !isEmail(email)) fail(422, "Please check the reply email address.");
  if (linkOrTag.test(message)) fail(422, "Please send plain text without links or attachments.");
  const { requestId } = body;
  if (typeof requestId !== "string" || !requestForm.test(requestId)) fail(422, "Please reopen the message form.");
  return { category, message, email, requestId };
}

/** People never see this field, so whatever fills it is no person. */
export function isTrapped({ website }: Record<string, unknown>): boolean {
  return website !== undefined && website !== null && website !== "";
}
