import { billsOf } from '../engine/bills'
import type { Bill, BillKind } from '../engine/kind'
import { anyCase, type Fields, type Request } from '../service'
import type { World } from '../world'
import { create } from './engine'
import { shopKind, stockKind } from './shops'

const minute = 60_000
const sentFor = ({ sentTime, createdTime }: Bill) => Date.now() - Date.parse(sentTime || createdTime)

/** Passes what was sent a minute ago, since nobody works at the head office. */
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
  /** Leaves out applications that were already passed at the start. */
  onlySent?: boolean
}

/** Makes a shop with a warehouse of each passed application. It does so only once, since the head office may delete the shop. */
export function openShops(request: Request, { kind, shopOf, onlySent }: Opening) {
  const { world } = request
  const make = (record: Fields) => ({ ...request, body: record, input: anyCase(record) })
  for (const bill of passWaiting(world, kind)) {
    // The applicant sees the passed application for a minute before the shop opens.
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
