import { shallowReactive } from 'vue'
import type { Scan } from './keys'

interface Options {
  /** The same code again within this time (ms) is a repeat. */
  antiRepeatWindow: number
  /** A breath for the screen between two codes, in ms. */
  queueDelay: number
  /** Begins as soon as a code arrives: what takes time and changes nothing. */
  lookUp?: (scan: Scan) => unknown
  /** Counts a code, with what was found for it. */
  consume: (scan: Scan, found: unknown) => unknown
  repeated: (scan: Scan) => void
  failed: (error: unknown, scan: Scan) => void
  /** A code has had no answer for `patience` ms. */
  late?: (scan: Scan) => void
  /** While it says so, codes wait. */
  held: () => boolean
}

/** How long a clerk waits for the sound before he scans the piece again. */
const patience = 300

interface Entry {
  scan: Scan
  found?: Promise<unknown>
  timer: ReturnType<typeof setTimeout>
}

/** Codes from every input in one row: looked up side by side, and counted one at a time in the order of their arrival. */
export class ScanQueue {
  /** Those that have not been counted yet, the one at work first. */
  readonly waiting: Entry[] = shallowReactive([])
  private last?: Scan
  private busy = false
  private idle: (() => void)[] = []

  constructor(private options: Options) {}

  push(scan: Scan) {
    // Measured from the last code taken in, so that a repeat is known while its first copy still waits.
    const { last } = this
    if (last?.code === scan.code && scan.timestamp - last.timestamp < this.options.antiRepeatWindow) {
      return this.options.repeated(scan)
    }
    this.last = scan
    this.take(scan)
  }

  /** Takes a code that is certainly a piece of its own, as one that waited before a reload. */
  take(scan: Scan) {
    const { lookUp } = this.options
    const found = lookUp && (async () => lookUp(scan))()
    // It is told when its turn comes.
    found?.catch(() => {})
    const timer = setTimeout(() => this.options.late?.(scan), patience)
    this.waiting.push({ scan, found, timer })
    void this.run()
  }

  /** Goes on with what waits; to be called when nothing holds the queue any more. */
  async run() {
    if (this.busy) return
    this.busy = true
    while (this.waiting.length && !this.options.held()) {
      const { scan, found, timer } = this.waiting[0]
      try {
        await this.options.consume(scan, found && (await found))
      } catch (error) {
        this.options.failed(error, scan)
      }
      clearTimeout(timer)
      this.waiting.shift()
      await new Promise((resolve) => setTimeout(resolve, this.options.queueDelay))
    }
    this.busy = false
    if (!this.waiting.length) this.idle.splice(0).forEach((resolve) => resolve())
  }

  /** Settles when every code taken in has been handled. */
  settled() {
    // They may still wait for a page that could not be opened.
    void this.run()
    return this.busy || this.waiting.length
      ? new Promise<void>((resolve) => this.idle.push(resolve))
      : Promise.resolve()
  }
}
