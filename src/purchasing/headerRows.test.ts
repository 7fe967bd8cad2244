import { afterEach, expect, test, vi } from 'vitest'
import { call, ReportedError } from '@/api'
import type { RecordRow } from '@/records'
import { untoldRows } from '#test/headerFacts'
import { headerRows } from './headerRows'
import type { PurchaseHeader, PurchaseKey } from './kind'
import { kindOf } from './kinds'

afterEach(() => vi.restoreAllMocks())

/** What the header takes over from a record that is chosen in this row. */
function take(name: 'ou' | 'supplier' | 'stock', key: PurchaseKey, chosen: object, header = {} as PurchaseHeader) {
  const [row] = headerRows([name], {
    kind: kindOf(key),
    scope: {} as never,
    parameters: () => ({}),
    nameOf: () => '',
    mayConsign: () => true,
  })
  return (row as RecordRow<PurchaseHeader> & { kind: 'pick' }).take({ id: 33, ...chosen }, header)
}

test.each<[PurchaseKey, number]>([
  ['purchaseOrder', 3],
  ['purchaseStockIn', 33],
])('a %s for an organisation with its own books has the finance organisation %s', async (key, financeOuId) => {
  vi.spyOn(call, 'get').mockResolvedValue({ id: 1, baseCurrencyId: 1, basBusiness: { stmOuId: 33 } })
  const header = { financeOuId: 3 } as PurchaseHeader
  const taken = await take('ou', key, { ouName: '电商公司' }, header)
  expect({ ...header, ...taken }).toMatchObject({ purchaseOuId: 33, financeOuId, currencyId: 1 })
})

test("a supplier without a currency is paid in the organisation's, even after one paid in euros", async () => {
  const answers = {
    'OuManagement/Get': { baseCurrencyId: 1 },
    'CurrencyManagement/Get?Id=1': { id: 1, currencyName: '人民币' },
    'ContactSupplierManagement/GetContactDetail?Id=33': { contact_MainTable: { priceMode: 21 } },
  }
  vi.spyOn(call, 'get').mockImplementation((_service, path) => Promise.resolve(answers[path as never]))
  const header = { supplierId: 32, currencyId: 2, currencyName: '欧元', exrateValue: 7.8 } as PurchaseHeader
  expect({
    ...header,
    ...(await take('supplier', 'purchaseOrder', { contactName: '华美制衣' }, header)),
  }).toMatchObject({
    supplierId: 33,
    currencyId: 1,
    currencyName: '人民币',
    exrateValue: 1,
  })
})

test.each<Parameters<typeof take>>([
  ['ou', 'purchaseOrder', { ouName: '电商公司' }],
  ['supplier', 'purchaseOrder', { contactName: '欧风面料' }],
  ['stock', 'purchaseDelivery', { stockName: '中心仓' }],
])('a new %s is refused without an answer, because it would keep the terms of the old one', async (...asked) => {
  vi.spyOn(call, 'get').mockRejectedValue(new ReportedError('网络连接异常！', 'unknown', 0))
  await expect(take(...asked)).rejects.toThrow('网络连接异常！')
})

const keys = ['purchaseOrder', 'purchaseDelivery', 'purchaseStockIn', 'purchaseReturn', 'purchaseStockOut'] as const
test.each(keys)('the settlement mode of a %s can be chosen again if another supplier clears it', async (key) => {
  vi.spyOn(call, 'get').mockResolvedValue({ contact_MainTable: {} })
  const isCleared = 'settlementModeId' in (await take('supplier', key, { contactName: '欧风面料' }))
  expect(kindOf(key).header.rows.includes('settlement')).toBe(isCleared)
})

test.each(keys)("a colleague's change to any field of a %s is shown before the bill is reviewed", (key) => {
  const context = {
    kind: kindOf(key),
    scope: {} as never,
    parameters: () => ({}),
    nameOf: () => '',
    mayConsign: () => true,
  }
  expect(untoldRows({}, headerRows(kindOf(key).header.rows, context) as never)).toEqual([])
})
