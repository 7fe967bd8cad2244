import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { noConnection, openPage, plain, refused, storeUser, type Replies } from '../../../../tests/support/openPage'
import { storage } from '../../../../tests/support/storage'
import { login, shop } from '../../../../tests/support/till'
import { askOpenQuestions } from '@/pos/counter'
import { lastSale } from '@/pos/orders'
import { lookForReversals, reversed } from '@/tillServices'
import { gradePoints, sumScore, wholeAmount } from './bonus'
import './PaymentPage.vue'
import './RecordsPage.vue'
import './TopUpPage.vue'

let page: Awaited<ReturnType<typeof openPage>> | undefined
afterEach(() => {
  page?.close()
  page = undefined
})
const shows = (text: string) => vi.waitFor(() => expect(page!.text()).toContain(text))

const wallets = [
  { id: 906, payTypeid: 2, paymentName: '支付宝', currencyId: 1, currencyName: '人民币' },
  { id: 901, payTypeid: 0, paymentName: '现金', currencyId: 1, currencyName: '人民币' },
]
const record = {
  billNo: 'CZ7',
  billTypeId: 2,
  billTypeIdTValue: '充值',
  cardCode: 'VIP1',
  memberName: '王芳',
  rechargeAmount: 500,
  presentAmount: 50,
  orgAmount: 0,
  amount: 550,
  rechargeTime: '2026-12-23T01:00:00Z',
  createBy: '李敏',
}
const recordsOf = (...items: object[]) => ({
  pagedResultDtoList: { items, totalCount: items.length },
  totalDto: { rechargeAmount: 500, presentAmount: 50 },
})
const paid = { code: 0, trade_state: 'SUCCESS', out_Trade_No: 'ZF1', trade_Amount: 50000, trade_no: 'W1' }

async function openTill(replies: Replies = {}, kept = {}) {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login, ...kept },
    replies: {
      ...shop,
      'ModuleManagement/GetButtonPermission': { NormalSales: 1, appMemberrecharge: 1 },
      'PaymentManagement/GetPaymentListForPos': wallets,
      'APIParameter/CheakPayFastPayDetailInfo': [],
      'DenominationManagement/GetRechargeDenomination': [{ denomination: 500 }, { denomination: 100 }],
      'MemberManagement/GetMemberInfo': { groupId: 1, id: 5, gradeId: 2, cardCode: 'VIP1', memberName: '王芳' },
      'MemberGradeManagement/Get': { depositAmount: 100, depositPresentIntegral: 10 },
      'CrmTagManagement/GetCrmMemberTagsByMemberId': [],
      'ActivityRechargeManagement/GetMemberActvityForRecharge': [
        { activityId: 1, activityName: '充 500 送 50', persentAmount: 50, persentIntegral: 2.5 },
        { activityId: 2, activityName: '另一个' },
      ],
      // A member who has never topped up.
      'CrmMemberRechargeRecordManagement/GetALLRechargeDaybDic': null,
      'MemberRechargeManagement/Recharge': { billCode: 'CZ7', channelId: 11, ouId: 3 },
      'Alipay/Submit': paid,
      ...replies,
    },
  })
}
/** Opens the top-up above the cashier's page, and chooses 500 for 王芳. */
async function topUp(replies: Replies = {}, kept = {}) {
  await openTill(replies, kept)
  await shows('扫描商品开始收银')
  void page!.stack.open('/pages/mobilePOS/appMemberrecharge/index')
  await shows('500')
  await page!.type('会员卡号或手机号', 'VIP1')
  await page!.tap('搜索')
  await shows('王芳')
  await page!.tap('500')
  await shows('52.5')
  await page!.tap('充值 500 元')
  await shows('支付详情')
}
async function payByWallet(name = '支付宝') {
  await page!.tap(name, '确认结账')
  await page!.type('扫描或输入顾客付款码', '280001')
  await page!.tap('收款')
}

test('a top-up paid by wallet is booked once, with the bonus that was offered', async () => {
  await topUp()
  await payByWallet()
  await shows('充值记录')
  expect(page!.sent('Alipay/Submit')).toMatchObject([{ payAmount: 50000, paymentSource: 1 }])
  expect(page!.sent('MemberRechargeManagement/Recharge')).toMatchObject([
    {
      memberId: 5,
      rechargeAmount: 500,
      presentIntegralForGrade: 50,
      channelId: 11,
      createBy: '李敏',
      personnelName: '李敏',
      presentForActivityRecharge: { activityId: 1 },
      rechargeTypes: [{ payTypeId: 2, paymentId: 906, payAmount: 500 }],
    },
  ])
})

