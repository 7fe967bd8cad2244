/**
 * The till: the sale that is being rung up, from the first code to the paper. Screens show it and call it; nobody else
 * writes to it.
 */
export { default as ActivityList } from './ActivityList.vue'
export { default as CartSum } from './CartSum.vue'
export { default as CodeSheet } from './CodeSheet.vue'
export { default as GInputPopUp } from './GInputPopUp.vue'
export { default as GoodsPicture } from './GoodsPicture.vue'
export { default as MemberCodeSheet } from './MemberCodeSheet.vue'
export { default as NumberEntry, type NumberBox } from './NumberEntry.vue'
export { default as OrderCard } from './OrderCard.vue'
export { default as PromotionSheet } from './PromotionSheet.vue'
export { default as ScanPaySheet } from './ScanPaySheet.vue'
export { default as SoldOrderParts } from './SoldOrderParts.vue'
export { default as TakenPayments } from './TakenPayments.vue'
export { default as VerificationSheet } from './VerificationSheet.vue'
export { chosenAddress, chosenBatches, openSale } from './sale/kept'
export { addition, changeSalesman, isAddOn, removeLine, subtraction } from './cart/cart'
export { settleFault } from './checks'
export { addGoods } from './goods/addGoods'
export { freeOf } from './goods/claim'
export { enterGoods } from './goods/enterGoods'
export {
  addPackage,
  handleSpecConfirm,
  openGroup,
  takeBack,
  totalPrice,
  type OfferedProduct,
  type PackageGroup,
  type PackagePart,
  type ProductPackage,
} from './goods/packages'
export {
  findGoods,
  goodsNameOf,
  type FoundGoods,
  type NotForSale,
  type PosProperty,
  GetPosPropertySource,
} from './goods/findGoods'
export { mayEnterGoods, maySell } from './goods/mayEnterGoods'
export {
  clickBatchChange,
  iSsourceBillNo,
  returnbatchChangeCheckbox,
  returnSingleChoiceBatch,
  type ChosenBatch,
} from './lines/batches'
export {
  giveBack,
  isTaken,
  isWallet,
  namesWallet,
  type OpenTrade,
  type Purse,
  type ServiceRefund,
} from './gateway/collect'
export {
  followPayments,
  forgetLatePayment,
  latePayments,
  lookAfterPayments,
  type LatePayment,
  leaveOpenPayments,
  mayTakeAnother,
} from './gateway/latePayments'
export { findLostPayment, refundLostPayment } from './gateway/lostPayment'
export { giveBackService } from './gateway/serviceRefund'
export { showGatewayError } from './gateway/showGatewayError'
export { applyBenefits, benefitsRefusal, couponsPay, dropBenefits, pointsRefusal } from './members/applyBenefits'
export {
  automaticMemberCouponIntegralUse,
  benefitPayments,
  holdAgain,
  isHeld,
  isStillHeld,
  isUsed,
  used as usedBenefits,
  type Selection,
} from './members/benefits'
export { endGifts, listAllGoods, offerGifts, openGiftCoupons, giftCoupon } from './members/giftCoupons'
export { benefitsInUse } from './members/benefitKinds'
export { couponsFor, discountFault, toggled, VerifyCouponMinDiscount } from './members/coupons'
export {
  findFanCoupon,
  findMallVoucher,
  mallVouchers,
  newVouchersFault,
  outsideCouponWorth,
  returnmallVoucher,
  useFanCoupon,
} from './members/outsideCoupons'
export { enterExchange, exchangeCoupon } from './members/exchangeCoupon'
export { noMoreReminders, openWishes, useWishes, type Wish } from './members/wishes'
export { cashOutReminder, computingIntegral, mostPoints, pointsFault } from './members/points'
export {
  member,
  memberIsVerified,
  memberPricesKnown,
  refreshMember,
  removeMembers,
  returnAssociateCardMember,
  searchMemberInfo,
} from './members/member'
export { followWriteOffs } from './members/writeOff'
export { startBeside, type Companion } from './counter/beside'
export { closeScreen, followCustomerDisplay, openCustomerDisplay, openWithUrl } from './counter/customerDisplay'
export { sellToGroup, type AgreedGoods } from './groups/groupSale'
export { groupTerms, namesItsGoods, type GroupTerms } from './groups/groupTerms'
export type { HeldOrder } from './holds/heldOrder'
export {
  deleteHeldOrder,
  DeletePendingPosCacheOrder,
  findAmongHeld,
  followHeldOrders,
  fetchQuestCacheOrderCount,
  heldOrders,
  hold,
  holdRefusal,
  OrderCollectionSaleType,
} from './holds/holds'
export { confirmModifyGift, giftRows, giftsOf, plusSign, shrunk, type GiftRow } from './lines/gifts'
export { addCode, withCodes } from './lines/giftCodes'
export { cloudScheme, pickUpShops, type CloudShop } from './delivery/cloudStock'
export {
  chosenConsignee,
  deliverTo,
  forgetDelivery,
  newConsignee,
  noPickUp,
  postage,
  toAddress,
  type Consignee,
} from './delivery/consignee'
export {
  changeDelivery,
  comesFrom,
  deliveryFault,
  deliveryLines,
  isCovered,
  shareOut,
  stocksOf,
  type DeliveryLine,
  type Stocks,
} from './delivery/lines'
export {
  flavorTabs,
  refundReasons,
  returnRefundReasons,
  saveFlavorModification,
  selectsalesman,
  type FlavorTab,
  type ReturnReason,
} from './lines/said'
export { deleteUniqueCode } from './lines/serials'
export { useCartLine } from './lines/useCartLine'
export { afterEntry } from './goods/afterEntry'
export {
  cutCardCode,
  followGiftCards,
  freeLostHold,
  offerFreedBenefits,
  releaseBalances,
  returnStored,
  sellAtRegularPrice,
  useGiftCard,
} from './money/balances'
export { inCurrency } from './money/convert'
export {
  AutomaticErasureCashReceipts,
  changeAmount,
  collectedMoney,
  currencies,
  dueFor,
  isCash,
  isLocked,
  methods,
  payable,
  readOnlyCheckout as checkout,
  returnCollectionAmount,
  returnOtherPayAmount,
  settledBy,
  toBePaidAmount,
} from './money/checkout'
export { beginRefund, dropAllBenefits, leavePayment, mayDropBenefits, takeBackEntered } from './money/atPayment'
export { creditCustomer, followCreditNotes, GetZezuRovoBlance } from './money/shoppingCredit'
export { isWrittenOff, paymentKinds, type Currency, type Payment, type PaymentMethod, paymentOf } from './money/payment'
export { clearSale, followSale, mustBeFinished, restoreSale, saleOfOtherTill, keepSale } from './sale/openSale'
export { endLastSale, followPapers, lastSale, printAgain, saleWithoutPapers, type LastSale } from './order/lastSale'
export {
  backTo,
  cashierPage,
  openBeside,
  openGoods,
  openLine,
  openSoldOrder,
  tillIsElsewhere,
  tillIsOpen,
  tillIsShut,
  useOpenTill,
} from './counter/open'
export { soldOutText, type ListedGoods, type ProductSku } from './goods/listed'
export { batchesOf } from './goods/findGoods'
export { endSale, moneyFault, noteRedInvoice } from './order/endSale'
export { needBillCode } from './order/submit'
export type { Activity } from './promotions/activity'
export {
  goodsOfActivity,
  groupsOfActivity,
  type ActivityGoods,
  type ActivitySku,
  type GoodsFilter,
  type GoodsKind,
  type ProductGroup,
} from './promotions/activityGoods'
export { activitiesToChoose } from './promotions/choice'
export { addOnsLeft, addOnsOf, buyAddOn, openAddOns } from './promotions/addOns'
export { followPromotions } from './promotions/follow'
export { jointGiftData, jointGiftOpen, selectJointGift, type JointGift } from './promotions/jointGifts'
export {
  inquiryActivity,
  isInquiryActivity,
  lineActivity,
  selectCurrentpromotionData,
  transferToNormalSales,
} from './promotions/lineActivity'
export { ConfirmNotify, Notify, type PriceNotice } from './promotions/notices'
export { promote } from './promotions/promote'
export { choosePromotion, promotionQuestion } from './promotions/question'
export { promotionPrices, salesPromotionCalculation } from './promotions/repricing'
export {
  replaceActivities,
  satisfiedActivities,
  selectWholeOrderActivity,
  wholeOrderActivity,
  wholeOrderIsMet,
} from './promotions/wholeOrder'
export {
  counterFoodInfo,
  GetConfigClassProductIdAndPic,
  type CounterFoodInfo,
  GetConfigClassProductListId,
  askCounterFoodInfo,
  foodClasses,
  loadCounterFoodInfo,
} from './counter/orderingCentre'
export {
  Inventory_GetPosSoldoutProductInvQty,
  Inventory_GetClearOutInventory,
  Inventory_GetGeneralInventory,
  availableOf,
} from './counter/stockQuestions'
export { DigitalTypeParameters, organisationNumber, ParameterHandle, ReturnParameterValue } from './counter/parameters'
export {
  AmountCalculation,
  atTypedPrice,
  discountDecimals,
  discountedPrice,
  isChangePrice,
  isPriceTooHigh,
} from './cart/priceChange'
export { addressOfPayment, isReturn, paymentPage, returnsGoods, ReturnGoodsData, soldOrder } from './returns/handOver'
export { memberOfSoldOrder } from './returns/member'
export { takesGoodsBack } from './returns/byHand'
export { boundQuantity, checkboxChange, mayGoBack, withLostGifts } from './returns/selection'
export { askSoldOrder, readySoldOrder, sameStyleOnly, type SoldLine, type SoldOrder } from './returns/soldOrder'
export { AppQueryOnDuty, searchData, type OrderRow, type OrderRows } from './order/onDuty'
export {
  orderTags,
  serviceCalls,
  soldOutCalls,
  type SoldOutRecord,
  type GoodsQuery,
  type SkuRow,
  goodsCalls,
} from './order/addresses'
export { printAtCounter, printOrder, type CounterPaper, countPaper } from './order/paper'
export { selectRequests } from './counter/selectRequests'
export { noteOnOrder, sellAs, setFoodCode, setSalesman } from './sale/change'
export { invoiceWish, wishInvoice, type InvoiceWish } from './sale/invoiceWish'
export { atCounter, readOnlySale as sale } from './sale/state'
export { cart, isDelivery, order, salesman, saleTypes, till, type CartLine, type Employee } from './sale/sale'
export {
  asksWhoSells,
  handoverPage,
  handoversOfShift,
  handsOverFirst,
  leaveShift,
  ofThisShift,
  shiftDay,
  signInTill,
  takenSince,
} from './counter/shift'
export {
  basicData,
  employeesOf,
  getShopInfo,
  loadCounterItems,
  loadedBeside,
  paymentMethodsFor,
  usualSalesman,
} from './counter/start'
export { initPOSCenterTimer, POSCenter, stopPOSCenterTimer } from './counter/switches'
export { useTillTexts } from './counter/texts'
export { deviceInfoLogger, sampleMemory, type MemoryInfo, type MemoryRecord } from './counter/deviceInfoLogger'
export { logger, type Trace } from './counter/trace'
export { splitCommodityBySku } from './cart/totals'
export { JudgingConnectivity, channels } from './gateway/terminal'
export { onDisk } from './sale/onDisk'
