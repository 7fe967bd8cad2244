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
import './CardKindsPage.vue'
import './CardSalePage.vue'
import './CardSelectionPage.vue'
import { CLEAR_GIFT_STATE, giftCardSales } from './cardCart'
import { amountOf, discountOf, isInRange, nearestInRange } from './giftCard'
import './PaymentPage.vue'
import { rangeFault } from './useCardSelection'

let page: Awaited<ReturnType<typeof openPage>> | undefined
afterEach(() => {
  // Entries that are still to be written must not reach the next test.
  CLEAR_GIFT_STATE()
  page?.close()
  page = undefined
})
const shows = (text: string) => vi.waitFor(() => expect(page!.text()).toContain(text))

const open = { id: 3, giftcardName: '随心卡', money: 0, price: 0, minDenomination: 50, maxDenomination: 1000 }
const codes = ['SX1', 'SX2', 'SX3']

async function openCards(replies: Replies = {}) {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: {
      ...shop,
      'ModuleManagement/GetButtonPermission': { NormalSales: 1, giftCardSales: 1 },
      'MemberInfoManagement/GetMemberCenterIdByOuIdAsync': 7,
      'BasParaConfig/GetParaGrpcByCode': { paraValue: '1' },
      'CrmGiftCardManagement/GetAllToBeReviewed': { items: [open], totalCount: 1 },
      'CrmGiftCardSalesOrderManagement/GetMarketableByScanCode': ({ fields }: Sent) => {
        const at = codes.indexOf(String(fields.cardCode).toUpperCase())
        return at < 0
          ? null
          : {
              id: 3,
              giftcardName: '随心卡',
              fixedDenomination: 0,
              price: 0,
              collecs: [
                {
                  giftcardDetailId: at + 1,
                  giftcardCode: codes[at],
                  minDenomination: 0,
                  maxDenomination: 1000,
                  price: 0,
                  denomination: 0,
                },
              ],
            }
      },
      'CrmGiftCardSalesOrderManagement/GetMarketable': {
        items: codes.map((card, index) => ({ id: index + 1, card })),
        totalCount: 3,
      },
      'CrmGiftCardSalesOrderManagement/Create': true,
      'SdQrFood/GetCounterFoodInfo': null,
      ...replies,
    },
  })
  await shows('扫描商品开始收银')
  void page.stack.open('/pages/mobilePOS/giftCardSales/index')
  await vi.waitFor(() =>
    expect(page!.sent('BasParaConfig/GetParaGrpcByCode')).toMatchObject([{ ouId: '7', paraCode: 'giftCardReceiving' }]),
  )
}
async function enter(code: string) {
  await page!.type('扫描或输入礼品卡卡号', code)
  page!.find('扫描或输入礼品卡卡号').closest('form')!.dispatchEvent(new Event('submit'))
}

test('a gift card is added only once, and the sale names its buyer, salesperson and payment', async () => {
  await openCards()
  await enter('NONE')
  await shows('礼品卡不存在请检查后重试')
  await enter('SX2')
  await shows('共 1 张')
  await enter('sx2')
  await shows('卡号已存在')
  await page!.tap('随心卡')
  await shows('已加入')
  await page!.tap('加入')
  await shows('至少选择一张礼品卡')
  await page!.tap('全选')
  await shows('共 2 张')
  await page!.type('面额', '20')
  await page!.type('售价', '45.678')
  await page!.tap('收款')
  await shows('旁边选好的还没有计入')
  await page!.tap('返回', '加入')
  await shows('共 3 张')
  await page!.tap('收款')
  vi.spyOn(page!.stack, 'back').mockReturnValueOnce(new Promise(() => {}))
  await page!.tap('现金', '确认结账')
  await shows('礼品卡已售出')
  // A second tap while the next page is on its way sells nothing.
  await page!.tap('确认结账')
  expect(page!.sent('CrmGiftCardSalesOrderManagement/Create')).toMatchObject([
    {
      memberCenterId: 7,
      memberId: 0,
      personnelName: '李敏',
      amount: 1091.34,
      payments: [{ payTypeId: 0, paymentId: 901, payAmount: 1091.34 }],
      giftCards: [
        { giftCardCode: 'SX2', denomination: 1000, discount: '1.00' },
        { giftCardCode: 'SX1', denomination: 50, actualPrice: 45.67, discount: '0.91' },
        { giftCardCode: 'SX3', giftCardDetailId: 3 },
      ],
    },
  ])
})

