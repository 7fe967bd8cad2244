import { officeUser, type Replies } from './openPage'

/** Wholesale order 57 with a line of coats, and the replies for the pages of all wholesale bills. */

export const coat = {
  skuId: 100,
  skuCode: 'D1-M',
  barcode: '6900001',
  productId: 9,
  productCode: 'D1',
  productName: '大衣',
  retailPrice: 900,
}
export const saved = {
  ...coat,
  id: 1,
  barCode: '6900001',
  qty: 5,
  discount: 1,
  taxRate: 13,
  factor: 1,
  deliveryDate: '2026-12-30',
  orgTaxPrice: 113,
  orgTaxSettlementPrice: 113,
  orgSettlementPrice: 100,
  orgTaxSettlementAmount: 565,
  orgSettlementAmount: 500,
  orgTaxAmount: 65,
  taxSettlementAmount: 4011.5,
}
export const header = {
  id: 57,
  billCode: 'XD57',
  status: 0,
  createrId: officeUser.userId,
  hasDtl: true,
  saleOuId: 3,
  stockOuId: 3,
  stockId: 20,
  stockName: '中心仓',
  customerId: 521,
  customerName: 'Pacific',
  saleTypeId: 1,
  currencyId: 2,
  currencyName: '美元',
  exrateValue: 7.1,
  exrateModeId: 1,
  priceModeId: 11,
  amountComputationModeId: 1,
  taxComputationModeId: 0,
  setPriceDecimalPlaces: 2,
  setAmountDecimalPlaces: 2,
  consignee: null,
}
export const customer = {
  contact_MainTable: { ouId: 3, customTaxComputationMode: 0, customPriceMode: 0 },
  contactBanks_ChildTable: [
    { isDefault: true, pirceDecimal: 2, amountDecimal: 2, amountComputationMode: 1, settlementCurrencyId: 2 },
  ],
  contactAddresses_ChildTable: [
    { isDefault: true, contactPerson: 'Ann', phone: '136', adAreaLevel1: '上海市', completeAddress: '外贸路 12 号' },
  ],
}
export const parameters = { Sys0002: '4', Sys0003: '2', Sys0009: '6', Sys0084: '0', Sale0002: '1', KC0004: '0' }
export const replies: Replies = {
  'ModuleManagement/GetButtonPermission': {
    Create: true,
    Update: true,
    Send: true,
    Audit: true,
    Price: true,
    Discount: true,
    Money: true,
    Circulation: true,
  },
  'BasParaConfig/GetParasByCodes': Object.entries(parameters).map(([paraCode, paraValue]) => ({ paraCode, paraValue })),
  'SysSystemManagement/GetAllList': [],
  'OuManagement/Get': { baseCurrencyId: 1, basBusiness: { stmOuId: 3, stmOuId_OuName: '示范零售' } },
  'CurrencyExrate/GetCurrencyExrateByOuId': { exrateValue: 7.1, exrateModeId: 1 },
  'ContactCustomerManagement/GetCustomerPage': {
    items: [{ id: 521, contactName: 'Pacific', contactCode: 'KH521' }],
    totalCount: 1,
  },
  'ContactCustomerManagement/GetContactDetail': customer,
  'SaleSo/SearchSaleTypeByPermission': [{ itemValue: 1, itemCode: 'X1', itemName: '现货批发' }],
  'Price/GetNewRetailAndWholePrice': [{ skuId: 100, wholePrice: 113, retailPrice: 226 }],
  // Sold wholesale in boxes of twelve.
  'ProductManagement/Get': { multiUnitEnabled: true, unitId: 1 },
  'ProductUnitManagement/GetProductUnitList': [{ unitId: 1 }, { unitId: 7, unitName: '箱', isDefaultWhole: true }],
  'ProductUnitManagement/GetBasProductUnitFactor': [{ factor: 12 }],
  'ContactSupplierManagement/GetTaxRate': [{ taxRate: 13 }],
  'SaleSo/Get': header,
  'SaleSo/GetSaleSoDtlList': {
    pagedResultDtoList: { items: [saved], totalCount: 1 },
    totalDto: { qty: 5, orgTaxSettlementAmount: 565, taxSettlementAmount: 4011.5 },
  },
  'SaleSo/GetSaleSoDtlListBySkuIds': [saved],
  'InvDoManagement/CheckStock': [],
  'SaleSo/Create': { id: 57 },
  'SaleSo/Update': { id: 57 },
  'SaleSo/Send': [],
}

export const shirt = {
  ...saved,
  id: 2,
  skuId: 200,
  barcode: '6900009',
  barCode: '6900009',
  productId: 10,
  productCode: 'S1',
  productName: '衬衫',
}
export const linesOf = (...items: object[]) => ({
  pagedResultDtoList: { items, totalCount: items.length },
  totalDto: { qty: 10 },
})
