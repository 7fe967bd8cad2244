import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import type { Coupon, Member } from '@/members'
import { toast } from '@/platform'
import { openDialogs } from '@/platform/feedback/dialogs'
import { state } from '@/store'
import { newSale, sale } from '../sale/state'
import { noConnection, playBackEnd, refused, type Replies, type Sent } from '../../../tests/support/backEnd'
import { addition, calculation, changeCart, collectionData, subtraction } from '../cart/cart'
import type { FoundGoods } from '../goods/findGoods'
import { buyAddOn } from '../goods/addOns'
import { enterGoods } from '../goods/enterGoods'
import { newLine } from '../cart/newLine'
import { type Goods } from '../stock/listedGoods'
import { checkout } from '../sale/checkout'
import { AmountCalculation } from '../cart/priceChange'
import { cartLinesOf } from '../orders/heldOrder'
import { clearSale } from '../members/clearSale'
import { cart, order, type CartLine } from '../sale/sale'
import { firstSlot, type Activity } from '../cart/activity'
import type { ActivitySku } from './activityGoods'
import { activitiesToChoose } from './choice'
import { followPromotions } from './follow'
import { selectCurrentpromotionData, transferToNormalSales } from './lineActivity'
import { offerAgain } from './offerAgain'
import { offersFor } from './offers'
import { promotionPrices, salesPromotionCalculation } from './repricing'
import { withPromotionPrices, type Returned } from './withPromotionPrices'
import {
  bringsOffers,
  GetBestWholeAct,
  replaceActivities,
  satisfiedActivities,
  selectWholeOrderActivity,
} from './wholeOrder'

vi.mock('@/platform', async (original) => ({ ...(await original<object>()), toast: vi.fn() }))

const parameter = (paraValue: string) => ({ paraValue, tempPara: '' })
const shirt: Goods = { productId: 1, skuId: 11, productName: '上衣', barcode: '6901', retailPrice: 100 }
const hat: Goods = { productId: 2, skuId: 22, productName: '帽子', barcode: '6902', retailPrice: 20 }
const activity = (activityId: number, activityName: string, activityTypeId = 1): Activity => ({
  activityId,
  activityTypeId,
  activityCode: `HD${activityId}`,
  activityName,
})
const [third, flash, whole] = [activity(5, '七折'), activity(6, '秒杀'), activity(9, '满减', 2)]
const t = (_key: string, text: string) => text
const put = (goods: Goods, change: Partial<CartLine> = {}) =>
  collectionData({ ...newLine(goods), ...change } as CartLine)

/** Takes three tenths off each line with a promotion. */
const balance = ({ body }: Sent) => ({
  spDellist: (body as { spDellist: CartLine[] }).spDellist.map((line) =>
    line.activiteId ? { ...line, matchRule: true, discount: 0.7, payamount: line.retailPrice * line.qty * 0.7 } : line,
  ),
})

let backEnd: ReturnType<typeof playBackEnd>
let stop = () => {}
const play = (replies: Replies = {}) =>
  (backEnd = playBackEnd({
    'SalesPromotion/GetActBalance': balance,
    'SalesPromotion/GetBestWholeAct': null,
    'McJointGiftActManagement/GetMcJointGiftActs': [],
    ...replies,
  }))

beforeEach(() => {
  Object.assign(sale, newSale(), { memberDetail: null })
  Object.assign(state, {
    posLogin: { organizationID: 3, shopID: 11 },
    organizationParameter: {},
    // The print settings were just saved, which says nothing of promotions.
    getInfo: { id: 1 },
    parameterPreservation: { SD0027: parameter('2'), SD0028: parameter('2'), SD0058: parameter('0') },
  })
  checkout.payments = []
  play()
})
afterEach(() => {
  stop()
  vi.unstubAllGlobals()
})

const offering = (activities: Activity[], goods = shirt): FoundGoods => ({
  goods,
  isPositivePrice: false,
  offers: { activities },
})

test('a single promotion applies by itself, and among several the cashier chooses once per SKU', () => {
  enterGoods(offering([flash], hat), t)
  expect(cart()[0]).toMatchObject({ activiteId: 6, activityName: '秒杀' })
  const found = offering([third, flash])
  expect(activitiesToChoose(found)).toEqual([third, flash])
  enterGoods(found, t, { activity: third })
  expect(activitiesToChoose(found)).toBeUndefined()
  enterGoods(found, t)
  expect(cart().map((line) => [line.activiteId, line.qty])).toEqual([
    [6, 1],
    [5, 2],
  ])
})

