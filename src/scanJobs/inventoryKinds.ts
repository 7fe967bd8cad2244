import { transferRecord } from '@/bills/bill'
import { scanCalls } from './addresses'
import { stockPick } from './filters'
import type { CountedLine, ListedSource, ScanKind, SourceBill, SourceList } from './kind'

const inbound = 'pages/inv/inboundScanning'
const outbound = 'pages/inv/outboundScanning'

const quantities = ['qty', 'outQty', 'invQty']

/** Most services take the counts as a plain list. */
const countList = ({ id }: SourceBill, lines: CountedLine[]) => ({
  sourceId: id,
  isEffective: true,
  skuQtyList: lines.map(({ codes, ...line }) => ({ ...line, productUniqueCodes: codes })),
})

type InventoryService =
  | 'InvMoveInoutManagement'
  | 'InvMovereqManagement'
  | 'InvOtherInReqManagement'
  | 'InvOtherOutReqManagement'

const calls = (service: InventoryService): Pick<ScanKind, 'submit' | 'lines'> => ({
  lines: {
    endpoint: ['post', 'inventoryPort', scanCalls.linesOf(service)],
    queryOf: (id) => ({ id }),
    spec: 'spec',
    qty: quantities,
  },
  submit: { service: 'inventoryPort', url: scanCalls.submitTo(service), body: countList },
})

const billCode: SourceList['search'][number] = { field: 'billCode', text: ['BillCode', '单号'] }
const sourceCode: SourceList['search'][number] = { field: 'sBillNo', text: ['sourceBillNo', '来源单号'] }
const checkTimeFields: SourceList['dates'] = ['checkTimeStart', 'checkTimeEnd']
const bothSides = ({ outStockName, inStockName }: ListedSource) => `${outStockName ?? ''} → ${inStockName ?? ''}`

/**
 * The pieces that somebody has counted in the receipt's form. If this equals the quantity that was sent, it may have
 * been filled in with the transfer, and says nothing about what has arrived.
 */
const countedInForm = (inQty: unknown, outQty: unknown) => {
  const received = Number(inQty) || 0
  return received < (Number(outQty) || 0) ? received : 0
}

