/** The server's one way to refuse: a status, and a sentence for the player. */
export class CommunityError extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message);
  }
}

export function fail(status: number, message: string): never {
  throw new CommunityError(status, message);
}
