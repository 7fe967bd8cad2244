import type { Text } from '@/api'
import { finishOrder, takeOrder, type FoodOrder, type OrderState } from '@/foodOrders'
import { reachesKitchens } from '@/pos/counter'

interface Step {
  text: Text
  doneText: (order: FoodOrder) => Text
  /** Throws when the order's state doesn't change. Returns the reason when a later task has to wait. */
  work: (order: FoodOrder) => Promise<string | undefined>
}

/** The cashier's next step for each state of an order. After any other step the guest would read "ready". */
const steps: Partial<Record<OrderState, Step>> = {
  402: { text: ['takeFoodOrder', '接单'], doneText: () => ['foodOrderTaken', '已接单'], work: takeOrder },
  403: {
    text: ['finishFoodOrder', '备餐完成'],
    // Not every guest gets a message: the code is called out.
    doneText: ({ ticketNo }) =>
      ticketNo ? ['foodOrderReadyAs', '已完成，取餐码 {0}', ticketNo] : ['foodOrderReady', '已完成'],
    work: finishOrder,
  },
}
/** The tickets of an order are printed where it is accepted, or nowhere. */
const unprinted: Step = { ...steps[402]!, text: ['takeFoodOrderUnprinted', '接单（不打印）'] }
export const stepOf = (state: OrderState) => (state === 402 && !reachesKitchens() ? unprinted : steps[state])
