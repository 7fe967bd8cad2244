import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { dayOf, momentOf, startOf } from '../world/clock'
import type { Branch } from '../world/branches'
import { sumOf } from '../book/sums'
import { yuan } from '../book/ratios'
import { billCode, next } from '../engine/bills'
import { paged, refuse, type Method, type Request } from '../service'
import type { World } from '../world'
import { shopAsked } from './requestedShop'

/** The shop of the sandbox that belongs to a partner. */
const partners: Record<
  number,
  { partnerCode: string; cards: { id: number; bankCardNo: string; bankName: string; isDefault: boolean }[] }
> = {
  13: {
    partnerCode: 'HH0013',
    cards: [
      { id: 1, bankCardNo: '6222021202000138888', bankName: '工商银行', isDefault: true },
      { id: 2, bankCardNo: '6217001540000136666', bankName: '建设银行', isDefault: false },
    ],
  },
}
export const partnerOf = (shop: Branch) => partners[shop.id] ?? refuse(`${shop.shopName}不是合伙人店铺`)
const daily = 86_400_000

interface Recharge {
  id: number
  billCode: string
  shopId: number
  activityId: number
  rechargeAmount: number
  presentAmount: number
  at: number
  isPaid: boolean
  /** The payment page is found by this key alone. */
  key: string
}
const offers = [
  { activityId: 1, activityName: '快捷充值', rechargeAmount: 500, presentAmount: 0 },
  { activityId: 2, activityName: '千元有礼', rechargeAmount: 1000, presentAmount: 20 },
  { activityId: 3, activityName: '旺季备货', rechargeAmount: 5000, presentAmount: 150 },
  { activityId: 4, activityName: '旺季备货', rechargeAmount: 10_000, presentAmount: 400 },
]

interface Money {
  recharges: Recharge[]
  withdrawals: { id: number; billCode: string; shopId: number; amount: number; at: number }[]
  /** The partners who have accepted the contract for the mall's profit. */
  signed: Set<number>
}
const money = (world: Pick<World, 'keep'>) =>
  world.keep('partnerMoney', (): Money => ({ recharges: [], withdrawals: [], signed: new Set() }))

/** The amount that a day's sales take from a shop's deposit: two percent of the last month. */
export function deductedOn(world: World, shop: Branch, day: number) {
  const today = dayOf(Date.now())
  if (!partners[shop.id] || day >= today || day < today - 30) return 0
  const { amount } = sumOf(world, { shops: [shop], from: startOf(day), until: startOf(day + 1) - 1 })
  return Math.max(0, Math.round(amount * 0.02))
}

/** A deposit begins with 20,000. */
function depositOf(world: World, shop: Branch) {
  const today = dayOf(Date.now())
  const deductions = Array.from({ length: 30 }, (_, index) => today - 30 + index).map((day) => ({
    id: day,
    changeTypeName: '货款抵扣',
    sBillNo: `DK${day}`,
    cents: -deductedOn(world, shop, day),
    at: startOf(day + 1) - 1000,
  }))
  const paidRecharges = money(world).recharges.filter(({ shopId, isPaid }) => shopId === shop.id && isPaid)
  const additions = paidRecharges.map((one) => ({
    id: 1_000_000 + one.id,
    changeTypeName: '充值',
    sBillNo: one.billCode,
    cents: (one.rechargeAmount + one.presentAmount) * 100,
    at: one.at,
  }))
  let balance = 2_000_000
  return [...deductions.filter(({ cents }) => cents), ...additions]
    .sort((one, other) => one.at - other.at)
    .map((change) => ({ ...change, balance: (balance += change.cents) }))
}

