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
import { login, shop } from '../../../../tests/support/till'
import { startScanInputs } from '@/scan'
import { cart } from '@/pos/sale'
import './OrderDetailsPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const line = {
  id: 1,
  seq: 1,
  productId: 1,
  skuId: 11,
  productName: '上衣',
  specValueName: '白 / M',
  saleTypeID: 4,
  presentFromSeq: 0,
  qty: 3,
  rejQty: 1,
  allowRefund: true,
  retailPrice: 100,
  payamount: 300,
  refundPayamount: 100,
}
const sold = {
  id: 7,
  billCode: 'XS7',
  billDate: new Date(Date.now() - 40 * 86_400_000).toISOString(),
  shopID: 11,
  payamount: 300,
  allowRefund: true,
  mbCardCode: 'VIP1',
  remark: '送人',
  payList: [],
  detailList: [line],
}
const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))

async function open(order: object, replies: Replies = {}) {
  const parameter = (paraValue: string) => ({ paraValue, tempPara: '' })
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: {
      ...shop,
      'BasParaConfig/GetParaByOuIdAndShopId': {
        ...(shop['BasParaConfig/GetParaByOuIdAndShopId'] as object),
        SD0036: parameter('30'),
        SD0037: parameter('7'),
        SD0176: parameter('1'),
      },
      'BasParaConfig/GetParasByCodes': [
        { paraCode: 'SD0175', paraValue: '3' },
        { paraCode: 'SD0012', paraValue: '0' },
        { paraCode: 'SD0163', paraValue: '1' },
      ],
      'SdPosConfig/GetMemberServerConfig': { reuestUrl: 'https://members.test/pos', MembershipSystem: 1 },
      'CrmBillSyncLog/Create': null,
      'SdPosOrder/GetAppQueryOnDutyInfo': { ...sold, ...order },
      ...replies,
    },
  })
  await shows('扫描商品开始收银')
  await page.stack.open(
    '/pages/mobilePOS/onDutyInquiry/onDutyInquiryDetailsRouter/onDutyInquiryDetailsRouter?billCode=XS7',
  )
  await shows('白 / M')
}

test("a return past its time limit needs the office's approval, and can be applied for only once", async () => {
  let asked = false
  const row = () => ({
    items: asked
      ? [
          {
            id: 7,
            billCode: 'XS7',
            returnStatusName: '未审核',
            returnCreatedBy: '李敏',
            returnCreatedTime: '2026-12-23T01:00:00Z',
          },
        ]
      : [],
    totalCount: 0,
  })
  await open(
    { allowRefund: false },
    { 'SdPosOrder/AppQueryOnDuty': row, 'SdRtoreq/NewCreate': () => void (asked = true) },
  )
  await shows('已超过 30 天的退货期限')
  expect(page.text()).not.toContain('退换货')
  await page.tap('申请退货', '申请退货')
  await shows('未审核 · 李敏')
  expect(page.sent('SdRtoreq/NewCreate')).toEqual([{ id: 7, reason: '', returnDay: 30, returnApply: 1 }])
  expect(page.text()).not.toContain('申请退货')
})

test('an order is too old to return if all of its goods are, and its days count from midnight', async () => {
  const billDate = new Date(new Date().setHours(0, 0, 0, 0) - 30 * 86_400_000 + 86_399_000).toISOString()
  await open({ billDate, detailList: [{ ...line, allowRefund: false }] })
  await shows('已超过 30 天的退货期限')
  page.find('申请退货')
})

test('a group sale has its own time limit for returns', async () => {
  const detailList = [{ ...line, saleTypeID: 8 }]
  const billDate = new Date(Date.now() - 10 * 86_400_000).toISOString()
  await open({ allowRefund: false, billDate, detailList })
  await shows('已超过 7 天的退货期限')
})

test('the cashier scans which of two pieces with codes of their own is returned', async () => {
  const sdPosOrderUniqueDto = ['C1', 'C2'].map((productUniqueCode) => ({ productUniqueCode }))
  await open({ mbCardCode: '', detailList: [{ ...line, qty: 2, rejQty: 0, uniqueMgt: true, sdPosOrderUniqueDto }] })
  await page.tap('上衣', '减少', '退换货')
  await shows('退回哪几件？')
  startScanInputs()
  window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code: 'C2' } }))
  await shows('1 / 1')
  await page.tap('确定')
  await vi.waitFor(() => expect(cart().map(({ qty }) => qty)).toEqual([-1]))
  expect(cart()[0].sdPosOrderUniqueDto).toEqual([{ productUniqueCode: 'C2' }])
})

