import { expect, test, vi } from 'vitest'
import { call } from '@/api'
import type { ScanRow } from '@/bills/questions'
import { GET_DAY } from '@/common'
import type { RecordRow } from '@/records'
import type { Scope } from '@/store'
import { untoldRows } from '#test/headerFacts'
import { goodsModifyCols } from './editorColumns'
import { headerRows } from './headerRows'
import type { Candidate } from './kept'
import { kinds } from './kinds'
import { stockAddresses } from './masterData'
import { pricedLine, withQty, type Priced } from './prices'
import { paramsChecker, saleBill } from './saleBill'
import { newHeader, type SaleHeader } from './saleHeader'
import type { SaleLine } from './saleLine'
import { cutCodes, nameBatches, scannableQty, spread } from './scannedPieces'
import { linesFromSource } from './sourceLines'
import { endingActivity } from './useActivity'
import { isStockChecked } from './useSaleStock'

const parameters = { values: { Sys0001: '0', Sys0002: '4', Sys0003: '2', Sys0009: '6' } as Record<string, string> }
const terms = { exrateValue: 7.1, exrateModeId: 1, setPriceDecimalPlaces: 2, setAmountDecimalPlaces: 2 }
const billOf = (amountComputationModeId: number, taxComputationModeId: number, more = {}) =>
  ({ header: { ...terms, amountComputationModeId, taxComputationModeId, ...more }, parameters }) as unknown as Priced
const coat = { id: 0, skuId: 1, taxRate: 13, factor: 1 } as SaleLine & { taxRate: number }

test.each([
  [0, 0],
  [0, 1],
  [1, 0],
  [1, 1],
  [2, 0],
  [2, 1],
])('amount mode %s, tax mode %s: a new line is priced, and keeps its price at 0 pieces', (amountMode, taxMode) => {
  const bill = billOf(amountMode, taxMode)
  const line = pricedLine(kinds.soldOrder, bill, coat, 113, 10)
  expect(line).toMatchObject({
    qty: 10,
    discount: 1,
    orgTaxSettlementAmount: 1130,
    orgSettlementAmount: 1000,
    taxSettlementAmount: 8023,
  })
  const again = withQty(kinds.soldOrder, bill, withQty(kinds.soldOrder, bill, line, 0), 3)
  expect(again).toMatchObject({ orgTaxSettlementAmount: 339, orgTaxSettlementPrice: 113 })
  expect(
    pricedLine(kinds.soldOrder, billOf(amountMode, taxMode, { exrateModeId: 2, exrateValue: 0.5 }), coat, 113, 10)
      .taxSettlementAmount,
  ).toBe(2260)
})

test('a source line taken whole keeps its amount, and a part of it is calculated from the price', () => {
  const agreed = {
    ...coat,
    qty: 7,
    orgTaxSettlementPrice: 14.29,
    orgSettlementPrice: 12.65,
    orgTaxSettlementAmount: 100,
  }
  const taken = (surplusQty: number) =>
    linesFromSource(kinds.soldShipment, billOf(2, 0), [{ ...agreed, surplusQty } as unknown as Candidate])
  expect([7, 3].flatMap(taken)).toMatchObject([
    { deliveryQty: 7, orgTaxSettlementAmount: 100 },
    { deliveryQty: 3, orgTaxSettlementAmount: 42.87 },
  ])
})

const lineOf = (id: number, outQty: number, saved: number, more = {}) =>
  ({
    id,
    skuId: 1,
    uniqueMgt: true,
    outQty,
    invDoUniques: Array.from({ length: saved }, (_, at) => ({ id: id * 10 + at, productUniqueCode: `S${at}` })),
    ...more,
  }) as SaleLine
const counting = { qtyKey: 'outQty' as const, codes: 'invDoUniques' as const, hasPieces: true }

test('scanned codes go to pieces that have none, and then add pieces that the source has left', () => {
  const lines = [lineOf(1, 2, 1, { canDeliveryQty: 3 }), lineOf(2, 1, 1, { canDeliveryQty: 5 })]
  expect(scannableQty(lines, counting)).toBe(6)
  const codes = ['A', 'B', 'C']
  expect(spread({ qty: 3, uniqueCodes: codes }, lines, counting)).toMatchObject([
    { qty: 3, uniqueCodes: ['A', 'B'] },
    { qty: 2, uniqueCodes: ['C'] },
  ])
  expect(spread({ qty: 3, uniqueCodes: codes }, [lines[0]], { ...counting, hasPieces: false })).toMatchObject([
    { qty: 5, uniqueCodes: codes },
  ])
})

