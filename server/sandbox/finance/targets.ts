import { mustHaveMenu } from '../engine/menus'
import { dateOf, dayOf } from '../world/clock'
import { companyName } from '../world/organisations'
import { displaysOf } from '../book/performance'
import type { Branch } from '../world/branches'
import { setTarget, targetDays, targetKinds, type TargetKind } from '../book/targets'
import { next } from '../engine/bills'
import { statusNames } from '../engine/kind'
import { mustHave } from '../engine/rights'
import { paged, refuse, type Fields, type Method, type Request } from '../service'
import type { World } from '../world'
import { plain, shopAsked } from './requestedShop'

interface TargetRecord extends Fields {
  id: number
  shopId: number
  year: number
  /** 1 to 12. */
  month: number
  status: number
}
const pageKey = 'monthlyShopPerformanceTarget'
const records = (world: Pick<World, 'keep'>) => world.keep('monthTargets', (): TargetRecord[] => [])

/** The target fields that the reports compare with, by kind of target. */
const fields: Record<number, string | undefined> = {
  1: 'saleTarget',
  2: 'memberSaleTarget',
  3: 'newMemberSaleTarget',
  4: 'memberRebuyTarget',
  12: 'qtyTarget',
}
const fieldOf = ({ id, typeId }: TargetKind) => (typeId ? undefined : fields[id])
const total = (days: number[]) => days.reduce((sum, day) => sum + day, 0) / 100

/** The target that reports have used for a month that has begun, as a record in effect. */
function makeRecord(world: World, shop: Branch, year: number, month: number): TargetRecord {
  const days = new Map(targetKinds.map((kind) => [kind, targetDays(world, { shop, year, month, kind: kind.id })]))
  const builtInTargets = [...days].flatMap(([kind, values]) =>
    fieldOf(kind) ? [[fieldOf(kind)!, values] as const] : [],
  )
  const customTargets = [...days].filter(([kind]) => !fieldOf(kind))
  const customValues = (values: (days: number[]) => number) =>
    customTargets.map(([{ id }, all]) => ({ targetDisplayId: id, targetValue: values(all), targetFactor: 0 }))
  return {
    id: next(world, 'monthTarget', 1),
    ouId: shop.ouId,
    ouName: companyName(shop.ouId),
    shopId: shop.id,
    shopName: shop.shopName,
    brandId: 0,
    brandName: '',
    year,
    month,
    status: 4,
    monthDtlLst: [],
    ...Object.fromEntries(builtInTargets.map(([field, values]) => [field, total(values)])),
    customMonths: customValues(total),
    dayLst: builtInTargets[0][1].map((_day, index) => ({
      targetDate: `${year}-${month}-${index + 1}`,
      ...Object.fromEntries(builtInTargets.map(([field, values]) => [field, values[index] / 100])),
      customDays: customValues((values) => values[index] / 100),
    })),
  }
}

/** Months that have begun always have a record; later months only have one once it was saved. */
function recordOf(world: World, shop: Branch, year: number, month: number) {
  const known = records(world).find((one) => one.shopId === shop.id && one.year === year && one.month === month)
  const now = dateOf(dayOf(Date.now()))
  if (known || year * 12 + month > now.year * 12 + now.month) return known
  const made = makeRecord(world, shop, year, month)
  records(world).push(made)
  return made
}
const shownRecord = ({ month, ...record }: TargetRecord) =>
  plain({ ...record, targetMonth: `${record.year}-${String(month).padStart(2, '0')}-01T00:00:00` })
const find = (request: Request) => {
  const record =
    records(request.world).find(({ id }) => id === Number(request.input.id)) ?? refuse('目标不存在或已被删除')
  shopAsked(request, record.shopId)
  return record
}

const list: Method = (request) => {
  const { input, world } = request
  mustHaveMenu(request, pageKey)
  const record = recordOf(world, shopAsked(request, input.shopIds), Number(input.years), Number(input.month) + 1)
  return { pagedResultDtoList: paged(record ? [shownRecord(record)] : [], input) }
}

