import { setTimeout as pause } from 'node:timers/promises'
import type { MiddlewareHandler } from 'hono'

/** Simulates a normal connection: "200-600" ms for an answer, half of them before the request is handled. */
export const simulateConnection =
  (times: string): MiddlewareHandler =>
  async (_, next) => {
    const [least, most = least] = times.split('-').map(Number)
    const half = (least + Math.random() * (most - least)) / 2
    await pause(half)
    await next()
    await pause(half)
  }
