import { serverTime } from '@/common'
import { call, ServerError, type Translate } from '@/api'
import { sale } from '../sale/state'
import { askCloud, type CloudAnswer } from '../delivery/cloudStock'
import { namesItsGoods } from '../cart/groupTerms'
import { exchangeTerms } from '../coupons/exchangeCoupon'
import { member } from '../members/member'
import { AreaVipPrice, type MemberPrices } from '../cart/memberPrice'
import { organisationNumber, ParameterHandle } from '../counter/parameters'
import { offersFor, type Offers } from '../promotions/offers'
import { comesBack } from '../returns/byHand'
import { isDelivery, saleTypes, till } from '../sale/sale'
import { batchesOf, type Batch } from '../stock/batches'
import { GetPosPropertySource, type PosProperty } from '../stock/properties'
import {
  availableOf,
  Inventory_GetClearOutInventory,
  Inventory_GetGeneralInventory,
  Inventory_GetQueryPendingInvInfo,
} from '../stock/stockQuestions'
import { isOn } from '../counter/switches'
import type { Goods } from '../stock/listed'

/** Goods with all that must be known before they are a line. Nothing has changed yet. */
export interface FoundGoods {
  goods: Goods
  /** In stock, less what waits on hold. Nothing where stock doesn't count. */
  available?: number
  /** More than there is may be sold. */
  mayBeShort?: boolean
  batches?: Batch[]
  /** What other shops could deliver. */
  cloud?: CloudAnswer
  isPositivePrice: boolean
  /** What the member pays for them, if there was one when the code came in. */
  memberPrices?: MemberPrices
  /** What has to be said about each piece, such as its flavour. */
  properties?: PosProperty[]
  /** The promotions that it may be sold with. */
  offers?: Offers
}

/** Why a code is no goods for this sale: no fault of the network, so that nothing has to be scanned again. */
export interface NotForSale {
  refusal: string
  /** The goods that it is about, where there are any. */
  goodsName?: string
  /** It is the code of no goods. */
  isUnknown?: true
}

/** As they are called in a shop: with colour and size. */
export const goodsNameOf = ({ productName, skuSpecValue, specValueName }: Goods) =>
  [productName, skuSpecValue ?? specValueName].filter(Boolean).join(' ')

/** The goods that a code stands for, or nothing. */
export function GetProductInfoByBarcodeSinge(barCode: string) {
  const { stockId, opAreaId, shopId, ouId } = till()
  return call.post<Goods | null>('mcOuPrice', 'Price/GetProductInfoByBarcodeSinge', {
    itemClassList: [{ classList: 0, specslist: [{ specValues: '' }], propertylist: [{ propertyValueID: 0 }] }],
    inventoryStatus: [2, 3],
    brandID: 0,
    itemID: 0,
    barCode,
    stockId,
    opAreaId,
    ShopId: shopId,
    OuID: ouId,
    skipCount: 0,
    maxResultCount: 10,
  })
}

/** Goods without a supply price can't be settled with the franchisee. */
async function hasNoSupplyPrice({ productId }: Goods) {
  if (!organisationNumber('SC0002')) return false
  const without = await call.post<number[] | null>('settlementPort', 'ScProduct/ProductVerification', {
    productId: [productId],
  })
  return !!without?.length
}

async function isSoldAtRegularPrice({ productId }: Goods) {
  if (
    !organisationNumber('SD0093') ||
    !saleTypes.planned.includes(sale.currentSalesType) ||
    !isOn('isOpenPositivePriceSaleProject')
  )
    return false
  const { ouId, shopId } = till()
  const memberGradeId = sale.memberDetail?.cardCode ? sale.memberDetail.gradeId : 0
  const question = { billDate: serverTime().toISOString(), ouId, shopId, memberGradeId, productIds: [productId] }
  return !!(
    await call.post<number[] | null>('retailPort', 'SdProductBuylimitTactic/PositivePriceSaleProductList', question)
  )?.includes(productId)
}

