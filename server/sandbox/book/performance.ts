// Answers 业绩目标.
import { paged, type Request } from '../service'
import { areaName, mustExist, shopsAsked, spanAsked } from './requestedShops'
import { dayOf } from '../world/clock'
import { percentOf } from './rankings'
import { clerkOf } from './sale'
import { groupsOf, wasOpen, type Branch } from '../world/branches'
import { sumOf, Sums, sumsBy } from './sums'
import { targetKinds, targetOf } from './targets'
import { yuan } from './ratios'
import type { World } from '../world'

/** The requested targets. Kinds that the retailer has added have their own numbers. */
function questionOf(request: Request) {
  const { input } = request
  mustExist(input.ouIds)
  const span = spanAsked(input)
  const kind =
    targetKinds.find(({ id }) => id === (Number(input.targetDisplayId) || Number(input.searchType))) ?? targetKinds[0]
  const shops = shopsAsked(request).filter((shop) => wasOpen(shop, span))
  const aimOf = (group: Branch[], clerkId?: number) =>
    targetOf(request.world, group, dayOf(span.from), dayOf(span.until), { kind: kind.id, clerkId })
  return {
    shops,
    span,
    reached: kind.reached,
    aimOf,
    doneBy: (group: Branch[]) => kind.reached(sumOf(request.world, { shops: group, ...span })),
  }
}
const row = (done: number, aim: number, totalDone: number) => ({
  saleTarget: yuan(aim),
  finishedPerformanceAmount: yuan(done),
  incompletePerformanceAmount: yuan(Math.max(0, aim - done)),
  successRate: aim ? percentOf(done, aim) : null,
  contributeRate: percentOf(done, totalDone),
})
type Question = ReturnType<typeof questionOf>
/** Counts shops that have reached or missed their target. Those without a target are left out. */
function counts({ aimOf, doneBy }: Question, shops: Branch[]) {
  const shopsWithTarget = shops.filter((shop) => aimOf([shop]))
  const finishedCount = shopsWithTarget.filter((shop) => doneBy([shop]) >= aimOf([shop])).length
  return {
    finishedShopCount: finishedCount,
    finishedShopRate: percentOf(finishedCount, shopsWithTarget.length),
    incompleteShopCount: shopsWithTarget.length - finishedCount,
    incompleteShopRate: percentOf(shopsWithTarget.length - finishedCount, shopsWithTarget.length),
  }
}
const byDone = (one: { finishedPerformanceAmount: number }, other: { finishedPerformanceAmount: number }) =>
  other.finishedPerformanceAmount - one.finishedPerformanceAmount

export function performanceTotals(request: Request) {
  const question = questionOf(request)
  return { sumTarget: yuan(question.aimOf(question.shops)), ...counts(question, question.shops) }
}

/** 2 means areas, 3 shops. */
export function performanceRows(request: Request) {
  const question = questionOf(request)
  const { shops, aimOf, doneBy } = question
  const totalDone = doneBy(shops)
  const rows: ReturnType<typeof row>[] =
    Number(request.input.operType) === 2
      ? groupsOf(shops, ({ areaId }) => areaId).map(([opAreaId, areaShops]) => ({
          opAreaId,
          opAreaName: areaName(opAreaId),
          ...row(doneBy(areaShops), aimOf(areaShops), totalDone),
          ...counts(question, areaShops),
        }))
      : shops.map((shop) => ({
          shopId: shop.id,
          shopName: shop.shopName,
          ...row(doneBy([shop]), aimOf([shop]), totalDone),
        }))
  return paged(rows.sort(byDone), request.input)
}

export function performanceOfClerks(request: Request) {
  const { shops, span, aimOf, reached, doneBy } = questionOf(request)
  const sums = sumsBy(request.world, { shops, ...span }, (sale, line) => `${sale.shop.id}/${clerkOf(sale, line)}`)
  const totalDone = doneBy(shops)
  // Clerks who have left are included, since the sum must equal the shop's.
  const formerClerks = (shop: Branch) =>
    [...sums.keys()]
      .map((key) => key.split('/').map(Number))
      .filter(([shopId, clerkId]) => shopId === shop.id && clerkId && !shop.clerks.some(({ id }) => id === clerkId))
      .map(([, id]) => ({ id, employeeName: '已离职' }))
  const rows = shops.flatMap((shop) =>
    [...shop.clerks, ...formerClerks(shop), { id: 0, employeeName: '未指定店员' }].map(({ id, employeeName }) => ({
      employeeId: id,
      employeeName,
      shopName: shop.shopName,
      ...row(
        reached(sums.get(`${shop.id}/${id}`) ?? new Sums()),
        shop.clerks.some((clerk) => clerk.id === id) ? aimOf([shop], id) : 0,
        totalDone,
      ),
    })),
  )
  return paged(
    rows.filter(({ employeeId, finishedPerformanceAmount }) => employeeId || finishedPerformanceAmount).sort(byDone),
    request.input,
  )
}

/** The kinds of target that are shown, the same in all organisations. */
export const displaysOf = (world: World) =>
  world.keep('targetDisplays', () =>
    targetKinds.map(({ id, typeId, name, share }, index) => ({
      id: typeId ? id : 9000 + id,
      targetId: typeId ? 0 : id,
      typeId: typeId ?? '',
      targetDisplayName: name,
      seq: index + 1,
      // 1 means an amount, 2 a count.
      targetContentId: share < 0.1 ? 2 : 1,
    })),
  )
export const targetDisplays = ({ input, world }: Request) =>
  ([input.ouIds ?? []].flat() as unknown[]).map((ouId) => ({
    ouId: Number(ouId),
    targetDisplayList: displaysOf(world),
  }))
