import { Hono, type Context } from 'hono'
import { companyName } from '../world/organisations'
import { branches } from '../world/branches'
import { billsOf } from '../engine/bills'
import { finds } from '../engine/menus'
import { owns } from '../engine/ownership'
import { anyCase, Refusal, refuse, type Fields } from '../service'
import type { Tokens } from '../tokens'
import { outbound } from '../wholesale/kinds'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import type { Account } from '../world/people'
import { dateOf, dayAt, dayText, hour, momentOf, startOf } from '../world/clock'

/*
 * Customers confirm that goods have arrived. A separate program of the chain, with its own address, stores these
 * confirmations. It knows the outbound bills of the wholesale customers, and older ones from before the retailer's
 * stock was opened.
 */

interface Delivery {
  id: number
  billCode: string
  customerId: number
  ouId: number
  sentAt: number
  lines: { skuId: number; qty: number }[]
}
/** Deliveries of the month before last: one for each of a customer's shops, from the organisation that looks after it. */
export const olderDeliveries = (world: World) =>
  world.keep('olderDeliveries', (): Delivery[] => {
    const { skus } = catalogue(world)
    const { year, month } = dateOf()
    return branches(world)
      .filter(({ customerId }) => customerId)
      .map(({ customerId, ouId }, index) => {
        const day = dayAt(year, month - 2, 5 + index * 2)
        const pieces = Array.from({ length: 2 + (index % 2) }, (_, place) => ({
          skuId: skus[(index * 4 + place * 3) % skus.length].skuId,
          qty: 2 + index + place,
        }))
        return {
          id: 900 + index,
          billCode: `XC${dayText(day).replaceAll('-', '')}${String(index + 1).padStart(4, '0')}`,
          customerId,
          ouId,
          sentAt: startOf(day) + 10 * hour,
          lines: pieces,
        }
      })
  })
const deliveries = (world: World): Delivery[] => [
  ...olderDeliveries(world),
  ...billsOf(world, outbound)
    .filter(({ status }) => status === 4)
    .map((bill) => ({
      id: bill.id,
      billCode: bill.billCode,
      customerId: Number(bill.customerId),
      ouId: Number(bill.saleOuId),
      sentAt: Date.parse(bill.auditTime ?? bill.createdTime),
      lines: bill.lines.map(({ skuId, outQty }) => ({ skuId, qty: Number(outQty) })),
    })),
]
/** Who has confirmed a delivery. */
const confirmed = (world: World) => world.keep('confirmedDeliveries', () => new Map<number, string>())

/** The deliveries that a customer still has to confirm. */
export const unconfirmedDeliveries = (world: World, customerId: number) =>
  deliveries(world).filter((one) => one.customerId === customerId && !confirmed(world).has(one.id))

const numbers = (value: unknown) =>
  ([value ?? []].flat() as unknown[])
    .flatMap((part) => String(part).split(','))
    .map(Number)
    .filter(Boolean)

/** The deliveries to these customers. Refuses customers for whom the user may not act; the office may act for all. */
function deliveriesTo(world: World, user: Account, ids: number[]) {
  if (!ids.every((customerId) => owns({ world, user }, { customerId }))) refuse('您不能查看该客户的单据')
  return deliveries(world).filter(({ customerId }) => ids.includes(customerId))
}
/** Times are texts in UTC, without a "Z". */
const utc = (at: number) => new Date(at).toISOString().slice(0, 19).replace('T', ' ')

