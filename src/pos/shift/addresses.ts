import { call } from '@/api'
import { allPaymentKinds, type PaymentMethod } from '../sale/payment'
import { till } from '../sale/sale'

/**
 * `SdPosShiftHandover/GetPosSaleData` is assumed to return the takings since a point in time. If the service reads only the
 * day, a second handover on the same day repeats the takings of the first. The request has no end time, so the handover
 * of an earlier day subtracts what was taken after it.
 */

/**
 * `SdPosShiftHandover/GetAll` is assumed to return the time of `saleDate`. Otherwise a day that was handed over stays on the
 * cashier's page, and a second handover repeats the first.
 */

/**
 * `SdPosConfig/Creates` is assumed to keep `isAutoAct`, which the app never sends. If the field is false after each save,
 * promotions no longer apply automatically, until `saveBody` of `@/print` sends back the record's value.
 */

/**
 * A user's rights at a till are under `MPOS` and under `POSCashRegister`, which takes precedence. A service that doesn't know
 * the second may refuse it. If it fails on it (status 500), no till opens until `loadRights` asks for the first alone.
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
