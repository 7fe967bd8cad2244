/** Why reading a body was stopped, as an HTTP status. */
export class BodyFault extends Error {
  constructor(public status: 408 | 413) {
    super(status === 408 ? 'The device has stopped sending.' : 'The body is too long.')
  }
}

/** A device that sends less than this within `patience` has lost its connection, or keeps it open on purpose. */
const leastBytes = 10 * 1024
/** In ms. Only the time that this server spends waiting for the device counts. */
const patience = 20_000
/**
 * The gateway is only called once this much of a body has arrived, or all of it, so that strangers can't use up its
 * connections for free.
 */
const readAhead = 16 * 1024

async function within<T>(time: number, answer: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const silence = new Promise<never>((_answer, fail) => {
    timer = setTimeout(() => fail(new BodyFault(408)), time)
  })
  return Promise.race([answer, silence]).finally(() => clearTimeout(timer))
}

/** Streams the body of a request without storing it, and stops at the limit. A too long `Content-Length` is refused at once. */
export class LimitedBody {
  /** The `Content-Length`, if the device has sent one. */
  readonly length: string | null
  readonly stream?: ReadableStream<Uint8Array>
  /** Ends once enough of the body has come to call the gateway. */
  readonly begun: Promise<void>
  /** Why the stream was stopped. */
  fault?: BodyFault

  /** `comes` is called for each chunk that arrives. */
  constructor(
    { headers, body }: Request,
    maxBytes: number,
    private comes: () => void = () => {},
  ) {
    this.length = headers.get('content-length')
    if (Number(this.length) > maxBytes) throw new BodyFault(413)
    let markBegun = () => {}
    this.begun = new Promise((resolve) => (markBegun = resolve))
    // Without these headers a request has no body, even if there is a stream.
    const isEmpty = this.length ? this.length === '0' : !headers.has('transfer-encoding')
    if (body && !isEmpty) this.stream = this.limited(body, maxBytes, markBegun)
    else markBegun()
  }

  private limited(body: ReadableStream<Uint8Array>, maxBytes: number, markBegun: () => void) {
    const reader = body.getReader()
    let size = 0
    // The bytes received since the device was last known to send, and how long this server has waited for them.
    let [recentBytes, waitedMs] = [0, 0]
    return new ReadableStream<Uint8Array>(
      {
        pull: async (controller) => {
          try {
            const waitStart = performance.now()
            const { done, value } = await within(patience - waitedMs, reader.read())
            if (done) {
              markBegun()
              return controller.close()
            }
            size += value.length
            if (size > maxBytes) throw new BodyFault(413)
            recentBytes += value.length
            this.comes()
            waitedMs += performance.now() - waitStart
            if (recentBytes >= leastBytes) [recentBytes, waitedMs] = [0, 0]
            if (size >= readAhead) markBegun()
            controller.enqueue(value)
          } catch (error) {
            if (error instanceof BodyFault) this.fault = error
            markBegun()
            void reader.cancel().catch(() => {})
            throw error
          }
        },
        cancel: (reason) => reader.cancel(reason),
      },
      new ByteLengthQueuingStrategy({ highWaterMark: readAhead }),
    )
  }
}
