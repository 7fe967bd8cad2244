import { call, rowsFrom, ServerError, showError, type Translate } from '@/api'
import { isRefusal, mayBeDone } from '@/changes'
import { patch } from '@/common'
import { add } from '@/common/posArithmetic'
import { knowsMembers } from '@/members'
import { toast } from '@/platform'
import { sale } from '../sale/state'
import { changeCart, chooseLast } from '../cart/cart'
import { maySell } from '../counter/mayEnterGoods'
import { POSCounterPrintList, reachesKitchens } from '../counter/printers'
import { dropBenefits } from '../members/applyBenefits'
import { hasBenefits, used } from '../members/benefits'
import { memberPricesKnown, searchMemberInfo } from '../members/member'
import { setOrderSalesman } from '../sale/change'
import { onDisk } from '../sale/onDisk'
import { brandCoupon } from '../returns/member'
import { clearSale } from '../members/clearSale'
import { isLocked, mustBeFinished } from '../sale/checkout'
import { keepSale } from '../sale/keepSale'
import { orderCalls } from './addresses'
import { kitchenMakesAny, printForKitchen } from './paper'
import { salesOrder, type SalesOrder } from './salesOrder'
import { ensureBillCode } from './submit'
import { organisationNumber, ParameterHandle, ReturnParameterValue } from '../counter/parameters'
import { firstActivity, secondActivity } from '../cart/activity'
import { withoutMark } from '../cart/pieces'
import { awaitPrices, trustPrices } from '../promotions/repricing'
import { cart, isPromoted, order, salesman, saleTypes, till, type CartLine } from '../sale/sale'
import { withCartNames, withNumbers } from '../sale/lineDefaults'
import { employeesOf } from '../counter/employees'
import { POSCenter } from '../counter/switches'
import { cartLinesOf, type HeldOrder } from './heldOrder'

/** With SD0007 a till sees what all counters of its shop hold. */
function question(billCode = '') {
  const { ouId, shopId, counterId } = till()
  return {
    startTime: null,
    endTime: null,
    vipCard: '',
    vipName: '',
    billCode,
    counterId: ParameterHandle('SD0007') ? 0 : counterId,
    ouId,
    shopId,
    sorting: '',
    skipCount: 0,
    maxResultCount: 10_000,
  }
}

export async function fetchQuestCacheOrderCount() {
  POSCenter.numberPendingOrders =
    (await call.post<number | null>('retailPort', 'SdPosCacheorder/QuestCacheOrderCount', question(), {
      quiet: true,
    })) ?? 0
}
const countAgain = () => void fetchQuestCacheOrderCount().catch(() => {})

/** Colleagues sell orders on hold too: as long as there are any, they are counted again at intervals. */
export function followHeldOrders() {
  const timer = setInterval(
    () => POSCenter.numberPendingOrders && document.visibilityState === 'visible' && countAgain(),
    30_000,
  )
  return () => clearInterval(timer)
}

/** Updates the number of orders on hold once the one in this sale is sold. */
export const lowerHeldCount = () => void (sale.sdPosCacheorder && POSCenter.numberPendingOrders--)

export const heldOrders = async (billCode?: string) =>
  rowsFrom<HeldOrder>(await orderCalls.heldOrders(question(billCode))).map((held) => ({
    ...withNumbers(held),
    mbName: held.mbName || held.memberName || null,
  }))

const heldAs = async (billCode: string) => (await heldOrders(billCode)).find((other) => other.billCode === billCode)

const goodsOf = (lines: object[]) =>
  (lines as CartLine[])
    .map(withCartNames)
    .map(({ skuId, qty, payamount }) => [skuId, qty, payamount].map(Number).join())
    .sort()
    .join(';')
/** How many pieces the kitchen has on its tickets; 0 if the service doesn't store that. */
const placedIn = (lines: object[]) =>
  (lines as CartLine[]).reduce((sum, { placedQty }) => add(sum, Number(placedQty) || 0), 0)
/** Whether exactly these goods are on hold, and not an earlier version of the order. */
async function isOnHold({ billCode, detailList }: SalesOrder['sdPosOrderInputDto']) {
  const found = await heldAs(billCode)
  const held = found && (await orderCalls.heldOrder(found.id))
  return !!held && goodsOf(held.detailList ?? []) === goodsOf(detailList)
}

