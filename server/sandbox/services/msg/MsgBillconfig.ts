import { kindOfType } from '../../bills/kinds'
import { billsOf } from '../../engine/bills'
import { service, type Request } from '../../service'

/** Kinds that wait for somebody, by their number; the field names the warehouse that has to act. */
const waiting: [billName: string, type: number, stockField: string][] = [
  ['调拨入库单', 12, 'inStockId'], ['调拨出库单', 13, 'outStockId'], ['其它入库申请单', 16, 'inStockId'], ['其它入库单', 17, 'inStockId'],
  ['其它出库申请单', 18, 'outStockId'], ['其它出库单', 19, 'outStockId'],
]

/** The bills that aren't in effect yet, in the user's own warehouses. */
function openBills({ user, world }: Request) {
  const own = world.shops.filter((shop) => user.shopIds.includes(shop.id)).map((shop) => shop.stockId)
  return waiting.flatMap(([billName, type, stockField]) => {
    const { kind } = kindOfType(type)
    const found = billsOf(world, kind).filter((bill) => [0, 1, 2, 3].includes(bill[kind.status]) && (user.platformType === 1 || own.includes(Number(bill[stockField]))))
    return found.map(({ id, billCode }) => ({ billName, billId: id, billCode }))
  })
}

export default service({
  GetBillMsgPageList(request) {
    const items = openBills(request)
    return { totalCount: items.length, items: items.slice(0, Number(request.input.maxResultCount) || 10), unreadCount: items.length, warningCount: 0, noticeCount: 0 }
  },
})
