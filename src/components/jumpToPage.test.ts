import { beforeAll, beforeEach, expect, test } from 'vitest'
import { definePages, pages, registerPages } from '@/platform'
import { shownToast } from '@/platform/feedback/toast'
import { billTypeRouteMap, jumpToPage } from './jumpToPage'

const page = { load: async () => ({ default: {} }) }
const review = billTypeRouteMap.发货单
const count = billTypeRouteMap.盘点单
const apply = billTypeRouteMap.其它出库申请单

beforeAll(() => {
  for (const route of [review, count, apply]) {
    const [, folder, name] = /(.+)\/(.+)/.exec(route)!
    try {
      registerPages(definePages(folder, { [name]: page }))
    } catch {
      // The real page is registered already.
    }
  }
  registerPages(
    definePages('jump', {
      start: page,
      loans: { ...page, bill: { name: ['loan', '样品借出单'], detail: 'jump/loan' } },
      loan: page,
    }),
  )
})
beforeEach(() => pages.root.relaunch('jump/start'))

test.each([
  ['网络订单', { id: 5, billNo: 77, ouId: 3 }, `${review}?id=77&ouId=3`],
  ['发货单', { ouId: 3 }, `${review}?ouId=3`],
  ['盘点单', { billNo: 77 }, count],
  ['其它出库申请单', { id: 5, billNo: 77 }, `${apply}?id=77`],
  // A kind that is only defined by its own page.
  ['样品借出单', { id: 5, billNo: 77 }, 'jump/loan?id=77'],
])('%s %o', async (type, item, address) => {
  jumpToPage(type, { item })
  await expect.poll(() => pages.root.top?.address).toBe(address)
})

test('a bill type without a page shows a message', () => {
  jumpToPage('调拨单')
  expect(shownToast.now?.text).toBe('调拨单功能正在开发中...')
})
