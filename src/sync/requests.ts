import { ReportedError } from '@/api'
import { dialogs, events } from '@/platform'

/** Thrown to end a download that was paused or cancelled. No message is needed. */
export const stopped = () => new DOMException('The download was stopped', 'AbortError')

const newToken = (signal: AbortSignal) =>
  new Promise<void>((resolve, reject) => {
    const stop = events.on('TOKEN_UPDATED', () => {
      stop()
      resolve()
    })
    signal.addEventListener('abort', () => {
      stop()
      reject(stopped())
    })
  })

/** Sends a request of a download. It is repeated once when there is no answer, and waits while the user has to sign in again. */
export async function withRetry<T>(signal: AbortSignal, request: () => Promise<T>): Promise<T> {
  for (let tries = 1; ; tries++) {
    if (signal.aborted) throw stopped()
    try {
      return await request()
    } catch (error) {
      if (signal.aborted || !(error instanceof ReportedError)) throw error
      if (error.status === 401) await newToken(signal)
      else if (tries < 2) await new Promise((resolve) => setTimeout(resolve, 1000))
      else throw error
    }
  }
}

let openQuestion: Promise<boolean> | undefined

/** Asks the user only once for all kinds that fail while the question is open. */
export async function askContinue() {
  openQuestion ??= dialogs
    .confirm({ title: '提示', content: '获取数据失败, 是否继续？' })
    .finally(() => (openQuestion = undefined))
  if (!(await openQuestion)) throw stopped()
}
