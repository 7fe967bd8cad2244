/** Why a body was given up, as an HTTP status. */
export class BodyFault extends Error {
  constructor(public status: 408 | 413) {
    super(status === 408 ? 'The device has stopped sending.' : 'The body is too long.')
  }
}

/** A device that sends nothing for so long has gone, or keeps the connection for its own sake. In ms. */
const patience = 20_000

async function soon<T>(answer: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const silence = new Promise<never>((_answer, fail) => {
    timer = setTimeout(() => fail(new BodyFault(408)), patience)
  })
  return Promise.race([answer, silence]).finally(() => clearTimeout(timer))
}

/** The body of a request, piece by piece as it comes: none of it is kept. One that says that it is too long isn't begun. */
export class LimitedBody {
  /** As the device has said; nothing where it doesn't know yet. */
  readonly length: string | null
  readonly stream?: ReadableStream<Uint8Array>
  /** Why the stream has ended early. */
  fault?: BodyFault

  constructor({ headers, body }: Request, most: number) {
    this.length = headers.get('content-length')
    if (Number(this.length) > most) throw new BodyFault(413)
    // Without either of these a request has no body, whatever its stream says.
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
