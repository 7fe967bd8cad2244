import { afterEach, expect, test, vi } from 'vitest'
import {
  noConnection,
  openPage,
  plain,
  refused,
  storeUser,
  type Replies,
  type Sent,
} from '../../../../tests/support/openPage'
import { storage as device } from '../../../../tests/support/storage'
import { gold } from '../../../../tests/support/member'
import { login, shop } from '../../../../tests/support/till'
import { depositTotals, recordServiceSale } from '../../../../server/sandbox/memberSystem/recharges'
import shiftHandover from '../../../../server/sandbox/services/retail/SdPosShiftHandover'
import { handovers } from '../../../../server/sandbox/till/handovers'
import { orders, type Order } from '../../../../server/sandbox/till/orders'
import { createWorld } from '../../../../server/sandbox/world'
import { momentOf } from '../../../../server/sandbox/world/clock'
import { dateText } from '@/common'
import { add } from '@/common/posArithmetic'
import { noteTaking, sale } from '@/pos/sale'
import { isSignInOutdated } from '@/pos/shift'
import { state } from '@/store'
import './HandoverPage.vue'
import './HandoversPage.vue'
import { sumOf, withDeposits, type PaymentLine } from './handover'
import { stockLines } from './stockLines'

// The test environment can't draw on a canvas.
HTMLCanvasElement.prototype.toBlob = (answer) => answer(new Blob(['line'], { type: 'image/png' }))
const sign = () =>
  ['pointerdown', 'pointermove'].forEach((type) =>
    document.querySelector('canvas')!.dispatchEvent(new PointerEvent(type, { buttons: 1 })),
  )

const cash = (amount: number) =>
  ({
    id: 0,
    groupId: 1,
    paymentId: 901,
    paymentName: '现金',
    payTypeID: 0,
    payTypeName: '现金',
    currencyID: 1,
    currencyIName: '人民币',
    amount,
    remark: '',
  }) as PaymentLine
const paidIn = (payType: number, paywayId: number, amount: number | string) => ({
  payType,
  payTypeName: '',
  paywayId,
  paywayName: '',
  currencyId: 1,
  currencyName: '',
  amount,
})

test.each([
  ['the same method adds up exactly', [paidIn(0, 901, '0.2')], [0.3]],
  ['the same method of another kind is a line of its own', [paidIn(3, 901, 5)], [0.1, 5]],
  ["two of a method that the till didn't take are one line", [paidIn(3, 905, 5), paidIn(3, 905, '0.5')], [0.1, 5.5]],
])('top-ups are added to the payments of a handover: %s', (_name, deposits, amounts) => {
  expect(withDeposits([cash(0.1)], deposits).map(({ amount }) => amount)).toEqual(amounts)
})

test('the stock lines of a handover are numbered anew for each product', () => {
  const product = (productId: number, ...skuIds: number[]) => ({
    productId,
    productName: '',
    productCode: '',
    productQty: 0,
    subDto: skuIds.map((skuId) => ({ skuId, specValueName: '', skuQty: skuId })),
  })
  expect(
    stockLines([product(1, 11, 12, 13), product(2, 21), { ...product(3), subDto: null }], 1).map(
      ({ seq, skuId, bookInventoryQty }) => [seq, skuId, bookInventoryQty],
    ),
  ).toEqual([
    [0, 11, 11],
    [1, 12, 12],
    [2, 13, 13],
    [0, 21, 21],
  ])
})

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => {
  page?.close()
  vi.useRealTimers()
})
const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))
const service = 'SdPosShiftHandover'
const stored = {
  id: 7,
  billCode: 'JB1',
  shopName: '人民路店',
  className: '早班',
  cashierName: '李敏',
  saleDate: '2026-12-23T10:00:00Z',
  signatureContent: 'https://pictures.test/upload/1.png@李敏',
  sdPosShiftHandoverPaymentDtlDtos: [cash(120)],
}
const sales = (amount: number) => ({
  sdPosShiftHandoverPaymentDtlDto: [cash(amount)],
  sdPosShiftHandoverCashierDtos: null,
  sdPosShiftHandoverCounterDtos: [],
})

const succession = 'InventoryOccupyReportManagement/ProductSuccession'
const shirts = {
  productId: 1,
  productName: '上衣',
  productCode: 'A1',
  productQty: 3,
  subDto: [{ skuId: 11, specValueName: '白 M', skuQty: 3 }],
}

