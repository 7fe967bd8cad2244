/** Thrown when some copies of a paper weren't printed. The next attempt prints only these. */
export class CopiesLeft extends Error {
  constructor(
    message: string,
    readonly copies: number,
  ) {
    super(message)
  }
}
