import { inSide, transferIn } from '../bills/transfer'
import { checkDetails } from '../bills/sides'
import { told } from '../bills/purchase/service'
import { changeLines } from '../engine/lines'
import { ownBill } from '../engine/own'
import { changed } from '../engine/save'
import { refuse, type Method } from '../service'
import { countedIn, piecesOf, scanPage } from './counted'
import { takeEffect } from './booking'

/** What was sent arrives once: what is missing then stays missing. */
const receipt = { ...transferIn, isReady: undefined }

export const receiving = {
  QueryScanDtl(request) {
    const { input, world } = request
    const { lines, inBillStatus } = ownBill(request, transferIn, input.id)
    return scanPage(
      world,
      piecesOf(lines, 'outQty').map((line) => ({ ...line, qty: inBillStatus === 4 ? 0 : line.qty })),
      input,
    )
  },
  CreateByScan: (request) =>
    told(() => {
      const { input, world, user } = request
      const bill = ownBill(request, transferIn, input.sourceId)
      if (bill.inBillStatus === 4) refuse(`调拨单${bill.billCode}已入库`)
      const counted = countedIn(input.skuQtyList)
      changed(bill, (copy) => {
        for (const line of copy.lines) Object.assign(line, { inQty: 0, inBatchNo: '', inCodes: [] })
        changeLines(world, copy, receipt.lines, {
          create: counted.map(({ skuId, batchNo, qty, codes }) => ({
            skuId,
            inQty: qty,
            inBatchNo: batchNo,
            productUniqueCode: codes,
          })),
        })
        if (copy.lines.some(({ inQty, outQty = 0 }) => inQty > outQty)) refuse('不能超过调拨出库数量')
        checkDetails(copy.lines, world, inSide)
        takeEffect(copy, receipt, request)
        Object.assign(copy, {
          inCreaterId: user.userId,
          inCreatedBy: user.userName,
          concurrencyStamp: copy.concurrencyStamp + 1,
        })
      })
      return { billCode: bill.billCode }
    }),
} satisfies Record<string, Method>
