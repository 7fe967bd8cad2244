import { shallowReactive } from 'vue'
import type { Scan } from './keys'

interface Options {
  /** The same code again within this time (ms) is a repeat. */
  antiRepeatWindow: number
  /** A pause (ms) for the screen between two codes. */
  queueDelay: number
  /** How long (ms) the last piece is still heard. The next one waits, since its own sound would be dropped. */
  soundLeft?: () => number
  /** Called as soon as a code arrives: for work that takes time and changes nothing. */
  lookUp?: (scan: Scan) => unknown
  /** Counts a code, with the result of its look-up. */
  consume: (scan: Scan, found: unknown) => unknown
  repeated: (scan: Scan) => void
  failed: (error: unknown, scan: Scan) => void
  /** Called when a code has waited for its result for `patience` ms. */
  late?: (scan: Scan) => void
  /** While this returns true, codes wait. */
  isHeld: () => boolean
}

/** How long a clerk waits for the sound before scanning the piece again. */
const patience = 300

/** This many waiting codes come from a scanner's memory and not from a hand, so they needn't be heard one by one. */
const atOnce = 5

interface Entry {
  scan: Scan
  found?: Promise<unknown>
  /** Whether the look-up has ended, with goods or without. */
  isLookedUp: boolean
  timer: ReturnType<typeof setTimeout>
}

/** A queue for codes from every input: looked up in parallel, and counted one at a time in the order of their arrival. */
export class ScanQueue {
  /** The codes that haven't been counted yet, first the one being handled. */
  readonly waiting: Entry[] = shallowReactive([])
  private last?: Scan
  private busy = false
  private counting?: Entry
  private end = Promise.resolve()
  private idle: (() => void)[] = []

  constructor(private options: Options) {}

  push(scan: Scan) {
    // Measured from the last accepted code, so that a repeat is recognised while the first scan is still waiting.
    const { last } = this
    if (last?.code === scan.code && scan.timestamp - last.timestamp < this.options.antiRepeatWindow) {
      return this.options.repeated(scan)
    }
    this.last = scan
    this.take(scan)
  }

  /** Adds a code that can't be a repeat, such as one that was waiting before a reload. */
  take(scan: Scan) {
    const { lookUp } = this.options
    const found = lookUp && (async () => lookUp(scan))()
    const timer = setTimeout(() => this.options.late?.(scan), patience)
    const entry = { scan, found, isLookedUp: !found, timer }
    this.waiting.push(entry)
    const goOn = () => {
      entry.isLookedUp = true
      void this.run()
    }
    // The error is handled when the code's turn comes.
    if (found) found.then(goOn, goOn)
    else void this.run()
  }

  /** Continues with the waiting codes; to be called when nothing pauses the queue any more. */
  async run() {
    if (this.busy) return
    this.busy = true
    while (this.waiting[0]?.isLookedUp && !this.options.isHeld()) {
      const pause = this.waiting.length < atOnce && this.options.soundLeft?.()
      if (pause) {
        await new Promise((resolve) => setTimeout(resolve, pause))
        // Meanwhile a dialog may have opened, or the page may have closed and dropped its codes.
        continue
      }
      const entry = (this.counting = this.waiting[0])
      this.end = this.count(entry)
      await this.end
      clearTimeout(entry.timer)
      this.waiting.shift()
      this.counting = undefined
      await new Promise((resolve) => setTimeout(resolve, this.options.queueDelay))
    }
    this.busy = false
    if (!this.waiting.length) this.idle.splice(0).forEach((resolve) => resolve())
  }

  private async count({ scan, found }: Entry) {
    try {
      await this.options.consume(scan, found && (await found))
    } catch (error) {
      this.options.failed(error, scan)
    }
  }

  /** Resolves when the code that is being counted has ended, if there is one. */
  counted = () => this.end

  /** Removes waiting codes and returns them. The one that is being counted stays. */
  drop(which: (scan: Scan) => boolean) {
    const dropped = this.waiting.filter((entry) => entry !== this.counting && which(entry.scan))
    for (const entry of dropped) {
      clearTimeout(entry.timer)
      this.waiting.splice(this.waiting.indexOf(entry), 1)
    }
    return dropped.map(({ scan }) => scan)
  }

  /** Resolves when every accepted code has been handled. */
  settled() {
    // Continues, because codes may have waited for a page that was opening and then failed to open.
    void this.run()
    return this.busy || this.waiting.length
      ? new Promise<void>((resolve) => this.idle.push(resolve))
      : Promise.resolve()
  }
}
