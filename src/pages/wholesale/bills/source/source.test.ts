import { afterEach, expect, test, vi } from 'vitest'
import { openPage, storeUser, type Replies, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
// Loaded up front, or loading it would count against the first test's timeout.
import './SourcePage.vue'
import type { Candidate } from '../kept'
import { kinds } from '../kinds'
import { choiceFault } from './choice'

const row = (billCode: string, more = {}): Candidate => ({
  id: Math.random(),
  billCode,
  saleTypeId: 1,
  currencyId: 1,
  amountComputationModeId: 0,
  financeClassId: 0,
  ...more,
})

test.each([
  ['soldShipment', [row('A'), row('B')], true, undefined],
  ['soldShipment', [row('A'), row('B', { currencyId: 2, financeClassId: 9 })], true, ['货币', '账户']],
  ['soldOutStock', [row('A'), row('A')], false, undefined],
  ['soldOutStock', [row('A'), row('B')], false, '不能选择多条来源单的明细'],
  ['soldReturnInStock', [row('A'), row('B')], true, '不能选择多条来源单'],
  ['saleSoChange', [row('A'), row('B', { currencyId: 2 })], false, undefined],
  ['salesReturnOrder', [], true, '请先勾选数据'],
] as const)(
  'the sources chosen for a %s must fit together: %o, as whole bills: %s',
  (kind, chosen, isFromBill, faults) => {
    const fault = choiceFault(kinds[kind], [...chosen], isFromBill)
    expect(fault && ('text' in fault ? fault.text[1] : fault.differing.map(([, label]) => label))).toEqual(faults)
  },
)

const orders = [
  row('XD1', { id: 1, customerName: 'Pacific', qty: 5 }),
  row('XD2', { id: 2, customerName: 'Pacific', qty: 3, currencyId: 2 }),
]
const replies: Replies = {
  'ModuleManagement/GetButtonPermission': { Create: true },
  'BasParaConfig/GetParasByCodes': [],
  'SaleDn/GetList': { pagedResultDtoList: { items: [], totalCount: 0 } },
  'SaleDn/GetSourceList': { items: orders, totalCount: 2 },
  'SaleDn/GetSourceDtlList': { items: [], totalCount: 0 },
  'SaleDn/CreateBySelect': { id: 9 },
}
let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

test("orders in different currencies can't be chosen together, and ticks survive a change of view", async () => {
  const selectSourceConfig = { hasFastSearch: true, params: { CustomerId: [521], StockId: [20] } }
  page = await openPage('pages/WholesaleApp/selectSource/selectSource?type=1&hasConfig=true', {
    replies,
    storage: { selectSourceConfig },
  })
  await vi.waitFor(() =>
    expect(page.sent('SaleDn/GetSourceList')).toMatchObject([{ CustomerId: [521], SaleOuId: [3], MaxResultCount: 25 }]),
  )
  // The code of an order needs no further filters.
  await page.type('单号', 'XD')
  await page.tap('搜索')
  expect(page.sent('SaleDn/GetSourceList').at(-1)).toEqual({ BillCode1: 'XD', MaxResultCount: 999999 })
  await page.tap('XD1', 'XD2', '确定（2）')
  expect(page.text()).toContain('选择的数据中[货币] 存在不相同的值, 无法流转, 请重新选择!')
  expect(storage.get('selectSourceResult')).toBeUndefined()
  await page.tap('确定', 'XD2')
  // Bills that are ticked stay so while the user looks at single goods.
  await page.tap('按商品', '按整单', '确定（1）')
  expect(storage.get('selectSourceResult')).toMatchObject({ selection: [{ id: 1 }], isFromBill: true })
})

const { 'SaleDn/GetSourceList': _bills, 'SaleDn/GetSourceDtlList': _lines, ...others } = replies
const line = { id: 8, seq: 2, skuId: 100, productId: 9, productCode: 'D1', productName: '大衣', qty: 10 }

test("if the service can't list sources, the lines still open are read from the orders themselves", async () => {
  page = await openPage('pages/WholesaleApp/selectSource/selectSource?type=5&hasConfig=true&isDtl=true', {
    replies: {
      ...others,
      'SaleSo/GetList': { pagedResultDtoList: { items: [orders[0]], totalCount: 1 } },
      'SaleSo/GetSaleSoDtlList': {
        pagedResultDtoList: {
          items: [
            { ...line, surplusQty: 4 },
            { ...line, id: 9, productName: '裤子', surplusQty: 0 },
            { ...line, id: 10, productName: '裙子' },
          ],
        },
      },
    },
    storage: { selectSourceConfig: { hasFastSearch: false, params: { CustomerId: [521] } } },
  })
  await vi.waitFor(() => page.find('大衣'))
  // The service doesn't say what is left of the skirt.
  expect(document.body.textContent).not.toMatch(/裤子|裙子/)
  expect(page.sent('SaleSo/GetList')).toMatchObject([{ CustomerId: [521], Status: [4] }])
})

test("if the service can't list sources, a search by number reads the lines of the newest orders", async () => {
  page = await openPage('pages/WholesaleApp/selectSource/selectSource?type=1&hasConfig=true', {
    replies: {
      ...others,
      'SaleSo/GetList': { pagedResultDtoList: { items: orders, totalCount: 2 } },
      'SaleSo/GetSaleSoDtlList': ({ fields }: Sent) => ({
        pagedResultDtoList: { items: [{ ...line, surplusQty: fields.soId === 1 ? 4 : 0 }] },
      }),
    },
    storage: { selectSourceConfig: { hasFastSearch: true, params: { CustomerId: [521], StockId: [20] } } },
  })
  await page.type('单号', 'XD')
  await page.tap('搜索')
  await vi.waitFor(() => page.find('XD1'))
  // Nothing is left of the other one.
  expect(page.text()).not.toContain('XD2')
  expect(page.sent('SaleSo/GetList').at(-1)).toMatchObject({ BillCode: 'XD', MaxResultCount: 25 })
})

test('a shipment is made from the chosen orders when its list is shown again', async () => {
  const selectSourceResult = { selection: [orders[0]], isFromBill: true }
  page = await openPage('pages/WholesaleApp/soldShipMentOrder/soldShipMentOrderList', {
    replies,
    storage: { selectSourceResult },
  })
  await vi.waitFor(() => expect(page.sent('SaleDn/CreateBySelect')).toEqual([{ saleSoIds: [1], saleSoDtlIds: [] }]))
  expect(storage.get('selectSourceResult')).toBeUndefined()
})

test('a shop chooses shipments of its own warehouse, and a bill of two orders lists lines of both', async () => {
  const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }
  const asked = {
    hasFastSearch: false,
    params: { CustomerId: [521], StockId: [20], BillCode: '', BillCodeList: ['XD1', 'XD2'] },
  }
  page = await openPage('pages/WholesaleApp/selectSource/selectSource?type=2&hasConfig=true', {
    user: storeUser,
    replies: { ...replies, 'InvDoManagement/GetSourceList': { items: [], totalCount: 0 } },
    storage: { CurrentShop, selectSourceConfig: asked },
  })
  await vi.waitFor(() => expect(page.sent('InvDoManagement/GetSourceList')).toMatchObject([{ StockId: [21] }]))
  page.find('选择销售出货单')
  page.close()
  page = await openPage(
    'pages/WholesaleApp/selectSource/selectSource?type=1&hasConfig=true&isDtl=true&billCode=XD1%2CXD2',
    {
      replies: { ...replies, 'SaleDn/GetSourceDtlList': { items: [], totalCount: 0 } },
      storage: { selectSourceConfig: asked },
    },
  )
  await vi.waitFor(() =>
    expect(page.sent('SaleDn/GetSourceDtlList')).toMatchObject([{ BillCode: '', BillCodeList: ['XD1', 'XD2'] }]),
  )
})

