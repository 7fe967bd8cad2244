import { call } from '@/api'
import type { PurchaseKind } from '../kind'

const manager = 'ScmArrivalOrderManager'

export const purchaseDelivery: PurchaseKind = {
  pageKey: 'purchaseDelivery',
  service: 'scm',
  manager,
  parameters: { Sys0011: '6' },

  list: {
    filters: ['ou', 'supplier', 'stock', 'dept', 'purchaseType', 'billType', 'status'],
    days: ['createdTimeStart', 'createdTimeEnd'],
    hasProgress: true,
    hasArrivalDate: true,
    hasAllStatuses: true,
    mayLackSides: true,
  },
  lines: {
    idKey: 'scmArrivalOrderId',
    gridKey: 'scmPoId',
    pageSize: 10,
    sum: 'sum',
    async save(id, rows, { way }) {
      if (way === 'scan')
        await call.post('scm', `${manager}/CreateOrUpdateByApp`, { scmPoId: id, detail: rows, isScanCode: true })
      else
        await call.put(
          'scm',
          `${manager}/UpdateByApp?arrivalOrderId=${id}`,
          rows.map((row) => ({ id: row.id, qty: row.qty })),
        )
    },
    totals: (arrivalOrderId, updateByAppDtos) => ({ arrivalOrderId, updateByAppDtos }),
  },
  save: {
    update: 'Update',
    remove: 'scmArrivalOrderDtlDeleteList',
    empty: [],
    zeros: [],
    idOf: (answer) => (answer as { id: number }).id,
    checks: ['supplier', 'stock', 'arrivalDate', 'currency', 'billType'],
  },
  header: {
    newRows: [],
    address: 'stock',
    keepsSettlement: true,
    rows: [
      'arrivalDate',
      'ou',
      'supplier',
      'stock',
      'area',
      'completeAddress',
      'contactPerson',
      'phone',
      'transport',
      'logistics',
      'billType',
      'dept',
      'priceMode',
      'computation',
      'tax',
      'currency',
      'manualCode',
      'remark',
    ],
    checks: ['arrivalDate', 'ou', 'supplier', 'stock', 'dept'],
  },
  review: {
    asksToSend: true,
    asksForRight: false,
    audit: 'Audit',
    doubts: [{ field: 'checkArrivalQtyValidityOutPuts', kind: 'quantity' }],
    flags: {},
  },
  joint: [
    {
      text: ['joinPurchaseOrder', '联查采购订单'],
      method: 'JointSearchScmPo',
      of: 'purchaseOrder',
      none: ['AssociativeQueryTips3', '没有联查到相关采购订单'],
    },
    {
      text: ['joinPurchaseStockIn', '联查采购入库单'],
      method: 'JointSearchInv',
      of: 'purchaseStockIn',
      none: ['AssociativeQueryTips2', '没有联查到相关采购入库单'],
    },
  ],
  pictures: 'scmPoAttachments',
  takesGoods: false,
  scan: 'plain',
  source: {
    of: 'purchaseOrder',
    query: 'ScmPoManager/QueryDataFilterArrivalOrder',
    pageSize: 10,
    days: ['deliveryTimeStart', 'deliveryTimeEnd'],
    filters: ['ou', 'supplier', 'stock', 'priceMode', 'currency', 'computation', 'purchaseType', 'billType'],
    required: ['ou', 'supplier', 'billType'],
    follows: { chosen: ['billType', 'prices', 'currency'], own: ['billType', 'prices', 'currency'] },
    settles: [
      'currencyId',
      'currencyName',
      'priceModeId',
      'priceModeName',
      'taxComputationModeId',
      'amountComputationModeId',
      'amountComputationModeName',
      'billType',
      'billTypeName',
    ],
    create: async (scmPoIds) =>
      (
        await call.post<{ id: number }>('scm', `${manager}/CreateByScmPo`, {
          scmPoIds,
          scmPoDtlIds: [],
          isapp: true,
          debounce: true,
        })
      ).id,
    add: ({ id, ouId }, scmPoIds) =>
      call.post('scm', `${manager}/CreateDtlByScmPo`, { id, ouId, scmPoDtlIds: [], scmPoIds, debounce: true }),
  },
}
