import * as fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ReportedError, ServerError } from '@/api'
import { dialogs } from '@/platform'
import { storage } from '#test/storage'
import { useAttempt, type Found } from './attempt'
import type { Fact } from './facts'
import { isSame, merge } from './merge'
import { useSeen } from './seen'

const t = (_key: string, text: string) => text
beforeEach(() => storage.clear())
afterEach(() => vi.useRealTimers())

/** Each run uses new random cases: a retry would pass without the one that has failed. */
const once = { retry: 0 }

type Way = 'answered' | 'refused' | 'neverArrives' | 'answerLost' | 'late' | 'noResult'
const way = fc.constantFrom<Way>('answered', 'refused', 'neverArrives', 'answerLost', 'late', 'noResult')
const step = fc.oneof(
  {
    weight: 3,
    arbitrary: fc.record({ kind: fc.constant('tap' as const), way, looks: fc.constantFrom(true, true, false) }),
  },
  fc.record({ kind: fc.constant('wait' as const), seconds: fc.constantFrom(5, 70, 118, 130) }),
  fc.constant({ kind: 'reload' as const }),
  fc.constant({ kind: 'colleague' as const }),
)

test('a step that a user means to do once is done once, even after lost answers and reloads', once, async () => {
  await fc.assert(
    fc.asyncProperty(fc.array(step, { maxLength: 14 }), async (steps) => {
      storage.clear()
      vi.useFakeTimers({ toFake: ['Date'], now: 0 })
      vi.spyOn(dialogs, 'alert').mockResolvedValue()
      const there: { id: number; by: string; at: number }[] = []
      let canLook = true
      const arrive = (by: string, after = 0) => there.push({ id: there.length + 1, by, at: Date.now() + after })
      const now = () => there.filter(({ at }) => at <= Date.now())
      const open = () =>
        useAttempt<{ known: number[] }, number>({
          name: 'test',
          t,
          async find({ known }): Promise<Found<number>> {
            if (!canLook) throw new TypeError('Failed to fetch')
            const found = now().find(({ id, by }) => by === 'me' && !known.includes(id))
            return found ? { result: found.id } : 'missing'
          },
        })
      let page = open()
      let isDone = false
      for (const action of steps) {
        if (isDone) break
        if (action.kind === 'wait') vi.setSystemTime(Date.now() + action.seconds * 1000)
        else if (action.kind === 'reload') page = open()
        else if (action.kind === 'colleague') arrive('colleague')
        else {
          canLook = action.looks
          const before = () => ({ known: now().map(({ id }) => id) })
          const earlier = page.open.value
          const made = await page.run(before, async () => {
            if (action.way === 'refused') throw new ServerError('不行')
            // A late request arrives within two minutes, or never.
            if (action.way !== 'neverArrives') arrive('me', action.way === 'late' ? 119_000 : 0)
            if (action.way === 'noResult') return (undefined as unknown as { id: number }).id
            if (action.way !== 'answered') throw new ReportedError('网络连接异常', 'unknown', 0)
            return there.length
          })
          // The user reads that it is done, either way.
          isDone = !!made || (!!earlier && !page.open.value && now().some(({ by }) => by === 'me'))
        }
      }
      vi.setSystemTime(Date.now() + 200_000)
      const own = now().filter(({ by }) => by === 'me').length
      expect(own).toBeLessThanOrEqual(1)
      if (isDone) expect(own).toBe(1)
    }),
    { numRuns: 500 },
  )
})

const fields = ['name', 'phone', 'province', 'city', 'roles'] as const
type Edited = Record<string, unknown>
const together = [['province', 'city']]
const edits = fc.record(
  {
    name: fc.constantFrom('a', 'b', 'c'),
    phone: fc.constantFrom('1', '2'),
    area: fc.constantFrom(['浙江', '杭州'], ['浙江', '宁波'], ['上海', '上海']),
    roles: fc.subarray([1, 2, 3]),
  },
  { requiredKeys: [] },
)
const edited = (record: Edited, { area, ...others }: { area?: readonly string[] } & Edited): Edited => ({
  ...record,
  ...others,
  ...(area && { province: area[0], city: area[1] }),
})

test("two users of one record don't undo each other's changes, and cities stay in their province", once, () => {
  fc.assert(
    fc.property(edits, edits, fc.boolean(), (first, second, takesTheirs) => {
      const base = { name: 'a', phone: '1', province: '浙江', city: '杭州', roles: [1], unknown: 'x' }
      const [mine, now] = [edited(base, first), { ...edited(base, second), unknown: 'y' }] as [Edited, Edited]
      const { conflicts } = merge(base as Edited, mine, now, together)
      const { record } = merge(base as Edited, mine, now, together, takesTheirs ? conflicts.flat() : [])
      expect(record.unknown).toBe('y')
      expect([
        ['浙江', '杭州'],
        ['浙江', '宁波'],
        ['上海', '上海'],
      ]).toContainEqual([record.province, record.city])
      for (const field of fields) {
        const [isMine, isTheirs] = [mine, now].map((one) => !isSame(one[field], base[field]))
        const isAsked = conflicts.flat().includes(field)
        if (!isTheirs && isMine && !isAsked) expect(record[field]).toEqual(mine[field])
        if (!isMine && !isAsked) expect(record[field]).toEqual(now[field])
      }
      // A role that a colleague has taken away doesn't come back, and one that the colleague has given stays.
      const [had, theirs, result] = [base.roles, now.roles as number[], record.roles as number[]]
      for (const role of [1, 2, 3]) {
        if (had.includes(role) && !theirs.includes(role)) expect(result).not.toContain(role)
        if (!had.includes(role) && theirs.includes(role)) expect(result).toContain(role)
      }
    }),
    { numRuns: 1000 },
  )
})

const record = fc.record({ qty: fc.integer({ min: 1, max: 3 }), remark: fc.constantFrom('', 'a') })
const act = fc.oneof(
  fc.record({ kind: fc.constant('colleague' as const), to: record }),
  fc.record({ kind: fc.constant('save' as const), remark: fc.constantFrom('', 'a', 'b') }),
  fc.record({ kind: fc.constant('pass' as const), says: fc.boolean() }),
)

test("a user is asked before they pass a bill whose latest changes they haven't read", once, async () => {
  await fc.assert(
    fc.asyncProperty(fc.array(act, { maxLength: 10 }), async (acts) => {
      type Bill = { qty: number; remark: string }
      const factsOf = (bill: Bill): Fact[] =>
        Object.entries(bill).map(([key, value]) => ({ key, label: key, text: String(value) }))
      let bill: Bill = { qty: 1, remark: '' }
      /** All values that were shown or typed. */
      let known = { ...bill }
      let asked: string | undefined
      let answer = false
      vi.spyOn(dialogs, 'confirm').mockImplementation(async (what) => {
        asked = (what as { content: string }).content
        return answer
      })
      const seen = useSeen(factsOf)
      seen.show(bill)
      for (const one of acts) {
        if (one.kind === 'colleague') bill = one.to
        if (one.kind === 'save') {
          const typed = { ...known, remark: one.remark }
          const sent = { ...bill, remark: one.remark }
          seen.noteSave({ typed, sent, now: sent })
          ;[bill, known] = [sent, typed]
        }
        if (one.kind === 'pass') {
          ;[asked, answer] = [undefined, one.says]
          const isPassed = await seen.accepts(bill, '审核', t)
          const isKnown = isSame(known, bill)
          expect(asked === undefined).toBe(isKnown)
          expect(isPassed).toBe(isKnown || one.says)
          if (isPassed) known = { ...bill }
        }
      }
    }),
    { numRuns: 500 },
  )
})
