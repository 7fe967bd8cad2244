import { shopsAsked } from '../../book/requestedShops'
import { codeRecords, lookUpCode, writeOffCode } from '../../memberSystem/activityCodes'
import { paged, refuse, service, type Request } from '../../service'
import { atTill } from '../../till/access'

/** The requested shop, if the user works for it. */
function shopAsked(request: Request, shopId = Number(request.input.shopId)) {
  if (!shopId) refuse('请选择店铺')
  if (!shopsAsked({ ...request, input: { shopId } }).length) refuse('您没有这家店铺的权限')
  return shopId
}

export default service(atTill(), {
  GetCheckLuckDetailByUser: (request) => lookUpCode(request.world, request.input, shopAsked(request)),
  /** Returns nothing. A code that can't be written off is refused. */
  CheckLuckByUser(request) {
    const by = { shopId: shopAsked(request), employeeId: request.user.employeeId }
    const { code, msg } = writeOffCode(request.world, request.input, by)
    if (code) refuse(msg ?? '')
    return null
  },
  GetCheckLuckRecords(request) {
    const { world, input } = request
    const seen = shopsAsked({ ...request, input: { shopId: input.shopId } }).map(({ id }) => id)
    return paged(
      codeRecords(world, input, ({ shopId }) => seen.includes(shopId)),
      input,
    )
  },
})
