import { billCode, next } from '../engine/bills'
import { deliveredTo } from '../engine/movedBy'
import { stock } from '../engine/stock'
import { money, total } from '../engine/views'
import { members } from '../memberSystem/people'
import type { Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { employees } from '../world/employees'
import { isNew, type Sku } from '../world/goods'
import type { Shop } from '../world/shops'
import { applications } from './applications'
import { charge } from './gateway'
import { tillGoods } from './goods'
import { handovers } from './handovers'
import { createOrder, newBillCode, type Order } from './orders'
import { deliverySale, normalSale } from './saleTypes'
import { soldOut } from './soldOut'
import { counters, currencies, paymentMethods, shifts } from './tills'

const hour = 3_600_000
const day = 24 * hour
/** Midnight in the shops, so many days ago. */
const dayStart = (daysAgo: number) => Math.floor((Date.now() + 8 * hour) / day - daysAgo) * day - 8 * hour

/** The same dice at each start. */
function diceOf(seed: number) {
  let state = seed
  const roll = (sides: number) => {
    state = (state * 48_271) % 2_147_483_647
    return state % sides
  }
  return { roll, one: <T>(of: readonly T[]) => of[roll(of.length)] }
}

type Person = Pick<ReturnType<typeof employees>[number], 'id' | 'employeeName'>
type Method = Pick<(typeof paymentMethods)[number], 'id' | 'payTypeid' | 'paymentName' | 'currencyId' | 'currencyName'>
const methodOf = (name: string): Method => paymentMethods.find(({ paymentName }) => paymentName === name)!

interface Sale {
  shop: Shop
  at: number
  pieces: [Sku, number][]
  method: Method
  seller: Person
  member?: Fields
  /** What he pays of the regular price. */
  discount?: number
  remark?: string
  /** The shop has sent for it, and posts it. */
  isDelivery?: boolean
}

/** What a buyer hands over in notes, and what he gets back in the shop's own money. */
function handedOver({ currencyId }: Method, due: number) {
  const { fixExrateValue } = currencies.find(({ id }) => id === currencyId)!
  const note = currencyId === currencies[0].id ? 50 : 10
  const payNum = Math.ceil(due / fixExrateValue / note) * note
  const changeBaseCurrency = money(payNum * fixExrateValue - due)
  return {
    payNum,
    payRate: fixExrateValue,
    changeBaseCurrency,
    changeSettlementCurrency: money(changeBaseCurrency / fixExrateValue),
  }
}

const wallets: Record<number, string> = { 2: '280000000000000001', 3: '130000000000000001' }

/** The payments of what is due. A wallet's is at the gateway too, so that it can go back there; cash is paid without the smallest cents. */
function paidBy(world: World, method: Method, due: number): Fields[] {
  const { id: paymentId, payTypeid: payTypeId, paymentName, currencyId, currencyName } = method
  const line = {
    seq: 1,
    payTypeId,
    paymentId,
    paymentName,
    currencyId,
    currencyName,
    amount: due,
    moneyShow: due,
    payNum: due,
    payRate: 1,
    currencyOperator: '*',
    out_trade_no: '',
  }
  if (payTypeId === 0) {
    const cents = money((Math.round(due * 100) % 10) / 100)
    const amount = money(due - cents)
    const cash = { ...line, amount, moneyShow: amount, ...handedOver(method, amount) }
    return cents
      ? [cash, { ...line, seq: 2, paymentId: '', paymentName: '抹零', amount: cents, moneyShow: cents, payNum: cents }]
      : [cash]
  }
  const trade = wallets[payTypeId] ? charge(world, wallets[payTypeId], Math.round(due * 100)) : ''
  return [
    {
      ...line,
      out_trade_no: typeof trade === 'string' ? '' : trade.number,
      ...(payTypeId === 11 && { balanceNumber: 'LPK1001', storedValueRespondCode: '' }),
    },
  ]
}

/** Sells as the till does. The goods had come the same morning, so that the shop has today what it has. */
function sell(
  world: World,
  { shop, at, pieces, method, seller, member, discount = 1, remark = '', isDelivery }: Sale,
): Order {
  const time = new Date(at)
  const shift = (at + 8 * hour) % day < 15 * hour ? shifts[0] : shifts[1]
  const counter = counters(world).find(({ shopID, isDefault }) => shopID === shop.id && isDefault === at < dayStart(0))!
  const detailList = pieces.map(([sku, qty], index) => ({
    ...tillGoods(sku),
    seq: index + 1,
    saleTypeID: normalSale,
    qty,
    payPrice: money(sku.retailPrice * discount),
    payamount: money(sku.retailPrice * discount * qty),
    employeeId: seller.id,
    employeeName: seller.employeeName,
  }))
  const payamount = total(detailList, 'payamount')
  stock(world).apply(
    pieces
      .filter(([sku]) => !sku.serviceProductEnabled)
      .map(([{ skuId }, qty]) => ({ stockId: shop.stockId, skuId, batchNo: '', qty, codes: [] })),
    deliveredTo(shop.stockId, at),
  )
  const sdPosOrderInputDto = {
    billCode: newBillCode(world, time),
    billDate: time.toISOString(),
    saleTypeId: isDelivery ? deliverySale : normalSale,
    ouID: world.group.ouId,
    shopID: shop.id,
    shopName: shop.shopName,
    stockID: shop.stockId,
    counterID: counter.id,
    employeeID: seller.id,
    employeeName: seller.employeeName,
    cashierID: seller.id,
    posShiftId: shift.id,
    classCode: shift.classCode,
    remark,
    smallTicketNo: '',
    ...(member && { memberName: member.memberName, memberMobile: member.mobile, mbCardCode: member.cardCode }),
    qty: total(detailList, 'qty'),
    totalAmount: payamount,
    payamount,
    actualPayamount: payamount,
    detailList,
    scPayList: paidBy(world, method, payamount),
    ...(isDelivery &&
      member && {
        consigneeList: [
          {
            consignee: member.memberName,
            consigneePhone: member.mobile,
            completeAddress: '浙江省杭州市西湖区文三路 18 号',
          },
        ],
      }),
  }
  return createOrder(world, { userName: seller.employeeName }, { sdPosOrderInputDto }, time)
}

/** The next day a piece of an order comes back, for cash. The central warehouse takes it. */
function takeBack(world: World, sold: Order) {
  const [line] = sold.detailList
  const [payment] = sold.scPayList
  const time = new Date(Date.parse(sold.billDate) + day)
  const payamount = -line.payPrice
  createOrder(
    world,
    { userName: String(sold.employeeName) },
    {
      sdPosOrderInputDto: {
        ...sold,
        id: undefined,
        billCode: newBillCode(world, time),
        billDate: time.toISOString(),
        saleTypeId: 5,
        qty: -1,
        totalAmount: payamount,
        payamount,
        actualPayamount: payamount,
        remark: '尺码不合适',
        detailList: [{ ...line, qty: -1, payamount, saleTypeID: 5, sourceBillNo: sold.billCode, sourceSeq: line.seq }],
        scPayList: [
          {
            ...payment,
            amount: payamount,
            moneyShow: payamount,
            payNum: payamount,
            changeBaseCurrency: 0,
            changeSettlementCurrency: 0,
            ofReturn: true,
            sourceSeq: payment.seq,
          },
        ],
      },
    },
    time,
  )
  stock(world).apply([{ stockId: Number(sold.stockID), skuId: line.skuId, batchNo: '', qty: -1, codes: [] }], {
    by: { billCode: `TC${time.getTime()}`, kind: 'purchaseStockOut' },
    at: time.getTime(),
  })
}

const leftLastYear: Person = { id: 1099, employeeName: '郑伟（已离职）' }
const formerMethod: Method = {
  id: 899,
  payTypeid: 12,
  paymentName: '旧版购物卡',
  currencyId: 1,
  currencyName: '人民币',
}

/** Last night each shift was handed over: today's takings are the first that nobody has counted. */
function handOverLastNight(world: World) {
  const at = new Date(dayStart(0) - hour).toISOString()
  for (const shop of world.shops)
    for (const shift of shifts) {
      const counter = counters(world).find(({ shopID }) => shopID === shop.id)!
      handovers(world).push({
        id: next(world, 'handover', 1),
        billCode: billCode(world, 'JB', new Date(at)),
        ouId: world.group.ouId,
        shopId: shop.id,
        shopName: shop.shopName,
        classId: shift.id,
        className: shift.className,
        cashierName: '李敏',
        status: 1,
        saleDate: at,
        createdTime: at,
        signatureContent: '',
        sdPosShiftHandoverPaymentDtlDtos: [],
        sdPosShiftHandoverCashierDtos: [],
        sdPosShiftHandoverCounterDtos: [{ counterId: counter.id, counterName: counter.counterName }],
        sdPosShiftHandoverStockDtos: [],
      })
    }
}

/** So far back the tills know what they sold. */
export const pastDays = 14

/**
 * Two weeks of sales in all shops, and a few older ones: whoever sold then has left, the goods are no longer on sale,
 * and one can't pay like that any more. Today others have sold at the second till, until now.
 */
export function makePastSales(world: World) {
  handOverLastNight(world)
  const { roll, one } = diceOf(20)
  const plain = catalogue(world).skus.filter(
    (sku) =>
      !sku.uniqueMgt &&
      !sku.lotMgt &&
      !sku.isCombine &&
      !soldOut(world).has(sku.productId) &&
      !isNew(sku) &&
      sku.skuId < 100_000,
  )
  const onSale = plain.filter(({ status }) => status)
  const ended = plain.find(({ status }) => !status)!
  const [regular, second, third] = members(world)
  const ways = ['现金', '现金', '支付宝', '支付宝', '微信', '微信', '微信', '银行卡'].map(methodOf)
  const [main, , port] = world.shops

  const old = { shop: main, seller: leftLastYear, method: formerMethod }
  sell(world, {
    ...old,
    at: dayStart(100) + 11 * hour,
    pieces: [
      [ended, 1],
      [onSale[0], 1],
    ],
  })
  const refused = sell(world, { ...old, at: dayStart(45) + 16 * hour, pieces: [[ended, 2]], member: second })
  applications(world).set(refused.id, {
    id: 0,
    orderId: refused.id,
    clerkId: 1002,
    createdBy: '李敏',
    createdTime: new Date(dayStart(3) + 10 * hour).toISOString(),
    status: 3,
  })

  takeBack(
    world,
    sell(world, {
      shop: main,
      at: dayStart(9) + 12 * hour,
      pieces: [[onSale[5], 2]],
      method: methodOf('现金'),
      seller: { id: 1002, employeeName: '李敏' },
    }),
  )

  for (let daysAgo = pastDays; daysAgo >= 0; daysAgo--) {
    for (const shop of world.shops) {
      const sellers = employees(world).filter(
        ({ id, typeIds, shopIds }) =>
          typeIds.includes(8) &&
          shopIds.includes(shop.id) &&
          // Who can sign in and open a till finds it empty.
          !(daysAgo === 0 && typeIds.includes(3) && world.accounts.some(({ employeeId }) => employeeId === id)),
      )
      const count = 5 + roll(5)
      for (let sale = 0; sale < count; sale++) {
        const at = dayStart(daysAgo) + 10 * hour + Math.floor(((sale + roll(100) / 100) / count) * 11 * hour)
        if (at > Date.now()) break
        const pieces = Array.from({ length: 1 + roll(3) }, (): [Sku, number] => [one(onSale), roll(5) ? 1 : 2])
        const isTourist = shop === port && roll(6) === 0
        sell(world, {
          shop,
          at,
          pieces,
          seller: one(sellers),
          method: isTourist ? methodOf('美元现金') : one(ways),
          member: roll(9) ? undefined : second,
        })
      }
    }
    // One customer pays cents that no coin has, another with a gift card.
    if (daysAgo === 5) {
      const seller = { id: 1002, employeeName: '李敏' }
      sell(world, {
        shop: main,
        at: dayStart(5) + 19 * hour,
        pieces: [
          [onSale[1], 1],
          [onSale[4], 2],
        ],
        method: methodOf('现金'),
        seller,
        discount: 0.88,
        remark: '抹零',
      })
      sell(world, {
        shop: main,
        at: dayStart(5) + 20 * hour,
        pieces: [[onSale[1], 2]],
        method: methodOf('礼品卡'),
        seller,
        remark: '礼品卡',
      })
    }
    // A regular customer has bought three of a kind, and isn't sure of them.
    if (daysAgo === 6)
      sell(world, {
        shop: main,
        at: dayStart(6) + 18 * hour,
        pieces: [[onSale[3], 3]],
        method: methodOf('支付宝'),
        seller: { id: 1002, employeeName: '李敏' },
        member: regular,
        remark: '送人，可能要换',
      })
    // The shop had none of these: they came from elsewhere, and went to her by post.
    if (daysAgo === 4)
      sell(world, {
        shop: main,
        at: dayStart(4) + 17 * hour,
        pieces: [[onSale[7], 1]],
        method: methodOf('微信'),
        seller: { id: 1002, employeeName: '李敏' },
        member: third,
        remark: '缺货，快递',
        isDelivery: true,
      })
  }
}
