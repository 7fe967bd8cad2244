import { describe, expect, test, vi } from 'vitest'
import { noConnection, plain, refused, type Replies, type Sent } from '#test/openPage'
import { answers, gold } from '#test/member'
import { enter, join, open, page, shows } from '#test/memberAtTill'
import { scanKeys } from '#test/scanKeys'
import { login, opens, shop } from '#test/till'
import { momentText } from '@/common'
import { couponKinds, type CashRule } from '@/members'
import { startScanInputs } from '@/scan'
import { state } from '@/store'
import { addPackage } from '@/pos/goods'
import { order, sale, saleTypes } from '@/pos/sale'
import { cardAdvice } from './refusals'

test('a scanned coupon, unlike other codes, leads to the member and then to the coupon button', async () => {
  const coupons = [
    { couponCode: 'YHQ1005', couponName: '满 100 减 20', couponTypeid: couponKinds.amount },
    { couponCode: 'DHQ7', couponName: '兑换拿铁', couponTypeid: couponKinds.exchange },
  ]
  await open({
    'PaymentManagement/GetPaymentListForPos': [0, 5].map((payTypeid) => ({
      id: 901 + payTypeid,
      payTypeid,
      currencyId: 1,
    })),
    'pos/searchMember': answers({ ...gold, coupons }),
  })
  await shows('扫描商品开始收银')
  await enter('YHQ1005')
  await shows('会员卡、券：先点“卡号/手机号登入”')
  // A phone has two lines for the answer, and no third one.
  expect(document.querySelector('.scan-answer span')?.textContent).toContain('会员卡')
  await join(gold.mobile)
  await shows('王芳')
  await enter('yhq1005')
  await shows('优惠券：在会员右边选用')
  await enter('4711')
  await shows('条码4711不存在')
  expect(page.text()).not.toContain('优惠券：')
  // The member's page would refuse this coupon in a sale of this kind.
  await enter('DHQ7')
  await shows('该券不适用于当前销售类型')
  Object.assign(sale, { currentSalesType: saleTypes.forCoupon })
  const advice = coupons.map(({ couponCode }) => cardAdvice(couponCode, (_key, text) => text))
  expect(advice).toEqual(['该券不适用于当前销售类型', '优惠券：在会员右边选用'])
})

test('a member pays member prices for goods scanned before and after joining, until removed', async () => {
  await open()
  await enter('6901')
  await shows('100.00')
  await join(gold.mobile)
  await shows('王芳')
  await shows('80.00')
  expect(page.sent('AreaVipPriceProject/RedisAreaVipPrice')).toEqual([
    {
      ouId: 3,
      shopId: 11,
      gradeCode: 'GOLD',
      saleDate: expect.stringMatching(/^\d{4}\/\d\d\/\d\dT\d\d:\d\d:59.000Z$/),
      gradeIdGradeName: '金卡',
      isGetOpareaVip: false,
      MemberDiscount: 0.8,
      vipRule: '1',
      productInfoDtos: [{ skuId: 11, productId: 1, retailPrice: 100 }],
    },
  ])
  await enter('6901')
  await shows('160.00')
  await page.tap('王芳')
  expect(page.text()).toContain('没有消费记录')
  await page.tap('移除会员')
  await shows('200.00')
})

test.each<[string, string, Replies]>([
  ['a number that nobody has', '没有找到该会员', {}],
  [
    'a member system that is silent',
    '会员系统没有应答，请再试一次。销售时可先不用会员优惠',
    { 'pos/searchMember': noConnection() },
  ],
  [
    "prices that can't be had",
    '会员价方案已停用',
    { 'AreaVipPriceProject/RedisAreaVipPrice': refused('会员价方案已停用') },
  ],
])('the sale goes on at normal prices after %s', async (reason, words, replies) => {
  await open(replies)
  await enter('6901')
  await shows('100.00')
  await join(reason.startsWith('a number') ? '13911111111' : gold.mobile)
  await shows(words)
  await page.tap('关闭')
  await enter('6901')
  await shows('200.00')
})

