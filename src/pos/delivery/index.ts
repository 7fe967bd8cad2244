/**
 * How goods get to their customer when the shop lacks them: from which shop, to which address, for what postage.
 * Begin with `lines.ts`, which says where each line comes from.
 */
export { addressRows, personRows } from './addressRows'
export { cloudScheme, pickUpShops, type CloudShop } from './cloudStock'
export {
  chosenConsignee,
  deliverTo,
  forgetDelivery,
  newConsignee,
  noPickUp,
  postage,
  consigneeAt,
  type Consignee,
} from './consignee'
export {
  changeDelivery,
  comesFrom,
  deliveryFault,
  deliveryLines,
  isCovered,
  coverShortages,
  stocksOf,
  type DeliveryLine,
  type Stocks,
} from './lines'
