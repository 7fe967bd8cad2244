import { expect, test } from 'vitest'
import type { BillLine } from './line'
import { linesFrom } from './linesFrom'
import { linesToBegin } from './allLines'
import { moreLines } from './moreLines'

const line = (id: number) => ({ id }) as BillLine
const all = Array.from({ length: 120 }, (_, index) => line(index + 1))
const pageOf = async (lines: BillLine[], skip: number) => ({
  items: lines.slice(skip, skip + 50),
  totalCount: lines.length,
  totalQty: lines.length,
})
const fetchLines = (_id: number, skip: number) => pageOf(all, skip)
const savedWhole = { merge: (one: BillLine) => one }
const ids = (lines: BillLine[]) => lines.map(({ id }) => id)

test('a bill that is saved as a whole begins with all its lines, and others with the first page', async () => {
  expect((await linesToBegin({ fetchLines }, 1)).items).toHaveLength(50)
  expect((await linesToBegin({ fetchLines, savedWhole }, 1)).items).toEqual(all)
})

test.each([120, 100])("%i lines are all loaded when the service doesn't count them", async (length) => {
  const uncounted = async (_id: number, skip: number) => {
    const { items } = await pageOf(all.slice(0, length), skip)
    return { ...linesFrom({ items }, { skipCount: skip }), totalQty: length }
  }
  expect(await linesToBegin({ fetchLines: uncounted, savedWhole }, 1)).toMatchObject({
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

test("a bill that is saved as a whole doesn't open when some of its lines are missing", async () => {
  const short = async (id: number, skip: number) => ({ ...(await fetchLines(id, skip)), totalCount: 121 })
  await expect(linesToBegin({ fetchLines: short, savedWhole }, 1)).rejects.toThrow('1 lines')
})

test.each([
  ['takes some off', all.slice(3)],
  ['puts some on top', [line(201), line(202), ...all]],
  ['puts one on top and takes the last off', [line(201), ...all.slice(0, -1)]],
])('no line is doubled or missing when a colleague %s while the bill loads', async (_case, changed) => {
  let asked = 0
  const moving = (_id: number, skip: number) => pageOf(asked++ ? changed : all, skip)
  expect(ids((await linesToBegin({ fetchLines: moving, savedWhole }, 1)).items)).toEqual(ids(changed))

  const typed = { ...all[10], rowStatus: 'upd' as const }
  let bill = { id: 1, lines: all.slice(0, 50).map((one) => (one.id === typed.id ? typed : one)), totalCount: 120 }
  while (bill.lines.length < bill.totalCount) {
    const { items, totalCount } = await moreLines({ fetchLines: moving }, bill)
    bill = { id: 1, lines: items, totalCount }
  }
  expect(ids(bill.lines)).toEqual(ids(changed))
  expect(bill.lines).toContain(typed)
})