const heldAt = '2026-12-23T01:00:00Z'
/** Orders on hold with a cream for 100 each, and a second member. */
function onHold(...orders: { id: number; mbCardCode?: string }[]): Replies {
  const held = orders.map((order) => ({
    billCode: `XS${order.id}`,
    billDate: heldAt,
    payamount: 100,
    qty: 1,
    employeeID: 0,
    ...order,
  }))
  const cream = {
    productId: 1,
    skuId: 11,
    productName: '面霜',
    retailPrice: 100,
    payPrice: 100,
    payamount: 100,
    qty: 1,
  }
  const red = { ...gold, cardCode: 'VIP8', memberName: '李红' }
  return {
    'ModuleManagement/GetButtonPermission': { NormalSales: 1, hangingOrder: 1 },
    'SdPosCacheorder/QuestCacheOrderCount': held.length,
    'SdPosCacheorder/QuestCacheOrder': { items: held, totalCount: held.length },
    'SdPosCacheorder/Get': ({ fields }: Sent) => ({
      ...held.find(({ id }) => id === Number(fields.id)),
      detailList: [{ ...cream, seq: 1 }],
    }),
    'SdPosCacheorder/Create': 1,
    'pos/searchMember': ({ fields }: Sent) => answers(fields.memberCardCodeOrMobile === 'VIP8' ? red : gold),
  }
}

test.each<[string, object, string, Replies]>([
  ['goes with an order that was held without one', {}, '80.00', {}],
  ['also tells of the member’s other order', {}, `王芳 还有 1 张挂单：${momentText(heldAt)} ¥100.00`, {}],
  ['gives way to the order’s own member', { mbCardCode: 'VIP8' }, '李红', {}],
  [
    'keeps no order back whose prices don’t come',
    {},
    '100.00',
    { 'AreaVipPriceProject/RedisAreaVipPrice': refused('会员价方案已停用') },
  ],
])('a member card entered before 取单 %s', async (_what, more, text, replies) => {
  await open({ ...onHold({ id: 8, ...more }, { id: 9, mbCardCode: 'VIP7' }), ...replies })
  await join(gold.mobile)
  await shows('王芳')
  await page.tap('取单')
  await shows('XS8')
  await page.tap('XS8')
  await shows('面霜')
  await shows(text)
  expect(page.text()).not.toContain('单号会员姓名')
})

const question = '王芳 的会员卡用于哪一单？'
test.each([
  ['the one that is taken next', '新取的单', { mbCardCode: '', payamount: '100.00' }, '80.00', true],
  ['the one that goes back', '放回的单', { mbCardCode: 'VIP7', payamount: '80.00' }, '100.00', false],
])('a member card on a wrong order from hold can go to %s', async (_which, button, back, price, isHere) => {
  await open(onHold({ id: 8 }, { id: 9 }))
  await join(gold.mobile)
  await shows('王芳')
  await page.tap('取单', 'XS8')
  await shows('80.00')
  await page.tap('取单', 'XS9')
  await shows(question)
  await page.tap(button)
  await shows('面霜')
  await shows(price)
  expect(page.text().includes('王芳')).toBe(isHere)
  expect(page.sent('SdPosCacheorder/Create')).toMatchObject([{ sdPosOrderInputDto: { id: 8, ...back } }])
})

test.each([
  ['before 取单 is mostly for the order that is taken next', true, { mbCardCode: '' }],
  ['behind 取单 is mostly for the order in hand', false, { mbCardCode: 'VIP7' }],
])('the main button reflects that a member card shown %s', async (_when, cameFirst, back) => {
  await open(onHold({ id: 8 }, { id: 9 }))
  if (cameFirst) await join(gold.mobile)
  await page.tap('取单', 'XS8')
  await shows('面霜')
  if (!cameFirst) await join(gold.mobile)
  await shows('80.00')
  await page.tap('取单', 'XS9')
  await shows(question)
  document.querySelector<HTMLElement>('.dialog .main')!.click()
  await vi.waitFor(() =>
    expect(page.sent('SdPosCacheorder/Create')).toMatchObject([{ sdPosOrderInputDto: { id: 8, ...back } }]),
  )
})

