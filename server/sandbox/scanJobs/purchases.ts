import { makeFrom } from '../bills/purchase/sources'
import { takeRows } from '../bills/purchase/lines'
import { purchaseBillsFrom, openQtyOf, type PurchaseKind } from '../bills/purchase/progress'
import { purchaseMethods } from '../bills/purchase/service'
import { header } from '../bills/purchase/views'
import { ownBills } from '../engine/ownership'
import type { Bill } from '../engine/kind'
import { among, fitting, from, newestFirst, pageOf, until, type Rule } from '../engine/list'
import { only, type Fields, type Method, type Request, asResult } from '../service'
import type { World } from '../world'
import { notify } from '../hub'
import { book } from './booking'
import { countedIn, scanPage } from './counted'

interface PurchaseScan {
  source: PurchaseKind
  targetKind: PurchaseKind
  /** The names of the fields for the source's id, in requests for its lines and in requests with the counted goods. */
  id: string
  countedId: string
}

/** 0 means any value, also within a list. */
const ignoreZeros =
  (rule: Rule<object>): Rule<object> =>
  (row, asked) => {
    const named = [asked].flat().filter(Number)
    return !named.length || rule(row, named)
  }

/** The calls by which a handheld counts deliveries and returns to suppliers. */
export function purchaseScan({ source, targetKind: target, id, countedId }: PurchaseScan) {
  const { billOf } = purchaseMethods(source, id)
  const openQty = (world: World, bill: Bill) =>
    bill.lines.reduce((sum, line) => sum + Math.max(openQtyOf(world, target, line), 0), 0)
  function row(world: World, bill: Bill): Fields {
    // Costs are left out, since not everybody who counts may see them.
    const { orgTaxSettlementAmount: _amount, taxAmount: _tax, ...shown } = header(world, bill)
    return {
      ...shown,
      qty: openQty(world, bill),
      checkTime: bill.auditTime,
      businessStatus: purchaseBillsFrom(world, target, bill).length ? 1 : 0,
    }
  }
  const sources: Method = ({ input, world, user }) => {
    const open = ownBills({ user, world }, source).filter((bill) => bill.status === 4 && openQty(world, bill) > 0)
    const found = fitting(open, input, {
      anyBillCode: (bill, code) =>
        [bill.billCode, bill.manualCode, bill.sourceBillNo].some((billCode) =>
          billCode?.toLowerCase().includes(String(code).trim().toLowerCase()),
        ),
      supplierId: ignoreZeros(among('supplierId')),
      stockId: ignoreZeros(among('stockId')),
      purchaseOuId: ignoreZeros(among('purchaseOuId')),
      businessStatus: (bill, asked) => ignoreZeros(among('businessStatus'))(row(world, bill), asked),
      checkTimeStart: from('auditTime'),
      checkTimeEnd: until('auditTime'),
    })
    return {
      pagedResultDtoList: pageOf(newestFirst(found), { maxResultCount: 999, ...input }, (bill) => row(world, bill)),
    }
  }

  /** Makes the next bill, and returns the step that adds the counted goods and lets it take effect. */
  function begin(request: Request) {
    const { input, world, user } = request
    // A scan job names no discounts, so its goods keep those of their source.
    const countedLines = countedIn(input.detail).map(({ codes, ...line }) => ({
      ...line,
      discount: 1,
      productUniqueCodes: codes,
    }))
    const bill = makeFrom(world, user, target, [billOf(request, input[countedId])])
    bill.remark = input.remark ?? ''
    return () => {
      takeRows(world, target, bill, countedLines, true)
      bill.lines = bill.lines.filter((line) => line.qty)
      return book(request, target, bill)
    }
  }

  const lines: Method = (request) => {
    const openLines = billOf(request, request.input[id]).lines.map((line) => ({
      ...line,
      qty: openQtyOf(request.world, target, line),
    }))
    return scanPage(request.world, openLines, request.input)
  }
  return { sources: forCounting(sources), lines: forCounting(lines), begin }
}

/** Stock clerks count incoming and outgoing goods, even without the right to order. */
export const forCounting = (method: Method) => only(['supplyChainApp', 'ShopTools'], method)

/** Large deliveries take long, so the answer only says that work has begun, and the result is sent over the socket. */
export const later =
  (begin: (request: Request) => () => Fields): Method =>
  (request) =>
    asResult(() => {
      const finish = begin(request)
      setTimeout(() => notify(request, 'CreateComplete', asResult(finish)), 300)
    })
