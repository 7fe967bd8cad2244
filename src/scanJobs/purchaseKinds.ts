import { scanCalls } from './addresses'
import { buyerPick, supplierPick } from './filters'
import type { ScanKind, SourceList } from './kind'

/** Both services list their bills in one way. */
const list = (url: string): SourceList => ({
  service: 'scm',
  url,
  query: (ouId, ouName) => ({
    anyBillCode: '',
    supplierId: [],
    businessStatus: [0],
    stockId: [],
    checkTimeStart: '',
    checkTimeEnd: '',
    purchaseOuId: [ouId],
    purchaseOuName: ouName,
  }),
  warehouse: { id: 'stockId', name: 'stockName', isList: true },
  dates: ['checkTimeStart', 'checkTimeEnd'],
  search: [{ field: 'anyBillCode', text: ['BillCode', '单号'] }],
  filters: [supplierPick, buyerPick],
  pageFields: ['skipLastId', 'maxResultCount'],
  hasOnePage: true,
  between: ({ supplierName }) => String(supplierName ?? ''),
  statuses: [
    [0, ['NotGenerated', '未生成']],
    [1, ['Generated', '已生成']],
  ],
})

export const purchaseKinds = {
  purchaseStockIn: {
    work: 'purchaseStockIn',
    title: ['PurchaseStockInScanning', '采购入库扫描'],
    codeName: 'billCode',
    route: 'pages/inv/inboundScanning/purchaseStockInScan/purchaseStockInScan',
    list: list('ScmArrivalOrderManager/QueryDataFirstTimeCreateInByApp'),
    lines: {
      endpoint: ['post', 'scm', scanCalls.linesOf('ScmArrivalOrderManager')],
      queryOf: (id) => ({ scmArrivalOrderId: id }),
      spec: 'specName',
      qty: ['qty'],
    },
    tooMany: ['CannotExceedArrivalQty', '不能超过采购到货数量'],
    submit: {
      service: 'scm',
      url: scanCalls.submitTo('ScmArrivalOrderManager'),
      body: ({ id, remark }, lines, { t }) => ({
        arrivalOrderId: id,
        isScanCode: true,
        remark: `${remark} ${t('GeneratedTips1', '由APP采购入库扫描产生')}`,
        billStatus: 4,
        detail: lines.map(({ codes, ...line }) => ({ ...line, productUniqueCodes: codes })),
      }),
    },
    isLong: true,
  },
  purchaseReturnOutbound: {
    work: 'purchaseReturnOutbound',
    title: ['PurchaseReturnOutboundScan', '采购退货出库扫描'],
    codeName: 'billCode',
    route: 'pages/inv/outboundScanning/purchaseReturnOutboundScan/purchaseReturnOutboundScan',
    list: list('ScmReturnOrderManager/QueryDataFirstTimeCreateROByApp'),
    lines: {
      endpoint: ['post', 'scm', scanCalls.linesOf('ScmReturnOrderManager')],
      queryOf: (id) => ({ scmReturnOrderId: id }),
      spec: 'specName',
      qty: ['qty'],
    },
    tooMany: ['CannotExceedPurchaseReturnQty', '不能超过采购退货数量'],
    goesOut: true,
    submit: {
      service: 'scm',
      url: scanCalls.submitTo('ScmReturnOrderManager'),
      body: ({ id, remark }, lines, { t }) => ({
        returnOrderId: id,
        isScanCode: true,
        remark: `${remark} ${t('GeneratedTips1', '由APP采购退货单扫描产生')}`,
        billStatus: 4,
        detail: lines.map(({ codes, ...line }) => ({ ...line, productUniqueCodes: codes })),
      }),
    },
  },
} satisfies Record<string, ScanKind>
