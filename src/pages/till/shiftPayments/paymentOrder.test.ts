import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { noConnection, openPage, plain, refused, storeUser, type Replies } from '../../../../tests/support/openPage'
import type { Sent } from '../../../../tests/support/backEnd'
import { login, shop } from '../../../../tests/support/till'
import { dateText } from '@/common'
import { state } from '@/store'
import './PaymentOrderPage.vue'
import './PaymentOrdersPage.vue'
import {
  changedTakings,
  differenceSum,
  gathered,
  newHeader,
  recounted,
  spread,
  toSave,
  withAmount,
  type Collection,
  type Deposit,
} from './paymentOrder'

const row = (posAmount: number, change: Partial<Collection> = {}) =>
  ({
    id: 0,
    type: 1,
    name: 'POS销售',
    paymentId: 901,
    paymentName: '现金',
    paymentType: 0,
    paymentTypeName: '现金',
    currencyId: 1,
    currencyName: '人民币',
    amount: 0,
    posAmount,
    diffAmount: -posAmount,
    diffReason: '',
    ...change,
  }) as Collection
const deposit = (depositAmount: number, id = 0) =>
  ({
    id,
    bankAccount: `B${depositAmount}`,
    bankName: '',
    bankAccountId: 5,
    depositDate: '',
    depositAmount,
    remark: '',
  }) as Deposit

beforeEach(() => void (state.organizationParameter = { Sys0006: '2' }))

test.each([
  [[120], [100, 50], [100, 20]],
  [[170], [100, 50], [120, 50]],
  [[0.7, 0.1], [5], [0.8]],
])('deposits of %j fill cash rows of %j with %j', (deposits, cash, filled) => {
  const rows = spread(
    deposits.map((amount) => deposit(amount)),
    [row(9, { paymentType: 3, amount: 9 }), ...cash.map((amount) => row(amount))],
  )
  expect(rows.map(({ amount }) => amount)).toEqual([9, ...filled])
})

test('amounts are cut to two decimals, differences are exact, and the first deposit takes all cash', () => {
  expect(withAmount(row(0.1), '0.309')).toMatchObject({ amount: 0.3, diffAmount: 0.2 })
  expect(
    gathered([deposit(1), deposit(2)], [row(30, { amount: 30 }), row(9, { amount: 20.5 })]).map(
      (line) => line.depositAmount,
    ),
  ).toEqual([50.5, 0])
})

test.each([
  ['a drawer that has paid out more cash than it took has none to hand in', [row(-800), row(500)], 0],
  ['what its cards lack is named all the same', [row(-300), withAmount(row(50, { paymentType: 3 }), 49)], -1],
  ['so is cash that it hands in', [withAmount(row(-300), 20)], 320],
  ['cash that nobody has handed in is missing', [row(4320), row(-20)], -4300],
])('the difference on a payment order: %s', (_case, rows, difference) => expect(differenceSum(rows)).toBe(difference))

test('an order with two rows for one way to pay has all its money, and stays as it was counted', () => {
  const counted = (posAmount: number, amount: number, diffReason: string) => row(posAmount, { amount, diffReason })
  const [stored, takings] = [[counted(200, 201, '多找'), counted(100, 98, '少收')], [row(300)]]
  expect(changedTakings(stored, takings)).toEqual([])
  expect(recounted(takings, stored)).toMatchObject([{ posAmount: 300, amount: 299, diffReason: '多找，少收' }])
})

test('only a new payment order is sent with the ids of its bank accounts', () => {
  const sent = (id: number) => toSave({ ...newHeader(), id }, [row(1, { id: 3 })], [deposit(1, 4)])
  expect(sent(0)).toMatchObject({
    auditStatus: 0,
    sdOndutyShiftPaymentDtlDto: [{ id: 0 }],
    sdOndutyShiftPaymentDepositDto: [{ id: 0, bankAccountId: 5 }],
  })
  expect(sent(8)).toMatchObject({
    id: 8,
    sdOndutyShiftPaymentDtlDto: [{ id: 3, ondutyPaymentId: 8 }],
    sdOndutyShiftPaymentDepositDto: [{ id: 4, bankAccountId: 0 }],
  })
})

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())
const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))
const service = 'SdOndutyShiftPaymentService'
const stored = {
  id: 7,
  billCode: 'JK7',
  status: 0,
  statusName: '未送审',
  ouId: 3,
  shopId: 11,
  saleDate: dateText(new Date(), 'Y-m-d'),
  cashierId: 9,
  counterId: 111,
  classId: 1,
  sdOndutyShiftPaymentDtlDto: [row(100, { id: 1, amount: 99 })],
  sdOndutyShiftPaymentDepositDto: [deposit(99, 2)],
}