export const depositCalls: Record<string, Method> = {
  GetDepositDaybDtlList(request) {
    const { input, world } = request
    const found = depositOf(world, shopAsked(request, input.shopId)).filter(
      ({ at }) => at >= momentOf(input.changeStarTime) && at <= momentOf(input.changeEndTime) + 999,
    )
    return paged(
      found.reverse().map(({ cents, balance, at, ...change }) => ({
        ...change,
        changeAmount: yuan(cents),
        balanceAmount: yuan(balance),
        changeTime: new Date(at).toISOString(),
      })),
      input,
    )
  },
}
const recordOf = ({ key, at, isPaid, ...one }: Recharge, origin: string) => ({
  ...one,
  activityName: offers.find(({ activityId }) => activityId === one.activityId)?.activityName ?? '',
  payStatus: isPaid ? 1 : 0,
  payStatusName: isPaid ? '已支付' : '未支付',
  status: isPaid ? 4 : 0,
  statusName: isPaid ? '已生效' : '未送审',
  billTime: new Date(at).toISOString(),
  ...(!isPaid && { payUrl: `${origin}/sandbox/pay/${key}` }),
})
export const rechargeCalls: Record<string, Method> = {
  GetShopDeposit: (request) => ({
    depositAmount: yuan(depositOf(request.world, shopAsked(request, request.input.shopId)).pop()?.balance ?? 2_000_000),
  }),
  GetActivities(request) {
    shopAsked(request, request.input.shopId)
    return offers
  },
  Create(request) {
    const { input, world, origin } = request
    const shop = shopAsked(request, input.shopId)
    const offer =
      offers.find(
        ({ activityId, rechargeAmount }) =>
          activityId === Number(input.activityId) && rechargeAmount === Number(input.rechargeAmount),
      ) ?? refuse('充值活动已变化，请重新选择')
    const { activityId, rechargeAmount, presentAmount } = offer
    const recharge: Recharge = {
      id: next(world, 'recharge', 1),
      billCode: billCode(world, 'CZ'),
      shopId: shop.id,
      activityId,
      rechargeAmount,
      presentAmount,
      at: Date.now(),
      isPaid: false,
      key: randomUUID(),
    }
    money(world).recharges.unshift(recharge)
    return recordOf(recharge, origin)
  },
  Get(request) {
    const recharge =
      money(request.world).recharges.find(({ id }) => id === Number(request.input.id)) ?? refuse('充值单不存在')
    shopAsked(request, recharge.shopId)
    return recordOf(recharge, request.origin)
  },
  GetAll(request) {
    const { input, world, origin } = request
    const shop = shopAsked(request, input.shopId)
    const [from, until] = [momentOf(input.startTime), momentOf(input.endTime) + 999]
    return paged(
      money(world)
        .recharges.filter((one) => one.shopId === shop.id && one.at >= from && one.at <= until)
        .map((one) => recordOf(one, origin)),
      input,
    )
  },
}

const withdrawalsOf = (world: World, shop: Branch) =>
  money(world).withdrawals.filter(({ shopId }) => shopId === shop.id)