const calls: Record<string, (world: World, input: Fields, user: Account) => unknown> = {
  'query/app/earliest/month'(world, input, user) {
    const openDeliveries = deliveriesTo(world, user, numbers(input.confirmCustId)).filter(
      ({ id, ouId }) => ouId === Number(input.ouId) && !confirmed(world).has(id),
    )
    // The month is that of Shanghai, eight hours ahead of UTC.
    return openDeliveries.length
      ? `${utc(Math.min(...openDeliveries.map(({ sentAt }) => sentAt)) + 8 * 3_600_000).slice(0, 7)}-01 00:00:00`
      : null
  },
  query(world, input, user) {
    const isConfirmed = numbers(input.status).includes(1)
    const [from, until] = [momentOf(input.startDate, 'utc'), momentOf(input.endDate, 'utc') + 999]
    const foundDeliveries = deliveriesTo(world, user, numbers(input.confirmCustId)).filter(
      ({ id, ouId, sentAt }) =>
        numbers(input.ouIds).includes(ouId) &&
        sentAt >= from &&
        sentAt <= until &&
        confirmed(world).has(id) === isConfirmed,
    )
    const qtyOf = ({ lines }: Delivery) => lines.reduce((sum, { qty }) => sum + qty, 0)
    const qtySum = foundDeliveries.reduce((sum, one) => sum + qtyOf(one), 0)
    return {
      total: foundDeliveries.length,
      data: foundDeliveries.map((delivery) => ({
        billCode: delivery.billCode,
        companyId: delivery.ouId,
        companyName: companyName(delivery.ouId),
        saleBillConfirmId: delivery.id,
        billDate: utc(delivery.sentAt),
        qty: qtyOf(delivery),
        qtySum,
      })),
    }
  },
  'query/app/summary'(world, input, user) {
    const openDeliveries = deliveriesTo(world, user, numbers(input.confirmCustId)).filter(
      ({ id }) => !confirmed(world).has(id),
    )
    return [...new Set(openDeliveries.map(({ ouId }) => ouId))].map((ouId) => ({
      ouId,
      companyName: `GS${ouId}`,
      ouFullName: companyName(ouId),
      totalNum: openDeliveries.filter((one) => one.ouId === ouId).length,
    }))
  },
  'query/detail'(world, input, user) {
    const { sku } = catalogue(world)
    const ids = numbers(input.saleBillConfirmId)
    const deliveriesAsked = deliveriesTo(world, user, numbers(input.confirmCustId)).filter(({ id }) => ids.includes(id))
    return deliveriesAsked.flatMap((delivery) =>
      delivery.lines.map(({ skuId, qty }, index) => {
        const { productCode, productName, brandName, sizeName } = sku(skuId)
        return {
          billno: delivery.billCode,
          shortname: companyName(delivery.ouId),
          checkdate: utc(delivery.sentAt),
          confirmUserName: confirmed(world).get(delivery.id) ?? '',
          orderNum: index + 1,
          cardname: brandName,
          materialcode: productCode,
          materialshortname: productName,
          unitname: '件',
          sizename: sizeName,
          qty,
        }
      }),
    )
  },
  confirm(world, input, user) {
    const ids = numbers(input.saleBillConfirmId)
    const deliveriesAsked = deliveriesTo(world, user, numbers(input.confirmCustId)).filter(({ id }) => ids.includes(id))
    if (!ids.length || deliveriesAsked.length < ids.length) refuse('单据不存在')
    const confirmedDelivery = deliveriesAsked.find(({ id }) => confirmed(world).has(id))
    if (confirmedDelivery)
      refuse(`单据${confirmedDelivery.billCode}已由${confirmed(world).get(confirmedDelivery.id)}确认`)
    for (const { id } of deliveriesAsked) confirmed(world).set(id, user.userName)
    return true
  },
}

export function receiptService(world: World, tokens: Tokens) {
  const app = new Hono()
  const answer = async (context: Context) => {
    const user = tokens.userOf(context.req.header('authorization'))
    if (!user) return context.json({ code: 401, message: '未登录' }, 401)
    const name = context.req.path.split('/receipt/confirmation/')[1]
    const run = Object.hasOwn(calls, name) ? calls[name] : undefined
    if (!run) return context.json({ code: 404, message: '接口不存在' }, 404)
    const input = anyCase(context.req.method === 'GET' ? context.req.query() : await context.req.json())
    // The function that the request names decides which right applies.
    const flag = ['receiptConfirmMobile', 'confirmGoodsBusiness'].find(
      (one) => input[one] === one && context.req.header('router') === one,
    )
    if (!flag || !finds({ world, user }, [flag]) || (name === 'confirm' && flag !== 'receiptConfirmMobile'))
      return context.json({ code: 403, message: '您没有权限' })
    try {
      return context.json({ code: 200, data: run(world, input, user) })
    } catch (error) {
      if (error instanceof Refusal) return context.json({ code: 400, message: error.message })
      throw error
    }
  }
  app.all('/receipt/confirmation/*', answer)
  return app
}
