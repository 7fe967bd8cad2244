import { expect, test } from 'vitest'
import type { BillLine } from './line'
import { linesFrom } from './linesFrom'
import { linesToBegin } from './linesToBegin'
import { moreLines } from './moreLines'

const line = (id: number) => ({ id }) as BillLine
const all = Array.from({ length: 120 }, (_, index) => line(index + 1))
const pageOf = async (lines: BillLine[], skip: number) => ({
  items: lines.slice(skip, skip + 50),
  totalCount: lines.length,
  totalQty: lines.length,
})
const fetchLines = (_id: number, skip: number) => pageOf(all, skip)
const whole = { merge: (one: BillLine) => one }
const ids = (lines: BillLine[]) => lines.map(({ id }) => id)

test('a bill that is saved whole begins with all its lines, others with a page', async () => {
  expect((await linesToBegin({ fetchLines }, 1)).items).toHaveLength(50)
  expect((await linesToBegin({ fetchLines, whole }, 1)).items).toEqual(all)
})

test.each([120, 100])('where nobody counts %i lines, they end with a page that lacks some', async (length) => {
  const uncounted = async (_id: number, skip: number) => {
    const { items } = await pageOf(all.slice(0, length), skip)
    return { ...linesFrom({ items }, { skipCount: skip }), totalQty: length }
  }
  expect(await linesToBegin({ fetchLines: uncounted, whole }, 1)).toMatchObject({
    items: { length },
    totalCount: length,
  })
  let bill = { id: 1, lines: all.slice(0, 50), totalCount: Infinity }
  while (bill.lines.length < bill.totalCount) {
    const { items, totalCount } = await moreLines({ fetchLines: uncounted }, bill)
    bill = { id: 1, lines: items, totalCount }
  }
  expect(ids(bill.lines)).toEqual(ids(all.slice(0, length)))
})

test('such a bill is not opened without some of its lines', async () => {
  const short = async (id: number, skip: number) => ({ ...(await fetchLines(id, skip)), totalCount: 121 })
  await expect(linesToBegin({ fetchLines: short, whole }, 1)).rejects.toThrow('1 lines')
})

test.each([
  ['takes some off', all.slice(3)],
  ['puts some on top', [line(201), line(202), ...all]],
  ['puts one on top and takes the last off', [line(201), ...all.slice(0, -1)]],
])('a colleague who %s while a bill is read leaves no line twice or out', async (_case, changed) => {
  let asked = 0
  const moving = (_id: number, skip: number) => pageOf(asked++ ? changed : all, skip)
  expect(ids((await linesToBegin({ fetchLines: moving, whole }, 1)).items)).toEqual(ids(changed))

  const typed = { ...all[10], rowStatus: 'upd' as const }
  let bill = { id: 1, lines: all.slice(0, 50).map((one) => (one.id === typed.id ? typed : one)), totalCount: 120 }
  while (bill.lines.length < bill.totalCount) {
    const { items, totalCount } = await moreLines({ fetchLines: moving }, bill)
    bill = { id: 1, lines: items, totalCount }
  }
  expect(ids(bill.lines)).toEqual(ids(changed))
  expect(bill.lines).toContain(typed)
})
