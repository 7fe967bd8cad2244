import { call } from '@/api'
import { multiply } from '@/common/posArithmetic'
import { state } from '@/store'
import { sale } from '../sale/state'
import type { Goods } from '../stock/listedGoods'
import { DigitalTypeParameters } from '../counter/parameters'
import { MemberPositivePriceCoupons } from '../cart/regularPrice'
import { cart, isManualReturn, salesman, salesWith, saleTypes } from '../sale/sale'
import { isOn } from '../counter/switches'
import { firstActivity, type Activity } from '../cart/activity'
import { newLine } from '../cart/newLine'
import { GetActBalance } from './fetchPrices'
import { promotionLine, promotionRequest } from './request'
import { ReturnExchangeRules } from './soldActivities'

/** The promotions that goods may be sold with, as the marketing service answers. */
export interface Offers {
  activities: Activity[]
  /** The best for all pieces of the SKU, where the shop leaves the choice to the back end. */
  best?: Activity
}

/** Whether promotions are applied automatically; true if that isn't known, as print settings that were just saved don't include it. */
const isAutoAct = () => state.getInfo?.isAutoAct ?? true
/** Sales whose goods get no automatic promotions, neither when they are added nor later. */
const hasNoOffers = () => salesWith.noOffers.includes(sale.currentSalesType) || isManualReturn()
/** 0: the same as other pieces of the SKU; 1: the cashier chooses; 2: none, except in returns; 3: the best one. */
export const rule = () => DigitalTypeParameters('SD0058')
export const takesBest = () => rule() === 3 && isAutoAct() && !hasNoOffers()

type Priced = Pick<Goods, 'productId' | 'skuId' | 'retailPrice' | 'discount'> & { remark?: unknown }

/** What the cashier could choose for each SKU of this sale when it was last asked about. */
const activitiesBySku = new Map<number, Activity[]>()
export const forgetOffers = () => activitiesBySku.clear()
export const offeredSoFar = (skuId: number) => activitiesBySku.get(skuId) ?? []
export const noteOffered = (skuId: number, activities: Activity[]) => void activitiesBySku.set(skuId, activities)

/** What the marketing service offers for one piece. */
export async function activitiesFor(
  goods: Priced,
  exchangeRules: Partial<ReturnType<typeof ReturnExchangeRules>> = {},
) {
  const { skuId, productId, retailPrice, discount = 1, remark = '' } = goods
  const price = multiply(retailPrice, discount)
  const line = {
    groupID: 0,
    sourceBillTypeid: 0,
    sourceBillNo: '',
    sourceQty: 0,
    posOrderID: 0,
    seq: 0,
    saleTypeID: sale.currentSalesType,
    skuID: skuId,
    qty: 1,
    retailPrice: Number(retailPrice),
    productId,
    discount,
    payPrice: price,
    payamount: price,
    preferentialAmount: Number((retailPrice - price).toFixed(10)),
    employeeID: salesman()?.id ?? 0,
    remark,
    filterJson: '',
  }
  const activityInfos = exchangeRules.questOrderPosorderDtls ?? []
  const activityDateTime = exchangeRules.activityDateTime ?? ''
  const activities = await call.post<Activity[] | null>(
    'mcOuPrice',
    'SalesPromotion/GetRedisAllActivite',
    promotionRequest({ activiteyTypeId: 1, activityInfos, activityDateTime, spDellist: [line] }),
  )
  noteOffered(skuId, activities ?? [])
  return activities ?? []
}

/** The last line with these goods that is sold now, and at its own price. */
const lastOf = (skuId: number) =>
  cart()
    .filter(
      (line) => line.skuId === skuId && !line.packageId && !line.sourceBillNo && line.saleTypeID !== saleTypes.gift,
    )
    .pop()

/** The best promotion for all pieces of a SKU: those that come in, and those in the cart. */
async function bestFor(goods: Goods, qty: number): Promise<Activity | undefined> {
  const cartLine = lastOf(goods.skuId)
  if (cartLine && firstActivity(cartLine)) return firstActivity(cartLine)
  const { retailPrice } = goods
  const line = promotionLine({
    ...newLine(goods),
    qty: qty + (cartLine?.qty ?? 0),
    payamount: retailPrice,
    payPrice: retailPrice,
    roundAmount: retailPrice,
  })
  const [found] = await GetActBalance({ autoSelectOptimalAct: 3, spDellist: [line] })
  return found && firstActivity(found)
}

/** Whether goods are sold without any promotion, so that nobody has to be asked. */
function isWithout(goods: Goods) {
  if (hasNoOffers() || MemberPositivePriceCoupons() || !isAutoAct()) return true
  if (sale.currentSalesType !== saleTypes.goodsBack) return rule() === 2 || !isOn('isOpenBundleActivity')
  const { questOrderPosorderDtls, activityDateTime } = ReturnExchangeRules(cart(), goods)
  return !questOrderPosorderDtls.length && !activityDateTime && !isOn('isOpenBundleActivity')
}

/** Asks for the promotions of goods of which so many pieces are about to be sold. Changes nothing. */
export async function offersFor(goods: Goods, qty: number): Promise<Offers | undefined> {
  if (isWithout(goods)) return undefined
  const exchangeRules = sale.currentSalesType === saleTypes.goodsBack ? ReturnExchangeRules(cart(), goods) : undefined
  const [activities, best] = await Promise.all([
    activitiesFor(goods, exchangeRules),
    takesBest() ? bestFor(goods, qty) : undefined,
  ])
  return { activities, best }
}
