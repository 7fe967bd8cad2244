import { beforeEach, expect, test } from 'vitest'
import { createServer } from '../../app'
import { signIn, type Ask } from '../testing'
import { stock } from '../engine/stock'

let server: ReturnType<typeof createServer>
let office: Ask
let manager: Ask

beforeEach(async () => {
  server = createServer({})
  office = await signIn(server, 'office')
  manager = await signIn(server, 'manager')
})

interface Row {
  skuId: number
  batchNo: string
  barCode: string
  qty: number
}

const lying = (stockId: number, { skuId }: Row) => stock(server.sandbox!.world).qty(stockId, skuId)
const rowsOf = ({ items, pagedResultDtoList }: any) => items ?? pagedResultDtoList.items // eslint-disable-line @typescript-eslint/no-explicit-any -- lists answer in either form
const today = new Date().toISOString().slice(0, 10)
const lastWeek = new Date(Date.now() - 6 * 86_400_000).toISOString().slice(0, 10)

test('a transfer is received as it was counted, once, with its batches and the codes of its pieces', async () => {
  const service = 'invenhub:InvMoveInoutManagement'
  const asked = { routeName: 'transferOutOfStock', businessStatus: [3], inStockId: [21], outCheckTimeStart: lastWeek, outCheckTimeEnd: today, maxResultCount: 999 }
  const bills = rowsOf(await manager(`${service}/QueryMoveInoutData`, asked))
  const bill = bills.find(({ outQty }: { outQty: number }) => outQty === 13)
  const read = async (): Promise<Row[]> => rowsOf(await manager(`${service}/QueryScanDtl`, { id: bill.id, isOnlyDiff: 'false', skipCount: '0', maxResultCount: '300' }, 'GET'))
  const [shirt, ring, cream, newerCream] = await read()
  expect([cream.skuId === newerCream.skuId, cream.qty, newerCream.qty]).toEqual([true, 3, 4])
  const before = [shirt, ring, cream].map((line) => lying(21, line))

  const codes = ['000101', '000102'].map((piece) => ring.barCode + piece)
  const submit = (...skuQtyList: object[]) => manager(`${service}/CreateByScan`, { sourceId: bill.id, isEffective: true, skuQtyList })
  expect(await submit({ ...shirt, qty: 5 })).toMatchObject({ isSuccess: false, result: '不能超过调拨出库数量' })
  // Without its code nobody knows which piece has come.
  expect(await submit(ring)).toMatchObject({ isSuccess: false })
  const counted = [{ ...shirt, qty: 3 }, { ...ring, productUniqueCodes: codes }, cream, newerCream]
  expect(await submit(...counted)).toMatchObject({ isSuccess: true, billCode: bill.billCode })
  expect([shirt, ring, cream].map((line, index) => lying(21, line) - before[index])).toEqual([3, 2, 7])
  expect(await submit(...counted)).toMatchObject({ isSuccess: false })
  expect((await read()).map(({ qty }) => qty)).toEqual([0, 0, 0, 0])
})

test.each([
  ['invenhub:InvMovereqManagement', 'QueryData', { businessStatus: [1], outStockId: [20] }, 20, -1],
  ['invenhub:InvOtherOutReqManagement', 'QueryDataPage', { businessStatus: [1], outStockId: [21] }, 21, -1],
  ['invenhub:InvOtherInReqManagement', 'QueryDataPage', { businessStatus: 1, inStockId: [21] }, 21, 1],
] as const)('%s: two clerks book what is left, and no piece more', async (service, query, asked, stockId, sign) => {
  const bill = rowsOf(await office(`${service}/${query}`, { ...asked, checkTimeStart: lastWeek, checkTimeEnd: today, maxResultCount: 999 })).at(-1)
  const read = async (): Promise<Row[]> => rowsOf(await office(`${service}/QueryScanDtl`, { id: bill.id, skipCount: 0, maxResultCount: 300 }))
  const submit = (...skuQtyList: object[]) => office(`${service}/CreateByScan`, { sourceId: bill.id, isEffective: true, skuQtyList })
  const [first, second] = await read()
  const before = lying(stockId, first)
  expect(await submit({ ...first, qty: 1 })).toMatchObject({ isSuccess: true, billCode: expect.any(String) })
  expect(await submit(first, second)).toMatchObject({ isSuccess: false, result: `数量大于来源单剩余数量${first.qty - 1}，请调整` })
  const [left] = await read()
  expect(left.qty).toBe(first.qty - 1)
  expect(await submit(left, second)).toMatchObject({ isSuccess: true, result: '' })
  expect(lying(stockId, first)).toBe(before + sign * first.qty)
})
