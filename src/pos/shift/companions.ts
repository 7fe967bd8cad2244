import type { Text } from '@/api'
import { shownToast, toast } from '@/platform'
import { useTillTexts } from '../counter/texts'

/** Something that a till does beside its sale, for as long as it is open. */
export interface Companion {
  /** What a cashier misses when it fails; without a name, nobody is told. */
  name?: Text
  /** Returns a function to stop it, if the end of `life` isn't enough. */
  start: (life: AbortSignal) => unknown
}

const minute = 60_000
const longestPause = 10 * minute

/** Names of what has failed in this moment, for one message: a new toast would take the place of the last. */
const failedNames = new Set<string>()
function showFailed() {
  // Messages about the sale go first.
  if (shownToast.now) return void setTimeout(showFailed, 500)
  const names = [...failedNames].join('、')
  failedNames.clear()
  toast(useTillTexts()('besideFailed', '{0}暂时不可用，稍后自动重试', names))
}
function noteFailed(name: Text) {
  if (!failedNames.size) setTimeout(showFailed, 500)
  failedNames.add(useTillTexts()(...name))
}

function begin({ name, start }: Companion, tillSignal: AbortSignal) {
  let pause = minute
  let hasFailed = false
  async function attempt() {
    const controller = new AbortController()
    const end = () => controller.abort()
    tillSignal.addEventListener('abort', end)
    try {
      const stop = await start(controller.signal)
      if (typeof stop !== 'function') return
      const stopSafely = () => {
        try {
          stop()
        } catch (error) {
          console.warn('not stopped', name?.[1], error)
        }
      }
      if (tillSignal.aborted) stopSafely()
      else tillSignal.addEventListener('abort', stopSafely)
    } catch (error) {
      end()
      tillSignal.removeEventListener('abort', end)
      if (tillSignal.aborted) return
      console.warn('not started', name?.[1], error)
      if (name && !hasFailed) noteFailed(name)
      hasFailed = true
      const timer = setTimeout(attempt, pause)
      tillSignal.addEventListener('abort', () => clearTimeout(timer))
      pause = Math.min(2 * pause, longestPause)
    }
  }
  void attempt()
}

/**
 * Starts everything that runs beside the sale. None of it can close the till or delay another: a failure is reported once,
 * and retried until it succeeds or the till is left. Returns a function that stops them all.
 */
export function startBeside(companions: Companion[]) {
  const controller = new AbortController()
  for (const companion of companions) begin(companion, controller.signal)
  return () => controller.abort()
}
