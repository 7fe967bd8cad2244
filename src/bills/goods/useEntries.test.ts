import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h, nextTick } from 'vue'
import { useTexts } from '@/api'
import { definePages, events, registerPages } from '@/platform'
import { openPage } from '#test/openPage'
import { fastResult } from '../questions/kept'
import { useEntries } from './useEntries'

let isThere = false
const taken = vi.fn<(rows: unknown) => void>()
let take: (rows: unknown) => Promise<() => void>
const Bill = defineComponent(() => {
  const bill = { t: useTexts('ShopTools'), kind: { pageKey: 'bill' }, id: 57, draft: '', isModify: false }
  useEntries({ ...bill, isReady: async () => isThere }, { fastConfirm: take })
  return () => h('p', '单据')
})
registerPages(
  definePages('test', {
    bill: { load: async () => ({ default: Bill }) },
    scan: { load: async () => ({ default: () => '扫描' }) },
  }),
)

let page: Awaited<ReturnType<typeof openPage>>
beforeEach(() => {
  taken.mockReset()
  take = async (rows) => () => taken(rows)
})
afterEach(() => page.close())

test("entered goods wait while their bill can't be loaded, and are added once it is there", async () => {
  page = await openPage('test/bill')
  await page.stack.open('test/scan')
  const rows = [{ skuId: 1, qty: 2 }] as never
  fastResult.set(rows)
  await page.stack.back()
  await vi.waitFor(() => page.find('刚才录入的商品没有保存，是否再试一次？'))
  expect(taken).not.toHaveBeenCalled()
  isThere = true
  await page.tap('重试')
  await vi.waitFor(() => expect(taken).toHaveBeenCalledWith(rows))
})

test('the screen is blocked while a bill prepares entered goods, but not while it saves them', async () => {
  isThere = true
  let answer = () => {}
  take = (rows) => new Promise((resolve) => (answer = () => resolve(() => taken(rows))))
  page = await openPage('test/bill')
  events.emit('fastSave', [])
  const isMasked = () => !!document.querySelector('.loading-mask')
  await vi.waitFor(() => expect(isMasked()).toBe(true))
  const masked: boolean[] = []
  taken.mockImplementation(() => void nextTick(() => masked.push(isMasked())))
  answer()
  await vi.waitFor(() => expect(masked).toEqual([false]))
})
