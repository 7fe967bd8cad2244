import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { playBackEnd, type Replies } from '#test/backEnd'
import { storage } from '#test/storage'
import { state } from '@/store'
import { checkout } from '../sale/checkout'
import type { OpenTrade, WalletMethod } from '../sale/payment'
import { chargeWallet, takeTrade, type Purse } from './collect'
import { leaveOpenPayments, lookAfterPayments } from './latePayments'

const t = (_key: string, text: string) => text
const aliPay = { id: 904, payTypeid: 2, paymentName: '支付宝', currencyId: 1, currencyName: '人民币' } as WalletMethod
const purse: Purse = {
  money: checkout,
  due: () => 100,
  keep: () => {},
  mustBeSound: () => Promise.resolve(),
  terminal: () => Promise.resolve({}),
}
const trade = (trade_state: string, out_Trade_No: string) => ({
  code: 0,
  trade_state,
  out_Trade_No,
  trade_Amount: 10_000,
})
const play = (replies: Replies) => playBackEnd({ 'RetailLog/AddPosError': null, ...replies })

beforeEach(() => {
  storage.set('apiUrl', { baseIP: 'https://erp.test' })
  Object.assign(state, {
    posLogin: { counterId: 7 },
    PaymentManagementData: [],
    currentShopAllCurrency: [{ id: 1, currencyName: '人民币' }],
  })
  Object.assign(checkout, { payments: [], trades: [], order: undefined })
})
afterEach(() => vi.unstubAllGlobals())

/** The buyer hasn't decided when the cashier stops waiting. */
async function stopWaiting() {
  const stop = new AbortController()
  const options = { t, signal: stop.signal, onWaiting: () => stop.abort() }
  expect(await chargeWallet(purse, aliPay, '280001', 10_000, options)).toBe(false)
}

test('a late answer about one customer’s payment leaves the next one’s alone', async () => {
  let answer = (_trade: object) => {}
  const { replies } = play({
    'Alipay/Submit': trade('WAIT_BUYER_PAY', 'ZF1'),
    'Alipay/Query': () => new Promise<object>((resolve) => (answer = resolve)),
  })
  await stopWaiting()
  const look = lookAfterPayments()
  await vi.waitFor(() => expect(answer.length).toBe(1))
  leaveOpenPayments(purse)
  replies['Alipay/Submit'] = trade('WAIT_BUYER_PAY', 'ZF2')
  await stopWaiting()
  answer(trade('TRADE_CLOSED', 'ZF1'))
  await look
  expect(checkout.trades.map(({ out_Trade_No }) => out_Trade_No)).toEqual(['ZF2'])
})

test.each<[string, number, Partial<Purse>, string[], string[]]>([
  ['a sale that it has paid', 100, {}, ['ZF1'], ['ZF2']],
  [
    'a top-up that it has paid',
    100,
    { due: () => 100, refund: () => ({ refundOf: '', reason: '' }) },
    ['ZF1'],
    ['ZF2'],
  ],
  ['a sale of which a part is still due', 150, {}, ['ZF1', 'ZF2'], []],
])(
  "a payment that arrives during a second charge counts, and what isn't due goes back: %s",
  async (_case, total, more, paid, left) => {
    const due = () => total - checkout.payments.reduce((sum, { amount }) => sum + amount, 0)
    const own = { ...purse, due, ...more }
    play({
      'Alipay/Submit': () => {
        takeTrade(own, checkout.trades[0], { state: 'paid', amount: 10_000, out_Trade_No: 'ZF1' })
        return trade('SUCCESS', 'ZF2')
      },
    })
    const first = { id: 1, payTypeid: 2, paymentId: 904, paymentName: '支付宝', amount: 10_000, method: aliPay }
    checkout.trades = [{ ...first, out_Trade_No: 'ZF1' } as OpenTrade]
    const options = { t, signal: new AbortController().signal, onWaiting: () => {} }
    expect(await chargeWallet(own, aliPay, '280002', 10_000, options)).toBe(true)
    expect(checkout.payments.map(({ out_trade_no }) => out_trade_no)).toEqual(paid)
    expect(checkout.trades.map(({ out_Trade_No }) => out_Trade_No)).toEqual(left)
  },
)

test('a payment keeps the number needed for its refund, even if the last answer omits it', async () => {
  play({
    'Alipay/Submit': trade('WAIT_BUYER_PAY', 'ZF1'),
    'Alipay/Query': { ...trade('SUCCESS', ''), out_Trade_No: undefined },
  })
  const options = { t, signal: new AbortController().signal, onWaiting: () => {} }
  expect(await chargeWallet(purse, aliPay, '280001', 10_000, options)).toBe(true)
  expect(checkout.payments).toMatchObject([{ out_trade_no: 'ZF1', isUnionManual: false }])
})

test.each<[string, Partial<OpenTrade>]>([
  ['that only the member’s organisation has', { method: aliPay }],
  ['that an earlier release has noted by its number alone', {}],
])('a payment by a wallet %s is taken, and not charged again', (_case, more) => {
  const open = {
    id: 1,
    payTypeid: 2,
    paymentId: 904,
    paymentName: '支付宝',
    amount: 10_000,
    out_Trade_No: 'ZF1',
    ...more,
  }
  checkout.trades = [open as OpenTrade]
  takeTrade(purse, checkout.trades[0], { state: 'paid', amount: 10_000, out_Trade_No: 'ZF1' })
  expect([checkout.trades, checkout.payments]).toMatchObject([
    [],
    [{ out_trade_no: 'ZF1', amount: 100, paymentId: 904, paymentName: '支付宝' }],
  ])
})