test("after another customer is chosen, a search for orders uses only that customer's terms", async () => {
  const terms = { customTaxComputationMode: 0 }
  page = await openPage('pages/WholesaleApp/selectSource/selectSource?type=1&hasConfig=true', {
    replies: {
      ...replies,
      'ContactCustomerManagement/GetContactDetail': ({ fields }: Sent) => ({
        contact_MainTable: terms,
        contactBanks_ChildTable: Number(fields.Id) === 521 ? [{ amountComputationMode: 1 }] : [],
      }),
    },
    storage: { selectSourceConfig: { hasFastSearch: true, params: { StockId: [20] } } },
  })
  for (const [id, contactName] of [
    [521, 'Pacific'],
    [522, '湖滨百货'],
  ]) {
    storage.set('selectResult', { key: 'CustomerId', data: { id, contactName } })
    await page.stack.open('pages/scanTest/scanTest')
    await page.stack.back()
    await page.settle()
  }
  await page.tap('查找来源单')
  expect(page.sent('SaleDn/GetSourceList')).toMatchObject([{ CustomerId: [522], AmountComputationModeId: '' }])
})

test('an order and a product of which lines are still to come say so, and one tap unticks all its lines', async () => {
  const sizes = [1, 2, 3].map((id) => ({ ...line, id, billCode: 'XD1', barCode: `690000${id}`, surplusQty: 10 }))
  const trousers = { ...sizes[0], id: 9, productId: 10, productName: '裤子' }
  const pageOf = (items: object[]) => ({ items, totalCount: 4 })
  page = await openPage('pages/WholesaleApp/selectSource/selectSource?type=1&hasConfig=true&isDtl=true&billCode=XD1', {
    replies: {
      ...replies,
      'SaleDn/GetSourceDtlList': ({ fields }: Sent) =>
        pageOf(fields.SkipCount ? sizes.slice(2) : [trousers, ...sizes.slice(0, 2)]),
    },
    storage: { selectSourceConfig: { hasFastSearch: false, params: { CustomerId: [521] } } },
  })
  await vi.waitFor(() => page.find('大衣'))
  const sums = () => [...document.querySelectorAll('.source-head b, .product b')].map((sum) => sum.textContent)
  expect(sums()).toEqual(['30+', '10', '20+'])
  await page.tap('6900001', '6900002')
  const box = document.querySelector<HTMLInputElement>('[aria-label="大衣"]')!
  expect(box.checked).toBe(true)
  box.click()
  await page.settle()
  expect(sums()).toEqual(['40', '10', '30'])
  expect(document.querySelectorAll(':checked')).toHaveLength(0)
})