test('after a top-up the last sale is no longer shown, and the next member must be searched for', async () => {
  const sold = { id: 7, billCode: 'XS1', payamount: '80.00', change: 20, soldAt: Date.now() }
  await topUp({}, { 'lastSales:shop 11': [sold] })
  expect(lastSale.value?.billCode).toBe('XS1')
  await payByWallet()
  await shows('充值记录')
  expect(lastSale.value).toBeUndefined()
  await page!.stack.back()
  await shows('充值金额')
  // The member who was found stays for another top-up.
  await shows('王芳')
  await page!.type('会员卡号或手机号', '13800000002')
  await page!.tap('500', '充值 500 元')
  await shows('请输入充值用户卡号以及充值金额')
  expect(page!.text()).not.toContain('支付详情')
  // The number was corrected before the answer came.
  let answer = (_member: object) => {}
  page!.replies['MemberManagement/GetMemberInfo'] = () => new Promise<object>((resolve) => (answer = resolve))
  await page!.tap('搜索')
  await page!.type('会员卡号或手机号', '13800000003')
  answer({ groupId: 1, id: 6, cardCode: 'VIP2', memberName: '李明' })
  await page!.settle()
  expect(page!.text()).not.toContain('李明')
})

test.each([12, 10])(
  "a company's top-up by transfer is only recorded, and isn't cash in the drawer: kind %i",
  async (payTypeid) => {
    const transfer = { id: 915, payTypeid, paymentName: '对公转账', currencyId: 1, currencyName: '人民币' }
    await topUp({ 'PaymentManagement/GetPaymentListForPos': [...wallets, transfer] })
    await page!.tap('现金')
    expect(page!.text()).not.toContain('只记账')
    await page!.tap('对公转账')
    await shows('只记账，不收款')
    await page!.tap('确认结账')
    await shows('充值记录')
    expect(page!.sent('MemberRechargeManagement/Recharge')).toMatchObject([
      { rechargeTypes: [{ payTypeId: payTypeid, paymentId: 915, payAmount: 500 }] },
    ])
  },
)

test('a top-up warns when its bonus is unknown, and the bonus can be looked up again', async () => {
  const activities = 'ActivityRechargeManagement/GetMemberActvityForRecharge'
  await openTill({ [activities]: noConnection() })
  await shows('扫描商品开始收银')
  const offered = [{ activityId: 1, activityName: '充 500 送 50', persentAmount: 50 }]
  void page!.stack.open('/pages/mobilePOS/appMemberrecharge/index')
  await shows('500')
  await page!.type('会员卡号或手机号', 'VIP1')
  await page!.tap('搜索')
  await shows('王芳')
  await page!.tap('500')
  await shows('没有查到赠送，点此重试')
  // The customer is waiting, so a silent connection gets only eight seconds.
  page!.replies[activities] = () => new Promise(() => {})
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  await page!.tap('充值 500 元')
  await vi.advanceTimersByTimeAsync(8000)
  vi.useRealTimers()
  await shows('没有查到赠送，仍然充值？ 取消 充值，不赠送')
  await page!.tap('取消')
  page!.replies[activities] = offered
  await page!.tap('没有查到赠送，点此重试')
  await shows('充 500 送 50')
  expect(page!.text()).not.toContain('没有查到赠送')
})

test.each([
  ['and gets it', [{ activityId: 1, activityName: '充 500 送 50', persentAmount: 50 }]],
  ['and there is none', []],
])('once the line is back, a top-up looks up its unknown bonus without a question, %s', async (_case, offered) => {
  const activities = 'ActivityRechargeManagement/GetMemberActvityForRecharge'
  await openTill({ [activities]: noConnection() })
  await shows('扫描商品开始收银')
  void page!.stack.open('/pages/mobilePOS/appMemberrecharge/index')
  await shows('500')
  await page!.type('会员卡号或手机号', 'VIP1')
  await page!.tap('搜索')
  await shows('王芳')
  await page!.tap('500')
  await shows('没有查到赠送，点此重试')
  page!.replies[activities] = offered
  await page!.tap('充值 500 元')
  await shows('支付详情')
  await page!.tap('现金', '确认结账')
  await shows('充值记录')
  expect(page!.sent('MemberRechargeManagement/Recharge')).toMatchObject([
    { presentForActivityRecharge: offered[0] ?? null },
  ])
})