test('a member card scanned after the goods brings its promotions, except at settled prices', async () => {
  const [coat, scarf, sock] = [33, 44, 55].map((skuId) => ({ ...hat, skuId }))
  const offered: Record<number, Activity[]> = { 11: [third], 22: [third, flash], 33: [third], 44: [third], 55: [] }
  play({
    'SalesPromotion/GetRedisAllActivite': ({ body }: Sent) => {
      const { memberModel, spDellist } = body as { memberModel: unknown; spDellist: { skuID: number }[] }
      return memberModel ? offered[spDellist[0].skuID] : []
    },
  })
  put(shirt)
  put(hat, { qty: 2 })
  put(coat, { wantsNoActivity: true })
  put(scarf, { typedPrice: 15 })
  put(sock)
  sale.memberDetail = { id: 1, cardCode: 'VIP1' } as Member
  await offerAgain((_key, text, ...values) => text.replace('{0}', String(values[0])))
  expect(cart().map(({ activiteId }) => activiteId)).toEqual([5, 0, 0, 0, 0])
  expect(vi.mocked(toast).mock.calls).toEqual([['2 件商品有活动可选']])
  expect(backEnd.sent('SalesPromotion/GetRedisAllActivite')).toHaveLength(3)
  // The till doesn't wait forever when the marketing service gives no answer.
  play({ 'SalesPromotion/GetRedisAllActivite': () => new Promise(() => {}) })
  vi.useFakeTimers()
  const joined = offerAgain(t)
  await vi.advanceTimersByTimeAsync(15_000)
  vi.useRealTimers()
  await joined
})

test('a member card shows how many goods may change their promotion, even if one request fails', async () => {
  const [coat, cardigan, held, lost] = [33, 44, 55, 66].map((skuId) => ({ ...hat, skuId }))
  const forAll: Record<number, Activity[]> = { 33: [third], 44: [third, flash], 66: [third] }
  const forMembers: Record<number, Activity[]> = { ...forAll, 11: [third], 33: [third, flash], 55: [third] }
  play({
    'SalesPromotion/GetRedisAllActivite': ({ body }: Sent) => {
      const { memberModel, spDellist } = body as { memberModel: unknown; spDellist: { skuID: number }[] }
      const [{ skuID }] = spDellist
      if (memberModel && skuID === lost.skuId) return refused('活动服务忙')
      return (memberModel ? forMembers : forAll)[skuID]
    },
  })
  for (const goods of [coat, cardigan, lost]) {
    await offersFor(goods, 1)
    put(goods, { ...firstSlot(third), qty: 2 })
  }
  // It has come from hold, so nobody has asked about it.
  put(held, firstSlot(third))
  put(shirt)
  sale.memberDetail = { id: 1, cardCode: 'VIP1' } as Member
  const say = async () => {
    vi.mocked(toast).mockClear()
    await offerAgain((_key, text, ...values) => text.replace('{0}', String(values[0])))
    return vi.mocked(toast).mock.calls.map(([text]) => text)
  }
  expect(await say()).toEqual(['2 件商品有活动可选 · 活动服务忙'])
  expect(cart().map(({ activiteId }) => activiteId)).toEqual([5, 5, 5, 5, 5])
  // Scanning the card again doesn't repeat the message.
  expect(await say()).toEqual(['活动服务忙'])
})

test('promotions that arrive too late for one member card are announced with the next card', async () => {
  let answer = (_offers: Activity[]) => {}
  play({ 'SalesPromotion/GetRedisAllActivite': () => new Promise((resolve) => (answer = resolve)) })
  put(shirt, firstSlot(third))
  vi.useFakeTimers()
  const joined = offerAgain(t)
  await vi.advanceTimersByTimeAsync(15_000)
  vi.useRealTimers()
  await joined
  answer([third, flash])
  await new Promise((resolve) => setTimeout(resolve))
  play({ 'SalesPromotion/GetRedisAllActivite': [third, flash] })
  vi.mocked(toast).mockClear()
  await offerAgain(t)
  expect(vi.mocked(toast).mock.calls).toEqual([['{0} 件商品有活动可选']])
})

