import { expect, test, vi } from 'vitest'
import { momentText } from '@/common'
import { updateToday } from '@/store'
import { noConnection, storeUser } from '#test/openPage'
import { supplierUser, CurrentShop, contact, purchaseTypes, replies, page, open } from '#test/purchaseBill'
import { storage } from '#test/storage'
import './PurchaseBill.vue'
import './PurchaseList.vue'

test('a new order gets its supplier’s terms, and a save reports a supplier that lacks some', async () => {
  const asked = { ...replies('ScmPoManager'), 'ScmpoManager/Create': { id: 57 } }
  await open('purchaseOrder', { id: 0, user: supplierUser, replies: asked })
  await vi.waitFor(() => page.find('采购价'))
  await page.tap('保存')
  expect(page.sent('ScmpoManager/Create')).toMatchObject([
    {
      supplierId: 601,
      purchaseTypeId: 7,
      priceModeId: 21,
      amountComputationModeId: 1,
      paymentTermId: 1,
      billType: 1,
      currencyId: 1,
      stockId: 0,
      deptId: 0,
      deliveryDate: expect.stringMatching(/T\d\d:00:00\.000Z$/),
      scmPoDtlCreateList: [],
      scmPoDtlDeleteList: [],
    },
  ])
  page.close()
  await open('purchaseOrder', {
    id: 0,
    user: supplierUser,
    replies: { ...asked, 'ContactSupplierManagement/GetContactDetail': contact({ paymentTermId: '' }) },
  })
  await vi.waitFor(() => page.find('采购价'))
  await page.tap('保存')
  expect(page.text()).toContain('请设置供应商华美制衣的付款条件。')
  expect(page.sent('ScmpoManager/Create')).toEqual([])
})

test('a new order that was left open for days isn’t due before the day on which it is saved', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-05-01T18:00') })
  const asked = { ...replies('ScmPoManager'), 'ScmpoManager/Create': { id: 57 } }
  await open('purchaseOrder', { id: 0, user: supplierUser, replies: asked })
  await vi.waitFor(() => page.find('采购价'))
  vi.setSystemTime(new Date('2026-05-12T09:00'))
  updateToday()
  await page.tap('保存')
  const [{ deliveryDate }] = page.sent('ScmpoManager/Create')
  vi.useRealTimers()
  updateToday()
  expect(new Date(deliveryDate as string).getDate()).toBe(12)
})

test.each([
  ['after a reload', 'windowName', []],
  ['in the window after a crash, once the user confirms it', '', ['继续填写']],
])('choices for a new order still replace its supplier’s terms %s', async (_case, ownName, taps) => {
  const order = {
    id: 0,
    user: supplierUser,
    replies: {
      ...replies('ScmPoManager'),
      'DataDictionary/GetDictItem': purchaseTypes,
      'ScmpoManager/Create': { id: 57 },
    },
  }
  await open('purchaseOrder', order)
  await vi.waitFor(() => page.find('采购价'))
  await page.tap('采购类型', '期货采购')
  window.dispatchEvent(new Event('pagehide'))
  const names = [`typed:bill ${page.stack.top!.address}`, ownName].filter(Boolean)
  const left = Object.fromEntries(names.map((name) => [name, storage.get(name)]))
  page.close()
  await open('purchaseOrder', { ...order, storage: { CurrentShop, ...left } })
  await page.tap(...taps, '保存')
  expect(page.sent('ScmpoManager/Create')).toMatchObject([{ supplierId: 601, purchaseTypeId: 8 }])
})

