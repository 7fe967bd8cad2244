import { storedFamily } from '@/platform'
import { till } from './sale'

/** What a till leaves open, and follows up until it is settled. */
const kinds = ['latePayments:', 'lostHolds:', 'writeOffs:', 'creditNotes:', 'lastSales:'] as const
type Kind = (typeof kinds)[number]
const familyOf = <T>(kind: Kind) => storedFamily<T[]>(kind, { in: 'large', until: 'removed' })
const nameOf = (shopId: number) => `shop ${shopId}`

/** Where the till of this shop keeps what it has left open, whichever counter the device opens. */
export function storedForShop<T>(kind: Kind) {
  const { shopId, counterId } = till()
  const storedList = familyOf<T>(kind).of(nameOf(shopId))
  // Earlier versions kept it by counter.
  familyOf<T>(kind)
    .of(String(counterId))
    .take((earlier) => storedList.set([...earlier, ...(storedList.get() ?? [])]))
  return storedList
}

/** Whether a shop has something open that only its till looks after. Old papers don't count: nobody waits for them. */
export const hasUnfinishedWork = (shopId: number) =>
  kinds.some((kind) => kind !== 'lastSales:' && !!familyOf(kind).of(nameOf(shopId)).get()?.length)