test('the till requests no more member promotions once it has stopped waiting for them', async () => {
  const answers: (() => void)[] = []
  play({
    'SalesPromotion/GetRedisAllActivite': () => new Promise((resolve) => answers.push(() => resolve([]))),
  })
  for (let skuId = 1; skuId <= 10; skuId++) put({ ...shirt, skuId })
  vi.useFakeTimers()
  const joined = offerAgain(t)
  await vi.advanceTimersByTimeAsync(15_000)
  vi.useRealTimers()
  await joined
  answers.splice(0).forEach((answer) => answer())
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(backEnd.sent('SalesPromotion/GetRedisAllActivite')).toHaveLength(8)
})

test("the till doesn't ask for an add-on's unique code when no more add-ons are allowed", async () => {
  vi.mocked(toast).mockClear()
  expect(await buyAddOn({ skuId: 11, uniqueMgt: true } as ActivitySku, third, t)).toBe(false)
  expect(vi.mocked(toast).mock.calls).toEqual([['可换购数量：{0}']])
})

test('offers for a member that come late change nothing for the next customer', async () => {
  let answer = (_offers: Activity[]) => {}
  play({ 'SalesPromotion/GetRedisAllActivite': () => new Promise((resolve) => (answer = resolve)) })
  put(shirt)
  const joined = offerAgain(t)
  await vi.waitFor(() => expect(backEnd.sent('SalesPromotion/GetRedisAllActivite')).toHaveLength(1))
  clearSale()
  put(shirt)
  answer([third])
  await joined
  expect(cart()).toMatchObject([{ activiteId: 0 }])
})

test.each(['0', '3'])(
  'a member who joins after a whole-order promotion gets member promotions too (SD0058=%s)',
  async (rule) => {
    state.parameterPreservation = { ...state.parameterPreservation, SD0058: parameter(rule) } as never
    play({
      'SalesPromotion/GetRedisAllActivite': [third],
      // The best one, for goods that have none yet.
      'SalesPromotion/GetActBalance': ({ body }: Sent) =>
        (body as { spDellist: CartLine[] }).spDellist.map((line) =>
          line.activiteId ? line : { ...line, ...firstSlot(third), matchRule: true, payamount: 70 },
        ),
    })
    put(shirt)
    selectWholeOrderActivity(whole)
    await offerAgain(t)
    expect(cart()).toMatchObject([{ activiteId: 5, activiteId1: 9 }])
  },
)

test.each<[string, string, Activity | undefined]>([
  ['1', 'the cashier', undefined],
  ['3', 'the back end', flash],
])('with SD0058=%s %s chooses the promotion for each piece', (rule, _who, best) => {
  state.parameterPreservation = { SD0058: parameter(rule) } as never
  put(shirt, firstSlot(third))
  const found: FoundGoods = { ...offering([third, flash]), offers: { activities: [third, flash], best } }
  expect(activitiesToChoose(found)).toEqual(best ? undefined : [third, flash])
  if (best) expect(enterGoods(found, t)).toMatchObject({ line: { activiteId: 6 } })
})

test('a piece back from hold and a second one like it both get the best promotion', () => {
  state.parameterPreservation = { ...state.parameterPreservation, SD0058: parameter('3') } as never
  cartLinesOf([{ ...put(shirt) }], null).forEach((line) => (sale.commodityCollectionData = [line]))
  enterGoods({ ...offering([third]), offers: { activities: [third], best: third } }, t)
  expect(cart().map(({ activiteId, qty }) => [activiteId, qty])).toEqual([[5, 2]])
})

test('the request for the best promotion counts the new pieces and those in the cart', async () => {
  state.parameterPreservation = { SD0058: parameter('3') } as never
  put(shirt, { qty: 2 })
  play({
    'SalesPromotion/GetRedisAllActivite': [third, flash],
    'SalesPromotion/GetActBalance': ({ body }: Sent) => {
      const [line] = (body as { spDellist: CartLine[] }).spDellist
      return { spDellist: [{ ...line, ...firstSlot(line.qty >= 5 ? flash : third) }] }
    },
  })
  expect(await offersFor(shirt, 3)).toMatchObject({ best: flash })
  expect(backEnd.sent('SalesPromotion/GetActBalance')).toMatchObject([
    { spDellist: [{ saleTypeID: 4, barCode: '6901', memberPrice: 100, qty: 5 }] },
  ])
  // Neither what comes back nor what is bought cheaper beside other goods says what the next piece costs.
  put(shirt, { ...firstSlot(whole), qty: -1, sourceBillNo: 'XS1' })
  put(shirt, { ...firstSlot(whole), saleTypeID: 2 })
  expect(await offersFor(shirt, 3)).toMatchObject({ best: flash })
})

