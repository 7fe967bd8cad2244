import { checkAgainstSource, billsMadeFrom } from '../bills/progress'
import { draftBill } from '../bills/sources'
import type { Bill, BillKind } from '../engine/kind'
import { ownBill } from '../engine/ownership'
import { refuse, type Method, asResult } from '../service'
import { book } from './booking'
import { countedIn, piecesOf, scanPage, without } from './counted'

interface Application {
  source: BillKind
  /** The kind of bill that is made from the application, and what its header copies. */
  targetKind: BillKind
  header: (source: Bill) => Partial<Bill>
}

/** The calls by which a handheld counts the goods of an application. */
export const applicationScan = ({ source, targetKind: target, header }: Application) =>
  ({
    QueryScanDtl(request) {
      const { input, world } = request
      const { lines, billCode } = ownBill(request, source, input.id)
      const taken = billsMadeFrom(world, target, billCode).flatMap((bill) => piecesOf(bill.lines, target.lines.qty))
      return scanPage(world, without(piecesOf(lines, source.lines.qty), taken), input)
    },
    CreateByScan: (request) =>
      asResult(() => {
        const { input, world, user } = request
        const sourceBill = ownBill(request, source, input.sourceId)
        if (sourceBill.status !== 4) refuse(`单据${sourceBill.billCode}未生效，不能流转`)
        const bill = draftBill(
          world,
          user,
          target,
          header(sourceBill),
          countedIn(input.skuQtyList).map(({ skuId, batchNo, qty, codes }) => ({
            skuId,
            batchNo,
            [target.lines.qty]: qty,
            productUniqueCode: codes,
          })),
        )
        checkAgainstSource(world, bill, sourceBill, target)
        return book(request, target, bill)
      }),
  }) satisfies Record<string, Method>
