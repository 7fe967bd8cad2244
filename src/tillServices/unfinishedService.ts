import { till } from '@/pos/sale'
import { openServices, type OpenService } from './kept'

/** Where each service takes its money. */
const paymentPages = {
  topUp: '/pages/mobilePOS/appMemberrecharge/payment',
  cardSale: '/pages/mobilePOS/giftCardSales/payment',
  voucherExchange: '/pages/mobilePOS/voucherCollectionCenter/payment',
}
export type ServiceName = keyof typeof paymentPages

/** The place where this counter keeps an unfinished service. */
export const serviceHere = (name: ServiceName) => openServices.of(`${name}:${till().counterId}`)

/** Whether money was or may have been taken, or the work may already be done. */
export const mustBeEnded = ({ stage, payments, trades }: OpenService) =>
  stage !== 'paying' || payments.length > 0 || trades.length > 0

/** The page of a service that this counter has left with money in it: the next user of the till has to finish it first. */
export const unfinishedService = () =>
  (Object.keys(paymentPages) as ServiceName[]).flatMap((name) => {
    const kept = serviceHere(name).get()
    return kept && mustBeEnded(kept) ? [paymentPages[name]] : []
  })[0]

/**
 * The sign-in of another counter on this device that has left a service with money in it. Returns nothing if this counter has
 * left one itself.
 */
export function tillOfOtherService({ counterId }: { counterId?: unknown }) {
  const tills = openServices.names().flatMap((name) => {
    const kept = openServices.of(name).get()
    return kept?.posLogin && mustBeEnded(kept) ? [kept.posLogin] : []
  })
  return tills.some((place) => place.counterId === counterId) ? undefined : tills[0]
}
