import { call, showError } from '@/api'
import { orNothing, untilDone } from '@/changes'
import { toast } from '@/platform'
import type { PurchaseKind } from '../kind'
import { idIn, refusalOf, requireAccepted, type ResultAnswer } from './result'

const manager = 'InvPurchaseInManagement'

export const purchaseStockIn: PurchaseKind = {
  pageKey: 'purchaseStockIn',
  service: 'inventoryPort',
  manager,
  parameters: {
    Sys0035: '',
    Sys0036: '',
    Sys0011: '6',
    CG0011: '',
    Sys0025: '',
    Sys0026: '',
    CG0018: '0',
    CG0015: '0',
    CG0012: '0',
    CG0007: '',
  },
  newHeader: () => ({
    amountComputationModeId: '',
    picker: '',
    sourceBillTypeid: 0,
    isUnique: false,
    invPurchaseInDtls: [],
    invPurchaseInDtlCreateList: [],
    invPurchaseInDtlDeleteList: [],
    invPurchaseInDtlUpdateList: [],
  }),

  list: {
    filters: ['movingOu', 'supplier', 'stock', 'dept', 'financeOu', 'modifier', 'status', 'billType'],
    days: ['createdTimeStart', 'createdTimeEnd'],
  },
  lines: {
    idKey: 'invPurchaseOrderId',
    gridKey: 'invPurchaseId',
    pageSize: 20,
    sum: 'qty',
    async save(invPurchaseId, detail, { way, day: productionDate }) {
      const answer = await call.post<ResultAnswer>('inventoryPort', `${manager}/CreateOrUpdateByApp`, {
        productionDate,
        invPurchaseId,
        detail,
        isScanCode: way === 'scan',
      })
      const refusal = refusalOf(answer)
      if (refusal) return refusal
      // The service may have a remark on what it has saved.
      if (answer.result) toast(answer.result)
      // The lines are saved even if updating their amounts fails; they are loaded again in any case.
      await untilDone(async () => {
        // Another try can't help against a refusal.
        await orNothing(call.post('inventoryPort', `${manager}/UpdateAmount?invPurchaseId=${invPurchaseId}`), showError)
        return true
      }, '明细已保存，但金额可能没有更新')
    },
    totals: (id, UpdateByAppDtos) => ({ id, UpdateByAppDtos }),
    hasPreview: true,
    openQtyRules: {
      method: 'QueryArrivalSKUQtyById',
      perSku: 'QueryArrivalSKUQty',
      dtlId: 'arrivalOrderDtlId',
      text: ['CanBeStockedIn', '可入库数量'],
    },
  },
  save: {
    create: 'CreateNew',
    update: 'UpdateNew',
    remove: 'invPurchaseInDtlDeleteList',
    emptyFields: ['invPurchaseInDtlCreateList'],
    zeros: ['stockId', 'settlementModeId', 'priceModeId', 'deptId'],
    idOf: (answer) => (answer as { purInBas: { id: number } }).purInBas.id,
    refusal: refusalOf,
    checks: ['supplier', 'stock', 'newPriceMode', 'dept', 'settlement'],
  },
  header: {
    takesFinanceOu: true,
    newRows: ['supplier', 'stock', 'billType', 'priceMode', 'computation', 'dept', 'settlement'],
    rows: [
      'billDate',
      'ou',
      'supplier',
      'stock',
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
    checks: ['billDate', 'ou', 'supplier', 'dept', 'priceMode', 'computation'],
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
      { field: 'checkInQtyValidityOutPuts', kind: 'quantity' },
    ],
    flags: { send: ['isUserMakeSurePrice', 'isUserMakeSureDelete0Qty'] },
  },
  joint: [
    {
      text: ['joinPurchaseArrival', '联查采购到货单'],
      method: 'JointSearchArrival',
      pageKey: 'purchaseDelivery',
      noneText: ['AssociativeQueryTips', '没有联查到相关采购到货单'],
    },
  ],
  takesGoods: true,
  scan: 'counted',
  batches: { billType: 2, isAdd: true },
  codes: { idKey: 'purchaseInId' },
  rfidType: 2,
  source: {
    pageKey: 'purchaseDelivery',
    query: 'ScmArrivalOrderManager/QueryDataFilterIn',
    pageSize: 25,
    days: ['createdTimeStart', 'createdTimeEnd'],
    filters: ['ou', 'stock', 'supplier', 'priceMode', 'billType'],
    required: ['ou'],
    follows: { chosen: ['billType', 'ownPrices'], own: ['billType', 'ownPrices'] },
    stockOu: 'chosen',
    settles: ['billType', 'billTypeName'],
    namesSource: true,
    create: async (scmArrivalIds) =>
      idIn(
        await call.post('inventoryPort', `${manager}/CreateByScmArrivalByApp`, {
          scmArrivalIds,
          scmArrivalDtlIds: [],
          debounce: true,
        }),
      ),
    add: async ({ id }, scmArrivalIds) =>
      requireAccepted(
        await call.post('inventoryPort', `${manager}/CreateDtlByScmArrival`, {
          id,
          scmArrivalDtlIds: [],
          scmArrivalIds,
          debounce: true,
        }),
      ),
  },
}