/** The order may be on hold even without an answer, or after a refusal if an earlier try got no answer. */
async function send(orderToHold: SalesOrder, wasTried: boolean) {
  try {
    await orderCalls.hold(orderToHold)
  } catch (error) {
    const mayBeHeld = wasTried || mayBeDone(error)
    sale.mayBeOnHold &&= mayBeHeld
    if (!mayBeHeld || !(await isOnHold(orderToHold.sdPosOrderInputDto).catch(() => false))) throw error
  }
}

/** Why this sale can't be put on hold, or nothing. If money was taken, its order has to be made first. */
export function holdRefusal(t: Translate) {
  if (mustBeFinished()) return t('orderStillOpen', '上一单的结果还没有确认，请先完成收款')
  if (!cart().length) return undefined
  if (!maySell('hangingOrder')) return t('noRight', '没有权限')
  return sale.currentSalesType === saleTypes.normal
    ? undefined
    : t('currentSalesCannotRegistered', '当前销售类型不能挂单')
}

/**
 * Puts the sale on hold, and frees the till for the next customer. With `placesOrder` the kitchen begins at once. Returns
 * whether that had to wait, because this device can't print there.
 */
export async function hold(placesOrder: boolean, t: Translate) {
  await ensureBillCode()
  // Where an earlier try has put it on hold, this one replaces it there; but never what a colleague has added since.
  const fault = await heldOrderFault(t)
  if (fault) throw new ServerError(fault)
  const benefitsBefore = used()
  // Nobody knows when the customer comes back: points and coupons are free until then, also those that a smaller cart has no use for.
  if (hasBenefits(benefitsBefore) || sale.respondCode) dropBenefits()
  try {
    return await putAside(placesOrder)
  } catch (error) {
    // The sale stays at the till, where the customer may still use these benefits.
    if (hasBenefits(benefitsBefore) && cart().length) sale.freedBenefits = benefitsBefore
    throw error
  }
}

/** A line once the kitchen has its ticket: all pieces count as placed, and its wish no longer counts as changed. */
const asPlaced = (line: CartLine): CartLine => ({
  ...line,
  placedQty: line.qty,
  productProperty: withoutMark(line.productProperty),
})

async function putAside(placesOrder: boolean) {
  const knownPrinters = placesOrder ? await POSCounterPrintList.known().catch(() => undefined) : undefined
  const printers = knownPrinters && reachesKitchens(knownPrinters) ? knownPrinters : undefined
  // An order on hold keeps its prices, so they have to be those for this customer, and without coupons.
  await memberPricesKnown()
  await awaitPrices()
  const { sdPosOrderInputDto, combineList } = await salesOrder()
  const earlierHold = sale.sdPosCacheorder
  const { detailList } = sdPosOrderInputDto
  const dto = {
    ...sdPosOrderInputDto,
    isPending: true,
    invoicedataModel: sale.invoicedataModel,
    billCode: earlierHold?.billCode ?? sdPosOrderInputDto.billCode,
    detailList: printers ? detailList.map(asPlaced) : detailList,
  }
  const wasTried = sale.mayBeOnHold
  // If the app is killed now, it can find out by this number that the sale is on hold.
  sale.mayBeOnHold ||= !earlierHold
  if (earlierHold?.goods)
    sale.sdPosCacheorder = {
      ...earlierHold,
      goods: [...earlierHold.goods, goodsOf(dto.detailList)],
      placed: Math.max(earlierHold.placed ?? 0, placedIn(dto.detailList)),
    }
  keepSale()
  await onDisk()
  await send({ sdPosOrderInputDto: dto, combineList }, wasTried)
  clearSale({ codeWasUsed: !earlierHold })
  countAgain()
  // The order is on hold, even if printing fails.
  if (printers) void printForKitchen({ ...dto, detailList }, printers).catch(showError)
  return placesOrder && !printers && kitchenMakesAny(detailList)
}

/** The employee who sold the order, if still selling in the shop, or with SD0116 in any; else the current salesperson. */
async function getEmployeeInfo({ employeeID, employeeName }: HeldOrder) {
  if (!employeeID || employeeID === salesman()?.id) return salesman()
  const sellers = await employeesOf(8, till(), { anyShop: organisationNumber('SD0116') === 1 }).catch(() => undefined)
  // Without an answer the order keeps its salesperson.
  if (!sellers) return { id: employeeID, employeeCode: '', employeeName: employeeName ?? '' }
  return sellers.find(({ id }) => id === employeeID) ?? salesman()
}

