import type { Filter } from '@/bills'
import { stockRequest } from '@/select'
import type { CountedLine, ListQuery, ScanKind, SourceBill } from './kind'

const inbound = 'pages/inv/inboundScanning'

/** The warehouses of the other side. */
const otherSide = (id: string, name: string, key: string, text: string): Filter<ListQuery> => ({
  kind: 'pick', key: id, label: [key, text], names: name,
  request: (_query, { defaultStocks }) => stockRequest(id, { containOoss: 1 }, { multiple: true, defaultStocks }),
  take: (rows) => ({ [id]: rows.map((row) => row.id), [name]: rows.map((row) => row.stockName).join('、') }),
})

const quantities = ['qty', 'outQty', 'invQty']

/** Most services take the counts as a plain list. */
const countList = ({ id }: SourceBill, lines: CountedLine[]) => ({
  sourceId: id, isEffective: true,
  skuQtyList: lines.map(({ skuId, productId, unitId, batchNo, qty }) => ({ skuId, productId, unitId, batchNo, qty })),
})

export const inventoryKinds = {
  transferStockIn: {
    work: 'transferStockIn', title: ['TransferStockInScanning', '调拨入库扫描'], codeName: 'billCode',
    route: `${inbound}/transferStockInScan/transferStockInScan`,
    list: {
      service: 'inventoryPort', url: 'InvMoveInoutManagement/QueryMoveInoutData',
      query: (ouId) => ({
        routeName: 'transferOutOfStock', billCode: '', sBillNo: '', businessStatus: [3], outStockId: [], inStockId: [], outCheckTimeStart: '', outCheckTimeEnd: '', ouId,
      }),
      warehouse: { id: 'inStockId', name: 'inStockName', isList: true },
      dates: ['outCheckTimeStart', 'outCheckTimeEnd'],
      search: [{ field: 'billCode', text: ['BillCode', '单号'] }, { field: 'sBillNo', text: ['Transfers_to_apply_for_alone', '调拨申请单单号'] }],
      filters: [otherSide('outStockId', 'outStockName', 'transferStockName', '调出仓库')],
      between: ({ outStockName, inStockName }) => `${outStockName ?? ''} → ${inStockName ?? ''}`,
      notes: [{ field: 'sBillNo', text: ['Transfers_to_apply_for_alone', '调拨申请单单号'] }],
      statuses: [[3, ['TransferredOut', '已调出']], [4, ['TransferredIn', '已调入']]],
    },
    lines: {
      ask: ['get', 'inventoryPort', 'InvMoveInoutManagement/GetDtlResult'], of: (id) => ({ id, isOnlyDiff: false }), spec: 'specValueName', qty: quantities,
    },
    tooMany: ['ScanQtyExceedInboundQty', '不能超过调拨出库数量'],
    submit: { service: 'inventoryPort', url: 'InvMoveInoutManagement/CreateByScan', body: countList },
    closes: true,
  },
} satisfies Record<string, ScanKind>
