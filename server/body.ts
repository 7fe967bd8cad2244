/** Why reading a body was stopped, as an HTTP status. */
export class BodyFault extends Error {
  constructor(public status: 408 | 413) {
    super(status === 408 ? 'The device has stopped sending.' : 'The body is too long.')
  }
}

/** After so many ms without data the device is gone, or keeps the connection open on purpose. */
const patience = 20_000

async function soon<T>(answer: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const silence = new Promise<never>((_answer, fail) => {
    timer = setTimeout(() => fail(new BodyFault(408)), patience)
  })
  return Promise.race([answer, silence]).finally(() => clearTimeout(timer))
}

/** Streams the body of a request without storing it, and stops at the limit. A too long `Content-Length` is refused at once. */
export class LimitedBody {
  /** The `Content-Length`, if the device has sent one. */
  readonly length: string | null
  readonly stream?: ReadableStream<Uint8Array>
  /** Why the stream was stopped. */
  fault?: BodyFault

  constructor({ headers, body }: Request, most: number) {
    this.length = headers.get('content-length')
    if (Number(this.length) > most) throw new BodyFault(413)
    // Without these headers a request has no body, even if there is a stream.
    const isEmpty = this.length ? this.length === '0' : !headers.has('transfer-encoding')
    if (body && !isEmpty) this.stream = this.limited(body, most)
  }

  private limited(body: ReadableStream<Uint8Array>, most: number) {
    const reader = body.getReader()
    let size = 0
    return new ReadableStream<Uint8Array>({
      pull: async (controller) => {
        try {
          const { done, value } = await soon(reader.read())
          if (done) return controller.close()
          size += value.length
          if (size > most) throw new BodyFault(413)
          controller.enqueue(value)
        } catch (error) {
          if (error instanceof BodyFault) this.fault = error
          void reader.cancel().catch(() => {})
          throw error
        }
      },
      cancel: (reason) => reader.cancel(reason),
    })
  }
}
