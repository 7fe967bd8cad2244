import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import type { CustomerDisplayData } from '@/customerScreen'
import { sale } from '@/pos/sale'
import { state } from '@/store'
import { openPage, storeUser, type Replies } from '../../../../tests/support/openPage'
import { login, shop } from '../../../../tests/support/till'

/** A terminal with a second screen of its own. */
const shown: CustomerDisplayData[] = []
const answer = () => window.dispatchEvent(new CustomEvent('receiveFromScreen', { detail: '{"isRendering":true}' }))
const openWithUrl = vi.fn(() => void setTimeout(answer))
window.nativeShell = {
  plugins: {
    MultiScreenModule: {
      openWithUrl,
      sendToScreen: (record: CustomerDisplayData) => shown.push(record),
      closeScreen: vi.fn(),
    },
  },
}
afterAll(() => void delete window.nativeShell)

let page: Awaited<ReturnType<typeof openPage>>
beforeEach(() => void (shown.length = 0))
const picture = { spaceTypeId: 1, isShow: true, pathUrl: 'a.png', ouId: 3 }
const open = async (posDualScrpv: object[], replies: Replies = {}) => {
  const media: Replies = {
    ...replies,
    'BasDualScreenManagement/GetDefaultPictureSettings': {
      basDualScreenPictureVideoDtos: [picture, { ...picture, isShow: false }],
    },
    'BasDualScreenManagement/GetPosDualScrpv': posDualScrpv,
  }
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    replies: { ...shop, ...media },
    storage: { posLogin: login },
  })
  await vi.waitFor(() => expect(shown.length).toBeGreaterThan(0))
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
}

test("the customer screen shows the cart and the shop's pictures, and the chain's if the till is left", async () => {
  const hongKong = { id: 1, currencyName: '港币', symbol: 'HK$' }
  await open([picture, { ...picture, ouId: 0 }], { 'CurrencyManagement/GetCurrencyByOu': hongKong })
  expect(openWithUrl).toHaveBeenCalledWith(expect.stringContaining('hybrid/html/subScreen/index'))
  await vi.waitFor(() =>
    expect(shown.at(-1)).toMatchObject({
      type: 3,
      currencySymbol: 'HK$',
      posDualScrpv: [{ pathUrl: 'https://pictures.test/a.png' }],
      allCollection: [{ skuName: '上衣', payamount: '100.00', qty: 1 }],
      bottomTotalInformation: { totalQuantity: 1, amountPayable: '100.00' },
    }),
  )
  // A coupon pays a part of it.
  state.PaymentManagementData = [...state.PaymentManagementData, { id: 5, payTypeid: 5 } as never]
  Object.assign(sale, { membershipCoupon: [{ couponCode: 'A', couponTypeid: 1, denomination: 20 }] })
  await vi.waitFor(() => expect(shown.at(-1)!.bottomTotalInformation.amountPayable).toBe('80.00'))
  expect(page.text()).toContain('共 1 件 HK$80.00')
  page.close()
  expect(shown.at(-1)).toMatchObject({ type: 2, posDualScrpv: [{ isShow: true }] })
})

test("the customer screen doesn't show the cart of a shop without pictures of its own", async () => {
  await open([{ ...picture, ouId: 0 }])
  expect(shown.map(({ type }) => type)).not.toContain(3)
  page.close()
})

test("pictures that load after the till was left don't bring its cart back to the customer screen", async () => {
  let come = (_media: object[]) => {}
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    replies: {
      ...shop,
      'BasDualScreenManagement/GetDefaultPictureSettings': { basDualScreenPictureVideoDtos: [picture] },
      'BasDualScreenManagement/GetPosDualScrpv': () => new Promise((resolve) => (come = resolve)),
    },
    storage: { posLogin: login },
  })
  await vi.waitFor(() => expect(page.sent('BasDualScreenManagement/GetPosDualScrpv')).toHaveLength(1))
  page.close()
  come([picture])
  await page.settle()
  expect(shown.at(-1)).toMatchObject({ type: 2 })
})

test('a failing customer screen is reported and logged, and still gets each change of the cart', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  openWithUrl.mockImplementationOnce(() => {
    throw new Error('no second screen')
  })
  await open([picture])
  expect(page.sent('RetailLog/AddPosError')).toMatchObject([{ requestUrl: '打开副屏地址失败' }])
  await vi.waitFor(() => expect(page.text()).toMatch(/客显屏.*暂时不可用，稍后自动重试/))
  await vi.waitFor(() =>
    expect(shown.at(-1)).toMatchObject({ type: 3, currencySymbol: '￥', allCollection: [{ skuName: '上衣' }] }),
  )
  page.close()
})
