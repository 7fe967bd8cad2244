import { pipeline, Readable } from 'node:stream'
import type { ReadableStream as NodeStream } from 'node:stream/web'
import { createGzip } from 'node:zlib'

/** The methods that the app uses. */
export const methods = ['GET', 'POST', 'PUT', 'DELETE']

/**
 * The only request headers that are passed on. Others could pretend to be another user, or change the address that was
 * checked.
 */
const requestHeaders = [
  ...['authorization', 'miniauthorization', 'router', 'isapp', 'customerid', 'messagecode', 'env'],
  ...['content-type', 'accept', 'accept-language', 'range'],
]

/** The only answer headers that are passed on. Others could control the browser in the app's name. */
const answerHeaders = [
  // The token of a shopping guide who signs in.
  ...['authorization', 'miniauthorization'],
  ...['content-language', 'date', 'retry-after'],
  // A long file is read in parts.
  ...['accept-ranges', 'content-range'],
]

function copy(names: string[], from: Headers, to: Headers) {
  for (const name of names) if (from.has(name)) to.set(name, from.get(name)!)
}

export function headersFor(request: Request, client: string) {
  const headers = new Headers({ 'X-Forwarded-For': client })
  copy(requestHeaders, request.headers, headers)
  return headers
}

/**
 * Compresses an answer no faster than the device reads it. The queue is limited in bytes. That of `CompressionStream`
 * is limited in chunks, 16,384 of up to 64 KB, so that a few slow devices would fill the memory.
 */
function packed(body: ReadableStream) {
  const zip = createGzip()
  pipeline(Readable.fromWeb(body as NodeStream), zip, () => {})
  return Readable.toWeb(zip, { strategy: new ByteLengthQueuingStrategy({ highWaterMark: 65_536 }) }) as ReadableStream
}

/**
 * Makes sure that an answer is only used as data. It comes from the app's own address, so a page or script that somebody
 * has stored at the gateway could read the user's tokens. It isn't cached either, since devices are shared.
 */
export function answerFor(reply: Response, request: Request) {
  const headers = new Headers({
    'Cache-Control': 'no-store',
    'Content-Type': 'application/octet-stream',
    'Content-Disposition': 'attachment',
    'Content-Security-Policy': "sandbox; default-src 'none'",
    'X-Content-Type-Options': 'nosniff',
  })
  const said = reply.headers.get('content-type') ?? ''
  const [type] = /^(application\/([\w.-]+\+)?json|text\/(json|plain))\b/i.exec(said) ?? []
  const [, charset] = /;\s*charset="?([\w-]+)/i.exec(said) ?? []
  // Drops the rest of the header: browsers go by the last type that it names.
  if (type) headers.set('Content-Type', charset ? `${type}; charset=${charset}` : type)
  copy(answerHeaders, reply.headers, headers)
  // A compressed answer was unpacked, so its length has changed.
  if (!reply.headers.has('content-encoding')) copy(['content-length'], reply.headers, headers)
  // Parts of a file are not compressed, since their length matters, nor are short answers.
  const isLong = reply.status !== 206 && Number(headers.get('content-length') ?? Infinity) >= 1024
  if (!reply.body || !type || !isLong || !/\bgzip\b/i.test(request.headers.get('accept-encoding') ?? ''))
    return new Response(reply.body, { status: reply.status, headers })
  headers.delete('Content-Length')
  headers.set('Content-Encoding', 'gzip')
  return new Response(packed(reply.body), { status: reply.status, headers })
}
