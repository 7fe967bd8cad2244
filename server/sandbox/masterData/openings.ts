import { billsOf } from '../engine/bills'
import type { Bill, BillKind } from '../engine/kind'
import { anyCase, type Fields, type Request } from '../service'
import type { World } from '../world'
import { create } from './engine'
import { shopKind, stockKind } from './shops'

const minute = 60_000
const sentFor = ({ sentTime, createdTime }: Bill) => Date.now() - Date.parse(sentTime || createdTime)

/** Nobody sits at head office in this sandbox: what was sent is passed after a minute. */
export function passWaiting(world: World, kind: BillKind) {
  const bills = billsOf(world, kind)
  for (const bill of bills)
    if (bill[kind.status] === 1 && sentFor(bill) > minute)
      Object.assign(bill, { [kind.status]: 4, auditBy: '张文', auditTime: new Date().toISOString() })
  return bills
}

/** Applications for a new shop, and the shop's record that follows from one. */
export interface Opening {
  kind: BillKind
  shopOf: (bill: Bill) => Fields & { shopName: string; shopCode: string }
  /** Those that were passed on the first day are left as they are. */
  onlySent?: boolean
}

/** A passed application becomes a shop with a warehouse of its own, once: head office may delete it again. */
export function openShops(request: Request, { kind, shopOf, onlySent }: Opening) {
  const { world } = request
  const make = (record: Fields) => ({ ...request, body: record, input: anyCase(record) })
  for (const bill of passWaiting(world, kind)) {
    // Its applicant sees it passed before the shop is there.
    if (bill[kind.status] !== 4 || bill.hasShop || (onlySent && !bill.sentTime) || sentFor(bill) < 2 * minute) continue
    bill.hasShop = true
    const shop = shopOf(bill)
    if (world.shops.some(({ shopName, shopCode }) => shopName === shop.shopName || shopCode === shop.shopCode)) continue
    const { ouId } = world.group
    const place = { stockName: `${shop.shopName}仓`, ouId, status: 1, stockTypeId: 1 }
    const { id: stockId } = create(stockKind, make(place))
    const opening = { openingDate: new Date().toISOString(), status: 1, operatingStatus: 2 }
    create(shopKind, make({ ...opening, ...shop, ouId, stockId }))
  }
}
