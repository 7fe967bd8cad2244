import { mustBeAgreed } from '../bills/groupPurchase'
import { next } from '../engine/bills'
import { mustBeOpen } from '../engine/months'
import type { Move } from '../engine/moves'
import { stock } from '../engine/stock'
import { money, total } from '../engine/views'
import { balancesOf } from '../memberSystem/cards'
import { mustMeetTerms } from '../memberSystem/couponTerms'
import { benefitsOf } from '../memberSystem/holds'
import { members } from '../memberSystem/people'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import type { Account } from '../world/people'
import { movesOfCloud, packed, piecesFrom, postageOf } from './cloud'
import { mustPay } from './gateway'
import { endHold, findHold } from './holds'
import { counterFood, orderTags } from './menu'
import { orders, type Order } from './orders'
import { dueOf, mustFitSource } from './returns'
import { deliverySale, normalSale } from './saleTypes'
import { partsOfSet } from './sets'
import { notePrices, sentOrder } from './sentOrder'
import { parameters } from '../engine/parameters'
import { takeOfRest } from './soldOut'
import { momentOf } from '../world/clock'

const lines = (value: unknown): Fields[] => (Array.isArray(value) ? value : [])

/** Removes the moves of pieces that are returned and sold again in the same order, because the customer keeps them. */
function withoutKept(moves: Move[]): Move[] {
  const codesOf = (sign: number) => new Set(moves.flatMap(({ qty, codes }) => (qty * sign > 0 ? codes : [])))
  const [gone, back] = [codesOf(-1), codesOf(1)]
  return moves.flatMap((move) => {
    const codes = move.codes.filter((code) => !gone.has(code) || !back.has(code))
    const kept = move.codes.length - codes.length
    if (!kept) return [move]
    return codes.length ? [{ ...move, codes, qty: move.qty - Math.sign(move.qty) * kept }] : []
  })
}

/** The stock moves of a sale, with returned pieces as incoming ones. `components` are what its sets are made of. */
function movesOf(world: World, order: Fields, components: Fields[]): Move[] {
  const isDelivered = Number(order.saleTypeId) === deliverySale
  const ofOthers = lines(order.detailList).filter((line) => isDelivered && Number(line.deliveryTypeId) === 1)
  const own = lines(order.detailList)
    .filter((line) => !ofOthers.includes(line))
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
  return [...withoutKept(own), ...movesOfCloud(world, order, ofOthers)]
}

/** Fields that only the cashier can fill. */
export function checkCashierFields(world: World, { sdPosOrderInputDto }: Fields) {
  const { tagList, ticketNo, saleTypeId, counterID } = (sdPosOrderInputDto ?? {}) as Fields
  const chosen = ((tagList ?? []) as Fields[]).map(({ tagId }) => Number(tagId))
  if (orderTags(world).some(({ tags }) => tags.length && !tags.some(({ id }) => chosen.includes(id))))
    refuse('请选择订单标签')
  if (Number(saleTypeId) === normalSale && counterFood(Number(counterID)).mealPickupRule && !ticketNo)
    refuse('请录入取餐码')
}

/** Saves a sale as an order. Refuses a number that exists, goods that aren't in stock and amounts that don't add up. */
export function createOrder(world: World, user: Pick<Account, 'userName'>, input: Fields, at = new Date()): Order {
  const sent = sentOrder(input)
  const { billCode } = sent
  if (!billCode) refuse('单号不能为空')
  if (orders(world).some((order) => order.billCode === billCode)) refuse(`单号 ${billCode} 的订单已存在`)
  if (!lines(sent.detailList).length) refuse('订单没有商品')
  // Another counter may have sold the same held order meanwhile.
  if (sent.id && !findHold(world, sent.id)) refuse('该挂单已被其它收银台结算')
  mustBeOpen(world, at)

  const due = money(Number(sent.payamount))
  const sum = dueOf(world, sent)
  if (sum !== due) refuse(`应付金额 ${due} 与明细合计 ${sum} 不符`)
  const paid = total(lines(sent.scPayList), 'amount')
  const owed = money(due + postageOf(sent))
  if (money(paid) !== owed) refuse(`收款金额 ${paid} 与应付金额 ${owed} 不符`)

  mustPay(world, lines(sent.scPayList))
  mustFitSource(world, sent)
  mustBeAgreed(world, sent)
  mustMeetTerms(world, sent)
  const spendBenefits = benefitsOf(world, sent)
  const spendBalances = balancesOf(world, lines(sent.scPayList))
  const moves = movesOf(world, sent, lines(input.combineList))
  stock(world).apply(moves, {
    mayBeShort: parameters(world).SD0010 === '1',
    by: { billCode, kind: 'till', partner: sent.memberName },
    at: momentOf(sent.billDate) || at.getTime(),
  })
  spendBenefits()
  for (const line of lines(sent.detailList)) takeOfRest(world, line)
  spendBalances()
  const detailList =
    Number(sent.saleTypeId) === deliverySale ? packed(world, lines(sent.detailList), moves) : lines(sent.detailList)
  const order: Order = {
    ...sent,
    detailList,
    scPayList: lines(sent.scPayList),
    id: next(world, 'posOrder', 800_001),
    billCode,
    billDate: sent.billDate || at.toISOString(),
    createdTime: at.toISOString(),
    createdBy: user.userName,
    shopID: Number(sent.shopID),
    // Kept with the order, so that a reprinted receipt says the same.
    availableIntegral: members(world).find(({ cardCode }) => cardCode === sent.mbCardCode)?.integral ?? 0,
    printCount: 0,
  }
  orders(world).push(order)
  notePrices(world, input)
  endHold(world, sent.id)
  return order
}
