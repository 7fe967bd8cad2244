import { money } from '../../engine/views'
import type { Fields } from '../../service'
import type { World } from '../../world'
import { orders } from '../orders'
import { roundLineAmount, lineStep } from '../rounding'
import { jointGifts, promotionOf, promotions, type Promotion } from './activities'

const isNow = (
  { effectiveStart, effectiveEnd }: Pick<Promotion, 'effectiveStart' | 'effectiveEnd'>,
  now = Date.now(),
) => Date.parse(effectiveStart) <= now && now <= Date.parse(effectiveEnd)

/** How many pieces a flash sale has left in all shops. */
function piecesLeft(world: World, { activityId, pieces = Infinity }: Promotion) {
  const sold = orders(world)
    .flatMap((order) => order.detailList)
    .filter((line) => Number(line.activiteId) === activityId)
  return pieces - sold.reduce((sum, line) => sum + Number(line.qty), 0)
}

/** A till has the promotions of its own organisation, and of those above it that its request names. */
const reaches = ({ ouId: from }: Promotion, { ouId, parentOuIdLst = [] }: Fields) =>
  !from || !ouId || [ouId, ...parentOuIdLst].map(Number).includes(from)

/** Whether a promotion applies: now, on the day that an exchange names, or because the exchange names the promotion. */
const applies = (promotion: Promotion, { activityInfos = [], activityDateTime, ...till }: Fields) =>
  reaches(promotion, till) &&
  (!promotion.forMembers || !!till.memberModel) &&
  (isNow(promotion) ||
    (!!activityDateTime && isNow(promotion, Date.parse(activityDateTime))) ||
    (activityInfos as Fields[]).some(({ activityId }) => Number(activityId) === promotion.activityId))

/** The promotions of a product. */
export const offersOf = (world: World, productId: number, question: Fields = {}) =>
  promotions(world).filter(
    (one) =>
      one.activityTypeId === 1 &&
      one.productIds?.includes(productId) &&
      applies(one, question) &&
      piecesLeft(world, one) > 0,
  )

/** The price of a piece before any promotion. */
function basePrice(line: Fields, member: unknown) {
  const price = line.npBillNo ? line.prevailingPrice : member ? line.membershipPrice : line.retailPrice
  return Number(price) * (Number(line.backupsDiscount) || 1)
}

const promotedPrice = (promotion: Promotion, line: Fields, price: number) =>
  line.saleTypeID === 2
    ? promotion.exchange?.find((other) => other.productId === line.productId)?.price
    : (promotion.price?.(price) ?? price)

/** Whether somebody buys as many pieces as a promotion requires. */
const hasPieces = ({ fromPieces = 0, productIds }: Promotion, lines: Fields[]) =>
  lines.reduce((sum, { productId, qty }) => (productIds?.includes(productId) ? sum + qty : sum), 0) >= fromPieces

/** A line with the price of its own promotion, before that of the whole order. */
function priced(world: World, line: Fields, question: Fields): Fields {
  const { memberModel, autoSelectOptimalAct } = question
  const price = basePrice(line, memberModel)
  const offers = offersOf(world, line.productId, question)
  const cheapest = [...offers].sort(
    (one, other) => promotedPrice(one, line, price)! - promotedPrice(other, line, price)!,
  )[0] as Promotion | undefined
  const takesBest =
    autoSelectOptimalAct === 3 && !(line.activiteId > 0) && line.qty > 0 && line.saleTypeID !== 2 && cheapest
  const promotionFields = takesBest
    ? {
        activiteId: cheapest.activityId,
        activiteTypeId: 1,
        activityCode: cheapest.activityCode,
        activityName: cheapest.activityName,
      }
    : {}
  const lineToPrice: Fields = { ...line, ...promotionFields, saleTypeId: line.saleTypeID }
  const promotion = [lineToPrice.activiteId, lineToPrice.activiteId1]
    .map((id) => promotionOf(world, id))
    .find((one) => one?.activityTypeId === 1 || (line.saleTypeID === 2 && one?.exchange))
  const offerPrice =
    promotion &&
    applies(promotion, question) &&
    hasPieces(promotion, question.spDellist as Fields[]) &&
    (line.saleTypeID === 2 || promotion.productIds!.includes(line.productId))
      ? promotedPrice(promotion, line, price)
      : undefined
  if (offerPrice === undefined)
    return {
      ...lineToPrice,
      matchRule: false,
      matchRule1: false,
      payamount: promotion || line.activiteId > 0 ? roundLineAmount(world, price * line.qty) : line.payamount,
      swapProductQty: 0,
    }
  return {
    ...lineToPrice,
    matchRule: lineToPrice.activiteId === promotion!.activityId,
    matchRule1: lineToPrice.activiteId1 === promotion!.activityId,
    payamount: roundLineAmount(world, offerPrice * line.qty),
    isDiscountCoupon: !!promotion!.allowsDiscounts,
    // Returned goods don't lower the number of exchanges.
    swapProductQty: promotion!.exchange && line.saleTypeID !== 2 && line.qty > 0 ? line.qty : 0,
    seckillEnabled: !!promotion!.pieces,
  }
}

