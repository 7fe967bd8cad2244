import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { startPrintService } from '../../server/sandbox/printService'
import { kitchenRule } from '../../server/sandbox/rules/kitchen'
import { stockPages } from '../../server/sandbox/rules/stockPages'
import { stockRules } from '../../server/sandbox/rules/stock'
import {
  saleDifferences,
  isPricedAtPayment,
  tillRules,
  usesBenefits,
  type ShownSale,
} from '../../server/sandbox/rules/till'
import { drinks } from '../../server/sandbox/till/papers'
import { catalogue } from '../../server/sandbox/world/catalogue'
import type { Printer } from '../../server/sandbox/printers/printers'
import type { World } from '../../server/sandbox/world'
import type { Sku } from '../../server/sandbox/world/goods'
import { phone, plainGoods } from '../journeys/shop'
import {
  atTill,
  bagOf,
  cashierPage,
  deliver,
  fetches,
  holds,
  more,
  namesSeller,
  proves,
  settles,
  takesCash,
} from './cashier'
import { ifPossible, NotNow } from './hands'
import { Person } from './person'
import { often, pass, seldom, type Step, type Walk } from './walk'

const number = (text = '') => Number(text.replace(/[^-\d.]/g, ''))

/** The cart as the cashier reads it. */
async function readCart(
  page: Person['page'],
): Promise<{ cart: ShownSale } & Pick<Seen, 'usesBenefits' | 'lacksPrices'>> {
  const { lines, sum, pieces, member, ...rest } = await page.evaluate(() => {
    const seen = (css: string, within: Element | Document = document) =>
      [...within.querySelectorAll<HTMLElement>(css)].filter((element) => element.checkVisibility())
    const text = (css: string, within?: Element) => seen(css, within)[0]?.innerText ?? ''
    return {
      lines: seen('.cart-line').map((line) => ({
        name: line.querySelector('strong')!.childNodes[0].textContent!.trim(),
        qty: text('.cart-line-qty .num', line),
        amount: text('.cart-line-goods > b', line),
      })),
      sum: text('.cart-sum > .money'),
      pieces: text('.cart-sum .faint').split('·')[0],
      member: text('.member-who.known b'),
      usesBenefits: /券|积分/.test(text('.member-benefits')),
      lacksPrices: text('button.failed').includes('活动价没有算出'),
    }
  })
  const cart = {
    lines: lines.map(({ name, qty, amount }) => ({ name, qty: number(qty), amount: number(amount) })),
    pieces: number(pieces),
    amount: number(sum),
    member,
  }
  return { cart, ...rest }
}

interface Day {
  /** The products that are scanned. By default, some of all goods. */
  productIds?: number[]
  steps?: (world: World) => Record<string, Step>
  /** The number of tills, each with a cashier: they share goods, held orders and customers. */
  tills?: 1 | 2
}

/** What a cashier has seen of their own cart. */
interface Seen {
  cart?: ShownSale
  day?: string
  usesBenefits?: boolean
  /** The customer has decided to keep coupons and points. */
  keepsBenefits?: boolean
  /** The till has said that it doesn't know the prices of promotions, and asks for them before money is taken. */
  lacksPrices?: boolean
  /** Whether nobody is served, so that nothing may be held for this till. */
  isFree?: boolean
  /** The held order that the last sale came from. */
  held?: unknown
  restarts: number
  /** What must be there again after a restart. */
  left?: ShownSale
  /** The order that the screen names. */
  sold?: string
}
/** Without gifts, which go with their coupon: a restart may release it. */
const piecesOf = ({ lines }: ShownSale) =>
  lines.flatMap(({ name, qty, amount }) => (amount ? [`${name} ×${qty}`] : [])).join(', ')

/** From the launcher to the cart, at the cashier's own till. */
async function openTill(who: Person) {
  if (who.place() === 'pages/home/home') await who.tap('POS收银')
  if (who.place() === 'pages/mobilePOS/login/login') {
    await who.tap(/收银台/, '.cell')
    await who.tap(new RegExp(`^${who.name}`))
    // After a handover neither its cashier nor its shift is offered again.
    for (const open of [/^收银员.*请选择/, /^班次.*请选择/])
      await ifPossible(who.tap(open, '.cell').then(() => who.tap(undefined, '.sheet .choices button')))
  }
  await who.tap('开始收银')
  await ifPossible(namesSeller(who))
}

