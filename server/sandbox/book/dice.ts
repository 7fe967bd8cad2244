/** Random numbers that are always the same for the same seeds. */
export class Dice {
  private state: number

  constructor(one: number, two = 0, three = 0) {
    this.state = Math.imul(one + 1, 0x9e3779b1) ^ Math.imul(two + 1, 0x85ebca6b) ^ Math.imul(three + 1, 0xc2b2ae35)
  }

  /** From 0 to just below 1. */
  next() {
    this.state = (this.state + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.state ^ (this.state >>> 15), this.state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296
  }

  roll(sides: number) {
    return Math.floor(this.next() * sides)
  }

  /** A number below `sides`; low ones are more frequent. */
  oftenLittle(sides: number) {
    const thrown = this.next()
    return Math.floor(thrown * thrown * sides)
  }
}
