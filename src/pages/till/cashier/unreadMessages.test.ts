import { afterEach, expect, test, vi } from 'vitest'
import { openPage, storeUser } from '../../../../tests/support/openPage'
import { login, shop } from '../../../../tests/support/till'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

test.each([
  ['4', 0],
  ['5', 1],
])(
  'a till set to check messages every %s minutes has checked %s times, and opens any unread ones',
  async (minutes, times) => {
    const messages = 'MsgBillconfig/GetBillMsgPageList'
    const replies = {
      ...shop,
      'BasParaConfig/GetParasByCodes': [{ paraCode: 'DS0021', paraValue: minutes }],
      [messages]: { unreadCount: 12, items: [], totalCount: 0 },
    }
    page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
      user: storeUser,
      replies,
      storage: { posLogin: login },
    })
    await vi.waitFor(() => expect(page.text()).toContain('扫描商品开始收银'))
    await page.settle()
    expect(page.sent(messages)).toHaveLength(times)
    if (!times) return
    expect(page.sent(messages)).toMatchObject([
      { Status: '', BillTypeId: '3', SysId: '8', DateType: '1', IsSetCach: '0', UserId: '102' },
    ])
    await page.tap('12')
    expect(page.stack.top?.route).toBe('pages/workTask/agency/agency')
  },
)
