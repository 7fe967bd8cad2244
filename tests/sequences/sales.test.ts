import { parameters } from '../../server/sandbox/engine/parameters'
import { chargedOtherwise } from '../../server/sandbox/rules/prices'
import { holds as heldOrders } from '../../server/sandbox/till/holds'
import { orders, type Order } from '../../server/sandbox/till/orders'
import { lineStep } from '../../server/sandbox/till/rounding'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { checkout } from '@/pos/sale/checkout'
import { newSale, sale } from '@/pos/sale/state'
import { state } from '@/store'
import { login } from '#test/till'
import { bagOf, cashierPage, deliver, fetches, holds, settles, takesCash } from '../walks/cashier'
import { ifPossible, NotNow } from '../walks/hands'
import { Clerk } from './clerk'
import { sameInAnyOrder, type Job, type Result } from './pairs'
import { cap, joins, lineOf, skuOf, takesWholeOrder, wishes } from './saleWishes'

/** Confirms any dialog, and chooses the first promotion. */
const answers = (who: Clerk) =>
  who.answer('.dialog-mask button:last-of-type', '.sheet .choices button', '.sheet > header button')

/** Whether coupons or points are used. They are removed when the member is removed. */
const usesBenefits = async (who: Clerk) => /券|积分/.test((await who.read('.member-benefits')).join())

const job: Job = {
  async begin(chain) {
    const who = await Clerk.begin({
      route: cashierPage,
      chain,
      storage: { posLogin: { ...login, employeeTypeID: 1002 } },
      forget() {
        Object.assign(state, { salesman: null })
        Object.assign(sale, newSale())
        Object.assign(checkout, { payments: [], trades: [], order: undefined })
      },
    })
    // Orders on hold since yesterday don't belong to this customer.
    heldOrders(who.world).length = 0
    deliver(who.world)
    return who
  },
  wishes,
  detours: {
    'holds the order and fetches it': async (who) => {
      // Coupons and points aren't put on hold with the goods.
      if (await usesBenefits(who)) throw new NotNow()
      await holds(who)
      await answers(who)
      await fetches(who)
    },
    'loads the page anew': async (who) => {
      // An empty till begins with its usual salesperson.
      if (!(await who.sees('.cart-line'))) throw new NotNow()
      await who.reload()
    },
    'takes one more and one less': async (who) => {
      // Here each piece has a line of its own.
      if (parameters(who.world).SD0040 === '1') throw new NotNow()
      await who.tap('增加', '.cart-line button')
      await answers(who)
      await who.tap('减少', '.cart-line button')
    },
    'scans a cap and deletes it': async (who) => {
      if (!(await who.sees('.cart-line'))) throw new NotNow()
      await who.scan(skuOf(who, cap).barcode)
      await answers(who)
      await who.tap('删除', `${await lineOf(who, cap)} button`)
    },
    'sends the member away and back': async (who) => {
      if (await usesBenefits(who)) throw new NotNow()
      await who.tap(undefined, '.member-who.known')
      await who.tap('移除会员')
      await answers(who)
      await joins('VIP00001')(who)
    },
    'wants no promotion of the whole order, and then does': async (who) => {
      // The promotion isn't chosen yet.
      if ((await who.read('.sale-promotions')).join().includes('可选')) throw new NotNow()
      await who.tap(/^整单/, '.sale-promotions button')
      await who.tap('取消活动')
      await takesWholeOrder(who)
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
  async result(who): Promise<Result> {
    const bag = bagOf(who.world)
    if (bag) await who.scan(bag)
    const [due = ''] = await who.read('.cart-sum > .money')
    let said = ''
    // The till may first show a dialog.
    for (let tries = 3; tries && who.place() === cashierPage; tries--) {
      await ifPossible(settles(who))
      said = (await who.read('.dialog-mask')).join()
      await answers(who)
    }
    await ifPossible(takesCash(who))
    await ifPossible(who.tap('完成收款'))
    const [order] = orders(who.world) as (Order | undefined)[]
    if (order) return { due, ...inWords(who, order) }
    // Some promotions allow neither coupons nor points.
    return { due, faults: due && !said.includes('不可用') ? `nothing was sold: ${said}` : '' }
  },
}

/** What each article costs, and who has sold it. Where lines cost whole yuan, each yuan counts as a cent. */
function inWords({ world }: Clerk, order: Order): Result {
  const scaled = (amount: unknown) => Number(amount) / (100 * lineStep(world))
  const { detailList, mbCardCode, scPayList } = order
  const costs: Record<string, number> = {}
  const paid = Object.fromEntries(
    scPayList.map(({ paymentName, payTypeName, payTypeId, amount, balanceNumber }) => [
      `paid by ${paymentName ?? payTypeName ?? payTypeId} ${balanceNumber ?? ''}`,
      scaled(amount),
    ]),
  )
  const pieces: Record<string, number> = {}
  for (const { skuId, saleTypeID, employeeName, qty, payamount } of detailList) {
    const name = `${catalogue(world).sku(skuId).productName} ${saleTypeID} by ${employeeName}`
    costs[name] = (costs[name] ?? 0) + scaled(payamount)
    pieces[`pieces of ${name}`] = (pieces[`pieces of ${name}`] ?? 0) + Number(qty)
  }
  return {
    member: mbCardCode,
    gift: order.activityName ?? '',
    ...paid,
    ...costs,
    ...pieces,
    faults: chargedOtherwise(world, [order]).join(),
  }
}

sameInAnyOrder(job, [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12])
