interface Options {
  /** Keys closer than this (ms) come from a scanner; a longer gap ends the code. */
  splitThreshold: number
  /** How long (ms) an unfinished code waits for its next key. */
  bufferTimeout: number
  /** A whole code, and when its last key was pressed. */
  code: (code: string, timestamp: number) => void
  /** A burst that was never ended: the scanner doesn't send Enter. */
  unfinished: (text: string) => void
}

type Key = Pick<KeyboardEvent, 'key' | 'timeStamp' | 'shiftKey' | 'ctrlKey' | 'metaKey' | 'altKey'>

/** A timer later than this (ms) comes from a busy screen: keys may still be waiting behind it. */
const late = 50

/**
 * Puts the keys that a scanner "types" together into codes. Gaps are measured by the keys' own time stamps.
 * While an input method is at work the keys are hidden, and the code stands in the field's text instead:
 * the text counts only then, or each character would count twice.
 */
export class KeyReader {
  /** Read from keys. */
  private typed = ''
  /** Read from the field, where it stands until the code ends. */
  private text = ''
  private keys = 0
  private lastKey = 0
  private keyHidden = true
  private timer?: ReturnType<typeof setTimeout>

  constructor(
    private field: { value: string },
    private options: Options,
  ) {}

  /** Answers whether the key belongs to a scanner's burst, and so to nobody else. */
  press(event: Key): boolean {
    const { key, timeStamp } = event
    if (event.ctrlKey || event.metaKey || event.altKey) return false
    this.keyHidden = key === 'Unidentified' || key === 'Process'
    if (key === 'Enter' || key === 'Tab') return this.end(timeStamp)
    if (key.length !== 1 || /\p{Cc}/u.test(key)) return false
    const inBurst = this.follows(timeStamp, 1)
    const letter = /[a-z]/i.test(key)
    this.typed += this.text + (letter ? (event.shiftKey ? key.toUpperCase() : key.toLowerCase()) : key)
    this.text = this.field.value = ''
    return inBurst
  }

  /** An input method names the key only when it is let go. */
  release({ key, timeStamp }: Pick<KeyboardEvent, 'key' | 'timeStamp'>) {
    this.keyHidden = true
    if (key === 'Enter') this.end(timeStamp)
  }

  /** The field's text has changed. */
  input({ timeStamp }: Pick<Event, 'timeStamp'>) {
    if (!this.keyHidden) return void (this.field.value = this.text)
    const added = this.field.value.slice(this.text.length)
    this.follows(timeStamp, added.length)
    // A code that ended just now has taken the field's text with it.
    this.field.value ||= added
    this.text = this.field.value
  }

  /** Forgets what is half typed. */
  reset() {
    clearTimeout(this.timer)
    this.typed = this.text = this.field.value = ''
    this.keys = this.lastKey = 0
  }

  /** Notes keys at this time, and ends the code before them when they come too late to belong to it. */
  private follows(time: number, keys: number) {
    const gap = time - this.lastKey
    if (this.keys && gap > this.options.splitThreshold) this.finish(this.lastKey)
    const inBurst = this.keys > 0 && gap < this.options.splitThreshold
    this.keys += keys
    this.lastKey = time
    this.wait()
    return inBurst
  }

  private end(time: number) {
    if (!this.keys) return false
    // A scanner may take its time for the Enter after a burst, but one slow key is a finger.
    const byHand = this.keys === 1 && time - this.lastKey > this.options.splitThreshold
    if (byHand) this.reset()
    else this.finish(time, 1)
    return !byHand
  }

  /** Hands the code over. A key alone is no burst: somebody types by hand. */
  private finish(time: number, least = 2) {
    const code = this.typed + this.text
    const isCode = this.keys >= least
    this.reset()
    if (isCode) this.options.code(code, time)
  }

  private wait() {
    clearTimeout(this.timer)
    const due = performance.now() + this.options.bufferTimeout
    this.timer = setTimeout(() => {
      if (performance.now() > due + late) return this.wait()
      const left = this.typed + this.text
      this.reset()
      if (left.length > 2) this.options.unfinished(left)
    }, this.options.bufferTimeout)
  }
}
