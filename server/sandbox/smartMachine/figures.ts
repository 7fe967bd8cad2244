import { dayAt, dayOf, dayText, hour, hourOf, startOf } from '../world/clock'
import type { Fields } from '../service'
import type { World } from '../world'
import { floors } from '../world/machines'
import { advance, orders } from './robotOrders'

interface Past {
  at: number
  source: number
  isDone: boolean
}
const sources = ['智贩机下单', '客房下单', '人工派单']

/** Orders of the days before the sandbox started. They follow from field and day, so they are always the same. */
function past(ouId: number, day: number): Past[] {
  const seed = ouId * 31 + day
  return Array.from({ length: 6 + (seed % 7) }, (_, index) => ({
    at: startOf(day) + ((index * 5 + seed) % 24) * hour + ((index * 17) % 60) * 60_000,
    source: (index + seed) % 3,
    isDone: (index * 7 + seed) % 9 !== 0,
  }))
}

/** The day of a date such as "2026/3/1". */
function dayNamed(date: unknown) {
  const [year, month, day] = String(date).split(/\D/).map(Number)
  return dayAt(year, month, day)
}

/** The figures of a field's robots in a period, by the hour or by the day. */
export function homeFigures(world: World, { ouId, startDate, endDate, dateType }: Fields) {
  advance(world)
  const [first, last] = [dayNamed(startDate), dayNamed(endDate)]
  const all: Past[] = []
  const now = Date.now()
  for (let day = first; day <= Math.min(last, dayOf(now)); day++)
    all.push(...past(Number(ouId), day).filter(({ at }) => at <= now))
  for (const order of orders(world)) {
    const at = Date.parse(order.createdTime)
    if (order.ouId === Number(ouId) && dayOf(at) >= first && dayOf(at) <= last)
      all.push({ at, source: order.orderSource - 1, isDone: order.state === 'done' })
  }
  const keyOf = ({ at }: Past) =>
    `${dayText(dayOf(at))} ${String(Number(dateType) ? 0 : Math.floor(hourOf(at))).padStart(2, '0')}:00:00`
  const keys = [...new Set(all.map(keyOf))].sort()
  const rate = (rows: Past[]) => (rows.length ? rows.filter(({ isDone }) => isDone).length / rows.length : 0)
  return {
    orderCompletedRate: rate(all),
    highFrequencyMissionStatus: {
      highFrequencyRobotType: { robotTypeName: '双舱机器人', orderTotal: Math.ceil(all.length / 2) },
      highFrequencyFloorName: all.length ? [floors[2], floors[1]] : [],
    },
    lineChartData: keys.map((dateTimeFormat) => ({
      dateTimeFormat,
      orderCompletedRate: rate(all.filter((one) => keyOf(one) === dateTimeFormat)),
    })),
    orderSourceData: sources
      .map((orderSourceName, source) => {
        const sourceOrderTotal = all.filter((one) => one.source === source).length
        return { orderSourceName, sourceOrderTotal, rate: all.length ? sourceOrderTotal / all.length : 0 }
      })
      .filter(({ sourceOrderTotal }) => sourceOrderTotal),
    goodsRankTop: all.length
      ? ['鲜榨橙汁', '棉袜三双装', '帆布购物袋'].map((goodsName, index) => ({
          goodsName,
          goodsNum: Math.ceil(all.length / (index + 2)),
        }))
      : [],
  }
}
