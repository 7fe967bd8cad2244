import { accounts } from './people'
import { shops } from './shops'

/**
 * The data of the demo retailer. It is the same at each start, so that journeys find what they expect.
 * A service keeps what only it needs with `keep`.
 */
export function createWorld() {
  const kept = new Map<string, unknown>()
  const codes = new Map<string, string>()
  return {
    group: { groupId: 1, groupCode: 'demo.com', groupName: '示范零售', ouId: 3, ouCode: 'DEMO', ouName: '示范零售' },
    accounts: accounts(),
    shops: shops(),

    /** A part of the world, which is made when it is first needed. */
    keep<T>(name: string, make: () => T): T {
      if (!kept.has(name)) kept.set(name, make())
      return kept.get(name) as T
    },

    /** Sends no real text message, so the code is always 1234. */
    sendCode(phone: string) {
      codes.set(phone, '1234')
      console.log(`sandbox: 验证码 1234 → ${phone}`)
    },
    takeCode: (phone: string, code: string) => codes.get(phone) === code && codes.delete(phone),
  }
}

export type World = ReturnType<typeof createWorld>
