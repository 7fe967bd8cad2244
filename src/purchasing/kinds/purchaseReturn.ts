import { call } from '@/api'
import type { PurchaseKind } from '../kind'
import { requireAccepted } from './result'

const manager = 'ScmReturnOrderManager'

export const purchaseReturn: PurchaseKind = {
  pageKey: 'purchaseReturn',
  service: 'scm',
  manager,
  parameters: { CG0008: '', KC0004: '', Sys0011: '6', CG0018: '0', CG0015: '0', CG0012: '0', CG0007: '' },
  newHeader: () => ({
    returnTypeId: '',
    outDate: '',
    scmReturnOrderAttachments: [],
    scmReturnOrderContracts: [{ contractNote: '' }],
    scmReturnOrderDtls: [],
  }),

  list: {
    filters: ['ou', 'supplier', 'stock', 'dept', 'creator', 'status', 'returnBillType'],
    days: ['billTimeStart', 'billTimeEnd'],
    hasAllStatuses: true,
    hasProgress: true,
    conditions: { returnTypeId: -1 },
  },
  lines: {
    idKey: 'scmReturnId',
    gridKey: 'scmReturnId',
    pageSize: 10,
    sum: 'sum',
    async save(scmReturnId, detail, { way }) {
      await call.post('scm', `${manager}/CreateOrUpdateByApp`, { scmReturnId, detail, isScanCode: way === 'scan' })
    },
    totals: (id, updateByAppDtos) => ({ id, updateByAppDtos }),
    hasPreview: true,
  },
  save: {
    create: 'Create',
    update: 'Update',
    always: { isApp: true },
    remove: 'scmReturnOrderDtlDeleteList',
    emptyFields: ['scmReturnOrderDtlCreateList', 'scmReturnOrderDtlUpdateList'],
    zeros: ['stockId', 'settlementModeId', 'priceModeId', 'deptId', 'transportMethodId', 'logisticsId'],
    idOf: (answer) => (answer as { id: number }).id,
    checks: ['supplier', 'stock', 'returnType', 'newPriceMode', 'dept', 'settlement', 'outDate'],
  },
  header: {
    address: 'supplier',
    newRows: ['supplier', 'stock', 'returnType', 'billType', 'priceMode', 'dept', 'settlement', 'outDate'],
    rows: [
      'returnType',
      'outDate',
      'ou',
      'supplier',
      'stock',
      'area',
      'completeAddress',
      'contactPerson',
      'phone',
      'transport',
      'logistics',
      'dept',
      'billType',
      'priceMode',
      'computation',
      'tax',
      'settlement',
      'currency',
      'manualCode',
      'remark',
    ],
    checks: ['outDate', 'ou', 'supplier', 'stock', 'dept', 'priceMode', 'computation'],
  },
  review: {
    asksToSend: false,
    asksForRight: true,
    saysDone: true,
    audit: 'Audit',
    doubts: [
      { field: 'checkBillPriceOutputs', kind: 'price', flag: 'isUserMakeSurePrice' },
      { field: 'checkStockOutputs', kind: 'stock', flag: 'isUserMakeSure' },
    ],
    flags: { send: ['isUserMakeSure', 'isUserMakeSurePrice'], audit: ['isUserMakeSure'] },
  },
  joint: [
    {
      text: ['joinPurchaseOrder', '联查采购订单'],
      method: 'JointSearchScmPo',
      pageKey: 'purchaseOrder',
      noneText: ['NoOrdersLinked', '没有联查到相关订单'],
    },
    {
      text: ['joinPurchaseReturnOut', '联查采购退货出库单'],
      method: 'JointSearchInvPurchaseReturnOut',
      pageKey: 'purchaseStockOut',
      noneText: ['NoOrdersLinked', '没有联查到相关订单'],
    },
  ],
  pictures: 'scmReturnOrderAttachments',
  isReturn: true,
  takesGoods: true,
  scan: 'ordered',
  inventoryStatus: [1, 2, 3, 4],
  source: {
    pageKey: 'purchaseOrder',
    query: 'ScmPoManager/QueryDataFilterReturnOrder',
    pageSize: 10,
    days: ['billTimeStart', 'billTimeEnd'],
    filters: ['ou', 'stock', 'supplier', 'billType'],
    required: ['ou', 'supplier'],
    takesSeveral: true,
    follows: { chosen: [], own: ['billType'] },
    stockOu: 'own',
    // Asks for both tax modes: 0 would mean one of them.
    conditions: { taxComputationModeId: -1 },
    settles: ['currencyId', 'priceModeId', 'taxComputationModeId', 'amountComputationModeId', 'billType'],
    create: async (scmPoIds) =>
      requireAccepted(
        await call.post<{ id: number }>('scm', `${manager}/CreateByScmPo`, {
          scmPoIds,
          scmPoDtlIds: [],
          debounce: true,
        }),
      ).id,
    add: async ({ id, purchaseOuId: ouId }, scmPoIds) =>
      requireAccepted(
        await call.post('scm', `${manager}/CreateDtlByScmPo`, { id, ouId, scmPoIds, scmPoDtlIds: [], debounce: true }),
      ),
  },
}
