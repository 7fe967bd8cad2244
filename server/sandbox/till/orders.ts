import { billCode as newCode, next } from '../engine/bills'
import { mustBeOpen } from '../engine/months'
import { stock, type Move } from '../engine/stock'
import { money, total } from '../engine/views'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import type { Account } from '../world/people'
import { mustBeAgreed } from '../bills/groupPurchase'
import { applicationName, applications } from './applications'
import { movesOfCloud, packed, piecesFrom, postageOf } from './cloud'
import { mustPay } from './gateway'
import { pictureOf } from './goodsPictures'
import { counterFood, orderTags } from './menu'
import { balancesOf } from '../memberSystem/cards'
import { benefitsOf } from '../memberSystem/holds'
import { members } from '../memberSystem/people'
import { endHold, findHold } from './holds'
import { drinks } from './papers'
import { dueOf, mustFitSource } from './returns'
import { partsOfSet } from './sets'
import { takeOfRest } from './soldOut'
import { counters, currencies, moneyOf } from './tills'
import { deliverySale, normalSale, saleTypeNames } from './saleTypes'
import { tillSettings } from './settings'

/** A sale that was made. Its lines and payments are kept as the till sent them. */
export interface Order extends Fields {
  id: number
  billCode: string
  billDate: string
  shopID: number
  detailList: Fields[]
  scPayList: Fields[]
  printCount: number
}

export const orders = (world: Pick<World, 'keep'>) => world.keep('posOrders', () => [] as Order[])

/** With which order somebody with this card has bought last. */
export const lastBought = (world: Pick<World, 'keep'>, cardCode: string) =>
  orders(world)
    .filter(({ mbCardCode, detailList }) => mbCardCode === cardCode && detailList.some(({ qty }) => Number(qty) > 0))
    .reduce<Order | undefined>((last, order) => (last && last.billDate > order.billDate ? last : order), undefined)

/** Numbers that were handed out and may become an order each. */
export const newBillCode = (world: World, at?: Date) => newCode(world, 'XS', at)

const lines = (value: unknown): Fields[] => (Array.isArray(value) ? value : [])