async function open(replies: Replies = {}, tile = '交班', signedIn: object = {}, storage: object = {}) {
  const own: Replies = {
    'ModuleManagement/GetButtonPermission': { NormalSales: 1, SdPosShiftHandover: 1 },
    'SdPosOrder/GetBillCode': ({ url }: Sent) => (url.search === '?billCodeTpye=4' ? 'JB1' : 'XS1'),
    'BasParaConfig/GetParasByCodes': [
      { paraCode: 'SD0175', paraValue: '3' },
      { paraCode: 'SD0012', paraValue: '0' },
    ],
    'SdPosConfig/GetMemberServerConfig': { reuestUrl: 'https://erp.test/api/services/app/members' },
    'members/PosDepositTotal': plain({ errCode: 0, errMsg: '', data: [paidIn(0, 901, 20)] }),
    'CrmBillSyncLog/Create': null,
    [`${service}/GetPosSaleData`]: sales(100),
    [`${service}/GetAll`]: { items: [], totalCount: 0 },
    [`${service}/Create`]: { id: 7 },
    [`${service}/Get`]: stored,
    [`${service}/GetSdPosShiftHandoverStock`]: { items: [], totalCount: 0 },
    [succession]: { items: [shirts] },
    'ImageUpload/UploadImage': [{ imagePath: 'upload/1.png' }],
  }
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    replies: { ...shop, ...own, ...replies },
    storage: { posLogin: { ...login, ...signedIn }, CurrentShopID: 11, CurrentShopName: '人民路店', ...storage },
  })
  await shows('扫描商品开始收银')
  if (tile) await page.tap('更多', tile)
}
const created = () => page.sent(`${service}/Create`)

test('a handover needs an uploaded signature, and sums that the cashier has seen', async () => {
  await open({ 'ImageUpload/UploadImage': noConnection() })
  Object.assign(sale, { memberDetail: { ...gold } })
  await shows('¥120.00')
  await page.tap('上衣')
  await shows('白 M')
  await page.tap('签名交班', '完成交班')
  await shows('请先签名')
  sign()
  await page.tap('完成交班')
  await shows('图片上传失败')

  page.replies['ImageUpload/UploadImage'] = [{ imagePath: 'upload/1.png' }]
  page.replies[`${service}/GetPosSaleData`] = sales(150)
  await page.tap('完成交班')
  await shows('收款有变化')
  await shows('¥170.00')
  expect(created()).toEqual([])

  await page.tap('完成交班')
  await vi.waitFor(() =>
    expect(created()).toMatchObject([
      {
        id: 0,
        billCode: 'JB1',
        status: 1,
        classId: 1,
        signatureContent: 'https://pictures.test/upload/1.png@李敏',
        sdPosShiftHandoverPaymentDtlDtos: [{ amount: 170 }],
        sdPosShiftHandoverCashierDtos: [{ cashierId: 9, cashierName: '李敏' }],
        sdPosShiftHandoverCounterDtos: [{ counterId: 111 }],
        sdPosShiftHandoverStockDtos: [{ seq: 0, skuId: 11, bookInventoryQty: 3 }],
      },
    ]),
  )
  await shows('签名：李敏')
  await page.tap('返回')
  await shows('查看交班单')

  // Otherwise the next shift's takings would count for this one, and its first customer would be the last member.
  await page.tap('返回')
  expect(sale.memberDetail).toBeNull()
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await shows('本班次已交班，谁接班？')
  await page.tap('重新登录')
  await vi.waitFor(() => expect(page.stack.pages.at(-1)?.route).toContain('mobilePOS/login'))
})

test('a sale made while a handover is being signed is in its takings, and no longer in its stock', async () => {
  await open()
  await shows('¥120.00')
  await page.tap('签名交班')
  sign()
  await vi.waitFor(() => expect(page.sent(succession)).toHaveLength(2))
  page.replies[`${service}/GetPosSaleData`] = sales(150)
  page.replies[succession] = { items: [{ ...shirts, subDto: [{ skuId: 11, specValueName: '白 M', skuQty: 2 }] }] }
  await page.tap('完成交班')
  await shows('收款有变化')
  await page.tap('完成交班')
  await vi.waitFor(() =>
    expect(created()).toMatchObject([
      { sdPosShiftHandoverPaymentDtlDtos: [{ amount: 170 }], sdPosShiftHandoverStockDtos: [{ bookInventoryQty: 2 }] },
    ]),
  )
})