async function open(replies: Replies = {}) {
  const rights = { NormalSales: 1, shiftPaymentOrder: 1, SdPosShiftHandover: 1 }
  const payments: Replies = {
    [`${service}/CheckBillIsExist`]: false,
    [`${service}/GetList`]: { items: [], totalCount: 0 },
    [`${service}/Get`]: stored,
    [`${service}/Create`]: { id: 7 },
    [`${service}/Update`]: { id: 7 },
    'SdPosDownPayment/GetPosOrderDtl': [row(100), row(50, { paymentId: 905, paymentName: '微信', paymentType: 3 })],
    'SdPosDownPayment/GetPosOrderDtlSaleSum': { saleQty: 2 },
    'ShopManagement/GetBasBanks': [{ bankAccountId: 5, bankAccount: '6222', bankName: '工商银行' }],
  }
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    replies: { ...shop, 'ModuleManagement/GetButtonPermission': rights, ...payments, ...replies },
    storage: { posLogin: { ...login, shopCode: 'S11' } },
  })
  await shows('扫描商品开始收银')
  await page.tap('更多', '班次缴款单')
}

test("a deposit fills the cash and shows what is missing, and an unanswered order isn't made twice", async () => {
  await open({ [`${service}/Create`]: noConnection() })
  await page.tap('新建缴款单')
  await shows('添加存款账户')
  await page.tap('收款明细')
  await shows('POS销售 (2)')
  await page.tap('缴款明细')
  // Nobody has counted yet.
  expect(page.text()).not.toContain('差异金额')
  await page.tap('添加存款账户')
  await vi.waitFor(() => page.find('工商银行'))
  await page.tap('工商银行')
  await shows('开户行')
  await page.tap('修改')
  await page.type('金额', '100')
  await page.tap('确定')
  expect(page.text()).not.toContain('差异金额')
  await page.tap('修改')
  await page.type('金额', '99')
  await page.tap('确定')
  await shows('差异金额 -¥1.00')
  await page.tap('保存')
  await vi.waitFor(() =>
    expect(page.sent(`${service}/Create`)).toMatchObject([
      {
        id: 0,
        shopId: 11,
        cashierId: 9,
        counterId: 111,
        classId: 1,
        sdOndutyShiftPaymentDepositDto: [{ depositAmount: 99, bankAccountId: 5 }],
        sdOndutyShiftPaymentDtlDto: [
          { amount: 99, posAmount: 100, diffAmount: -1 },
          { amount: 50, diffAmount: 0 },
        ],
      },
    ]),
  )
  const names = { shopName: '人民路店', counterName: '1 号收银台' }
  const arrived = { ...stored, ...page.sent(`${service}/Create`)[0], ...names, id: 7, billCode: 'JK7' }
  page.replies[`${service}/GetList`] = { items: [arrived], totalCount: 1 }
  page.replies[`${service}/Get`] = arrived
  await page.tap('保存')
  await shows('JK7')
  expect(page.sent(`${service}/Create`)).toHaveLength(1)
  page.replies[`${service}/Send`] = { succeeded: false, message: '月结已完成' }
  await page.tap('送审')
  await shows('月结已完成')
})

test("a payment order accepts takings in pages or with a handover's names, and accounts by `id`", async () => {
  const cash = { paymentId: 901, paymentName: '现金', payTypeID: 0, payTypeName: '现金', currencyID: 1, amount: 100 }
  await open({
    'SdPosDownPayment/GetPosOrderDtl': { items: [cash], totalCount: 1 },
    'ShopManagement/GetBasBanks': [{ id: 6, bankAccount: '6222', bankName: '工商银行' }],
  })
  await page.tap('新建缴款单')
  await shows('添加存款账户')
  await page.tap('收款明细')
  await shows('POS销售 (1)')
  await page.tap('缴款明细', '添加存款账户')
  await vi.waitFor(() => page.find('工商银行'))
  await page.tap('工商银行')
  await shows('开户行')
  await page.tap('修改')
  await page.type('金额', '100')
  await page.tap('确定', '保存')
  await vi.waitFor(() =>
    expect(page.sent(`${service}/Create`)).toMatchObject([
      {
        sdOndutyShiftPaymentDepositDto: [{ bankAccountId: 6 }],
        sdOndutyShiftPaymentDtlDto: [{ paymentType: 0, currencyId: 1, amount: 100, diffAmount: 0 }],
      },
    ]),
  )
})