test('scanned labels assign their batches to pieces that are already on the bill', () => {
  const line = lineOf(1, 4, 0, { uniqueMgt: false, lotMgt: true, canDeliveryQty: 4 })
  const scan = (...labels: [string, number][]) =>
    nameBatches(
      labels.map(([batchNo, qty]) => ({ skuId: 1, batchNo, qty }) as ScanRow),
      [line, { ...line, id: 2, batchNo: 'B2', outQty: 1 }],
      counting,
      (changed, outQty) => ({ ...changed, outQty }),
    )
  expect([scannableQty([line], counting), scannableQty([line], counting, true)]).toEqual([0, 4])
  expect(scan(['B1', 3], ['B2', 1])).toMatchObject({
    add: [],
    upd: [
      { id: 1, batchNo: 'B1', outQty: 3 },
      { id: 2, outQty: 2 },
    ],
    del: [],
    rows: [],
  })
  expect(scan(['B1', 1])).toMatchObject({ add: [{ id: 0, batchNo: 'B1', outQty: 1 }], upd: [{ id: 1, outQty: 3 }] })
  expect(scan(['B2', 5])).toMatchObject({ upd: [{ id: 2, outQty: 5 }], del: [{ id: 1 }], rows: [{ qty: 1 }] })
})

test('the lengths that several lines of a source have left add up without binary noise', () => {
  const cloth = (canDeliveryQty: number) => lineOf(1, 0, 0, { uniqueMgt: false, canDeliveryQty })
  expect(scannableQty([cloth(0.1), cloth(0.7)], counting)).toBe(0.8)
  expect(scannableQty([cloth(0.1), lineOf(2, 0, 0)], counting)).toBe(Infinity)
})

test('pieces whose batches are named by scanned labels keep the codes of those labels', () => {
  const tins = lineOf(1, 2, 0, { lotMgt: true, canDeliveryQty: 2 })
  const scanned = (batchNo: string, ...productUniqueCode: string[]) =>
    ({ skuId: 1, batchNo, qty: productUniqueCode.length, productUniqueCode }) as ScanRow
  const name = (lines: SaleLine[], ...rows: ScanRow[]) =>
    nameBatches(rows, lines, counting, (line, outQty) => ({ ...line, outQty }))
  expect(scannableQty([tins], counting, true)).toBe(2)
  const { upd } = name([tins], scanned('B1', 'A', 'B'))
  expect(upd).toMatchObject([{ id: 1, uniqueCodes: ['A', 'B'] }])
  expect(scannableQty(upd, counting)).toBe(0)
  expect(name([tins], scanned('B1', 'A'), scanned('B2', 'B'))).toMatchObject({
    upd: [{ id: 1, batchNo: 'B1', uniqueCodes: ['A'] }],
    add: [{ id: 0, batchNo: 'B2', uniqueCodes: ['B'] }],
  })
  // One is in a batch that the bill has already, and the source has none left for the third.
  const other = { ...tins, id: 2, batchNo: 'B1', outQty: 1 }
  expect(name([tins, other], scanned('B1', 'A', 'B', 'C'))).toMatchObject({
    upd: [{ id: 2, outQty: 3, uniqueCodes: ['A', 'B'] }],
    rows: [{ qty: 1, productUniqueCode: ['C'] }],
  })
})

test('a line with fewer pieces drops newly scanned codes before saved ones', () => {
  const line = { ...lineOf(1, 3, 2), uniqueCodes: ['A', 'B'] }
  expect(cutCodes(line, counting)).toEqual([])
  expect(line.uniqueCodes).toEqual(['A'])
  expect(cutCodes({ ...line, outQty: 1 }, counting)).toEqual([{ id: 11 }])
})

test.each([
  // kind, header, Sale0002, is the stock looked at?
  ['soldOrder', {}, '0', false],
  ['soldOrder', {}, '1', true],
  ['soldOrder', { saleTypeId: 2 }, '1', false],
  ['soldShipment', {}, '1', false],
  ['soldShipment', {}, '0', true],
  ['soldShipment', { saleTypeId: 2 }, '1', true],
  ['soldShipment', { sourceType: 1 }, '0', false],
  ['soldOutStock', {}, '1', true],
  ['soldOutStock', { stockId: '' }, '1', false],
  ['salesReturnOrder', {}, '1', false],
] as const)('the stock is checked for %s %o with Sale0002 %s: %s', (kind, header, Sale0002, isChecked) => {
  expect(
    isStockChecked(kinds[kind], { stockId: 20, saleTypeId: 1, ...header } as unknown as SaleHeader, Sale0002),
  ).toBe(isChecked)
})

