import { answerReplenishment, findReplenishment, replenishLines, replenishRows } from '../../bills/replenish'
import { rowsOf } from '../../engine/lines'
import { among, fitting, from, like, newestFirst, until } from '../../engine/list'
import { anyCase, paged, service } from '../../service'

export default service({
  GetList({ input, user, world }) {
    const found = fitting(replenishRows(world), input, {
      billCode: like('billCode'),
      ouId: among('ouId'),
      shopId: among('shopId'),
      status: among('status'),
      createdTimeS: from('createDate'),
      createdTimeE: until('createDate'),
    })
    return paged(newestFirst(found.filter((row) => !user.shopIds.length || user.shopIds.includes(row.shopId))), input)
  },
  Get({ input, world }) {
    const { lines: _lines, answered: _answered, ...header } = findReplenishment(world, input.id)
    return { ...header, ouId: world.group.ouId, ouName: world.group.ouName, orderType: 2 }
  },
  GetByApp: ({ input, world }) => replenishLines(world, input.id, input.shopId),
  UpdateByApp: ({ body, user, world }) => answerReplenishment(world, user, rowsOf(body).map(anyCase)),
})
