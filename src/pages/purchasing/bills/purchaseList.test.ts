import { expect, test } from 'vitest'
import { storeUser } from '#test/openPage'
import { CurrentShop, openAt, page, replies, supplierUser } from '#test/purchaseBill'
import '@/select/SelectPage.vue'
import './PurchaseBill.vue'
import './PurchaseList.vue'

test('shops and suppliers see only their orders, even after a reset; names are not sent, and joint queries ignore dates', async () => {
  const list = (query = '') => `pages/supplyChain/purchaseOrder/purchaseOrderList${query}`
  const answers = {
    ...replies('ScmPoManager'),
    'ScmpoManager/QueryDataPaging': { pagedResultDtoList: { items: [], totalCount: 0 } },
  }
  const last = () => page.sent('ScmpoManager/QueryDataPaging').at(-1)!
  await openAt(list(), { user: storeUser, storage: { CurrentShop }, replies: answers })
  await page.tap('筛选', '重置', '确定')
  expect(last()).toMatchObject({
    stockId: [21],
    inStockId: [21],
    inStockName: '人民路店仓',
    purchaseOuId: [3],
    skipCount: 0,
    maxResultCount: 10,
  })
  expect(Object.keys(last()).filter((name) => name.includes(':'))).toEqual([])
  page.close()
  await openAt(list('?billCodeList=CD1%2CCD2'), { user: supplierUser, replies: answers })
  expect(last()).toMatchObject({ anyBillCode: 'CD1,CD2', createdTimeStart: '', supplierId: [601] })
  page.close()
  await openAt(list('?billCodeList=CD1%2CCD2&sbillNo=QG1'), { user: supplierUser, replies: answers })
  expect(last()).toMatchObject({ anyBillCode: '', sbillNo: 'QG1' })
})

test.each([
  ['purchaseDelivery', 'ScmArrivalOrderManager', [31]],
  ['purchaseStockIn', 'InvPurchaseInManagement', [3]],
])('a shop can filter deliveries, but not stock-ins, by who bought them: %s', async (kind, manager, purchaseOuId) => {
  const query = `${manager}/QueryDataPaging`
  await openAt(`pages/supplyChain/${kind}/${kind}List`, {
    user: { ...storeUser, versionType: 1 },
    storage: { CurrentShop },
    replies: {
      ...replies(manager),
      [query]: { items: [], totalCount: 0 },
      'OuManagement/GetOusByTypePage': { items: [{ id: 31, ouName: '总部' }], totalCount: 1 },
    },
  })
  await page.tap('筛选', '采购组织')
  if (purchaseOuId[0] === 31) await page.tap('重置', '总部', '确定（1）')
  await page.tap('确定')
  expect(page.sent(query).at(-1)).toMatchObject({ purchaseOuId, stockId: [21] })
})

test('a user whose shop has no warehouse is told so, and sees no stock-ins', async () => {
  await openAt('pages/supplyChain/purchaseStockIn/purchaseStockInList', {
    user: storeUser,
    storage: { CurrentShop: { ...CurrentShop, stockId: 0 } },
    replies: replies('InvPurchaseInManagement'),
  })
  expect(page.text()).toContain('当前用户没有仓库')
  expect(page.sent('InvPurchaseInManagement/QueryDataPaging')).toEqual([])
})

test('the order list shows the own organisation if none is chosen, and finds people by their user id', async () => {
  await openAt('pages/supplyChain/purchaseOrder/purchaseOrderList', {
    replies: {
      ...replies('ScmPoManager'),
      'ScmpoManager/QueryDataPaging': { pagedResultDtoList: { items: [], totalCount: 0 } },
      'OuManagement/GetOusByTypePage': {
        items: [3, 31].map((id) => ({ id, ouName: `组织${id}` })),
        totalCount: 2,
      },
      'User/GetAll': { items: [{ id: 101, displayName: '陈静', userCode: 'cj' }], totalCount: 1 },
    },
  })
  const last = () => page.sent('ScmpoManager/QueryDataPaging').at(-1)!
  await page.tap('筛选', '采购组织', '组织31', '确定（2）', '修改人', '陈静', '确定（1）', '确定')
  expect(last()).toMatchObject({ purchaseOuId: [3, 31], modifiedBy: [101] })
  await page.tap('筛选', '采购组织', '重置', '确定', '修改人', '陈静', '确定', '确定')
  expect(last()).toMatchObject({ purchaseOuId: [3], modifiedBy: [] })
  // No dictionary has the two types of bills.
  await page.tap('筛选', '单据类型', '受托代销', '确定（1）', '确定')
  expect(last()).toMatchObject({ billTypeList: [2] })
  await page.tap('筛选', '单据类型', '重置', '确定', '确定')
  // The list only has the filters that it began with.
  expect([...document.querySelectorAll('.list-narrowings button')].map((chip) => chip.textContent?.trim())).toEqual([
    '近7天',
  ])
})

test.each([
  ['purchaseOrder', 'ScmpoManager', true],
  ['purchaseDelivery', 'ScmArrivalOrderManager', false],
])(
  'on a tablet an empty list opens a new %s only if this kind can be written by hand',
  async (kind, manager, isNew) => {
    await openAt(`pages/supplyChain/${kind}/${kind}List`, {
      replies: { ...replies(manager), [`${manager}/QueryDataPaging`]: { items: [], totalCount: 0 } },
    })
    page.find('查看更早')
    expect(!!page.stack.top!.panes.get('right')?.top).toBe(isNew)
  },
)
