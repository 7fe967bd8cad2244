import type { Fields } from '../service'
import type { World } from '../world'
import { floors } from './fields'
import { advance, orders } from './robots'

interface Past {
  time: Date
  source: number
  isDone: boolean
}
const sources = ['智贩机下单', '客房下单', '人工派单']
const day = (date: Date) =>
  [date.getFullYear(), date.getMonth() + 1, date.getDate()].map((part) => String(part).padStart(2, '0')).join('-')

/** Orders of the days before anybody looked: they follow from field and day, and are the same whenever one asks. */
function past(ouId: number, date: Date): Past[] {
  const seed = ouId * 31 + Math.floor(date.getTime() / 86_400_000)
  return Array.from({ length: 6 + (seed % 7) }, (_, index) => ({
    time: new Date(date.getFullYear(), date.getMonth(), date.getDate(), (index * 5 + seed) % 24, (index * 17) % 60),
    source: (index + seed) % 3,
    isDone: (index * 7 + seed) % 9 !== 0,
  }))
}

/** How the robots of a field have done in a period, by the hour or by the day. */
export function homeFigures(world: World, { ouId, startDate, endDate, dateType }: Fields) {
  advance(world)
  const [first, last] = [new Date(startDate), new Date(endDate)]
  const all: Past[] = []
  const now = new Date()
  for (
    let date = first;
    date <= last && date <= now;
    date = new Date(date.getFullYear(), date.getMonth(), date.getDate() + 1)
  )
    all.push(...past(Number(ouId), date).filter(({ time }) => time <= now))
  const until = new Date(last.getFullYear(), last.getMonth(), last.getDate() + 1)
  for (const order of orders(world)) {
    const time = new Date(order.createdTime)
    if (order.ouId === Number(ouId) && time >= first && time < until)
      all.push({ time, source: order.orderSource - 1, isDone: order.state === 'done' })
  }
  const keyOf = ({ time }: Past) =>
    Number(dateType) ? `${day(time)} 00:00:00` : `${day(time)} ${String(time.getHours()).padStart(2, '0')}:00:00`
  const keys = [...new Set(all.map(keyOf))].sort()
  const rate = (rows: Past[]) => (rows.length ? rows.filter(({ isDone }) => isDone).length / rows.length : 0)
  return {
    orderTotal: all.length,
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
