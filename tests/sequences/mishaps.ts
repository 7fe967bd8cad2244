import { expect, test } from 'vitest'
import { Disk, openWindow, useDriver } from '#test/localDatabase'
import { ifPossible, type Name } from '../walks/hands'
import { Clerk } from './clerk'
import type { Way } from './pairs'

/** Some work, from its first page to its last step. */
export interface Task {
  route: string
  /** The requests of the work that change something, in any order. Each of them fails once. */
  requests: string[]
  /** The steps of the work. Each is repeated until its condition is met, in the books or on the page. */
  steps: [until: (who: Clerk) => unknown, ...Way[]][]
  /** The outcome of the work. */
  result: (who: Clerk) => unknown
}

export const tap =
  (name?: Name, css?: string): Way =>
  (who) =>
    who.tap(name, css)

const refusal = { success: false, result: null, error: { message: '现在不允许' } }
const mishaps = {
  'is refused': async () => Response.json(refusal, { status: 400 }),
  'never arrives': () => Promise.reject(new TypeError('gone')),
  'gets no answer': async (ask: () => Promise<Response>) => {
    await ask()
    throw new TypeError('gone')
  },
}

/** Confirms any dialog. */
const yes = (who: Clerk) => who.answer('.dialog-mask button:last-of-type')

async function work(task: Task, isHit: (path: string) => boolean, mishap?: keyof typeof mishaps) {
  let disk = new Disk()
  const who = await Clerk.begin({
    route: task.route,
    chain: '',
    storage: { CurrentShop: { stockId: 21, stockName: '人民路店仓' }, deviceId: 'D1' },
    async forget() {
      disk = disk.afterCrash()
      const driver = openWindow(disk)
      useDriver(driver)
      // Opens the database in advance, since nothing else on the page takes real time.
      await driver.run('first', [])
    },
  })
  try {
    let isMet = false
    who.meets = (path, ask) => {
      if (isMet || !isHit(path)) return ask()
      isMet = true
      return mishap ? mishaps[mishap](ask) : ask()
    }
    for (const [at, [isDone, ...ways]] of task.steps.entries()) {
      for (let tries = 0; !(await isDone(who)); tries++) {
        if (tries === 5) return `doesn't get beyond step ${at + 1}: ${document.body.textContent!.slice(-300)}`
        // Waits for requests that may still arrive.
        if (tries > 1) for (let moments = 0; moments < 90; moments++) await who.calm()
        for (const way of ways) {
          await ifPossible(way(who))
          await yes(who)
        }
      }
    }
    return isMet ? task.result(who) : 'no such request'
  } finally {
    await who.end()
  }
}

/** Lets each request fail once, in each possible way, while the user continues. The outcome must always be the same. */
export function sameAfterMishaps(name: string, task: Task) {
  test.each(task.requests)(`${name}: %s may go wrong`, async (request) => {
    const isHit = (path: string) => path.endsWith(`/${request}`)
    const plain = await work(task, isHit)
    expect(plain).toEqual(expect.any(Object))
    for (const mishap of Object.keys(mishaps) as (keyof typeof mishaps)[])
      expect(await work(task, isHit, mishap), mishap).toEqual(plain)
  })
}
