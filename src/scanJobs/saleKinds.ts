import { kept } from '@/store'
import { scanCalls } from './addresses'
import { customerPick } from './filters'
import type { CountedLine, ListQuery, ScanKind, SourceBill, SourceList, SubmissionContext } from './kind'

const records = (codes: string[]) => codes.map((productUniqueCode) => ({ productUniqueCode }))

const list = (url: string, idField: string, userFields: () => ListQuery, isFree: boolean): SourceList => ({
  service: 'sale',
  url,
  query: () => ({
    billCode: '',
    businessStatus: 1,
    outStockId: 0,
    customerId: 0,
    startCheckTime: '',
    endCheckTime: '',
    ...userFields(),
  }),
  warehouse: { id: 'outStockId', name: 'outStockName', isFree },
  dates: ['startCheckTime', 'endCheckTime'],
  search: [{ field: 'billCode', text: ['BillCode', '单号'] }],
  filters: [customerPick],
  between: ({ customerName }) => String(customerName ?? ''),
  statuses: [[1, ['NotGenerated', '未生成']]],
  idField,
  pageSize: 50,
})

const user = () => kept.USER_INFO.get()
const pickerFields = () => ({ pickId: user()?.userId })
const reviewerFields = () => ({ reviewId: user()?.userId, isReviewer: true })

/** The fields by which all bills of wholesale name their source. */
const source = ({ code, saleOuId, manualCode, remark }: SourceBill, { groupId, stockId }: SubmissionContext) => ({
  groupId,
  sbillNo: code,
  saleOuId,
  manualCode,
  stockId,
  remark,
})

const shipment = (islReview: boolean) => (bill: SourceBill, lines: CountedLine[], context: SubmissionContext) => ({
  islReview,
  dnId: bill.id,
  ...source(bill, context),
  invDoDtlReview: lines.map(({ codes, ...line }) => ({ ...line, invDoReviewUniqueDto: records(codes) })),
})

const outbound = 'pages/inv/outboundScanning'

export const saleKinds = {
  salesReturnIn: {
    work: 'salesReturnIn',
    title: ['SalesReturnInScanning', '销售退货入库扫描'],
    codeName: 'billNo',
    route: 'pages/inv/inboundScanning/salesReturnInScan/salesReturnInScan',
    list: list('SaleRto2/GetRtoAppList', 'rtoId', pickerFields, true),
    lines: {
      endpoint: ['post', 'sale', scanCalls.linesOf('SaleRto2')],
      queryOf: (id) => ({ rtoIds: [id] }),
      spec: 'specName',
      qty: ['qty'],
    },
    tooMany: ['ScanQtyExceedSalesReturnQty', '不能超过销售退货数量'],
    submit: {
      service: 'sale',
      url: scanCalls.submitTo('SaleRto2'),
      needsPlace: true,
      body: (bill, lines, context) => ({
        islReview: false,
        rtoId: bill.id,
        ...source(bill, context),
        detail: lines.map(({ codes, ...line }) => ({ ...line, invUniqueDto: records(codes) })),
      }),
    },
  },
  saleOutbound: {
    work: 'saleOutbound',
    title: ['saleOutScan', '销售出库扫描'],
    codeName: 'billNo',
    route: `${outbound}/salesOutboundScan/salesOutboundScan`,
    list: list('SaleDn2/GetDnAppList', 'dnId', pickerFields, true),
    lines: {
      endpoint: ['post', 'sale', scanCalls.linesOf('SaleDn2')],
      queryOf: (id) => ({ dnIds: [id] }),
      spec: 'specName',
      qty: ['qty'],
    },
    tooMany: ['CannotExceedSalesOutboundQty', '不能超过销售出货数量'],
    goesOut: true,
    claim: { holder: 'pickId', as: () => ({ ...pickerFields(), picker: user()?.userName }) },
    // With this setting, picked goods wait for their review.
    setting: 'Sale0025',
    submit: {
      service: 'sale',
      url: scanCalls.ship,
      urlWhenSet: scanCalls.pick,
      needsPlace: true,
      body: shipment(false),
    },
  },
  saleOutboundReview: {
    work: 'saleOutboundReview',
    title: ['saleReviewScan', '销售出库复核扫描'],
    codeName: 'billNo',
    route: `${outbound}/salesOutboundReviewScan/salesOutboundReviewScan`,
    list: list('SaleDn2/GetDnAppList', 'dnId', reviewerFields, false),
    lines: {
      endpoint: ['post', 'sale', scanCalls.linesOf('SaleDn2')],
      queryOf: (id) => ({ dnIds: [id], isReviewer: true }),
      spec: 'specName',
      qty: ['qty'],
    },
    tooMany: ['ScanQtyExceedPickQty', '不能超过拣货数'],
    goesOut: true,
    claim: { holder: 'reviewId', as: () => ({ ...reviewerFields(), reviewer: user()?.userName }) },
    // With this setting, a review ends only when all picked goods were seen again.
    setting: 'Sale0026',
    submit: { service: 'sale', url: scanCalls.review, needsPlace: true, body: shipment(true) },
    isReview: true,
  },
} satisfies Record<string, ScanKind>
