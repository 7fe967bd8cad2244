import { config, ServerError, socketAddress } from '@/api'
import { longestRequest, openSocket } from '@/platform'

/** The outcome of a submission. */
export interface Result {
  isSuccess?: boolean
  result?: string
  billCode?: string
}

const recordSeparator = '\u001e'
/** The time limit for connecting (ms), since a sleeping network reports no error. */
const connectTimeout = 15_000
const unknownOutcome = () => new ServerError('操作失败', undefined, 'unknown')

/** A refusal in the format of the services. */
const failure = (error: unknown) => ({ isSuccess: false, result: String(error || '操作失败') })

type Message = { type?: number; target?: string; error?: string; arguments?: unknown[] } | unknown[] | null

/** The results that a message of the hub brings. One that closes the connection brings none. */
function resultsIn(message: Message): unknown[] {
  if (!message || typeof message !== 'object') return [message]
  if (Array.isArray(message)) return message.flat(Infinity)
  const { type, target, error } = message
  if (!Object.keys(message).length) return []
  if (type === 6 || type === 3) return error ? [failure(error)] : []
  if (type === 7) throw unknownOutcome()
  if (type !== 1) return [message]
  if (target && !target.includes('CreateComplete')) return []
  return message.arguments?.length ? message.arguments.flat(Infinity) : [failure(error)]
}

function hubAddress() {
  const { ip = '', inventoryPort } = config().base
  return socketAddress(`${ip}${inventoryPort}/hubs/bills`)
}

/** Listens for the end of long work. It must be open before the work is asked for. */
export async function listenToHub() {
  const socket = openSocket(hubAddress())
  let timer: ReturnType<typeof setTimeout> | undefined
  await new Promise<void>((resolve, fail) => {
    socket.onopen = () => resolve()
    socket.onerror = () => fail(new Error('WebSocket connection failed'))
    socket.onclose = () => fail(new Error('WebSocket connection closed'))
    timer = setTimeout(() => {
      fail(new Error('WebSocket connection failed'))
      socket.close()
    }, connectTimeout)
  }).finally(() => clearTimeout(timer))

  const result = new Promise<Result>((resolve, fail) => {
    const timer = setTimeout(() => fail(unknownOutcome()), longestRequest)
    let unfinishedText = ''
    socket.onerror = socket.onclose = () => {
      clearTimeout(timer)
      fail(unknownOutcome())
    }
    socket.onmessage = ({ data }) => {
      const texts = (unfinishedText + data).split(recordSeparator)
      unfinishedText = texts.pop()!
      try {
        const found = texts
          .filter(Boolean)
          .flatMap((text) => resultsIn(JSON.parse(text)))
          .find((each) => each && typeof each === 'object')
        if (found) resolve((found as { model?: Result }).model ?? (found as Result))
      } catch (error) {
        fail(error)
      }
    }
  })
  // Nobody waits for the result until the work has been taken on. Without this line an earlier error would be reported as
  // unhandled.
  result.catch(() => {})
  socket.send(JSON.stringify({ protocol: 'json', version: 1 }) + recordSeparator)
  return { result, close: () => socket.close() }
}
