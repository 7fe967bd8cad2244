import { call } from '@/api'
import { allPaymentKinds, type PaymentMethod } from '../sale/payment'
import { till } from '../sale/sale'

/**
 * `SdPosShiftHandover/GetPosSaleData` is asked for the takings since a moment. Where the service reads only the day, a shift
 * that runs past midnight lacks what was taken since. It knows no end: what one counter took and didn't hand over can't be asked
 * for any more once another one has handed over the same shift of a later day.
 */

/**
 * `SdPosShiftHandover/GetAll` keeps the time of `saleDate`. Else a day that was handed over stays on the cashier's page, and a second
 * handover repeats the first.
 */

/**
 * `SdPosConfig/Creates` keeps `isAutoAct`, which no save sends. Where it is false after each of them, promotions no longer come by
 * themselves, until `saveBody` of `@/print` sends back what the record had.
 */

/**
 * What somebody may do at a till stands under `MPOS` and, going before it, `POSCashRegister`. A service that doesn't know the second
 * may refuse it. Where it breaks on it (status 500), no till opens until `loadRights` asks for the first alone.
 */

/**
 * What a payment method says of its currency. These fields aren't agreed on with the back end yet: without them dollars
 * have no sign, and no notes to tap.
 */
interface MethodWithCurrency extends PaymentMethod {
  currencyCode?: string
  currencySymbol?: string
  faceValues?: number[]
}

/** The ways to pay here for what an organisation's member buys. */
export function paymentMethodsFor(memberOuId: unknown, payTypeid = allPaymentKinds) {
  const { ouId, shopId } = till()
  const question = { ouId, memberOuId: Number(memberOuId) || ouId, shopId, payTypeid, status: 1 }
  return call.post<MethodWithCurrency[] | null>('basicPort', 'PaymentManagement/GetPaymentListForPos', question)
}