test('salespersons that could not be loaded are loaded again when the cashier wants them', async () => {
  await openTill()
  await shows('扫描商品开始收银')
  const list = 'EmployeeManagement/GetAllListForSelect'
  const found = page!.replies[list]
  page!.replies[list] = noConnection()
  void page!.stack.open('/pages/mobilePOS/appMemberrecharge/index')
  await shows('有数据加载失败是否重新加载？')
  await page!.tap('取消')
  page!.replies[list] = found
  await page!.tap('营业员')
  await vi.waitFor(() => expect(document.querySelector('.sheet, [role=dialog]')?.textContent).toContain('李敏'))
})

test.each([
  ['a lost answer', noConnection()],
  ['a success without a result', null],
])('a top-up with %s is looked up in the records, and neither booked again nor refunded', async (_case, answer) => {
  await topUp({ 'MemberRechargeManagement/Recharge': answer, 'Alipay/Refund': paid })
  // Another till books the same in the meantime.
  const other = { ...record, billNo: 'CZ6' }
  page!.replies['CrmMemberRechargeRecordManagement/GetALLRechargeDaybDic'] = recordsOf(other)
  await payByWallet()
  await shows('充值记录里还没有这一笔')
  void page!.stack.back()
  await shows('这一笔还没有结束')
  await page!.tap('确定')
  page!.replies['CrmMemberRechargeRecordManagement/GetALLRechargeDaybDic'] = recordsOf(record, other)
  await page!.tap('再查一次')
  await shows('CZ7')
  expect(page!.sent('MemberRechargeManagement/Recharge')).toHaveLength(1)
  expect(page!.sent('Alipay/Refund')).toEqual([])
})

test("a top-up that was booked after the till's look-up isn't booked again", async () => {
  await topUp({ 'MemberRechargeManagement/Recharge': noConnection() })
  await payByWallet()
  await shows('充值记录里还没有这一笔')
  page!.replies['CrmMemberRechargeRecordManagement/GetALLRechargeDaybDic'] = recordsOf(record)
  await page!.tap('重新提交')
  await shows('CZ7')
  expect(page!.sent('MemberRechargeManagement/Recharge')).toHaveLength(1)
})

test("a top-up without an answer can't be booked again or refunded while it may still arrive", async () => {
  await topUp({ 'MemberRechargeManagement/Recharge': noConnection(), 'Alipay/Refund': paid })
  await payByWallet()
  for (const action of ['重新提交', '放弃']) {
    await shows('充值记录里还没有这一笔')
    await page!.tap(action)
    await shows('可能还在处理')
    await page!.tap('确定')
  }
  expect(page!.sent('Alipay/Refund')).toEqual([])
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 120_000 })
  onTestFinished(() => void vi.useRealTimers())
  await page!.tap('放弃', '放弃')
  await shows('500 元已退回顾客的支付宝')
  await page!.tap('确定')
  await shows('充值 500 元')
  expect(page!.sent('MemberRechargeManagement/Recharge')).toHaveLength(1)
})

/** The top-up's record may have another name for the user. */
const job = { request: { rechargeAmount: 500, createBy: 'limin' }, cardCode: 'VIP1', memberName: '王芳', known: [] }
const sentTopUp = {
  'service:topUp:111': { job, stage: 'sent', payments: [{ amount: 500, out_trade_no: 'ZF1' }], trades: [] },
}

test.each([
  ['', 'sent'],
  [', though a full disk has kept only its payment', 'paying'],
])('a till that was closed in the middle of a top-up opens with it, and finds it booked%s', async (_case, stage) => {
  const kept = { 'service:topUp:111': { ...sentTopUp['service:topUp:111'], stage } }
  await openTill({ 'CrmMemberRechargeRecordManagement/GetALLRechargeDaybDic': recordsOf(record) }, kept)
  await shows('CZ7')
  expect(page!.sent('MemberRechargeManagement/Recharge')).toEqual([])
})

test.each(['paying', 'missing'])(
  "a top-up whose payment is being refunded isn't booked after a restart (%s)",
  async (stage) => {
    const kept = { ...sentTopUp['service:topUp:111'], stage, sentAt: 0 }
    const payments = kept.payments.map((payment) => ({ ...payment, paymentName: '支付宝', goesBack: true }))
    await openTill({}, { 'service:topUp:111': { ...kept, payments } })
    if (stage === 'missing') {
      await shows('充值记录里还没有这一笔')
      await page!.tap('重新提交')
    }
    await shows('退款结果未知')
    await page!.tap('确认结账')
    await shows('上一笔付款的退款还没有结果')
    expect(page!.sent('MemberRechargeManagement/Recharge')).toEqual([])
  },
)

