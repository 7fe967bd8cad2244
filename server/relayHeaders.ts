/** What the app asks with. */
export const methods = ['GET', 'POST', 'PUT', 'DELETE']

/**
 * All that a gateway learns of a request beside its content. In others anybody could claim to be somebody else, or ask
 * for another address than the one that was looked at.
 */
const requestHeaders = [
  ...['authorization', 'miniauthorization', 'router', 'isapp', 'customerid', 'messagecode', 'env'],
  ...['content-type', 'accept', 'accept-language', 'range'],
]

/** What the app may learn of an answer beside its content. Others could steer the browser on the app's own address. */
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
 * Answers come from the app's own address. Data is all that the app wants of them: as a page or a script, a file that
 * somebody has stored at the gateway could read the user's tokens. The browser keeps none of it for the device's next
 * user.
 */
export function answerFor(reply: Response) {
  const headers = new Headers({
    'Cache-Control': 'no-store',
    'Content-Type': 'application/octet-stream',
    'Content-Disposition': 'attachment',
    'Content-Security-Policy': "sandbox; default-src 'none'",
    'X-Content-Type-Options': 'nosniff',
  })
  const type = reply.headers.get('content-type') ?? ''
  if (/^(application\/([\w.-]+\+)?json|text\/(json|plain))\b/i.test(type)) headers.set('Content-Type', type)
  copy(answerHeaders, reply.headers, headers)
  // What came compressed has been opened, and is longer now.
  if (!reply.headers.has('content-encoding')) copy(['content-length'], reply.headers, headers)
  return new Response(reply.body, { status: reply.status, headers })
}