test('choosing another stock organisation clears the warehouse and the logistics company', async () => {
  const rows = headerRows(kinds.soldOrder, { parameters: {}, scope: {} as Scope, hasOus: true })
  const row = rows.find(({ field }) => field === 'stockOuId') as RecordRow<SaleHeader> & { kind: 'pick' }
  const consignee = { phone: '136', logisticsId: 7, logisticsName: '顺丰' }
  expect(await row.take({ id: 31, ouName: '华东公司' }, { consignee } as never)).toMatchObject({
    stockOuId: 31,
    stockId: '',
    consignee: { phone: '136', logisticsId: '', logisticsName: '' },
  })
})

test('a return address is read with its phone and carrier under either of their two names', async () => {
  const basStockAddressBasic = [
    { moblie: '138', logisticsCompanyId: 3 },
    { moblie: '', phone: '139', logisticsCompanyId: null, logisticsId: 4 },
  ]
  vi.spyOn(call, 'get').mockResolvedValue({ basStockAddressBasic })
  expect(await stockAddresses(20)).toMatchObject([
    { phone: '138', logisticsId: 3 },
    { phone: '139', logisticsId: 4 },
  ])
  vi.restoreAllMocks()
})

test("changing an order's customer drops the old terms, and loads the customer's current address", async () => {
  const main = { customTaxComputationMode: 0, customPriceMode: 11, ouId: 3 }
  const bank = { isDefault: true, pirceDecimal: 2, amountDecimal: 2, amountComputationMode: 1, settlementCurrencyId: 2 }
  const terms = { customPaymentTermId: 4, customPaymentTermName: '月结30天' }
  const customers: Record<number, object> = {
    521: { contact_MainTable: { ...main, ...terms }, contactBanks_ChildTable: [bank] },
    // The customer has no terms and no bank.
    522: { contact_MainTable: main },
  }
  vi.spyOn(call, 'get').mockImplementation((_service, path, asked) =>
    Promise.resolve(
      path.endsWith('GetContactDetail') ? customers[(asked as { Id: number }).Id] : { baseCurrencyId: 1 },
    ),
  )
  const rows = headerRows(kinds.soldOrder, { parameters: {}, scope: {} as Scope, hasOus: true })
  const take = async (field: string, id: number, header: SaleHeader) => ({
    ...header,
    ...(await (rows.find((row) => row.field === field) as RecordRow<SaleHeader> & { kind: 'pick' }).take(
      { id, contactName: '客户', ouName: '华东公司' },
      header,
    )),
  })
  const first = await take('customerId', 521, newHeader(kinds.soldOrder, {} as Scope))
  expect(first).toMatchObject({ paymentTermId: 4, amountComputationModeId: 1, currencyId: 2 })
  const none = { paymentTermId: '', paymentTermName: '', amountComputationModeId: 0, currencyId: 1 }
  expect(await take('customerId', 522, first)).toMatchObject(none)
  // Choosing another organisation may also have removed the customer.
  expect(await take('customerId', 522, await take('saleOuId', 31, first))).toMatchObject(none)

  Object.assign(customers[521], { contactAddresses_ChildTable: [{ completeAddress: '外贸路 12 号' }] })
  expect(await take('customerId', 521, first)).toMatchObject({ consignee: { completeAddress: '外贸路 12 号' } })
  vi.restoreAllMocks()
})

test.each([
  ['soldOrder', {}, true],
  ['soldOutStock', {}, false],
  ['soldOutStock', { isSaved: true }, true],
] as const)('if the chain requires accounts, %s %o needs one: %s', (kind, more, isNeeded) => {
  const context = { parameters: { Sale0009: '1' }, scope: {} as Scope, hasOus: false, ...more }
  const row = headerRows(kinds[kind], context).find(({ field }) => field === 'financeClassId')!
  expect(row.isRequired!({} as SaleHeader)).toBe(isNeeded)
})

test('a new bill without an answer is looked for from its own bill date on', async () => {
  const post = vi.spyOn(call, 'post').mockResolvedValue({ items: [] })
  const header = { customerId: 7, saleOuId: 3, billDate: GET_DAY(-1, 'end') } as unknown as SaleHeader
  await saleBill(kinds.soldOrder, {} as Scope, {} as never).recent!(header, GET_DAY(0, 'begin'))
  expect(post.mock.calls[0][2]).toMatchObject({ CustomerId: [7], BillDateStart: GET_DAY(-1, 'begin') })
  post.mockRestore()
})