test('a gift card has the typed value and price, and a number without a card stays in the field', async () => {
  await openCards()
  await enter('NONE')
  // It may be the card of somebody who wants to pay with it.
  await shows('礼品卡不存在请检查后重试。付款、查余额：收银台结算时选“礼品卡”')
  expect((page!.find('扫描或输入礼品卡卡号') as HTMLInputElement).value).toBe('NONE')
  await enter('SX1')
  await shows('共 1 张')
  await page!.tap('SX1')
  await vi.waitFor(() => page!.find('3'))
  await page!.tap('面额', '3', '0', '0', '售价', '2', '8', '0', '面额', '确定')
  await vi.waitFor(() => expect(giftCardSales.giftCardsList).toMatchObject([{ denomination: 300, actualPrice: 280 }]))
})

test('a gift card with a typed value asks before using its lowest price, and no card is sold for 0', async () => {
  const found = { giftcardDetailId: 1, giftcardCode: 'SX1', minDenomination: 50, maxDenomination: 1000, price: 0 }
  const kind = { id: 3, giftcardName: '随心卡', price: 0 }
  const byCode = 'CrmGiftCardSalesOrderManagement/GetMarketableByScanCode'
  await openCards({ [byCode]: { ...kind, fixedDenomination: 0, collecs: [found] } })
  await enter('SX1')
  await shows('共 1 张')
  await page!.tap('SX1')
  await vi.waitFor(() => page!.find('3'))
  await page!.tap('面额', '5', '0', '0', '确定')
  await shows('面额 500，售价 50，是否继续？')
  await page!.tap('取消')
  await page!.tap('售价', '4', '8', '0', '确定')
  await vi.waitFor(() => expect(giftCardSales.giftCardsList).toMatchObject([{ denomination: 500, actualPrice: 480 }]))
  page!.replies[byCode] = {
    ...kind,
    fixedDenomination: 200,
    collecs: [{ ...found, giftcardCode: 'SX2', denomination: 200 }],
  }
  await enter('SX2')
  await shows('共 2 张')
  await page!.tap('收款')
  await shows('实际售价应大于0且必填')
})

test.each([
  ['can be worth something else', 0, true],
  ['is worth the same at any price', 50, false],
])(
  'typing only the price of a gift card asks about its value if that can vary: the card %s',
  async (_which, fixedDenomination, asks) => {
    const found = { giftcardDetailId: 1, giftcardCode: 'SX1', minDenomination: 50, maxDenomination: 1000 }
    await openCards({
      'CrmGiftCardSalesOrderManagement/GetMarketableByScanCode': {
        ...{ id: 3, giftcardName: '随心卡', price: 50, fixedDenomination },
        collecs: [{ ...found, price: 50, denomination: 50 }],
      },
    })
    await enter('SX1')
    await shows('共 1 张')
    await page!.tap('SX1')
    await vi.waitFor(() => page!.find('3'))
    await page!.tap('售价', '2', '0', '0', '确定')
    if (asks) await shows('面额 50，售价 200，是否继续？')
    else await vi.waitFor(() => expect(giftCardSales.giftCardsList).toMatchObject([{ actualPrice: 200 }]))
  },
)

test('the page of card kinds opens the gift card sale if that is not open yet', async () => {
  await openCards()
  await page!.stack.back()
  void page!.stack.open('/pages/mobilePOS/giftCardSales/giftCardSalesList/router/index')
  await vi.waitFor(() => expect(page!.stack.top?.route).toBe('pages/mobilePOS/giftCardSales/index'))
})

test('a card costs the same, chosen or scanned', async () => {
  const fixed = { ...open, money: 200, price: 180, minDenomination: 0, maxDenomination: 0 }
  const found = { giftcardDetailId: 2, giftcardCode: 'SX2', minDenomination: 0, maxDenomination: 0 }
  await openCards({
    'CrmGiftCardManagement/GetAllToBeReviewed': { items: [fixed], totalCount: 1 },
    'CrmGiftCardSalesOrderManagement/GetMarketableByScanCode': {
      id: 3,
      giftcardName: '随心卡',
      fixedDenomination: 200,
      price: 180,
      collecs: [{ ...found, price: 180, denomination: 200 }],
    },
  })
  await enter('SX2')
  await shows('共 1 张')
  await page!.tap('随心卡')
  await shows('已加入')
  await page!.tap('全选', '加入')
  await shows('共 3 张')
  await shows('540')
})

