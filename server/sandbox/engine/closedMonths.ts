import { dateOf, dayOf, dayText } from '../world/clock'
import { refuse } from '../service'
import type { World } from '../world'

/** Closed months, such as "2026-11". Months older than a year are always closed. */
const closedMonths = (world: Pick<World, 'keep'>) => world.keep('closedMonths', () => new Set<string>())

const monthOf = (time: Date) => dayText(dayOf(time.getTime())).slice(0, 7)

export const closeMonth = (world: Pick<World, 'keep'>, time = new Date()) => void closedMonths(world).add(monthOf(time))

export function refuseClosedMonth(world: Pick<World, 'keep'>, date: unknown) {
  const time = new Date(date as string)
  const lastYear = new Date()
  lastYear.setFullYear(lastYear.getFullYear() - 1)
  if (Number.isNaN(time.getTime())) refuse('单据日期不正确')
  const { year, month } = dateOf(dayOf(time.getTime()))
  if (time < lastYear || closedMonths(world).has(monthOf(time))) refuse(`${year}年${month}月已月结，不能新增单据`)
}
