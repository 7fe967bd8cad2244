import { reactive } from 'vue'
import type { OrderUnderWay } from './orderUnderWay'
import type { OpenTrade, Payment } from './payment'

/** The money that this sale has taken so far, and its order once it was sent. The open sale keeps both. */
export const checkout = reactive({
  payments: [] as Payment[],
  order: undefined as OrderUnderWay | undefined,
  /** Wallet payments whose result isn't known yet. */
  trades: [] as OpenTrade[],
})

/** The `checkout` of other rooms, which only read it. */
export const readOnlyCheckout: Readonly<Omit<typeof checkout, 'order'> & { order?: Readonly<OrderUnderWay> }> = checkout

/** Whether this sale has, or may have, money that can't be handed back over the counter. */
const hasTakenMoney = () => checkout.trades.length > 0 || checkout.payments.some(({ out_trade_no }) => !!out_trade_no)
/** The goods can't be changed any more: an order is under way, or a wallet has paid. */
export const isLocked = () => !!checkout.order || hasTakenMoney()

/** Money was taken, or an order may exist: such a sale has to be finished, and nobody may drop it. */
export const mustBeFinished = () => checkout.payments.length > 0 || checkout.trades.length > 0 || !!checkout.order
