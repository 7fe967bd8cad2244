import { paged, service, type Fields, type Request, type Asking } from '../../service'
import { endHold, findHold, heldQty, holdOrder, holds } from '../../till/holds'
import { atTill } from '../../till/access'

const searchHolds = ({ input, world }: Request) => {
  const fits = (hold: Fields) =>
    hold.shopID === Number(input.shopId) &&
    (!Number(input.counterId) || hold.counterID === Number(input.counterId)) &&
    hold.billCode.includes(input.billCode ?? '') &&
    (hold.memberName ?? '').includes(input.vipName ?? '') &&
    (hold.mbCardCode ?? '').includes(input.vipCard ?? '')
  return holds(world)
    .filter(fits)
    .sort((one, other) => other.billDate.localeCompare(one.billDate))
}

const holdsAsked = ({ input, world }: Asking) =>
  [input.sdPosOrderInputDto ?? [], findHold(world, input.id) ?? []].flat()

export default service(atTill(holdsAsked), {
  Create: ({ input, world }) => holdOrder(world, input),
  QuestCacheOrderCount: (request) => searchHolds(request).length,
  QuestCacheOrder: (request) =>
    paged(
      searchHolds(request).map(({ detailList: _lines, ...header }) => ({ ...header, mbName: header.memberName ?? '' })),
      request.input,
    ),
  Get: ({ input, world }) => findHold(world, input.id) ?? null,
  Delete: ({ input, world }) => endHold(world, input.id),
  QueryPendingInvInfo: ({ input, world }) =>
    ([input.skuIds ?? input.skuId].flat() as number[]).map((skuId) => ({
      skuId,
      qty: heldQty(world, { ...input, skuId, stockId: input.stockId, billCode: input.billCode }),
    })),
  /** Deletes held orders after some days. */
  DeletePendingPosCacheOrder({ input, world }) {
    const limit = Date.now() - Number(input.Day) * 86_400_000
    for (const { id, billDate, shopID } of [...holds(world)])
      if (shopID === Number(input.shopId) && Date.parse(billDate) < limit) endHold(world, id)
  },
})
