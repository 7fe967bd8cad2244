import { add, divide } from '@/common/posArithmetic'
import { withCartNames, usual } from '../sale/lineDefaults'
import type { Member } from '@/members'
import { ownDiscount } from '../cart/memberPrice'
import { commodityCalculation } from '../cart/price'
import type { InvoiceWish } from '../sale/invoiceWish'
import type { UsedCoupon } from '../returns/member'
import { isPromoted, saleTypes, type CartLine } from '../sale/sale'

/**
 * An order on hold. It has each field of the header that `salesOrder.ts` sends; those that are read are named here. Lists
 * leave its lines out.
 */
export interface HeldOrder {
  id: number
  billCode: string
  billDate: string
  payamount: number | string
  qty: number
  mbName: string | null
  /** The member's name, if the service returns it under the name that it was sent with. */
  memberName?: string | null
  employeeID: number
  employeeName?: string | null
  mbCardCode?: string | null
  remark?: string | null
  smallTicketNo?: string | null
  /** The code under which the customer is called. */
  ticketNo?: string | null
  mcJointGiftActId?: number | null
  mcJointGiftActName?: string | null
  /** The joint gift, if the service returns it under the name that it was sent with. */
  activityId?: number | null
  activityName?: string | null
  invoicedataModel?: InvoiceWish | null
  detailList?: object[] | null
  /** Set by tills of other makes, which hold orders with coupons. */
  sdPosCacheorderCouponDtos?: UsedCoupon[] | null
}

/** A line of an order on hold. Fields that the back end left empty get their usual values. */
const lineOf = (row: object) =>
  ({
    ...usual,
    sdPosOrderUniqueDto: [],
    productAttachments: [],
    // Where the service doesn't say whether gifts go with the goods, the till asks.
    isGifProduct: true,
    ...withCartNames(row),
    // Some services write a 0 for "no source".
    ...('sourceBillNo' in row && String(row.sourceBillNo) === '0' && { sourceBillNo: '' }),
  }) as unknown as CartLine

/** A line at the price that it was held with, also where that was a member's, or somebody had typed it. */
function atHeldPrice(line: CartLine, customer: Member | null): CartLine {
  const [lineNow] = commodityCalculation([line])
  const isOwn = isPromoted(line) || line.saleTypeID === saleTypes.gift || line.discount === ownDiscount(line, customer)
  // Goods at their usual price still get promotions: many customers only leave to fetch the second piece of an offer.
  if (isOwn && lineNow.payamount === line.payamount) return line
  return { ...line, wantsNoActivity: !isPromoted(line), heldPrice: divide(line.payamount, line.qty) }
}

const sum = (lines: CartLine[], field: 'retailPrice' | 'payamount') =>
  lines.reduce((total, line) => add(total, line[field]), 0)

/** Merges the parts of a package, which orders list separately, into one line again. */
function packageOf(parts: CartLine[]): CartLine {
  const [{ packageId, packageName, packageSeq, qty, employeeId, employeeName, saleTypeID }] = parts
  const retailPrice = sum(parts, 'retailPrice')
  const packageFields = {
    packageId,
    packageName,
    productName: packageName,
    productId: 0,
    skuId: 0,
    barCode: '',
    skuSpecValue: '',
    isGifProduct: false,
    retailPrice,
    memberPrice: retailPrice,
    npPrice: retailPrice,
  }
  return lineOf({
    ...packageFields,
    seq: packageSeq,
    qty,
    employeeId,
    employeeName,
    saleTypeID,
    payamount: sum(parts, 'payamount'),
    sdPosOrderUniqueDto: [],
    packageProductCollectionList: parts,
  })
}

/** The cart that an order was held with. */
export function cartLinesOf(detailList: object[], customer: Member | null): CartLine[] {
  const rows = detailList.map(lineOf)
  return rows.flatMap((row) => {
    if (!row.packageId) return [atHeldPrice(row, customer)]
    const parts = rows.filter((other) => other.packageId && other.packageSeq === row.packageSeq)
    return parts[0] === row ? commodityCalculation([atHeldPrice(packageOf(parts), customer)]) : []
  })
}