/** What a sale takes from its warehouse. Returned pieces come back. */
function movesOf(world: World, order: Fields): Move[] {
  const isDelivered = Number(order.saleTypeId) === deliverySale
  const ofOthers = lines(order.detailList).filter((line) => isDelivered && Number(line.deliveryTypeId) === 1)
  const own = lines(order.detailList)
    .filter((line) => !ofOthers.includes(line))
    .flatMap((line) => {
      const sku = catalogue(world).sku(line.skuId ?? line.skuID)
      if (sku.serviceProductEnabled || !Number(line.qty)) return []
      const parts = partsOfSet(world, sku)
      if (parts.length)
        return parts.map(({ skuId }) => ({
          stockId: Number(order.stockID),
          skuId,
          batchNo: '',
          qty: -Number(line.qty),
          codes: [],
        }))
      const codes = lines(line.sdPosOrderUniqueDto).map((code) => String(code.productUniqueCode ?? code))
      // Whoever packs the parcel scans them.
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
  return [...own, ...movesOfCloud(world, order, ofOthers)]
}

/** What only a cashier can say about a sale. */
export function mustBeTold(world: World, { sdPosOrderInputDto }: Fields) {
  const { tagList, ticketNo, saleTypeId, counterID } = (sdPosOrderInputDto ?? {}) as Fields
  const chosen = ((tagList ?? []) as Fields[]).map(({ tagId }) => Number(tagId))
  if (orderTags(world).some(({ tags }) => !tags.some(({ id }) => chosen.includes(id)))) refuse('请选择订单标签')
  if (Number(saleTypeId) === normalSale && counterFood(Number(counterID)).mealPickupRule && !ticketNo)
    refuse('请录入取餐码')
}

/** Makes an order of a sale: once for each number, and only if its goods are there and its money is right. */
export function createOrder(world: World, user: Pick<Account, 'userName'>, input: Fields, at = new Date()): Order {
  const sent = JSON.parse(JSON.stringify(input.sdPosOrderInputDto ?? {})) as Fields
  const { billCode } = sent
  if (!billCode) refuse('单号不能为空')
  if (orders(world).some((order) => order.billCode === billCode)) refuse(`单号 ${billCode} 的订单已存在`)
  if (!lines(sent.detailList).length) refuse('订单没有商品')
  // What another counter has sold from the same held order is gone.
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
  const spendBenefits = benefitsOf(world, sent)
  const spendBalances = balancesOf(world, lines(sent.scPayList))
  const moves = movesOf(world, sent)
  stock(world).apply(moves, {
    mayBeShort: tillSettings(world).SD0010 === '1',
    by: { billCode, kind: 'till', partner: sent.memberName },
    at: Date.parse(sent.billDate) || at.getTime(),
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
    // As the receipt says it, also when it is printed again.
    availableIntegral: members(world).find(({ cardCode }) => cardCode === sent.mbCardCode)?.integral ?? 0,
    printCount: 0,
  }
  orders(world).push(order)
  endHold(world, sent.id)
  return order
}

const shopName = (world: World, { shopID }: Order) => world.shops.find(({ id }) => id === shopID)?.shopName ?? ''
const saleTypeName = ({ saleTypeId }: Order) => saleTypeNames[Number(saleTypeId)] ?? saleTypeNames[normalSale]

/** An order as lists show it. */
export function orderRow(world: World, order: Order) {
  const { detailList, scPayList, ...header } = order
  const application = applications(world).get(order.id)
  return {
    ...header,
    saleTypeName: saleTypeName(order),
    shopName: shopName(world, order),
    memberCode: order.mbCardCode ?? '',
    qty: total(detailList, 'qty'),
    payamount: Number(order.payamount),
    actualPayamount: moneyOf(scPayList),
    posTage: postageOf(order),
    returnStatusName: application ? applicationName(application) : '',
    returnCreatedBy: application?.createdBy ?? '',
    returnCreatedTime: application?.createdTime ?? '',
  }
}

/** A sold line as lists show it. */
export function goodsRow(world: World, order: Order, line: Fields) {
  const sku = catalogue(world).sku(line.skuId ?? line.skuID)
  return {
    id: order.id * 1000 + Number(line.seq ?? 0),
    billCode: order.billCode,
    billDate: order.billDate,
    saleTypeName: saleTypeName(order),
    productCode: sku.productCode,
    productName: sku.productName,
    specValue: sku.specName,
    qty: Number(line.qty),
    payamount: Number(line.payamount),
    productImage: pictureOf(sku.productId),
  }
}

/** What changed hands: notes before their change, and of what a return takes back and spends again the rest. */
function changedHands(payments: Fields[]) {
  const shown: Fields[] = []
  for (const line of payments) {
    const known = line.ofReturn && shown.find((other) => other.ofReturn && other.sourceSeq === line.sourceSeq)
    if (known) {
      known.amount = money(known.amount + Number(line.amount))
      known.payNum = money(known.payNum + Number(line.payNum))
    } else shown.push({ ...line, amount: total([line], 'amount') + total([line], 'changeBaseCurrency') })
  }
  return shown.filter(({ ofReturn, amount }) => !ofReturn || amount)
}

/** What a receipt says. */
export function printValue(world: World, order: Order) {
  const counter = counters(world).find((one) => one.id === Number(order.counterID))
  const text = (value: unknown) => Number(value ?? 0).toFixed(2)
  const retailAmount = order.detailList.reduce(
    (sum, { retailPrice, qty }) => sum + Number(retailPrice) * Number(qty),
    0,
  )
  return {
    ...order,
    counterName: counter?.counterName ?? '',
    shopName: world.shops.find((shop) => shop.id === order.shopID)?.shopName ?? '',
    printTime: new Date().toISOString(),
    dischargeIntegral: Number((order.extList as Fields | undefined)?.dischargeIntegral ?? 0),
    dischargeIntegralAmount: text(
      total(
        order.scPayList.filter(({ payTypeId }) => Number(payTypeId) === 6),
        'amount',
      ),
    ),
    retailAmount: text(retailAmount),
    preferentialAmount: text(retailAmount - Number(order.payamount)),
    memberMobile: order.memberMobile ?? '',
    detailList: order.detailList.map((line) => {
      const sku = catalogue(world).sku(line.skuId ?? line.skuID)
      // Hot or iced is a specification, which the kitchen's ticket names beside a property alone.
      const productProperty = line.productProperty || (drinks(world).includes(sku.productId) ? '标准' : '')
      return {
        ...line,
        productProperty,
        skuName: sku.skuName,
        productName: sku.productName,
        specValueName: sku.specName,
        retailPrice: text(line.retailPrice),
        payPrice: text(line.payPrice),
        payamount: text(line.payamount),
      }
    }),
    changeAmount: text(total(order.scPayList, 'changeBaseCurrency')),
    payamount: text(order.payamount),
    actualPayamount: text(moneyOf(order.scPayList)),
    // Points and foreign money are named as what they are, with their worth behind them.
    payList: changedHands(order.scPayList).map((line) => ({
      ...line,
      amount: text(line.amount),
      payNum: text(line.payNum),
      currencyRate: Number(line.payRate) || 1,
      symbol: currencies.find(({ id }) => id === line.currencyId)?.symbol ?? '',
      orgAmount: line.payTypeId === 6 ? Number(line.payNum) : text(line.payNum),
    })),
  }
}
