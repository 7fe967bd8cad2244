import { DbError, driverFrom } from './driver'
import type { Answer, Question } from './worker'

interface Waiting {
  resolve: (result: unknown) => void
  reject: (error: DbError) => void
}

const callsById = new Map<number, Waiting>()
let worker: Worker | undefined
let lastId = 0

function start() {
  const started = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' })
  started.addEventListener('message', ({ data }: MessageEvent<Answer>) => {
    const { resolve, reject } = callsById.get(data.id)!
    callsById.delete(data.id)
    if (data.error) reject(new DbError(data.error.code, data.error.details))
    else resolve(data.result)
  })
  started.addEventListener('error', () => {
    // The worker's code didn't load. The next call starts another one.
    started.terminate()
    worker = undefined
    for (const { reject } of callsById.values()) reject(new DbError('failed', '本地数据库无法启动，请检查网络后重试'))
    callsById.clear()
  })
  return started
}

/** The browser's SQLite, in a worker that is started by the first call. */
export const browserDriver = driverFrom((call, args) => {
  if (!navigator.locks) return Promise.reject(new DbError('unsupported'))
  return new Promise((resolve, reject) => {
    callsById.set(++lastId, { resolve, reject })
    worker ??= start()
    worker.postMessage({ id: lastId, call, args } satisfies Question)
  })
})
