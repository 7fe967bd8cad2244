import { expect, test } from 'vitest'
import type { BillLine } from '@/bills/lines'
import { untoldRows } from '#test/headerFacts'
import { billLocks, moreLocks } from './fieldLocks'
import { overdrawn, scanVerdict } from './sourceRules'
import { transferOut } from './transferOut'
import { otherRows, pickedFields } from './useMore'

const all = ['outOu', 'outStock', 'inOu', 'inStock'] as const
const store = { isStore: true, isCustomer: false }
const customer = { isStore: false, isCustomer: true }
const office = { isStore: false, isCustomer: false }

type Situation = Partial<Parameters<typeof billLocks.outOu>[0]> & Record<`KC${string}`, string>
test.each<[string, Situation, string, string | undefined]>([
  ['an office whose organisations follow', { scope: office }, 'outOu inOu', 'inOu'],
  ['an office whose organisations come first', { scope: office, KC0072: '0' }, '', ''],
  ['a store that sends', { scope: store }, 'outOu outStock inOu', 'outOu outStock inOu'],
  ['a store that receives', { scope: store, KC0025: '1' }, 'outOu inOu inStock', 'inOu inStock'],
  ['a store that sends, organisations first', { scope: store, KC0072: '0' }, 'outOu outStock', 'outOu outStock'],
  [
    'a store with one quick warehouse',
    { scope: store, KC0072: '0', quickStocks: 1 },
    'outOu outStock inOu inStock',
    undefined,
  ],
  [
    'a store with two quick warehouses',
    { scope: store, KC0072: '0', quickStocks: 2 },
    'outOu outStock inOu',
    undefined,
  ],
  ['a customer that sends', { scope: customer, KC0072: '0' }, 'outOu', 'outOu'],
  [
    'a customer bound to an organisation',
    { scope: customer, KC0072: '0', KC0022: '1', KC0025: '1' },
    'outOu inOu',
    'outOu inOu',
  ],
  [
    'a bill with lines',
    { scope: office, KC0072: '0', header: { hasDtl: true } },
    'outOu outStock inOu inStock',
    'outOu outStock inOu inStock',
  ],
  [
    'a bill whose sender is settled',
    { scope: office, KC0072: '0', header: { isChangeOutStock: true } },
    'outOu outStock',
    'outOu outStock',
  ],
])(
  'the transfer and the page with the rest of its header lock the expected fields for %s',
  (_case, situation, onBill, onMore) => {
    const { scope = office, header = {}, quickStocks, ...values } = situation
    const parameters = { KC0025: '0', KC0072: '1', ...(values as Record<string, string>) }
    const locked = (table: typeof billLocks) =>
      all.filter((field) => table[field]({ scope, header, quickStocks, parameters })).join(' ')
    expect(locked(billLocks)).toBe(onBill)
    if (onMore !== undefined) expect(locked(moreLocks)).toBe(onMore)
  },
)

const open = [{ skuId: 1, qty: 5 }]
const question = (skuId: number, newQty: number) => ({ skuId, skuCode: 'A1', newQty })
test.each([
  ['0', question(2, 1), { isSuccess: false, failedMsg: '来源单不存在SKU: A1' }],
  ['1', question(2, 1), { isSuccess: false, failedMsg: '来源单不存在SKU: A1' }],
  ['2', question(2, 1), {}],
  ['0', question(1, 6), { isSuccess: false, failedMsg: 'SKU: A1出库数量大于剩余申请数量无法出库' }],
  [undefined, question(1, 5), { recordableQty: 0 }],
  ['1', question(1, 6), { recordableQty: -1 }],
])('KC0043 %s gives the expected answer to a scan %o', (KC0043, asked, verdict) => {
  expect(scanVerdict(asked, open, KC0043)).toEqual(verdict)
})

test('all that is left of a request in several lines may be scanned, with decimals too', () => {
  const lines = [0.1, 0.7].map((qty) => ({ skuId: 1, qty }))
  expect(scanVerdict(question(1, 0.8), lines)).toEqual({ recordableQty: 0 })
})

test('the quantity sent against a request counts each change once, including deleted lines', () => {
  const line = (fields: Partial<BillLine>) => ({ skuId: 1, ...fields }) as BillLine
  const rows = [{ skuId: 1, barcode: 'B', productCode: 'P', qty: 8, reqQty: 10 }]
  const changes = {
    add: [line({ outQty: 4 })],
    upd: [line({ outQty: 5, originQty: 3 })],
    del: [line({ originQty: 2 })],
  }
  expect(overdrawn(rows, changes)).toMatchObject([{ qty: 12, diffQty: 2 }])
  expect(overdrawn(rows, { ...changes, del: [line({ originQty: 4 })] })).toEqual([])
  expect(overdrawn(rows, changes, '1')).toEqual([])
  expect(overdrawn(rows, { add: [line({ skuId: 9, outQty: 1 })] }, '1')).toBe('foreign')
  expect(overdrawn(rows, { add: [line({ skuId: 9, outQty: 1 })] }, '2')).toEqual([])
})

test('a user who reviews a transfer is told of any header field that a colleague has changed', () => {
  const picked = pickedFields.map(([field, , name]) => ({ kind: 'pick', field, name }))
  expect(untoldRows(transferOut, [...picked, ...otherRows] as never)).toEqual([])
})
