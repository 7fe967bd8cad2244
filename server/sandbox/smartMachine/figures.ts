import { dayAt, dayOf, dayText, hour, hourOf, startOf } from '../world/clock'
import type { Fields } from '../service'
import type { World } from '../world'
import { floors } from '../world/machines'
import { advance, orders } from './robotOrders'

interface Past {
  orderedAt: number
  source: number
  isDone: boolean
}
const sources = ['智贩机下单', '客房下单', '人工派单']

/** Orders of the days before the sandbox started. They follow from field and day, so they are always the same. */
function demoOrders(ouId: number, day: number): Past[] {
  const seed = ouId * 31 + day
  return Array.from({ length: 6 + (seed % 7) }, (_, index) => ({
    orderedAt: startOf(day) + ((index * 5 + seed) % 24) * hour + ((index * 17) % 60) * 60_000,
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
  const [firstDay, lastDay] = [dayNamed(startDate), dayNamed(endDate)]
  const periodOrders: Past[] = []
  const now = Date.now()
  for (let day = firstDay; day <= Math.min(lastDay, dayOf(now)); day++)
    periodOrders.push(...demoOrders(Number(ouId), day).filter(({ orderedAt }) => orderedAt <= now))
  for (const order of orders(world)) {
    const orderedAt = Date.parse(order.createdTime)
    if (order.ouId === Number(ouId) && dayOf(orderedAt) >= firstDay && dayOf(orderedAt) <= lastDay)
      periodOrders.push({ orderedAt, source: order.orderSource - 1, isDone: order.state === 'done' })
  }
  const keyOf = ({ orderedAt }: Past) =>
    `${dayText(dayOf(orderedAt))} ${String(Number(dateType) ? 0 : Math.floor(hourOf(orderedAt))).padStart(2, '0')}:00:00`
  const keys = [...new Set(periodOrders.map(keyOf))].sort()
  const rate = (rows: Past[]) => (rows.length ? rows.filter(({ isDone }) => isDone).length / rows.length : 0)
  return {
    orderCompletedRate: rate(periodOrders),
    highFrequencyMissionStatus: {
      highFrequencyRobotType: { robotTypeName: '双舱机器人', orderTotal: Math.ceil(periodOrders.length / 2) },
      highFrequencyFloorName: periodOrders.length ? [floors[2], floors[1]] : [],
    },
    lineChartData: keys.map((dateTimeFormat) => ({
      dateTimeFormat,
      orderCompletedRate: rate(periodOrders.filter((one) => keyOf(one) === dateTimeFormat)),
    })),
    orderSourceData: sources
      .map((orderSourceName, source) => {
        const sourceOrderTotal = periodOrders.filter((one) => one.source === source).length
        return {
          orderSourceName,
          sourceOrderTotal,
          rate: periodOrders.length ? sourceOrderTotal / periodOrders.length : 0,
        }
      })
      .filter(({ sourceOrderTotal }) => sourceOrderTotal),
    goodsRankTop: periodOrders.length
      ? ['鲜榨橙汁', '棉袜三双装', '帆布购物袋'].map((goodsName, index) => ({
          goodsName,
          goodsNum: Math.ceil(periodOrders.length / (index + 2)),
        }))
      : [],
  }
}
