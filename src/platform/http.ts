import { jsonBody } from './json'
import { longestRequest } from './longestRequest'
import { sendWithProgress } from './sendWithProgress'

export interface HttpRequest {
  method: 'GET' | 'POST' | 'PUT' | 'DELETE'
  url: string
  headers?: Record<string, string>
  /** Text and forms are sent as they are, anything else as JSON. */
  body?: unknown
  /** In ms: `longestRequest` at most. */
  timeout?: number
  signal?: AbortSignal
  /** Called with the percentage of the body that has been sent. */
  progress?: (percent: number) => void
  /** Returns a successful answer as an unparsed Blob, for answers that would freeze the screen. */
  unread?: boolean
  /** For answers with thousands of rows. They are parsed piece by piece, so that the screen stays responsive. */
  long?: boolean
}

export interface HttpReply {
  /** The HTTP status; 0 without a connection, 1 after a time-out, -1 when the caller aborted. */
  status: number
  /** Parsed when it is JSON, else its text; a Blob with `unread`. */
  data: unknown
  headers: Headers
}

const isRaw = (body: unknown): body is BodyInit =>
  typeof body === 'string' || body instanceof FormData || body instanceof URLSearchParams || body instanceof Blob

const piece = 100_000
/** Decoding Chinese text is the slowest part of reading an answer on old terminals. */
async function textInPieces(reply: Response) {
  const file = await reply.blob()
  const decoder = new TextDecoder()
  let text = ''
  for (let from = 0; from < file.size; from += piece)
    text += decoder.decode(await file.slice(from, from + piece).arrayBuffer(), { stream: true })
  return text + decoder.decode()
}

async function content(reply: Response, isLong?: boolean): Promise<unknown> {
  const text = await (isLong ? textInPieces(reply) : reply.text())
  if (!/json/i.test(reply.headers.get('content-type') ?? '')) return text
  try {
    return text && JSON.parse(text)
  } catch {
    return text
  }
}

/** Sends one request. It never throws, but returns errors in the status. */
export async function send(request: HttpRequest): Promise<HttpReply> {
  const stop = new AbortController()
  let hasTimedOut = false
  let timer: ReturnType<typeof setTimeout> | undefined
  function startTimer() {
    clearTimeout(timer)
    timer = setTimeout(() => {
      hasTimedOut = true
      stop.abort()
    }, request.timeout ?? longestRequest)
  }
  startTimer()
  /** A file may take as long as the connection needs, provided that it makes progress. */
  const onProgress = (percent: number) => {
    startTimer()
    request.progress!(percent)
  }
  const cancel = () => stop.abort()
  request.signal?.addEventListener('abort', cancel)
  const headers: Record<string, string> = { ...request.headers }
  let body: BodyInit | undefined
  if (request.body !== undefined) {
    body = isRaw(request.body) ? request.body : jsonBody(request.body)
    if (!isRaw(request.body)) headers['Content-Type'] = 'application/json'
  }
  try {
    // Not cached, so that the next user of this device can't find the answer.
    const init: RequestInit = { method: request.method, headers, body, signal: stop.signal, cache: 'no-store' }
    const reply = await (request.progress ? sendWithProgress(request.url, init, onProgress) : fetch(request.url, init))
    return {
      status: reply.status,
      data: await (request.unread && reply.ok ? reply.blob() : content(reply, request.long)),
      headers: reply.headers,
    }
  } catch {
    const status = hasTimedOut ? 1 : request.signal?.aborted ? -1 : 0
    return { status, data: '', headers: new Headers() }
  } finally {
    clearTimeout(timer)
    request.signal?.removeEventListener('abort', cancel)
  }
}

/** Downloads a file and reports the percentage received. */
export async function download(url: string, progress: (percent: number) => void, signal?: AbortSignal): Promise<Blob> {
  const reply = await fetch(url, { cache: 'no-store', signal })
  if (!reply.ok || !reply.body) throw new DOMException(`HTTP ${reply.status}`, 'NetworkError')
  const total = Number(reply.headers.get('content-length'))
  const reader = reply.body.getReader()
  const parts: BlobPart[] = []
  let received = 0
  for (;;) {
    const { done, value } = await reader.read()
    if (done) break
    parts.push(value)
    received += value.length
    if (total) progress(Math.min(100, Math.floor((received / total) * 100)))
  }
  return new Blob(parts, { type: reply.headers.get('content-type') ?? '' })
}