/** The customer, if still a member. Without an answer the order stays on hold: it isn't sold without its member. */
async function memberOf({ mbCardCode }: HeldOrder) {
  if (!mbCardCode || !(await knowsMembers())) return null
  return searchMemberInfo(mbCardCode).catch((error) => {
    if (!isRefusal(error)) throw error
    toast((error as Error).message)
    return null
  })
}

/** Brings an order on hold back into the empty cart, as it was. It stays on hold until it is paid. */
export async function OrderCollectionSaleType(listedOrder: HeldOrder) {
  const { id } = listedOrder
  const [heldOrder, seller] = await Promise.all([orderCalls.heldOrder(id), getEmployeeInfo(listedOrder)])
  if (!heldOrder) {
    countAgain()
    return false
  }
  const [customer, [coupon = null]] = await Promise.all([
    memberOf(heldOrder),
    brandCoupon((heldOrder.sdPosCacheorderCouponDtos ?? []).filter((one) => one.couponSourceType === 1)),
  ])
  clearSale()
  sale.memberDetail = customer && {
    ...customer,
    isOfHeldOrder: true,
    backupsAvailableIntegral: customer.availableIntegral ?? customer.integral,
  }
  // Without its member, a member's price would look like a typed one.
  const lines = cartLinesOf(heldOrder.detailList ?? [], customer)
  const { remark, smallTicketNo, ticketNo } = heldOrder
  const activityId = heldOrder.mcJointGiftActId || heldOrder.activityId
  const activityName = heldOrder.mcJointGiftActName || heldOrder.activityName
  sale.storemainPageGetfoodCode = ticketNo ?? ''
  sale.fanOrMembersExchangeCoupon = coupon
  sale.invoicedataModel = heldOrder.invoicedataModel ?? null
  patch(order(), {
    id,
    activityCode: '',
    activityName: (activityId && activityName) || '',
    activityId: activityId || 0,
    remark: remark ?? '',
    smallTicketNo: smallTicketNo ?? '',
  })
  const goods = heldOrder.detailList ?? []
  sale.sdPosCacheorder = { id, billCode: heldOrder.billCode, goods: [goodsOf(goods)], placed: placedIn(goods) }
  setOrderSalesman(seller)
  changeCart(() => lines)
  sale.wholeOrderActivity =
    lines.flatMap((line) => [firstActivity(line), secondActivity(line)]).find((one) => one?.activityTypeId === 2) ??
    null
  // Without promotions, the order gets those that have started since.
  if (lines.some(isPromoted)) trustPrices()
  chooseLast()
  keepSale()
  return true
}

export async function deleteHeldOrder(id: number) {
  await orderCalls.deleteHeldOrder(id)
  countAgain()
}

/**
 * Checks whether another counter has sold or changed this order since, before any payment, and before this sale replaces it.
 * Once a wallet has paid, the order couldn't be fetched again.
 */
export async function heldOrderFault(t: Translate) {
  await findAmongHeld()
  const heldOrder = sale.sdPosCacheorder
  if (!heldOrder) return undefined
  const orderNow = await orderCalls.heldOrder(heldOrder.id)
  if (!orderNow) return t('heldOrderSold', '该挂单已被其它收银台结算或删除，请清空商品，再录入本机新加的商品')
  const goods = orderNow.detailList ?? []
  // What a colleague has placed meanwhile would be made a second time.
  const isKnown =
    !heldOrder.goods || (heldOrder.goods.includes(goodsOf(goods)) && placedIn(goods) <= (heldOrder.placed ?? Infinity))
  return !isKnown && !isLocked()
    ? t('heldOrderChanged', '这张挂单刚在别处改过。请清空商品，重新取单，再录入本机新加的商品')
    : undefined
}

/**
 * Checks whether the sale is on hold too: the app may have been killed while putting it there, or have got no answer. If so,
 * this sale ends that order.
 */
export async function findAmongHeld() {
  const { billCode } = order()
  if (!sale.mayBeOnHold || sale.sdPosCacheorder || mustBeFinished()) return
  const heldOrder = await heldAs(billCode)
  if (!heldOrder || order().billCode !== billCode) return
  patch(order(), { id: heldOrder.id })
  sale.sdPosCacheorder = { id: heldOrder.id, billCode }
  keepSale()
}

/** Deletes orders on hold after SD0018 days: nobody comes back for them. */
export async function DeletePendingPosCacheOrder() {
  const days = ReturnParameterValue('SD0018')
  const { ouId, shopId } = till()
  if (days !== '')
    await call.delete('retailPort', 'SdPosCacheorder/DeletePendingPosCacheOrder', { ouId, shopId, Day: Number(days) })
}
