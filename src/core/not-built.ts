/** Stands in for a rule that is still to be written and gives its harmless answer; search for it to see what is left. */
export function notBuilt(name: string): void;
export function notBuilt<Answer>(name: string, answer: Answer): Answer;
export function notBuilt(_name: string, answer?: unknown): unknown {
  return answer;
}