/** What cashiers do all day. */
const steps = (world: World, goods: Sku[], cashiers: Person[], bag = bagOf(world)): Record<string, Step> => ({
  'opens the till': often(openTill),
  'says who sells': often(namesSeller),
  scans: often((who) => atTill(who, () => who.scan(who.dice.pick(goods).barcode))),
  'scans two of a kind': (who) => atTill(who, () => who.scan(...Array<string>(2).fill(who.dice.pick(goods).barcode))),
  'types a quantity': async (who) => {
    await who.tap(/^数量 \d/)
    await who.type(who.dice.number(1, 9))
    await who.tap('确定')
  },
  'types a price': seldom(async (who) => {
    await who.tap(/^改价/)
    await who.key(who.dice.pick(['99.9', '66', '0.01', '120.55']))
  }),
  'one more': (who) => who.tap('增加'),
  'one less': (who) => who.tap('减少'),
  'deletes a line': seldom((who) => who.tap('删除', '.cart-line-delete')),
  holds: (who) => holds(who),
  'fetches an order': (who) => fetches(who),
  'gives up the cart': seldom(more('清空商品')),
  'knows the customer': async (who) => {
    await who.tap('卡号/手机号登入')
    await who.type(who.dice.pick(['VIP00001', 'VIP00002', '13900000003']), '.sheet input')
    await who.tap('确定')
  },
  'lets the customer go': seldom(async (who) => {
    await who.tap(undefined, '.member-who.known')
    await who.tap('移除会员')
  }),
  'an hour passes': seldom(async (who) => {
    if (who.place() === 'pages/home/home') throw new NotNow()
    await pass(cashiers, 1)
  }),
  settles: often((who) => settles(who)),
  ...(bag && {
    'takes a bag': often((who) =>
      atTill(who, async () => {
        const lines = await who.read('.cart-line')
        const { productName } = catalogue(world).withCode(bag)!
        if (!lines.length || lines.some((line) => line.includes(productName))) throw new NotNow()
        await who.scan(bag)
      }),
    ),
  }),
  'takes cash': takesCash,
  'takes a note': async (who) => {
    await who.tap(/^现金/)
    await who.key(who.dice.pick(['50', '100', '500', '1000', '20.5']))
  },
  'lets a wallet pay': async (who) => {
    const wallet = await who.tap(/^(支付宝|微信|聚合支付)/)
    // Where the chain allows it, the buyer's phone is proof enough.
    if (who.dice.chance(0.3) && (await ifPossible(who.tap('手工录入')))) return who.tap('确定', '.sheet button')
    // The code's last digit decides what the buyer does next.
    return who.show(`${wallet.startsWith('微信') ? 13 : 28}${String(who.dice.number(1e9, 9e9)).padStart(16, '0')}`)
  },
  'takes a gift card': seldom(async (who) => {
    await who.tap(/^礼品卡/)
    await who.type(who.dice.pick(['LPK1001', 'LPK1003', 'LPK1004']), '.sheet input')
    await who.tap('查询')
    await who.tap('确定', '.sheet button')
  }),
  'looks at the benefits': often((who) => who.tap(undefined, '.member-benefits')),
  'chooses a coupon': (who) => who.tap(undefined, '.coupon'),
  'uses points': async (who) => {
    await who.tap('积分', '[role=tab]')
    await who.type(who.dice.number(1, 20) * 100, '[aria-label=使用积分]')
  },
  'uses these benefits': (who) => who.tap('确定', '[data-route$=memberCoupons] .page-foot button'),
  'proves who it is': often((who) => proves(who, world)),
  'takes a payment back': seldom((who) => who.tap(/^删除 /)),
  finishes: often((who) => who.tap(/^完成(收款|退款)$/)),
  'goes on after a refund': (who) => who.tap('确定', '[data-route$=paymentResults] button'),
  'begins to hand over': seldom(more('交班')),
  'hands over': often(async (who) => {
    await who.tap(/^(签名交班|提交交班)$/)
    await who.draw('.signature canvas')
    await who.tap('完成交班')
  }),
  'takes goods back': seldom(async (who) => {
    await more('订单查询')(who)
    await who.tap(undefined, '.order-card')
  }),
  'ticks what comes back': often((who) => who.tap(undefined, '.sold-tick[aria-checked=false]')),
  'returns it': often((who) => who.tap('退换货')),
  'has second thoughts about a return': seldom((who) => who.tap('放弃退换', '.sale-kind button')),
})

