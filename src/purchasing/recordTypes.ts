import { addRecordTypes, type RecordType } from '@/select'

const dictionary = (title: string, dictName: string): RecordType => ({
  title,
  httpMethod: 'get',
  service: 'basicPort',
  method: 'DataDictionary/GetDictItem',
  id: 'itemValue',
  name: 'itemName',
  queryKey: '',
  params: { dictName },
})
/** The records that purchase bills and their lists choose from, by the numbers under which the filter popup knows them. */
export const types = {
  ou: 1,
  supplier: 2,
  stock: 3,
  purchaseType: 7,
  returnType: 12,
  billType: 14,
  bankAccount: 15,
  dept: 17,
  priceMode: 18,
  settlement: 19,
  paymentTerm: 20,
  transport: 22,
  logistics: 24,
  computation: 25,
  currency: 26,
} as const

addRecordTypes({
  7: dictionary('选采购类型', 'SCM_PurchaseType'),
  12: dictionary('选退货类型', 'SCM_ReturnType'),
  14: {
    ...dictionary('选单据类型', ''),
    rows: [
      { itemValue: 1, itemName: '正常采购' },
      { itemValue: 2, itemName: '受托代销' },
    ],
  },
  15: {
    title: '选银行账户',
    httpMethod: 'post',
    service: 'basicPort',
    method: 'BankAccountManagement/GetAll',
    name: 'accountName',
    code: 'bankAccount',
    alias: { accountNo: 'bankAccount' },
  },
  18: dictionary('选取价方式', 'BAS_PriceMode'),
  19: dictionary('选结算类型', 'BAS_SettlementMode'),
  20: {
    title: '选付款条件',
    httpMethod: 'get',
    service: 'basicPort',
    method: 'PaymentTermManagement/GetAll',
    name: 'termName',
    params: { Status: 1 },
  },
  22: dictionary('选运输方式', 'TransportMethod'),
  24: {
    title: '选物流公司',
    httpMethod: 'post',
    service: 'basicPort',
    method: 'ContactSupplierManagement/GetSupplierPage',
    name: 'contactName',
    code: 'contactCode',
    routeField: 'url',
    params: { SearchKey: '', contactWorkPropertyId: 1 },
  },
  26: {
    title: '选货币',
    httpMethod: 'get',
    service: 'basicPort',
    method: 'CurrencyManagement/GetAll',
    name: 'currencyName',
    code: 'currencyCode',
  },
  25: dictionary('选计算方式', 'BAS_AmountComputationMode'),
})