export const inventoryKinds = {
  transferStockIn: {
    work: 'transferStockIn',
    title: ['TransferStockInScanning', '调拨入库扫描'],
    codeName: 'billCode',
    route: `${inbound}/transferStockInScan/transferStockInScan`,
    list: {
      service: 'inventoryPort',
      url: 'InvMoveInoutManagement/QueryMoveInoutData',
      query: (ouId) => ({
        routeName: 'transferOutOfStock',
        billCode: '',
        sBillNo: '',
        businessStatus: [3],
        outStockId: [],
        inStockId: [],
        outCheckTimeStart: '',
        outCheckTimeEnd: '',
        ouId,
      }),
      warehouse: { id: 'inStockId', name: 'inStockName', isList: true },
      dates: ['outCheckTimeStart', 'outCheckTimeEnd'],
      search: [billCode, { field: 'sBillNo', text: ['Transfers_to_apply_for_alone', '调拨申请单单号'] }],
      filters: [stockPick('outStockId', 'outStockName', ['transferStockName', '调出仓库'])],
      received: ({ inQty, outQty }) => countedInForm(inQty, outQty),
      // A transfer whose receipt is under review can't be scanned.
      isFree: ({ inBillStatus }) => ![1, 2].includes(Number(inBillStatus)),
      between: bothSides,
      notes: [{ field: 'sBillNo', text: ['Transfers_to_apply_for_alone', '调拨申请单单号'] }],
      statuses: [[3, ['TransferredOut', '已调出']]],
    },
    ...calls('InvMoveInoutManagement'),
    lines: {
      endpoint: ['get', 'inventoryPort', scanCalls.linesOf('InvMoveInoutManagement')],
      queryOf: (id) => ({ id, isOnlyDiff: false }),
      spec: 'specValueName',
      qty: quantities,
    },
    tooMany: ['ScanQtyExceedInboundQty', '不能超过调拨出库数量'],
    closes: {
      pageKey: 'transferReceipt',
      async received(id) {
        const { totals } = await transferRecord.lines({ id, type: 3, isMoveIn: true })
        return countedInForm(totals?.inQty, totals?.outQty)
      },
      codes: (id, barcode, timeout) => transferRecord.codes(id, barcode, true, timeout),
    },
  },
  otherInbound: {
    work: 'otherInbound',
    title: ['OtherInboundScanning', '其它入库扫描'],
    codeName: 'billCode',
    route: `${inbound}/otherInboundScan/otherInboundScan`,
    list: {
      service: 'inventoryPort',
      url: 'InvOtherInReqManagement/QueryDataPage',
      query: (ouId) => ({
        routeName: 'otherApplication',
        billCode: '',
        sBillNo: '',
        businessStatus: 1,
        inStockId: [],
        checkTimeStart: '',
        checkTimeEnd: '',
        ouId,
      }),
      warehouse: { id: 'inStockId', name: 'inStockName', isList: true, isFree: true, isOptional: true },
      dates: checkTimeFields,
      search: [billCode, sourceCode],
      between: ({ inStockName }) => String(inStockName ?? ''),
      statuses: [
        [1, ['notStorage', '未入库']],
        [2, ['partialWarehousing', '部分入库']],
      ],
      statusField: 'inStatus',
      isPartly: ({ inStatus }) => Number(inStatus) === 2,
    },
    ...calls('InvOtherInReqManagement'),
    tooMany: ['ScanQtyExceedOtherInQty', '不能超过其他入库申请数量'],
  },
  allocationOutbound: {
    work: 'allocationOutbound',
    title: ['AllocationOutboundScanning', '调拨出库扫描'],
    codeName: 'billCode',
    route: `${outbound}/allocationOutboundScan/allocationOutboundScan`,
    list: {
      service: 'inventoryPort',
      url: 'InvMovereqManagement/QueryData',
      query: (ouId) => ({
        routeName: 'applicationForAllocation',
        billCode: '',
        businessStatus: [1],
        outStockId: [],
        inStockId: [],
        checkTimeStart: '',
        checkTimeEnd: '',
        ouId,
      }),
      warehouse: { id: 'outStockId', name: 'outStockName', isList: true, isFree: true },
      dates: checkTimeFields,
      search: [billCode],
      filters: [stockPick('inStockId', 'inStockName', ['inStockName', '调入仓库'])],
      // Some of it is already on a transfer.
      isPartly: ({ outStatus }) => Number(outStatus) > 1,
      between: bothSides,
      statuses: [[1, ['NotTransferredOut', '未调出']]],
    },
    ...calls('InvMovereqManagement'),
    tooMany: ['CannotExceedAllocationQty', '不能超过调拨申请数量'],
    goesOut: true,
  },
  otherOutbound: {
    work: 'otherOutbound',
    title: ['OtherOutboundScanning', '其它出库扫描'],
    codeName: 'billCode',
    route: `${outbound}/otherOutboundScan/otherOutboundScan`,
    list: {
      service: 'inventoryPort',
      url: 'InvOtherOutReqManagement/QueryDataPage',
      query: (ouId) => ({
        routeName: 'otherOutOfStockApply',
        billCode: '',
        businessStatus: [1],
        outStockId: [],
        inStockId: [],
        checkTimeStart: '',
        checkTimeEnd: '',
        ouId,
      }),
      warehouse: { id: 'outStockId', name: 'outStockName', isList: true, isFree: true },
      dates: checkTimeFields,
      search: [billCode],
      between: ({ outStockName }) => String(outStockName ?? ''),
      statuses: [
        [1, ['notOutbound', '未出库']],
        [2, ['partialDelivery', '部分出库']],
      ],
      statusField: 'outStatus',
      isPartly: ({ outStatus }) => Number(outStatus) === 2,
    },
    ...calls('InvOtherOutReqManagement'),
    tooMany: ['CannotExceedOtherOutQty', '不能超过其它出库申请数量'],
    goesOut: true,
  },
} satisfies Record<string, ScanKind>