test('a promotion holds, and pieces are added up, if the service writes numbers as texts', async () => {
  play({
    'SalesPromotion/GetActBalance': (sent: Sent) =>
      balance(sent).spDellist.map((line) => ({ ...line, seq: `${line.seq}`, qty: `${line.qty}` })),
  })
  put(shirt, { ...firstSlot(third), qty: 2 })
  await salesPromotionCalculation()
  addition(cart()[0], 1)
  await salesPromotionCalculation()
  expect(cart()).toMatchObject([{ qty: 3, payamount: 210 }])
})

test('a changed quantity keeps its unit price until the request with shop, goods and member returns', async () => {
  stop = followPromotions(() => {})
  put(shirt, { ...firstSlot(third), sdPosOrderUniqueDto: [{ productUniqueCode: 'A1' }] })
  await vi.waitFor(() => expect(order().payamount).toBe('70.00'))
  addition(cart()[0], 1)
  expect(order().payamount).toBe('140.00')
  await vi.waitFor(() => expect(backEnd.sent('SalesPromotion/GetActBalance')).toHaveLength(2))
  const [first] = backEnd.sent('SalesPromotion/GetActBalance')
  expect(first).toMatchObject({
    ouId: 3,
    shopId: 11,
    activiteyTypeId: 1,
    autoSelectOptimalAct: 0,
    isReplace: true,
    Sd0054ParaValue: 1,
    memberModel: null,
    joinMemberModel: null,
    activityInfos: [],
    spDellist: [{ skuId: 11, prevailingPrice: 100, membershipPrice: 100 }],
  })
  expect(first.businessDate).toMatch(/^\d{4}\/\d\d\/\d\dT\d\d:\d\d:\d\d\.000Z$/)
  expect((first.spDellist as object[])[0]).not.toHaveProperty('sdPosOrderUniqueDto')
  expect(cart()[0].sdPosOrderUniqueDto).toHaveLength(1)
})

test('a coupon recalculates prices only if the cart has a promotion that depends on coupons', async () => {
  stop = followPromotions(() => {})
  const asked = () => backEnd.sent('SalesPromotion/GetActBalance').length
  const use = async (couponCode: string) => {
    sale.membershipCoupon = [{ couponCode } as Coupon]
    await nextTick()
    await salesPromotionCalculation()
  }
  put(shirt, firstSlot(third))
  await vi.waitFor(() => expect(order().payamount).toBe('70.00'))
  await use('A')
  expect(asked()).toBe(1)
  put(hat, { ...firstSlot(third), actFirstCouponEnabled: true })
  await vi.waitFor(() => expect(order().payamount).toBe('84.00'))
  await use('B')
  expect(asked()).toBe(3)
})

test('a late answer to an earlier cart never changes the present one', async () => {
  const answers: (() => void)[] = []
  play({
    'SalesPromotion/GetActBalance': (sent: Sent) =>
      new Promise((resolve) => answers.push(() => resolve(balance(sent)))),
  })
  put(shirt, firstSlot(third))
  const first = salesPromotionCalculation()
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  addition(cart()[0], 4)
  const second = salesPromotionCalculation()
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  answers[1]()
  await second
  answers[0]()
  await first
  expect(cart()[0]).toMatchObject({ qty: 5, payamount: 350, payPrice: 70, preferentialAmount: 150 })
  // The same cart needs no second question.
  await salesPromotionCalculation()
  expect(answers).toHaveLength(2)
})

test('when pricing fails, typed quantities revert, scanned pieces stay, and a retry prices them', async () => {
  put(shirt, firstSlot(third))
  await salesPromotionCalculation()
  play({ 'SalesPromotion/GetActBalance': refused('活动服务忙') })
  addition(cart()[0], 3)
  subtraction(cart()[0], 1)
  put(hat, firstSlot(flash))
  await expect(salesPromotionCalculation()).rejects.toThrow('活动服务忙')
  expect(cart().map((line) => [line.skuId, line.qty])).toEqual([
    [11, 1],
    [22, 1],
  ])
  expect(promotionPrices.failed).toBe(true)
  expect(openDialogs.map(({ content }) => content)).toEqual([
    ['qtyTakenBack', '活动价没有算出，数量已改回，请重新修改：{0}', '上衣'],
  ])
  openDialogs[0].answer()
  play()
  await salesPromotionCalculation()
  expect([promotionPrices.failed, order().payamount]).toEqual([false, '84.00'])
})