test.each([
  ['01:30', '2026-12-23'],
  ['05:59', '2026-12-23'],
  ['06:00', '2026-12-24'],
  ['23:00', '2026-12-24'],
])('a payment order is for the day before until 06:00, and then for the new day: begun at %s', (time, day) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`2026-12-24T${time}`) })
  const saleDate = newHeader().saleDate
  vi.useRealTimers()
  expect(saleDate).toBe(day)
})

test("a colleague's change to a payment order is shown before sending, and kept when saving", async () => {
  await open({ [`${service}/GetList`]: { items: [stored], totalCount: 1 } })
  await page.tap('JK7')
  await shows('B99')
  const by = (remark: string) => ({
    ...stored,
    sdOndutyShiftPaymentDepositDto: [{ ...deposit(99, 2), remark }, deposit(0, 3)],
  })
  page.replies[`${service}/Get`] = by('')
  await page.tap('送审')
  await shows('缴款明细 B99 99 → B99 99，B0')
  await page.tap('先看一看')
  expect(page.sent(`${service}/Send`)).toEqual([])
  page.replies[`${service}/Get`] = by('零钱')
  await page.tap('修改')
  await page.type('备注', '早班')
  await page.tap('确定', '保存')
  await vi.waitFor(() => expect(page.sent(`${service}/Update`)).toHaveLength(1))
  expect(page.sent(`${service}/Update`)).toMatchObject([
    { sdOndutyShiftPaymentDepositDto: [{ remark: '零钱' }, { remark: '早班' }] },
  ])
})

test("a payment order that a colleague has sent can't be changed, and typed input stays visible", async () => {
  await open({ [`${service}/GetList`]: { items: [stored], totalCount: 1 } })
  await page.tap('JK7')
  await shows('B99')
  await page.tap('修改')
  await page.type('备注', '早班')
  page.replies[`${service}/Get`] = { ...stored, status: 1, statusName: '已送审' }
  await page.tap('确定', '保存')
  await shows('您填写的，没有保存')
  expect([page.text().includes('早班'), page.sent(`${service}/Update`)]).toEqual([true, []])
})

test('takings since a payment order was saved are added before sending, and the counted cash stays', async () => {
  const noted = row(100, { id: 1, amount: 99, diffReason: '少找一元' })
  await open({
    [`${service}/GetList`]: { items: [stored], totalCount: 1 },
    [`${service}/Get`]: { ...stored, sdOndutyShiftPaymentDtlDto: [noted] },
    // Some services name the sum otherwise.
    'SdPosDownPayment/GetPosOrderDtl': [{ ...row(0, { amount: 130 }), posAmount: undefined }],
    'BasParaConfig/GetParasByCodes': [{ paraCode: 'SD0012', paraValue: '0' }],
    'SdPosConfig/GetMemberServerConfig': { reuestUrl: 'https://erp.test/pos' },
    'pos/PosDepositTotal': () => plain({ errCode: 0, errMsg: '', data: [] }),
  })
  await page.tap('JK7')
  await shows('B99')
  await page.tap('送审')
  await shows('POS销售 现金 100 → 130')
  // The order doesn't know its shop's code, which comes from the till.
  expect(page.sent('pos/PosDepositTotal')).toMatchObject([{ shopCode: 'S11' }])
  expect(page.sent(`${service}/Send`)).toEqual([])
  await page.tap('确定', '保存')
  await vi.waitFor(() => expect(page.sent(`${service}/Update`)).toHaveLength(1))
  expect(page.sent(`${service}/Update`)[0].sdOndutyShiftPaymentDtlDto).toMatchObject([
    { id: 1, amount: 99, posAmount: 130, diffAmount: -31, diffReason: '少找一元' },
  ])
})

test('several totals of one way to pay become one row, and each business has its own', async () => {
  const cash = { payType: 0, paywayId: 901, paywayName: '现金', currencyId: 1 }
  const card = (paywayName: string) => ({ payType: 12, paywayName, currencyId: 1, amount: 5 })
  const data = [
    { ...cash, amount: 200 },
    { ...cash, amount: 100 },
    { ...cash, amount: 7, type: 101 },
    // Some ways to pay have only a name.
    card('工行卡'),
    card('建行卡'),
  ]
  await open({
    'BasParaConfig/GetParasByCodes': [{ paraCode: 'SD0012', paraValue: '0' }],
    'SdPosConfig/GetMemberServerConfig': { reuestUrl: 'https://erp.test/pos' },
    'pos/PosDepositTotal': () => plain({ errCode: 0, errMsg: '', data }),
  })
  await page.tap('新建缴款单', '收款明细')
  await shows('储值卡 (3)')
  expect(page.text()).toMatch(/储值卡 \(3\).*¥300\.00.*礼品卡 \(1\).*¥7\.00/)
})

