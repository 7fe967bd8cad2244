import { afterEach } from 'vitest'
import { officeUser, openPage, type Replies } from './openPage'

/** Purchase bill 57 on its page, which is closed after each test. */

export const supplierUser = { ...officeUser, userType: 3, platformType: 3, contactId: 601, contact_name: '华美制衣' }
export const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }
export const contact = (more: object = {}) => ({
  contact_MainTable: {
    taxComputationMode: 0,
    priceMode: 21,
    priceModeTValue: '采购价',
    contactWorkPropertyId: [3],
    paymentTermId: 1,
    ...more,
  },
  contactBanks_ChildTable: [
    { settlementCurrencyId: 1, amountComputationMode: 1, amountComputationModeTValue: '按结算价', isDefault: 1 },
  ],
})
export const sku = (id: number, qty: number) => ({
  id,
  skuId: 100 + id,
  barCode: `690000${id}`,
  colorName: '白',
  sizeName: ['M', 'L', 'XL'][id - 1],
  qty,
  price: 52,
  discount: 1,
  settlementPrice: 52,
  arrivalOrderDtlId: 40 + id,
})
export const purchaseTypes = [
  { itemValue: 7, itemName: '现货采购', itemCode: 'SpotPurchasing' },
  { itemValue: 8, itemName: '期货采购', itemCode: 'Futures' },
]
export const lines = (...rows: object[]) => ({
  items: [
    {
      productDtl: [{ productId: 9, productCode: 'T1', productName: '纯棉上衣', skuDtl: rows }],
      orgTaxSettlementAmount: 520,
      taxAmount: 59.82,
      sum: 5,
      qty: 5,
      canInQty: 3,
    },
  ],
  totalCount: 1,
})

export function replies(service: string, header: object = {}): Replies {
  const all = [
    'Create',
    'Update',
    'Send',
    'Audit',
    'AntiSend',
    'Delete',
    'Price',
    'Money',
    'SettlementPrice',
    'RetailPrice',
  ]
  return {
    'ModuleManagement/GetButtonPermission': Object.fromEntries(all.map((right) => [right, true])),
    'BasParaConfig/GetParasByCodes': [
      { paraCode: 'Sys0011', paraValue: '4' },
      { paraCode: 'Sys_batchmanagement', paraValue: '1' },
    ],
    'DataDictionary/GetDictItem': [{ itemValue: 7, itemName: '现货采购', itemCode: 'SpotPurchasing' }],
    'OuManagement/Get': { baseCurrencyId: 1 },
    'CurrencyManagement/Get': { id: 1, currencyName: '人民币' },
    'ContactSupplierManagement/GetContactDetail': contact(),
    [`${service}/Get`]: {
      id: 57,
      billCode: 'CD57',
      status: 0,
      supplierId: 601,
      supplierName: '华美制衣',
      stockId: 20,
      stockName: '中心仓',
      purchaseOuId: 3,
      billType: 1,
      currencyId: 1,
      exrateValue: 1,
      ouId: 3,
      ...header,
    },
    [`${service}/GetListByApp`]: lines(sku(1, 5), sku(2, 0)),
    [`${service}/GetTotalOfBillByApp`]: { orgTaxSettlementAmount: 416, taxAmount: 47.86, qty: 8, canInQty: 0 },
  }
}

/** The replies to a stock-in that was made from an arrival. */
export const stockIn = (more: Replies = {}) => ({
  ...replies('InvPurchaseInManagement', { sourceBillNo: 'DH1' }),
  'InvPurchaseInManagement/PreModSupDisByApp': {
    dtlUpdateList: [{ skuId: 101, discount: 0.95, settlementPrice: 49, settlementAmount: 392 }],
  },
  'InvPurchaseInManagement/QueryArrivalSKUQtyById': [{ skuId: 101, arrivalOrderDtlId: 41, qty: 3 }],
  'InvPurchaseInManagement/CreateOrUpdateByApp': { isSuccess: true },
  'InvPurchaseInManagement/UpdateAmount': null,
  ...more,
})

export let page: Awaited<ReturnType<typeof openPage>>
/** For tests that open another page, or open this one in another way. */
export const openAt = async (...asked: Parameters<typeof openPage>) => (page = await openPage(...asked))
export const open = async (
  kind: string,
  more: { id?: number; user?: typeof officeUser; storage?: Record<string, unknown>; replies: Replies },
) =>
  (page = await openPage(`pages/supplyChain/${kind}/${kind}Detail/${kind}Detail?id=${more.id ?? 57}`, {
    storage: { CurrentShop },
    ...more,
  }))
afterEach(() => page?.close())
/** Unfolds a rarely used part of the page. */
export async function openMore(button: string) {
  ;[...document.querySelectorAll<HTMLElement>('button')]
    .find((other) => [other.textContent?.trim(), other.getAttribute('aria-label')].includes(button))!
    .click()
  await page.settle()
}
