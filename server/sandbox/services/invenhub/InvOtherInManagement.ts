import { otherIn, otherInReq } from '../../bills/otherGoods'
import { otherMethods } from '../../bills/otherService'
import { goodsOf } from '../../engine/views'
import { service } from '../../service'
import { owns } from '../../storeTerminal/requestedSupplies'
import { deliveries } from '../../storeTerminal/deliveries'
import { printTemplates } from '../../world/printTemplates'

const { QueryDataPage, Get, Paging, GetForPrint, Send, AntiSend, Audit, ...methods } = otherMethods({
  kind: otherIn,
  side: 'in',
  source: { kind: otherInReq, type: 16 },
  templates: printTemplates.otherIn,
})

/** The same calls as for outgoing goods, under other names. */
export default service(['ShopTools', 'APP-StoreTerminal'], {
  ...methods,
  QueryOtherInDataPage: QueryDataPage,
  GetResult: Get,
  GetDtlResult: Paging,
  SendBatch: Send,
  AntiSendBatch: AntiSend,
  AuditBatch: Audit,
  /** The goods that a shop has received of its request. */
  GetOtherInForPrintByBillCode(request) {
    const { input, world } = request
    const items = (
      deliveries(world).find((delivery) => delivery.billNo === input.billCode && owns(request, delivery))?.lines ?? []
    ).map((line) => {
      const { specName: _spec, unitName: _unit, ...goods } = goodsOf(world, line)
      return { ...goods, ...line, inQty: line.qty }
    })
    return { pagedResultDtoList: { items, totalCount: items.length } }
  },
  GetOtherInForPrint(request) {
    const items = GetForPrint(request)
    return { pagedResultDtoList: { items, totalCount: items.length } }
  },
})