/** Each unit counts: what waits on hold is gone for this sale. */
export async function stockOf(goods: Goods): Promise<Pick<FoundGoods, 'available' | 'mayBeShort'>> {
  const { skuId } = goods
  if (goods.isServiceCategory) return {}
  const mayBeShort = ParameterHandle('SD0010') && !isDelivery()
  if (mayBeShort && !organisationNumber('SD0157')) return {}
  const [soldOut, rows, held] = await Promise.all([
    Inventory_GetClearOutInventory([goods]),
    Inventory_GetGeneralInventory([skuId]),
    ParameterHandle('SD0011') && !mayBeShort ? Inventory_GetQueryPendingInvInfo([skuId]) : [],
  ])
  const [left] = soldOut.filter((row) => row.isSoldout)
  return { mayBeShort, available: left ? left.invQty : availableOf(rows, skuId) - (held[0]?.invQty ?? 0) }
}

/** With SD0050 goods are sold from their listing day on. */
function verificationSaleDate(rule: number, saleDate: string | undefined, now = serverTime()) {
  if (rule !== 1 || !saleDate) return true
  const day = new Date(saleDate)
  return day.getFullYear() === 3000 || day.getTime() <= new Date(now).setHours(23, 59, 59, 0)
}

const same = (one: unknown, other: unknown) => String(one ?? '').toLowerCase() === String(other ?? '').toLowerCase()

/** What a code is, and whether it may be sold: one question, and then the others side by side. */
export async function findGoods(code: string, t: Translate): Promise<FoundGoods | NotForSale> {
  try {
    const goods = await GetProductInfoByBarcodeSinge(code)
    if (!goods) return { refusal: t('CombinationLanage7', '条码{0}不存在', code), isUnknown: true }
    const namesOnePiece =
      !!goods.productUniqueCode || (!!goods.uniqueMgt && !same(code, goods.barcode ?? goods.barCode))
    if (
      goods.uniqueMgt &&
      !namesOnePiece &&
      !namesItsGoods() &&
      saleTypes.withUniqueCodes.includes(sale.currentSalesType)
    ) {
      return {
        refusal: t('uniqueCodeManagement', '当前商品已启用唯一码管理，请扫描唯一码录入'),
        goodsName: goodsNameOf(goods),
      }
    }
    if (!verificationSaleDate(organisationNumber('SD0050'), goods.saleDate))
      return { refusal: t('notYetOnSale', '商品未到上市日期，不可销售'), goodsName: goodsNameOf(goods) }
    const inBatches = !!goods.lotMgt && saleTypes.withBatches.includes(sale.currentSalesType)
    const customer = member()
    const [withoutSupplyPrice, isPositivePrice, properties, stock, batches, memberPrices, offers, terms, cloud] =
      await Promise.all([
        hasNoSupplyPrice(goods),
        isSoldAtRegularPrice(goods),
        GetPosPropertySource(goods),
        inBatches ? {} : stockOf(goods),
        inBatches ? batchesOf(goods, !comesBack()) : undefined,
        customer ? AreaVipPrice(customer, [goods]) : undefined,
        offersFor(goods),
        exchangeTerms(goods.barcode ?? goods.barCode ?? code),
        askCloud(goods, t),
      ])
    if (terms === null) return { refusal: t('notOfExchangeCoupon', '{0} 不在兑换券的商品范围内', goods.productName) }
    if (withoutSupplyPrice)
      return {
        refusal: t(
          'NoSalesWithoutSupplyPrice',
          '商品：{0}没有设置供货价，禁止销售！请联系总部工作人员处理',
          goods.productName,
        ),
      }
    return {
      goods: { ...goods, ...terms, productUniqueCode: namesOnePiece ? code : '' },
      ...stock,
      batches: batches ?? (inBatches ? [] : undefined),
      cloud,
      isPositivePrice,
      properties,
      memberPrices,
      offers: isPositivePrice ? undefined : offers,
    }
  } catch (error) {
    if (error instanceof ServerError && error.outcome === 'refused') return { refusal: error.message }
    throw error
  }
}
