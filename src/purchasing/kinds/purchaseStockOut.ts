import { call } from '@/api'
import type { PurchaseKind } from '../kind'
import { idIn, refusalOf, requireAccepted } from './result'

const manager = 'InvPurchaseReturnOutManagement'

export const purchaseStockOut: PurchaseKind = {
  pageKey: 'purchaseStockOut',
  service: 'inventoryPort',
  manager,
  parameters: {
    CG0008: '',
    KC0004: '',
    Sys0011: '6',
    Sys0025: '',
    Sys0026: '',
    CG0018: '0',
    CG0015: '0',
    CG0012: '0',
    CG0007: '',
  },
  newHeader: () => ({ picker: '', checker: '', exrateModeId: 0, invPurchaseReturnOutDtls: [] }),

  list: {
    filters: ['movingOu', 'supplier', 'stock', 'dept', 'creator', 'status', 'billType'],
    days: ['billTimeStart', 'billTimeEnd'],
    hasAllStatuses: true,
    hasProgress: true,
  },
  lines: {
    idKey: 'purchaseReturnOutId',
    gridKey: 'invPurchaseId',
    pageSize: 10,
    sum: 'qty',
    countsLines: true,
    save: async (invPurchaseId, detail, { way, isUserMakeSure }) =>
      refusalOf(
        await call.post('inventoryPort', `${manager}/CreateOrUpdateByApp`, {
          invPurchaseId,
          detail,
          isScanCode: way === 'scan',
          ...(isUserMakeSure && { isUserMakeSure }),
        }),
      ),
    totals: (id, updateByAppDtos) => ({ id, updateByAppDtos }),
    hasPreview: true,
    openQtyRules: {
      method: 'QueryReturnOrderSKUQtyById',
      perSku: 'QueryReturnOrderSKUQty',
      dtlId: 'returnOrderDtlId',
      text: ['canDeliveryQty1', '可出库数量'],
    },
  },
  save: {
    create: 'CreateNew',
    update: 'UpdateNew',
    remove: 'invPurchaseReturnOutDtlDeleteList',
    emptyFields: ['invPurchaseReturnOutDtlCreateList', 'invPurchaseReturnOutDtlUpdateList'],
    zeros: ['stockId', 'purchaseTypeId', 'settlementModeId', 'priceModeId', 'deptId'],
    idOf: (answer) => (answer as { purROBas: { id: number } }).purROBas.id,
    refusal: refusalOf,
    checks: ['supplier', 'stock', 'newPriceMode', 'dept', 'settlement'],
  },
  header: {
    newRows: ['supplier', 'stock', 'billType', 'priceMode', 'dept', 'settlement'],
    rows: [
      'ou',
      'supplier',
      'stock',
      'billType',
      'picker',
      'dept',
      'priceMode',
      'computation',
      'tax',
      'settlement',
      'currency',
      'manualCode',
      'remark',
    ],
    checks: ['ou', 'supplier', 'priceMode', 'computation', 'dept'],
  },
  review: {
    asksToSend: false,
    asksForRight: true,
    saysDone: true,
    audit: 'Audit',
    hides: ['antiAudit'],
    doubts: [
      { field: 'checkBillPriceOutputs', kind: 'price', flag: 'isUserMakeSurePrice' },
      { field: 'zeroQtyBarCodes', kind: 'zero', flag: 'isUserMakeSureDelete0Qty' },
      { field: 'checkReturnQtyValidityOutPuts', kind: 'quantity' },
      { field: 'checkStockOutputs', kind: 'stock', flag: 'isUserMakeSure' },
    ],
    flags: { send: ['isUserMakeSure', 'isUserMakeSurePrice', 'isUserMakeSureDelete0Qty'], audit: ['isUserMakeSure'] },
  },
  joint: [
    {
      text: ['joinPurchaseReturn', '联查采购退货单'],
      method: 'JointSearchScmReturnOrder',
      pageKey: 'purchaseReturn',
      noneText: ['NoOrdersLinked', '没有联查到相关订单'],
    },
  ],
  isReturn: true,
  takesGoods: true,
  scan: 'counted',
  goesOut: true,
  batches: { billType: 2, isAdd: false },
  codes: { idKey: 'purchaseReturnOutId' },
  rfidType: 6,
  source: {
    pageKey: 'purchaseReturn',
    query: 'ScmReturnOrderManager/QueryDataFilterReturnOut',
    pageSize: 25,
    days: ['billTimeStart', 'billTimeEnd'],
    filters: ['ou', 'stock', 'supplier', 'billType'],
    required: ['ou', 'stock', 'supplier'],
    follows: { chosen: ['billType'], own: [] },
    stockOu: 'own',
    settles: ['currencyId', 'priceModeId', 'taxComputationModeId', 'amountComputationModeId', 'billType'],
    namesSource: true,
    asksAtOnce: true,
    create: async (scmReturnOrderIds) =>
      idIn(
        await call.post('inventoryPort', `${manager}/CreateByScmReturnOrderByApp`, {
          scmReturnOrderIds,
          scmReturnOrderDtlIds: [],
          debounce: true,
        }),
      ),
    add: async ({ id }, scmReturnOrderIds) =>
      requireAccepted(
        await call.post('inventoryPort', `${manager}/CreateDtlByScmReturnOrder`, {
          id,
          scmReturnOrderIds,
          scmReturnOrderDtlIds: [],
          debounce: true,
        }),
      ),
  },
}