test('choosing the same shop or shift again keeps the counted cash, even without an answer', async () => {
  const names = { shopName: '人民路店', className: '早班' }
  await open({
    [`${service}/GetList`]: { items: [stored], totalCount: 1 },
    [`${service}/Get`]: { ...stored, ...names },
    'ShopManagement/GetAllForSelect': { items: [{ id: 11, shopCode: 'S11', shopName: '人民路店' }] },
    'SdClassProject/GetClassListByScope': { items: [{ id: 1, classCode: 'EARLY', className: '早班' }] },
  })
  await page.tap('JK7')
  await shows('现金合计 ¥99.00')
  page.replies[`${service}/CheckBillIsExist`] = noConnection()
  for (const [field, code] of [
    ['店铺名称', 'S11'],
    ['班次', 'EARLY'],
  ]) {
    await page.tap(field, code)
    await shows('现金合计')
    expect(page.text()).toMatch(/早班.*现金合计 ¥99\.00/)
  }
  expect(page.sent(`${service}/CheckBillIsExist`)).toHaveLength(2)
})

test("a payment order can't be saved before the takings of its shift are loaded", async () => {
  const takings = 'SdPosDownPayment/GetPosOrderDtl'
  await open({ [takings]: refused('服务繁忙') })
  await page.tap('新建缴款单')
  await shows('服务繁忙')
  await page.tap('保存')
  await shows('还没有取得收款明细')
  expect(page.sent(`${service}/Create`)).toEqual([])
  page.replies[takings] = [row(100)]
  await page.tap('收款明细', '重试')
  await shows('POS销售 (1)')
  // Where nothing was counted, the stored order says what is missing.
  page.replies[`${service}/Get`] = {
    ...stored,
    sdOndutyShiftPaymentDtlDto: [row(100, { id: 1 })],
    sdOndutyShiftPaymentDepositDto: [],
  }
  await page.tap('缴款明细', '保存')
  await shows('差异金额 -¥100.00')
})

test.each([
  // If a chain has never set up these rights, everybody may take these steps.
  [1, {}, ['反送审', '审核']],
  [1, { Audit: false }, ['反送审']],
  [2, {}, ['审核']],
  [4, { AntiAudit: false }, []],
  [0, { Send: true, Delete: false }, ['送审']],
  [0, {}, ['送审', '删除']],
])('in state %s, with the rights %j, an order offers %j', async (status, rights, offered) => {
  const order = { ...stored, status, sdOndutyShiftPaymentDepositDto: [] }
  await open({
    [`${service}/GetList`]: { items: [order], totalCount: 1 },
    [`${service}/Get`]: order,
    'ModuleManagement/GetButtonPermission': ({ fields }: Sent) =>
      fields.url === 'shiftPaymentOrder' ? rights : { NormalSales: 1, shiftPaymentOrder: 1 },
  })
  await shows('JK7')
  expect(!!document.querySelector('.list-tick')).toBe(!('Delete' in rights))
  await page.tap('JK7')
  await shows('收款明细')
  await page.tap('更多')
  const buttons = [...document.querySelectorAll('button')].map((button) => button.textContent?.trim())
  const steps = ['反送审', '送审', '审核', '取回', '反审核', '删除']
  expect(steps.filter((name) => buttons.includes(name))).toEqual(offered)
})

test('deleting ticked payment orders skips those that are already approved', async () => {
  const deleted = vi.fn()
  await open({
    [`${service}/GetList`]: { items: [stored, { ...stored, id: 8, billCode: 'JK8', status: 4 }], totalCount: 2 },
    [`${service}/BatchDelete`]: ({ body }: Sent) => deleted(body) ?? null,
  })
  await shows('JK8')
  for (const box of document.querySelectorAll<HTMLInputElement>('.list-tick input')) {
    box.click()
    await nextTick()
  }
  await shows('删除 (2)')
  await page.tap('删除 (2)', '删除 (1)')
  await vi.waitFor(() => expect(deleted).toHaveBeenCalledWith([{ id: 7, ouId: 3 }]))
})
