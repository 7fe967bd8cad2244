import { cacheJsonBytes } from '@/platform'
import { GetParentByOulist } from '../counter/organisation'
import { sale } from '../sale/state'
import { perLine } from '../sale/perLine'
import { momentText } from '../counter/moment'
import { till, type CartLine } from '../sale/sale'

/** The member as the marketing service has it. */
export function memberModel() {
  const member = sale.memberDetail
  if (!member) return null
  const { id, memberName, cardCode, gradeId, gradeName, birthDate, discount } = member
  return { memberId: id, memberName, cardCode, gradeId, gradeIdGradeName: gradeName, birthDate, discount }
}

/** Goods that were on hold have no other price than the one that they were held with. */
const asHeld = (price: number) => ({
  retailPrice: price,
  prevailingPrice: price,
  membershipPrice: price,
  discount: 1,
  backupsDiscount: 1,
})

/** A line with what promotions are calculated from. Pictures, other sizes and the codes of single pieces aren't needed there. */
export const promotionLine = perLine(
  ({
    lineId: _id,
    replacedActivity: _own,
    sdPosOrderUniqueDto: _codes,
    img: _img,
    productAttachments: _files,
    isshowotherInvQty: _sizes,
    ...line
  }) => ({
    ...line,
    rejQty: line.rejQty || 0,
    sourceSeq: line.sourceSeq || 0,
    posOrderId: line.posOrderId || 0,
    sourceBillTypeId: line.sourceBillTypeId || 0,
    roundAmount: line.roundAmount || 0,
    npIsDiscountByZKQ: !!line.npIsDiscountByZKQ,
    prevailingPrice: line.npBillNo ? Number(line.npPrice) : line.retailPrice,
    membershipPrice: line.memberPrice ? Number(line.memberPrice) : line.retailPrice,
    ...(line.heldPrice !== undefined && asHeld(line.heldPrice)),
  }),
)

/** Builds the lines of a request a few at a time: all lines of a long restored cart at once would block the screen. */
export async function buildRequestLines<T extends object>(
  lines: CartLine[],
  buildLine: (line: CartLine) => T,
): Promise<T[]> {
  let end = performance.now() + 8
  for (const line of lines) {
    cacheJsonBytes(buildLine(line))
    if (performance.now() < end) continue
    await new Promise((resolve) => setTimeout(resolve))
    end = performance.now() + 8
  }
  return lines.map(buildLine)
}

interface Question {
  /** 1 of single goods, 2 of the whole order. */
  activiteyTypeId: 1 | 2
  spDellist: object[]
  /** 3 lets the back end take the best promotion for each piece. */
  autoSelectOptimalAct?: 0 | 3
  isReplace?: boolean
  activityInfos?: object[]
  activityDateTime?: string
}

/** What every promotion request contains: who sells where, to whom, and when. */
export function promotionRequest({ activityInfos = [], ...question }: Question) {
  const { ouId, shopId, opAreaId } = till()
  return {
    ouId,
    shopId,
    opAreaId,
    memberModel: memberModel(),
    Sd0054ParaValue: 1,
    joinMemberModel: null,
    parentOuIdLst: GetParentByOulist.now() ?? [],
    businessDate: momentText(),
    activityInfos,
    ...question,
  }
}
