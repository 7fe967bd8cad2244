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

/** Money was taken or may have been, or the work may be done already. */
export const mustBeEnded = ({ stage, payments, trades }: OpenService) =>
  stage !== 'paying' || payments.length > 0 || trades.length > 0

/** The page of a service that this counter has left with money in it: whoever opens the till next finishes it first. */
export const unfinishedService = () =>
  (Object.keys(paymentPages) as ServiceName[]).flatMap((name) => {
    const kept = serviceHere(name).get()
    return kept && mustBeEnded(kept) ? [paymentPages[name]] : []
  })[0]

/** Where another counter of this device was signed in, if it has left a service with money in it, and this one has not. */
export function tillOfOtherService({ counterId }: { counterId?: unknown }) {
  const tills = openServices.names().flatMap((name) => {
    const kept = openServices.of(name).get()
    return kept?.posLogin && mustBeEnded(kept) ? [kept.posLogin] : []
  })
  return tills.some((place) => place.counterId === counterId) ? undefined : tills[0]
}