test('a member card joins its own order even if putting the wrong one back on hold first fails', async () => {
  await open({ ...onHold({ id: 8 }, { id: 9 }), 'SdPosCacheorder/Create': refused('维护中') })
  await join(gold.mobile)
  await shows('王芳')
  await page.tap('取单', 'XS8')
  await shows('80.00')
  await page.tap('取单', 'XS9', '新取的单')
  await shows('维护中')
  page.replies['SdPosCacheorder/Create'] = 1
  await page.tap('XS9', '挂单并取单')
  await shows('面霜')
  await shows('王芳')
})

test.each([
  ['is back on hold with it', ['挂单并取单'], 1],
  ['has lost its only goods', [], 0],
])("the member of an order doesn't join the next one when the first order %s", async (_how, answer, count) => {
  await open(onHold({ id: 8, mbCardCode: 'VIP8' }, { id: 9 }))
  await page.tap('取单', 'XS8')
  await shows('李红')
  if (!count) await page.tap('删除')
  await page.tap('取单', 'XS9', ...answer)
  await shows('面霜')
  await shows('100.00')
  expect(page.text()).not.toContain('李红')
  const own = { sdPosOrderInputDto: { id: 8, mbCardCode: 'VIP8' } }
  expect(page.sent('SdPosCacheorder/Create')).toMatchObject(count ? [own] : [])
})

test('an order from hold leaves the cart with its member when another kind of sale begins', async () => {
  const rights = { NormalSales: 1, ReturnWithoutReceipt: 1 }
  await open({ ...onHold({ id: 8, mbCardCode: 'VIP8' }), 'ModuleManagement/GetButtonPermission': rights })
  await page.tap('取单', 'XS8')
  await shows('李红')
  await page.tap('更多', '无单退换', '无单退换')
  await page.settle()
  expect(page.text()).not.toContain('李红')
  expect(page.text()).not.toContain('面霜')
})

test.each([
  ['a cart that was rung up here', [], '80.00'],
  ['an order from hold to which goods were added', ['取单', 'XS8'], '160.00'],
])('%s goes on hold together with its member card', async (_which, taps, price) => {
  await open(onHold({ id: 8 }, { id: 9 }))
  await page.tap(...taps)
  await enter('6901')
  await join(gold.mobile)
  await shows(price)
  await page.tap('取单', 'XS9', '挂单并取单')
  await shows('面霜')
  expect(page.text()).not.toContain('王芳')
  expect(page.sent('SdPosCacheorder/Create')).toMatchObject([{ sdPosOrderInputDto: { mbCardCode: 'VIP7' } }])
})

test('a member stays with all points in another kind of sale, and is removed by 清空商品', async () => {
  await open({ 'ModuleManagement/GetButtonPermission': { NormalSales: 1, ReturnWithoutReceipt: 1 } })
  await join(gold.mobile)
  await shows('王芳')
  await page.tap('更多', '无单退换')
  await enter('6901')
  await shows('-¥80.00')
  // Some of the points are in use for these goods.
  Object.assign(sale, { memberDetail: { ...sale.memberDetail, availableIntegral: 1 } })
  await page.tap('更多', '正常销售', '正常销售')
  await vi.waitFor(() => expect(sale.memberDetail).toMatchObject({ cardCode: gold.cardCode, availableIntegral: 3000 }))
  await enter('6901')
  await shows('¥80.00')
  await page.tap('更多', '清空商品', '清空商品')
  await shows('卡号/手机号登入')
})

test("the member of a returned order doesn't join the next sale", async () => {
  await open({ 'ModuleManagement/GetButtonPermission': { NormalSales: 1 } })
  await enter('6901')
  await join(gold.mobile)
  await shows('80.00')
  const sold = { billCode: 'XS1', detailList: [], payList: [] } as unknown as typeof sale.returnGoodsDatas
  Object.assign(sale, { currentSalesType: saleTypes.goodsBack, returnGoodsDatas: sold })
  await page.tap('更多', '正常销售', '正常销售')
  await shows('卡号/手机号登入')
})