test('a till opened before a release can still hand over, although a file of its version is gone', async () => {
  const gone = class extends EventTarget {
    terminate() {}
    postMessage = () => setTimeout(() => this.dispatchEvent(new Event('error')))
  }
  vi.stubGlobal('Worker', gone)
  await open()
  await page.tap('签名交班')
  sign()
  await page.tap('完成交班')
  await vi.waitFor(() => expect(created()).toMatchObject([{ sdPosShiftHandoverStockDtos: [{ skuId: 11 }] }]))
  vi.unstubAllGlobals()
})

test('a handover without an answer is found by its number, not made twice', async () => {
  await open({ [`${service}/Create`]: noConnection() })
  await shows('¥120.00')
  await page.tap('签名交班')
  sign()
  await page.tap('完成交班')
  await shows('不会重复交班')
  page.replies[`${service}/GetAll`] = { items: [stored], totalCount: 1 }
  await page.tap('提交交班')
  await shows('签名：李敏')
  expect(created()).toHaveLength(1)
})

test('a refused handover says why, and keeps its signature for the next try', async () => {
  await open({ [`${service}/Create`]: refused('该班次已交班，单号 JB0') })
  await shows('¥120.00')
  await page.tap('签名交班')
  sign()
  await page.tap('完成交班')
  await shows('该班次已交班，单号 JB0')
  page.replies[`${service}/Create`] = { id: 7 }
  await page.tap('提交交班')
  await shows('签名：李敏')
  expect(page.sent('ImageUpload/UploadImage')).toHaveLength(1)
  expect(created()).toHaveLength(2)
})

test("a shift that another counter has handed over meanwhile isn't handed over again", async () => {
  await open()
  await shows('¥120.00')
  await page.tap('签名交班')
  sign()
  page.replies[`${service}/GetAll`] = { items: [{ ...stored, saleDate: new Date().toISOString() }], totalCount: 1 }
  await page.tap('完成交班')
  await shows('本班次已交班：JB1 李敏')
  expect(created()).toEqual([])
  expect(isSignInOutdated()).toBe(true)
})

test('a shift can be handed over without the member system, and the page says what is missing', async () => {
  await open({ 'members/PosDepositTotal': noConnection() })
  await shows('合计里没有会员充值')
  await shows('¥100.00')
  await page.tap('签名交班')
  sign()
  await page.tap('完成交班')
  await vi.waitFor(() =>
    expect(created()).toMatchObject([
      { remark: expect.stringContaining('没有会员充值'), sdPosShiftHandoverPaymentDtlDtos: [{ amount: 100 }] },
    ]),
  )
  expect(page.sent('members/PosDepositTotal')).toHaveLength(1)
})

test.each([
  [
    'with an address of its accounts has their money',
    { reuestUrl: 'https://erp.test/api/services/app/members' },
    '¥120.00',
  ],
  ['without one has the money of its sales', null, '¥100.00'],
])('in a chain without members, a handover %s', async (_case, address, sum) => {
  await open({
    'BasParaConfig/GetParasByCodes': [
      { paraCode: 'SD0175', paraValue: '3' },
      { paraCode: 'SD0012', paraValue: '1' },
    ],
    'SdPosConfig/GetMemberServerConfig': address,
  })
  await shows(sum)
  expect(page.text()).not.toContain('合计里没有会员充值')
})

test('a store user sees only the handovers of their own shop, even after resetting the filters', async () => {
  await open(
    { [`${service}/GetAll`]: { items: [stored], totalCount: 1 }, 'SdClassProject/GetClassListByScope': { items: [] } },
    '交班记录',
  )
  await shows('JB1')
  await page.tap('筛选', '班次')
  await shows('没有可用班次')
  await page.tap('重置')
  await page.tap('近7天')
  expect(page.sent(`${service}/GetAll`).at(-1)).toMatchObject({
    shopId: [11],
    RouteName: 'logqueryReport',
    MaxResultCount: 20,
  })
})

/** An evening's money that nobody has handed over. */
const yesterday = () => new Date().setHours(0, 0, 0, 0) - 20_000_000
const openDays = () => [{ login, day: new Date(yesterday()).setHours(0, 0, 0, 0), last: yesterday() }]

test.each([
  ['moments', (asked: number, midnight: number) => (asked < midnight - 1000 ? 150 : 50)],
  ['days alone', (asked: number, midnight: number) => (asked < midnight ? 100 : 50)],
])("yesterday's handover leaves out takings since midnight when the service reads %s", async (_what, answer) => {
  const midnight = new Date().setHours(0, 0, 0, 0)
  const taken = ({ fields }: Sent) => sales(answer(momentOf(fields.saleTIme), midnight))
  await open({ [`${service}/GetPosSaleData`]: taken }, '', {}, { openDays: openDays() })
  await shows('早班 还没有交班')
  await page.tap('去交班')
  await shows('¥120.00')
})

