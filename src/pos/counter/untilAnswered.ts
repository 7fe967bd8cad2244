import { isSameJson } from '@/common'
import { isRefusal } from '@/changes'
import { ofShop } from '../sale/ofShop'

/**
 * What another system must know or do: the till keeps it, and sends it again until there is an answer. So `send` may do
 * no harm by being called twice; 'open' from it is no answer yet. What isn't ready waits.
 */
export function untilAnswered<T>(
  kind: Parameters<typeof ofShop>[0],
  send: (message: T) => Promise<unknown>,
  isReady: (message: T) => boolean = () => true,
) {
  const kept = () => ofShop<T>(kind)
  const underWay = new Map<string, Promise<void>>()

  function change(to: (all: T[]) => T[], own = kept()) {
    const left = to(own.get() ?? [])
    own.set(left.length ? left : undefined)
  }

  async function attempt(message: T, own: ReturnType<typeof kept>) {
    try {
      if ((await send(message)) === 'open') return
    } catch (error) {
      if (!isRefusal(error)) throw error
    }
    change((all) => all.filter((other) => !isSameJson(other, message)), own)
  }

  /** Sends those that fit, and throws when one of them gets no answer. Answers which they were. */
  async function settle(fits: (message: T) => boolean) {
    // An answer may come when another group has signed in.
    const own = kept()
    const messages = (own.get() ?? []).filter(fits)
    const answers = messages.map((message) => {
      const key = JSON.stringify(message)
      const answer = underWay.get(key) ?? attempt(message, own).finally(() => underWay.delete(key))
      underWay.set(key, answer)
      return answer
    })
    await Promise.all(answers)
    return messages
  }
  const sendAll = () => void settle(isReady).catch(() => {})

  return {
    change,
    settle,
    sendAll,
    /** Notes them, and sends all that are ready. */
    add(...messages: T[]) {
      if (!messages.length) return
      change((all) => [...all.filter((other) => !messages.some((one) => isSameJson(one, other))), ...messages])
      sendAll()
    },
  }
}
