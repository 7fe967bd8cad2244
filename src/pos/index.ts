/**
 * The till: the sale that is being rung up, from the first code to the paper. Screens show it and call it; nobody else
 * writes to it.
 */
import './keys'

export { addition, changeSalesman, removeLine, subtraction } from './cart'
export { addGoods } from './goods/addGoods'
export { buyLimitFault } from './goods/buyLimits'
export { enterGoods, freeOf } from './goods/enterGoods'
export { findGoods, type FoundGoods, type NotForSale, type PosProperty } from './goods/findGoods'
export { mayEnterGoods, maySell } from './goods/mayEnterGoods'
export { getQuerySkuByProductCodeForRetail } from './goods/otherSizes'
export { clickBatchChange, iSsourceBillNo, returnbatchChangeCheckbox, returnSingleChoiceBatch, type ChosenBatch } from './lines/batches'
export {
  chargeWallet, enterByHand, enterLater, forgetTrade, giveBack, hasGoneBack, isTaken, isWallet, namesWallet, scanModes, settleOpenTrades, type OpenTrade,
} from './gateway/collect'
export { wholeCents } from './gateway/wallets'
export { member, removeMembers, returnAssociateCardMember, searchMemberInfo } from './members/member'
export { inCurrency } from './money/convert'
export {
  AutomaticErasureCashReceipts, changeAmount, checkout, collected, currencies, dueFor, isCash, isLocked, methods, returnCollectionAmount, returnOtherPayAmount, settledBy, toBePaidAmount,
} from './money/checkout'
export { paymentKinds, type Currency, type Payment, type PaymentMethod } from './money/payment'
export { clearSale, followSale, mustBeFinished, restoreSale, saleOfOtherTill } from './openSale'
export { lastSale, printAgain, returnPOS, type LastSale } from './order/afterSale'
export { cashierPage, openBeside, openGoods, tillIsOpen, useOpenTill } from './open'
export type { ListedGoods } from './choose/goodsQuery'
export { switchGoods } from './choose/switchGoods'
export { useSkuChoice } from './choose/useSkuChoice'
export { batchesOf } from './goods/findGoods'
export { confirmCheckout, lookForOrder, needBillCode } from './order/submit'
export type { Activity } from './promotions/activity'
export { activitiesToChoose } from './promotions/choice'
export { activityBenefitFault, exchangeFault, flashSaleFault, jointGiftFault, promotionFault, sameSizeFault, type UsedBenefits } from './promotions/checks'
export { followPromotions } from './promotions/follow'
export { jointGiftData, jointGiftOpen, selectJointGift, type JointGift } from './promotions/jointGifts'
export { inquiryActivity, isInquiryActivity, lineActivity, selectCurrentpromotionData, transferToNormalSales } from './promotions/lineActivity'
export { changePromotion, choosePromotion, promotionQuestion } from './promotions/question'
export { promotionPrices, salesPromotionCalculation } from './promotions/repricing'
export { satisfiedActivities, selectWholeOrderActivity, wholeOrderActivity, wholeOrderIsMet } from './promotions/wholeOrder'
export { DigitalTypeParameters, organisationNumber, ParameterHandle, ReturnParameterValue } from './parameters'
export { AmountCalculation, atTypedPrice, discountDecimals, discountedPrice, isChangePrice, isPriceTooHigh } from './priceChange'
export { cart, order, salesman, saleTypes, till, type CartLine, type Employee } from './sale'
export { basicData, employeesOf, getShopInfo, isOfEarlierDay, signInTill, usualSalesman } from './start'
export { initPOSCenterTimer, POSCenter, stopPOSCenterTimer } from './switches'
export { useTillTexts } from './texts'
export { logger } from './trace'