test('removing a member asks before coupons are given up, even if they are not reserved yet', async () => {
  await open()
  await enter('6901')
  await join(gold.mobile)
  await shows('80.00')
  Object.assign(sale, {
    membershipCoupon: [{ couponCode: 'A', couponName: '二十', couponTypeid: 1, denomination: 20 }],
  })
  await page.tap('王芳', '移除会员')
  await shows('优惠券和积分会取消')
  await page.tap('取消')
  expect(sale.memberDetail).toMatchObject({ cardCode: gold.cardCode })
})

test('the retail total is shown only if the discount beside it explains what is due', async () => {
  await open()
  await enter('6901')
  await join(gold.mobile)
  await shows('共 1 件 · ¥100.00 优惠 ¥20.00')
  Object.assign(sale, { integralUse: { payNum: 500, amount: 5, moneyShow: 5 } })
  await shows('共 1 件 · 优惠 ¥20.00 ¥75.00')
})

const memberField = '请录入会员卡号或手机号'
/** Opens a till that asks for each customer's card by itself. */
async function openAsking() {
  startScanInputs()
  await open({
    'BasParaConfig/GetParaByOuIdAndShopId': {
      ...(shop['BasParaConfig/GetParaByOuIdAndShopId'] as object),
      SD0182: { paraValue: '1', tempPara: '' },
    },
  })
  await vi.waitFor(() => expect(document.querySelector(`[placeholder="${memberField}"]`)).not.toBeNull())
}
const event = (code: string) => window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code } }))

describe.each([
  ['event', event],
  ['keys', scanKeys],
])('codes scanned by %s while the till asks for the member', (_input, read) => {
  async function scan(...codes: string[]) {
    for (const code of codes) {
      // Sooner it would be the same code, read twice.
      await new Promise((resolve) => setTimeout(resolve, 320))
      await read(code)
    }
  }

  test.each([
    ['by itself', 1],
    ['by itself', 3],
    ['after a tap', 3],
  ])('codes that belong to no member are added as goods when the till asks %s: %i', async (asked, count) => {
    if (asked === 'by itself') await openAsking()
    else {
      startScanInputs()
      await open()
      await page.tap('卡号/手机号登入')
    }
    await scan(...Array.from({ length: count }, () => '6901'))
    await page.tap('关闭')
    await shows(`共 ${count} 件`)
  })

  test("an unknown member card is reported, and isn't listed as a missing piece", async () => {
    await openAsking()
    await scan('OLD-7')
    await page.tap('确定')
    await shows('没有找到该会员')
    await page.tap('关闭')
    await shows('条码OLD-7不存在')
    expect(page.text()).not.toContain('没有计入')
  })

  test('a typed phone number replaces scanned codes in the field, which are added as goods', async () => {
    await openAsking()
    await scan('6901', '6901')
    await page.type(memberField, gold.mobile)
    await page.tap('确定')
    await shows('王芳')
    await shows('¥160.00')
  })

  test('a piece scanned while the member is looked up is added at the member price', async () => {
    let found = () => {}
    await openAsking()
    page.replies['pos/searchMember'] = () => new Promise((resolve) => (found = () => resolve(answers(gold))))
    await page.type(memberField, gold.mobile)
    await page.tap('确定')
    await scan('6901')
    found()
    await shows('王芳')
    await shows('¥80.00')
  })

  test("a card scanned twice, or over a number begun by hand, isn't taken for goods", async () => {
    await openAsking()
    await page.type(memberField, '13')
    await scan(gold.mobile, gold.mobile, '6901')
    await page.tap('确定')
    await shows('王芳')
    await shows('¥80.00')
    expect(page.text()).not.toContain('没有计入')
  })
})

