import { finishOrder, takeOrder, type FoodOrder, type OrderState } from '@/foodOrders'

interface Step {
  text: [key: string, text: string]
  done: [key: string, text: string]
  /** Throws when the order stays where it is. Answers why something behind it has to wait. */
  work: (order: FoodOrder) => Promise<string | undefined>
}

/** The cashier's next step with an order, by how far it is. For any other step the guest would read "ready". */
const steps: Partial<Record<OrderState, Step>> = {
  402: { text: ['takeFoodOrder', '接单'], done: ['foodOrderTaken', '已接单'], work: takeOrder },
  403: { text: ['finishFoodOrder', '备餐完成'], done: ['foodOrderReady', '已通知顾客取餐'], work: finishOrder },
}
export const stepOf = (state: OrderState) => steps[state]
