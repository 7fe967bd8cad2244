import { mustBeAgreed } from '../bills/groupPurchase'
import { next } from '../engine/bills'
import { refuseClosedMonth } from '../engine/closedMonths'
import type { Move } from '../engine/moves'
import { stock } from '../engine/stock'
import { money, total } from '../engine/views'
import { checkBalances } from '../memberSystem/cards'
import { mustMeetTerms } from '../memberSystem/couponTerms'
import { checkBenefits } from '../memberSystem/holds'
import { members } from '../memberSystem/people'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import type { Account } from '../world/people'
import { movesOfCloud, packed, piecesFrom, postageOf } from './cloudStock'
import { checkGatewayPayments } from './gateway'
import { endHold, findHold } from './holds'
import { counterFood, orderTags } from './foodMenu'
import { orders, type Order } from './orders'
import { dueOf, mustFitSource } from './returns'
import { deliverySale, normalSale } from './saleTypes'
import { partsOfSet } from './partsOfSet'
import { notePrices, sentOrder } from './sentOrder'
import { parameters } from '../engine/parameters'
import { updateRest } from './soldOut'
import { momentOf } from '../world/clock'

const lines = (value: unknown): Fields[] => (Array.isArray(value) ? value : [])

/** Removes the moves of pieces that are returned and sold again in the same order, because the customer keeps them. */
function withoutKept(moves: Move[]): Move[] {
  const codesOf = (sign: number) => new Set(moves.flatMap(({ qty, codes }) => (qty * sign > 0 ? codes : [])))
  const [soldCodes, returnedCodes] = [codesOf(-1), codesOf(1)]
  return moves.flatMap((move) => {
    const codes = move.codes.filter((code) => !soldCodes.has(code) || !returnedCodes.has(code))
    const keptQty = move.codes.length - codes.length
    if (!keptQty) return [move]
    return codes.length ? [{ ...move, codes, qty: move.qty - Math.sign(move.qty) * keptQty }] : []
  })
}

/** The stock moves of a sale, with returned pieces as incoming ones. `components` are what its sets are made of. */
function movesOf(world: World, order: Fields, components: Fields[]): Move[] {
  const isDelivered = Number(order.saleTypeId) === deliverySale
  const cloudLines = lines(order.detailList).filter((line) => isDelivered && Number(line.deliveryTypeId) === 1)
  const ownMoves = lines(order.detailList)
    .filter((line) => !cloudLines.includes(line))
    .flatMap((line) => {
      const sku = catalogue(world).sku(line.skuId ?? line.skuID)
      if (sku.serviceProductEnabled || !Number(line.qty)) return []
      const parts = components.filter(({ dtlSeq, combineSkuId }) => dtlSeq === line.seq && combineSkuId === sku.skuId)
      if (partsOfSet(world, sku).length && !parts.length) refuse(`${sku.productName} 没有组成商品的明细`)
      if (parts.length)
        return parts.map(({ skuId, qty }) => ({
          stockId: Number(order.stockID),
          skuId: Number(skuId),
          batchNo: '',
          qty: -Number(qty),
          codes: [],
        }))
      const codes = lines(line.sdPosOrderUniqueDto).map((code) => String(code.productUniqueCode ?? code))
      // The codes of delivered goods are only scanned when the parcel is packed.
      if (sku.uniqueMgt && isDelivered && !codes.length)
        return piecesFrom(world, Number(order.stockID), sku.skuId, Number(line.qty))
      if (sku.uniqueMgt && codes.length !== Math.abs(line.qty)) refuse(`${sku.productName} 需要录入每件的唯一码`)
      return [
        {
          stockId: Number(order.stockID),
          skuId: sku.skuId,
          batchNo: line.batchNo ?? '',
          qty: -Number(line.qty),
          codes,
        },
      ]
    })
  return [...withoutKept(ownMoves), ...movesOfCloud(world, order, cloudLines)]
}

/** Fields that only the cashier can fill. */
export function checkCashierFields(world: World, { sdPosOrderInputDto }: Fields) {
  const { tagList, ticketNo, saleTypeId, counterID } = (sdPosOrderInputDto ?? {}) as Fields
  const tagIds = ((tagList ?? []) as Fields[]).map(({ tagId }) => Number(tagId))
  if (orderTags(world).some(({ tags }) => tags.length && !tags.some(({ id }) => tagIds.includes(id))))
    refuse('请选择订单标签')
  if (Number(saleTypeId) === normalSale && counterFood(Number(counterID)).mealPickupRule && !ticketNo)
    refuse('请录入取餐码')
}

/** Saves a sale as an order. Refuses a number that exists, goods that aren't in stock and amounts that don't add up. */
export function createOrder(world: World, user: Pick<Account, 'userName'>, input: Fields, at = new Date()): Order {
  const sale = sentOrder(input)
  const { billCode } = sale
  if (!billCode) refuse('单号不能为空')
  if (orders(world).some((order) => order.billCode === billCode)) refuse(`单号 ${billCode} 的订单已存在`)
  if (!lines(sale.detailList).length) refuse('订单没有商品')
  // Another counter may have sold the same held order meanwhile.
  if (sale.id && !findHold(world, sale.id)) refuse('该挂单已被其它收银台结算')
  refuseClosedMonth(world, at)

  const due = money(Number(sale.payamount))
  const sum = dueOf(world, sale)
  if (sum !== due) refuse(`应付金额 ${due} 与明细合计 ${sum} 不符`)
  const paid = total(lines(sale.scPayList), 'amount')
  const owed = money(due + postageOf(sale))
  if (money(paid) !== owed) refuse(`收款金额 ${paid} 与应付金额 ${owed} 不符`)

  checkGatewayPayments(world, lines(sale.scPayList))
  mustFitSource(world, sale)
  mustBeAgreed(world, sale)
  mustMeetTerms(world, sale)
  const spendBenefits = checkBenefits(world, sale)
  const spendBalances = checkBalances(world, lines(sale.scPayList))
  const moves = movesOf(world, sale, lines(input.combineList))
  stock(world).apply(moves, {
    mayBeShort: parameters(world).SD0010 === '1',
    by: { billCode, kind: 'till', partner: sale.memberName },
    at: momentOf(sale.billDate) || at.getTime(),
  })
  spendBenefits()
  for (const line of lines(sale.detailList)) updateRest(world, line)
  spendBalances()
  const detailList =
    Number(sale.saleTypeId) === deliverySale ? packed(world, lines(sale.detailList), moves) : lines(sale.detailList)
  const order: Order = {
    ...sale,
    detailList,
    scPayList: lines(sale.scPayList),
    id: next(world, 'posOrder', 800_001),
    billCode,
    billDate: sale.billDate || at.toISOString(),
    createdTime: at.toISOString(),
    createdBy: user.userName,
    shopID: Number(sale.shopID),
    // Kept with the order, so that a reprinted receipt says the same.
    availableIntegral: members(world).find(({ cardCode }) => cardCode === sale.mbCardCode)?.integral ?? 0,
    printCount: 0,
  }
  orders(world).push(order)
  notePrices(world, input)
  endHold(world, sale.id)
  return order
}
