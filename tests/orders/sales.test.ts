import { chargedOtherwise } from '../../server/sandbox/rules/prices'
import { holds as heldOrders } from '../../server/sandbox/till/holds'
import { orders, type Order } from '../../server/sandbox/till/orders'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { checkout } from '@/pos/sale/checkout'
import { posSale, sale } from '@/pos/sale/state'
import { login } from '#test/till'
import { cashierPage, deliver, fetches, holds, settles, takesCash } from '../walks/cashier'
import { ifPossible, NotNow } from '../walks/hands'
import { Clerk } from './clerk'
import { sameInAnyOrder, type Job, type Result, type Step } from './pairs'

const shirt = 1001
const jeans = 1002
const cardigan = 1004
const linen = 1006
const jacket = 1013

const skuOf = ({ world }: Clerk, productId: number) =>
  catalogue(world).skus.find((sku) => sku.productId === productId && sku.status)!

/** The line of these goods that isn't a gift. */
async function lineOf(who: Clerk, productId: number) {
  const { productName } = skuOf(who, productId)
  const at = (await who.read('.cart-line')).findIndex(
    (line) => line.startsWith(productName) && !/ (赠|换购) /.test(line),
  )
  if (at < 0) throw new NotNow()
  return `#item-${at}`
}

const scans = (productId: number) => (who: Clerk) => who.scan(skuOf(who, productId).barcode)

/** One piece, and perhaps a second one. */
const buys = (name: string, productId: number): Record<string, Step>[] => [
  {
    [name]: {
      ways: {
        scanned: scans(productId),
        typed: async (who) => {
          await who.type(skuOf(who, productId).barcode, '[placeholder=扫描或输入条码]')
          await who.tap('查询')
        },
        tapped: async (who) => {
          const { productName, colorName, sizeName } = skuOf(who, productId)
          await who.tap(new RegExp(productName), '.goods-tile')
          for (const value of [colorName, sizeName]) await ifPossible(who.tap(new RegExp(`^${value}`), '.btn'))
          await who.tap(/^加入/)
        },
      },
    },
  },
  {
    [`a second ${name}`]: {
      needs: [name],
      ways: {
        scanned: scans(productId),
        'one more': async (who) => who.tap('增加', `${await lineOf(who, productId)} button`),
        'as a quantity': async (who) => {
          await who.tap(/^数量/, `${await lineOf(who, productId)} button`)
          await who.type(2, '.sheet input')
          await who.tap('确定', '.sheet button')
        },
      },
    },
  },
]

const joins = (code: string) => async (who: Clerk) => {
  await who.tap('卡号/手机号登入')
  await who.type(code, '.sheet input')
  await who.tap('确定', '.sheet button')
}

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
        Object.assign(sale, posSale())
        Object.assign(checkout, { payments: [], trades: [], order: undefined })
      },
    })
    // What waits since yesterday isn't this customer's.
    heldOrders(who.world).length = 0
    deliver(who.world)
    return who
  },
  wishes: [
    ...buys('shirt', shirt),
    ...buys('jeans', jeans),
    ...buys('cardigan', cardigan),
    ...buys('linen shirt', linen),
    ...buys('jacket', jacket),
    { 'the member’s price': { ways: { 'by card': joins('VIP00001'), 'by phone': joins('13900000001') } } },
  ],
  detours: {
    'holds the order and fetches it': async (who) => {
      await holds(who)
      await fetches(who)
    },
    'loads the page anew': (who) => who.reload(),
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
