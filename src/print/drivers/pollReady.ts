import type { ReadyAnswer } from './plugIns'

export const isReady = ({ code }: { code?: number | string } = {}) => Number(code) === 1

/** Asks up to `times` times whether the printer is ready. Also gives up on a printer that never answers. */
export function pollReady(ask: (answer: ReadyAnswer) => void, { times = 20, every = 1000 } = {}) {
  return new Promise<boolean>((resolve) => {
    let attempts = 0
    const end = (ready: boolean) => {
      clearInterval(timer)
      resolve(ready)
    }
    const timer = setInterval(() => {
      // The last request gets as much time for its answer as the others.
      if (attempts++ >= times) return end(false)
      ask((reply) => isReady(reply) && end(true))
    }, every)
  })
}
