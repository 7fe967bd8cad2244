import { balances } from '../../server/sandbox/memberSystem/cards'
import { holds as heldOrders } from '../../server/sandbox/till/holds'
import { orders } from '../../server/sandbox/till/orders'
import type { World } from '../../server/sandbox/world'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { atTill, bagOf, fetches, holds, more, proves, settles, takesCash } from './cashier'
import { ifPossible, NotNow } from './hands'
import type { Person } from './person'
import { tillDay } from './till'
import { mostly, often, type Step } from './walk'

const [shirt, cardigan, linen, bag, socks] = [1001, 1004, 1006, 1020, 1022]
const products = [shirt, cardigan, linen, bag, socks]

const asksForPrices = (url: URL) => url.pathname.endsWith('/SalesPromotion/GetActBalance')

async function usesCard(who: Person, code: string) {
  await who.tap(/^礼品卡/)
  await who.type(code, '.sheet input')
  await who.tap('查询')
  await who.tap('确定', '.sheet button')
}

/** What a customer brings to the payment. */
const brings: Step[] = [
  async (who) => {
    await who.tap('商场券')
    await who.type(who.dice.pick(['SC1001', 'SC1002', 'SC1003']), '[data-route$=Voucher] [type=search]')
    await who.tap('查询')
    await who.tap('确认')
  },
  async (who) => {
    await who.tap('粉丝优惠券')
    await who.type(who.dice.pick(['FS1001', 'FS1002', 'FS1004']), '.sheet input')
    await who.tap('确定', '.sheet button')
  },
  (who) => usesCard(who, 'LPK1003'),
]

async function pays(who: Person) {
  await ifPossible(takesCash(who))
  await who.tap(/^完成(收款|退款)$/)
  await ifPossible(who.tap('确定', '[data-route$=paymentResults] button'))
}

/** A sold order, opened to return some of it. */
async function opensSold(who: Person, billCode = '') {
  // A return can only begin with an empty cart.
  if (await who.sees('.cart-line')) throw new NotNow()
  await more('订单查询')(who)
  await who.tap(new RegExp(billCode), '.order-card')
}

async function returnsSome(who: Person) {
  await who.tap(undefined, '.sold-tick[aria-checked=false]')
  await who.tap('退换货')
  await ifPossible(who.tap('关闭'))
}

/** Orders that a card for one use has paid for, and of which the customer has several lines. */
const paidByCard = (world: World) =>
  orders(world).filter(
    ({ billCode, detailList, scPayList }) =>
      scPayList.some(({ isOneOff, amount }) => isOneOff && amount > 0) &&
      detailList.filter(({ qty }) => qty > 0).length > 1 &&
      !orders(world).some((later) => later.detailList.some(({ sourceBillNo }) => sourceBillNo === billCode)),
  )

