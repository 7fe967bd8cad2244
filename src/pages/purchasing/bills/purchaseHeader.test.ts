import { expect, test, vi } from 'vitest'
import { plainDay } from '@/common'
import { shownToast } from '@/platform'
import type { Replies } from '#test/openPage'
import { contact, lines, open, openMore, page, replies, supplierUser } from '#test/purchaseBill'
import '@/select/SelectPage.vue'
import './PurchaseBill.vue'

test('lines fix the supplier of an order but not of a stock-in, which keeps its currency and department', async () => {
  const foreign = {
    settlementCurrencyId: 2,
    amountComputationMode: 1,
    amountComputationModeTValue: '按结算价',
    isDefault: 1,
  }
  const answers = (service: string): Replies => ({
    ...replies(service, { sourceBillNo: 'DH1', deptId: 5, deptName: '女装部', currencyName: '人民币' }),
    'ContactSupplierManagement/GetContactDetail': { ...contact(), contactBanks_ChildTable: [foreign] },
    'ContactSupplierManagement/GetSupplierPage': { items: [{ id: 603, contactName: '欧风' }], totalCount: 1 },
    [`${service}/QueryArrivalSKUQtyById`]: [],
  })
  const openHeader = async (kind: string, service: string) => {
    await open(kind, { replies: answers(service) })
    await openMore('更多')
    await page.tap('更多信息')
  }
  await openHeader('purchaseOrder', 'ScmPoManager')
  expect(page.find('供应商').closest('.cell')!.className).toContain('disabled')
  page.close()
  await openHeader('purchaseStockIn', 'InvPurchaseInManagement')
  expect(page.find('部门').closest('.cell')!.className).toContain('disabled')
  await page.tap('供应商')
  await page.tap('欧风')
  await vi.waitFor(() => page.find('欧风'))
  expect(page.text()).toContain('人民币')
})

test.each([
  ['purchaseStockIn', 'InvPurchaseInManagement', 0],
  ['purchaseDelivery', 'ScmArrivalOrderManager', 4],
])(
  '%s: a changed bill type can be changed back, and only an arrival keeps its settlement mode',
  async (kind, service, settlementModeId) => {
    const day = '2027-01-05T00:00:00Z'
    const header = { billType: 2, billTypeName: '受托代销', settlementModeId: 4, arrivalDate: day, billDate: day }
    const billTypes = [
      { itemValue: 1, itemName: '正常采购' },
      { itemValue: 2, itemName: '受托代销' },
    ]
    const answers = {
      ...replies(service, { ...header, priceModeId: 21, amountComputationModeId: 1 }),
      'ContactSupplierManagement/GetContactDetail': contact({ contactWorkPropertyId: [1, 2] }),
      'DataDictionary/GetDictItem': billTypes,
      [`${service}/Update`]: { id: 57 },
      [`${service}/UpdateNew`]: { isSuccess: true, purInBas: { id: 57 } },
    }
    await open(kind, { replies: answers })
    const openHeader = async () => {
      await openMore('更多')
      await page.tap('更多信息')
    }
    await openHeader()
    await page.tap('单据类型', '正常采购', '确定', '保存')
    const [saved] = [`${service}/Update`, `${service}/UpdateNew`].flatMap((method) => page.sent(method))
    expect(saved).toMatchObject({ billType: 1, settlementModeId })
    page.replies[`${service}/Get`] = { ...(page.replies[`${service}/Get`] as object), ...(saved as object) }
    await openHeader()
    await page.tap('单据类型', '受托代销')
    page.find('受托代销')
  },
)

test("an order's payment term has the same names and choices as on its supplier's record", async () => {
  const terms = [
    { id: 1031, termName: '月结30天' },
    { id: 1032, termName: '货到付款' },
  ]
  const chosen = { purchaseTypeId: 7, priceModeId: 21, amountComputationModeId: 1, paymentTermId: 1031 }
  const answers = {
    ...replies('ScmPoManager', { ...chosen, deliveryDate: '2027-01-05T00:00:00Z' }),
    'PaymentTermManagement/GetAll': { items: terms, totalCount: 2 },
    'ScmPoManager/Update': { id: 57 },
  }
  await open('purchaseOrder', { replies: answers })
  await openMore('更多')
  await page.tap('更多信息')
  await vi.waitFor(() => page.find('月结30天'))
  // Else the service answers with a part of a long list.
  expect(page.sent('PaymentTermManagement/GetAll')).toMatchObject([{ MaxResultCount: '9999' }])
  await page.tap('付款条件', '货到付款')
  page.find('货到付款')
  await page.tap('确定', '保存')
  expect(page.sent('ScmPoManager/Update')).toMatchObject([{ paymentTermId: 1032 }])
})

