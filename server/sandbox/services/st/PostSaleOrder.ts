import { mustHave } from '../../engine/rights'
import { refuse, service, type Fields, type Request } from '../../service'
import { owns } from '../../storeTerminal/requestedSupplies'
import { rejectProps } from '../../storeTerminal/decoration'
import { decorationReq, findRequest, othersLines, pieces } from '../../storeTerminal/requests'
import type { Line, Bill } from '../../engine/kind'

/** Finds a request of any kind. */
function find(request: Request, is: (bill: Bill) => boolean) {
  const found = findRequest(request.world, is)
  return owns(request, found.bill) ? found : refuse('单据不存在或已被删除')
}

export default service(['APP-StoreTerminal'], {
  Get(request) {
    const {
      lines: _lines,
      moved: _moved,
      ...header
    } = find(request, ({ billCode }) => billCode === request.input.doCode).bill
    return { ...header, groupId: request.world.group.groupId }
  },
  /** The quantities in the shop's other requests, by material and motif. */
  GetDtlReqQtyLst: ({ body, world }) =>
    (body as Fields[]).map(({ shopId, skuId, reqId, screenId }) => {
      const ofGoods = othersLines(world, shopId, reqId).filter((line) => line.skuId === Number(skuId))
      const ofScreen = ofGoods.filter((line: Line) => Number(line.screenId) === Number(screenId ?? 0))
      return {
        skuId,
        screenId: screenId ?? 0,
        skuQty: pieces(ofGoods),
        skuReqQty: pieces(ofGoods),
        qty: pieces(ofScreen),
        reqQty: pieces(ofScreen),
      }
    }),
  GetDtlQty(request) {
    const { reqId, skuId, screenIds } = request.input
    const { lines } = find(request, ({ id }) => id === Number(reqId)).bill
    const held = lines.filter((line) => line.skuId === Number(skuId)).map((line) => Number(line.screenId))
    return (screenIds as unknown[]).map(Number).filter((id) => held.includes(id))
  },
  UpdateRejectionReason(request) {
    const { bill, kind } = find(request, ({ id }) => id === Number(request.input.id))
    mustHave(request.user, kind.pageKey, 'Audit')
    if (kind === decorationReq) rejectProps(bill, request)
    bill.rejectionReason = request.input.rejectionReason
  },
})