/**
 * Watches each cashier's cart: it is sold and held as it was shown, it is there again after a restart, and the next customer
 * begins with an empty one.
 */
function watchCarts(world: World, cashiers: Person[]) {
  const rules = tillRules(world, { others: cashiers.length > 1 })
  const seen = new Map(cashiers.map((who): [Person, Seen] => [who, { restarts: 0 }]))
  for (const [who, own] of seen)
    who.onRequest = (request) => {
      if (request.url().endsWith('/SdPosOrder/Create')) own.held = request.postDataJSON()?.sdPosOrderInputDto?.id
    }
  const heldNow = () => new Map(rules.waiting().map((hold) => [JSON.stringify(hold), hold]))
  let known = 0
  let waiting = heldNow()
  /** The orders for which a cashier has read that money must still be given back. */
  const named = new Set<string>()

  /** What differs between the cart and what has become of it since the last step: an order, or a held one. */
  function takeNew(who: Person, own: Seen) {
    const faults: string[] = []
    const made = rules.made()
    const fresh = made.slice(known)
    known = made.length
    if (fresh.length > 1) faults.push(`${fresh.length} orders of one sale`)
    // Nobody has looked at the cart since it was changed.
    const cart = who.wentOn || own.lacksPrices || who.scanned.length ? undefined : own.cart
    const isDearer = own.keepsBenefits && fresh[0] && !usesBenefits(fresh[0])
    if (fresh.length && cart && !isDearer && !isPricedAtPayment(world, fresh[0]))
      faults.push(...saleDifferences(world, cart, fresh[0]))
    const holds = heldNow()
    // Coupons and points aren't put on hold with the goods, which then cost more.
    for (const [text, hold] of holds)
      if (!waiting.has(text) && cart && !own.usesBenefits) faults.push(...saleDifferences(world, cart, hold))
    const isHeld = holds.size > waiting.size
    waiting = holds
    if (fresh.length) faults.push(...rules.stillWaits(own.held))
    own.sold = fresh[0]?.billCode ?? own.sold
    return { faults, isSold: fresh.length > 0, isHeld }
  }

  return async function faultsOf(who: Person): Promise<string[]> {
    const own = seen.get(who)!
    const tapped = who.tapped.splice(0)
    own.keepsBenefits ||= tapped.some((text) => text.startsWith('不使用'))
    const { faults, isSold, isHeld } = takeNew(who, own)
    const day = new Date().toDateString()
    // An unpaid cart ends with its sign-in.
    const { askedWho } = who.device
    if (askedWho) own.left = undefined
    // Nobody comes back for the goods of yesterday.
    if (who.restarts > own.restarts && !askedWho) own.left = own.day === day ? own.cart : undefined
    // Leaving the till gives up the cart.
    else if (who.place() === 'pages/home/home' && !own.left) own.cart = undefined
    own.restarts = who.restarts
    if (isSold || isHeld) own.cart = own.left = own.keepsBenefits = undefined
    // Nobody has seen what was added while the till wasn't on the screen, nor, after a late answer, what was in the cart.
    if (who.scanned.splice(0).length || who.wentOn) own.cart = own.left = undefined
    // A dialog on another page may also delete the goods.
    const asked = own.left ? await who.read('.dialog-mask') : []
    if ([...tapped, ...asked].some((text) => text.includes('清空'))) own.left = undefined
    const told = (await who.read('.last-sale, .payment-result')).join()
    if (own.sold && /未确认退款|退款失败|没有付款单号/.test(told)) named.add(own.sold)
    own.isFree = false
    if (who.place() === cashierPage && (await who.sees('.cart-sum'))) {
      const { cart, ...rest } = await readCart(who.page)
      Object.assign(own, { cart, day, ...rest, isFree: !cart.lines.length && !cart.member })
      // After a late answer, these goods may be the next customer's own.
      if (isSold && !own.isFree && !who.wentOn) faults.push('the next sale begins with what the last customer had')
      // Goods that come back have begun another sale.
      const isReturn = !own.left?.lines.length && cart.lines.some(({ qty }) => qty < 0)
      if (own.left && !isReturn && piecesOf(own.left) !== piecesOf(cart))
        faults.push(`after the restart the cart has "${piecesOf(cart)}", not "${piecesOf(own.left)}"`)
      own.left = undefined
      if ([...seen.values()].every(({ isFree }) => isFree))
        faults.push(
          ...rules.held(),
          ...rules
            .owed()
            .filter(({ billCodes }) => !billCodes.some((code) => named.has(code)))
            .map(({ debt }) => `${debt} has not gone back, and nobody was told`),
        )
    }
    return [...faults, ...rules.faults()]
  }
}

