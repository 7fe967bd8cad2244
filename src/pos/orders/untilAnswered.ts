import { ReportedError } from '@/api'
import { isOpen } from '@/changes'
import { storedFamily } from '@/platform'
import { till } from '../sale/sale'

const pause = 60_000

/**
 * What another system must know of an order: the counter keeps it, and sends it again until there is an answer. So `send`
 * may do no harm by being called twice. What isn't ready yet waits.
 */
export function untilAnswered<T>(
  name: `${string}:`,
  send: (message: T) => Promise<unknown>,
  isReady: (message: T) => boolean = () => true,
) {
  const kept = storedFamily<T[]>(name, { in: 'large', until: 'removed' })
  /** An answer may come when another group has signed in. */
  const ofCounter = () => kept.of(String(till().counterId)).here()
  const isSame = (one: T, other: T) => JSON.stringify(one) === JSON.stringify(other)
  const underWay: T[] = []

  function change(to: (all: T[]) => T[], own = ofCounter()) {
    const left = to(own.get() ?? [])
    own.set(left.length ? left : undefined)
  }

  async function attempt(message: T, own: ReturnType<typeof ofCounter>) {
    if (!isReady(message) || underWay.some((other) => isSame(other, message))) return
    underWay.push(message)
    try {
      await send(message)
    } catch (error) {
      if (isOpen(error) || error instanceof ReportedError) return
    } finally {
      underWay.splice(underWay.indexOf(message), 1)
    }
    change((all) => all.filter((other) => !isSame(other, message)), own)
  }

  function sendAll() {
    const own = ofCounter()
    own.get()?.forEach((message) => void attempt(message, own))
  }

  return {
    change,
    sendAll,
    add: (messages: T[]) =>
      messages.length &&
      change((all) => [...all.filter((other) => !messages.some((one) => isSame(one, other))), ...messages]),
    /** For as long as a till is open. */
    follow() {
      sendAll()
      const timer = setInterval(sendAll, pause)
      return () => clearInterval(timer)
    },
  }
}
