import { expect, test, vi } from 'vitest'
import { officeUser, type Replies } from '#test/openPage'
import { contact, openAt, page, replies } from '#test/purchaseBill'
import '@/select/SelectPage.vue'
import './SourceBills.vue'

/** A supplier who sells in dollars, and also on consignment. */
const abroad = {
  ...contact({ contactWorkPropertyId: [1, 2], taxComputationMode: 1 }),
  contactBanks_ChildTable: [
    { settlementCurrencyId: 2, amountComputationMode: 1, amountComputationModeTValue: '按结算价', isDefault: 1 },
  ],
}
const openSources = async (kind: string, adds: string, query: string, more: Replies = {}) => {
  await openAt(`pages/supplyChain/${kind}/${adds}/${adds}`, {
    // The chain has several companies.
    user: { ...officeUser, versionType: 1 },
    replies: {
      ...replies('ScmPoManager'),
      'ContactSupplierManagement/GetContactDetail': abroad,
      'ContactSupplierManagement/GetSupplierPage': { items: [{ id: 603, contactName: '欧风' }], totalCount: 1 },
      'CurrencyManagement/Get': ({ fields }: { fields: Record<string, unknown> }) =>
        Number(fields.Id) === 2 ? { id: 2, currencyName: '美元' } : { id: 1, currencyName: '人民币' },
      'CurrencyExrate/GetCurrencyExrateByOuId': { exrateValue: 7.1 },
      [query]: { items: [], totalCount: 0 },
      ...more,
    },
  })
  await page.tap('筛选', '供应商', '欧风', '确定')
}

test('the filters that a supplier sets for an arrival are visible, and can be removed one by one', async () => {
  const query = 'ScmPoManager/QueryDataFilterArrivalOrder'
  await openSources('purchaseDelivery', 'AddPurchaseDeliveryDetail', query)
  const last = () => page.sent(query).at(-1)!
  await page.tap('确定')
  expect(last()).toMatchObject({ supplierId: [603], currencyId: 2, priceModeId: 21, billType: 2 })
  page.find('美元')
  await page.tap('采购价')
  expect(last().priceModeId).toBeUndefined()
  expect(last()).toMatchObject({ currencyId: 2, billType: 2 })
})

test("an arrival that can't be made shows why, but an answer with an id opens the new arrival", async () => {
  const query = 'ScmPoManager/QueryDataFilterArrivalOrder'
  const create = 'ScmArrivalOrderManager/CreateByScmPo'
  await openSources('purchaseDelivery', 'AddPurchaseDeliveryDetail', query, {
    [query]: { items: [{ id: 5, billCode: 'CG5', status: 4, qty: 3 }], totalCount: 1 },
    [create]: { isSuccess: false, result: '订单已全部到货' },
  })
  await page.tap('确定', 'CG5', '生成采购到货单')
  await vi.waitFor(() => page.find('订单已全部到货'))
  expect(page.stack.top?.route).toContain('AddPurchaseDeliveryDetail')
  page.replies[create] = { id: 71, isSuccess: false, result: '' }
  await page.tap('生成采购到货单')
  await vi.waitFor(() => expect(page.stack.top?.address).toContain('purchaseDeliveryDetail?id=71'))
})

test("arrivals are filtered by their supplier's tax mode until the user removes the price filter", async () => {
  const query = 'ScmArrivalOrderManager/QueryDataFilterIn'
  await openSources('purchaseStockIn', 'AddPurchaseStockInDetail', query)
  await page.tap('确定')
  expect(page.sent(query).at(-1)).toMatchObject({ supplierId: [603], priceModeId: 21, taxComputationModeId: 1 })
  await page.tap('采购价')
  expect(page.sent(query).at(-1)).not.toHaveProperty('taxComputationModeId')
})

test('all orders of a supplier can be returned, of whatever type and tax', async () => {
  const query = 'ScmPoManager/QueryDataFilterReturnOrder'
  await openSources('purchaseReturn', 'AddPurchaseReturnDetail', query)
  await page.tap('确定')
  expect(page.sent(query)).toMatchObject([{ supplierId: [603], billType: 0, taxComputationModeId: -1 }])
})

