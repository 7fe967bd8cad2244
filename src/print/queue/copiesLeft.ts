/** Some copies of a paper didn't come out: the next try prints these alone. */
export class CopiesLeft extends Error {
  constructor(
    message: string,
    readonly copies: number,
  ) {
    super(message)
  }
}