const carries = (line: Fields, { activityId }: Promotion) =>
  line.activiteId === activityId || line.activiteId1 === activityId
const sum = (lines: Fields[]) => money(lines.reduce((total, line) => total + Number(line.payamount), 0))

/**
 * Spreads the discount of the whole order over its lines, in steps that the till won't round; the last line takes the
 * rest. Goods that the promotion sells in exchange, one for each order, don't count towards it.
 */
function spread(world: World, lines: Fields[], promotion: Promotion): Fields[] {
  const promotedLines = lines.filter(
    (line) => carries(line, promotion) && !(promotion.exchange && line.saleTypeID === 2),
  )
  const promotedAmount = sum(promotedLines)
  if (!isNow(promotion) || !promotedLines.length || promotedAmount < promotion.threshold!.from) return lines
  const step = lineStep(world)
  let remainingDiscount = promotion.threshold!.less
  return lines.map((line) => {
    if (!promotedLines.includes(line)) return line
    const part = money(Math.round((promotion.threshold!.less * line.payamount) / promotedAmount / step) * step)
    const share = line === promotedLines.at(-1) ? remainingDiscount : Math.min(part, remainingDiscount)
    remainingDiscount = money(remainingDiscount - share)
    return {
      ...line,
      payamount: money(line.payamount - share),
      ...(promotion.exchange && { swapProductQty: 1 }),
      [line.activiteId === promotion.activityId ? 'matchRule' : 'matchRule1']: true,
    }
  })
}

const wholeOrder = (world: World, question: Fields) =>
  promotions(world).filter((one) => one.activityTypeId === 2 && reaches(one, question))

/** Adds to each line how many pieces may be exchanged in its promotion. */
const withExchanges = (lines: Fields[]) =>
  lines.map((line) =>
    line.swapProductQty
      ? {
          ...line,
          swapProductQty: lines
            .filter((other) => other.swapProductQty && other.activiteId === line.activiteId)
            .reduce((all, other) => all + other.qty, 0),
        }
      : line,
  )

/** A cart with the prices of the promotions that its lines carry. */
export function cartWithPromotions(world: World, question: Fields): Fields[] {
  const lines = ((question.spDellist ?? []) as Fields[]).map((line) => priced(world, line, question))
  return wholeOrder(world, question)
    .reduce((own, one) => spread(world, own, one), withExchanges(lines))
    .map((line) => ({
      ...line,
      payPrice: line.qty ? line.payamount / line.qty : 0,
      discount: line.matchRule || line.matchRule1 ? line.payamount / (line.retailPrice * line.qty) : line.discount,
    }))
}

/** The promotions of the whole order that a cart satisfies. */
export function satisfied(world: World, question: Fields) {
  const lines = ((question.spDellist ?? []) as Fields[]).map((line) =>
    priced(
      world,
      question.isReplace
        ? { ...line, activiteId: 0, activiteId1: 0, payamount: basePrice(line, question.memberModel) * line.qty }
        : line,
      question,
    ),
  )
  return wholeOrder(world, question).filter((one) => isNow(one) && sum(lines) >= one.threshold!.from)
}

/** The lines for which a flash sale has too few pieces left. */
export const flashSaleShortages = (world: World, rows: Fields[]) =>
  rows.filter((row) => {
    const promotion = promotionOf(world, row.activityId)
    return (
      promotion?.pieces &&
      rows.filter((other) => other.activityId === row.activityId).reduce((all, other) => all + other.skuQty, 0) >
        piecesLeft(world, promotion)
    )
  })

export const currentJointGifts = () => jointGifts.filter((gift) => isNow(gift))
