import type { Translate } from '@/api'
import { device } from '@/platform'
import { state } from '@/store'
import { CheakPayFastPayDetailInfo, JudgingConnectivity } from '@/pos/counter'
import { currencies, methods } from '@/pos/payment'
import { paymentKinds, walletKinds } from '@/pos/sale'
import { wallets, type Purse } from '@/pos/settlement'

const paymentSource = 1
/** Platforms that know the counter by its own number. */
const byCounter = [3, 10]

/** The numbers under which a tablet takes money for a service. A phone has none. */
async function terminal(payTypeId: number) {
  if (!device.isPad) return { paymentSource }
  const channels = await CheakPayFastPayDetailInfo.known()
  if (channels.some((channel) => channel.payTypeId === payTypeId && channel.payPlatformId === 5))
    return { paymentSource, ...(await JudgingConnectivity(payTypeId)) }
  const isKnown = channels.some(
    (channel) =>
      byCounter.includes(channel.payPlatformId) ||
      (channel.payTypeId === paymentKinds.aggregated && channel.payPlatformId === 13),
  )
  return { paymentSource, terminalCode: isKnown ? (state.posLogin?.terminalNo ?? '') : '', counterDeviceCode: '' }
}

interface Kind {
  refundOf: string
  refundReason: (t: Translate) => string
}

/** Takes the money for a service, such as a top-up, separately from the current sale. */
export function servicePurse(
  money: Purse['money'],
  due: () => number,
  keep: () => void,
  { refundOf, refundReason }: Kind,
): Purse {
  return {
    money,
    due,
    keep,
    mustBeSound: () => Promise.resolve(),
    terminal,
    paymentSource,
    refund: (t) => ({ refundOf, reason: refundReason(t) }),
  }
}

/** The payment kinds for vouchers: cash, and the wallets that can refund a service. */
export const serviceKinds: number[] = [0, 1, ...walletKinds.filter((kind) => wallets[kind].refundService)]
const offeredKinds = [...serviceKinds, ...paymentKinds.typed]
/**
 * The payment methods for a service, in the shop's own currency. A bank card or a transfer counts as paid once the cashier
 * enters it. Vouchers have a separate list of methods, which may name no currency.
 */
export const serviceMethods = (offered = methods()) =>
  offered.filter(
    ({ payTypeid, currencyId }) =>
      offeredKinds.includes(payTypeid) && (!currencyId || currencyId === currencies()[0]?.id),
  )
