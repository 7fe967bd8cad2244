import type { World } from './index'
import { employees } from './employees'
import { shops, type Shop } from './shops'
import { dateOf, dayAt, dayOf } from './clock'

export interface Clerk {
  id: number
  employeeName: string
}

/** A shop of the chain, as its reports know it. */
export interface Branch extends Shop {
  ouId: number
  /** The shop's province, and the theatre (战区) above it. */
  areaId: number
  theatreId: number
  /** The customer who runs the shop; 0 if the retailer does. */
  customerId: number
  isOnline: boolean
  /** Bills on a usual day, and how many more or fewer they become in a year. */
  pace: number
  trend: number
  /** From this day on, each buyer takes fewer pieces, and one clerk leaves most sales to the others. */
  slackSince: number
  /** Floor, in square metres. */
  size: number
  clerks: Clerk[]
  /** The day on which the shop opened, and the first day on which it was closed for good. */
  opened: number
  closed: number
}

export interface Area {
  id: number
  name: string
  parentId: number
  /** The organisation of the area's shops. */
  ouId: number
}

/** Whether a shop was open on any day of a period. Others are left out of all figures, also of the number of shops. */
export const wasOpen = (
  { opened, closed }: Pick<Branch, 'opened' | 'closed'>,
  { from, until }: { from: number; until: number },
) => opened <= dayOf(until) && closed > dayOf(from)

/** Groups shops by something that they have in common. */
export function groupsOf<Key, Shop = Branch>(shops: readonly Shop[], keyOf: (shop: Shop) => Key) {
  const groups = new Map<Key, Shop[]>()
  for (const shop of shops) groups.set(keyOf(shop), [...(groups.get(keyOf(shop)) ?? []), shop])
  return [...groups]
}

/** Two theatres, with a province in each line below them. */
export const areas: Area[] = [
  { id: 1, name: '华东战区', parentId: 0, ouId: 31 },
  { id: 11, name: '浙江省', parentId: 1, ouId: 311 },
  { id: 12, name: '上海市', parentId: 1, ouId: 312 },
  { id: 13, name: '江苏省', parentId: 1, ouId: 313 },
  { id: 2, name: '华南战区', parentId: 0, ouId: 32 },
  { id: 21, name: '广东省', parentId: 2, ouId: 321 },
  { id: 22, name: '福建省', parentId: 2, ouId: 322 },
]

/** A number after a name is the customer who runs the shop. */
const names: Record<number, string> = {
  11: '湖滨店 武林店 西溪店 城西店 萧山店 宁波天一店:501 宁波鄞州店:501 宁波江北店:501 温州五马店 绍兴店 嘉兴店 金华店',
  12: '南京东路店 徐家汇店 五角场店 陆家嘴店 虹桥店 静安寺店 中山公园店 七宝店',
  13: '新街口店 河西店 观前街店 苏州园区店 无锡店 常州店 南通店 扬州店:502 镇江店:502 徐州店',
  21: '天河店 北京路店 番禺店 福田店 南山店 罗湖店 佛山店:525 东莞店:525 珠海店',
  22: '中山路店 湖里店 三坊七巷店 泉州店:525 漳州店',
}
const onlineShop = '线上旗舰店'
const surnames = [...'陈林黄张李王吴刘蔡杨许郑谢郭洪曾邱廖赖周']
const givenNames = ['佳怡', '雨晴', '子涵', '思远', '晓彤', '文杰', '欣然', '志豪', '美玲', '建国', '若曦']

/** The first day of the year before last, on which the book begins. */
export const firstBookDay = () => dayAt(dateOf().year - 2, 1, 1)

type Retailer = Pick<World, 'keep' | 'shops' | 'accounts'>

const clerksOf = (world: Retailer, shop: Shop) =>
  employees(world)
    .filter(({ typeIds, shopIds }) => typeIds.includes(8) && shopIds.includes(shop.id))
    .sort((one, other) => one.shopIds.length - other.shopIds.length)
    .map(({ id, employeeName }): Clerk => ({ id, employeeName }))

