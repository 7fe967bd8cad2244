import { randomUUID } from 'node:crypto'
import { money, total } from '../engine/views'
import { refuse, type Fields } from '../service'
import type { World } from '../world'

/** A gift card, or a member's account, which has the card's code. */
interface Balance {
  code: string
  name: string
  balance: number
  pwd?: string
  isDisposable?: boolean
  regularSaleEnabled?: boolean
}

export const balances = (world: Pick<World, 'keep'>) =>
  world.keep('balances', (): Balance[] => [
    { code: 'LPK1001', name: '礼品卡 300 元', balance: 300 },
    { code: 'LPK1002', name: '密码礼品卡', balance: 500, pwd: '2468' },
    { code: 'LPK1003', name: '一次性礼品卡', balance: 50, isDisposable: true },
    { code: 'LPK1004', name: '正价礼品卡', balance: 200, regularSaleEnabled: true },
    { code: 'LPK1005', name: '已用完的礼品卡', balance: 0 },
    { code: 'VIP00001', name: '储值', balance: 1000 },
    { code: 'VIP00002', name: '储值', balance: 20 },
  ])

interface Held {
  respondCode: string
  code: string
  amount: number
  isReleased: boolean
}
const holds = (world: Pick<World, 'keep'>) => world.keep('balanceHolds', () => [] as Held[])
const find = (world: World, code: unknown) =>
  balances(world).find((one) => one.code.toLowerCase() === String(code).toLowerCase())
export const free = (world: World, { code, balance }: Balance) =>
  money(
    balance -
      total(
        holds(world).filter((held) => held.code === code && !held.isReleased),
        'amount',
      ),
  )

function hold(world: World, code: unknown, amount: number) {
  const found = find(world, code) ?? refuse('礼品卡不存在')
  if (!(amount > 0) || amount > free(world, found)) refuse('余额不足')
  const held = { respondCode: randomUUID(), code: found.code, amount, isReleased: false }
  holds(world).push(held)
  return held.respondCode
}
/**
 * Releases holds by their own code, or by the card or account that they are on, because a till may never have received
 * the hold's code.
 */
function release(world: World, by: 'respondCode' | 'code', code: unknown) {
  const openHolds = holds(world).filter((held) => !held.isReleased && held[by] === code)
  if (!openHolds.length) refuse('没有占用')
  for (const held of openHolds) held.isReleased = true
}

/** The card or the account from which a payment was taken. */
export const accountOf = (world: World, { balanceNumber, depositRespondCode }: Fields) =>
  find(world, balanceNumber || holds(world).find(({ respondCode }) => respondCode === depositRespondCode)?.code)

/** Checks that an order's payments were held, and no more. The returned function takes the money. */
export function checkBalances(world: World, payments: Fields[]) {
  const balancePayments = payments.filter(
    ({ storedValueRespondCode, amount }) => storedValueRespondCode && Number(amount) > 0,
  )
  const orderHolds = balancePayments.map(({ storedValueRespondCode, paymentName, amount }) => {
    const found =
      holds(world).find((held) => held.respondCode === storedValueRespondCode && !held.isReleased) ??
      refuse(`${String(paymentName)} 的余额已释放，请重新付款`)
    // A card for one use is spent whole.
    const mayBeMore = !!find(world, found.code)?.isDisposable
    if (mayBeMore ? found.amount < Number(amount) : found.amount !== Number(amount))
      refuse(`${String(paymentName)} 占用了 ${found.amount}，与订单的付款 ${String(amount)} 不符`)
    return found
  })
  return () => {
    for (const held of orderHolds) {
      const balance = find(world, held.code)!
      balance.balance = money(balance.balance - held.amount)
      held.isReleased = true
    }
  }
}

/** Answers about accounts have no `code` field. */
const uncoded = (data: Fields) => ({ code: undefined, msg: undefined, data })

export const cardOperations: Record<
  string,
  (world: World, input: Fields) => { resultInfo?: unknown; data?: unknown; code?: number; msg?: string }
> = {
  QueryGiftCard(world, { giftCardCode, pwd, notCheckPwd }) {
    const card = find(world, giftCardCode)
    if (!card || card.name === '储值') return { code: -2, msg: '礼品卡不存在' }
    if (card.pwd && !notCheckPwd && pwd !== card.pwd) return { code: -1, msg: '礼品卡密码错误' }
    return {
      resultInfo: [
        {
          giftCardCode: card.code,
          giftCardName: card.name,
          balance: free(world, card),
          disCount: 1,
          isPwd: !!card.pwd,
          isDisposable: !!card.isDisposable,
          regularSaleEnabled: !!card.regularSaleEnabled,
        },
      ],
    }
  },
  CreateIntegralOccupy: (world, { giftcardCode, amount }) => ({
    resultInfo: { respondCode: hold(world, giftcardCode, Number(amount)) },
  }),
  ReleaseOccupy(world, { respondCodes, giftcardCode }) {
    if (giftcardCode) release(world, 'code', giftcardCode)
    for (const code of respondCodes as string[]) release(world, 'respondCode', code)
    return { resultInfo: true }
  },
  CheckOccupy: (world, { giftcards }) => ({
    resultInfo: (giftcards as Fields[]).map(({ respondCode, giftcardcode }) => ({
      giftCardCode: giftcardcode,
      isExitis: !!find(world, giftcardcode),
      status: true,
      isReleased: !holds(world).some((held) => held.respondCode === respondCode && !held.isReleased),
    })),
  }),
  GetMemberDeposit(world, { memberCardCode }) {
    const account = find(world, memberCardCode)
    return { data: [{ availableDepositAmount: account ? free(world, account) : 0 }] }
  },
  OccupyDeposit(world, { cardCode, occupyDeposit }) {
    const account = find(world, cardCode)
    if (!account || Number(occupyDeposit) > free(world, account))
      return uncoded({ isSuccess: false, respondCode: '', message: '储值余额不足' })
    return uncoded({ isSuccess: true, respondCode: hold(world, cardCode, Number(occupyDeposit)) })
  },
  ReleaseDeposit(world, { cardCode, reponseCode }) {
    if (reponseCode) release(world, 'respondCode', reponseCode)
    else release(world, 'code', cardCode)
    return uncoded({ isSuccess: true })
  },
}