test.each([
  ['of this shift', 1, true],
  ['of another shift', 2, false],
])(
  'the till asks who sells after handing over a day %s (shift %s) only if that is its own shift',
  async (_whose, shiftsId, asks) => {
    const [day] = openDays()
    await open({}, '', {}, { openDays: [{ ...day, login: { ...login, shiftsId } }] })
    await page.tap('去交班')
    await shows('的收款')
    await page.tap('签名交班')
    sign()
    await page.tap('完成交班')
    await shows('签名：李敏')
    expect(isSignInOutdated()).toBe(asks)
  },
)

test('a day without a handover stays on the page until the cashier says that there will be none', async () => {
  await open({ [`${service}/GetAll`]: noConnection() }, '', {}, { openDays: openDays() })
  await shows('早班 还没有交班')
  await page.tap('不交班')
  await shows('不会出现在任何交班单里')
  await page.tap('不交班')
  await page.settle()
  expect(page.text()).not.toContain('没有交班')
  expect(device.get('openDays')).toEqual([])
})

test.each([
  ['has handed over before', { hasHandedOver: true }, {}, true],
  ['never hands over', {}, {}, false],
  ['may not', { hasHandedOver: true }, { SdPosShiftHandover: 0 }, false],
])(
  "if the right isn't set up, only users who hand over are reminded of yesterday: one who %s",
  async (_who, known, more, has) => {
    const rights = { 'ModuleManagement/GetButtonPermission': { NormalSales: 1, ...more } }
    await open(rights, '', {}, { openDays: openDays(), ...known })
    await page.settle()
    expect(page.text().includes('早班 还没有交班')).toBe(has)
  },
)

test.each([
  ['not handed over', {}, true],
  ['handed over', { signedInOn: undefined }, false],
  ['begun behind the last sale', { shiftBegan: new Date().toISOString() }, false],
])(
  'a shift left by an earlier version is offered for handover only with open takings: %s',
  async (_how, shift, isOpen) => {
    const shiftBegan = new Date(yesterday() - 1000).toISOString()
    const kept = { lastShift: { ...login, shiftBegan, ...shift }, lastTaking: yesterday() }
    await open({}, '', {}, kept)
    await page.settle()
    expect(page.text().includes('早班 还没有交班')).toBe(isOpen)
  },
)

const [one, other] = [111, 112]
/** The evening's money, and the next day's. */
const evening = [
  ['28 21:00', 'sells', one],
  ['29 09:00', 'sells', one],
] as const
type Step = readonly [
  moment: string,
  what: 'sells' | 'tops up' | 'hands over' | 'takes the row',
  counter: number,
  shift?: number,
]

