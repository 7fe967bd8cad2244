import type { ReadyAnswer } from './plugIns'

export const isReady = ({ code }: { code?: number | string } = {}) => Number(code) === 1

/** Asks until the printer is ready, so many times. One that never answers is given up as well. */
export function pollReady(ask: (answer: ReadyAnswer) => void, { times = 20, every = 1000 } = {}) {
  return new Promise<boolean>((resolve) => {
    let asked = 0
    const end = (ready: boolean) => {
      clearInterval(timer)
      resolve(ready)
    }
    const timer = setInterval(() => {
      // The last answer gets as long as the others.
      if (asked++ >= times) return end(false)
      ask((reply) => isReady(reply) && end(true))
    }, every)
  })
}