test('a failed price request is not repeated by itself, even during a return', async () => {
  Object.assign(sale, { returnGoodsDatas: { detailList: [], payList: [] } })
  play({ 'SalesPromotion/GetActBalance': refused('活动服务忙') })
  const failed = vi.fn()
  stop = followPromotions(failed)
  put(shirt, firstSlot(third))
  await vi.waitFor(() => expect(failed).toHaveBeenCalled())
  await new Promise((resolve) => setTimeout(resolve, 200))
  expect(failed).toHaveBeenCalledOnce()
  expect(openDialogs).toEqual([])
})

test("a payment by wallet fixes the cart's prices, but cash doesn't because it can be given back", async () => {
  put(shirt, firstSlot(third))
  checkout.payments = [{ out_trade_no: 'W1' } as never]
  await salesPromotionCalculation()
  expect(backEnd.requests).toHaveLength(0)
  checkout.payments = [{} as never]
  await salesPromotionCalculation()
  expect(order().payamount).toBe('70.00')
})

test('a quantity whose promotion was removed stays, even if a later price request fails', async () => {
  put(shirt, firstSlot(third))
  await salesPromotionCalculation()
  addition(cart()[0], 1)
  selectCurrentpromotionData(cart()[0])
  await salesPromotionCalculation()
  play({ 'SalesPromotion/GetActBalance': refused('活动服务忙') })
  put(hat, firstSlot(flash))
  await expect(salesPromotionCalculation()).rejects.toThrow()
  expect([cart()[0].qty, cart()[0].payamount]).toEqual([2, 200])
})

test('a price answer can split a line, and leaves packages, sold lines and lines it omits alone', () => {
  const line = (seq: number, goods: Goods, change: Partial<CartLine> = {}) =>
    ({ ...newLine(goods), seq, payamount: 100, ...change }) as CartLine
  const codes = ['A', 'B', 'C'].map((productUniqueCode) => ({ productUniqueCode }))
  const lines = [
    line(1, shirt, { qty: 3, sdPosOrderUniqueDto: codes }),
    line(2, hat, { packageId: 7 }),
    line(3, shirt, { sourceBillNo: 'XS1', qty: -1 }),
    line(4, hat),
  ]
  const part = (seq: number, qty: number, payamount: number) =>
    ({ ...lines[0], seq, qty, payamount, activiteId: 5, matchRule: true }) as Returned
  const now = withPromotionPrices([part(1, 2, 140), part(1, 1, 100), lines[2]], lines)
  expect(
    now.map(({ seq, qty, payamount, sdPosOrderUniqueDto }) => [seq, qty, payamount, sdPosOrderUniqueDto.length]),
  ).toEqual([
    [1, 2, 140, 2],
    [5, 1, 100, 1],
    [2, 1, 100, 0],
    [3, -1, 100, 0],
    [4, 1, 100, 0],
  ])
  expect(now[2]).toBe(lines[1])
})

test('a split-off part with a new line number keeps the options and the seller of its line', () => {
  const line = (seq: number, qty: number, productProperty: string) =>
    ({ ...newLine(shirt), seq, qty, productProperty, employeeName: productProperty, payamount: 100 * qty }) as CartLine
  const lines = [line(1, 1, '热'), line(2, 3, '冰')]
  const part = (known: CartLine, seq: number, qty: number) => ({
    ...known,
    seq,
    qty,
    ...firstSlot(third),
    matchRule: true,
  })
  const piecesOf = (returned: Returned[], all = lines) =>
    withPromotionPrices(returned, all).map(
      ({ qty, productProperty, employeeName }) => `${productProperty}${employeeName}${qty}`,
    )
  const [hot, iced] = lines
  expect(piecesOf([part(hot, 1, 1), part(iced, 2, 2), part(iced, 7, 1)])).toEqual(['热热1', '冰冰2', '冰冰1'])
  // The same if the part with the new number comes first, and if both lines are split.
  expect(piecesOf([part(iced, 7, 1), part(iced, 2, 2), part(hot, 1, 1)])).toEqual(['热热1', '冰冰2', '冰冰1'])
  const [two, three] = [line(1, 2, '热'), line(2, 3, '冰')]
  const both = [part(two, 1, 1), part(three, 2, 1), part(three, 7, 2), part(two, 8, 1)]
  expect(piecesOf(both, [two, three])).toEqual(['热热1', '热热1', '冰冰1', '冰冰2'])
})

