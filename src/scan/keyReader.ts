interface Options {
  /** Keys closer together than this (ms) come from a scanner; a longer gap ends the code. */
  splitThreshold: number
  /** How long (ms) an unfinished code waits for its next key. */
  bufferTimeout: number
  /** Called with a complete code, and the time of its last key. */
  code: (code: string, timestamp: number) => void
  /** Called after a burst of keys without a final Enter, which means that the scanner isn't set up to send it. */
  unfinished: (text: string) => void
}

type Key = Pick<KeyboardEvent, 'key' | 'timeStamp' | 'shiftKey' | 'ctrlKey' | 'metaKey' | 'altKey'> & { code?: string }

/** The characters of these keys without and with Shift. Scanners use the layout of a US keyboard. */
const marks = { Minus: '-_', Equal: '=+', Comma: ',<', Period: '.>', Slash: '/?', Semicolon: ';:', Space: '  ' }
const aboveDigits = ')!@#$%^&*('

/**
 * The character of a key. On a PC an input method hides the character, since it turns the code into words, but the
 * event still names the key.
 */
export function keyOf({ key, code = '', shiftKey }: Pick<Key, 'key' | 'code' | 'shiftKey'>) {
  if (key !== 'Process') return key
  if (code === 'Tab') return code
  // Some scanners press the keypad's Enter.
  if (code.endsWith('Enter')) return 'Enter'
  const sign = /^(?:Key|Digit)(.)$/.exec(code)?.[1]
  if (sign) return (shiftKey && aboveDigits[Number(sign)]) || sign
  return marks[code as keyof typeof marks]?.[shiftKey ? 1 : 0] ?? key
}

/** A timer that is later than this (ms) means that the screen was busy: keys may still be waiting. */
const late = 50

/**
 * Combines the keys that a scanner "types" into codes. Gaps are measured by the keys' own time stamps.
 * While an input method is active the keys are hidden, and the code is in the field's text instead: only then is the text
 * used, or each character would count twice.
 */
export class KeyReader {
  /** The part of the code that was read from keys. */
  private typed = ''
  /** The part of the code that was read from the field, where the text stays until the code is complete. */
  private text = ''
  private keys = 0
  private lastKey = 0
  private keyHidden = true
  private timer?: ReturnType<typeof setTimeout>

  constructor(
    private field: { value: string },
    private options: Options,
  ) {}

  /** Returns whether the key belongs to a scanner's burst, so that nothing else should handle it. */
  press(event: Key): boolean {
    const { timeStamp } = event
    const key = keyOf(event)
    if (event.ctrlKey || event.metaKey || event.altKey) return false
    this.keyHidden = key === 'Unidentified' || key === 'Process'
    if (key === 'Enter' || key === 'Tab') return this.finish(timeStamp)
    if (key.length !== 1 || /\p{Cc}/u.test(key)) return false
    const inBurst = this.follows(timeStamp, 1)
    const letter = /[a-z]/i.test(key)
    this.typed += this.text + (letter ? (event.shiftKey ? key.toUpperCase() : key.toLowerCase()) : key)
    this.text = this.field.value = ''
    return inBurst
  }

  /** With an input method, the key is only known when it is released. */
  release({ key, timeStamp }: Pick<KeyboardEvent, 'key' | 'timeStamp'>) {
    this.keyHidden = true
    if (key === 'Enter') this.finish(timeStamp)
  }

  /** Called when the field's text has changed. */
  input({ timeStamp }: Pick<Event, 'timeStamp'>) {
    if (!this.keyHidden) return void (this.field.value = this.text)
    const added = this.field.value.slice(this.text.length)
    this.follows(timeStamp, added.length)
    // The code that has just ended included the field's text, which was then cleared.
    this.field.value ||= added
    this.text = this.field.value
  }

  /** Forgets an incomplete code. */
  reset() {
    clearTimeout(this.timer)
    this.typed = this.text = this.field.value = ''
    this.keys = this.lastKey = 0
  }

  /** Notes that keys arrived at this time. If they are too late to belong to the previous code, that is ended first. */
  private follows(time: number, keys: number) {
    const gap = time - this.lastKey
    if (this.keys && gap > this.options.splitThreshold) this.finish(this.lastKey)
    const inBurst = this.keys > 0 && gap < this.options.splitThreshold
    this.keys += keys
    this.lastKey = time
    this.wait()
    return inBurst
  }

  /** Passes the code on, and returns whether there was one. A single key isn't a code: somebody is typing by hand. */
  private finish(time: number) {
    const code = this.typed + this.text
    const isCode = this.keys > 1
    this.reset()
    if (isCode) this.options.code(code, time)
    return isCode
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