test('after a restart an unfinished sale comes first, and an unfinished top-up after it', async () => {
  const openSale = {
    posLogin: login,
    sale: { commodityCollectionData: [{ seq: 1, skuId: 11, qty: 1, productName: '上衣' }] },
    payments: [{ paymentId: 901, payTypeid: 0, paymentName: '现金', currencyId: 1, amount: 20 }],
    trades: [],
  }
  await openTill(
    { 'CrmMemberRechargeRecordManagement/GetALLRechargeDaybDic': recordsOf(record) },
    { ...sentTopUp, openSale },
  )
  await shows('完成收款')
  expect(page!.stack.pages).toHaveLength(2)
  void page!.stack.back()
  await shows('返回后要重新录入')
  await page!.tap('返回商品')
  await shows('CZ7')
})

test.each([
  ['支付宝', 2, 'Alipay', '充值失败'],
  ['微信', 3, 'Wechat', ''],
])('a refused top-up gives %s its money back', async (paymentName, payTypeid, gateway, refund_Reason) => {
  await topUp({
    'PaymentManagement/GetPaymentListForPos': [{ ...wallets[0], payTypeid, paymentName }, wallets[1]],
    'MemberRechargeManagement/Recharge': refused('会员已冻结'),
    [`${gateway}/Submit`]: paid,
    [`${gateway}/Refund`]: paid,
  })
  await payByWallet(paymentName)
  await shows('会员已冻结')
  await shows(`500 元已退回顾客的${paymentName}`)
  expect(page!.sent(`${gateway}/Refund`)).toMatchObject([{ out_Trade_No: 'ZF1', refund_Amount: 50000, refund_Reason }])
  await page!.tap('确定')
  await shows('现金')
})

test('a cashier who leaves a top-up with an unknown payment is told how to check it, not to refund', async () => {
  await topUp({ 'Alipay/Submit': noConnection() })
  await payByWallet()
  await shows('付款结果未知')
  await page!.tap('确定', '关闭')
  // A customer who offers cash by now is served with the same two buttons.
  await page!.tap('现金', '确认结账')
  await shows('顾客没付款，点“没有付款”')
  expect(page!.sent('MemberRechargeManagement/Recharge')).toEqual([])
  void page!.stack.back()
  await vi.waitFor(() => expect(page!.text().match(/顾客没付款，点“没有付款”/g)).toHaveLength(2))
})

test('a top-up keeps its payment when the sign-in expires, and can be booked after a new one', async () => {
  await topUp({ 'MemberRechargeManagement/Recharge': plain({}, 401) })
  await payByWallet()
  await shows('用户未登录或登录失效')
  // The sign-in opens above the work, and would open above the next test's. Its page may have to be compiled first.
  await vi.waitFor(() => expect(page!.text()).toContain('重新登录后继续刚才的工作'))
  await page!.stack.back()
  page!.replies['MemberRechargeManagement/Recharge'] = { billCode: 'CZ7', channelId: 11, ouId: 3 }
  await page!.tap('确认结账')
  await shows('充值记录')
  expect([page!.sent('Alipay/Submit').length, page!.sent('Alipay/Refund').length]).toEqual([1, 0])
})