test('an order saved without an answer in the evening is found in the morning, not made twice', async () => {
  const made = { id: 58, billCode: 'CD58', createdTime: new Date().toISOString(), supplierName: '华美制衣', qty: 0 }
  const answers = {
    ...replies('ScmPoManager'),
    'ScmpoManager/Create': noConnection(),
    'ScmpoManager/QueryDataPaging': { pagedResultDtoList: { items: [made], totalCount: 1 } },
  }
  await open('purchaseOrder', { id: 0, user: supplierUser, replies: answers })
  await vi.waitFor(() => page.find('采购价'))
  await page.tap('保存', '确定')
  const { at } = storage.get('attempt:bill:purchaseOrder-0') as { at: number }
  const evening = Date.now()
  const clock = vi.spyOn(Date, 'now').mockReturnValue(evening + 86_400_000)
  await page.tap('保存')
  page.find('CD58')
  // A colleague may have created other bills after that.
  page.find(`${momentText(at)} 的保存没有结果`)
  clock.mockRestore()
  const [{ billTimeStart }] = page.sent('ScmpoManager/QueryDataPaging') as { billTimeStart: string }[]
  expect(Date.parse(billTimeStart)).toBeLessThanOrEqual(evening)
  expect(page.sent('ScmpoManager/Create')).toHaveLength(1)
})

test('choices made after a save without an answer are kept for the order once it is found', async () => {
  const made = { id: 57, billCode: 'CD57', createdTime: new Date().toISOString(), supplierName: '华美制衣', qty: 0 }
  const answers = {
    ...replies('ScmPoManager', {
      deliveryDate: '2027-01-05T00:00:00Z',
      purchaseTypeId: 7,
      priceModeId: 21,
      amountComputationModeId: 1,
    }),
    'ScmPoManager/Update': { id: 57 },
    'DataDictionary/GetDictItem': purchaseTypes,
    'ScmpoManager/Create': noConnection(),
    'ScmpoManager/QueryDataPaging': { pagedResultDtoList: { items: [made], totalCount: 1 } },
  }
  await open('purchaseOrder', { id: 0, user: supplierUser, replies: answers })
  await vi.waitFor(() => page.find('采购价'))
  await page.tap('保存', '确定', '采购类型', '期货采购', '保存')
  await page.tap('CD57')
  expect(page.text()).toContain('没有保存的修改还在')
  await page.tap('保存')
  expect(page.sent('ScmPoManager/Update')).toMatchObject([{ id: 57, purchaseTypeId: 8 }])
})

test.each([
  ['is another one, and goes out', '这是另一张，保存', 1, ''],
  ['is the lost one written anew, which stays as it is', 'CD57', 0, 'id=57'],
])('after an order that got no answer, the next new order %s', async (_case, choice, sent, address) => {
  const made = { id: 57, billCode: 'CD57', createdTime: new Date().toISOString(), supplierName: '华美制衣', qty: 0 }
  const answers = {
    ...replies('ScmPoManager'),
    'DataDictionary/GetDictItem': purchaseTypes,
    'ScmpoManager/Create': noConnection(),
    'ScmpoManager/QueryDataPaging': { pagedResultDtoList: { items: [made], totalCount: 1 } },
  }
  const begin = async (left = {}) => {
    const storage = { CurrentShop, ...left }
    await open('purchaseOrder', { id: 0, user: supplierUser, replies: answers, storage })
    await vi.waitFor(() => page.find('采购价'))
  }
  await begin()
  await page.tap('保存', '确定')
  const name = 'attempt:bill:purchaseOrder-0'
  const left = { [name]: storage.get(name) }
  page.close()
  await begin(left)
  page.replies['ScmpoManager/Create'] = { id: 58 }
  await page.tap('采购类型', '期货采购', '保存')
  page.find('刚填的这张，下面已经有了吗？')
  await page.tap(choice)
  expect(page.sent('ScmpoManager/Create')).toHaveLength(sent)
  expect(page.text()).not.toContain('没有保存的修改还在')
  expect(page.stack.top!.address).toContain(address)
})

test('a field that a new order lacks shows its fault until it is filled in', async () => {
  const answers = { ...replies('ScmPoManager'), 'DataDictionary/GetDictItem': purchaseTypes }
  await open('purchaseOrder', { id: 0, replies: answers })
  await page.tap('保存')
  const faults = () => [...document.querySelectorAll('.row-fault')].map((fault) => fault.textContent)
  expect(faults()).toEqual(['请选择供应商！'])
  storage.set('selectResult', { key: 'supplierId', data: { id: 601, contactName: '华美制衣' } })
  await page.stack.open('pages/scanTest/scanTest')
  await page.stack.back()
  await vi.waitFor(() => expect(faults()).toEqual([]))
})