test.each([
  ['is scanned right before the member joins', 'scanned first'],
  ['is scanned while the till asks for the member, who then is registered,', 'registered'],
])('a piece that %s gets the promotions for members before the payment opens', async (_when, way) => {
  const activity = { activityId: 5, activityTypeId: 1, activityCode: 'HD5', activityName: '会员专享' }
  let offer = () => {}
  startScanInputs()
  await open({
    ...opens('isOpenBundleActivity'),
    'SalesPromotion/GetRedisAllActivite': ({ fields }: Sent) =>
      fields.memberModel ? new Promise((resolve) => (offer = () => resolve([activity]))) : [],
    'SalesPromotion/GetActBalance': ({ fields }: Sent) => ({
      spDellist: (fields.spDellist as object[]).map((line) => ({ ...line, matchRule: true, payamount: 60 })),
    }),
    'pos/GetRegisterConfig': answers({ member_BASIC_DTOS: [{ name: 'Mobile', title: '手机号', tag: 'mobile' }] }),
    'pos/RegisterByConfig': answers(gold),
  })
  if (way === 'registered') {
    await page.tap('卡号/手机号登入')
    event('6901')
    await page.tap('会员注册')
    await shows('手机号')
    await page.tap('注册')
  } else {
    let answer = () => {}
    page.replies['HubInvPhysicalManagement/QueryInvQty'] = () =>
      new Promise((resolve) => (answer = () => resolve([{ skuId: 11, invQty: 5 }])))
    event('6901')
    await vi.waitFor(() => expect(page.sent('SalesPromotion/GetRedisAllActivite')).toHaveLength(1))
    await join(gold.mobile)
    await shows('王芳')
    answer()
  }
  await shows('¥80.00')
  await page.tap('结算')
  await vi.waitFor(() => expect(page.sent('SalesPromotion/GetRedisAllActivite')).toHaveLength(2))
  await page.settle()
  expect(page.stack.pages).toHaveLength(1)
  offer()
  await vi.waitFor(() => expect(page.stack.pages).toHaveLength(2))
  expect(order().payamount).toBe('60.00')
})

test('a customer can join by a code of the salesperson, which is loaded only after a tap', async () => {
  await open({ 'pos/QueryQrCode': plain({ code: 0, msg: 'https://join.test/E1' }) })
  await page.tap('卡号/手机号登入')
  expect(page.sent('pos/QueryQrCode')).toEqual([])
  await page.tap('顾客扫码入会')
  expect(page.sent('pos/QueryQrCode')).toMatchObject([{ employeeCode: 'E1' }])
  expect(document.querySelector('.qr-code')).not.toBeNull()
})

test('a till set to ask each customer for a member card also asks the first one', async () => {
  await open({
    'BasParaConfig/GetParaByOuIdAndShopId': {
      ...(shop['BasParaConfig/GetParaByOuIdAndShopId'] as object),
      SD0182: { paraValue: '1', tempPara: '' },
    },
  })
  await vi.waitFor(() => expect(document.querySelector('[placeholder="请录入会员卡号或手机号"]')).not.toBeNull())
})

test('a restarted till shows its last sale, and asks for no salesperson before they are loaded', async () => {
  state.salesman = null
  const now = Date.now()
  const sold = { id: now, billCode: 'XS7', payamount: 100, change: 0, soldAt: now }
  await open({}, { [`lastSales:shop ${login.shopID}`]: [sold] })
  await shows('收款成功')
  expect(page.text()).not.toContain('请选择营业员')
})

test("ending a reminder for out-of-stock goods keeps a colleague's newer remark", async () => {
  const wish = {
    id: 5,
    shopId: 11,
    mbCardCode: gold.cardCode,
    productName: '防风冲锋衣',
    skuSpecValue: '橙 / M',
    remark: '要 L 码',
    intentionStatus: 1,
    createdTime: '2027-01-18T02:00:00Z',
  }
  let now = { ...wish }
  await open({
    'SdBackorderIntentionRegistration/GetBackorderIntention': () => [now],
    'SdBackorderIntentionRegistration/Update': true,
  })
  await join(gold.mobile)
  await shows('有1个意向商品')
  expect(page.sent('SdBackorderIntentionRegistration/GetBackorderIntention')[0]).toEqual({
    ouIds: [3],
    shopIds: [11],
    memberCard: [gold.cardCode],
  })
  now = { ...wish, remark: '改要 XL' }
  await page.tap('不再提醒')
  await shows('有0个意向商品')
  expect(page.requests.filter(({ name }) => name.endsWith('Registration/Update')).map(({ body }) => body)).toEqual([
    [{ ...wish, remark: '改要 XL', intentionStatus: 2 }],
  ])
})

