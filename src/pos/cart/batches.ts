import { add, subtract } from '@/common/posArithmetic'
import { state } from '@/store'
import { sale } from '../sale/state'
import { isLimitedToAgreedGoods } from './groupTerms'
import { changeCart, nextSeq, withQty } from './cart'
import { sharesOf } from './pieces'
import { openBeside } from '../counter/open'
import { isDelivery, salesWith, saleTypes, type CartLine } from '../sale/sale'

/** A batch, and how much is taken of it. */
export interface ChosenBatch {
  batchNo: string
  selectQty: number
}

/** True for a line that is returned from a known order. */
export const iSsourceBillNo = (line: CartLine) =>
  !!line.sourceBillNo && [...salesWith.returnedGoods, saleTypes.newSize].includes(sale.currentSalesType)

function mayChangeBatch(line: CartLine) {
  const type = sale.currentSalesType
  if (!line.lotMgt || !salesWith.batches.includes(type)) return false
  if (salesWith.returnedGoods.includes(type)) return iSsourceBillNo(line)
  return type !== saleTypes.newSize || String(sale.returnGoodsDatas?.shopID) !== String(state.posLogin?.shopID)
}

/** Opens the batch page of a line, to choose one batch for the whole line, or several where the sale needs that. */
export function clickBatchChange(line: CartLine) {
  if (!mayChangeBatch(line)) return
  const { skuId, productId, barCode: barcode, batchNo, qty, lineId } = line
  const query = { skuId, productId, barcode, batchNo, qty, line: lineId }
  const needsSeveral =
    isLimitedToAgreedGoods() ||
    (sale.currentSalesType === saleTypes.giftsOfBatches && line.saleTypeID === saleTypes.gift)
  return openBeside(
    `batchCorrelation/${needsSeveral ? 'batchChangeCheckbox' : 'singleChoiceBatch'}`,
    needsSeveral ? query : { ...query, isChangeQuantity: 0, isIgnoreZero: qty >= 0 },
  )
}

/** Takes all pieces of a line from another batch. */
export const returnSingleChoiceBatch = (lineId: string, batchNo: string, batchNoQty: number) =>
  changeCart((lines) =>
    lines.map((line): CartLine =>
      line.lineId === lineId ? { ...line, batchNo, ...(isDelivery() && { batchNoQty }) } : line,
    ),
  )

/**
 * Moves pieces of a line to other batches, each on a line of its own. If all pieces move, the first batch takes over
 * the old line, with its gifts.
 */
export function returnbatchChangeCheckbox(lineId: string, batches: ChosenBatch[]) {
  changeCart((lines) => {
    const line = lines.find((other) => other.lineId === lineId)
    if (!line) return lines
    const remainingQty = subtract(
      line.qty,
      batches.reduce((sum, { selectQty }) => add(sum, selectQty), 0),
    )
    const allBatches = remainingQty > 0 ? [{ batchNo: line.batchNo, selectQty: remainingQty }, ...batches] : batches
    const shares = sharesOf(
      line,
      allBatches.map(({ selectQty }) => selectQty),
    )
    const [firstBatch, ...otherBatches] = allBatches.map((batch, at) => ({ ...batch, share: shares[at] }))
    // The quantity agreed with a group is split between the batches too: together they may grow no further than the line.
    const agreed = (qty: number) => line.agreedQty && { agreedQty: qty }
    const otherBatchesQty = otherBatches.reduce((sum, { selectQty }) => add(sum, selectQty), 0)
    const withBatch = ({ batchNo, selectQty, share }: typeof firstBatch, number: number, agreedQty = selectQty) =>
      withQty({ ...line, ...share, batchNo, seq: number, ...agreed(agreedQty) }, selectQty)
    const added = otherBatches.reduce<CartLine[]>(
      (all, batch) => [...all, withBatch(batch, nextSeq([...lines, ...all]))],
      [],
    )
    const newLines = lines.map((other) =>
      other === line ? withBatch(firstBatch, line.seq, subtract(line.agreedQty ?? 0, otherBatchesQty)) : other,
    )
    // Free gifts stay beside their goods.
    newLines.splice(line.presentFromSeq && !line.activiteId ? lines.indexOf(line) + 1 : lines.length, 0, ...added)
    return newLines
  })
}
