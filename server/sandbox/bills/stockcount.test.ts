import { beforeEach, expect, test } from 'vitest'
import { createServer } from '../../app'
import { billsOf, newBill } from '../engine/bills'
import { resolveCode } from '../engine/codes'
import type { Bill } from '../engine/kind'
import { stock } from '../engine/stock'
import type { World } from '../world'
import { goods } from '../world/goods'
import { accounts } from '../world/people'
import { stockcount } from './stockcount'
import { takePage } from './countSubmission'

/* Pieces with codes of their own: a coat is one coat, however often it is counted. */

const shop = 21
let world: World
let skuId: number
let codes: string[]
let bill: Bill

beforeEach(() => {
  ;({ world } = createServer({}).sandbox!)
  const here = goods(world).uniqueCodes.filter((code) => code.stockId === shop && code.inventoryStatus === 2)
  skuId = here.find((one) => here.filter((other) => other.skuId === one.skuId).length > 1)!.skuId
  codes = here.filter((code) => code.skuId === skuId).map((code) => code.productUniqueCode)
  const invTime = new Date(Date.now() - 60_000).toISOString()
  bill = Object.assign(newBill(world, stockcount, accounts()[0]), { stockId: shop, invTime, zoning: true })
})

/** Books what was counted, as an audit does. */
const audit = (counted: Bill) =>
  stock(world).apply(stockcount.moves!(counted, world), {
    at: Date.parse(counted.invTime),
    by: { billCode: counted.billCode, kind: stockcount.pageKey },
  })

const zone = (locationCode: string, sign: number, scanned: string[]) =>
  takePage(world, bill, {
    requestSign: sign,
    pages: 1,
    currentPage: 1,
    overwriteOrAppend: 0,
    isUpdateByZoning: true,
    isUpdateDeleteLocationCode: [locationCode],
    zoningCreateDtoList: [{ skuId, locationCode, firstQty: scanned.length }],
    zoningUniqueCreateList: scanned.map((productUniqueCode) => ({ skuId, productUniqueCode, locationCode })),
  })

test('a piece counted in two zones counts once, and one sold before the audit stays sold', () => {
  zone('A', 1, codes)
  zone('B', 2, codes.slice(0, 1))
  expect(bill.lines.map(({ firstQty }) => firstQty)).toEqual([codes.length, 0])

  const before = stock(world).qty(shop, skuId)
  stock(world).apply([{ stockId: shop, skuId, batchNo: '', qty: -1, codes: [codes[0]] }])
  audit(bill)
  expect(stock(world).qty(shop, skuId)).toBe(before - 1)
  expect(stock(world).codesAt(shop, skuId)).toEqual(new Set(codes.slice(1)))
})

test('a stock count moves a piece to the shop that counted it, unless a receipt will book it', () => {
  const uniqueCodes = goods(world).uniqueCodes.filter((code) => code.skuId === skuId)
  const [ofOther] = uniqueCodes.filter((code) => code.stockId !== shop && code.inventoryStatus === 2)
  const other = ofOther.stockId
  const onTheWay = { skuId, productUniqueCode: 'WAY1', stockId: other, inventoryStatus: 4 }
  goods(world).uniqueCodes.push(onTheWay)
  const [here, there] = [shop, other].map((stockId) => stock(world).qty(stockId, skuId))
  zone('A', 1, [...codes, ofOther.productUniqueCode, onTheWay.productUniqueCode, 'NEW1'])
  audit(bill)
  expect([shop, other].map((stockId) => stock(world).qty(stockId, skuId))).toEqual([here + 2, there - 1])
  expect(stock(world).codesAt(shop, skuId)).toEqual(new Set([...codes, ofOther.productUniqueCode, 'NEW1']))
  // The receipt of a counted piece isn't refused.
  stock(world).apply([{ stockId: shop, skuId, batchNo: '', qty: 1, codes: ['WAY1'] }])

  // The other shop has counted without this piece. Whether before or after, the piece stays where it was found.
  const lines = uniqueCodes.filter((code) => code.stockId === other && code !== ofOther)
  const codesThere = lines.map(({ productUniqueCode }, id) => ({ id, productUniqueCode }))
  const count = { ...bill, stockId: other, lines: [{ ...bill.lines[0], firstQty: lines.length, codes: codesThere }] }
  audit(count)
  expect(stock(world).codesAt(shop, skuId).has(ofOther.productUniqueCode)).toBe(true)
  expect(stock(world).qty(other, skuId)).toBe(there - 1)
})

test("the sandbox's latest stock count takes a page only once when it is sent twice", () => {
  const open = billsOf(world, stockcount).at(-1)!
  const [{ skuId, firstQty }] = open.lines
  const page = { requestSign: 1, pages: 1, currentPage: 1, overwriteOrAppend: 1 }
  for (let time = 0; time < 2; time++) takePage(world, open, { ...page, dtlCreateDtoList: [{ skuId, firstQty: 3 }] })
  expect(open.lines[0].firstQty).toBe(firstQty + 3)
})

test('an unknown unique code is accepted only where pieces that never arrived are allowed', () => {
  const skuCode = `${codes[0].slice(0, -6)}999999`
  for (const inventoryStatus of [[1, 2, 3, 4], undefined])
    expect(resolveCode(world, { skuCode, inventoryStatus })).toMatchObject({ skuId, productUniqueCode: skuCode })
  expect(() => resolveCode(world, { skuCode, inventoryStatus: [2] })).toThrow('不存在')
  expect(() => resolveCode(world, { skuCode: codes[0], inventoryStatus: [3] })).toThrow('在库（人民路店')
})

/** Sends one page outside zones. */
const count = (order: Bill, sign: number, overwriteOrAppend: 0 | 1, firstQty = 1) =>
  takePage(world, order, {
    requestSign: sign,
    pages: 1,
    currentPage: 1,
    overwriteOrAppend,
    dtlCreateDtoList: [{ skuId: order.lines[0]?.skuId ?? skuId, firstQty }],
  })

test("the sandbox's open stock count of the first shop takes pieces only once when sent twice", () => {
  const open = billsOf(world, stockcount).findLast((order) => order.firstCheckStatus === 0 && order.stockId === shop)!
  const { firstQty } = open.lines[0]
  count(open, 1, 1, 2)
  count(open, 1, 1, 2)
  expect(open.lines[0].firstQty).toBe(firstQty + 2)
})

test('appending to a first count that was sent corrects it, and overwriting it is a second count', () => {
  const isCountedTwice = () => {
    try {
      stockcount.isReady!({ ...bill, firstCheckStatus: 1 }, world)
      return true
    } catch {
      return false
    }
  }
  Object.assign(bill, { secondCountEnabled: true, zoning: false })
  count(bill, 1, 0)
  expect(isCountedTwice()).toBe(false)
  bill.reviewLog = [{ checkResult: '送审' }, { checkResult: '反送审' }]
  count(bill, 2, 1)
  expect(isCountedTwice()).toBe(false)
  count(bill, 3, 0)
  expect(isCountedTwice()).toBe(true)
})

test('later pages of a stock count are refused when its goods were reloaded after the first page', () => {
  const submit = (currentPage: number) =>
    takePage(world, bill, {
      requestSign: 1,
      pages: 2,
      currentPage,
      overwriteOrAppend: 1,
      dtlCreateDtoList: [{ skuId, firstQty: 1 }],
    })
  submit(1)
  Object.assign(bill, { lines: [], submissions: [] })
  expect(() => submit(2)).toThrow('单据已重新加载商品')
  expect(bill.lines).toEqual([])
})
