import { GET_SYSTEM_PARAM, showError } from '@/api'
import type { Bill } from '@/bills/bill'
import { autoAdjust, checkStockSale, useStockCheck, type AskUser } from '@/bills/goods'
import { savedCodes, type BillLine, type LineChanges } from '@/bills/lines'
import { dialogs, events } from '@/platform'
import type { SaleKind } from './kinds'
import { withQty } from './prices'
import { queryExsitDtl } from './saleBill'
import type { SaleHeader } from './saleHeader'
import { cutCodes } from './scannedPieces'

/** The type of direct sales. */
const direct = 2

/** Whether the stock matters to a bill now. */
export function isStockChecked(
  { stockCheck }: SaleKind,
  { stockId, saleTypeId, sourceType }: SaleHeader,
  Sale0002?: string,
) {
  if (!stockCheck || !stockId) return false
  return stockCheck.isNeeded({
    isDirect: Number(saleTypeId) === direct,
    isHeldByOrder: !!Number(Sale0002),
    sourceType: Number(sourceType),
  })
}

/** Checks the stock, and asks the user if it doesn't suffice. The work goes on in full, or reduced to the stock. */
export function useSaleStock(kind: SaleKind, bill: Bill<SaleHeader>, askUser: AskUser) {
  const { stockCheck, qtyKey, codes } = kind
  const items = (lines: BillLine[] = []) =>
    lines.map((line) => ({ batchNo: line.batchNo ?? '', skuId: line.skuId, qty: Number(line[qtyKey] || 0) }))
  let isAsking = false

  const check = useStockCheck(
    async (setting) => {
      isAsking = true
      return askUser({ ...setting, hasValidate: !stockCheck?.mayOverdraw }).finally(() => (isAsking = false))
    },
    {
      url: ({ add, upd, del }) =>
        checkStockSale({
          billType: stockCheck!.billType,
          id: bill.id,
          stockOuId: bill.header.stockOuId,
          stockId: bill.header.stockId,
          add: items(add),
          upd: items(upd),
          del: items(del),
        }),
      movesGoods: bill.kind.hasCodes,
      async adjust(shortages, changes) {
        try {
          // The answer names a line and its stock; the rest is taken from the bill.
          const storedLines = await queryExsitDtl(
            kind,
            bill.id,
            shortages.filter(({ id }) => id).map(({ skuId }) => skuId),
          )
          const rows = shortages.map((row) => ({
            ...row,
            ...storedLines.find(({ id }) => id === row.id),
            invQty: row.invQty,
          }))
          const { giveUps: _pieces, ...cut } = autoAdjust(rows, changes, {
            qtyKey,
            withQty: (line, qty) => withQty(kind, bill, line, qty),
            onBill: new Set(
              storedLines.flatMap((line) => savedCodes(line, codes)).map((code) => code.productUniqueCode),
            ),
          })
          const uniqueDel = [
            ...(changes.uniqueDel ?? []),
            ...cut.upd.flatMap((line) => cutCodes(line, { qtyKey, codes })),
          ]
          await bill.saveData({ ...cut, uniqueDel })
        } catch (error) {
          showError(error)
        }
      },
    },
  )

  // Goods beyond the stock may leave the warehouse only if the chain allows it.
  events.on('stockStorageValidate', async (goOn) => {
    if (!isAsking) return
    try {
      const KC0004 = bill.parameters.values.KC0004 || (await GET_SYSTEM_PARAM({ ouId: bill.header.stockOuId })).KC0004
      if (KC0004 !== '0') goOn()
      else
        await dialogs.alert({
          title: bill.t('Tips', '提示'),
          content: bill.t('noNegativeStock', '当前库存不足, 您可到系统参数开启负库存出库！'),
        })
    } catch (error) {
      showError(error)
    }
  })

  return async (
    changes: LineChanges,
    options: { btnTxt?: string; hasAutoAdjust?: boolean; hasConfirm?: boolean } = {},
  ) => !isStockChecked(kind, bill.header, bill.parameters.values.Sale0002) || check(changes, options)
}