let printer: ReturnType<typeof startPrintService> | undefined
/** All tills share one printer. */
async function startPrinter() {
  if (printer) return
  printer = startPrintService(0)
  await once(printer, 'listening')
  process.env.PRINT_PORT = String((printer.address() as AddressInfo).port)
}

/** Checks the kitchen's papers once none is on its way there, and none waits to be printed again. */
function watchKitchen(world: World, cashiers: Person[]) {
  const unmade = kitchenRule(world, async () => {
    const printers = (await (await fetch(`http://localhost:${process.env.PRINT_PORT}/printers`)).json()) as Printer[]
    return printers.find(({ id }) => id === '192.168.1.61')!.sheets
  })
  let [looks, isGivenUp] = [0, false]
  return async () => {
    isGivenUp ||= cashiers.some(({ tapped }) => tapped.includes('不打了'))
    const faults = isGivenUp ? [] : await unmade()
    const waits = async (who: Person) =>
      !!who.offlineUntil || who.place() !== cashierPage || (await who.sees('.failed-papers'))
    looks = faults.length && !(await Promise.all(cashiers.map(waits))).includes(true) ? looks + 1 : 0
    return looks > 3 ? faults : []
  }
}

const drinkOf = (world: World) => catalogue(world).skus.find(({ productId }) => productId === drinks(world)[0])!

/** Goods of these products, or some of all and a drink, that sell without a question. */
function goodsOf(world: World, productIds?: number[]) {
  const plain = plainGoods(world)
  return (
    productIds?.map((id) => plain.find(({ productId }) => productId === id)!) ?? [
      ...plain.filter((_, index) => index % Math.ceil(plain.length / 6) === 0),
      drinkOf(world),
    ]
  )
}

/** Cashiers, a day long. */
export const tillDay = ({ productIds, steps: others, tills = 1 }: Day = {}): Walk => ({
  async begin({ address, world }) {
    await startPrinter()
    const cashiers = await Promise.all(
      ['1 号收银台', '2 号收银台'].slice(0, tills).map((name) => Person.arrive(address, 'manager', phone, { name })),
    )
    for (const who of cashiers) {
      await who.calm()
      await openTill(who)
    }
    const goods = goodsOf(world, productIds)
    deliver(world)
    // Missing data is created before the rules look at the world.
    const own = others?.(world)
    const [cartFaults, codeFaults, pageFaults] = [watchCarts(world, cashiers), stockRules(world, []), stockPages(world)]
    const kitchenFaults = watchKitchen(world, cashiers)
    return {
      people: cashiers,
      steps: { ...steps(world, goods, cashiers), ...own },
      faults: async (who) => [...(await kitchenFaults()), ...(await cartFaults(who)), ...codeFaults(), ...pageFaults()],
    }
  },
})
export const till = tillDay()
/** The second cashier may go on with a sale that the first has put on hold, and both may take the same one. */
export const tills = tillDay({
  tills: 2,
  steps: (world) => ({
    holds: often((who) => holds(who)),
    'fetches an order': often((who) => fetches(who)),
    // The kitchen begins on it while it is on hold, and has the rest to make once it is paid.
    'sells drinks': often((who) =>
      atTill(who, async () => {
        const { barcode } = drinkOf(world)
        await who.scan(barcode)
        if (who.dice.chance(0.5)) {
          await holds(who)
          await fetches(who)
          if (who.dice.chance(0.5)) await who.scan(barcode)
        }
        await settles(who)
        await takesCash(who)
        // A wallet that pays all ends the sale by itself.
        await ifPossible(who.tap('完成收款'))
      }),
    ),
  }),
})