test('a top-up is reversed only once, and the till reminds users until the customer has the money', async () => {
  await topUp({
    'ModuleManagement/GetButtonPermission': {
      NormalSales: 1,
      appMemberrecharge: 1,
      PosVipRechargeRefund: 1,
      abnormalRefund: 1,
    },
    'MemberRechargeManagement/Reversal': noConnection(),
    'SdPosOrder/GetPayOutBill': null,
    'Alipay/Query': paid,
    'Alipay/AbnormalRefund': paid,
  })
  page!.replies['CrmMemberRechargeRecordManagement/GetALLRechargeDaybDic'] = recordsOf(
    { ...record, 906: 500, transNo: 'ZF1' },
    { ...record, billNo: 'CZ6', refBillNo: 'CZ8' },
  )
  void page!.stack.redirect('/pages/mobilePOS/appMemberrecharge/list')
  await shows('CZ6')
  expect(page!.text().match(/红冲/g)).toHaveLength(1)
  await page!.tap('红冲')
  // The answer is lost, but the record shows the reversal. A colleague may have made it and refunded the money.
  page!.replies['CrmMemberRechargeRecordManagement/GetALLRechargeDaybDic'] = recordsOf(
    { ...record, 906: 500, transNo: 'ZF1', refBillNo: 'CZ9' },
    { ...record, billNo: 'CZ9', billTypeId: 3, refBillNo: 'CZ7', createBy: '李敏' },
  )
  await shows('赠送的金额也会收回')
  await page!.tap('红冲')
  await shows('操作人：李敏。请先确认钱还没有退给顾客。')
  await shows('王芳 的充值')
  await shows('请原路把钱退给顾客：支付宝 500')
  await shows('商户订单号 ZF1')
  expect(page!.sent('MemberRechargeManagement/Reversal')).toMatchObject([{ billNo: 'CZ7' }])
  // A user who puts the refund off is reminded, here and at the till, until the customer has the money.
  await page!.tap('稍后')
  await vi.waitFor(() => expect(reversed.value).toHaveLength(1))
  void page!.stack.redirect('/pages/mobilePOS/appMemberrecharge/list')
  await shows('请原路把钱退给顾客：支付宝 500')
  await page!.tap('异常退款')
  await vi.waitFor(() =>
    expect(
      document.querySelector<HTMLInputElement>('.sheet-form input[type="search"], .sheet-form .app-search input')
        ?.value,
    ).toBe('ZF1'),
  )
  expect(reversed.value).toHaveLength(1)
  await page!.tap('查询')
  await shows('把 ¥500.00 退回顾客的支付宝？')
  await page!.tap('退款')
  await vi.waitFor(() => expect(reversed.value).toEqual([]))
})

test('the till says which customer gets a refund for a top-up reversed without an answer', async () => {
  const asked = { note: 'CZ7', at: Date.now() }
  await openTill(
    {
      'CrmMemberRechargeRecordManagement/GetALLRechargeDaybDic': recordsOf(
        { ...record, 901: 500, refBillNo: 'CZ9' },
        { ...record, billNo: 'CZ9', billTypeId: 3, refBillNo: 'CZ7', createBy: '陈晨' },
        { ...record, billNo: 'CZ6' },
      ),
    },
    { 'attempt:reversal:CZ7': asked, 'attempt:reversal:CZ6': { ...asked, note: 'CZ6', at: asked.at - 200_000 } },
  )
  await shows('已红冲。请原路把钱退给顾客：现金 500')
  expect(page!.text()).toContain('操作人：陈晨')
  await page!.tap('已退给顾客')
  expect(page!.text()).not.toContain('已红冲')
  // One reversal is done and one was never made: neither is asked about again.
  const looks = () => page!.sent('CrmMemberRechargeRecordManagement/GetALLRechargeDaybDic').length
  const before = looks()
  askOpenQuestions()
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(looks()).toBe(before)
})

test("a customer who was just refunded for a reversed top-up isn't named again by a late look-up", async () => {
  const records = recordsOf({ ...record, 901: 500, refBillNo: 'CZ9' })
  const question = 'CrmMemberRechargeRecordManagement/GetALLRechargeDaybDic'
  const answers: (() => void)[] = []
  await openTill()
  storage.set('attempt:reversal:CZ7', { note: 'CZ7', at: Date.now() })
  page!.replies[question] = () => new Promise((resolve) => answers.push(() => resolve(records)))
  const looks = [lookForReversals(), lookForReversals()]
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  page!.replies[question] = records
  answers[0]()
  await looks[0]
  await shows('已红冲')
  await page!.tap('已退给顾客')
  answers[1]()
  await looks[1]
  await nextTick()
  expect(page!.text()).not.toContain('已红冲')
})

test.each([
  [100, 10, 10],
  [150, 10, 15],
  [250, 10, 25],
  [99, 10, 0],
  [410, 15, 62],
])("topping up %d, with %d points for each 100, earns %d for the member's grade", (amount, per100, points) => {
  expect(gradePoints(amount, { depositAmount: 100, depositPresentIntegral: per100 })).toBe(points)
})
test('a top-up takes only whole amounts, and its points add up exactly', () => {
  expect(['0', '05', '12.5', '-3', '', '20'].map(wholeAmount)).toEqual([0, 0, 0, 0, 0, 20])
  expect(sumScore(15, { persentIntegral: 2.5 })).toBe(17.5)
})
