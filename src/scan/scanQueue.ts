export type ScanSource = 'HID_KEYBOARD' | 'PDA_BROADCAST' | 'NATIVE_EVENT' | 'CAMERA_NATIVE' | 'RFID' | 'EXTERNAL'

export interface Scan {
  code: string
  /** When the code arrived, on the clock of `performance.now()`. */
  timestamp: number
  source: ScanSource
  /** What the page's `context` said when the code arrived. */
  context?: unknown
}

interface Options {
  /** The same code again within this time (ms) is a repeat. */
  antiRepeatWindow: number
  /** A breath for the screen between two codes, in ms. */
  queueDelay: number
  consume: (scan: Scan) => unknown
  repeated: (scan: Scan) => void
  failed: (error: unknown, scan: Scan) => void
  /** While it says so, codes wait. */
  held: () => boolean
}

/** Codes from every input in one row: in the order of their arrival, one at a time. */
export class ScanQueue {
  private waiting: Scan[] = []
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
    this.waiting.push(scan)
    void this.run()
  }

  /** Goes on with what waits; to be called when nothing holds the queue any more. */
  async run() {
    if (this.busy) return
    this.busy = true
    while (this.waiting.length && !this.options.held()) {
      const scan = this.waiting.shift()!
      try {
        await this.options.consume(scan)
      } catch (error) {
        this.options.failed(error, scan)
      }
      await new Promise((resolve) => setTimeout(resolve, this.options.queueDelay))
    }
    this.busy = false
    if (!this.waiting.length) this.idle.splice(0).forEach((resolve) => resolve())
  }

  /** Settles when every code taken in has been handled. */
  settled() {
    // They may still wait for a page that could not be opened.
    void this.run()
    return this.busy || this.waiting.length ? new Promise<void>((resolve) => this.idle.push(resolve)) : Promise.resolve()
  }
}
