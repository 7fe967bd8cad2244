import { ServerError, type Translate } from '@/api'
import { allByName, readDate, serverTime } from '@/common'
import { withTimeLimit, isShared } from '@/scan'
import { isLimitedToAgreedGoods } from '../cart/groupTerms'
import { AreaVipPrice, type MemberPrices } from '../cart/memberPrice'
import { organisationNumber } from '../counter/parameters'
import { logger } from '../counter/trace'
import { exchangeTerms } from '../coupons/exchangeCoupon'
import { askCloud, type CloudAnswer } from '../delivery/cloudStock'
import { member } from '../members/member'
import { offersFor, type Offers } from '../promotions/offers'
import { isNextReturned } from '../returns/manualReturn'
import { salesWith } from '../sale/sale'
import { sale } from '../sale/state'
import { batchesOf, type Batch } from '../stock/batches'
import type { Goods } from '../stock/listedGoods'
import { GetPosPropertySource, type PosProperty } from '../stock/properties'
import { goodsFromList, hasNoSupplyPrice, isSoldAtRegularPrice, stockOf, type Listed } from './goodsQuestions'

/** Goods with all that is needed to make a line of them. The cart hasn't changed yet. */
export interface FoundGoods {
  goods: Goods
  /** The pieces in stock, less those that wait on hold. Missing where stock doesn't count. */
  available?: number
  /** The counter has declared them sold out: what is available is what it still sells, whatever lies in stock. */
  isSoldOut?: boolean
  /** The pieces that wait in orders on hold. */
  onHold?: number
  /** More may be sold than is in stock. */
  mayBeShort?: boolean
  batches?: Batch[]
  /** What other shops could deliver. */
  cloud?: CloudAnswer
  isPositivePrice: boolean
  /** What the member pays for the goods, if there was a member when the code came in. */
  memberPrices?: MemberPrices
  /** Options that have to be chosen for each piece, such as its flavour. */
  properties?: PosProperty[]
  /** The promotions that it may be sold with. */
  offers?: Offers
}

/** Why the goods of a code can't be added to this sale. It isn't a network error, so nothing has to be scanned again. */
export interface NotForSale {
  refusal: string
  /** The name of the refused goods, if there are any. */
  goodsName?: string
  /** No goods have this code. */
  isUnknown?: true
}

/** The name of goods in a shop: with colour and size. */
export const goodsNameOf = ({ productName, skuSpecValue, specValueName }: Goods) =>
  [productName, skuSpecValue ?? specValueName].filter(Boolean).join(' ')

/** With SD0050 goods are sold from their listing day on. */
function verificationSaleDate(rule: number, saleDate: string | undefined, now = serverTime()) {
  if (rule !== 1 || !saleDate) return true
  const day = readDate(saleDate)
  return day.getFullYear() === 3000 || day.getTime() <= new Date(now).setHours(23, 59, 59, 0)
}

const isSameCode = (one: unknown, other: unknown) =>
  String(one ?? '').toLowerCase() === String(other ?? '').toLowerCase()
/** The code belongs to one piece, and not to all goods of its kind. */
export const namesOnePiece = (goods: Goods, code: string) =>
  !!goods.productUniqueCode || (!!goods.uniqueMgt && !isShared(code, goods))

/** Why the goods can't be sold, as far as their own record tells. */
function recordFault(goods: Goods, code: string, t: Translate) {
  const needsUniqueCode = salesWith.uniqueCodes.includes(sale.currentSalesType) && !isLimitedToAgreedGoods()
  if (goods.uniqueMgt && needsUniqueCode && !namesOnePiece(goods, code))
    return t('uniqueCodeManagement', '当前商品已启用唯一码管理，请扫描唯一码录入')
  return isNextReturned() || verificationSaleDate(organisationNumber('SD0050'), goods.saleDate)
    ? undefined
    : t('notYetOnSale', '商品未到上市日期，不可销售')
}

/** A label may have the batch of its piece after the barcode: that batch is sold first, whichever expires sooner. */
function asLabelled(batches: Batch[], { barcode, barCode }: Goods, code: string) {
  const isNamed = ({ batchNo }: Batch) => !!batchNo && isSameCode(code, `${barcode ?? barCode}${batchNo}`)
  return [...batches].sort((one, other) => Number(isNamed(other)) - Number(isNamed(one)))
}

/** Requests in parallel all that the record doesn't say. */
function askAbout(goods: Goods, code: string, qty: number, t: Translate) {
  const inBatches = !!goods.lotMgt && salesWith.batches.includes(sale.currentSalesType)
  const customer = member()
  return allByName({
    lacksSupplyPrice: !isNextReturned() && hasNoSupplyPrice(goods),
    isPositivePrice: isSoldAtRegularPrice(goods),
    properties: GetPosPropertySource(goods),
    stock: stockOf(goods, {}, inBatches),
    batches: inBatches
      ? batchesOf(goods, !isNextReturned()).then((batches) => asLabelled(batches ?? [], goods, code))
      : undefined,
    memberPrices: customer ? AreaVipPrice(customer, [goods]) : undefined,
    offers: offersFor(goods, qty),
    exchange: exchangeTerms(goods.skuId, goods.barcode || goods.barCode || code),
    cloud: askCloud(goods, t),
  })
}

/** Requests the record of the goods, and then everything else in parallel. */
async function fetchGoods(wanted: Listed, t: Translate, qty: number): Promise<FoundGoods | NotForSale> {
  try {
    const found = await goodsFromList(wanted)
    if (!found) {
      const refusal = wanted.skuId
        ? t('chosenNotFound', '没有查到所选商品，请核对条码')
        : t('CombinationLanage7', '条码{0}不存在', wanted.barcode)
      return { refusal, isUnknown: true }
    }
    const { goods, code } = found
    const fault = recordFault(goods, code, t)
    if (fault) return { refusal: fault, goodsName: goodsNameOf(goods) }
    const { lacksSupplyPrice, exchange, stock, offers, ...answers } = await askAbout(goods, code, qty, t)
    if (exchange === null) return { refusal: t('notOfExchangeCoupon', '{0} 不在兑换券的商品范围内', goods.productName) }
    if (lacksSupplyPrice)
      return {
        refusal: t(
          'NoSalesWithoutSupplyPrice',
          '商品：{0}没有设置供货价，禁止销售！请联系总部工作人员处理',
          goods.productName,
        ),
      }
    return {
      ...answers,
      ...stock,
      goods: { ...goods, ...exchange, productUniqueCode: namesOnePiece(goods, code) ? code : '' },
      offers: answers.isPositivePrice ? undefined : offers,
    }
  } catch (error) {
    if (error instanceof ServerError && error.outcome === 'refused') return { refusal: error.message }
    throw error
  }
}

/** Finds the goods for a code, or for a choice from a list, and checks whether they may be sold. The step log records each result. */
export async function findGoods(wanted: string | Listed, t: Translate, qty = 1): Promise<FoundGoods | NotForSale> {
  const listed = typeof wanted === 'string' ? { barcode: wanted } : wanted
  const trace = logger.begin('录入商品', { code: listed.barcode || listed.skuCode, qty })
  try {
    const found = await withTimeLimit(fetchGoods(listed, t, qty))
    logger.end(trace, 'refusal' in found ? found.refusal : undefined)
    return found
  } catch (error) {
    // Not logged as an error, which would be sent to the back end: without a network many codes wait, and each is requested again.
    logger.end(trace, (error as Error).message)
    throw error
  }
}