test("a supplier's terms depend on the organisation, and its bill type is fixed without consignment", async () => {
  const query = 'ScmReturnOrderManager/QueryDataFilterReturnOut'
  await openSources('purchaseStockOut', 'AddPurchaseStockOutDetail', query, {
    'OuManagement/GetOusByTypePage': { items: [{ id: 33, ouName: '电商公司' }], totalCount: 1 },
    'ContactSupplierManagement/GetContactDetail': contact({ contactWorkPropertyId: [1] }),
  })
  await page.tap('采购组织', '重置', '电商公司', '确定（1）')
  expect(page.sent('OuManagement/Get').at(-1)).toMatchObject({ id: '33' })
  await page.tap('单据类型')
  expect(page.text()).toContain('选供应商后带出')
})

test("one tap widens an empty search for a supplier's orders to any bill date or delivery date", async () => {
  const returned = 'ScmPoManager/QueryDataFilterReturnOrder'
  await openSources('purchaseReturn', 'AddPurchaseReturnDetail', returned)
  await page.tap('确定', '查看更早')
  expect(page.sent(returned).at(-1)).toMatchObject({ supplierId: [603], billTimeStart: '', billTimeEnd: '' })
  page.close()
  const arriving = 'ScmPoManager/QueryDataFilterArrivalOrder'
  await openSources('purchaseDelivery', 'AddPurchaseDeliveryDetail', arriving)
  await page.tap('确定')
  page.find('交货日期 近7天')
  await page.tap('清除筛选')
  expect(page.sent(arriving).at(-1)).toMatchObject({ supplierId: [603], billType: 2, deliveryTimeEnd: '' })
})

test.each([
  ['DH1', 'DH1'],
  ['DH1,DH2', ''],
])(
  'adding to a stock-in of %s first searches for "%s", and finds other arrivals without it',
  async (sourceBillNo, first) => {
    const query = 'ScmArrivalOrderManager/QueryDataFilterIn'
    const bill = { id: 57, purchaseOuId: 3, supplierId: 601, stockId: 20, billType: 1, sourceBillNo }
    await openAt('pages/supplyChain/purchaseStockIn/AddPurchaseStockInDetail/AddPurchaseStockInDetail?adds=1', {
      storage: { purchaseTarget: bill },
      replies: { ...replies('ScmPoManager'), [query]: { items: [], totalCount: 0 } },
    })
    expect(page.sent(query)).toMatchObject([{ billCode: first, supplierId: [601] }])
    await page.type('单号', '')
    await page.tap('搜索')
    await vi.waitFor(() => expect(page.sent(query).at(-1)).toMatchObject({ billCode: '', supplierId: [601] }))
  },
)

test.each([
  ['purchaseDelivery', 'ScmPoManager/QueryDataFilterArrivalOrder', 'ScmArrivalOrderManager/CreateDtlByScmPo'],
  ['purchaseReturn', 'ScmPoManager/QueryDataFilterReturnOrder', 'ScmReturnOrderManager/CreateDtlByScmPo'],
  ['purchaseStockIn', 'ScmArrivalOrderManager/QueryDataFilterIn', 'InvPurchaseInManagement/CreateDtlByScmArrival'],
  [
    'purchaseStockOut',
    'ScmReturnOrderManager/QueryDataFilterReturnOut',
    'InvPurchaseReturnOutManagement/CreateDtlByScmReturnOrder',
  ],
])('goods of a chosen source are added to the open %s, and not to a new one', async (kind, query, add) => {
  const adds = `AddP${kind.slice(1)}Detail`
  const sources = [5, 6].map((id) => ({ id, billCode: `LY${id}`, status: 4, qty: 3 }))
  await openAt(`pages/supplyChain/${kind}/${adds}/${adds}?adds=1`, {
    storage: { purchaseTarget: { id: 57, ouId: 3, purchaseOuId: 3, supplierId: 601, stockId: 20, billType: 1 } },
    replies: { ...replies('ScmPoManager'), [query]: { items: sources, totalCount: 2 }, [add]: { isSuccess: true } },
  })
  await page.tap('LY6', '加入单据')
  await vi.waitFor(() => expect(page.sent(add)).toHaveLength(1))
  const [{ id, ...sent }] = page.sent(add)
  expect([id, Object.values(sent)]).toEqual([57, expect.arrayContaining([[6]])])
})
