import { chargedOtherwise } from '../../server/sandbox/rules/prices'
import { holds as heldOrders } from '../../server/sandbox/till/holds'
import { orders, type Order } from '../../server/sandbox/till/orders'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { checkout } from '@/pos/sale/checkout'
import { posSale, sale } from '@/pos/sale/state'
import { state } from '@/store'
import { login } from '#test/till'
import { cashierPage, deliver, fetches, holds, settles, takesCash } from '../walks/cashier'
import { ifPossible, NotNow } from '../walks/hands'
import { Clerk } from './clerk'
import { sameInAnyOrder, type Job, type Result } from './pairs'
import { wishes } from './saleWishes'

/** Says yes to whatever is asked, and takes the first promotion. */
async function answers(who: Clerk) {
  const buttons = ['.dialog-mask button:last-of-type', '.sheet .choices button', '.sheet > header button']
  for (let isAsked = true; isAsked;) {
    isAsked = false
    for (const css of buttons) isAsked ||= (await ifPossible(who.tap(undefined, css))) !== undefined
  }
}

const job: Job = {
  async begin(chain) {
    const who = await Clerk.begin({
      route: cashierPage,
      chain,
      storage: { posLogin: { ...login, employeeTypeID: 1002 } },
      forget() {
        Object.assign(state, { salesman: null })
        Object.assign(sale, posSale())
        Object.assign(checkout, { payments: [], trades: [], order: undefined })
      },
    })
    // What waits since yesterday isn't this customer's.
    heldOrders(who.world).length = 0
    deliver(who.world)
    return who
  },
  wishes,
  detours: {
    'holds the order and fetches it': async (who) => {
      // Coupons and points don't wait with the goods.
      if (/券|积分/.test((await who.read('.member-benefits')).join())) throw new NotNow()
      await holds(who)
      await fetches(who)
    },
    'loads the page anew': async (who) => {
      // An empty till begins with its usual salesperson.
      if (!(await who.sees('.cart-line'))) throw new NotNow()
      await who.reload()
    },
    'gives up the payment': async (who) => {
      await settles(who)
      await who.tap('返回')
    },
  },
  async goOn(who) {
    await answers(who)
    while (who.place() !== cashierPage && (await ifPossible(who.tap('返回')))) await answers(who)
  },
  async result(who) {
    const [due = ''] = await who.read('.cart-sum > .money')
    // The first time the till may ask something.
    for (let tries = 3; tries && who.place() === cashierPage; tries--) {
      await ifPossible(settles(who))
      await answers(who)
    }
    await ifPossible(takesCash(who))
    await ifPossible(who.tap('完成收款'))
    const [order] = orders(who.world) as (Order | undefined)[]
    return { due, ...(order ? inWords(who, order) : { order: 'none' }) }
  },
}

/** What each article costs, and who has sold it. */
function inWords({ world }: Clerk, order: Order): Result {
  const { detailList, mbCardCode } = order
  const costs: Record<string, number> = {}
  const pieces: Record<string, number> = {}
  for (const { skuId, saleTypeID, employeeName, qty, payamount } of detailList) {
    const name = `${catalogue(world).sku(skuId).productName} ${saleTypeID} by ${employeeName}`
    costs[name] = (costs[name] ?? 0) + Number(payamount)
    pieces[`pieces of ${name}`] = (pieces[`pieces of ${name}`] ?? 0) + Number(qty)
  }
  return { member: mbCardCode, ...costs, ...pieces, faults: chargedOtherwise(world, [order]).join() }
}

sameInAnyOrder(job, [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12])
