import { transferIn } from '../bills/transfer'
import { inSide, missingPieces } from '../bills/transferSides'
import { checkDetails } from '../bills/sides'
import type { Line } from '../engine/kind'
import { changeLines } from '../engine/lines'
import { ownBill } from '../engine/ownership'
import { changed, stamp } from '../engine/save'
import { refuse, type Method, asResult } from '../service'
import { countedIn, piecesOf, scanPage, without } from './counted'
import { takeEffect } from './booking'

/** A transfer is received once. Missing pieces stay missing. */
const receipt = { ...transferIn, isReady: undefined }

/** If nothing is missing, the quantities may have been filled in with the transfer. Then nobody has counted yet. */
const isFilledIn = (lines: Line[]) => lines.every(({ inQty = 0, outQty = 0 }) => inQty === outQty)

/** Pieces that other devices have received aren't counted again. */
const stillMissing = (lines: Line[]) =>
  without(
    piecesOf(lines, 'outQty'),
    isFilledIn(lines)
      ? []
      : lines.map((line) => ({ skuId: line.skuId, batchNo: inSide.batchOf(line), qty: line.inQty ?? 0 })),
  )

export const receiving = {
  QueryScanDtl(request) {
    const { input, world } = request
    const { lines, inBillStatus } = ownBill(request, transferIn, input.id)
    return scanPage(
      world,
      inBillStatus === 4 ? piecesOf(lines, 'outQty').map((line) => ({ ...line, qty: 0 })) : stillMissing(lines),
      input,
    )
  },
  CreateByScan: (request) =>
    asResult(() => {
      const { input, world, user } = request
      const bill = ownBill(request, transferIn, input.sourceId)
      if (bill.inBillStatus === 4) refuse(`调拨单${bill.billCode}已入库`)
      // A request without new counts is accepted if pieces were already counted in the receipt itself.
      const hasPieces = !isFilledIn(bill.lines) && bill.lines.some(({ inQty }) => inQty)
      const counted = hasPieces && !input.skuQtyList?.length ? [] : countedIn(input.skuQtyList)
      changed(bill, (copy) => {
        // The scanned pieces replace what was filled in.
        if (isFilledIn(copy.lines))
          for (const line of copy.lines) Object.assign(line, { inQty: 0, inBatchNo: '', inCodes: [] })
        changeLines(world, copy, receipt.lines, {
          create: counted.map(({ skuId, batchNo, qty, codes }) => ({
            skuId,
            inQty: qty,
            inBatchNo: batchNo,
            productUniqueCode: codes,
          })),
        })
        const isTooMuch = copy.lines.some(({ inQty, outQty }) => outQty !== undefined && inQty > outQty)
        if (isTooMuch || [...missingPieces(copy).values()].some((qty) => qty < 0)) refuse('不能超过调拨出库数量')
        checkDetails(copy.lines, world, inSide)
        takeEffect(copy, receipt, request)
        Object.assign(copy, { inCreaterId: user.userId, inCreatedBy: user.userName })
        stamp(copy, user)
      })
      return { billCode: bill.billCode }
    }),
} satisfies Record<string, Method>
