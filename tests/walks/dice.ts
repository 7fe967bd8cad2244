/** Random numbers that follow from a seed, the step's number and its name: a step that draws more of them doesn't change the others. */
export class Dice {
  private state: number
  constructor(seed: number, step: number, name = '') {
    this.state = (Math.imul(seed, 0x9e3779b1) ^ Math.imul(step + 1, 0x85ebca6b)) >>> 0
    for (const letter of name) this.state = Math.imul(this.state ^ letter.charCodeAt(0), 0x01000193) >>> 0
    this.throw()
  }

  /** From 0 up to, but without, 1. */
  throw() {
    this.state = (this.state + 0x6d2b79f5) >>> 0
    let mixed = Math.imul(this.state ^ (this.state >>> 15), 1 | this.state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
  number = (from: number, to: number) => from + Math.floor(this.throw() * (to - from + 1))
  pick = <T>(choices: readonly T[]) => choices[Math.floor(this.throw() * choices.length)]
  chance = (of: number) => this.throw() < of
}
