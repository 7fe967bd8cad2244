import type { Translate } from '@/api'
import { device } from '@/platform'
import { state } from '@/store'
import { channels, JudgingConnectivity } from '@/pos/counter'
import { currencies, methods } from '@/pos/payment'
import { giveBackService, type Purse } from '@/pos/settlement'

const paymentSource = 1
/** Platforms that know the counter by its own number. */
const byCounter = [3, 10]

/** Under which numbers a tablet takes money for a service. A phone has none. */
async function terminal(payTypeId: number) {
  if (!device.isPad) return { paymentSource }
  if (channels().some((channel) => channel.payTypeId === payTypeId && channel.payPlatformId === 5))
    return { paymentSource, ...(await JudgingConnectivity(payTypeId)) }
  const isKnown = channels().some(
    (channel) =>
      byCounter.includes(channel.payPlatformId) || (channel.payTypeId === 16 && channel.payPlatformId === 13),
  )
  return { paymentSource, terminalCode: isKnown ? String(state.posLogin?.terminalNo ?? '') : '', counterDeviceCode: '' }
}

interface Kind {
  refundOf: string
  refundReason: (t: Translate) => string
}

/** Money for a service, such as a top-up: the sale beside it knows nothing of it. */
export function servicePurse(
  money: Purse['money'],
  due: () => number,
  keep: () => void,
  { refundOf, refundReason }: Kind,
): Purse {
  const refund = (t: Translate) => ({ refundOf, reason: refundReason(t) })
  return {
    money,
    due,
    keep,
    mustBeSound: () => Promise.resolve(),
    terminal,
    paymentSource,
    refund,
    giveBack: (payment, t) => giveBackService(payment, refund(t)),
  }
}

/** What pays for a service: cash and the wallets, in the shop's own money. */
export const serviceKinds = [0, 1, 2, 3]
export const serviceMethods = (offered = methods()) =>
  offered.filter(({ payTypeid, currencyId }) => serviceKinds.includes(payTypeid) && currencyId === currencies()[0]?.id)