test('out-of-stock goods are registered only once if the answer is lost and the user taps again', async () => {
  const wishes: object[] = []
  const path = 'SdBackorderIntentionRegistration'
  await open({
    'ModuleManagement/GetButtonPermission': { NormalSales: 1 },
    [`${path}/GetBackorderIntention`]: () => [...wishes],
    [`${path}/Update`]: noConnection(),
  })
  await enter('6901')
  await join(gold.mobile)
  await shows('80.00')
  await page.tap('更多', '缺货登记')
  await shows('登记后会清空这一单')
  await page.tap('确定')
  await shows('没有收到结果')
  // The registration arrives late.
  wishes.push({ id: 5, skuId: 11, qty: 1 })
  await page.tap('确定')
  await shows('已登记')
  expect(page.sent(`${path}/Update`)).toHaveLength(1)
  expect(page.text()).not.toContain('王芳')
})

test('an out-of-stock package is registered as its single goods, which are named first', async () => {
  const path = 'SdBackorderIntentionRegistration'
  await open({
    'ModuleManagement/GetButtonPermission': { NormalSales: 1 },
    [`${path}/GetBackorderIntention`]: [],
    [`${path}/Update`]: null,
  })
  await join(gold.mobile)
  await shows('王芳')
  const shirt = {
    seq: 1,
    packagePGroupId: 1,
    markup: 0,
    productProperty: '',
    productId: 1,
    skuId: 11,
    productName: '上衣',
  }
  const group = { id: 1, productLst: [], selectProductLst: [{ ...shirt, barcode: '6901', retailPrice: 100 }] }
  const pack = { id: 9, packageCode: 'TC', packageName: '套餐', price: 25, pgroupLst: [group] }
  await addPackage(pack, (_key, text) => text)
  await page.tap('更多', '缺货登记')
  expect(page.text()).toMatch(/上衣 × 1 登记后会清空这一单/)
  await page.tap('确定')
  await shows('已登记')
  expect(page.requests.find(({ name }) => name === `${path}/Update`)?.body).toMatchObject([{ skuId: 11, qty: 1 }])
})

test('the till uses no more points than the sale is worth, and asks before reducing them', async () => {
  const rule = {
    tacticCode: 'JF',
    integral: 100,
    cashAmount: 1,
    limitTypeid: 1,
    limitDown: 0,
    limitUp: 500,
  } as CashRule
  await open({
    'pos/OccupyIntegralAndCoupon': answers({ isSuccess: true, respondCode: 'H1', message: null }),
    'pos/SearchIntegralAndCouponReleaseLogByGuId': answers({ couponOccupys: [] }),
    'pos/CouponsUsedCheckBool': answers({ isEnableUse: true }),
  })
  await enter('6901')
  await join(gold.mobile)
  await shows('80.00')
  Object.assign(sale, { cashRuleForMember: rule, integralUse: { payNum: '10000', amount: '100.00', payTypeid: 6 } })
  await page.tap('结算')
  await shows('积分抵现不允许超收')
  await page.tap('取消')
  expect(page.sent('pos/OccupyIntegralAndCoupon')).toEqual([])
  await page.tap('结算', '确定')
  await vi.waitFor(() => expect(page.sent('pos/OccupyIntegralAndCoupon')).toMatchObject([{ occupyIntegral: 8000 }]))
  expect(sale.integralUse).toMatchObject({ payNum: '8000', amount: '80.00' })
})
