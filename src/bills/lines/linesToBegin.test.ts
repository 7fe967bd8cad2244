import { expect, test } from 'vitest'
import type { BillLine } from '../line'
import { linesToBegin } from './linesToBegin'

const all = Array.from({ length: 120 }, (_, id) => ({ id }) as BillLine)
const fetchLines = async (_id: number, skip: number) => ({
  items: all.slice(skip, skip + 50),
  totalCount: 120,
  totalQty: 120,
})

test('a bill that is saved whole begins with all its lines, others with a page', async () => {
  expect((await linesToBegin({ fetchLines }, 1)).items).toHaveLength(50)
  expect((await linesToBegin({ fetchLines, merge: (line) => line }, 1)).items).toEqual(all)
})

test('such a bill is not opened without some of its lines', async () => {
  const short = async (id: number, skip: number) => ({ ...(await fetchLines(id, skip)), totalCount: 121 })
  await expect(linesToBegin({ fetchLines: short, merge: (line) => line }, 1)).rejects.toThrow('1 lines')
})
