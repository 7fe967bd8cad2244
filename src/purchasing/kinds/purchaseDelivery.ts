import { call, ServerError, useTexts } from '@/api'
import { FLOAT_CALC } from '@/common'
import { toast } from '@/platform'
import type { PurchaseKind } from '../kind'
import { linesNow } from '../purchaseBill'
import type { PurchaseLine } from '../purchaseLines'
import { requireAccepted } from './result'

const manager = 'ScmArrivalOrderManager'

/** The lines with these pieces added: the service expects total quantities, and only of goods that were ordered. */
async function withScanned(id: number, pieces: Pick<PurchaseLine, 'skuId' | 'barCode' | 'qty'>[]) {
  const lines = await linesNow(purchaseDelivery, id)
  const changedLines = new Set<PurchaseLine>()
  for (const { skuId, barCode, qty } of pieces) {
    const line = lines.find((billLine) => Number(billLine.skuId) === Number(skuId))
    if (!line) {
      const t = useTexts('ShopTools')
      throw new ServerError(
        t('barcodeNotOnArrival', '单据中没有条码 {0}。订过的商品请先从来源单添加。', String(barCode)),
      )
    }
    line.qty = FLOAT_CALC.add(Number(line.qty || 0), Number(qty))
    changedLines.add(line)
  }
  // Goods that were ordered twice have two lines, and only the user knows how many pieces of each order have come.
  const repeated = pieces.find(({ skuId }) => lines.filter((line) => Number(line.skuId) === Number(skuId)).length > 1)
  if (repeated)
    toast(['piecesOnFirstLine', '有的条码在单据中有多行（如 {0}），扫描数量都加在第一行，请核对', repeated.barCode])
  return [...changedLines]
}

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
      const linesToSave = way === 'scan' ? await withScanned(id, rows) : rows
      await call.put(
        'scm',
        `${manager}/UpdateByApp?arrivalOrderId=${id}`,
        linesToSave.map((row) => ({ id: row.id, qty: row.qty })),
      )
    },
    totals: (arrivalOrderId, updateByAppDtos) => ({ arrivalOrderId, updateByAppDtos }),
  },
  save: {
    update: 'Update',
    remove: 'scmArrivalOrderDtlDeleteList',
    emptyFields: [],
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
      pageKey: 'purchaseOrder',
      noneText: ['AssociativeQueryTips3', '没有联查到相关采购订单'],
    },
    {
      text: ['joinPurchaseStockIn', '联查采购入库单'],
      method: 'JointSearchInv',
      pageKey: 'purchaseStockIn',
      noneText: ['AssociativeQueryTips2', '没有联查到相关采购入库单'],
    },
  ],
  pictures: 'scmPoAttachments',
  takesGoods: false,
  scan: 'plain',
  source: {
    pageKey: 'purchaseOrder',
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
      requireAccepted(
        await call.post<{ id: number }>('scm', `${manager}/CreateByScmPo`, {
          scmPoIds,
          scmPoDtlIds: [],
          isapp: true,
          debounce: true,
        }),
      ).id,
    add: async ({ id, ouId }, scmPoIds) =>
      requireAccepted(
        await call.post('scm', `${manager}/CreateDtlByScmPo`, { id, ouId, scmPoDtlIds: [], scmPoIds, debounce: true }),
      ),
  },
}