async function choose(id: number, contactName: string) {
  storage.set('selectResult', { key: 'supplierId', data: { id, contactName } })
  await page.stack.open('pages/scanTest/scanTest')
  await page.stack.back()
  await page.settle()
}

test('a supplier’s new terms reach an order when the supplier is chosen again', async () => {
  const answers = { ...replies('ScmPoManager'), 'ScmpoManager/Create': { id: 57 } }
  const lacking = { 'ContactSupplierManagement/GetContactDetail': contact({ paymentTermId: '' }) }
  await open('purchaseOrder', { id: 0, replies: { ...answers, ...lacking } })
  await choose(601, '华美制衣')
  await page.tap('保存')
  expect(document.querySelector('.row-fault')!.textContent).toBe('请设置供应商华美制衣的付款条件。')
  Object.assign(page.replies, answers)
  await choose(601, '华美制衣')
  await page.tap('保存')
  expect(page.sent('ScmpoManager/Create')).toMatchObject([{ supplierId: 601, paymentTermId: 1 }])
})

test('a stock-in from a supplier without price mode and bank has its terms chosen on the bill', async () => {
  const service = 'InvPurchaseInManagement'
  const made = { ...contact({ priceMode: '', priceModeTValue: '' }), contactBanks_ChildTable: [] }
  const modes: Record<string, object[]> = {
    BAS_PriceMode: [{ itemValue: 21, itemName: '采购价' }],
    BAS_AmountComputationMode: [{ itemValue: 1, itemName: '按结算价' }],
  }
  await open('purchaseStockIn', {
    id: 0,
    user: storeUser,
    replies: {
      ...replies(service),
      'ContactSupplierManagement/GetContactDetail': made,
      'DataDictionary/GetDictItem': ({ fields }: { fields: Record<string, string> }) => modes[fields.dictName] ?? [],
      [`${service}/CreateNew`]: { isSuccess: true, purInBas: { id: 57 } },
    },
  })
  await choose(601, '华美制衣')
  await page.tap('取价方式', '采购价', '计算方式', '按结算价', '保存')
  await vi.waitFor(() =>
    expect(page.sent(`${service}/CreateNew`)).toMatchObject([{ priceModeId: 21, amountComputationModeId: 1 }]),
  )
})

test('a supplier whose terms can’t be loaded isn’t chosen, so no order has another one’s terms', async () => {
  await open('purchaseOrder', { id: 0, replies: replies('ScmPoManager') })
  await choose(601, '华美制衣')
  page.replies['ContactSupplierManagement/GetContactDetail'] = noConnection()
  await choose(604, '欧风面料')
  expect(page.text()).toContain('网络连接异常')
  expect(page.text()).toContain('华美制衣')
  expect(page.text()).not.toContain('欧风面料')
})

test('saving a new order requests the supplier’s terms again if they failed to load before', async () => {
  const silent = { 'OuManagement/Get': noConnection(), 'ContactSupplierManagement/GetContactDetail': noConnection() }
  const answers = { ...replies('ScmPoManager'), 'ScmpoManager/Create': { id: 57 } }
  await open('purchaseOrder', { id: 0, user: supplierUser, replies: { ...answers, ...silent } })
  await page.settle()
  Object.assign(page.replies, answers)
  await page.tap('保存')
  expect(page.sent('ScmpoManager/Create')).toMatchObject([
    { currencyId: 1, exrateValue: 1, priceModeId: 21, billType: 1 },
  ])
})

test('a new order gets its terms and one without lines opens, even if services omit empty lists', async () => {
  const answers = { ...replies('ScmPoManager'), 'DataDictionary/GetDictItem': null, 'ScmPoManager/GetListByApp': {} }
  await open('purchaseOrder', { id: 0, user: supplierUser, replies: answers })
  await vi.waitFor(() => page.find('采购价'))
  page.close()
  await open('purchaseOrder', { replies: answers })
  expect(page.text()).toContain('还没有明细')
})