const memberSystem = {
  'BasParaConfig/GetParasByCodes': [{ paraCode: 'SD0012', paraValue: '0' }],
  'SdPosConfig/GetMemberServerConfig': { reuestUrl: 'https://erp.test/pos' },
}
test.each([
  ['when somebody looks again', ['再查一次'], 1, null],
  ['when a second sale is refused for that', ['重新提交', '重新提交'], 2, null],
  ['where a sold card is refused', ['再查一次'], 1, refused('已售出')],
])("an unanswered gift card sale counts as made once its cards can't be sold again, %s", async (...of) => {
  const [, taps, sent, gone] = of
  const byCode = 'CrmGiftCardSalesOrderManagement/GetMarketableByScanCode'
  await openCards({
    'CrmGiftCardSalesOrderManagement/Create': noConnection(),
    ...memberSystem,
    'pos/QueryGiftCard': plain({ code: 0, resultInfo: [{ balance: 100 }] }),
  })
  await enter('SX1')
  await shows('共 1 张')
  const unsold = page!.replies[byCode]
  page!.replies[byCode] = gone
  await page!.tap('收款', '现金', '确认结账')
  // Another till has sold the card. Its sale must not be taken for this one.
  await shows('刚在其他收银台售出')
  expect(page!.sent('CrmGiftCardSalesOrderManagement/Create')).toEqual([])
  page!.replies[byCode] = unsold
  await page!.tap('确定', '确认结账')
  await shows('这些礼品卡还没有售出')
  // A restarted till doesn't know yet whether shops sell only the cards that they have received.
  giftCardSales.giftCardReceiving = false
  page!.replies[byCode] = noConnection()
  await page!.tap('再查一次')
  expect(page!.text()).not.toContain('礼品卡已售出')
  page!.replies[byCode] = sent === 1 ? gone : unsold
  page!.replies['CrmGiftCardSalesOrderManagement/Create'] = () => {
    page!.replies[byCode] = gone
    return refused('SX1 不能销售')
  }
  for (const button of taps) await page!.tap(button)
  await shows('礼品卡已售出')
  expect(page!.text()).not.toContain('请用')
  expect(page!.sent('CrmGiftCardSalesOrderManagement/Create')).toHaveLength(sent)
  expect(page!.sent(byCode).every(({ openCollec }) => openCollec)).toBe(true)
})

test('a gift card counts as unsold if its service refuses to answer and it has no balance', async () => {
  await openCards({
    'CrmGiftCardSalesOrderManagement/Create': noConnection(),
    ...memberSystem,
    'pos/QueryGiftCard': plain({ code: 0, resultInfo: [] }),
  })
  await enter('SX1')
  await shows('共 1 张')
  page!.replies['CrmGiftCardSalesOrderManagement/GetMarketableByScanCode'] = refused('系统繁忙')
  await page!.tap('收款', '现金', '确认结账')
  await shows('这些礼品卡还没有售出')
})

test.each([
  ['', 0],
  ['12.345', 12.34],
  ['.75', 0.75],
  ['1..2.3', 1.23],
  ['¥1,200', 1200],
  ['-', 0],
])('the typed text %j is read as the amount %d', (text, amount) => expect(amountOf(text)).toBe(amount))
test("a gift card's value stays within the range of its kind", () => {
  const kind = { minDenomination: 50, maxDenomination: 1000 }
  expect([20, 70, 2000].map((amount) => [isInRange(amount, kind), nearestInRange(amount, kind)])).toEqual([
    [false, 50],
    [true, 70],
    [false, 1000],
  ])
  expect([
    isInRange(20, { ...kind, maxDenomination: 0 }),
    nearestInRange(2000, { ...kind, maxDenomination: 0 }),
  ]).toEqual([true, 2000])
  expect([discountOf({ actualPrice: 90, denomination: 100 }), discountOf({ actualPrice: 9, denomination: 0 })]).toEqual(
    ['0.90', '1.00'],
  )
})
test.each([
  ['', '', undefined],
  ['0001', '', '请输入结束卡号'],
  ['', '0001', '请输入开始卡号'],
  ['0001', '100', '长度不一致'],
  ['0100', '0001', '不能小于开始卡号'],
  ['0001', '0100', undefined],
])('card numbers from %j to %j are refused only if the range is wrong', (start, end, fault) => {
  const said = rangeFault(start, end, (_key, text) => text)
  if (fault) expect(said).toContain(fault)
  else expect(said).toBeUndefined()
})