test.each<[string, count: number, Step[]]>([
  ['one evening is forgotten', 2, [...evening, ['29 10:30', 'takes the row', one]]],
  ['three evenings are forgotten', 3, [...evening, ['30 09:00', 'sells', one], ['31 09:00', 'takes the row', one]]],
  [
    'the shop is open until half past one',
    2,
    [
      ['28 10:00', 'sells', one],
      ['28 23:59:59.999', 'tops up', one],
      ['29 00:00', 'sells', one],
      ['29 01:30', 'takes the row', one],
      ['29 10:00', 'sells', one],
      ['29 22:00', 'hands over', one],
    ],
  ],
  [
    'one counter sells behind the handover of another, and stays closed the next day',
    4,
    [
      ['28 21:00', 'sells', one],
      ['28 21:30', 'sells', other],
      ['28 21:50', 'hands over', one],
      ['28 22:05', 'sells', other],
      ['29 09:00', 'sells', one],
      ['29 22:00', 'hands over', one],
      ['30 09:00', 'takes the row', other],
    ],
  ],
  [
    'the early shift is forgotten',
    2,
    [
      ['28 09:00', 'sells', one, 1],
      ['28 16:10', 'sells', one, 2],
      ['28 16:20', 'takes the row', one, 2],
      ['28 22:00', 'hands over', one, 2],
    ],
  ],
  [
    'two counters hand over in turns, and sell while somebody signs',
    3,
    [
      ['28 08:50', 'sells', other],
      ['28 09:00', 'sells', one],
      ['28 15:30', 'hands over', one],
      ['28 15:40', 'tops up', other],
      ['28 22:00', 'hands over', other],
      ['28 22:30', 'sells', other],
      ['29 09:00', 'takes the row', other],
    ],
  ],
])('all takings are handed over exactly once, under their own day: %s', async (_case, count, steps) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const world = createWorld()
  const { shopCode } = world.shops.find(({ id }) => id === 11)!
  /** What each counter's device keeps. */
  const devices: Record<number, object | undefined> = {}
  const signedIn = (counterId: number, shiftsId: number) => ({
    ...login,
    shopCode,
    counterId,
    shiftsId,
    signedInOn: new Date().toDateString(),
  })
  /** All amounts differ, so that none can stand in for a missing one. */
  const taken: { day: string; amount: number }[] = []
  const dayOf = (moment: string | number, shift: unknown) => `${dateText(moment, 'm-d')} ${String(shift)}`

  function take(what: 'sells' | 'tops up', counterId: number, posShiftId: number) {
    const amount = 100 + taken.length / 100
    taken.push({ day: dayOf(Date.now(), posShiftId), amount })
    if (what === 'tops up')
      recordServiceSale(world, { shopId: 11, posShiftId, counterId, payments: [{ paymentId: 901, payAmount: amount }] })
    else {
      const scPayList = [{ payTypeId: 0, paymentId: 901, amount }]
      const order = { billDate: new Date().toISOString(), shopID: 11, posShiftId, counterID: counterId, scPayList }
      orders(world).push(order as unknown as Order)
    }
    // Another counter's page may be open.
    const [posLogin, openDays] = [state.posLogin, device.get('openDays')]
    state.posLogin = signedIn(counterId, posShiftId)
    device.set('openDays', devices[counterId])
    noteTaking()
    devices[counterId] = device.get('openDays')
    state.posLogin = posLogin
    device.set('openDays', openDays)
  }

  async function at(counterId: number, shiftsId: number, tile: string, work: () => Promise<unknown>) {
    const books = Object.entries(shiftHandover.methods).map(([name, answer]) => [
      `${service}/${name}`,
      ({ fields: input, body }: Sent) =>
        answer({ input, body, world, user: world.accounts[0] } as Parameters<typeof answer>[0]),
    ])
    await open(
      {
        ...Object.fromEntries(books),
        'members/PosDepositTotal': ({ fields }: Sent) => plain({ errCode: 0, data: depositTotals(world, fields) }),
        'SdPosOrder/GetBillCode': () => `JB${handovers(world).length}`,
        // The other counter keeps selling while the signature is uploaded.
        'ImageUpload/UploadImage'() {
          vi.setSystemTime(Date.now() + 2000)
          if (counterId === one && devices[other]) take('sells', other, shiftsId)
          vi.setSystemTime(Date.now() + 2000)
          return [{ imagePath: 'upload/1.png' }]
        },
      },
      tile,
      signedIn(counterId, shiftsId),
      { openDays: devices[counterId] },
    )
    await work()
    devices[counterId] = device.get('openDays')
    page.close()
  }
  async function signed() {
    const number = handovers(world).length
    await shows('的收款')
    await page.tap('签名交班')
    sign()
    await page.tap('完成交班')
    await vi.waitFor(() => expect(handovers(world)).toHaveLength(number + 1))
    await shows('签名：李敏')
  }
  const takeRows = (counterId: number, shift: number) =>
    at(counterId, shift, '', async () => {
      await page.settle()
      while (page.text().includes('还没有交班') || page.text().includes('天没有交班')) {
        await page.tap('去交班')
        await signed()
        await page.tap('返回', '返回')
        await page.settle()
      }
    })

  for (const [time, what, counterId, shift = 1] of steps) {
    vi.setSystemTime(new Date(`2026-12-${time.replace(' ', 'T')}`))
    if (what === 'hands over') await at(counterId, shift, '交班', signed)
    else if (what === 'takes the row') await takeRows(counterId, shift)
    else take(what, counterId, shift)
  }
  vi.setSystemTime(new Date('2027-01-01T09:00'))
  for (const counterId of [one, other]) await takeRows(counterId, 1)

  const sums = (rows: { day: string; amount: number }[]) =>
    rows.reduce<Record<string, number>>((all, { day, amount }) => ({ ...all, [day]: add(all[day] ?? 0, amount) }), {})
  const handedOver = handovers(world).map(({ saleDate, classId, sdPosShiftHandoverPaymentDtlDtos: lines }) => ({
    day: dayOf(saleDate, classId),
    amount: sumOf(lines as PaymentLine[]),
  }))
  expect(sums(handedOver)).toEqual(sums(taken))
  expect(handedOver).toHaveLength(count)
})