test('the day on which goods will arrive is sent as that day, whatever the time zone', async () => {
  const answers = { ...replies('ScmArrivalOrderManager', { arrivalDate: null }), 'ScmArrivalOrderManager/Update': {} }
  await open('purchaseDelivery', { replies: answers })
  await openMore('更多')
  await page.tap('更多信息', '今天', '确定', '保存')
  expect(page.sent('ScmArrivalOrderManager/Update')).toMatchObject([{ arrivalDate: plainDay(new Date()) }])
})

test('an arrival takes the retail price mode of its supplier, even if the chain no longer uses it', async () => {
  const answers = {
    ...replies('ScmArrivalOrderManager', { arrivalDate: '2027-01-05T00:00:00Z' }),
    'ScmArrivalOrderManager/GetListByApp': lines(),
    'BasParaConfig/GetParasByCodes': [{ paraCode: 'CG0015', paraValue: '1' }],
    'ContactSupplierManagement/GetSupplierPage': { items: [{ id: 603, contactName: '欧风' }], totalCount: 1 },
    'ContactSupplierManagement/GetContactDetail': contact({ priceMode: 12, priceModeTValue: '按零售价' }),
  }
  await open('purchaseDelivery', { replies: answers })
  await openMore('更多')
  await page.tap('更多信息', '供应商', '欧风')
  await vi.waitFor(() => page.find('按零售价'))
})

test('an arrival needs a warehouse before goods can be added from its orders', async () => {
  const service = 'ScmArrivalOrderManager'
  await open('purchaseDelivery', { replies: replies(service, { stockId: 0, stockName: '' }) })
  await openMore('更多')
  await page.tap('从来源单添加')
  expect(shownToast.now?.text).toBe('请选择仓库名称！')
  // The page with the missing field.
  await vi.waitFor(() => page.find('仓库名称*'))
})

test.each([
  ['purchaseOrder', 'ScmPoManager', true],
  ['purchaseDelivery', 'ScmArrivalOrderManager', false],
  ['purchaseStockIn', 'InvPurchaseInManagement', false],
  ['purchaseReturn', 'ScmReturnOrderManager', false],
  ['purchaseStockOut', 'InvPurchaseReturnOutManagement', false],
])("%s: a bill that moves goods can't be sent without a warehouse, but an order can", async (kind, service, isFree) => {
  await open(kind, {
    replies: { ...replies(service, { stockId: 0, stockName: '' }), [`${service}/Send`]: [{ isSuccess: true }] },
  })
  await page.tap('送审')
  if (isFree) await page.tap('确定')
  await vi.waitFor(() => expect(page.sent(`${service}/Send`)).toHaveLength(isFree ? 1 : 0))
  expect(shownToast.now?.text === '请选择仓库名称！').toBe(!isFree)
  if (!isFree) await vi.waitFor(() => page.find('仓库名称*'))
})

test('saving an arrival without a warehouse opens that field, which a new bill has on its own page', async () => {
  const header = {
    ...{ stockId: 0, stockName: '', arrivalDate: '2027-01-05T00:00:00Z' },
    scmPoAttachments: [{ fileName: 'a.jpg', fileUrl: '/a.jpg' }],
  }
  await open('purchaseDelivery', { replies: replies('ScmArrivalOrderManager', header) })
  await openMore('更多')
  await page.tap('图片', '删除')
  document.querySelector<HTMLElement>('.dialog-mask button:last-child')!.click()
  await page.settle()
  await page.tap('保存')
  expect(shownToast.now?.text).toBe('请选择仓库名称！')
  await vi.waitFor(() => page.find('仓库名称*'))
  page.close()
  await open('purchaseStockIn', { id: 0, user: supplierUser, replies: replies('InvPurchaseInManagement') })
  await vi.waitFor(() => page.find('华美制衣'))
  await page.tap('保存')
  expect([shownToast.now?.text, page.stack.pages.length]).toEqual(['请选择仓库名称！', 1])
})