test('a line that no longer meets its promotion costs its full price again', () => {
  const met = { ...newLine(shirt), seq: 1, activiteId: 5, matchRule: true, discount: 0.7, payamount: 70 } as CartLine
  expect(withPromotionPrices([{ ...met, matchRule: false }], [met])).toMatchObject([{ discount: 1, payamount: 100 }])
})

test('a whole-order promotion joins or replaces line promotions, which return when it is removed', () => {
  put(shirt, firstSlot(third))
  put(hat)
  const slots = () => cart().map((line) => [line.activiteId, line.activiteId1])
  selectWholeOrderActivity(whole)
  expect(slots()).toEqual([
    [5, 9],
    [9, 0],
  ])
  enterGoods(offering([], { ...hat, skuId: 23 }), t)
  expect(slots()[2]).toEqual([9, 0])
  replaceActivities(true)
  expect(slots()[0]).toEqual([9, 0])
  enterGoods(offering([third], { ...shirt, skuId: 12 }), t, { activity: third })
  expect(slots()[3]).toEqual([9, 0])
  replaceActivities(false)
  expect([slots()[0], slots()[3]]).toEqual([
    [5, 9],
    [5, 9],
  ])
  selectWholeOrderActivity()
  expect(slots()).toEqual([
    [5, 0],
    [0, 0],
    [0, 0],
    [5, 0],
  ])
  // A typed price excludes the whole order's promotion, also after the order was on hold.
  AmountCalculation(cart()[1], 15)
  addition(cart()[1], 1)
  selectWholeOrderActivity(whole)
  expect([slots()[1], cart()[1].payamount]).toEqual([[0, 0], 30])
  selectWholeOrderActivity()
  // No service says which prices were typed.
  changeCart((lines) =>
    cartLinesOf(
      lines.map((line) => ({ ...line, typedPrice: undefined })),
      null,
    ),
  )
  selectWholeOrderActivity(whole)
  expect([slots()[1], cart()[1].payamount]).toEqual([[0, 0], 30])
})

test('an add-on of the whole-order promotion keeps it when that promotion is chosen again', () => {
  put(shirt)
  selectWholeOrderActivity(whole)
  put(hat, { ...firstSlot(whole), saleTypeID: 2 })
  selectWholeOrderActivity(whole)
  expect(cart()[1].activiteId).toBe(9)
})

test('whole-order promotions are requested without returned goods, and only the last request counts', async () => {
  const answers: ((found: object) => void)[] = []
  play({ 'SalesPromotion/GetBestWholeAct': () => new Promise((resolve) => answers.push(resolve)) })
  put(shirt, { qty: -1 })
  await GetBestWholeAct(cart())
  put(hat)
  const first = GetBestWholeAct(cart())
  // On a busy machine the second question may go out before the first.
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  const second = GetBestWholeAct(cart())
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  answers[1]({ activityInfos: [whole] })
  answers[0]({ activityInfos: [third] })
  await Promise.all([first, second])
  expect(satisfiedActivities()).toEqual([whole])
  expect(backEnd.sent('SalesPromotion/GetBestWholeAct')[0]).toMatchObject({
    activiteyTypeId: 2,
    isReplace: false,
    spDellist: [{ skuId: 22, filterJson: '' }],
  })
})

test('a cashier who checks out right after a piece is told once of the promotion that it brings', async () => {
  // A promotion without a type isn't reported as new again and again.
  const more = { ...activity(10, '满赠'), activityTypeId: undefined }
  play({
    'SalesPromotion/GetBestWholeAct': ({ body }: Sent) => ({
      activityInfos: (body as { spDellist: object[] }).spDellist.length > 1 ? [more] : [],
    }),
  })
  put(shirt)
  expect(await bringsOffers()).toBe(false)
  put(hat)
  expect([await bringsOffers(), satisfiedActivities(), await bringsOffers()]).toEqual([true, [more], false])
  put(hat)
  expect(await bringsOffers()).toBe(false)
  expect(backEnd.sent('SalesPromotion/GetBestWholeAct')).toHaveLength(3)
  play({ 'SalesPromotion/GetBestWholeAct': () => new Promise(() => {}) })
  vi.useFakeTimers()
  put({ ...hat, skuId: 23 })
  const answer = bringsOffers()
  await vi.advanceTimersByTimeAsync(3000)
  vi.useRealTimers()
  expect(await answer).toBe(false)
  // What a customer keeps of a sold order has its price.
  play({ 'SalesPromotion/GetBestWholeAct': { activityInfos: [activity(11, '满减', 2)] } })
  changeCart((lines) => lines.map((line) => ({ ...line, sourceBillNo: 'XS1' })))
  expect(await bringsOffers()).toBe(false)
})

