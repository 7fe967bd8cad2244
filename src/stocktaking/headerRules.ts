import type { Text } from '@/api'
import { readDate, serverTime } from '@/common'
import type { OrderHeader } from './order'

export type DateField = 'invTime' | 'firstCountDate'

/** How a form treats the day of the first count. */
export interface DateRule {
  /** How many days after today it may lie. */
  daysAhead: 0 | 1
  /** If true, a refused day empties the field; otherwise the earlier day stays. */
  emptiesRefused: boolean
}

const dayOf = (time: Date) => new Date(time.getFullYear(), time.getMonth(), time.getDate())

/** The changes that a chosen date makes in the header, or the reason why it can't be chosen. */
export function chooseDate(
  header: OrderHeader,
  field: DateField,
  chosenDate: Date,
  rule: DateRule,
): { changes: Partial<OrderHeader>; refusal?: Text } {
  if (field === 'invTime') return { changes: { invTime: chosenDate.toISOString(), firstCountDate: '' } }
  const day = dayOf(chosenDate)
  const latestDay = dayOf(serverTime())
  latestDay.setDate(latestDay.getDate() + rule.daysAhead)
  const refuse = (refusal: Text) => ({ changes: rule.emptiesRefused ? { firstCountDate: '' } : {}, refusal })
  if (day < dayOf(readDate(header.invTime))) {
    return refuse([
      'our_datakeeping_date_cannot_be_less_than_the_book_inventory_date',
      '初盘日期不能小于账面库存日期！',
    ])
  }
  if (day > latestDay) return refuse(['stocktakingOrderTips8', '初盘日期不能大于当前日期！'])
  return { changes: { firstCountDate: day.toISOString() } }
}

/** In ms. In a shorter time too little is sold to ask the user about it. */
const recent = 2 * 3_600_000

/**
 * The times for a count that starts again now; undefined when the order's own times are recent. Zones are started one
 * after the other and keep today's times, because a later time would return goods to the books that were sold since the
 * first zone.
 */
export function timesOfNow({ invTime, zoning }: OrderHeader): Pick<OrderHeader, DateField> | undefined {
  const now = serverTime()
  const bookTime = readDate(invTime)
  const isOld = dayOf(bookTime) < dayOf(now) || (!zoning && now.getTime() - bookTime.getTime() > recent)
  if (!isOld) return undefined
  return { invTime: now.toISOString(), firstCountDate: dayOf(now).toISOString() }
}

/** The message for the first field that a header lacks. A submission doesn't look at the scope any more. */
export function missingField(header: OrderHeader, { hasScope = true } = {}): Text | undefined {
  const fields: [isMissing: boolean, key: string, text: string][] = [
    [!header.ouId, 'noCompanyYet', '请选择业务组织!'],
    [!header.stockId, 'noWarehouseYet', '请选择仓库!'],
    [!header.firstCounter, 'firstCounter', '请选择初盘人!'],
    [!header.firstCountDate, 'firstCountTime', '请选择初盘时间!'],
    [hasScope && header.scopeId === '', 'scopeName', '请选择盘点范围!'],
    [hasScope && Number(header.scopeId) === 2 && !header.productFilterJson, 'noConditionsYet', '请选择商品条件!'],
  ]
  const first = fields.find(([isMissing]) => isMissing)
  return first && [first[1], first[2]]
}

const stockRanges = ['countPositiveEnabled', 'countZeroEnabled', 'countNegativeEnabled'] as const
export type OptionBox = (typeof stockRanges)[number] | 'secondCountEnabled' | 'zoning'

/** Whether the user may change a box like this. At least one range of the stock must stay in the count. */
export const mayTick = (header: OrderHeader, box: OptionBox, on: boolean) =>
  on || !(stockRanges as readonly string[]).includes(box) || stockRanges.some((range) => range !== box && header[range])

/** Scope 3 counts what is found, whatever the books say. Only scope 2 has goods conditions. */
export function withScope(scopeId: number | string, scopeName: string): Partial<OrderHeader> {
  const on = Number(scopeId) !== 3
  const conditions = Number(scopeId) !== 2 && { productFilterJson: '', productFilterDescription: '' }
  return { scopeId, scopeName, countPositiveEnabled: on, countZeroEnabled: on, countNegativeEnabled: on, ...conditions }
}
