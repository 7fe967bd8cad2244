/** Orders that guests send from their phones, handled for as long as the till is open. */
export { BusinessStatusCheck } from './businessStatus'
export { followFoodOrders } from './follow'
export {
  ordersIn,
  QueryQrFoodOrderList,
  shownOrders,
  takeOffList,
  totalOf,
  type FoodOrder,
  type OrderState,
} from './orders'
export { reprintLabels } from './papers'
export { finishOrder, ordersWithoutPapers, takeOrder } from './acceptedOrders'