/** Makes the record the target in all reports. */
function measure(world: World, shop: Branch, record: TargetRecord) {
  const { year, month } = record
  for (const kind of targetKinds) {
    const field = fieldOf(kind)
    const days = (record.dayLst as Fields[]).map(
      (day) =>
        Number(
          field
            ? day[field]
            : (day.customDays as Fields[])?.find(({ targetDisplayId }) => targetDisplayId === kind.id)?.targetValue,
        ) || 0,
    )
    if (days.some(Boolean) || kind.id === 1)
      setTarget(
        world,
        { shop, year, month, kind: kind.id },
        days.map((day) => Math.round(day * 100)),
      )
  }
}
function readTarget(request: Request) {
  const record = plain(request.body) as Fields
  const [, year, month] = (/^(\d{4})-(\d\d)/.exec(String(record.targetMonth)) ?? refuse('月份不正确')).map(Number)
  if (!Number(record.shopId)) refuse('请先选择店铺')
  const shop = shopAsked(request, record.shopId)
  if (!(record.dayLst as Fields[])?.length) refuse('没有每天的目标')
  return { record: { ...record, year, month, shopId: shop.id, shopName: shop.shopName } as Fields, shop, year, month }
}

const step =
  (name: 'Send' | 'AntiSend', from: number[], newStatus: number, label: string): Method =>
  (request) => {
    mustHave(request.user, pageKey, name)
    const record = find(request)
    if (!from.includes(record.status))
      return { succeeded: false, message: `目标${statusNames[record.status]}，不能${label}` }
    record.status = newStatus
    return { succeeded: true, message: '' }
  }

export const targetCalls: Record<string, Method> = {
  GetList: list,
  GetMonthInfo: (request) => shownRecord(find(request)),
  Create(request) {
    mustHave(request.user, pageKey, 'Create')
    const { record, shop, year, month } = readTarget(request)
    if (recordOf(request.world, shop, year, month)) refuse(`${shop.shopName}${year}年${month}月已有目标`)
    const newRecord = { ...record, id: next(request.world, 'monthTarget', 1), status: 0 } as TargetRecord
    records(request.world).push(newRecord)
    measure(request.world, shop, newRecord)
    return { id: newRecord.id }
  },
  Update(request) {
    mustHave(request.user, pageKey, 'Update')
    const storedRecord = find(request)
    if (![0, 3].includes(storedRecord.status)) refuse(`目标${statusNames[storedRecord.status]}，不能修改`)
    const { record, shop } = readTarget(request)
    Object.assign(storedRecord, record, {
      id: storedRecord.id,
      status: storedRecord.status,
      shopId: storedRecord.shopId,
      year: storedRecord.year,
      month: storedRecord.month,
    })
    measure(request.world, shop, storedRecord)
  },
  Send: step('Send', [0, 3], 1, '送审'),
  AntiSend: step('AntiSend', [1], 0, '反送审'),
}

/** Ways to spread a target over the days, by month. The last one has no days yet. */
const plans = [
  { name: '周末翻倍', weightOf: (weekday: number) => ([0, 6].includes(weekday) ? 2 : 1) },
  { name: '周五到周日加重', weightOf: (weekday: number) => ([0, 5, 6].includes(weekday) ? 1.5 : 1) },
  { name: '春节方案（未设置）' },
]
export const planCalls: Record<string, Method> = {
  ShopGetTargetShare(request) {
    shopAsked(request, request.input.shopId)
    return plans.map(({ name }, index) => ({
      id: (Number(request.input.year) * 100 + Number(request.input.month)) * 10 + index,
      tacticName: name,
    }))
  },
  ShopGetTargetShareDtl({ input }) {
    const id = Number(input.targetId)
    const [year, month] = [Math.floor(id / 1000), Math.floor(id / 10) % 100]
    const { weightOf } = plans[id % 10] ?? refuse('方案不存在')
    if (!weightOf) return []
    return Array.from({ length: new Date(year, month, 0).getDate() }, (_, index) => ({
      targetDate: `${year}-${String(month).padStart(2, '0')}-${String(index + 1).padStart(2, '0')}T00:00:00`,
      targetValue: weightOf(new Date(year, month - 1, index + 1).getDay()),
    }))
  },
}
export const displayCalls: Record<string, Method> = { GetAllList: ({ world }) => displaysOf(world) }
