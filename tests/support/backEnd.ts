import { vi } from 'vitest'

export interface Sent {
  /** The service and method, such as "OuManagement/GetWithCurrentUser", or the whole path if there is no service. */
  name: string
  url: URL
  method: string
  headers: Record<string, string>
  /** The fields that were sent, in the body or in the query. */
  fields: Record<string, unknown>
  body: unknown
}

/** A reply that is not a result: a refusal, a lost connection, or a response without the usual envelope. */
class Special {
  constructor(readonly reply: () => Response | Promise<Response>) {}
}

/** The real timer, since a test may have a clock of its own. */
const later = globalThis.setTimeout

const json = (body: unknown, status = 200) =>
  new Response(JSON.stringify(body), { status, headers: { 'content-type': 'application/json' } })

export const refused = (message: string, status = 400, code?: number) =>
  new Special(() => json({ success: false, result: null, error: { code, message } }, status))
export const noConnection = () => new Special(() => Promise.reject(new TypeError('no connection')))
export const plain = (body: unknown, status = 200) => new Special(() => json(body, status))

/** The back end's replies, by "Service/Method". Each is a result, or a function that returns the result for a request. */
export type Replies = Record<string, unknown>

function fieldsOf(url: URL, body: unknown): Record<string, unknown> {
  const query = Object.fromEntries(
    [...url.searchParams].map(([name]) => {
      const values = url.searchParams.getAll(name)
      return [name, values.length > 1 ? values : values[0]]
    }),
  )
  return Array.isArray(body) ? query : { ...query, ...(body as object) }
}

const givenUp = (signal?: AbortSignal | null) =>
  new Promise<never>((_answer, fail) =>
    signal?.addEventListener('abort', () => fail(new DOMException('given up', 'AbortError'))),
  )

/** Answers requests for which there is no reply. */
export type Others = (url: URL, init: RequestInit) => Response | Promise<Response>

const notFound: Others = ({ pathname }) => json({ success: false, error: { message: `no reply for ${pathname}` } }, 404)

/** Replaces the back end. An address without a reply returns 404, as the real back end would, unless `others` handles it. */
export function playBackEnd(replies: Replies, others = notFound) {
  const requests: Sent[] = []
  const open = new Set<Promise<unknown>>()
  function fetch(address: string, init: RequestInit = {}) {
    const reply = Promise.race([answer(address, init), givenUp(init.signal)])
    open.add(reply)
    const end = () => open.delete(reply)
    reply.then(end, end)
    return reply
  }
  vi.stubGlobal('fetch', fetch)
  async function answer(address: string, init: RequestInit) {
    const url = new URL(address, 'http://app.test')
    const raw = init.body instanceof Blob && /json/.test(init.body.type) ? await init.body.text() : init.body
    const body =
      typeof raw === 'string' ? JSON.parse(raw) : raw instanceof URLSearchParams ? Object.fromEntries(raw) : raw
    const name = /\/([^/]+\/[^/]+)$/.exec(url.pathname)?.[1] ?? url.pathname
    const sent: Sent = {
      name,
      url,
      method: init.method ?? 'GET',
      headers: { ...(init.headers as Record<string, string>) },
      fields: fieldsOf(url, body),
      body,
    }
    requests.push(sent)
    const key = name in replies ? name : url.pathname
    if (!(key in replies)) return others(url, { ...init, body: raw })
    const reply =
      typeof replies[key] === 'function' ? await (replies[key] as (sent: Sent) => unknown)(sent) : replies[key]
    return reply instanceof Special ? reply.reply() : json({ success: true, result: reply ?? null })
  }
  return {
    requests,
    replies,
    /** Whether a page waits for an answer. */
    isAsked: () => open.size > 0,
    /** Answers the remaining requests of a closed page, except those that never get an answer. */
    async finish() {
      vi.stubGlobal('fetch', fetch)
      let rounds = 20
      do await new Promise((resolve) => later(resolve, 2))
      while (open.size && rounds--)
    },
    /** The fields of every request to this service method, in order. */
    sent: (name: string) => requests.filter((request) => request.name === name).map((request) => request.fields),
  }
}
