import { answerReplenishment, findReplenishment, replenishLines, replenishRows } from '../../bills/replenish'
import { rowsOf } from '../../engine/lines'
import { among, fitting, from, like, newestFirst, until } from '../../engine/list'
import { owns } from '../../engine/ownership'
import { anyCase, paged, refuse, service } from '../../service'

export default service(['ShopTools'], {
  GetList(request) {
    const { input, world } = request
    const matchingRows = fitting(
      replenishRows(world).filter((row) => owns(request, row)),
      input,
      {
        billCode: like('billCode'),
        ouId: among('ouId'),
        shopId: among('shopId'),
        status: among('status'),
        createdTimeS: from('createDate'),
        createdTimeE: until('createDate'),
      },
    )
    return paged(newestFirst(matchingRows), input)
  },
  Get(request) {
    const { input, world } = request
    const { lines, answeredShopIds: _answered, ...header } = findReplenishment(world, input.id)
    if (!lines.some((line) => owns(request, line))) refuse('单据不存在或已被删除')
    return { ...header, ouId: world.group.ouId, ouName: world.group.ouName, orderType: 2 }
  },
  GetByApp: (request) =>
    replenishLines(request.world, request.input.id, request.input.shopId).filter((line) => owns(request, line)),
  UpdateByApp: ({ body, user, world }) => answerReplenishment(world, user, rowsOf(body).map(anyCase)),
})
