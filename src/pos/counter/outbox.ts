import { isSameJson } from '@/common'
import { isRefusal } from '@/changes'
import { storedForShop } from '../sale/storedForShop'

/**
 * Messages that another system must get: the till stores them, and sends each again until there is an answer. So calling
 * `send` twice must do no harm; if it returns 'open', there is no answer yet. Messages that aren't ready wait.
 */
export function createOutbox<T>(
  kind: Parameters<typeof storedForShop>[0],
  send: (message: T) => Promise<unknown>,
  isReady: (message: T) => boolean = () => true,
) {
  const storageOfShop = () => storedForShop<T>(kind)
  const underWay = new Map<string, Promise<void>>()

  function change(to: (all: T[]) => T[], storedMessages = storageOfShop()) {
    const messages = to(storedMessages.get() ?? [])
    storedMessages.set(messages.length ? messages : undefined)
  }

  async function attempt(message: T, storedMessages: ReturnType<typeof storageOfShop>) {
    try {
      if ((await send(message)) === 'open') return
    } catch (error) {
      if (!isRefusal(error)) throw error
    }
    change((all) => all.filter((other) => !isSameJson(other, message)), storedMessages)
  }

  /** Sends the matching messages, and throws if one of them gets no answer. Returns the messages that were sent. */
  async function settle(fits: (message: T) => boolean) {
    // An answer may come when another group has signed in.
    const storedMessages = storageOfShop()
    const messages = (storedMessages.get() ?? []).filter(fits)
    const answers = messages.map((message) => {
      const key = JSON.stringify(message)
      const answer = underWay.get(key) ?? attempt(message, storedMessages).finally(() => underWay.delete(key))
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
    /** Stores them, and sends all that are ready. */
    add(...messages: T[]) {
      if (!messages.length) return
      change((all) => [...all.filter((other) => !messages.some((one) => isSameJson(one, other))), ...messages])
      sendAll()
    },
  }
}
