import { sale } from '../sale/state'
import { DigitalTypeParameters } from '../counter/parameters'
import { saleTypes, type CartLine } from '../sale/sale'
import { firstActivity, secondActivity, isSameActivity, type Activity } from '../cart/activity'

const isSold = ({ sourceBillNo }: CartLine) => !!sourceBillNo && sourceBillNo !== '0'

/** The promotions that returned lines were sold with, each once. */
function activitiesOf(lines: CartLine[]) {
  const activities: Activity[] = []
  for (const line of lines.filter(isSold)) {
    for (const activity of [firstActivity(line), secondActivity(line)])
      if (activity && !activities.some((other) => isSameActivity(other, activity))) activities.push(activity)
  }
  return activities
}

/**
 * The promotions of a returned order that may apply to new goods. SD0033 is 1: of the same product; 2 or 3: all; 4: all, as
 * of the returned order's date.
 */
export function ReturnExchangeRules(lines: CartLine[], { productId }: { productId: number }) {
  const rule = DigitalTypeParameters('SD0033')
  const carried =
    rule === 1 ? lines.filter((line) => line.productId === productId) : [2, 3, 4].includes(rule) ? lines : []
  return {
    questOrderPosorderDtls: activitiesOf(carried).map(({ activityId, activityTypeId }) => ({
      activityId,
      activiteyTypeId: activityTypeId,
    })),
    activityDateTime: rule === 4 ? String(sale.returnGoodsDatas?.billDate ?? '') : '',
  }
}

/** The promotions of a returned order for all that is taken in exchange, since one question prices the whole cart. */
export function soldActivitiesFor(lines: CartLine[]) {
  if (sale.currentSalesType !== saleTypes.goodsBack) return {}
  const rules = lines.filter((line) => !isSold(line)).map((line) => ReturnExchangeRules(lines, line))
  const infos = rules.flatMap(({ questOrderPosorderDtls }) => questOrderPosorderDtls)
  return {
    activityInfos: [...new Map(infos.map((info) => [Object.values(info).join(), info])).values()],
    activityDateTime: rules[0]?.activityDateTime ?? '',
  }
}

/** The offered promotion that a returned piece of the same product was sold with. */
export function ReturnBooleanExchangeRules(
  lines: CartLine[],
  { productId }: { productId: number },
  offeredActivities: Activity[],
) {
  const soldActivities = activitiesOf(lines.filter((line) => line.productId === productId))
  return offeredActivities.filter((activity) => soldActivities.some((other) => isSameActivity(other, activity))).pop()
}
