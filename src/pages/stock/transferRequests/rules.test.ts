import { expect, test } from 'vitest'
import { untoldRows } from '#test/headerFacts'
import { autoAdjust } from '@/bills/goods'
import type { Side } from '@/bills/header'
import type { BillLine } from '@/bills/lines'
import { billLocks, listLocked, moreLocks } from './fieldLocks'
import { request, withQty } from './request'
import { ownSide, sidePresets, type RequestKind } from './requestKind'
import { billOffer, listOffer } from './stockChoice'
import { enteredRows, pickedFields } from './useMore'

const all = ['outOu', 'outStock', 'inOu', 'inStock'] as const
const store = { isStore: true, isCustomer: false }
const customer = { isStore: false, isCustomer: true }
const office = { isStore: false, isCustomer: false }

type Situation = { kind?: RequestKind; isAssigned?: boolean; header?: object } & Partial<Record<`KC${string}`, string>>
const situation = (scope: typeof store, { kind = 'plain', isAssigned = false, header = {}, ...values }: Situation) => ({
  kind,
  isAssigned,
  header,
  scope,
  parameters: { KC0023: '0', KC0072: '0', ...values },
})

test.each<[string, typeof store, Situation, string]>([
  ['an office', office, {}, ''],
  ['a request with goods', office, { header: { hasDtl: true } }, 'outOu outStock inOu inStock'],
  ['a request whose sender is fixed', office, { header: { kc0005: true } }, 'outOu outStock'],
  ['a shop that receives', store, {}, 'inOu inStock'],
  ['a shop that sends', store, { KC0023: '1' }, 'outOu outStock'],
  ['a shop of which nobody says what it does', store, { KC0023: '' }, 'outOu outStock inOu inStock'],
  ['a shop bound to its organisation', store, { KC0022: '1' }, 'outOu inOu inStock'],
  ['a shop that needs goods', store, { kind: 'listOfRequirements', KC0023: '1' }, 'inOu inStock'],
  ['a shop with one supplier', store, { kind: 'listOfRequirements', isAssigned: true }, 'outOu outStock inOu inStock'],
  ['a shop that returns goods', store, { kind: 'returnInvoice' }, 'outOu outStock'],
  [
    'a shop that returns to one warehouse',
    store,
    { kind: 'returnInvoice', isAssigned: true },
    'outOu outStock inOu inStock',
  ],
  ['a customer that receives', customer, {}, 'inOu'],
  ['a customer that sends', customer, { KC0023: '1' }, 'outOu inOu'],
])('the expected fields are locked on the request page for %s', (_case, scope, given, expected) => {
  const locked = (table: typeof billLocks, now: Situation) =>
    all.filter((field) => table[field](situation(scope, now))).join(' ')
  expect(locked(billLocks, given)).toBe(expected)
  // On the request itself, organisations aren't locked when they follow their warehouses.
  expect(locked(billLocks, { ...given, KC0072: '1' })).toBe(expected)
})

test.each<[string, typeof store, Situation, string]>([
  ['an office whose organisations come first', office, {}, ''],
  ['an office whose organisations follow', office, { KC0072: '1' }, 'outOu inOu'],
  [
    'a shop that needs goods, organisations follow',
    store,
    { kind: 'listOfRequirements', KC0072: '1' },
    'outOu inOu inStock',
  ],
  ['a shop that returns goods', store, { kind: 'returnInvoice' }, 'outOu outStock'],
  ['a customer that receives', customer, {}, 'inOu'],
  ['a request with goods', office, { header: { hasDtl: true } }, 'outOu outStock inOu inStock'],
])('the expected fields are locked on the page with the rest of the header for %s', (_case, scope, given, expected) => {
  expect(all.filter((field) => moreLocks[field](situation(scope, given))).join(' ')).toBe(expected)
})

const franchise = { shopWorkPropertyid: 1 } as never
test.each<[string, typeof store & { shop?: never }, Situation, string]>([
  ['an office whose organisations follow', office, { KC0072: '1' }, 'outOu inOu'],
  ['an office whose organisations come first', office, {}, ''],
  ['a shop', store, {}, 'outOu inOu inStock'],
  ['a shop that needs goods', store, { kind: 'listOfRequirements' }, 'outOu inOu inStock'],
  ['a franchise that needs goods', { ...store, shop: franchise }, { kind: 'listOfRequirements' }, 'inOu inStock'],
  [
    'a franchise bound to its organisation',
    { ...store, shop: franchise },
    { kind: 'listOfRequirements', KC0022: '1' },
    'outOu inOu inStock',
  ],
  [
    'a franchise with one supplier',
    { ...store, shop: franchise },
    { kind: 'listOfRequirements', isAssigned: true },
    'outOu outStock inOu inStock',
  ],
  ['a franchise that returns goods', { ...store, shop: franchise }, { kind: 'returnInvoice' }, 'outOu outStock'],
  ['a customer', customer, { KC0072: '1' }, ''],
  ['a customer that needs goods', customer, { kind: 'listOfRequirements' }, 'inOu'],
  ['a customer that returns goods', customer, { kind: 'returnInvoice' }, 'outOu'],
])('the expected fields are locked in the filter of the request list for %s', (_case, scope, given, expected) => {
  expect(
    all
      .filter((field) => listLocked(field, { ...situation(scope, given), scope: { shop: undefined, ...scope } }))
      .join(' '),
  ).toBe(expected)
})

