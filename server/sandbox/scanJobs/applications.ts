import { checkOpen, madeFrom } from '../bills/progress'
import { draftBill } from '../bills/sources'
import type { Bill, BillKind } from '../engine/kind'
import { ownBill } from '../engine/own'
import { refuse, type Method, asResult } from '../service'
import { book } from './booking'
import { countedIn, piecesOf, scanPage, without } from './counted'

interface Application {
  source: BillKind
  /** The kind of bill that is made from the application, and what its header copies. */
  made: BillKind
  header: (source: Bill) => Partial<Bill>
}

/** The calls by which a handheld counts the goods of an application. */
export const applicationScan = ({ source, made, header }: Application) =>
  ({
    QueryScanDtl(request) {
      const { input, world } = request
      const { lines, billCode } = ownBill(request, source, input.id)
      const taken = madeFrom(world, made, billCode).flatMap((bill) => piecesOf(bill.lines, made.lines.qty))
      return scanPage(world, without(piecesOf(lines, source.lines.qty), taken), input)
    },
    CreateByScan: (request) =>
      asResult(() => {
        const { input, world, user } = request
        const from = ownBill(request, source, input.sourceId)
        if (from.status !== 4) refuse(`单据${from.billCode}未生效，不能流转`)
        const bill = draftBill(
          world,
          user,
          made,
          header(from),
          countedIn(input.skuQtyList).map(({ skuId, batchNo, qty, codes }) => ({
            skuId,
            batchNo,
            [made.lines.qty]: qty,
            productUniqueCode: codes,
          })),
        )
        checkOpen(world, bill, from, made)
        return book(request, made, bill)
      }),
  }) satisfies Record<string, Method>
