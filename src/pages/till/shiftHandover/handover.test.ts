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
import { playBackEnd } from '../../../../tests/support/backEnd'
import { login, shop } from '../../../../tests/support/till'
import { depositTotals, noteService } from '../../../../server/sandbox/memberSystem/recharges'
import shiftHandover from '../../../../server/sandbox/services/retail/SdPosShiftHandover'
import { handovers } from '../../../../server/sandbox/till/handovers'
import { orders, type Order } from '../../../../server/sandbox/till/orders'
import { createWorld } from '../../../../server/sandbox/world'
import { dateText } from '@/common'
import { handoverPage, handsOverFirst, leaveShift, shiftDay, signInTill, takenSince } from '@/pos/shift'
import { lastTaking } from '@/pos/sale'
import { dialogs, storage } from '@/platform'
import { forgetUser, kept, state, type TillLogin } from '@/store'
import './HandoverPage.vue'
import './HandoversPage.vue'
import { sumOf, withDeposits, type PaymentLine } from './handover'
import { stockLines } from './stockLines'

// There is nothing to draw on here.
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
])('%s', (_name, deposits, amounts) => {
  expect(withDeposits([cash(0.1)], deposits).map(({ amount }) => amount)).toEqual(amounts)
})

test('the lines of the stock are numbered within each product', () => {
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

test('a night shift is one shift; a handover begins with its day, or where the last one ended', () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const ended = (...moments: string[]) => moments.map((moment) => ({ saleDate: new Date(moment).toISOString() }))
  // The last of them opens a shop that has a single shift, in the morning.
  const moments = ['2026-12-23T22:00:00', '2026-12-24T00:30:00', '2026-12-24T22:00:00', '2026-12-25T08:30:00']
  const asked = moments.map((now) => {
    vi.setSystemTime(new Date(now))
    signInTill({ shopID: 11, shiftsId: 2 })
    return [shiftDay().getDate(), dateText(takenSince(), 'm-d H:i')]
  })
  expect(asked).toEqual([
    [23, '12-23 00:00'],
    [23, '12-23 00:00'],
    [24, '12-24 00:00'],
    [25, '12-25 00:00'],
  ])
  expect(dateText(takenSince(ended('2026-12-24T22:40:00')), 'm-d H:i')).toBe('12-25 00:00')
  expect(dateText(takenSince(ended('2026-12-25T15:30:00', '2026-12-24T22:40:00')), 'm-d H:i')).toBe('12-25 15:30')
  // Handed over in the evening, the only shift of a shop begins anew in the morning.
  for (const now of ['2026-12-25T22:00:00', '2026-12-26T08:30:00']) {
    vi.setSystemTime(new Date(now))
    signInTill({ shopID: 11, shiftsId: 2 })
    leaveShift()
  }
  expect(shiftDay().getDate()).toBe(26)
})

test.each([
  ['is asked for the handover of what was taken there', 11, true],
  ['of another shop is not', 12, false],
])('after a sign-out the next user %s', async (_case, shopID, isAsked) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  playBackEnd({ [`SdPosShiftHandover/GetAll`]: { items: [] } })
  const ask = vi.spyOn(dialogs, 'confirm').mockResolvedValue(true)
  vi.setSystemTime(new Date('2026-12-23T16:00:00'))
  signInTill({ shopID: 11, shiftsId: 2 })
  storage.endSignIn()
  forgetUser()
  vi.setSystemTime(new Date('2026-12-24T09:00:00'))
  state.POSButtonPermission = { SdPosShiftHandover: true }
  expect(await handsOverFirst((_key, text) => text!, { shopID, shiftsId: 1 })).toBe(isAsked)
  // The till opens for the shift that ends.
  expect(kept.posLogin.get()?.shiftsId).toBe(isAsked ? 2 : undefined)
  ask.mockRestore()
  vi.unstubAllGlobals()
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
    'InventoryOccupyReportManagement/ProductSuccession': {
      items: [
        {
          productId: 1,
          productName: '上衣',
          productCode: 'A1',
          productQty: 3,
          subDto: [{ skuId: 11, specValueName: '白 M', skuQty: 3 }],
        },
      ],
    },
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

test('nothing is handed over without a signature that arrived, nor for sums that nobody has seen', async () => {
  await open({ 'ImageUpload/UploadImage': noConnection() }, '交班', { shiftBegan: new Date().toISOString() })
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

  // Else the takings of the next shift would be this one's.
  await page.tap('返回')
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await shows('班次 早班，今天还是吗？')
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

test('what another counter has handed over in the meantime is not handed over twice', async () => {
  await open()
  await shows('¥120.00')
  await page.tap('签名交班')
  sign()
  page.replies[`${service}/GetAll`] = { items: [{ ...stored, saleDate: new Date().toISOString() }], totalCount: 1 }
  await page.tap('完成交班')
  await shows('本班次已交班：JB1 李敏')
  expect(created()).toEqual([])
})

test('with a silent member system the shift still ends, and the page says what is missing', async () => {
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
])('the handover of a chain without members %s', async (_case, address, sum) => {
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

test('a store user sees the handovers of the own shop, whatever is reset', async () => {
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

test.each([
  ['two shifts', 1, 2],
  ['a single shift', 1, 1],
])('in a shop with %s all handovers that are offered add up to what the tills took', async (_shop, early, late) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const world = createWorld()
  const [one, other] = [111, 112]
  /** What each counter's device keeps. */
  const devices: Record<number, { posLogin?: TillLogin; lastTaking?: number }> = { [one]: {}, [other]: {} }
  const taken: number[] = []
  /** Each amount is another one, so that none can stand in for one that is missing. */
  function pay(counterId: number) {
    devices[counterId].lastTaking = Date.now()
    return taken[taken.push(100 + taken.length / 100) - 1]
  }
  function sell(counterID: number) {
    const posShiftId = devices[counterID].posLogin?.shiftsId
    const order = { billDate: new Date().toISOString(), shopID: 11, posShiftId, counterID }
    const scPayList = [{ payTypeId: 0, paymentId: 901, amount: pay(counterID) }]
    orders(world).push({ ...order, scPayList } as unknown as Order)
  }
  const topUp = (counterId: number) =>
    noteService(world, {
      shopId: 11,
      posShiftId: devices[counterId].posLogin?.shiftsId,
      counterId,
      payments: [{ paymentId: 901, payAmount: pay(counterId) }],
    })

  /** Works at a counter as its device was left. */
  async function at(counterId: number, tile: string, work: () => Promise<unknown>) {
    const books = Object.entries(shiftHandover.methods).map(([name, answer]) => [
      `${service}/${name}`,
      ({ fields: input, body }: Sent) =>
        answer({ input, body, world, user: world.accounts[0] } as Parameters<typeof answer>[0]),
    ])
    const { posLogin, ...stored } = devices[counterId]
    await open(
      {
        ...Object.fromEntries(books),
        'members/PosDepositTotal': ({ fields }: Sent) => plain({ errCode: 0, data: depositTotals(world, fields) }),
        'SdPosOrder/GetBillCode': `JB${handovers(world).length}`,
        // The other counter sells on while the signature goes up.
        'ImageUpload/UploadImage'() {
          vi.setSystemTime(Date.now() + 2000)
          const isThere = devices[other].posLogin?.signedInOn === new Date().toDateString()
          if (isThere && counterId === one) sell(other)
          vi.setSystemTime(Date.now() + 2000)
          return [{ imagePath: 'upload/1.png' }]
        },
      },
      tile,
      { counterId, ...posLogin, signedInOn: new Date().toDateString() },
      stored,
    )
    await work()
    devices[counterId] = { posLogin: kept.posLogin.get(), lastTaking: lastTaking.get() }
    page.close()
  }
  async function signed() {
    const number = handovers(world).length
    await shows('以来的收款')
    await page.tap('签名交班')
    sign()
    await page.tap('完成交班')
    await vi.waitFor(() => expect(handovers(world)).toHaveLength(number + 1))
    await vi.waitFor(() => expect(state.posLogin?.signedInOn).toBeUndefined())
  }
  const handOver = (counterId: number) => at(counterId, '交班', signed)
  /** Whoever signs in hands over first what is offered. */
  const signIn = (counterId: number, shiftsId: number) =>
    at(counterId, '', async () => {
      state.posLogin = devices[counterId].posLogin ?? null
      const next = { ...login, counterId, shiftsId, shopCode: world.shops.find(({ id }) => id === 11)!.shopCode }
      let offers: boolean | undefined
      void handsOverFirst((_key, text) => text!, next).then((answer) => (offers = answer))
      await vi.waitFor(() => expect(offers === false || page.text().includes('去交班')).toBe(true))
      if (offers === undefined) {
        await page.tap('去交班')
        void page.stack.open(handoverPage)
        await signed()
      }
      signInTill(next)
    })

  const steps = [0, 1].flatMap((day) => {
    const [a, b] = day % 2 ? [one, other] : [other, one]
    const moments: [string, () => unknown][] = [
      ['08:50', () => signIn(a, early)],
      ['08:55', () => signIn(b, early)],
      ['09:00', () => sell(a)],
      ['15:30', () => handOver(a)],
      // This counter has stayed signed in.
      ['15:40', () => sell(b)],
      ['16:00', () => signIn(b, late)],
      ['16:05', () => signIn(a, late)],
      ['16:10', () => sell(a)],
      ['22:39', () => topUp(b)],
      // The takings of one evening are handed over in the morning.
      ['22:40', () => day !== 0 && handOver(a)],
      ['22:45', () => day !== 0 && signIn(a, late)],
      ['22:50', () => sell(b)],
      ['23:59:59.999', () => topUp(a)],
      ['24:00', () => sell(b)],
    ]
    return moments.map(([time, happens]) => {
      const moment = new Date(`2026-12-28T${time}`)
      moment.setDate(moment.getDate() + day)
      return { moment, happens }
    })
  })
  for (const { moment, happens } of steps) {
    vi.setSystemTime(moment)
    await happens()
  }
  vi.setSystemTime(new Date('2026-12-30T09:00'))
  for (const counterId of [one, other]) await signIn(counterId, early)
  const handedOver = handovers(world).flatMap(({ sdPosShiftHandoverPaymentDtlDtos: lines }) => lines as PaymentLine[])
  expect(sumOf(handedOver)).toBeCloseTo(
    taken.reduce((sum, amount) => sum + amount, 0),
    2,
  )
})