/** A shop that head office has opened since the book was begun. Its sales are only those of its tills. */
function newBranch(shop: Shop): Branch {
  const known = areas.find(({ id }) => id === Number(shop.sent?.opAreaId))
  const area = known?.parentId ? known : areas.find(({ parentId }) => parentId === (known?.id ?? areas[0].id))!
  return {
    ...shop,
    ouId: area.ouId,
    areaId: area.id,
    theatreId: area.parentId,
    customerId: 0,
    isOnline: false,
    pace: 7,
    trend: 0,
    slackSince: Infinity,
    size: Number(shop.sent?.sellingAreaSize) || 100,
    clerks: [],
    opened: dayOf(Date.now()),
    closed: Infinity,
  }
}

/** All shops, as head office has them now. */
export function branches(world: Retailer): Branch[] {
  const all = firstBranches(world)
  const laterBranches = world.keep('laterBranches', () => new Set<Branch>())
  for (const shop of world.shops) {
    let branch = all.find(({ id }) => id === shop.id)
    if (!branch) {
      all.push((branch = newBranch(shop)))
      laterBranches.add(branch)
    }
    Object.assign(branch, shop, laterBranches.has(branch) && { clerks: clerksOf(world, shop) })
  }
  for (const branch of laterBranches)
    if (!world.shops.some(({ id }) => id === branch.id)) {
      all.splice(all.indexOf(branch), 1)
      laterBranches.delete(branch)
    }
  return all
}

/** The shops of the first day. Shops whose till can be opened come first. */
const firstBranches = (world: Retailer) =>
  world.keep('branches', (): Branch[] => {
    const bookStart = firstBookDay()
    const { year, month } = dateOf()
    const defaultsOf = ({ id }: Shop, index: number) => ({
      pace: 8 + ((index * 7) % 11),
      trend: ((index * 13) % 9) / 20 - 0.15,
      size: 80 + ((index * 37) % 14) * 10,
      customerId: 0,
      isOnline: false,
      closed: Infinity,
      // Some shops have opened since the book began, one of them this year.
      opened: id === 123 ? bookStart + 800 : id % 17 === 0 ? bookStart + 250 : bookStart - 1000,
      slackSince: Infinity,
    })
    // Only the shops of the first day belong here, even if new ones were opened before this first runs.
    const firstShopIds = new Set(shops().map(({ id }) => id))
    const withTills = world.shops
      .filter(({ id }) => firstShopIds.has(id))
      .map((shop, index): Branch => {
        // A till writes equally many bills in every season, because reports and targets rely on that.
        return {
          ...shop,
          ...defaultsOf(shop, index),
          pace: 7,
          trend: 0,
          ouId: 311,
          areaId: 11,
          theatreId: 1,
          clerks: clerksOf(world, shop),
        }
      })
    const withoutTills = [
      ...Object.entries(names).flatMap(([areaId, list]) =>
        list.split(' ').map((entry) => [Number(areaId), ...entry.split(':')] as const),
      ),
      [11, onlineShop] as const,
    ]
    return [
      ...withTills,
      ...withoutTills.map(([areaId, shopName, customer = 0], at): Branch => {
        const id = 101 + at
        const index = at + withTills.length
        const { parentId, ouId } = areas.find((area) => area.id === areaId)!
        const isOnline = shopName === onlineShop
        const clerks = Array.from({ length: 3 + (at % 4) }, (_, number) => ({
          id: id * 100 + number,
          employeeName:
            surnames[(at * 3 + number * 7) % surnames.length] + givenNames[(at + number * 4) % givenNames.length],
        }))
        const shop: Shop = {
          id,
          shopName,
          shopCode: `S${id}`,
          shopWorkPropertyid: customer ? 1 : 0,
          customerSupplierId: Number(customer),
          stockId: id,
          stockName: `${shopName}仓`,
          type: 0,
          memberOuId: 3,
          memberOuName: '示范零售',
        }
        return {
          ...shop,
          ...defaultsOf(shop, index),
          areaId,
          theatreId: parentId,
          ouId: isOnline ? 33 : ouId,
          customerId: Number(customer),
          isOnline,
          clerks: isOnline ? [] : clerks,
          ...(isOnline && { pace: 30, size: 0 }),
          ...(shopName === '漳州店' && { closed: bookStart + 600 }),
          ...(shopName === '武林店' && { pace: 14, trend: 0, slackSince: dayAt(year, month - 3, 1) }),
        }
      }),
    ]
  })
