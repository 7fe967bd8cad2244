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

/** What a kind of application changes in the master data once it is passed. */
export interface Application {
  kind: BillKind
  apply: (bill: Bill, request: Request) => void
  /** It waits for a day that it names. */
  isDue?: (bill: Bill) => boolean
  /** Those that were passed on the first day are left as they are. */
  onlySent?: boolean
}

/** Each application takes effect once: head office may change the record again. */
export function takeEffect(request: Request, { kind, apply, isDue = () => true, onlySent }: Application) {
  for (const bill of passWaiting(request.world, kind)) {
    const isPassed = bill[kind.status] === 4 && (!onlySent || !!bill.sentTime)
    // Its applicant sees it passed before anything else has changed.
    if (!isPassed || bill.hasTakenEffect || sentFor(bill) < 2 * minute || !isDue(bill)) continue
    bill.hasTakenEffect = true
    apply(bill, request)
  }
}
/** The request with which a record is made of an application. */
export const asking = (request: Request, record: Fields) => ({ ...request, body: record, input: anyCase(record) })

/** Applications for a new shop, and the record that one of them becomes. */
export interface Opening extends Pick<Application, 'kind' | 'onlySent'> {
  shopOf: (bill: Bill) => Fields & { shopName: string; shopCode: string }
}

/** A passed one becomes a shop with a warehouse of its own. */
export const openShops = (request: Request, { shopOf, ...opening }: Opening) =>
  takeEffect(request, {
    ...opening,
    apply(bill, { world }) {
      const shop = shopOf(bill)
      if (world.shops.some(({ shopName, shopCode }) => shopName === shop.shopName || shopCode === shop.shopCode)) return
      const { ouId } = world.group
      const place = { stockName: `${shop.shopName}仓`, ouId, status: 1, stockTypeId: 1 }
      const { id: stockId } = create(stockKind, asking(request, place))
      const first = { openingDate: new Date().toISOString(), status: 1, operatingStatus: 2 }
      create(shopKind, asking(request, { ...first, ...shop, ouId, stockId }))
    },
  })