test('the editable columns of a wholesale line depend on the modes, the rights and the source', () => {
  const typable = (
    kind: keyof typeof kinds,
    header: object,
    rights = ['Discount', 'Price', 'Money'],
    line = {},
    isCustomer = false,
  ) =>
    goodsModifyCols(kinds[kind], {
      header: { ...terms, ...header } as unknown as SaleHeader,
      parameters: parameters as never,
      can: (action) => rights.includes(action),
      scope: { isCustomer } as Scope,
      t: (_key, text) => text,
    })
      .filter((column) => !column.isDisable({ id: 1, ...line } as SaleLine))
      .map((column) => column.prop)
  expect(typable('soldOrder', { amountComputationModeId: 0 })).toEqual(['discount', 'qty'])
  expect(typable('soldOrder', { amountComputationModeId: 2, taxComputationModeId: 1 })).toEqual([
    'orgSettlementPrice',
    'qty',
    'orgSettlementAmount',
  ])
  expect(typable('soldOrder', { amountComputationModeId: 2 }, ['Price'])).toEqual(['orgTaxSettlementPrice', 'qty'])
  expect(typable('soldShipment', { amountComputationModeId: 2 }, undefined, { sbillNo: 'XD1' })).toEqual([
    'deliveryQty',
  ])
  expect(typable('soldOutStock', { amountComputationModeId: 1, sbillNo: 'XH1' })).toEqual([
    'orgTaxSettlementPrice',
    'outQty',
  ])
  for (const amountComputationModeId of [0, 1, 2])
    expect(typable('soldOrder', { amountComputationModeId }, undefined, {}, true)).toEqual(['qty'])
})

test.each(Object.values(kinds))(
  "a colleague's change to any header field of a $pageKey is shown before the review",
  (kind) => {
    const scope = { isStore: false } as Scope
    const rules = { parameters: () => ({}), newBillRows: () => [], searched: () => '' }
    const rows = headerRows(kind, { parameters: {}, scope, hasOus: true })
    expect(untoldRows(saleBill(kind, scope, rules), rows as never)).toEqual([])
  },
)

test('a return takes the pieces of an order that went out, and not those still to be delivered', () => {
  const row = { id: 1, billCode: 'XD1', qty: 10, outQty: 4, surplusQty: 6 } as unknown as Candidate
  const qtyOf = (kind: (typeof kinds)['soldOrder']) => linesFromSource(kind, billOf(0, 0), [row])[0][kind.qtyKey]
  expect([kinds.salesReturnOrder, kinds.soldShipment].map(qtyOf)).toEqual([4, 6])
})

test("an outbound bill takes its shipment's remaining pieces, whatever the order still allows", () => {
  const row = { id: 1, billCode: 'XH1', deliveryQty: 5, canDeliveryQty: 0 }
  const qtyOf = (outQty: unknown) =>
    linesFromSource(kinds.soldOutStock, billOf(0, 0), [{ ...row, outQty } as unknown as Candidate])[0].outQty
  expect([0, null, '2', 5].map(qtyOf)).toEqual([5, 5, 3, 0])
})

test('a discount above 1 is refused, unless it only comes from rounding the price', () => {
  const fault = (discount: number, orgTaxPrice = 58.695, setPriceDecimalPlaces = 2) => {
    const line = { discount, orgTaxPrice, qty: 1, deliveryDate: '2027-01-01' } as unknown as SaleLine
    const amounts = ['orgSettlementPrice', 'orgTaxSettlementPrice', 'orgSettlementAmount', 'orgTaxSettlementAmount']
    const full = { ...line, ...Object.fromEntries(amounts.map((name) => [name, 1])) }
    const bill = billOf(0, 0, { setPriceDecimalPlaces })
    return paramsChecker(kinds.soldOrder, bill, [full], (_key, text) => text)
  }
  expect([1, 1.0001, 1.01].map((discount) => fault(discount))).toEqual([undefined, undefined, '明细折扣不能大于1'])
  // In whole yuan 58.60 becomes 59.
  expect([1.0068, 1.02].map((discount) => fault(discount, 58.6, 0))).toEqual([undefined, '明细折扣不能大于1'])
})

test("an order's promotion is dropped when its customer changes", () => {
  const header = { customerId: 521, currencyId: 2, activityId: 9 } as unknown as SaleHeader
  expect(endingActivity(header, { customerId: 522 })).toEqual({ customerId: 522, activityId: 0, activityName: '' })
  expect(endingActivity(header, { customerId: 521, remark: '急' })).toEqual({ customerId: 521, remark: '急' })
})
