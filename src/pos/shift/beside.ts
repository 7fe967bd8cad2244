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
const failed = new Set<string>()
function showFailed() {
  // Messages about the sale go first.
  if (shownToast.now) return void setTimeout(showFailed, 500)
  const names = [...failed].join('、')
  failed.clear()
  toast(useTillTexts()('besideFailed', '{0}暂时不可用，稍后自动重试', names))
}
function noteFailed(name: Text) {
  if (!failed.size) setTimeout(showFailed, 500)
  failed.add(useTillTexts()(...name))
}

function begin({ name, start }: Companion, till: AbortSignal) {
  let pause = minute
  let hasFailed = false
  async function attempt() {
    const own = new AbortController()
    const end = () => own.abort()
    till.addEventListener('abort', end)
    try {
      const stop = await start(own.signal)
      if (typeof stop !== 'function') return
      const stopSafely = () => {
        try {
          stop()
        } catch (error) {
          console.warn('not stopped', name?.[1], error)
        }
      }
      if (till.aborted) stopSafely()
      else till.addEventListener('abort', stopSafely)
    } catch (error) {
      end()
      till.removeEventListener('abort', end)
      if (till.aborted) return
      console.warn('not started', name?.[1], error)
      if (name && !hasFailed) noteFailed(name)
      hasFailed = true
      const timer = setTimeout(attempt, pause)
      till.addEventListener('abort', () => clearTimeout(timer))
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
  const till = new AbortController()
  for (const companion of companions) begin(companion, till.signal)
  return () => till.abort()
}
