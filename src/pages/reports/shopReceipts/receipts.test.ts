import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { refreshSet } from '@/changes'
import { device } from '@/platform'
import { noConnection, officeUser, openPage, storeUser, type Replies, type Sent } from '#test/openPage'
import './ReceiptDetails.vue'
import './ReceiptsPage.vue'

const rows = 'AppStoreRealTimeDailyService/GetStoreRealTimeDailyAllSum'
const kinds = 'AppStoreRealTimeDailyService/GetSingerStoreRealTimeDaily'
const replies: Replies = {
  [rows]: { items: [{ ouId: 311, ouName: '杭州分公司', amount: 900 }], totalCount: 1 },
  'AppStoreRealTimeDailyService/GetTotaleAmount': 900,
  [kinds]: [
    { type: 1, payTypeList: [{ payTypeName: '微信', amount: 800 }] },
    { type: 2, payTypeList: [] },
    { type: 3, payTypeList: [{ payTypeName: '现金', amount: 100 }] },
  ],
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (user = officeUser) =>
  (page = await openPage('pages/Report/shopactualreceipt/shopactualreceipt', {
    user,
    storage: { CurrentShop: { id: 11, name: '人民路店', code: 'S11' } },
    replies,
  }))

beforeEach(() => void vi.setSystemTime('2027-01-20T12:00:00Z'))
afterEach(() => {
  page.close()
  device.isPad = false
  vi.useRealTimers()
})

test('a row of receipts that names no shop opens with the shops of the list', async () => {
  await open(storeUser)
  await page.tap('按业务组织', '昨日')
  expect(page.sent(rows).at(-1)).toMatchObject({
    checkedtime: 2,
    startTime: new Date(2027, 0, 19).toISOString(),
    endTime: new Date(2027, 0, 19, 23, 59, 59).toISOString(),
    routeName: 'appshopactualreceipt',
    type: 1,
    ouIds: [3],
    shopIds: [11],
    skipCount: 0,
    maxResultCount: 20,
  })
  await page.tap('¥900.00')
  expect(page.sent(kinds).at(-1)).toMatchObject({ type: 1, ouIds: [311], shopIds: [11], opAreaIds: [] })
  expect(page.text()).toMatch(/2027\/01\/19 ~ 2027\/01\/19.*POS收款 微信.*礼品卡 现金/)
  expect(page.text()).not.toContain('储值卡 ')
})

test("an amount of receipts that is still loading, or can't be loaded, isn't shown as 0", async () => {
  let answer = (_rows: object) => {}
  await open()
  page.replies[rows] = () => new Promise((done) => (answer = done))
  await page.tap('昨日')
  expect(page.text()).not.toMatch(/[ ¥]0\.00/)
  answer({ items: [], totalCount: 0 })
  page.replies[rows] = noConnection()
  await page.tap('本周')
  expect(page.text()).not.toMatch(/[ ¥]0\.00/)
})

test("on a tablet a shop's payments stay open for another day, with its row marked wherever it is", async () => {
  device.isPad = true
  let today = 500
  await open()
  /** Of 25 shops, this one was the fourth yesterday, and is the last one today. */
  page.replies[rows] = ({ fields }: Sent) => {
    const isToday = fields.checkedtime === 1
    const others = Array.from({ length: 24 }, (_, at) => ({ shopId: 100 + at, shopName: `${at}店`, amount: 9000 }))
    others.splice(isToday ? 24 : 3, 0, { shopId: 11, shopName: '人民路店', amount: isToday ? today : 20 })
    const from = Number(fields.skipCount)
    return { items: others.slice(from, from + Number(fields.maxResultCount)), totalCount: 25 }
  }
  const shown = () => document.querySelector('.split-detail')!.textContent
  await page.tap('昨日', '人民路店')
  await vi.waitFor(() => expect(shown()).toMatch(/人民路店.*2027\/01\/19.*20\.00/))
  await page.tap('今日')
  await vi.waitFor(() => expect(shown()).toMatch(/人民路店.*2027\/01\/20.*500\.00/))
  expect(document.querySelector('.list-card.chosen')!.textContent).toContain('人民路店')
  today = 700
  refreshSet()
  await vi.waitFor(() => expect(shown()).toContain('700.00'))
  // On a day without receipts no payments are shown, not even another shop's.
  page.replies[rows] = { items: [], totalCount: 0 }
  await page.tap('昨日')
  await vi.waitFor(() => expect(shown()).not.toContain('人民路店'))
})