test('checking out asks again for whole-order promotions if the last request got no answer', async () => {
  play({ 'SalesPromotion/GetBestWholeAct': noConnection() })
  put(shirt)
  expect(await bringsOffers()).toBe(false)
  play({ 'SalesPromotion/GetBestWholeAct': { activityInfos: [activity(12, '满减', 2)] } })
  expect(await bringsOffers()).toBe(true)
})

test('goods cost their full price again when a whole-order promotion is removed', async () => {
  stop = followPromotions(() => {})
  put(shirt)
  selectWholeOrderActivity(whole)
  await vi.waitFor(() => expect(order().payamount).toBe('70.00'))
  selectWholeOrderActivity()
  expect([order().payamount, cart()[0].discount]).toEqual(['100.00', 1])
})

test.each([false, true])(
  'a removed whole-order promotion leaves full prices on goods that miss their own (replaced: %s)',
  async (isReplacing) => {
    play({
      'SalesPromotion/GetActBalance': ({ body }: Sent) =>
        (body as { spDellist: CartLine[] }).spDellist.map((line) => {
          const [matchRule, matchRule1] = [line.activiteId === 9, line.activiteId1 === 9]
          const isMet = matchRule || matchRule1
          return { ...line, matchRule, matchRule1, ...(isMet && { discount: 0.9, payamount: line.retailPrice * 0.9 }) }
        }),
    })
    put(shirt, firstSlot(third))
    put(hat, firstSlot(third))
    const sold = { ...newLine(shirt), sourceBillNo: 'XS1', qty: -1, payamount: -50, ...firstSlot(whole) } as CartLine
    changeCart((lines) => [...lines, sold])
    replaceActivities(isReplacing)
    selectWholeOrderActivity(whole)
    await salesPromotionCalculation()
    expect(cart().map(({ payamount }) => payamount)).toEqual([90, 18, -50])
    selectWholeOrderActivity()
    await salesPromotionCalculation()
    expect(cart().map(({ payamount, activiteId }) => [payamount, activiteId])).toEqual([
      [100, 5],
      [20, 5],
      [-50, 9],
    ])
  },
)

test('the whole-order promotion chosen last is suspended while a regular-price coupon is used', () => {
  const regular = (isUsed: boolean) => {
    sale.membershipCoupon = isUsed ? [{ couponCode: 'Z', regularSaleEnabled: true } as Coupon] : []
    calculation()
  }
  const slots = () => cart().map((line) => [line.activiteId, line.activiteId1])
  put(shirt, firstSlot(third))
  put(hat)
  selectWholeOrderActivity(whole)
  regular(true)
  enterGoods(offering([], { ...hat, skuId: 23 }), t)
  selectWholeOrderActivity(whole)
  expect(slots()).toEqual([
    [0, 0],
    [0, 0],
    [0, 0],
  ])
  regular(false)
  expect(slots()).toEqual([
    [5, 9],
    [9, 0],
    [9, 0],
  ])
  regular(true)
  selectWholeOrderActivity()
  regular(false)
  expect(slots()).toEqual([
    [5, 0],
    [0, 0],
    [0, 0],
  ])
})

test('a member keeps the discount of their grade on goods that miss their promotion', async () => {
  state.organizationParameter = { SD0041: '0' }
  sale.memberDetail = { cardCode: 'V1', discount: 0.9 } as Member
  play({
    'SalesPromotion/GetActBalance': ({ body }: Sent) => ({
      spDellist: (body as { spDellist: CartLine[] }).spDellist.map((line) => ({ ...line, matchRule: false })),
    }),
  })
  const found = { ...offering([third]), memberPrices: { cardCode: 'V1', rows: new Map() } }
  enterGoods(found, t)
  await salesPromotionCalculation()
  expect(cart()[0].payamount).toBe(90)
  // The same applies to goods bought cheaper that are changed into normal ones.
  enterGoods({ ...found, goods: hat, offers: undefined }, t, { addOn: { activity: flash, price: 5 } })
  expect(cart()[1].payamount).toBe(5)
  transferToNormalSales(cart()[1])
  expect(cart()[1]).toMatchObject({ saleTypeID: 4, payamount: 18 })
  // Without a price in the list they cost what they always do, until the promotion has answered.
  enterGoods({ ...found, goods: hat, offers: undefined }, t, { addOn: { activity: flash } })
  expect(cart()[2].payamount).toBe(hat.retailPrice)
})

