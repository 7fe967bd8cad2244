import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, refused, storeUser, type Replies } from '../../../../tests/support/openPage'
import { login, shop } from '../../../../tests/support/till'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())
const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))

/** Sells one piece for 100 to a company that wants an invoice. */
async function sell(replies: Replies) {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: {
      ...shop,
      'SysSystemManagement/GetAllList': [{ systemCode: 'EI' }],
      'InvoicePlatform/GetPlatShopConfig': { platConfig: { objectPlatform: 4, invoiceNature: 2 } },
      'TaxkindManagement/GetAll': { items: [] },
      'SdPosOrder/Create': { id: 7, billCode: 'XS1' },
      'InvoiceReq/AppCreateReqInvoice': 1,
      ...replies,
    },
  })
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await shows('共 1 件')
  await page.tap('结算')
  await shows('开发票')
  await page.tap('开发票')
  await page.type('发票抬头', ' 晨光 贸易有限公司 ')
  await page.type('税号', '91310000')
  await page.tap('随订单开票')
  await shows('税号应为 15 至 20 位数字或字母')
  await page.type('税号', '9131 0000 MA1K 3XYZ 07')
  await page.tap('随订单开票')
  await shows('已填发票')
  await page.tap('现金', '面额', '100', '确认', '完成收款')
  await shows('扫描商品开始收银')
}

test("a company's invoice is requested after its order is made", async () => {
  await sell({})
  expect(page.sent('InvoiceReq/AppCreateReqInvoice')).toEqual([
    {
      groupId: 1,
      ouId: 3,
      shopId: 11,
      posCode: 'XS1',
      invoiceType: 82,
      purchaserType: 1,
      specialInvoice: 0,
      openDeviceTypeId: 0,
      purchaserName: '晨光贸易有限公司',
      purchaserTaxpayerNo: '91310000MA1K3XYZ07',
      purchaserAddress: '',
      purchaserPhone: '',
      purchaserBank: '',
      purchaserAccount: '',
      purchaserMobile: '',
      purchaserEmail: '',
      taxationMethod: 0,
      sbillTypeid: 0,
      mbCardCode: '',
    },
  ])
  expect(page.text()).not.toContain('发票')
})

test.each<[string, Replies, string | undefined]>([
  [
    'a refusal is shown, and the sale stays',
    { 'InvoiceReq/AppCreateReqInvoice': refused('购方税号不存在') },
    '发票没有开出：购方税号不存在',
  ],
  [
    'without an answer it is looked up',
    { 'InvoiceReq/AppCreateReqInvoice': noConnection(), 'InvoiceReq/GetInvoicePosOrderCode': { id: 5 } },
    undefined,
  ],
  [
    "one that isn't found is for the office",
    { 'InvoiceReq/AppCreateReqInvoice': noConnection(), 'InvoiceReq/GetInvoicePosOrderCode': null },
    '没有收到开票结果',
  ],
])('an invoice that is requested with a sale: %s', async (_case, replies, text) => {
  await sell(replies)
  if (text) await shows(text)
  else expect(page.text()).not.toContain('发票')
  expect(page.sent('InvoiceReq/AppCreateReqInvoice')).toHaveLength(1)
  expect(page.sent('SdPosOrder/Create')).toHaveLength(1)
})

test.each([
  ['has its invoice already', { id: 5 }, 0],
  ['still lacks its invoice', null, 1],
])('after a restart an invoice is requested only if it is missing: the sale %s', async (_case, found, requests) => {
  const fields = ['TaxpayerNo', 'Address', 'Phone', 'Bank', 'Account', 'Mobile', 'Email']
  const purchaser = Object.fromEntries(fields.map((name) => [`purchaser${name}`, '']))
  const sale = {
    commodityCollectionData: [{ seq: 1, skuId: 11, qty: 1, productName: '上衣', retailPrice: 100, payamount: 100 }],
    POSMainTableData: { billCode: 'XS8' },
    invoicedataModel: { ...purchaser, purchaserName: '晨光贸易有限公司', purchaserType: 1, objectPlatform: 4 },
  }
  const payments = [{ paymentId: 901, payTypeid: 0, paymentName: '现金', currencyId: 1, amount: 100, payNum: 100 }]
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login, openSale: { posLogin: login, sale, payments, trades: [] } },
    replies: {
      ...shop,
      'SdPosOrder/AppQueryOnDuty': { items: [{ id: 8, billCode: 'XS8' }] },
      'InvoiceReq/GetInvoicePosOrderCode': found,
      'InvoiceReq/AppCreateReqInvoice': 1,
    },
  })
  await shows('收款成功')
  expect(page.sent('InvoiceReq/AppCreateReqInvoice')).toHaveLength(requests)
})