const shop = { stockId: 21, stockName: '人民路店仓' } as never
const mine = (ou: boolean) => ({ ou, stock: { id: 21, name: '人民路店仓' } })
const centre = { id: 20, stockName: '中心仓' }
test.each<[RequestKind, Record<string, string>, (typeof centre)[], object, object]>([
  // Each side that gets a warehouse gets its organisation too, or the request could never be saved.
  ['listOfRequirements', { KC0072: '1' }, [centre], { ou: true, stock: { id: 20, name: '中心仓' } }, mine(true)],
  ['listOfRequirements', { KC0072: '1' }, [centre, { ...centre, id: 23 }], {}, mine(true)],
  ['returnInvoice', { KC0072: '1' }, [], mine(true), {}],
  ['returnInvoice', { KC0072: '0' }, [centre], mine(false), { ou: false, stock: { id: 20, name: '中心仓' } }],
  ['plain', { KC0072: '1', KC0023: '0' }, [], {}, mine(true)],
  ['plain', { KC0072: '1', KC0023: '1' }, [], mine(true), {}],
])('a new request (%s %o) starts with the shop on its own side', (kind, parameters, partners, out, into) => {
  expect(sidePresets(ownSide(kind, parameters), parameters, { shop }, partners)).toEqual({ out, in: into })
})

test.each<[Side, RequestKind, string, unknown[], unknown[], unknown[]]>([
  // Type, customers' and shops' warehouses: on the request, in a shop's list, in an office's list.
  ['in', 'listOfRequirements', '0', [-1, true, false], [-1, true, false], [-1, true, false]],
  ['out', 'listOfRequirements', '0', [0, 'out', 'byShopWorkProperty'], [-1, false, false], [0, false, false]],
  ['in', 'returnInvoice', '0', [0, 'out', 'byShopWorkProperty'], [-1, false, false], [0, false, false]],
  ['in', 'plain', '0', [-1, true, true], [-1, true, true], [-1, true, false]],
  ['out', 'plain', '0', [-1, 'out', false], [-1, 'out', 'byShopWorkProperty'], [-1, true, false]],
  ['out', 'plain', '1', [-1, true, true], [-1, true, true], [-1, true, false]],
])(
  'the %s side of %s offers the expected warehouses with KC0023 %s',
  (side, kind, KC0023, onBill, ofShop, ofOffice) => {
    const values = (offer: ReturnType<typeof billOffer>) => [offer.stockTypeId, offer.contactControl, offer.shopControl]
    expect(values(billOffer(side, kind, { KC0023, KC0042: '1' }))).toEqual(onBill)
    expect(values(listOffer(side, kind, { KC0023 }, store))).toEqual(ofShop)
    expect(values(listOffer(side, kind, { KC0023 }, office))).toEqual(ofOffice)
  },
)

const line = (fields: Partial<BillLine>) => ({ skuId: 1, id: 0, retailPrice: 100, ...fields }) as BillLine
const short = (fields: Partial<BillLine>, invQty: number) => ({ ...line(fields), invQty })
const saved = { id: 7, discount: 0.8 }
test.each<[string, object, ReturnType<typeof short>, object]>([
  ['sending, none left', {}, short({ ...saved, qty: 5 }, 0), { add: [], upd: [], del: [{ id: 7 }] }],
  [
    'sending, some left',
    {},
    short({ ...saved, qty: 5 }, 3),
    { upd: [{ id: 7, qty: 3, payPrice: 80, retailAmount: 240 }], del: [] },
  ],
  [
    'saving, none left',
    { upd: [line({ ...saved, qty: 5 })] },
    short({ ...saved, qty: 5 }, 0),
    { upd: [], del: [{ id: 7 }] },
  ],
  [
    'saving, some left',
    { upd: [line({ ...saved, qty: 5, remark: '急' })] },
    short({ ...saved, qty: 5 }, 2),
    { upd: [{ id: 7, qty: 2, remark: '急', retailAmount: 160 }] },
  ],
  ['a scan, none left', { add: [line({ qty: 5 })] }, short({ qty: 5 }, 0), { add: [], upd: [], del: [] }],
  [
    'a scan without a discount',
    { add: [line({ qty: 5, remark: 'x' })] },
    short({ qty: 5 }, 2),
    { add: [{ qty: 2, payPrice: 100, retailAmount: 200, remark: '' }] },
  ],
  [
    'a scan of a saved line',
    { add: [line({ qty: 2 })] },
    short({ ...saved, qty: 5 }, 4),
    { add: [], upd: [{ id: 7, qty: 4, retailAmount: 320 }] },
  ],
])('the quantity is cut to the stock: %s', (_case, changes, shortage, expected) => {
  expect(autoAdjust([shortage], changes, { qtyKey: 'qty', withQty })).toMatchObject(expected)
})

test('a user who reviews a request is told of any header field that a colleague has changed', () => {
  const picked = pickedFields.map(([field, , name]) => ({ kind: 'pick', field, name }))
  expect(untoldRows(request, [...picked, ...enteredRows] as never)).toEqual([])
})
