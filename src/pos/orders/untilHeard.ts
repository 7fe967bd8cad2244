import { ReportedError } from '@/api'
import { isOpen } from '@/changes'
import { storedFamily } from '@/platform'
import { till } from '../sale/sale'

const pause = 60_000

/**
 * What another system must hear of an order: the counter keeps it, and says it again until there is an answer. So `tell`
 * may do no harm by being called twice. What isn't ready yet waits.
 */
export function untilHeard<T>(
  name: `${string}:`,
  tell: (news: T) => Promise<unknown>,
  isReady: (news: T) => boolean = () => true,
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

  async function say(news: T, own: ReturnType<typeof ofCounter>) {
    if (!isReady(news) || underWay.some((other) => isSame(other, news))) return
    underWay.push(news)
    try {
      await tell(news)
    } catch (error) {
      if (isOpen(error) || error instanceof ReportedError) return
    } finally {
      underWay.splice(underWay.indexOf(news), 1)
    }
    change((all) => all.filter((other) => !isSame(other, news)), own)
  }

  function sayAll() {
    const own = ofCounter()
    own.get()?.forEach((news) => void say(news, own))
  }

  return {
    change,
    sayAll,
    add: (news: T[]) =>
      news.length && change((all) => [...all.filter((other) => !news.some((one) => isSame(one, other))), ...news]),
    /** For as long as a till is open. */
    follow() {
      sayAll()
      const timer = setInterval(sayAll, pause)
      return () => clearInterval(timer)
    },
  }
}