const scarf = {
  ...{ ...line, id: 2, seq: 2, skuId: 14, productName: '围巾', qty: 1, rejQty: 0 },
  ...{ saleTypeID: 2, presentFromSeq: 1, retailPrice: 50, payamount: 0, refundPayamount: 0 },
}
const trousers = { ...line, id: 3, seq: 3, skuId: 15, productName: '运动裤' }
test.each([
  ['comes back with its gift', {}, '上衣', true],
  ['stays, of an order that only comes back whole', { isOvercharge: true }, '运动裤', false],
])('the cashier is told of a missing gift and a coat sold anew only if a coat is returned: it %s', async (...of) => {
  const [, order, back, isBack] = of
  await open({ mbCardCode: '', ...order, detailList: [{ ...line, qty: 1, showQty: 1, rejQty: 0 }, scarf, trousers] })
  await page.tap(back, '退换货')
  await shows('放弃退换')
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await vi.waitFor(() => expect(cart().at(-1)).toMatchObject({ qty: 1, sourceBillNo: '' }))
  const said = ['请收回赠品：围巾 × 1', '已算作换新，退回的不用扫'].map((words) => page.text().includes(words))
  expect(said).toEqual([isBack, isBack])
  await new Promise((resolve) => setTimeout(resolve, 320))
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await vi.waitFor(() => expect(cart().filter(({ sourceBillNo }) => !sourceBillNo)).toHaveLength(2))
  expect(page.text()).not.toContain('已算作换新')
})

test("a remark that wasn't stored is still there to be sent again", async () => {
  await open({}, { 'SdPosOrder/UpdateOrderRemark': refused('订单已锁定') })
  await page.tap('更多', '备注')
  await page.type('备注', '周五来换')
  await page.tap('追加备注')
  await shows('订单已锁定')
  page.replies['SdPosOrder/UpdateOrderRemark'] = null
  await page.tap('追加备注')
  await shows('备注：送人,周五来换')
  expect(page.sent('SdPosOrder/UpdateOrderRemark').at(-1)).toEqual({ id: 7, remark: '送人,周五来换' })
})

test("a return waits while the member system is silent, and goes on if the member's card is gone", async () => {
  await open({}, { 'pos/searchMember': noConnection() })
  await page.tap('上衣')
  expect(page.text()).toContain('退')
  await page.tap('退换货')
  await shows('会员系统没有应答')
  expect(page.stack.pages).toHaveLength(2)
  page.replies['pos/searchMember'] = plain({ code: 1, msg: '没有找到该会员' })
  await page.tap('退换货')
  await shows('共 -2 件')
})

test.each([
  ['for its coupons', { isOvercharge: true }, '已退 1'],
  ['for its invoice', { detailList: [{ ...line, rejQty: 3 }] }, '已退 3'],
])(
  'the details of an order returned whole %s link to the order with the goods that were kept',
  async (_why, sent, gone) => {
    const back = { ...line, qty: -1, rejQty: 0, sourceBillNo: 'XS7' }
    const orders: Record<string, object> = {
      XS7: sent,
      XS8: { billCode: 'XS8', detailList: [{ ...back, sourceBillNo: 'XS1' }, { ...line }] },
      XS9: { billCode: 'XS9', remark: '留下的上衣', detailList: [back, { ...line, id: 2, seq: 2, qty: 1, rejQty: 0 }] },
    }
    await open(
      {},
      {
        'SdPosOrder/GetAppQueryOnDutyInfo': ({ fields }: Sent) => ({ ...sold, ...orders[String(fields.billNo)] }),
        'SdPosOrder/AppQueryOnDuty': { items: [{ billCode: 'XS8' }, { billCode: 'XS9' }] },
      },
    )
    await shows(gone)
    await page.tap('未退的商品在 XS9')
    await shows('留下的上衣')
  },
)

test('reprinting the labels of an order says so if none of its goods has one', async () => {
  await open(
    {},
    {
      'SdPosOrder/GetOrderPrintValue': ({ fields }: Sent) => ({
        id: fields.Id,
        billCode: 'XS7',
        detailList: [],
        payList: [],
      }),
      'SdCounter/GetCounterPrintList': [],
    },
  )
  await page.tap('更多', '补打标签')
  await shows('没有要打印的商品')
})