test("the best promotion that the back end chooses isn't applied to goods that must have none", async () => {
  state.parameterPreservation = { ...state.parameterPreservation, SD0058: parameter('3') } as never
  play({
    'SalesPromotion/GetActBalance': ({ body }: Sent) =>
      (body as { spDellist: CartLine[] }).spDellist.map((line) => ({
        ...line,
        ...firstSlot(third),
        matchRule: true,
        payamount: line.retailPrice * 0.7,
      })),
  })
  put(shirt)
  put(hat, { isPositivePrice: true })
  await salesPromotionCalculation()
  expect(order().payamount).toBe('90.00')
  selectCurrentpromotionData(cart()[0])
  put({ ...hat, skuId: 23 })
  await salesPromotionCalculation()
  expect(cart().map(({ payamount }) => payamount)).toEqual([100, 20, 14])
})

test('goods in an exchange without an order get no promotion, neither when added nor later', async () => {
  state.parameterPreservation = { ...state.parameterPreservation, SD0058: parameter('3') } as never
  put(shirt)
  await salesPromotionCalculation()
  sale.currentSalesType = 5
  put(shirt, { qty: -1 })
  await salesPromotionCalculation()
  expect([await offersFor(shirt, 1), backEnd.sent('SalesPromotion/GetActBalance').length]).toEqual([undefined, 1])
})

test.each(['0', '3'])(
  'a promotion that the cashier chooses holds in an exchange without an order, too (SD0058=%s)',
  async (rule) => {
    state.parameterPreservation = { ...state.parameterPreservation, SD0058: parameter(rule) } as never
    sale.currentSalesType = 5
    put(shirt)
    put(hat)
    selectCurrentpromotionData(cart()[0], third)
    await salesPromotionCalculation()
    expect(cart().map(({ payamount }) => payamount)).toEqual([70, 20])
    expect(backEnd.sent('SalesPromotion/GetActBalance')).toMatchObject([{ autoSelectOptimalAct: 0 }])
  },
)

test('a typed price can be taken back, and promotions hold again', () => {
  put(shirt)
  put(hat)
  selectWholeOrderActivity(whole)
  AmountCalculation(cart()[0], 2)
  selectCurrentpromotionData(cart()[0])
  expect(cart()[0]).toMatchObject({ payamount: 100, activiteId: 9, wantsNoActivity: false })
})

test('goods in exchange are priced by the promotions of the sold order, as of its day', async () => {
  state.parameterPreservation = { ...state.parameterPreservation, SD0033: parameter('4') } as never
  const sold = { billDate: '2024-05-04T02:00:00Z', detailList: [], payList: [] }
  Object.assign(sale, { currentSalesType: 5, returnGoodsDatas: sold })
  put(shirt, { qty: -1, sourceBillNo: 'XS1', ...firstSlot(flash) })
  put(shirt, firstSlot(flash))
  await salesPromotionCalculation()
  expect(backEnd.sent('SalesPromotion/GetActBalance')).toMatchObject([
    {
      activityInfos: [{ activityId: 6, activiteyTypeId: 1 }],
      activityDateTime: sold.billDate,
      spDellist: [{ qty: 1 }],
    },
  ])
})

test('a price answer changes prices and promotions, but nothing that was chosen meanwhile', () => {
  const asked = { ...newLine(shirt), seq: 1, productProperty: '热', batchNo: 'A' } as CartLine
  const now = { ...asked, productProperty: '冰', batchNo: 'B' }
  const answer = { ...asked, ...firstSlot(third), matchRule: true, payamount: 70, preBenchmarkPriceId: 8 }
  expect(withPromotionPrices([answer], [now])).toMatchObject([
    { payamount: 70, activiteId: 5, preBenchmarkPriceId: 8, productProperty: '冰', batchNo: 'B' },
  ])
})
