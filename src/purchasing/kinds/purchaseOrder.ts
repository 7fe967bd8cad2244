import { call } from '@/api'
import { GET_DAY } from '@/common'
import type { PurchaseKind } from '../kind'

const manager = 'ScmPoManager'

export const purchaseOrder: PurchaseKind = {
  pageKey: 'purchaseOrder',
  service: 'scm',
  manager,
  spelling: { manager: 'ScmpoManager', calls: ['QueryDataPaging', 'Create', 'Delete'] },
  parameters: { Sys0011: '6', CG0018: '0', CG0015: '0', CG0012: '0', CG0007: '' },
  newHeader: () => ({
    purchaseTypeId: '',
    purchaser: '',
    deliveryDate: GET_DAY(0, 'begin'),
    scmPoAttachments: [],
    scmPoContracts: [{ contractNote: '' }],
    scmPoDtls: [],
  }),

  list: {
    filters: ['ou', 'supplier', 'stock', 'dept', 'modifier', 'status', 'purchaseType', 'billType'],
    days: ['billTimeStart', 'billTimeEnd'],
    showsReceived: true,
  },
  lines: {
    idKey: 'scmPoId',
    gridKey: 'scmPoId',
    pageSize: 20,
    sum: 'sum',
    async save(scmPoId, detail, { way }) {
      await call.post(
        'scm',
        `${manager}/CreateOrUpdateByApp`,
        way === 'grid' ? { scmPoId, detail, isCreateQty: false } : { scmPoId, detail, isScanCode: way === 'scan' },
      )
    },
    totals: (id, UpdateByAppDtos) => ({ id, UpdateByAppDtos }),
  },
  save: {
    create: 'Create',
    update: 'Update',
    remove: 'scmPoDtlDeleteList',
    emptyFields: ['scmPoDtlCreateList', 'scmPoDtlUpdateList'],
    zeros: ['stockId', 'purchaseTypeId', 'settlementModeId', 'priceModeId', 'deptId'],
    idOf: (answer) => (answer as { id: number }).id,
    checks: ['supplier', 'purchaseType', 'newPriceMode', 'dept', 'deliveryDate', 'settlement'],
    day: 'deliveryDate',
  },
  header: {
    newRows: ['supplier', 'stock', 'purchaseType', 'billType', 'priceMode', 'dept', 'settlement', 'deliveryDate'],
    rows: [
      'deliveryDate',
      'ou',
      'supplier',
      'stock',
      'dept',
      'buyer',
      'purchaseType',
      'billType',
      'priceMode',
      'computation',
      'tax',
      'paymentTerm',
      'settlement',
      'currency',
      'manualCode',
      'remark',
    ],
    checks: ['deliveryDate', 'ou', 'supplier', 'dept', 'purchaseType', 'priceMode', 'computation'],
  },
  review: {
    asksToSend: true,
    asksForRight: false,
    audit: 'Audit?isarap=true',
    doubts: [{ field: 'checkBillPriceOutputs', kind: 'price', flag: 'isUserMakeSurePrice' }],
    flags: { send: ['isUserMakeSurePrice'] },
    asksAnyway: true,
  },
  joint: [
    {
      text: ['joinPurchaseArrival', '联查采购到货单'],
      method: 'JointSearchArrivalOrder',
      pageKey: 'purchaseDelivery',
      namesSource: true,
      noneText: ['AssociativeQueryTips', '没有联查到相关采购到货单'],
    },
    {
      text: ['joinPurchaseStockIn', '联查采购入库单'],
      method: 'JointSearchInvPurchaseIn',
      pageKey: 'purchaseStockIn',
      noneText: ['AssociativeQueryTips2', '没有联查到相关采购入库单'],
    },
  ],
  pictures: 'scmPoAttachments',
  circulates: 'purchaseDelivery',
  keepsSupplier: true,
  takesGoods: true,
  scan: 'ordered',
}
