import { storedFamily } from '@/platform'
import { kept } from '@/store'
import type { Answer } from './answer'
import { currentUserKey } from './askers'
import { request, type RequestOptions } from './client'
import { serviceUrl, type ServicePrefix } from './environment'
import { messageOf, ReportedError, ServerError } from './errors'
import { showError } from './showError'

interface CallOptions<T> extends RequestOptions {
  /**
   * result: the envelope's `result` (the usual form).
   * body: the reply itself, for the few services without an envelope.
   */
  unwrap?: 'result' | 'body'
  /**
   * Stores the answer on the device and returns the last one when there is no connection. It is stored under the
   * request's parameters. If these change each day, or may change in the next release, pass an object that says what
   * the answer is about.
   */
  lastKnown?: boolean | object
  /** Called at once with the last answer, to show it until the new one arrives. */
  meanwhile?: (known: Answer<T>) => void
}
/** The last answers, by user and question. */
const answers = storedFamily<unknown>('answer:', { in: 'large', until: 'signOut' })

/**
 * The last answer to a question. Earlier releases stored it under all parameters, beginning with those that the
 * question is about.
 */
function lastAnswer(name: string, isWhole: boolean) {
  const earlier = () => answers.names().filter((other) => other.startsWith(`${name.slice(0, -1)},`))
  return answers.of(name).get() ?? (isWhole ? undefined : earlier().map((other) => answers.of(other).get())[0])
}

interface Envelope {
  success?: boolean
  result?: unknown
  error?: { message?: string }
  message?: string
}

function unwrapped(body: unknown, form: CallOptions<unknown>['unwrap']): unknown {
  if (form === 'body') return body
  const reply = body as Envelope
  // Some services return a plain list without an envelope.
  if (Array.isArray(body)) return body
  if (!reply || typeof reply !== 'object') throw new ServerError('服务器返回的内容无法识别', body, 'unknown')
  if (reply.success === false) throw new ServerError(messageOf(reply) || reply.message || '操作失败', body)
  return reply.result
}

type Method = Parameters<typeof request>[0]

/** How long to wait (ms) for an answer of which there is a stored copy. Shorter after a time-out, until an answer arrives. */
const longest = 10_000
let patience = longest

async function ask<T>(
  method: Method,
  service: ServicePrefix | `http${string}`,
  path: string,
  data: unknown,
  options: CallOptions<T> = {},
): Promise<Answer<T>> {
  const address = service.startsWith('http')
    ? service + path
    : serviceUrl(service as ServicePrefix, path, options.signIn?.environment)
  const isWhole = typeof options.lastKnown !== 'object'
  const about = isWhole ? data : options.lastKnown
  const name = `${kept.userId.get()}:${address}${about === undefined ? '' : JSON.stringify(about)}`
  const asker = currentUserKey()
  const memory = options.lastKnown ? answers.of(name) : undefined
  const storedAnswer = memory && lastAnswer(name, isWhole)
  const timeout = storedAnswer === undefined ? options.timeout : Math.min(options.timeout ?? patience, patience)
  if (storedAnswer !== undefined) options.meanwhile?.(storedAnswer as Answer<T>)
  try {
    const reply = await request(method, address, data, {
      ...options,
      timeout,
      quiet: options.quiet || !!options.lastKnown,
    })
    patience = longest
    const result = unwrapped(reply.data, options.unwrap) as Answer<T>
    // After a sign-out the answer must not be stored: the next user would find it.
    if (currentUserKey() === asker) memory?.set(result)
    return result
  } catch (error) {
    if (!options.lastKnown || !(error instanceof ReportedError)) throw error
    if (error.status === 1) patience = 2_000
    if (storedAnswer !== undefined && error.outcome !== 'refused') return storedAnswer as Answer<T>
    // `request` was told to be quiet, so the error is shown here.
    if (!options.quiet) showError(error)
    throw error
  }
}

/**
 * Asks the back end and returns the result, or throws: an error can't be mistaken for a success.
 * `await call.get<User>('basicPort', 'OuManagement/Get', { id })`
 */
export const call = {
  get: <T = unknown>(
    service: ServicePrefix | `http${string}`,
    path: string,
    query?: object,
    options?: CallOptions<T>,
  ) => ask<T>('GET', service, path, query, options),
  post: <T = unknown>(
    service: ServicePrefix | `http${string}`,
    path: string,
    body?: unknown,
    options?: CallOptions<T>,
  ) => ask<T>('POST', service, path, body, options),
  put: <T = unknown>(
    service: ServicePrefix | `http${string}`,
    path: string,
    body?: unknown,
    options?: CallOptions<T>,
  ) => ask<T>('PUT', service, path, body, options),
  delete: <T = unknown>(
    service: ServicePrefix | `http${string}`,
    path: string,
    query?: object,
    options?: CallOptions<T>,
  ) => ask<T>('DELETE', service, path, query, options),
}
