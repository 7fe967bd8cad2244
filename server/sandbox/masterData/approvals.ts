import { billsOf } from '../engine/bills'
import type { Bill, BillKind } from '../engine/kind'
import { anyCase, type Fields, type Request } from '../service'
import type { World } from '../world'
import { create } from './engine'
import { shopKind, stockKind } from './shops'

const minute = 60_000
const sentFor = ({ sentTime, createdTime }: Bill) => Date.now() - Date.parse(sentTime || createdTime)

/** Passes bills that were sent a minute ago, since nobody works at the sandbox's head office. */
export function passWaiting(world: World, kind: BillKind) {
  const bills = billsOf(world, kind)
  for (const bill of bills)
    if (bill[kind.status] === 1 && sentFor(bill) > minute)
      Object.assign(bill, { [kind.status]: 4, auditBy: '张文', auditTime: new Date().toISOString() })
  return bills
}

/** How a passed application changes the master data. */
export interface Application {
  kind: BillKind
  apply: (bill: Bill, request: Request) => void
  /** Whether the day has come that the application names. */
  isDue?: (bill: Bill) => boolean
  /** Leaves out applications that were already passed at the start. */
  onlySent?: boolean
}

/** Applies passed applications, each only once, since the head office may change the record again. */
export function applyPassedApplications(request: Request, { kind, apply, isDue = () => true, onlySent }: Application) {
  for (const bill of passWaiting(request.world, kind)) {
    const isPassed = bill[kind.status] === 4 && (!onlySent || !!bill.sentTime)
    // The applicant sees the passed application for a minute before it takes effect.
    if (!isPassed || bill.hasTakenEffect || sentFor(bill) < 2 * minute || !isDue(bill)) continue
    bill.hasTakenEffect = true
    apply(bill, request)
  }
}
/** An application's rows as new rows of the record. */
export const newRows = (rows: unknown) => ((rows ?? []) as Fields[]).map((row) => ({ ...row, id: 0 }))

/** A request that creates a record from an application. */
export const asking = (request: Request, record: Fields) => ({ ...request, body: record, input: anyCase(record) })

/** Applications for a new shop, and the shop's record that follows from one. */
export interface Opening extends Pick<Application, 'kind' | 'onlySent'> {
  shopOf: (bill: Bill) => Fields & { shopName: string; shopCode: string }
}

/** Opens a shop with its own warehouse for each passed application. */
export const openShops = (request: Request, { shopOf, ...opening }: Opening) =>
  applyPassedApplications(request, {
    ...opening,
    apply(bill, { world }) {
      const shop = shopOf(bill)
      if (world.shops.some(({ shopName, shopCode }) => shopName === shop.shopName || shopCode === shop.shopCode)) return
      const { ouId } = world.group
      const place = { stockName: `${shop.shopName}仓`, ouId, status: 1, stockTypeId: 1 }
      const { id: stockId } = create(stockKind, asking(request, place))
      const defaults = { openingDate: new Date().toISOString(), status: 1, operatingStatus: 2 }
      create(shopKind, asking(request, { ...defaults, ...shop, ouId, stockId }))
    },
  })