/** One percent of what the shop's members have spent in the last three months, without the last week. */
function mallOf(world: World, shop: Branch) {
  partnerOf(shop)
  const until = startOf(dayOf(Date.now()) - 7) - 1
  const earned = Math.round(sumOf(world, { shops: [shop], from: until - 90 * daily, until }).memberAmount * 0.01)
  const taken = withdrawalsOf(world, shop).reduce((sum, { amount }) => sum + amount, 0)
  return { available: Math.max(0, earned - taken), taken }
}
const signingOf = ({ world }: Request, shop: Branch) => (money(world).signed.has(shop.id) ? 2 : 1)
/** If the request contains a partner's code, it must be that of the shop. */
function checkedShop(request: Request, shopId: unknown) {
  const shop = shopAsked(request, shopId)
  if (request.input.shopCode && request.input.shopCode !== partnerOf(shop).partnerCode) refuse('合伙人编码不正确')
  return shop
}
export const shopCalls: Record<string, Method> = {
  GetInfo(request) {
    const shop = shopAsked(request, request.input.shopId)
    return {
      shopId: shop.id,
      shopName: shop.shopName,
      partnerCode: partnerOf(shop).partnerCode,
      signingStatus: signingOf(request, shop),
    }
  },
  GetShopInfoById(request) {
    const shop = shopAsked(request, request.input.shopId)
    return partners[shop.id]
      ? { goodsPaymentWithholdStatus: 2, serviceWithholdStatus: 1, partnerCode: partners[shop.id].partnerCode }
      : null
  },
}
export const withdrawalCalls: Record<string, Method> = {
  GetPartnerBackLst(request) {
    const [id, partner] =
      Object.entries(partners).find(([, { partnerCode }]) => partnerCode === request.input.partnerCode) ??
      refuse('合伙人不存在')
    shopAsked(request, id)
    return partner.cards
  },
  GetShopInfoStatus: (request) => signingOf(request, checkedShop(request, request.input.shopIdOrCustomerId)),
  GetShopSignContract: (request) => ({
    code: 0,
    msg: '',
    resultInfo: { allAmount: yuan(mallOf(request.world, checkedShop(request, request.input.shopId)).available) },
  }),
  GeTWithdrawnCashAmount: (request) => ({
    proAmount: 0,
    withdrawnAmount: yuan(mallOf(request.world, shopAsked(request, request.input.shopId)).taken),
  }),
  GetAll(request) {
    const shop = shopAsked(request, request.input.shopIds)
    const rows = withdrawalsOf(request.world, shop).map(({ id, billCode: code, amount, at }) => ({
      id,
      billCode: code,
      amount: yuan(amount),
      createdTime: new Date(at).toISOString(),
      withdrawalStatus: 0,
      withdrawalStatusName: '提现成功',
    }))
    return paged(rows, request.input)
  },
  WithdrawalbyPartnersNew(request) {
    const { input, world } = request
    const shop = shopAsked(request, input.shopId)
    const cents = Math.round(Number(input.amount) * 100)
    if (!partnerOf(shop).cards.some(({ id }) => id === Number(input.partnerBankId)))
      return { withdrawalStatus: 1, message: '银行卡不存在' }
    if (signingOf(request, shop) !== 2) return { withdrawalStatus: 1, message: '请先完成签约' }
    if (!(cents >= 100) || cents > mallOf(world, shop).available)
      return { withdrawalStatus: 1, message: '提现金额超过可提现金额' }
    money(world).withdrawals.unshift({
      id: next(world, 'mallWithdrawal', 1),
      billCode: billCode(world, 'FR'),
      shopId: shop.id,
      amount: cents,
      at: Date.now(),
    })
    return { withdrawalStatus: 0, message: '' }
  },
}
export const signingAddress: Method = (request) => {
  const shop = checkedShop(request, request.input.shopId)
  const keys = request.world.keep('signingKeys', () => new Map<string, number>())
  const key = randomUUID()
  keys.set(key, shop.id)
  return `${request.origin}/sandbox/sign/${key}`
}

const page = (title: string, text: string, button?: string) => `<!doctype html>
<html lang="zh">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title}</title>
<style>
  body { font: 16px sans-serif; text-align: center; padding: 48px 16px }
  h1 { font-size: 20px }
  button { padding: 12px 32px; font-size: 16px }
</style>
<h1>${title}</h1>
<p>${text}</p>
${button ? `<form method="post"><button>${button}</button></form>` : ''}`
/** The pages for paying a top-up and for signing. Their addresses contain a key instead of a sign-in. */
export function partnerPages(world: World) {
  const app = new Hono()
  const rechargeOf = (key: string) => money(world).recharges.find((one) => one.key === key)
  app.get('/pay/:key', (context) => {
    const recharge = rechargeOf(context.req.param('key'))
    return recharge
      ? context.html(
          recharge.isPaid
            ? page('支付成功', '可以返回了')
            : page('支付', `${recharge.billCode}：￥${recharge.rechargeAmount}`, '立即支付'),
        )
      : context.notFound()
  })
  app.post('/pay/:key', (context) => {
    const recharge = rechargeOf(context.req.param('key'))
    if (!recharge) return context.notFound()
    Object.assign(recharge, { isPaid: true, at: Date.now() })
    return context.html(page('支付成功', '可以返回了'))
  })
  const shopOf = (key: string) => world.keep('signingKeys', () => new Map<string, number>()).get(key)
  app.get('/sign/:key', (context) =>
    shopOf(context.req.param('key'))
      ? context.html(page('分润协议', '签约后，商城分润将提现到您的银行卡。', '同意并签约'))
      : context.notFound(),
  )
  app.post('/sign/:key', (context) => {
    const shopId = shopOf(context.req.param('key'))
    if (!shopId) return context.notFound()
    money(world).signed.add(shopId)
    return context.html(page('签约成功', '可以返回了'))
  })
  return app
}
