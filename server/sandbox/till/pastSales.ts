import { billCode, next } from '../engine/bills'
import { members } from '../memberSystem/people'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { hour } from '../world/clock'
import { employees } from '../world/employees'
import { isNew, type Sku } from '../world/goods'
import type { Shop } from '../world/shops'
import { applications } from './returnApplications'
import { handovers } from './handovers'
import { dayStart, methodOf, sell, returnPiece, type Method, type PastSale, type Seller } from './pastSale'
import { restsByProduct } from './soldOut'
import { counters, shifts } from './tills'

/** Random numbers that are the same at each start. */
function diceOf(seed: number) {
  let state = seed
  const roll = (sides: number) => {
    state = (state * 48_271) % 2_147_483_647
    return state % sides
  }
  return { roll, one: <T>(of: readonly T[]) => of[roll(of.length)] }
}

const leftLastYear: Seller = { id: 1099, employeeName: '郑伟（已离职）' }
const formerMethod: Method = {
  id: 899,
  payTypeid: 12,
  paymentName: '旧版购物卡',
  currencyId: 1,
  currencyName: '人民币',
}

/** Hands over each shift of last night, so that only today's sales are open. */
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

/** How many days of sales the tills have at the start. */
export const pastDays = 14

const clerk: Seller = { id: 1002, employeeName: '李敏' }

interface SpecialSale extends Pick<PastSale, 'discount' | 'remark' | 'isDelivery'> {
  daysAgo: number
  hour: number
  /** The goods, by their position among those on sale. */
  pieces: [article: number, qty: number][]
  method: string
  /** The member, by position in the list of members. */
  member?: number
}
/** Sales of the first shop that show something special. */
const specialSales: SpecialSale[] = [
  // A customer pays cents that no coin has, and one pays with a gift card.
  {
    daysAgo: 5,
    hour: 19,
    pieces: [
      [1, 1],
      [4, 2],
    ],
    method: '现金',
    discount: 0.88,
    remark: '抹零',
  },
  { daysAgo: 5, hour: 20, pieces: [[1, 2]], method: '礼品卡', remark: '礼品卡' },
  // A regular customer has bought three of a kind, and may exchange them.
  { daysAgo: 6, hour: 18, pieces: [[3, 3]], method: '支付宝', member: 0, remark: '送人，可能要换' },
  // The shop had none of these goods, so another shop sent them by post.
  { daysAgo: 4, hour: 17, pieces: [[7, 1]], method: '商城微信', member: 2, remark: '缺货，快递', isDelivery: true },
]

/** Goods that are sold piece by piece, without codes, batches or sets. */
const plainGoods = (world: World) =>
  catalogue(world).skus.filter(
    (sku) =>
      !sku.uniqueMgt &&
      !sku.lotMgt &&
      !sku.isCombine &&
      !restsByProduct(world).has(sku.productId) &&
      !isNew(sku) &&
      sku.skuId < 100_000,
  )

/** Old sales, whose seller has left, whose goods are no longer on sale, and whose payment method no longer exists. */
function sellOldGoods(world: World, skuOnSale: Sku, endedSku: Sku) {
  const commonFields = { shop: world.shops[0], seller: leftLastYear, method: formerMethod }
  sell(world, {
    ...commonFields,
    at: dayStart(100) + 11 * hour,
    pieces: [
      [endedSku, 1],
      [skuOnSale, 1],
    ],
  })
  const member = members(world)[1]
  const order = sell(world, { ...commonFields, at: dayStart(45) + 16 * hour, pieces: [[endedSku, 2]], member })
  applications(world).set(order.id, {
    id: 0,
    orderId: order.id,
    clerkId: clerk.id,
    createdBy: clerk.employeeName,
    createdTime: new Date(dayStart(3) + 10 * hour).toISOString(),
    status: 3,
  })
}

/** The employees who sell in a shop. Today, cashiers who can sign in have no sales yet, so their till is empty. */
const sellersOf = (world: World, shop: Shop, daysAgo: number) =>
  employees(world).filter(
    ({ id, typeIds, shopIds }) =>
      typeIds.includes(8) &&
      shopIds.includes(shop.id) &&
      !(daysAgo === 0 && typeIds.includes(3) && world.accounts.some(({ employeeId }) => employeeId === id)),
  )

const usualMethods = ['现金', '现金', '支付宝', '支付宝', '微信', '微信', '微信', '银行卡'].map(methodOf)

/** An ordinary day of a shop, up to now. */
function sellAllDay(
  world: World,
  shop: Shop,
  daysAgo: number,
  onSale: Sku[],
  { roll, one: pickOne }: ReturnType<typeof diceOf>,
) {
  const sellers = sellersOf(world, shop, daysAgo)
  if (!sellers.length) return
  const count = 5 + roll(5)
  for (let sale = 0; sale < count; sale++) {
    const at = dayStart(daysAgo) + 10 * hour + Math.floor(((sale + roll(100) / 100) / count) * 11 * hour)
    if (at > Date.now()) break
    const pieces = Array.from({ length: 1 + roll(3) }, (): [Sku, number] => [pickOne(onSale), roll(5) ? 1 : 2])
    const isTourist = shop === world.shops[2] && roll(6) === 0
    sell(world, {
      shop,
      at,
      pieces,
      seller: pickOne(sellers),
      method: isTourist ? methodOf('美元现金') : pickOne(usualMethods),
      member: roll(9) ? undefined : members(world)[1],
    })
  }
}

/** Two weeks of sales in all shops, and a few older ones. Today others have sold at the second till. */
export function makePastSales(world: World) {
  handOverLastNight(world)
  const dice = diceOf(20)
  const plain = plainGoods(world)
  const onSale = plain.filter(({ status }) => status)
  const [shop] = world.shops
  sellOldGoods(
    world,
    onSale[0],
    plain.find(({ status }) => !status)!,
  )
  const returned = { shop, at: dayStart(9) + 12 * hour, pieces: [[onSale[5], 2]] as [Sku, number][] }
  returnPiece(world, sell(world, { ...returned, method: methodOf('现金'), seller: clerk }))

  for (let daysAgo = pastDays; daysAgo >= 0; daysAgo--) {
    for (const each of world.shops) sellAllDay(world, each, daysAgo, onSale, dice)
    for (const special of specialSales.filter((sale) => sale.daysAgo === daysAgo))
      sell(world, {
        ...special,
        shop,
        at: dayStart(daysAgo) + special.hour * hour,
        pieces: special.pieces.map(([article, qty]) => [onSale[article], qty]),
        method: methodOf(special.method),
        seller: clerk,
        member: special.member === undefined ? undefined : members(world)[special.member],
      })
  }
}
