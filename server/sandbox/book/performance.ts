// Answers 业绩目标.
import { paged, type Request } from '../service'
import { areaName, mustExist, shopsAsked, spanAsked } from './asked'
import { dayOf } from '../world/clock'
import { percentOf } from './rankings'
import { clerkOf } from './sale'
import { groupsOf, wasOpen, type Branch } from '../world/branches'
import { sumOf, Sums, sumsBy } from './sums'
import { targetKinds, targetOf } from './targets'
import { yuan } from './views'
import type { World } from '../world'

/** The requested targets. Kinds that the retailer has added have their own numbers. */
function asked(request: Request) {
  const { input } = request
  mustExist(input.ouIds)
  const span = spanAsked(input)
  const kind =
    targetKinds.find(({ id }) => id === (Number(input.targetDisplayId) || Number(input.searchType))) ?? targetKinds[0]
  const shops = shopsAsked(request).filter((shop) => wasOpen(shop, span))
  const aimOf = (own: Branch[], clerkId?: number) =>
    targetOf(request.world, own, dayOf(span.from), dayOf(span.until), { kind: kind.id, clerkId })
  return {
    shops,
    span,
    reached: kind.reached,
    aimOf,
    doneBy: (own: Branch[]) => kind.reached(sumOf(request.world, { shops: own, ...span })),
  }
}
const row = (done: number, aim: number, all: number) => ({
  saleTarget: yuan(aim),
  finishedPerformanceAmount: yuan(done),
  incompletePerformanceAmount: yuan(Math.max(0, aim - done)),
  successRate: aim ? percentOf(done, aim) : null,
  contributeRate: percentOf(done, all),
})
type Question = ReturnType<typeof asked>
/** Counts shops that have reached or missed their target. Those without a target are left out. */
function counts({ aimOf, doneBy }: Question, shops: Branch[]) {
  const aimed = shops.filter((shop) => aimOf([shop]))
  const finished = aimed.filter((shop) => doneBy([shop]) >= aimOf([shop])).length
  return {
    finishedShopCount: finished,
    finishedShopRate: percentOf(finished, aimed.length),
    incompleteShopCount: aimed.length - finished,
    incompleteShopRate: percentOf(aimed.length - finished, aimed.length),
  }
}
const byDone = (one: { finishedPerformanceAmount: number }, other: { finishedPerformanceAmount: number }) =>
  other.finishedPerformanceAmount - one.finishedPerformanceAmount

export function performanceTotals(request: Request) {
  const question = asked(request)
  return { sumTarget: yuan(question.aimOf(question.shops)), ...counts(question, question.shops) }
}

/** 2 means areas, 3 shops. */
export function performanceRows(request: Request) {
  const question = asked(request)
  const { shops, aimOf, doneBy } = question
  const all = doneBy(shops)
  const rows: ReturnType<typeof row>[] =
    Number(request.input.operType) === 2
      ? groupsOf(shops, ({ areaId }) => areaId).map(([opAreaId, own]) => ({
          opAreaId,
          opAreaName: areaName(opAreaId),
          ...row(doneBy(own), aimOf(own), all),
          ...counts(question, own),
        }))
      : shops.map((shop) => ({ shopId: shop.id, shopName: shop.shopName, ...row(doneBy([shop]), aimOf([shop]), all) }))
  return paged(rows.sort(byDone), request.input)
}

export function performanceOfClerks(request: Request) {
  const { shops, span, aimOf, reached, doneBy } = asked(request)
  const sums = sumsBy(request.world, { shops, ...span }, (sale, line) => `${sale.shop.id}/${clerkOf(sale, line)}`)
  const all = doneBy(shops)
  // Clerks who have left are included, since the sum must equal the shop's.
  const others = (shop: Branch) =>
    [...sums.keys()]
      .map((key) => key.split('/').map(Number))
      .filter(([shopId, clerkId]) => shopId === shop.id && clerkId && !shop.clerks.some(({ id }) => id === clerkId))
      .map(([, id]) => ({ id, employeeName: '已离职' }))
  const rows = shops.flatMap((shop) =>
    [...shop.clerks, ...others(shop), { id: 0, employeeName: '未指定店员' }].map(({ id, employeeName }) => ({
      employeeId: id,
      employeeName,
      shopName: shop.shopName,
      ...row(
        reached(sums.get(`${shop.id}/${id}`) ?? new Sums()),
        shop.clerks.some((clerk) => clerk.id === id) ? aimOf([shop], id) : 0,
        all,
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