const steps = (world: World): Record<string, Step> => {
  // Orders held since yesterday could only be sold once.
  heldOrders(world).length = 0
  // Cards for one use pay for a part of a sale, or are worth more than all of it.
  for (const balance of [30, 120, 400])
    balances(world).push({ code: `LPK2${balance}`, name: `一次性礼品卡 ${balance} 元`, balance, isDisposable: true })
  // Where each sale has a bag anyway, a second one would be too many.
  const bagToo = bagOf(world)
  const wanted = bagToo ? products.filter((id) => id !== bag) : products
  const sizesOf = (productId: number) => catalogue(world).skus.filter((sku) => sku.productId === productId)
  const uses: Step = async (who) => {
    await who.tap('优惠', '.member-benefits')
    if (who.dice.chance(0.25)) {
      await who.tap('积分', '[role=tab]')
      if (!(await ifPossible(who.tap(/^最多可用/)))) await who.type(100, '[aria-label=使用积分]')
    } else await who.tap(undefined, '.coupon')
    await who.tap('确定', '[data-route$=memberCoupons] .page-foot button')
    await ifPossible(who.tap('确定', '.dialog-mask button'))
    await ifPossible(proves(who, world))
    // A coupon that stands for goods has emptied the cart.
    if (!(await who.sees('.cart-line'))) await who.scan(sizesOf(shirt)[0].barcode)
    if (await ifPossible(who.tap(/还可选/))) await who.tap(undefined, '.goods-tile')
  }
  const serves = (who: Person, least = 1) =>
    atTill(who, async () => {
      if (await who.sees('.cart-line')) throw new NotNow()
      for (let left = who.dice.number(least, 3); left; left--) {
        await who.scan(sizesOf(who.dice.pick(wanted))[0].barcode)
        await ifPossible(who.tap(undefined, '.sheet .choices button'))
      }
      if (bagToo) await who.scan(bagToo)
      await who.tap('卡号/手机号登入')
      await who.type('VIP00001', '.sheet input')
      await who.tap('确定')
      await ifPossible(who.tap('关闭'))
    })
  return {
    'serves a member': mostly(async (who) => {
      await serves(who)
      if (who.dice.chance(0.8)) await uses(who)
    }),
    // Only goods that were sold can be returned.
    'sells to a member with benefits': mostly(async (who) => {
      await serves(who)
      if (who.dice.chance(0.7)) await uses(who)
      await settles(who)
      if (who.dice.chance(0.5)) await ifPossible(who.dice.pick(brings)(who))
      await pays(who)
    }),
    'uses a benefit': uses,
    'puts it aside and goes on with it': often(async (who) => {
      // Returns can't be put on hold.
      if (!(await who.sees('.cart-line')) || (await who.sees('.sale-kind'))) throw new NotNow()
      await holds(who)
      await fetches(who)
      await ifPossible(who.tap('关闭'))
    }),
    'goes to the payment': mostly((who) => settles(who)),
    'brings something that pays': often((who) => who.dice.pick(brings)(who)),
    'takes a voucher back': async (who) => {
      await who.tap('商场券')
      await who.tap(undefined, '.vouchers input')
      await who.tap('确认')
    },
    'keeps the benefits for another day': (who) => who.tap('不使用优惠'),
    // The service for promotions is slow, or doesn't answer.
    'changes what prices hang on, and nobody says them': async (who) => {
      if (!(await who.sees('.cart-line, .used-benefits'))) throw new NotNow()
      await who.meet(who.dice.pick(['the answer comes late', 'the request is lost']), asksForPrices)
      await who.tap(/^(不使用优惠|增加|减少)$/)
      await who.page.unroute(asksForPrices)
    },
    'pays in cash': mostly(pays),
    'brings a part of it back': mostly(async (who) => {
      await opensSold(who)
      await returnsSome(who)
      if (who.dice.chance(0.5)) await who.scan(who.dice.pick(sizesOf(who.dice.pick(wanted))).barcode)
    }),
    'wants another size': mostly(async (who) => {
      await opensSold(who)
      await ifPossible(who.tap('只换同款尺码', '[role=switch]'))
      await returnsSome(who)
      const [name = ''] = await who.read('.cart-line strong')
      const sizes = catalogue(world).skus.filter(({ productName }) => name.startsWith(productName))
      if (sizes.length) await who.scan(who.dice.pick(sizes).barcode)
    }),
    'sells for a card': mostly(async (who) => {
      const [card] = balances(world).filter(({ isDisposable, balance }) => isDisposable && balance)
      if (!card) throw new NotNow()
      await serves(who, 2)
      if (who.dice.chance(0.5)) await uses(who)
      await settles(who)
      await usesCard(who, card.code)
      if (who.dice.chance(0.3)) await ifPossible(who.dice.pick(brings)(who))
      await pays(who)
    }),
    'brings back a part of what a card has paid': mostly(async (who) => {
      const [order] = paidByCard(world)
      if (!order) throw new NotNow()
      await opensSold(who, order.billCode)
      await returnsSome(who)
    }),
    'takes goods back': (who) => opensSold(who),
    'returns it': (who) => who.tap('退换货'),
    // Everything held for a customer would expire.
    'an hour passes': () => Promise.reject(new NotNow()),
  }
}

/** Customers have a coupon, points, a voucher or a card, and bring back a part of their goods. */
export const benefits = tillDay({ productIds: products, steps })
